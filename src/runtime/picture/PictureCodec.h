#pragma once

#include "runtime/files/Files.h"

#include <cstdint>
#include <vector>

/// Picture files to pixels and back. Plain data alone, so that background threads may use it.
namespace Runtime::PictureCodec
{

struct Pixels
{
    int width = 0;
    int height = 0;
    std::vector<uint32_t> argb; // straight colour
};

/// Throws for what is no PNG, JPEG or GIF, for one that is broken or cut off, and, before any memory is
/// taken, for one with more than `max_side` pixels on a side. A fully transparent pixel is 0.
Pixels Decode(const Bytes& bytes, int max_side);
/// The same with half as many pixels each way, rounded up. `width` and `height` are set to the file's.
Pixels DecodeHalved(const Bytes& bytes, int max_side, int& width, int& height);
/// The bytes of memory that `Decode` will take, read from the header alone. Returns 0 where `Decode` would
/// refuse the header.
uint64_t MemoryToDecode(const Bytes& bytes, int max_side);

Bytes EncodePng(int width, int height, const uint32_t* argb);
Bytes EncodeJpeg(int width, int height, const uint32_t* argb, int quality);

} // namespace Runtime::PictureCodec
