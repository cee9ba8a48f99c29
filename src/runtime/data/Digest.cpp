#include "runtime/data/Digest.h"

#include <openssl/evp.h>
#include <zlib.h>

namespace Runtime
{

namespace
{

constexpr size_t CHUNK = 64 << 10;

} // namespace

Bytes Compress(const Bytes& bytes)
{
    uLongf size = compressBound(uLong(bytes.size()));
    Bytes packed(size);
    if (compress(packed.data(), &size, bytes.data(), uLong(bytes.size())) != Z_OK)
        throw Error("the bytes could not be compressed");
    packed.resize(size);
    return packed;
}

Bytes Decompress(const Bytes& bytes, uint64_t limit)
{
    z_stream stream = {};
    if (inflateInit(&stream) != Z_OK)
        throw Error("no memory to unpack a zlib stream");
    const std::unique_ptr<z_stream, int (*)(z_stream*)> end(&stream, inflateEnd);

    Bytes unpacked;
    size_t taken = 0;
    int result = Z_OK;
    while (result == Z_OK) {
        if (stream.avail_in == 0) {
            stream.next_in = const_cast<Bytef*>(bytes.data() + taken);
            stream.avail_in = uInt(std::min<size_t>(bytes.size() - taken, 1u << 30));
            taken += stream.avail_in;
        }
        const size_t size = unpacked.size();
        unpacked.resize(size + std::max(CHUNK, size / 2));
        stream.next_out = unpacked.data() + size;
        stream.avail_out = uInt(std::min<size_t>(unpacked.size() - size, 1u << 30));
        const uInt room = stream.avail_out;
        result = inflate(&stream, Z_NO_FLUSH);
        unpacked.resize(size + room - stream.avail_out);
        if (unpacked.size() > limit)
            throw Error("a zlib stream unpacks to more than " + std::to_string(limit) + " bytes");
    }
    if (result != Z_STREAM_END)
        throw Error("a zlib stream is broken or cut off");
    return unpacked;
}

std::string Md5(std::string_view bytes)
{
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    if (!EVP_Digest(bytes.data(), bytes.size(), digest, &size, EVP_md5(), nullptr))
        throw Error("this system's cryptography library offers no MD5");
    std::string text;
    for (unsigned i = 0; i < size; i++) {
        text += "0123456789abcdef"[digest[i] >> 4];
        text += "0123456789abcdef"[digest[i] & 15];
    }
    return text;
}

std::string Base64(const Bytes& bytes)
{
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0'); // the library writes a zero at the end
    const int size =
        EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()), bytes.data(), int(bytes.size()));
    text.resize(size_t(size));
    return text;
}

} // namespace Runtime
