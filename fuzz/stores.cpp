// Reads any bytes as a store's file, as they are and with a header that fits them, and writes back what it
// holds.

#include "runtime/files/StoreFile.h"

#include <cstdlib>
#include <zlib.h>

using namespace Runtime;

namespace
{

Bytes WithHeader(const uint8_t* data, size_t size)
{
    Bytes file = StoreFile::Write({});
    file.resize(8); // the mark
    for (int i = 0; i < 8; i++)
        file.push_back(uint8_t(uint64_t(size) >> 8 * i));
    const uint64_t checksum = crc32_z(0, data, size);
    for (int i = 0; i < 4; i++)
        file.push_back(uint8_t(checksum >> 8 * i));
    file.insert(file.end(), data, data + size);
    return file;
}

void Read(const Bytes& file)
{
    try {
        const Bytes written = StoreFile::Write(StoreFile::Read(file));
        if (StoreFile::Write(StoreFile::Read(written)) != written)
            std::abort();
    } catch (const Error&) {
        // What the store catches.
    }
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    Read(Bytes(data, data + size));
    Read(WithHeader(data, size));
    return 0;
}
