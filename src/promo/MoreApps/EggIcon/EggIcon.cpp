/*
 * Shows a countdown to the weekday of new games as an egg that grows and cracks, and plays the
 * hatching of a new game's tile. `EggIcon::Init` works out the days left from today's weekday and
 * the list's settings, then hands them to the egg's scale, the progress bar and the text, skipping
 * those children that the art lacks. `Update` turns the resulting state into timeline labels and
 * settles touches and glides. The popup holds an icon of the same class and takes its count from
 * it.
 */
#include "promo/MoreApps/EggIcon/EggIcon.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"
#include "promo/Common.h"
#include "promo/Downloads/DownloadBar.h"
#include "promo/MoreApps/AppsData.h"

#include "runtime/base/Numbers.h"
#include "runtime/display/TextField.h"

namespace Velm::Quibbo::MoreApps::EggIcon
{

using namespace Runtime;

using Numbers::ToText;
using DayCount = Count; // inside a clip, `Count` is the number of its children

namespace
{

const ClipClass<Count> REGISTERED_COUNT("Velm.Quibbo.MoreApps.EggIcon.Count");
const ClipClass<EggIconText> REGISTERED_TEXT("Velm.Quibbo.MoreApps.EggIcon.EggIconText");
const ClipClass<EggIcon> REGISTERED("Velm.Quibbo.MoreApps.EggIcon.EggIcon");
const ClipClass<EggPopup> REGISTERED_POPUP("Velm.Quibbo.MoreApps.EggIcon.EggPopup");
const ClipClass<EggHatching> REGISTERED_HATCHING("Velm.Quibbo.MoreApps.EggIcon.EggHatching");

// `Update` indexes this with `hatching_state`, so the order must match the `EGG_` values.
constexpr const char* LOOKS[] = {"hatching", "cracked", "hatched"}; // labels, by `hatching_state`
constexpr int WEEK = 7;
constexpr double SMALLEST_EGG = 0.6;
constexpr double HATCHING_EGG_HEIGHT = 0.9 * EggIcon::EGG_HEIGHT;
constexpr uint32_t NUMBER_COLOUR = 0x02C533;
constexpr double SWOOSH_VOLUME = 0.8;

const char* DaysLeft(int days)
{
    return days == 1 ? "Day Left" : "Days Left";
}

void ScaleToHeight(DisplayObject& egg, double height)
{
    // An egg with a height of 420 gets a scale of 0.5 for a target of 210.
    egg.SetScale(height / egg.Bounds().height);
}

void Trace(const std::string& line)
{
    ErrorLog::Trace(line, ErrorLog::INFORMATION);
}

} // namespace

void Count::SetDaysLeft(int days)
{
    const auto text = RequiredChild<TextField>("_text");
    if (days >= 1)
        text->SetText(ToText(days) + " " + DaysLeft(days));
    // Runs for less than 1 too, so the text that was kept gets the colour as well.
    text->SetRangeColour(0, 2, NUMBER_COLOUR);
}

void EggIconText::SetDaysLeft(int days)
{
    // Unlike in `Count`, the number is written even below 1; only the words beside it stay.
    RequiredChild<TextField>("day_number_txt")->SetText(ToText(days));
    if (days >= 1)
        RequiredChild<TextField>("day_left_txt")->SetText(DaysLeft(days));
}

EggIcon::EggIcon(const Symbol& art)
    : Clip(art)
{
    Stop();
}

void EggIcon::Init(bool is_in_list)
{
    Trace(std::string("EggIcon::Init() ") + (is_in_list ? "true" : "false"));
    in_game_list = is_in_list;
    if (in_game_list)
        ScaleToHeight(*this, EGG_HEIGHT);
    if (const auto bar = Child<GameLoader::DownloadBar>("progress_mc"))
        bar->Show();

    const int today = Data::GetDay();
    const int hatch_day = std::clamp(AppsData::list.new_app_day, 0, WEEK);
    // At least 1, since it is divided by below.
    const double hatching_time = std::max(AppsData::list.new_app_hatching_time, 1);
    // With a hatch day of 5, day 3 gives 2 and day 6 gives 7 - 6 + 5 = 6. The hatch day itself
    // gives 7, a full week, and not 0.
    days_left = today < hatch_day ? hatch_day - today : WEEK - today + hatch_day;
    // With a hatching time of 7 and 2 days left this is 5 / 7, or about 71 percent. If more days
    // are left than the hatching time, the egg stays at 0.
    const double percent = std::max(0.0, (hatching_time - days_left) / hatching_time * 100);
    Trace("EggIcon::Init() day: " + ToText(today) + " hatch day: " + ToText(hatch_day) +
          " hatching time: " + ToText(hatching_time));
    SetEggScale(percent);
    SetProgress(percent);
    SetDays(days_left);
}

void EggIcon::SetEggScale(double percent)
{
    const auto egg_mc = Child("egg_mc");
    if (!egg_mc)
        return;
    // 0 percent gives 0.6, 50 gives 0.8 and 100 gives full size.
    egg_mc->SetScale(SMALLEST_EGG + percent / 100 * (1 - SMALLEST_EGG));
    Trace("EggIcon::SetEggScale() scale: " + ToText(egg_mc->ScaleX()));
}

void EggIcon::SetProgress(double percent)
{
    const auto bar = Child<GameLoader::DownloadBar>("progress_mc");
    if (!bar)
        return;
    bar->SetProgress(percent);
    Trace("EggIcon::SetProgress() percent: " + ToText(percent));
}

void EggIcon::SetDays(int days)
{
    if (const auto count = Child<DayCount>("count"))
        count->SetDaysLeft(days);
    // Only notes the state; the timelines follow in the next `Update`.
    if (days == 1)
        hatching_state = EGG_CRACKED;
}

void EggIcon::Move(Point target)
{
    // A call during a glide is ignored, so the first target stands.
    if (std::exchange(state, STAT_MOVING) != STAT_MOVING)
        glide.Start(*this, target);
}

bool EggIcon::CheckTouch(const Ref<InputPoint>& point)
{
    if (!in_game_list || !HitsBox(point->Position()))
        return false;
    state = STAT_OVER;
    touch = point;
    return true;
}

void EggIcon::EndTouch()
{
    // A touch that moved less than the tap distance is a click; a longer drag just returns the egg
    // to waiting. The point is let go in both cases.
    state = std::exchange(touch, nullptr)->distance < Promo::TAP_DISTANCE ? STAT_CLICKED : STAT_WAITING;
    if (state == STAT_CLICKED)
        Promo::PlayClickSound();
}

void EggIcon::Update(double /*dt*/)
{
    // Jumps only when the label differs, so the timeline isn't reset each frame.
    if (CurrentLabel() != LOOKS[hatching_state]) {
        GoToAndStop(LOOKS[hatching_state]);
        if (const auto egg_mc = Child<Clip>("egg_mc"))
            egg_mc->GoToAndStop(LOOKS[hatching_state]); // the crack grows with the egg
    }
    // A click set by `EndTouch` lasts until the next call, so the owner has to read `state` in
    // between. `Step` is reached only while moving, once a frame.
    if (state == STAT_OVER && touch->deleted)
        EndTouch();
    else if (state == STAT_CLICKED || (state == STAT_MOVING && glide.Step(*this)))
        state = STAT_WAITING;
}

EggPopup::EggPopup(const Symbol& art)
    : Clip(art)
{
    Hide();
}

void EggPopup::Show()
{
    const auto egg_mc = RequiredChild<EggIcon>("egg_mc");
    egg_mc->Init(false);
    // Must follow `Init`, which works out the days.
    RequiredChild<DayCount>("count")->SetDaysLeft(egg_mc->GetDays());
    state = STAT_ENABLED;
    GoToAndPlay(1);
    SetVisible(true);
}

void EggPopup::Hide()
{
    state = STAT_DISABLED;
    SetVisible(false);
}

bool EggPopup::CheckTouch(const Ref<InputPoint>& point)
{
    const auto hits = [&](const char* child) { return RequiredChild(child)->HitsBox(point->Position()); };
    // The close button is checked apart, as it may lie on the panel. A touch elsewhere on the
    // panel returns false and leaves the popup open.
    if (state != STAT_ENABLED || (hits("bg") && !hits("btn_close")))
        return false;
    Hide();
    return true;
}

EggHatching::EggHatching(const Symbol& art)
    : Clip(art)
    , crack_sound(Make<VelmSound>(Sound::Named("EggHatchSnd")))
    , swoosh_sound(Make<VelmSound>(Sound::Named("EggSwooshSnd"), SWOOSH_VOLUME))
{
    ScaleToHeight(*this, HATCHING_EGG_HEIGHT);
    Trace("EggHatching::EggHatching() Added to Stage");
}

void EggHatching::Hatch()
{
    crack_sound->Play();
    GoToAndPlay("hatch_in");
}

/// The timeline itself repeats the rocking, since the list doesn't update its tiles behind a pop-up.
void EggHatching::Update(double /*dt*/)
{
    // The label lasts for many frames. The flag is set only once it is reached, so the sound plays
    // a single time.
    if (HasHatched() && !std::exchange(has_swooshed, true))
        swoosh_sound->Play();
}

} // namespace Velm::Quibbo::MoreApps::EggIcon
