# The application folder: everything that the hub reads, made from content/, the art beside the code and the icon
# set. The builder finds out by itself what has changed (docs/content.md).
file(GLOB_RECURSE CONTENT_SOURCES CONFIGURE_DEPENDS tools/content/*.cpp)
add_room(content_builder ${CONTENT_SOURCES})
target_include_directories(content_builder PUBLIC tools)
target_link_libraries(content_builder PRIVATE runtime)
target_precompile_headers(content_builder REUSE_FROM runtime)
add_executable(content tools/content.cpp)
target_link_libraries(content PRIVATE runtime content_builder)

set(CONTENT_MADE ${CMAKE_BINARY_DIR}/made/content)
add_custom_command(
    OUTPUT ${CONTENT_MADE}
    COMMAND content ${CMAKE_BINARY_DIR}/app ${CMAKE_BINARY_DIR}/made ${CONTENT_MADE}
    DEPENDS content
    DEPFILE ${CONTENT_MADE}.d
    WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
    COMMENT "Making the application folder"
    VERBATIM)
add_custom_target(application_folder ALL DEPENDS ${CONTENT_MADE})
