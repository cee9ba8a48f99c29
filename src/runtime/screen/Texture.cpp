/*
 * Creates OpenGL textures, and framebuffers that draw into them, so a context must be current.
 * Texture::Make leaves its texture bound, as SetSmooth needs, and Target::Make also leaves its
 * framebuffer bound.
 */
#include "Texture.h"

#include <SDL.h>
#include <SDL_opengles2.h>

namespace Runtime
{

unsigned Texture::Format()
{
    static const bool takes_bgra = SDL_GL_ExtensionSupported("GL_EXT_texture_format_BGRA8888");
    return takes_bgra ? GL_BGRA_EXT : GL_RGBA;
}

Texture Texture::Make(int width, int height, unsigned format)
{
    Texture texture;
    texture.width = width;
    texture.height = height;
    glGenTextures(1, &texture.name);
    glBindTexture(GL_TEXTURE_2D, texture.name);
    glTexImage2D(GL_TEXTURE_2D, 0, int(format), width, height, 0, format, GL_UNSIGNED_BYTE, nullptr);
    // OpenGL ES 2 can sample textures whose sides are not powers of two only with this wrap mode.
    for (const GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
        glTexParameteri(GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
    // A new texture's default minifying filter needs mipmaps, which are not made here. Starting
    // from false keeps SetSmooth from returning early, so both filters are really set.
    texture.smooth = false;
    texture.SetSmooth(true);
    return texture;
}

void Texture::SetSmooth(bool value)
{
    if (smooth == value)
        return;
    smooth = value;
    for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
        glTexParameteri(GL_TEXTURE_2D, filter, value ? GL_LINEAR : GL_NEAREST);
}

Target Target::Make(int width, int height)
{
    Target target;
    glGenFramebuffers(1, &target.framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, target.framebuffer);
    // If the first format cannot be rendered to, the second pass tries RGBA.
    for (const unsigned format : {Texture::Format(), unsigned(GL_RGBA)}) {
        target.texture = Texture::Make(width, height, format);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, target.texture.name, 0);
        if (glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE)
            break;
        glDeleteTextures(1, &target.texture.name); // not every device can render to every format
    }
    return target;
}

void Target::Free()
{
    glDeleteFramebuffers(1, &framebuffer);
    glDeleteTextures(1, &texture.name);
    *this = {};
}

} // namespace Runtime
