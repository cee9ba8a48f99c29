/*
 * Checks how Picture turns PNG, JPEG and GIF bytes into pixels and its own pixels into PNG and
 * JPEG. The helpers make sample files, some through Picture's encoders, others straight through
 * libpng and libjpeg where a test needs a form such as 16-bit grey. The tests decode these whole,
 * cut short or with bytes changed, then compare pixels or the message that FailureOf returns. The
 * last test decodes through Background instead, and puts the global clock and log hook back when
 * it is done.
 */
#include "runtime/loop/Background.h"
#include "runtime/loop/Clock.h"
#include "runtime/picture/Picture.h"

#include <cstdio>
#include <gtest/gtest.h>
#include <jpeglib.h>
#include <png.h>

using namespace Runtime;

namespace
{

/// A 3 x 2 picture at (1, 1) on a canvas of 5 x 4: all transparent but for one blue pixel.
const Bytes GIF = {
    0x47, 0x49, 0x46, 0x38, 0x39, 0x61, 0x05, 0x00, 0x04, 0x00, 0xF0, 0x00, 0x00, 0x00, 0x00,
    0xFF, 0x00, 0x00, 0x00, 0x21, 0xF9, 0x04, 0x01, 0x00, 0x00, 0x01, 0x00, 0x2C, 0x01, 0x00,
    0x01, 0x00, 0x03, 0x00, 0x02, 0x00, 0x00, 0x02, 0x03, 0x0C, 0x82, 0x51, 0x00, 0x3B,
};

/// Every alpha with changing colours.
Ref<Picture> AllAlphas()
{
    const Ref<Picture> picture = Make<Picture>(64, 64);
    // There are 4096 pixels, so i / 16 counts from 0 to 255 and each alpha gets 16 pixels in a
    // row. The product is shifted down by 8 to leave the alpha bits alone.
    for (int i = 0; i < 64 * 64; i++)
        picture->SetPixel(i % 64, i / 64, uint32_t(i / 16) << 24 | uint32_t(i * 2654435761u) >> 8);
    return picture;
}

/// A picture with colours that run into each other, as a photo has them.
Ref<Picture> Photo()
{
    const Ref<Picture> picture = Make<Picture>(80, 50);
    // The factors keep each channel within its byte: at most 79 * 3 = 237, 49 * 5 = 245 and 79 +
    // 49 = 128.
    for (int y = 0; y < 50; y++)
        for (int x = 0; x < 80; x++)
            picture->SetPixel(x, y,
                              0xFF000000 | uint32_t(x * 3) << 16 | uint32_t(y * 5) << 8 | uint32_t(x + y));
    return picture;
}

/// 16 x 16 pixels of 16-bit grey that count from black to white. A gamma of 0 writes no gamma chunk.
Bytes DeepPng(int interlace, double gamma)
{
    Bytes bytes;
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    // libpng hands over the file piece by piece; the pointer given to png_set_write_fn comes back
    // through png_get_io_ptr, so each piece is appended to the bytes of this call.
    const auto write = [](png_structp png, png_bytep data, size_t size) {
        Bytes& to = *static_cast<Bytes*>(png_get_io_ptr(png));
        to.insert(to.end(), data, data + size);
    };
    png_set_write_fn(png, &bytes, write, nullptr);
    png_set_IHDR(png, info, 16, 16, 16, PNG_COLOR_TYPE_GRAY, interlace, 0, 0);
    if (gamma > 0)
        png_set_gAMA(png, info, gamma);
    uint8_t greys[512], *rows[16];
    // Both bytes of a sample are equal, so sample n is n * 257 and stands for exactly n / 255.
    // That lets the test expect the 8-bit grey n without any rounding.
    for (int i = 0; i < 512; i++)
        greys[i] = uint8_t(i / 2);
    for (int y = 0; y < 16; y++)
        rows[y] = greys + 32 * y;
    png_set_rows(png, info, rows);
    png_write_png(png, info, PNG_TRANSFORM_IDENTITY, nullptr);
    png_destroy_write_struct(&png, &info);
    return bytes;
}

/// The photo with one colour sample for 4 x 2 pixels.
Bytes Jpeg410()
{
    const Ref<Picture> photo = Photo();
    jpeg_error_mgr errors;
    jpeg_compress_struct jpeg = {};
    jpeg.err = jpeg_std_error(&errors);
    jpeg_create_compress(&jpeg);
    // The compressed photo must fit in here: with too little room jpeg_mem_dest moves on to a
    // buffer of its own, and these bytes would not hold the file.
    Bytes bytes(20000);
    uint8_t* start = bytes.data();
    unsigned long size = bytes.size();
    jpeg_mem_dest(&jpeg, &start, &size);
    jpeg.image_width = photo->Width();
    jpeg.image_height = photo->Height();
    jpeg.input_components = 4;
    jpeg.in_color_space = JCS_EXT_BGRX;
    jpeg_set_defaults(&jpeg);
    // The defaults give brightness 2 x 2 samples for one of each colour; 4 across makes that 4 x
    // 2. It has to follow jpeg_set_defaults, which would set it back.
    jpeg.comp_info[0].h_samp_factor = 4;
    jpeg_start_compress(&jpeg, true);
    for (int y = 0; y < photo->Height(); y++) {
        auto row = reinterpret_cast<JSAMPROW>(photo->Change(photo->Bounds()) + y * photo->Width());
        jpeg_write_scanlines(&jpeg, &row, 1);
    }
    jpeg_finish_compress(&jpeg);
    jpeg_destroy_compress(&jpeg);
    // jpeg_finish_compress has stored the true length in size; the rest of the 20000 bytes is cut
    // off.
    bytes.resize(size);
    return bytes;
}

/// The photo with two bytes that belong to nothing after its first segment.
Bytes JpegWithStrayBytes()
{
    Bytes bytes = Photo()->EncodeJpeg(90);
    // Two bytes of start mark and two of segment mark come before the length, which counts itself,
    // so the segment ends at 4 + length. Only the low byte of the length is read, so the segment
    // must be shorter than 256 bytes; one of 16 ends at 20.
    bytes.insert(bytes.begin() + 4 + bytes[5], {1, 2});
    return bytes;
}

// Gives the message of the Error that decoding throws, or an empty text if it succeeds. Exceptions
// of other types pass through and fail the test.
std::string FailureOf(const Bytes& bytes)
{
    try {
        Picture::Decode(bytes);
    } catch (const Error& error) {
        return error.Message();
    }
    return "";
}

struct Gallery : Object
{
    // A failed decoding arrives as a null picture and is noted as 0, which no real width can be.
    void Take(const Ref<Picture>& picture) { sizes.push_back(picture ? picture->Width() : 0); }
    std::vector<int> sizes;
};

} // namespace

