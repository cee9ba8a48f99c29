#include "Shader.h"

#include "runtime/base/Error.h"

#include <SDL_opengles2.h>
#include <string>

namespace Runtime
{

namespace
{

constexpr const char* CORNER_SOURCE = R"(
attribute vec2 place;
attribute vec2 pixel;
uniform vec4 to_target;
varying vec2 pixel_at;
#if defined(COLOURED) || defined(TRANSFORMED)
attribute vec4 multiply;
attribute vec4 add;
varying vec4 multiplier;
varying vec4 offset;
#endif
#ifdef MASKED
uniform vec4 to_mask;
varying vec2 mask_at;
#endif

void main()
{
    gl_Position = vec4(place * to_target.xy + to_target.zw, 0.0, 1.0);
    pixel_at = pixel;
#if defined(COLOURED) || defined(TRANSFORMED)
    multiplier = multiply;
    offset = add;
#endif
#ifdef MASKED
    mask_at = place * to_mask.xy + to_mask.zw;
#endif
}
)";

constexpr const char* PIXEL_SOURCE = R"(
#ifdef GL_FRAGMENT_PRECISION_HIGH
precision highp float;
#else
precision mediump float;
#endif
uniform sampler2D picture;
varying vec2 pixel_at;
#if defined(COLOURED) || defined(TRANSFORMED)
varying vec4 multiplier;
varying vec4 offset;
#endif
#ifdef MASKED
uniform sampler2D mask;
varying vec2 mask_at;
#endif

void main()
{
    vec4 colour = texture2D(picture, pixel_at);
#ifdef TRANSFORMED
    vec4 straight = vec4(colour.rgb / max(colour.a, 0.001), colour.a);
    straight = clamp(straight * multiplier + offset, 0.0, 1.0);
#ifdef COVERED_ONLY
    straight.a *= step(0.002, colour.a);
#endif
    colour = vec4(straight.rgb * straight.a, straight.a);
#elif defined(COLOURED)
    colour = colour * multiplier + colour.a * offset;
#endif
#ifdef MASKED
    colour *= texture2D(mask, mask_at).a;
#endif
    gl_FragColor = colour;
}
)";

std::string Defines(unsigned steps)
{
    std::string defines;
    if (steps & Shader::COLOURED)
        defines += "#define COLOURED\n";
    if (steps & Shader::TRANSFORMED)
        defines += "#define TRANSFORMED\n";
    if (steps & Shader::COVERED_ONLY)
        defines += "#define COVERED_ONLY\n";
    if (steps & Shader::MASKED)
        defines += "#define MASKED\n";
    return defines;
}

void Attach(GLuint program, GLenum kind, const std::string& defines, const char* source)
{
    const GLuint shader = glCreateShader(kind);
    const char* const parts[] = {defines.c_str(), source};
    glShaderSource(shader, 2, parts, nullptr);
    glCompileShader(shader);
    glAttachShader(program, shader);
    glDeleteShader(shader); // with its program
}

} // namespace

Shader::Program Shader::Build(unsigned steps)
{
    Program program;
    program.name = glCreateProgram();
    const std::string defines = Defines(steps);
    Attach(program.name, GL_VERTEX_SHADER, defines, CORNER_SOURCE);
    Attach(program.name, GL_FRAGMENT_SHADER, defines, PIXEL_SOURCE);
    glBindAttribLocation(program.name, PLACE, "place");
    glBindAttribLocation(program.name, PIXEL, "pixel");
    glBindAttribLocation(program.name, MULTIPLY, "multiply");
    glBindAttribLocation(program.name, ADD, "add");
    glLinkProgram(program.name);

    GLint linked = GL_FALSE;
    glGetProgramiv(program.name, GL_LINK_STATUS, &linked);
    if (!linked) {
        char log[512] = "";
        glGetProgramInfoLog(program.name, sizeof(log), nullptr, log);
        throw Error(std::string("the graphics driver refuses the screen's shader: ") + log);
    }
    glUseProgram(program.name);
    glUniform1i(glGetUniformLocation(program.name, "picture"), 0);
    glUniform1i(glGetUniformLocation(program.name, "mask"), 1);
    program.to_target = glGetUniformLocation(program.name, "to_target");
    program.to_mask = glGetUniformLocation(program.name, "to_mask");
    return program;
}

void Shader::Use(unsigned steps, const Stretch& to_target, const Stretch& to_mask)
{
    Program& program = programs[steps];
    if (!program.name)
        program = Build(steps);
    glUseProgram(program.name);
    glUniform4f(program.to_target, to_target.scale_x, to_target.scale_y, to_target.x, to_target.y);
    if (steps & MASKED)
        glUniform4f(program.to_mask, to_mask.scale_x, to_mask.scale_y, to_mask.x, to_mask.y);
}

} // namespace Runtime
