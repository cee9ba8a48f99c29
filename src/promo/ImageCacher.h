#pragma once

#include "runtime/picture/Picture.h"

namespace Velm::Quibbo
{

/// Keeps a loaded picture in storage.
struct ImageCacher
{
    /// Encodes the picture now and writes it in the background. A path that ends in neither "jpg" nor "png"
    /// gets no file.
    void CacheImage(const Runtime::Ref<Runtime::Picture>& picture, const std::string& path) const;

    Runtime::Callback<>
        CallBack; // whether or not a file is written, unless there is no picture or encoding fails
};

} // namespace Velm::Quibbo
