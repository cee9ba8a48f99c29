/*
 * Plays the song to its end and counts the notes. The streak must equal the number of taps, at
 * least nine in ten must fall near a beat, and two pads must share the notes with at least eight
 * each.
 */
#include "content/Child.h"
#include "templates/Template56/Template56Play.h"

#include <cmath>

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

constexpr double BEAT = 60000.0 / 104; // milliseconds, in the shipped song
constexpr double ON_THE_BEAT = 80;

/// Taps each note as it arrives, which must be on a beat of the song.
void Win(Child& child, Template56Play& scene)
{
    child.ExpectCoins();
    std::map<Template56Play::Pad*, int> notes_of;
    int notes = 0, on_beat = 0;
    for (; scene.music->channel; child.Wait())
        for (const Ref<Template56Play::Pad>& pad : std::vector(scene.music_buttons)) {
            // The channel is tested again here because it can end during the taps and waits of
            // this round.
            if (pad->notes.empty() || pad->notes[0]->anim_timeout < 1 || !scene.music->channel)
                continue;
            // The remainder is the signed distance to the nearest beat, about 577 apart: 1200
            // gives 46 and counts, 800 gives 223 and does not.
            on_beat += std::abs(std::remainder(scene.music->channel->Position(), BEAT)) <= ON_THE_BEAT;
            notes_of[pad.Get()]++;
            if (++notes == 4)
                child.Look("due");
            child.ExpectLargeEnough(pad);
            child.Tap(pad->Position());
            if (notes == 4)
                child.Look("hit");
        }
    EXPECT_EQ(scene.scoring.streak, notes);
    EXPECT_GE(on_beat, notes * 0.9);
    EXPECT_EQ(notes_of.size(), 2u);
    for (const auto& [pad, count] : notes_of)
        EXPECT_GE(count, 8) << "each pad has enough to do";
}

const Player<Template56Play> REGISTERED(56, Win);

} // namespace
