#include "templates/Template28/Template28Play.h"

#include "core/Storage/SavedData.h"
#include "data/ObjectTypes.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "framework/Scene/SceneNeeds.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Random.h"
#include "runtime/loop/Clock.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template28Play> REGISTERED(28);

constexpr int PRIZES[] = {500, 10, 50, 10, 100, 10, 150, 10}; // coins, by sector
constexpr const char* TOMORROW_KEY = "tomorrow"; // when the cool-down ends, in milliseconds since 1970
constexpr double HOUR = 3'600'000;               // milliseconds
constexpr double MOST_HOURS = 1e6;
constexpr double AS_GOOD_AS_OVER = 500;  // milliseconds of the cool-down
constexpr double MEASURING_WINDOW = 0.2; // seconds
constexpr double LEAST_WINDOW = 0.05;    // seconds; a shorter one says little about the swipe
constexpr double LEAST_FRAMES = 2.5;     // and so does one of fewer frames
constexpr double PAUSE_AFTER_PRIZE = 2;  // seconds
constexpr Point DEFAULT_PLACE = {370, 420};

// Speeds, in degrees a second
constexpr double WEAK_SPEED = 100; // up to this a swipe wins nothing
constexpr double SLOW_SPEED = 300; // below this a good swipe gets a push
constexpr double PUSH = 200;
constexpr double TOP_SPEED = 700;
constexpr double CREEP_SPEED = 10;
constexpr double LEAST_BRAKE = 0.5; // lost in each frame
constexpr double BRAKE_SPREAD = 2;
constexpr double STOP_FRAMES = 3; // it stops when it has only so many frames' speed left

/// Returns the milliseconds of the cool-down that are left, which is 0 on a first visit.
double TimeLeft()
{
    const double left = SavedData::Get(TOMORROW_KEY).Real() - Clock::UnixMilliseconds();
    return left > 0 ? left : 0;
}

std::string GetTimeString(double milliseconds)
{
    constexpr double DAY = 24 * HOUR;
    const int seconds = Numbers::ToInt(std::fmod(milliseconds, DAY) / 1000);
    const auto two_digits = [](int value) { return (value < 10 ? ":0" : ":") + Numbers::ToText(value); };
    return Numbers::ToText(seconds / 3600) + two_digits(seconds / 60 % 60) + two_digits(seconds % 60);
}

} // namespace

Template28Play::Template28Play(const Symbol& art)
    : TemplatePlay(art)
    , wheel(Make<Template28PlayWheel>())
    , clock(RequiredChild<Template28Clock>("clock"))
    , cant(RequiredChild("cant"))
    , message_text(RequiredChild<TextField>("message_text"))
    , time_text(RequiredChild<TextField>("time_text"))
    , cheering(Make<VelmSound>(Sound::Named("SoundCheering")))
{
}

void Template28Play::Init(const Ref<TemplateData>& data)
{
    wheel->SetPosition(DEFAULT_PLACE);
    obj_cont->Add(wheel); // beneath the scene's images
    TemplatePlay::Init(data);
    if (!wheel->settings) // the document doesn't describe it
        wheel->Init();
    objects.push_back(wheel);
    hides_things = wheel->hidden_object;

    spin_time = settings->GetValue("spin_time", "value", "1");
    cool_down = HOUR * std::clamp(Numbers::Or(Numbers::LeadingReal(spin_time), 0), 0.0, MOST_HOURS);
    TimeLeft() > 0 ? DontAllowSpin() : AllowSpin();
}

void Template28Play::InitObject(const Xml& xml)
{
    if (xml.Child("type").Text() == ObjectTypes::TYPE_GAMEPLAY_OBJECT)
        wheel->Init(xml);
    else
        TemplatePlay::InitObject(xml);
}

void Template28Play::InitHint(const Ref<Hint>& hint)
{
    hint->SetFlags(Hint::FLAG_REFRESH_ONCE);
}

void Template28Play::RefreshHintActions(const Ref<Hint>& hint)
{
    // Down the rim on the right: a swipe across the hub doesn't turn the wheel.
    const DisplayObject& disc = *wheel->wof_spinPart; // a box around it would grow as it turns
    hint->SetOffset(0.4 * disc.Bounds().width * disc.MatrixToStage().ScaleX(), 0);
    hint->Add2(ActionData::TYPE_SWIPE_VERTICAL, wheel->type, wheel->subtype);
}

void Template28Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    wheel->Update(dt); // a second time; documents set the speed of its animations with that in mind
    wheel->UpdatePointer();
    switch (stateMachine) {
    case STATE_NEUTRAL:
        if (state == STAT_ENABLED && !SceneNeeds::CanBeTouched(*this, *wheel) && SceneNeeds::CanBeWon(*this))
            return Disappear(); // the branch goes on, but nothing was won
        return FollowFinger(dt);
    case STATE_WHEELSPIN:
        return Spin(dt);
    case STATE_FINISH:
        return Finish(dt);
    case STATE_WAIT:
        if ((pause_left -= dt) <= 0)
            DontAllowSpin();
        return;
    case STATE_NOT_ALLOWED:
        if (btn_next->Clicked())
            Disappear();
        return CountDown();
    }
}

