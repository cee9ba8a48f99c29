#include "content/sound/Studio.h"

#include <cmath>
#include <gtest/gtest.h>

using namespace Content;

namespace
{

std::vector<float> Play(const std::string& sound)
{
    return Perform(ReadScore(Element::Read("sound.xml", sound)));
}

/// How strongly a pitch sounds in a stretch of seconds.
double Strength(const std::vector<float>& frames, double pitch, double from, double to)
{
    double x = 0, y = 0;
    for (size_t i = size_t(from * RATE); i < size_t(to * RATE); i++) {
        x += frames[2 * i] * std::cos(2 * PI * pitch * double(i) / RATE);
        y += frames[2 * i] * std::sin(2 * PI * pitch * double(i) / RATE);
    }
    return std::hypot(x, y) / ((to - from) * RATE);
}

} // namespace

TEST(SoundScoreTest, PlaysNotesInTime)
{
    // Steps of half a second: A4, a rest, C5 and E5 in one step, the third tone of A minor below.
    const auto frames = Play("<sound tempo='60' room='0'><chords> Am </chords>"
                             "<part play='ocarina'> A4 . [C5 E5] 3 </part></sound>");
    const struct
    {
        double pitch, from, to;
    } NOTES[] = {{440, 0, 0.5}, {523.25, 1, 1.25}, {659.26, 1.25, 1.5}, {329.63, 1.5, 2}};
    for (const auto& note : NOTES) {
        const double middle = (note.from + note.to) / 2;
        EXPECT_GT(Strength(frames, note.pitch, middle - 0.05, middle + 0.05), 0.02) << note.pitch;
    }
    EXPECT_LT(Strength(frames, 440, 0.7, 0.9), 0.001);
    EXPECT_LT(Strength(frames, 659.26, 1.05, 1.2), 0.01);
    EXPECT_LT(std::fabs(frames[frames.size() - 2]), 0.001);
}

TEST(SoundScoreTest, LeadsTheEndOfALoopIntoItsBeginning)
{
    const auto frames =
        Play("<sound tempo='120' loop='yes' room='0'>"
             "<part play='kalimba'> . . . . . . . C5 | </part><part play='block'> x </part></sound>");
    EXPECT_EQ(frames.size(), 2u * 2 * RATE); // a bar of 4 beats
    EXPECT_GT(Strength(frames, 523.25, 0.1, 0.2), 0.01);
    EXPECT_LT(std::fabs(frames[0] - frames[frames.size() - 2]), 0.02);
}
