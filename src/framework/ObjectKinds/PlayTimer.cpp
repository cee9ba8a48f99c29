/*
 * Turns the remaining time into text and into jumps on the clock's timeline. UpdateProgress is
 * called with the current time and starts the warning and the end animation once each, guarded by
 * two flags. ResetTimer clears the flags so that both can play again.
 */
#include "framework/ObjectKinds/PlayTimer.h"

#include "core/Configuration/Config.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"

#include "runtime/base/Numbers.h"
#include "runtime/display/TextField.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<PlayTimer> REGISTERED(PlayTimer::SYMBOL);

constexpr const char* LABEL_WARNING = "25% of time left";
constexpr const char* LABEL_END = "end time";
constexpr const char* HANDS[] = {"arrow_minutes", "arrow_seconds"};
constexpr double ROUNDING = 0.95; // a second that has begun shows as a whole one
constexpr double WARNING_PERCENT = 75;

} // namespace

PlayTimer::PlayTimer(const Symbol& art)
    : PlayObj(art)
    , clock(RequiredChild<Clip>("clock"))
    , time_field(RequiredChild<Clip>("time_field"))
{
    type = ObjectTypes::TYPE_TIMER;
    subtype = ObjectSubType::TYPE_TIMER;
    clock->GoToAndStop(1);
}

void PlayTimer::Update(double dt)
{
    PlayObj::Update(dt);
    if (const Ref<Container> container = Parent())
        container->Add(this);
}

void PlayTimer::UpdateProgress(double seconds_left, int total_seconds)
{
    const double left = seconds_left + ROUNDING;
    const double total = double(total_seconds) + Config::time_value;
    // With 9.3 seconds left, `left` is 10.25 and the text shows 10.
    SetTime(Numbers::ToInt(left));

    const double percent = (total - left) / total * 100;
    // If `total` is 100, the warning starts when `left` falls to 25. Once `left` is 1 or less it
    // is skipped, so that it can't start in the same call as the end animation.
    if (percent >= WARNING_PERCENT && left > 1 && !left_25_percent && clock->CurrentLabel() != LABEL_WARNING)
        Warn();
    if (!time_ended && left <= 1) {
        time_ended = true;
        clock->GoToAndPlay(LABEL_END);
    }
}

/// The art may have different hands from this frame on. They continue where the first ones stood.
void PlayTimer::Warn()
{
    // The hands are read before the jump, because the clips found by name afterwards may be
    // others. The position is kept as a percentage since their lengths may differ: frame 30 of 60
    // is 50 percent, which is frame 60 of 120.
    int percents[std::size(HANDS)];
    for (size_t i = 0; i < std::size(HANDS); i++) {
        const Ref<Clip> arrow = clock->Child<Clip>(HANDS[i]);
        percents[i] = arrow->CurrentFrame() * 100 / arrow->TotalFrames();
    }
    clock->GoToAndPlay(LABEL_WARNING);
    for (size_t i = 0; i < std::size(HANDS); i++) {
        const Ref<Clip> arrow = clock->Child<Clip>(HANDS[i]);
        // Frames count from 1, so a hand at 0 percent goes to the first frame.
        arrow->GoToAndPlay(std::max(1, percents[i] * arrow->TotalFrames() / 100));
    }
    left_25_percent = true;
}

void PlayTimer::SetTime(int seconds)
{
    // A negative time leaves the last text in place.
    if (seconds >= 0)
        time_field->Child<TextField>("timer_text")->SetText(TimeText(seconds));
}

std::string PlayTimer::TimeText(int seconds)
{
    // For 65 seconds the rest is "5", which gets a zero and gives "1:05". Minutes aren't split
    // into hours, so 3600 gives "60:00".
    std::string text = Numbers::ToText(seconds % 60);
    if (seconds >= 60)
        text = Numbers::ToText(seconds / 60) + (text.size() < 2 ? ":0" : ":") + text;
    return text;
}

void PlayTimer::ResetTimer()
{
    clock->GoToAndStop(1);
    left_25_percent = time_ended = false;
}

void PlayTimer::RunHands(bool run)
{
    // The hands are looked up by name on each call, since the warning frame may have brought in
    // different clips.
    for (const char* name : HANDS) {
        const Ref<Clip> arrow = clock->Child<Clip>(name);
        run ? arrow->Play() : arrow->Stop();
    }
}

} // namespace Velm::Kivoro
