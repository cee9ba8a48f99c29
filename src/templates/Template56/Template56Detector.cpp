/*
 * Tests a block of samples against the limits of one instrument. The constructor picks the
 * instrument's row from a fixed table, and IsNoteDue transforms, filters and sums the samples with
 * that row's values.
 */
#include "templates/Template56/Template56Detector.h"

#include <array>
#include <numeric>

namespace Velm::Kivoro
{

using Math::FFT;

struct Template56Detector::Kind
{
    static const Kind* Of(int instrument);

    size_t fft_size; // 0 for no transform and no filter
    std::string_view filter;
    unsigned radius;
    unsigned band_width;
    double min_sum;
    double max_sum; // 0 for no limit
};

const Template56Detector::Kind* Template56Detector::Kind::Of(int instrument)
{
    // The instrument number is the index, so the rows must keep the order of the enum.
    static constexpr Kind KINDS[] = {
        {8, FFT::HIGH_PITCH_FREQUENCY, 7, 0, 6.2, 8},        // HIGH_PITCH_01
        {16, FFT::HIGH_PITCH_FREQUENCY, 1, 0, 55, 72},       // HIGH_PITCH_02
        {0, FFT::LOW_PITCH_FREQUENCY, 10, 0, 7.2, 9},        // HIGH_PITCH_03
        {0, FFT::LOW_PITCH_FREQUENCY, 1, 0, 71, 0},          // LOW_PITCH_01
        {0, FFT::LOW_PITCH_FREQUENCY, 0, 0, 14.7, 71},       // LOW_PITCH_02
        {8, FFT::BAND_PITCH_FREQUENCY, 10, 150, 14.4, 17.9}, // LOW_PITCH_03
    };
    // The cast turns a negative number into a huge one, so a single comparison rejects both ends.
    return size_t(instrument) < std::size(KINDS) ? &KINDS[instrument] : nullptr;
}

Template56Detector::Template56Detector(int instrument)
    : kind(Kind::Of(instrument))
    , fft(kind ? kind->fft_size : 0)
{
}

bool Template56Detector::IsNoteDue(std::vector<double> samples) const
{
    if (!kind || samples.size() < CHANNEL_LENGTH)
        return false;
    std::array<double, CHANNEL_LENGTH> imaginary = {}; // enough for the largest grid
    fft.Fft2d(samples, imaginary);
    fft.ApplyFilter(samples, imaginary, kind->radius, kind->filter, kind->band_width);
    const double sum = std::accumulate(samples.begin(), samples.end(), 0.0);
    // Both limits are exclusive: HIGH_PITCH_02 needs a sum above 55 and below 72, while
    // LOW_PITCH_01 accepts anything above 71.
    return sum > kind->min_sum && (sum < kind->max_sum || kind->max_sum == 0);
}

} // namespace Velm::Kivoro
