#pragma once

#include "runtime/display/Bitmap.h"

namespace Velm::Kivoro
{

class PlayObj;

/// The pixels of an object's image as it looks at one moment, for scenes that paint on it or read colours
/// from it. An animated image is frozen.
struct StillImage
{
    /// Draws the image, in the object's own coordinates, over `background`. The result has no picture if the
    /// object has no image, or if there is no memory for it and for as many copies as the caller is going to
    /// make; then `failure` and the reason are logged.
    static StillImage Of(PlayObj& object, const std::string& failure, uint32_t background = 0,
                         int copies = 0);

    /// Returns a copy of the picture, or null if there is no room for one; then that is logged.
    Runtime::Ref<Runtime::Picture> Copy(const std::string& failure) const;
    /// Adds a view of the picture to the object, where its image is. Unless `keep_image` is true, the view
    /// becomes the object's image.
    Runtime::Ref<Runtime::Bitmap> ShowOn(PlayObj& object, bool keep_image = false) const;
    /// Returns red, green and blue of the pixel under a point of the screen, or 0 if there is none.
    uint32_t ColorAt(const PlayObj& object, Runtime::Point point) const;

    Runtime::Ref<Runtime::Picture> picture;
    Runtime::Point corner; // of the picture, in the object's coordinates
};

} // namespace Velm::Kivoro
