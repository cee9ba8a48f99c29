#pragma once

#include "runtime/files/Files.h"

#include <string>
#include <string_view>

namespace Runtime
{

/// A zlib stream, not a raw or gzip one.
Bytes Compress(const Bytes& bytes);
/// Throws for a broken stream and for one that unpacks to more than the limit.
Bytes Decompress(const Bytes& bytes, uint64_t limit = 256u << 20);

std::string Md5(std::string_view bytes); // 32 lower-case hex digits
std::string Base64(const Bytes& bytes);

} // namespace Runtime
