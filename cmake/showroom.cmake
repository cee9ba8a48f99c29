# The showroom and its samples (docs/showroom.md). ./check builds them, and so does ./drive with --room.
file(GLOB_RECURSE SHOWROOM_SOURCES CONFIGURE_DEPENDS tools/showroom/*.cpp)
add_executable(showroom ${SHOWROOM_SOURCES})
target_link_libraries(showroom PRIVATE ${ROOMS} drive_library PkgConfig::SERVER)
target_precompile_headers(showroom PRIVATE src/standard.h)
if(SANITIZE)
    target_sources(showroom PRIVATE tests/KeepLibraries.cpp tests/SanitizerOptions.cpp)
    target_compile_options(showroom PRIVATE -O0)
else()
    set_target_properties(showroom PROPERTIES EXCLUDE_FROM_ALL ON)
endif()

set(SAMPLES_MADE ${CMAKE_BINARY_DIR}/samples-made/samples)
add_custom_command(
    OUTPUT ${SAMPLES_MADE}
    COMMAND content ${CMAKE_BINARY_DIR}/samples ${CMAKE_BINARY_DIR}/samples-made ${SAMPLES_MADE} tools/showroom/samples
    DEPENDS content
    DEPFILE ${SAMPLES_MADE}.d
    WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
    COMMENT "Making the showroom's samples"
    VERBATIM)
add_custom_target(showroom_samples DEPENDS ${SAMPLES_MADE})
add_dependencies(showroom showroom_samples application_folder hub) # with the hub come the programs it starts
