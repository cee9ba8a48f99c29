/*
 * Checks digests and Base64 against known results, and compression by a round trip and by spoiled
 * input.
 */
#include "runtime/data/Digest.h"

#include <gtest/gtest.h>

using namespace Runtime;

namespace
{

Bytes BytesOf(std::string_view text)
{
    return {text.begin(), text.end()};
}

} // namespace

TEST(Digest, KnownValues)
{
    EXPECT_EQ(Md5(""), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(Md5("abc"), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(Base64(BytesOf("")), "");
    EXPECT_EQ(Base64(BytesOf("ab")), "YWI=");
    EXPECT_EQ(Base64({0xff, 0, 0x10}), "/wAQ");
}

TEST(Digest, CompressedBytesComeBackAndBrokenOnesThrow)
{
    for (const Bytes& bytes : {Bytes(), BytesOf("hello"), Bytes(300000, 7)})
        EXPECT_EQ(Decompress(Compress(bytes)), bytes);

    const Bytes packed = Compress(Bytes(1 << 20, 7));
    EXPECT_EQ(packed[0], 0x78); // a zlib stream
    EXPECT_THROW(Decompress(packed, 1000), Error);
    EXPECT_THROW(Decompress({}), Error);
    // Five bytes are one more than the closing checksum has, so the packed data itself is cut
    // short too.
    EXPECT_THROW(Decompress({packed.begin(), packed.end() - 5}), Error);
    Bytes damaged = packed;
    // The last byte belongs to the checksum: the data still unpacks in full, and only the
    // comparison at the end can tell.
    damaged[damaged.size() - 1] ^= 1;
    EXPECT_THROW(Decompress(damaged), Error);
}
