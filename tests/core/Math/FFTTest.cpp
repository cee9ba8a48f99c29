/*
 * Checks the transform against a direct sum, then its inverse, its filters and how it treats
 * unusable input. The forward result is compared cell by cell with the slow definition, and the
 * inverse then runs on that same result and must restore the input. The filter test counts the
 * cells left untouched on an 8 by 8 grid.
 */
#include "core/Math/FFT.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <gtest/gtest.h>
#include <numbers>

using Velm::Math::FFT;

namespace
{

using Values = std::vector<double>;

Values Irregular(size_t count, double pace)
{
    Values values;
    for (size_t i = 0; i < count; i++)
        values.push_back(std::sin(pace * i * i + 1));
    return values;
}

/// One frequency of the first `rows` rows of n values, summed as the definition says.
std::complex<double> PlainSum(const Values& re, const Values& im, int n, int rows, int u, int v)
{
    std::complex<double> sum;
    for (int i = 0; i < n * rows; i++)
        sum += std::complex(re[i], im[i]) *
               std::polar(1.0, -2 * std::numbers::pi * (u * (i % n) + v * (i / n)) / n);
    return sum;
}

TEST(FFT, AgreesWithThePlainSumAndItsInverseUndoesIt)
{
    for (const int n : {4, 8, 16})
        for (const bool is_grid : {false, true}) {
            // On a grid, frequency zero sits in the middle: for n = 4, cell 10 is column 2, row 2,
            // and stands for u = 0, v = 0. A single row starts at zero.
            const int rows = is_grid ? n : 1, centre = is_grid ? n / 2 : 0;
            const auto transform = is_grid ? &FFT::Fft2d : &FFT::Fft1d;
            // One value more than the transform needs, to show that it leaves alone what lies
            // behind its data.
            const Values given_re = Irregular(n * rows + 1, 0.7), given_im = Irregular(n * rows + 1, 1.3);
            Values re = given_re, im = given_im;
            (FFT(n).*transform)(re, im, false);
            for (int i = 0; i < n * rows; i++) {
                const auto expected = PlainSum(given_re, given_im, n, rows, i % n - centre, i / n - centre);
                ASSERT_LT(std::abs(std::complex(re[i], im[i]) - expected), 1e-10) << n << ": " << i;
            }
            EXPECT_EQ(re.back(), given_re.back());
            (FFT(n).*transform)(re, im, true);
            for (size_t i = 0; i < re.size(); i++)
                ASSERT_LT(std::hypot(re[i] - given_re[i], im[i] - given_im[i]), 1e-12) << n << ": " << i;
        }
}

TEST(FFT, FiltersClearRings)
{
    // Low 1 keeps 9 cells and high 1 clears a single one; band 1 keeps 8. With width 1 the band
    // reaches outward to 24 cells, as many as a 5 by 5 block without its middle. An unknown type
    // clears nothing.
    const struct
    {
        const char* type;
        unsigned radius, band_width;
        int kept; // of 64 cells
    } CASES[] = {{"high", 1, 0, 63}, {"high", 7, 0, 0},    {"low", 1, 0, 9},   {"band", 1, 0, 8},
                 {"band", 1, 1, 24}, {"band", 10, 150, 0}, {"other", 1, 0, 64}};
    for (const auto& [type, radius, band_width, kept] : CASES) {
        Values re(64, 1), im(64, 1);
        FFT(8).ApplyFilter(re, im, radius, type, band_width);
        EXPECT_EQ(std::ranges::count(re, 1), kept) << type << radius;
        EXPECT_EQ(re, im);
    }
}

TEST(FFT, LeavesTheValuesAloneWithABadSizeOrTooFewOfThem)
{
    // 0 and 6 are not powers of two, and 16 needs 256 values where only 100 are given.
    for (const size_t size : {0, 6, 16}) {
        Values re = Irregular(100, 1), im = re;
        FFT(size).Fft2d(re, im);
        FFT(size).ApplyFilter(re, im, 3, "high");
        EXPECT_EQ(re, Irregular(100, 1)) << size;
    }
}

} // namespace
