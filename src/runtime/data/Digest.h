#pragma once

#include "runtime/files/Files.h"

#include <string>
#include <string_view>

namespace Runtime
{

/// Returns a zlib stream, not raw deflate or gzip.
Bytes Compress(const Bytes& bytes);
/// Throws if the stream is corrupt or unpacks to more than `limit` bytes.
Bytes Decompress(const Bytes& bytes, uint64_t limit = 256u << 20);

std::string Md5(std::string_view bytes); // 32 lower-case hex digits
std::string Base64(const Bytes& bytes);

} // namespace Runtime