TEST(PictureCodec, PngKeepsEveryVisiblePixel)
{
    const Ref<Picture> picture = AllAlphas(), read = Picture::Decode(picture->EncodePng());
    ASSERT_EQ(read->Bounds(), picture->Bounds());
    for (int i = 0; i < 64 * 64; i++) {
        const uint32_t pixel = picture->Data()[i];
        // Where alpha is 0 the colour is not kept: such pixels come back as plain 0.
        ASSERT_EQ(read->Data()[i], pixel >> 24 ? pixel : 0) << i;
    }
}

TEST(PictureCodec, PngOf16BitsKeepsItsGreys)
{
    for (const int interlace : {PNG_INTERLACE_NONE, PNG_INTERLACE_ADAM7})
        for (const double gamma : {0.0, 1 / 2.2}) {
            const Ref<Picture> read = Picture::Decode(DeepPng(interlace, gamma));
            int wrong = 0;
            for (uint32_t grey = 0; grey < 256; grey++)
                wrong += read->Data()[grey] != (0xFF000000 | grey * 0x010101);
            EXPECT_EQ(wrong, 0) << "interlace " << interlace << ", gamma " << gamma;
        }
    // Half grey, 128 / 255 = 0.502, raised to 1 / 2.2 is 0.731, which is 186 of 255.
    const Ref<Picture> linear = Picture::Decode(DeepPng(PNG_INTERLACE_NONE, 1));
    EXPECT_NEAR(linear->Data()[128] & 255, 186, 2) << "a file that says it is linear is converted";
}

TEST(PictureCodec, JpegKeepsTheLook)
{
    const Ref<Picture> picture = Photo();
    for (const Bytes& bytes : {picture->EncodeJpeg(90), JpegWithStrayBytes(), Jpeg410()}) {
        EXPECT_EQ(FailureOf(bytes), "");
        // ASSERT would end the whole test, so a file that fails is skipped and the others are
        // still compared.
        if (!FailureOf(bytes).empty())
            continue;
        const Ref<Picture> read = Picture::Decode(bytes);
        ASSERT_EQ(read->Bounds(), picture->Bounds());
        for (int i = 0; i < 80 * 50; i++)
            for (int shift = 0; shift < 32; shift += 8)
                ASSERT_NEAR(read->Data()[i] >> shift & 255, picture->Data()[i] >> shift & 255, 16) << i;
    }
    EXPECT_LT(picture->EncodeJpeg(20).size(), picture->EncodeJpeg(90).size());
}

TEST(PictureCodec, GifShowsItsFirstPictureOnTheCanvas)
{
    const Ref<Picture> read = Picture::Decode(GIF);
    EXPECT_EQ(read->Bounds(), (Rect{0, 0, 5, 4}));
    // Looks for pixels that differ from 0, so this also proves that the canvas around the picture
    // is transparent.
    EXPECT_EQ(read->Find(~0u, 0, false), (Rect{2, 1, 1, 1}));
    EXPECT_EQ(read->Pixel(2, 1), 0xFF0000FF);
}

