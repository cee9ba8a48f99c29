/*
 * Builds the GLSL programs that draw textured, coloured and optionally masked triangles, and
 * switches between them. One pair of sources serves them all: `Defines` writes the preprocessor
 * lines that select a variant, `Attach` compiles them with the source, and `Build` links the
 * result. `Use` builds a variant at its first request, keeps it in `programs` and notes the time,
 * from which `RestCompiler` tells when the compiler has been idle. The GL calls need a current
 * context.
 */
#include "Shader.h"

#include "runtime/base/Error.h"
#include "runtime/loop/Clock.h"

#include <SDL_opengles2.h>
#include <string>

namespace Runtime
{

namespace
{

// Both stretches hold the scale in `xy` and the offset in `zw`. With a scale of 2/800 and an
// offset of -1, places 0 to 800 land on -1 to 1, the width of clip space.
constexpr const char* CORNER_SOURCE = R"(
attribute vec2 place;
attribute vec2 pixel;
attribute vec4 multiply;
attribute vec4 add;
uniform vec4 to_target;
uniform vec4 to_mask;
varying vec2 pixel_at;
varying vec2 mask_at;
varying vec4 multiplier;
varying vec4 offset;

void main()
{
    gl_Position = vec4(place * to_target.xy + to_target.zw, 0.0, 1.0);
    pixel_at = pixel;
    mask_at = place * to_mask.xy + to_mask.zw;
    multiplier = multiply;
    offset = add;
}
)";

// Mesa's software driver has a fast path for axis-aligned pictures, used by shaders that only sample and
// multiply in high precision. It is three times as fast, but rounds coarsely and gets products wrong. So the
// plain variant is kept simple enough for it, and a `min` without effect keeps the others off it.
constexpr const char* PIXEL_SOURCE = R"(
#ifdef GL_FRAGMENT_PRECISION_HIGH
precision highp float;
precision highp sampler2D;
#else
precision mediump float;
#endif
uniform sampler2D picture;
uniform sampler2D mask;
varying vec2 pixel_at;
varying vec2 mask_at;
varying vec4 multiplier;
varying vec4 offset;

void main()
{
    vec4 colour = texture2D(picture, pixel_at);
#if COLOURING >= TRANSFORMED
    vec4 straight = vec4(colour.rgb / max(colour.a, 0.001), colour.a);
    straight = clamp(straight * multiplier + offset, 0.0, 1.0);
#if COLOURING == COVER_TRANSFORMED
    straight.a *= step(0.002, colour.a);
#endif
    colour = vec4(straight.rgb * straight.a, straight.a);
#elif COLOURING == ADDED
    colour = colour * multiplier + colour.a * offset;
#elif COLOURING == MULTIPLIED
    colour *= multiplier;
#endif
#ifdef MASKED
    colour *= texture2D(mask, mask_at).a;
#endif
#if COLOURING > PLAIN || defined(MASKED)
    colour = min(colour, 1.0);
#endif
    gl_FragColor = colour;
}
)";

std::string Defines(Shader::Colouring colouring, bool masked)
{
    std::string defines = masked ? "#define MASKED\n" : "";
    // The order must match `Colouring`, since the source compares variants by number, as in
    // `COLOURING >= TRANSFORMED`. For `MULTIPLIED` the last line defines `COLOURING` as 2.
    const char* const names[] = {"PLAIN", "EXACT", "MULTIPLIED", "ADDED", "TRANSFORMED", "COVER_TRANSFORMED"};
    for (int i = 0; i < Shader::COLOURINGS; i++)
        defines += std::string("#define ") + names[i] + " " + std::to_string(i) + "\n";
    return defines + "#define COLOURING " + std::to_string(colouring) + "\n";
}

void Attach(GLuint program, GLenum kind, const std::string& defines, const char* source)
{
    const GLuint shader = glCreateShader(kind);
    // GL joins the two strings, so the defines come before the first `#if` that tests them.
    const char* const parts[] = {defines.c_str(), source};
    glShaderSource(shader, 2, parts, nullptr);
    // A failed compilation isn't reported here. It makes the link fail, which `Build` checks.
    glCompileShader(shader);
    glAttachShader(program, shader);
    glDeleteShader(shader); // takes effect when its program is deleted
}

} // namespace

Shader::Program Shader::Build(Colouring colouring, bool masked)
{
    Program program;
    program.name = glCreateProgram();
    Attach(program.name, GL_VERTEX_SHADER, "", CORNER_SOURCE);
    Attach(program.name, GL_FRAGMENT_SHADER, Defines(colouring, masked), PIXEL_SOURCE);
    // Bound indexes take effect only at the next link, so this has to come before `glLinkProgram`.
    glBindAttribLocation(program.name, PLACE, "place");
    glBindAttribLocation(program.name, PIXEL, "pixel");
    glBindAttribLocation(program.name, MULTIPLY, "multiply");
    glBindAttribLocation(program.name, ADD, "add");
    glLinkProgram(program.name); // drops what the fragment shader doesn't use

    GLint linked = GL_FALSE;
    glGetProgramiv(program.name, GL_LINK_STATUS, &linked);
    if (!linked) {
        char log[512] = "";
        glGetProgramInfoLog(program.name, sizeof(log), nullptr, log);
        throw Error(std::string("the graphics driver refuses the screen's shader: ") + log);
    }
    // `glUniform1i` writes to the program in use. Without a mask the location of `mask` is -1,
    // which GL ignores.
    glUseProgram(program.name);
    glUniform1i(glGetUniformLocation(program.name, "picture"), 0);
    glUniform1i(glGetUniformLocation(program.name, "mask"), 1);
    program.to_target = glGetUniformLocation(program.name, "to_target");
    program.to_mask = glGetUniformLocation(program.name, "to_mask");
    return program;
}

void Shader::Use(Colouring colouring, const Stretch& to_target, const Stretch* to_mask)
{
    const bool masked = to_mask;
    Program& program = programs[colouring][masked];
    // If `Build` throws, the name stays 0 and the next call tries again.
    if (!program.name) {
        program = Build(colouring, masked);
        last_build = Clock::Milliseconds();
    }
    glUseProgram(program.name);
    // Each program has its own uniforms, so they are set anew after every switch.
    glUniform4f(program.to_target, to_target.scale_x, to_target.scale_y, to_target.x, to_target.y);
    if (masked)
        glUniform4f(program.to_mask, to_mask->scale_x, to_mask->scale_y, to_mask->x, to_mask->y);
}

void Shader::RestCompiler()
{
    constexpr double IDLE = 5000; // milliseconds
    // Each build restarts the wait: after builds at 2000 and 4000 ms, the first call from 9000 ms
    // on releases the compiler. Then `last_build` is empty, and nothing happens until another
    // variant is built.
    if (!last_build || Clock::Milliseconds() - *last_build < IDLE)
        return;
    glReleaseShaderCompiler();
    last_build.reset();
}

} // namespace Runtime
