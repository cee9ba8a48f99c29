#pragma once

#include "core/Math/FFT.h"

namespace Velm::Kivoro
{

/// Decides from a block of samples whether a note is due. It filters the start of the block, adds up all
/// values, and tests whether the sum lies in its instrument's range. Deep sounds give large sums, because the
/// block holds less than one of their waves.
class Template56Detector
{
public:
    enum // instruments; any other number never gives a note
    {
        HIGH_PITCH_01,
        HIGH_PITCH_02,
        HIGH_PITCH_03,
        LOW_PITCH_01,
        LOW_PITCH_02,
        LOW_PITCH_03
    };
    static constexpr size_t CHANNEL_LENGTH = 256; // the fewest samples that it accepts

    explicit Template56Detector(int instrument);

    /// Takes its own copy of the samples, since the transform overwrites them.
    bool IsNoteDue(std::vector<double> samples) const;

private:
    struct Kind;

    const Kind* const kind; // null for an unknown instrument
    const Math::FFT fft;
};

} // namespace Velm::Kivoro