TEST(PictureCodec, WhatIsCutOffThrowsWhereverTheCutIs)
{
    const Bytes png = AllAlphas()->EncodePng(), jpeg = Photo()->EncodeJpeg();
    constexpr size_t PNG_END = 16; // the last chunk and the check sum before it
    // Each file is paired with the number of bytes at its end whose loss alone is not tried. Cuts
    // go byte by byte through the first 400 bytes, where the headers are, and then in steps of 37
    // to save time.
    for (const auto& [bytes, end] : {std::pair(png, PNG_END), {jpeg, size_t(0)}, {GIF, size_t(1)}})
        for (size_t size = 0; size < bytes.size() - end; size += size < 400 ? 1 : 37)
            EXPECT_THROW(Picture::Decode(Bytes(bytes.begin(), bytes.begin() + size)), Error)
                << size << " of " << bytes.size();
}

TEST(PictureCodec, HalfAJpegThrowsAlsoAfterAnotherWarning)
{
    Bytes odd_scan = Photo()->EncodeJpeg(90);
    const uint8_t mark[] = {0xFF, 0xDA};
    // Counted from the mark: 2 bytes of mark, 2 of length, 1 for the number of components and 2
    // for each of the three make 11, the first coefficient; the last one follows at 12.
    std::search(odd_scan.begin(), odd_scan.end(), mark, mark + 2)[12] = 0; // its last coefficient, not 63
    for (Bytes bytes : {odd_scan, JpegWithStrayBytes()}) {
        // Whole, both files decode despite their oddity. Cut short, they must still fail, so the
        // earlier warning may not hide the later one.
        EXPECT_EQ(FailureOf(bytes), "");
        bytes.resize(bytes.size() - 200);
        EXPECT_NE(FailureOf(bytes).find("Premature end"), std::string::npos) << FailureOf(bytes);
    }
}

TEST(PictureCodec, GiantsAreRefusedByTheirHeaders)
{
    const auto changed = [](Bytes bytes, std::initializer_list<std::pair<size_t, uint8_t>> changes) {
        for (const auto& [at, value] : changes)
            bytes[at] = value;
        return bytes;
    };
    const Bytes jpeg = Photo()->EncodeJpeg();
    const uint8_t mark[] = {0xFF, 0xC0};
    // After the mark come 2 bytes of length and 1 of sample depth, so height starts 5 bytes on and
    // width 7.
    const size_t size = std::search(jpeg.begin(), jpeg.end(), mark, mark + 2) - jpeg.begin() + 5;
    // 60000 is 0xEA60. PNG and JPEG store the high byte first, GIF the low one. Bytes 29 to 32 of
    // the PNG are the check sum of its header and have to match the new size, so they depend on
    // all that EncodePng writes there.
    const Bytes giants[] = {
        changed(
            AllAlphas()->EncodePng(),
            {{18, 0xEA}, {19, 0x60}, {22, 0xEA}, {23, 0x60}, {29, 0x80}, {30, 0xD2}, {31, 0x75}, {32, 0x42}}),
        changed(jpeg, {{size, 0xEA}, {size + 1, 0x60}, {size + 2, 0xEA}, {size + 3, 0x60}}),
        changed(GIF, {{6, 0x60}, {7, 0xEA}, {8, 0x60}, {9, 0xEA}}),
    };
    for (const Bytes& giant : giants)
        EXPECT_NE(FailureOf(giant).find("60000 x 60000"), std::string::npos) << FailureOf(giant);
}

TEST(PictureCodec, OtherFilesAreNamedAsSuch)
{
    for (const char* text : {"", "PNG", "<svg/>", "BM\x10\0\0\0"})
        EXPECT_EQ(FailureOf(Bytes(text, text + strlen(text))), "neither a PNG, a JPEG nor a GIF picture");
}

TEST(PictureCodec, DecodesLaterInOrderAndKeepsTheListener)
{
    Clock::Simulate();
    // The wait lets the decoding finish; the update then hands the pictures to their listeners on
    // this thread.
    const auto beat = [] {
        Background::WaitUntilIdle();
        Background::Update();
    };
    SetLogHook([](std::string_view) {});
    Ref<Gallery> gallery = Make<Gallery>();
    const Bytes large = Make<Picture>(2000, 1000, 0xFF123456)->EncodePng();
    // The large picture goes first, so that the small ones behind it could overtake it if results
    // were passed on as they finish.
    Picture::DecodeLater(large, {gallery, &Gallery::Take});
    Picture::DecodeLater(Bytes(3), {gallery, &Gallery::Take});
    Picture::DecodeLater(GIF, {gallery, &Gallery::Take});
    EXPECT_TRUE(gallery->sizes.empty());
    beat();
    EXPECT_EQ(gallery->sizes, (std::vector<int>{2000, 0, 5}));

    // From here on the waiting request alone keeps the gallery alive, and it must let go once the
    // picture is delivered.
    Weak<Gallery> weak = gallery;
    Picture::DecodeLater(GIF, {gallery, &Gallery::Take});
    gallery = nullptr;
    EXPECT_TRUE(weak);
    beat();
    EXPECT_FALSE(weak);
    SetLogHook(nullptr);
    Clock::Reset();
}
