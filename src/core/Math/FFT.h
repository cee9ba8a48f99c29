#pragma once

#include <span>
#include <string_view>
#include <vector>

namespace Velm::Math
{

/// A complex fast Fourier transform of one fixed size n, done in place on a list of real parts and a list of
/// imaginary parts. A two-dimensional grid lies row by row in their first n x n entries. Entries beyond are
/// never touched, and lists that are too short are left as they are.
class FFT
{
public:
    using Values = std::span<double>;

    // The types of filter
    static constexpr std::string_view HIGH_PITCH_FREQUENCY = "high";
    static constexpr std::string_view LOW_PITCH_FREQUENCY = "low";
    static constexpr std::string_view BAND_PITCH_FREQUENCY = "band";

    /// A size that is not a power of two gives an object whose operations do nothing.
    explicit FFT(size_t size);

    /// The forward transform is not normalised; the inverse divides by n.
    void Fft1d(Values re, Values im, bool inverse = false) const;
    /// The forward transform leaves the zero frequency in the centre cell (n/2, n/2), where the inverse
    /// expects it.
    void Fft2d(Values re, Values im, bool inverse = false) const;
    /// Clears rings of a centred spectrum: "high" those inside `radius`, "low" those outside it, and "band"
    /// all but those from `radius` to `radius + band_width`. Any other type clears nothing.
    void ApplyFilter(Values re, Values im, unsigned radius, std::string_view type,
                     unsigned band_width = 0) const;

private:
    /// Transforms n entries that lie `stride` apart.
    void FftCore(double* re, double* im, size_t stride, bool inverse) const;
    void SwapQuadrant(Values values) const;
    static bool Hold(Values re, Values im, size_t count);

    const size_t n;
    std::vector<size_t> bitrev; // each index with its bits reversed
    std::vector<double> cstb;   // sin(2 pi k / n); the cosine is n / 4 entries further on
};

} // namespace Velm::Math
