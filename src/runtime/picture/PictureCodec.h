#pragma once

#include "runtime/files/Files.h"

#include <cstdint>
#include <vector>

/// Decodes and encodes picture files. It uses only plain data, so background threads may call it.
namespace Runtime::PictureCodec
{

struct Pixels
{
    int width = 0;
    int height = 0;
    std::vector<uint32_t> argb; // straight colour
};

/// Throws if the file is not PNG, JPEG or GIF, or is corrupt or truncated. If a side exceeds `max_side`
/// pixels, it throws before allocating. Fully transparent pixels become 0.
Pixels Decode(const Bytes& bytes, int max_side);
/// Like `Decode`, at half the width and height, rounded up. Sets `width` and `height` to the file's full
/// size.
Pixels DecodeHalved(const Bytes& bytes, int max_side, int& width, int& height);
/// Halves the picture as often as both its sides stay at least `enough` pixels long.
void Shrink(Pixels& pixels, int enough);
/// Returns the bytes of memory that `Decode` will need, judging by the header, or 0 if `Decode` would reject
/// the header.
uint64_t MemoryToDecode(const Bytes& bytes, int max_side);

Bytes EncodePng(int width, int height, const uint32_t* argb);
Bytes EncodeJpeg(int width, int height, const uint32_t* argb, int quality);

} // namespace Runtime::PictureCodec
