/*
 * Computes the transform with the iterative radix-2 method, using two tables that the constructor
 * fills and no method changes. `Fft1d` and `Fft2d` check the lengths and call `FftCore`, which
 * walks along a row or, with a stride of n, down a column. To filter a grid, call `Fft2d`,
 * `ApplyFilter` and the inverse `Fft2d` in that order, because the filter expects the centred
 * spectrum.
 */
#include "core/Math/FFT.h"

#include <bit>
#include <cmath>
#include <numbers>

namespace Velm::Math
{

// Sizes 1 and 2 also give n = 0, because the offset n / 4 to the cosine must be at least one
// entry. With n = 0 every loop runs zero times.
FFT::FFT(size_t size)
    : n(size >= 4 && std::has_single_bit(size) ? size : 0)
    , bitrev(n)
    , cstb(n + n / 4)
{
    // Builds on the entry for i / 2. For n = 8, entry 1 is 4, so entry 3 is 4 / 2 + 4 = 6: 011
    // reversed is 110.
    for (size_t i = 1; i < n; i++)
        bitrev[i] = bitrev[i / 2] / 2 + (i % 2) * (n / 2);
    for (size_t k = 0; k < cstb.size(); k++)
        cstb[k] = std::sin(2 * std::numbers::pi * k / n);
}

bool FFT::Hold(Values re, Values im, size_t count)
{
    return re.size() >= count && im.size() >= count;
}

void FFT::Fft1d(Values re, Values im, bool inverse) const
{
    if (Hold(re, im, n))
        FftCore(re.data(), im.data(), 1, inverse);
}

void FFT::FftCore(double* re, double* im, size_t stride, bool inverse) const
{
    // The test swaps each pair once; a second swap would undo the first.
    for (size_t j = 0; j < n; j++)
        if (bitrev[j] > j) {
            std::swap(re[j * stride], re[bitrev[j] * stride]);
            std::swap(im[j * stride], im[bitrev[j] * stride]);
        }
    for (size_t span = 1; span < n; span *= 2)
        for (size_t j = 0; j < span; j++) {
            // For n = 8, `span` 2 and j = 1 this is 2, a quarter turn, where the sine is 1 and the
            // cosine 0.
            const size_t twiddle = j * n / (2 * span);
            const double w_re = cstb[twiddle + n / 4], w_im = inverse ? cstb[twiddle] : -cstb[twiddle];
            for (size_t i = j; i < n; i += 2 * span) {
                const size_t a = i * stride, b = (i + span) * stride;
                const double t_re = w_re * re[b] - w_im * im[b], t_im = w_re * im[b] + w_im * re[b];
                re[b] = re[a] - t_re;
                im[b] = im[a] - t_im;
                re[a] += t_re;
                im[a] += t_im;
            }
        }
    for (size_t j = 0; inverse && j < n; j++) {
        re[j * stride] /= n;
        im[j * stride] /= n;
    }
}

void FFT::Fft2d(Values re, Values im, bool inverse) const
{
    if (!Hold(re, im, n * n))
        return;
    if (inverse) {
        SwapQuadrant(re);
        SwapQuadrant(im);
    }
    // Each inverse pass divides by n, so rows and columns together divide the grid by n * n.
    for (size_t y = 0; y < n; y++)
        FftCore(&re[y * n], &im[y * n], 1, inverse);
    for (size_t x = 0; x < n; x++)
        FftCore(&re[x], &im[x], n, inverse);
    if (!inverse) {
        SwapQuadrant(re);
        SwapQuadrant(im);
    }
}

void FFT::SwapQuadrant(Values values) const
{
    const size_t half = n / 2;
    for (size_t y = 0; y < half; y++)
        for (size_t x = 0; x < n; x++)
            std::swap(values[x + y * n], values[(x + half) % n + (y + half) * n]);
}

void FFT::ApplyFilter(Values re, Values im, unsigned radius, std::string_view type, unsigned band_width) const
{
    if (!Hold(re, im, n * n))
        return;
    const bool is_band = type == BAND_PITCH_FREQUENCY;
    const double least = is_band || type == HIGH_PITCH_FREQUENCY ? radius : 0;
    // Where there is no upper limit, n lies beyond the farthest ring: for n = 8 a corner is 5.66
    // cells from the centre, which is ring 5.
    const double most = is_band ? double(radius) + band_width : type == LOW_PITCH_FREQUENCY ? radius : n;
    const size_t middle = n / 2;
    for (size_t i = 0; i < n * n; i++) {
        const size_t column = i % n, row = i / n;
        // Converted before the subtraction, since unsigned numbers would wrap left of and above
        // the centre.
        const double u = double(column) - middle, v = double(row) - middle;
        const double ring = std::floor(std::sqrt(u * u + v * v));
        if (ring < least || ring > most)
            re[i] = im[i] = 0;
    }
}

} // namespace Velm::Math