// The swipe

Ref<PlayObj> Template28Play::CheckTouch(const Ref<InputPoint>& touch)
{
    Ref<PlayObj> touched = TemplatePlay::CheckTouch(touch);
    if (stateMachine == STATE_NEUTRAL && touched == wheel.Get()) {
        finger.Offer(touch);
        Grab();
    }
    return touched;
}

double Template28Play::AngleOf(const InputPoint& touch) const
{
    const Point offset = touch.Position() - wheel->Position();
    return ToDegrees(std::atan2(offset.y, offset.x));
}

void Template28Play::Grab()
{
    grab_offset = wheel->GetRotation() - AngleOf(*finger.touch);
}

void Template28Play::FollowFinger(double dt)
{
    if (!finger.touch)
        return;
    if (!finger.touch->IsResting())
        hint->ResetTime();
    wheel->wof_spinPart->SetRotation(grab_offset + AngleOf(*finger.touch));
    if (window_time >= MEASURING_WINDOW) {
        last_speed = (wheel->rotation_sum - window_start) / window_time;
        window_time = 0;
    } else {
        if (window_time == 0)
            window_start = wheel->rotation_sum;
        window_time += dt;
    }
    if (finger.touch->HasEnded())
        Release(dt);
    else if (finger.EndsStroke())
        Grab();
}

void Template28Play::Release(double dt)
{
    const bool says_little = window_time < std::max(LEAST_WINDOW, LEAST_FRAMES * dt);
    const double measured = last_speed && says_little
                                ? *last_speed
                                : (wheel->rotation_sum - window_start) / (window_time > 0 ? window_time : dt);
    window_time = 0;
    last_speed.reset();
    finger.Drop();
    speed_out = LEAST_BRAKE + BRAKE_SPREAD * Random::Next();
    speed = std::clamp(Numbers::Or(measured, 0), -TOP_SPEED, TOP_SPEED);
    stateMachine = STATE_WHEELSPIN;
    is_good_spin = std::abs(speed) > WEAK_SPEED;
    if (!is_good_spin)
        return;
    if (std::abs(speed) < SLOW_SPEED)
        speed += std::copysign(PUSH, speed);
    wheel->used = true;
    hint->Disable();
}

// The spin

void Template28Play::Spin(double dt)
{
    wheel->Turn(speed * dt);
    const double slower = std::abs(speed) - speed_out;
    if (slower > STOP_FRAMES * speed_out)
        speed = std::copysign(slower, speed);
    else
        stateMachine = is_good_spin ? STATE_FINISH : STATE_NEUTRAL;
}

void Template28Play::Finish(double dt)
{
    if (!wheel->IsOnBorder())
        return PayPrize();
    if (std::abs(speed) > CREEP_SPEED)
        speed -= std::copysign(dt, speed);
    wheel->Turn(speed * dt);
}

/// One save holds both the coins and the cool-down.
void Template28Play::PayPrize()
{
    gui_coins->AddCoins(PRIZES[wheel->Sector()], wheel->Position());
    SavedData::Set(TOMORROW_KEY, freed_at + cool_down);
    SavedData::Save();
    cheering->Play();
    AnimateAll(SettingDataList::CORRECT_ANI);
    pause_left = PAUSE_AFTER_PRIZE;
    stateMachine = STATE_WAIT;
}

// The cool-down

void Template28Play::AllowSpin()
{
    ShowCoolDown(false);
    wheel->wof_spinPart->SetRotation(0);
    freed_at = Clock::UnixMilliseconds();
    stateMachine = STATE_NEUTRAL;

    wheel->used = false; // the hint may have turned to the next button meanwhile
    hint->OverrideObjList(Hint::Objects{wheel});
    InitHint(hint);
}

void Template28Play::DontAllowSpin()
{
    message_text->SetText(cool_down > HOUR ? "You can spin only \n 1 time per " + spin_time + " hours."
                                           : "You can spin only \n 1 time per hour.");
    ShowCoolDown(true);
    stateMachine = STATE_NOT_ALLOWED;
    hint->Enable();
    CountDown();
}

void Template28Play::ShowCoolDown(bool shown)
{
    for (const Ref<DisplayObject>& part :
         std::initializer_list<Ref<DisplayObject>>{btn_next, message_text, time_text, cant, clock})
        part->SetVisible(shown);
}

void Template28Play::CountDown()
{
    const double left = TimeLeft();
    if (left < AS_GOOD_AS_OVER)
        return AllowSpin();
    time_text->SetText("Come back in " + GetTimeString(left));
    clock->Update(left / cool_down);
}

} // namespace Velm::Kivoro
