/*
 * Checks stamped pixels against values worked out from plain formulas. Reveal is tried with discs
 * inside, on the edge of and far outside a 24 by 24 picture, Paint over alphas from 0 to 255, and
 * Clear and Erase one after the other on the same picture.
 */
#include "runtime/picture/Stamps.h"

#include "runtime/picture/Picture.h"

#include <gtest/gtest.h>

using namespace Runtime;

TEST(Stamps, ADiscHasExactlyThePixelsNearerThanItsRadiusAlsoAtThePicturesEdges)
{
    const auto source = Make<Picture>(24, 24, 0xFFFFFFFF);
    for (const Point centre : {Point{12, 12}, {12.5, 11.5}, {0, 0}, {-3, 12}, {26, 23.5}, {1e18, 5}})
        for (const double radius : {0.0, 0.5, 5.0, 6.5, 40.0}) {
            const auto picture = Make<Picture>(24, 24);
            Stamps::Reveal(*picture, *source, {{-50, -50, 100, 100}, centre, radius, 0});
            for (int y = 0; y < 24; y++)
                for (int x = 0; x < 24; x++)
                    ASSERT_EQ(picture->Pixel(x, y) != 0, std::hypot(x - centre.x, y - centre.y) < radius)
                        << x << "," << y << " around " << centre.x << "," << centre.y << " within " << radius;
        }
}

TEST(Stamps, PaintBlendsNormallyOverEveryAlpha)
{
    for (uint32_t alpha = 0; alpha <= 255; alpha += 15) {
        const auto picture = Make<Picture>(7, 1, alpha << 24 | 0x0000FF);
        Stamps::Paint(*picture, {3, 0}, {20, 20}, 0xFF0000, 0.2);
        // Paint at 0.2 adds 51 of 255 and leaves 0.8 of the alpha beneath. Alpha 0 gives 51 and
        // pure red; alpha 255 gives 255 with red 51 and blue 204.
        const double covered = 51 + alpha * 0.8, red = 255 * 51 / covered;
        for (const int x : {1, 6}) { // four at once, and the rest one by one
            const uint32_t pixel = picture->Pixel(x, 0);
            EXPECT_NEAR(pixel >> 24, covered, 1);
            EXPECT_NEAR(pixel >> 16 & 255, red, 1.5);
            EXPECT_NEAR(pixel & 255, 255 - red, 1.5);
        }
    }
}

TEST(Stamps, ErasersKeepTheColourOfWhatTheyOnlyWeaken)
{
    const auto picture = Make<Picture>(40, 40, 0xFF123456);
    Stamps::Clear(*picture, {{0, 0, 40, 40}, {20, 20}, 18, 8});
    EXPECT_EQ(picture->Pixel(20, 20), 0u);
    // This pixel is 14 from the centre, in the middle of the soft band from 10 to 18, so half its
    // alpha is left.
    EXPECT_EQ(picture->Pixel(34, 20), 0x7F123456u);
    Stamps::Erase(*picture, {0, 0.5}, 4.5);
    EXPECT_EQ(picture->Pixel(3, 0), 0x00123456u);
    EXPECT_EQ(picture->Pixel(4, 0), 0x7F123456u);
}
