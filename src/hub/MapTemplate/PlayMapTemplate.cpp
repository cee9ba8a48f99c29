/*
 * Runs a character's map from its arrival to the opening of a branch. SetOffset and UpdateSlideIn
 * bring the map in, and the landing's callback calls Start, which enables it. From then on Update
 * drives everything: finger steps and Snapping both go through UpdateScroll, which moves icons,
 * scenery and character together. A tap on an icon asks BranchManager for the branch, whose
 * progress comes back through the static methods. These act on the map held in live and do nothing
 * if there is none.
 */
#include "hub/MapTemplate/PlayMapTemplate.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"
#include "hub/AppData/BranchManager.h"
#include "hub/Common/MapLook.h"
#include "hub/Common/PlayCharacter.h"
#include "hub/Resources/SoundManager.h"
#include "hub/UIElements/MapSelection.h"

#include <cmath>
#include <map>
#include <numeric>

namespace Velm::Bumbleglen
{

using namespace Runtime;

namespace
{

const ClipClass<PlayMapTemplate> REGISTERED("Velm.Bumbleglen.PlayMapTemplate");

constexpr double NEXT_ARROW_MARGIN = 38, BACK_ARROW_MARGIN = 30;
constexpr int FOREGROUND_PASSES = 10; // enough to fill the screen's left side

constexpr double ANIM_SCALE_START = 0.35;
constexpr PlayCharacter::Pose ANIM_END = {{320, 570}, 0.45};
constexpr double ANIM_RUNNING_THERSHOLD = 5; // pixels per frame

// The history keeps one step more, because GetTouchVelocity leaves out the oldest.
constexpr int VELOCITY_STEPS = 10; // the release speed is taken from this many finger steps

struct WorldSounds
{
    const char* first_greeting;
    const char* later_greeting;
    const char* soundtrack;
};
const std::map<std::string, WorldSounds> WORLD_SOUNDS = {
    {PlayCharacter::CHAR_BUNNY_NIB,
     {"vo-girl-welcome-to-nibs-world", "vo-girl-lets-play-with-nib", "Soundtrack-easy-comedy"}},
    {PlayCharacter::CHAR_PUPPY_TOV,
     {"vo-girl-welcome-to-tovs-world", "vo-girl-tov-is-ready-to-play-what-activity-would-you-like-to-do-now",
      "Soundtrack-ukulele-and-violin"}},
    {PlayCharacter::CHAR_PIGLET_KESI,
     {"vo-girl-welcome-to-kesis-world", "vo-girl-lets-explore-kesis-world",
      "Soundtrack-sunset-on-a-summer-evening"}},
    {PlayCharacter::CHAR_PANDA_DABO,
     {"vo-girl-welcome-to-dabos-world", "vo-girl-lets-have-fun-with-dabo", "Soundtrack-chinese-new-year"}},
    {PlayCharacter::CHAR_KITTEN_RIMA,
     {"vo-girl-welcome-to-rimas-world2", "vo-girl-what-game-would-you-like-to-play-with-rima",
      "Soundtrack-funny-pictures"}}};

WorldSounds SoundsOf(const PlayCharacter& character)
{
    // A character without an entry must not lead to the end iterator being dereferenced.
    const auto found = WORLD_SOUNDS.find(character.char_name);
    return found == WORLD_SOUNDS.end() ? WorldSounds{"", "", ""} : found->second;
}

} // namespace

PlayMapTemplate::PlayMapTemplate(const Symbol& art)
    : Clip(art)
    , map_selection(Make<MapSelection>())
    , btn_next_slot(RequiredChild<PlayMapButton>("btn_next_slot"))
    , btn_previous_slot(RequiredChild<PlayMapButton>("btn_previous_slot"))
    , snapping(row, {this, &PlayMapTemplate::UpdateScroll})
    , bg_cont(RequiredChild<Container>("bg_cont"))
    , foreground_cont(RequiredChild<Container>("foreground_cont"))
    , ground_cont(RequiredChild<Container>("ground_cont"))
    , bushes_cont(RequiredChild<Container>("bushes_cont"))
    , icons_cont(RequiredChild<Container>("icons_cont"))
    , character_cont(RequiredChild<Container>("character_cont"))
    , ui_cont(RequiredChild<Container>("ui_cont"))
{
    // The map starts hidden. The newest map becomes the one that the static methods work on.
    SetVisible(false);
    live = this;
}

PlayMapTemplate::~PlayMapTemplate() = default;

void PlayMapTemplate::Init(const Value& data)
{
    // Even an empty map needs the bar that leads to the other maps.
    map_selection->Init();
    Add(map_selection);
    PlaceControls();
    // The row stays without slots here, so Start doesn't bring in the arrows.
    if (data.IsNone()) {
        ErrorLog::Trace("Main Map template data is null");
        return;
    }
    DrawBackground(*bg_cont, data["background"][0]["res"].Text());
    DrawGround(*ground_cont, data["ground"][0]["res"].Text());
    row.Init(data["icons"], *icons_cont);
    foreground_objs.Init(data["foreground"], *foreground_cont, *bushes_cont);
    // Each pass adds at most one object per side and lane, and the next pass continues from there.
    for (int i = 0; i < FOREGROUND_PASSES; i++)
        foreground_objs.ManageObjects();
}

/// The borders change with the window, and with the branch that was open last.
void PlayMapTemplate::PlaceControls()
{
    // The borders are the space beside the design area. With a border of 100, the back arrow is at
    // 30 - 100 = -70.
    btn_next_slot->SetX(Data::default_width + Data::border_x - NEXT_ARROW_MARGIN);
    btn_previous_slot->SetX(BACK_ARROW_MARGIN - Data::border_x);
    map_selection->SetX(-Data::border_x);
}

void PlayMapTemplate::SetCharacter(const Ref<PlayCharacter>& character)
{
    // The previous character is removed only if it is still in this layer, as it may have moved to
    // another parent. It is not destroyed here.
    if (character_cont->Holds(selected_character.Get()))
        character_cont->Remove(selected_character);
    selected_character = character;
    map_selection->SetActiveCharacter(character->char_name);
    character_cont->Add(character);
}

void PlayMapTemplate::Destroy()
{
    // The member is cleared before the character is destroyed, so nothing called meanwhile can
    // reach it through the map.
    if (selected_character)
        std::exchange(selected_character, nullptr)->Destroy();
    // A newer map may have taken over live already, and then it must stay registered.
    if (live == this)
        live = nullptr;
    for (const auto& layer :
         {bg_cont, foreground_cont, ground_cont, bushes_cont, icons_cont, character_cont, ui_cont})
        layer->RemoveAll();
    RemoveAll();
}

// Arriving

void PlayMapTemplate::SetOffset(int dx, double dy)
{
    // The character is moved back against the offset, so it doesn't jump on the screen. Its
    // resulting position is where UpdateSlideIn starts, so this must be called first, with a
    // character set.
    const Point move = {double(dx), dy};
    SetPosition(Position() + move);
    anim_start_pos = selected_character->StayBehind(move);
}

void PlayMapTemplate::UpdateSlideIn(double step)
{
    // Y is kept from passing 0, where the map is in place. The pose follows from Y: with a quarter
    // of the height left to go, the character is at 1 - 0.25 = 0.75 of its way.
    SetY(std::max(Y() - step, 0.0));
    selected_character->PlaceBetween({anim_start_pos, ANIM_SCALE_START}, ANIM_END,
                                     1 - Y() / Data::default_height);
    if (Y() > 0)
        return;
    // Any further call with Y at 0 would start the landing again, so the caller has to stop once
    // the map has arrived.
    selected_character->AnimLanding({this, &PlayMapTemplate::CharactedCompletedAnimations});
    SoundManager::PlayEffect("jump_spring");
    SoundManager::StopEffectWithFade("wind-light-blowing");
    PlaySoundtrack();
}

void PlayMapTemplate::CharactedCompletedAnimations()
{
    Start(true);
}

void PlayMapTemplate::PlaySoundtrack()
{
    SoundManager::PlaySoundtrack(SoundsOf(*selected_character).soundtrack, true);
}

void PlayMapTemplate::Start(bool first_start)
{
    const auto appear = [first_start](const auto& control) {
        first_start ? control->StartWithAnimation() : control->StartWithoutAnimation();
    };
    appear(map_selection);
    if (!row.slot_list.empty()) {
        appear(btn_next_slot);
        appear(btn_previous_slot);
    }
    selected_character->ShowShadow(first_start);
    // On the first start the music is already playing, since UpdateSlideIn started it on arrival.
    if (!first_start)
        PlaySoundtrack();
    const WorldSounds sounds = SoundsOf(*selected_character);
    SoundManager::PlayEffect(first_start ? sounds.first_greeting : sounds.later_greeting);
    selected_character->AnimStandRight();
    // After IconRow::Init the last icon is at the snap point and the first stands one slot to its
    // right, so the first start moves on to the first icon.
    snapping.ToNextSlot();
    state = STAT_ENABLED;
}

void PlayMapTemplate::Show()
{
    if (selected_character)
        selected_character->AddUpdate();
}

// Every frame

void PlayMapTemplate::Update(double dt)
{
    PlaceControls();
    // Touches come before snapping, so a row that is released in this frame starts to glide in the
    // same frame.
    if (touch)
        UpdateTouch();
    snapping.Update();
    // The animation is applied only in these states, so it doesn't override the character's flight
    // and landing.
    if (state == STAT_ENABLED || state == STAT_OPENING_BRANCH)
        UpdateCharacter();

    map_selection->Update(dt);
    btn_next_slot->Update(dt);
    btn_previous_slot->Update(dt);
    if (selected_character)
        selected_character->Update(dt);
    for (const IconRow::Slot& slot : row.slot_list)
        slot->Update(dt);

    if (state == STAT_OPENING_BRANCH) {
        if (timeout >= LOADING_TIMEOUT) {
            // This leaves STAT_OPENING_BRANCH, so the failure is reported only once.
            EndOpening();
            BranchManager::FailedToOpen();
        }
        timeout += dt;
    }
}

void PlayMapTemplate::UpdateScroll(double step)
{
    row.Scroll(step);
    foreground_objs.UpdateScroll(step);
    UpdateCharacterAnimation(step);
}

// Touches

bool PlayMapTemplate::CheckTouch(const Ref<InputPoint>& point)
{
    // A quick tap can end before Update has seen it, and the new point would replace it unnoticed.
    if (touch && touch->HasEnded())
        TouchReleased(); // of quick taps each counts
    touch = point;
    touch_is_click = true;
    touch_diff = {};
    // The finger takes hold of a gliding row. TouchReleased sets it going again.
    snapping.Stop();
    return false;
}

void PlayMapTemplate::UpdateTouch()
{
    if (state == STAT_ENABLED) {
        touch_diff = touch_diff + Point{touch->dx, touch->dy};
        // Once the finger has gone too far, the touch is no longer a tap, even if it returns to
        // where it started.
        if (touch_diff.Length() > CLICK_DISTANCE)
            touch_is_click = false;
        if (touch->dx != 0)
            UpdateScroll(touch->dx);
        touch_history.push_back(touch->dx);
        // At most 11 steps are kept, so a long drag is judged by its end and not by its whole
        // length.
        if (touch_history.size() > VELOCITY_STEPS + 1)
            touch_history.erase(touch_history.begin());
    }
    if (touch->deleted)
        TouchReleased();
}

void PlayMapTemplate::TouchReleased()
{
    // The touch is given up and the history cleared in every state, so that nothing of it carries
    // over into the next touch.
    const Ref<InputPoint> released = std::exchange(touch, nullptr);
    // The velocity has to be read before the history is cleared.
    const double velocity = GetTouchVelocity();
    touch_history.clear();
    if (state != STAT_ENABLED)
        return;
    // Snapping starts before the tap is handled, so that an arrow's move to another slot comes
    // last and counts.
    snapping.Start(velocity, touch_diff.x);
    if (touch_is_click && std::isfinite(released->distance))
        SetClick(*released);
}

/// The oldest step is ignored, because for a short touch it is the one in which the finger came down.
double PlayMapTemplate::GetTouchVelocity() const
{
    if (touch_history.size() < 2)
        return 0;
    // Steps of 2, 8, 12 and 10 give (8 + 12 + 10) / 3 = 10 pixels per frame.
    return std::accumulate(touch_history.begin() + 1, touch_history.end(), 0.0) /
           double(touch_history.size() - 1);
}

void PlayMapTemplate::SetClick(Point point)
{
    // The order decides who gets a tap where things overlap: first the bar, then the arrows, the
    // character and the icons. Only the first one hit reacts.
    if (map_selection->CheckTouch(point)) {
        // In this state the map neither scrolls nor takes taps.
        state = STAT_SWITCH_CHARACTER;
    } else if (btn_next_slot->CheckTouch(point)) {
        snapping.ToNextSlot();
        SoundManager::PlayEffect("pop1");
    } else if (btn_previous_slot->CheckTouch(point)) {
        snapping.ToPreviousSlot();
        SoundManager::PlayEffect("pop1");
    } else if (!selected_character || !selected_character->CheckTouch(point)) {
        for (const IconRow::Slot& slot : row.slot_list)
            if (slot->CheckTouch(point))
                break;
    }
}

// The character walks against the scroll

void PlayMapTemplate::UpdateCharacterAnimation(double step)
{
    CharacterAnimation& now = character_animation_state;
    // A negative step moves the icons left, so the character walks right. A step of -3 makes it
    // walk right and 8 makes it run left, while 0.4 changes nothing. At 0 it stands and keeps
    // facing the same way.
    if (step == 0) {
        const bool faces_right =
            now == ANIM_CHAR_STAND_RIGHT || now == ANIM_CHAR_WALK_RIGHT || now == ANIM_CHAR_RUN_RIGHT;
        now = faces_right ? ANIM_CHAR_STAND_RIGHT : ANIM_CHAR_STAND_LEFT;
    } else if (std::abs(step) < 1 || step == ANIM_RUNNING_THERSHOLD) {
        return;
    } else if (std::abs(step) < ANIM_RUNNING_THERSHOLD) {
        now = step < 0 ? ANIM_CHAR_WALK_RIGHT : ANIM_CHAR_WALK_LEFT;
    } else {
        now = step < 0 ? ANIM_CHAR_RUN_RIGHT : ANIM_CHAR_RUN_LEFT;
    }
    UpdateCharacter();
}

void PlayMapTemplate::UpdateCharacter()
{
    // The state is used as an index, so this order must match the values of CharacterAnimation.
    static constexpr void (PlayCharacter::*ANIMATIONS[])(double) = {
        &PlayCharacter::AnimStandLeft, &PlayCharacter::AnimStandRight, &PlayCharacter::AnimWalkLeft,
        &PlayCharacter::AnimWalkRight, &PlayCharacter::AnimRunLeft,    &PlayCharacter::AnimRunRight};
    const auto animation = ANIMATIONS[character_animation_state];
    if (selected_character)
        (*selected_character.*animation)(1);
}

// Opening a branch

void PlayMapTemplate::StartBranchOpening(const std::string& keyword)
{
    if (const auto map = live.Lock()) {
        // The time limit counts from here, so what remains of an earlier opening must be cleared.
        map->timeout = 0;
        map->state = STAT_OPENING_BRANCH;
        map->TurnTowards(keyword);
    }
}

void PlayMapTemplate::TurnTowards(const std::string& keyword)
{
    // With few icons a branch can be in several slots, and the one nearest to the snap point
    // decides. Only the state is set here, and the next Update shows it.
    const IconRow::Slot slot = row.NearestSlotOf(keyword);
    if (slot && selected_character)
        character_animation_state =
            slot->X() < selected_character->X() ? ANIM_CHAR_STAND_LEFT : ANIM_CHAR_STAND_RIGHT;
}

void PlayMapTemplate::AppDownloaded(const std::string& keyword)
{
    // The search doesn't stop at the first match, because repeated icons each have their own
    // badge.
    if (const auto map = live.Lock())
        for (const IconRow::Slot& slot : map->row.slot_list)
            if (slot->icon->keyword == keyword)
                slot->SetAsDownloaded();
}

void PlayMapTemplate::AppRemoved(const std::string&)
{
    // The keyword isn't needed: every slot asks BranchManager again, and its badge returns if the
    // branch is gone.
    if (const auto map = live.Lock())
        for (const IconRow::Slot& slot : map->row.slot_list)
            slot->UpdateSlotStatus();
}

void PlayMapTemplate::BranchOpened(const std::string& keyword)
{
    const auto map = live.Lock();
    if (!map)
        return;
    map->state = STAT_ENABLED;
    // A finger that came down during the fade is lifted in the game. On the return that would count as a tap.
    map->touch = nullptr;
    map->touch_history.clear();
    // The flag is what GetNextIcon starts from. Earlier flags are not cleared here, so
    // DeactivateIcons has to run before another branch is marked, or the first active icon in the
    // list would win.
    if (const Ref<PlayIcon> icon = map->row.FindIcon(keyword))
        icon->active = true;
    SoundManager::PauseSoundtrack();
}

void PlayMapTemplate::BranchOpenFailed(const std::string&)
{
    if (const auto map = live.Lock())
        map->EndOpening();
}

void PlayMapTemplate::EndOpening()
{
    // The slot that was tapped isn't remembered, so all of them stop pulsing.
    for (const IconRow::Slot& slot : row.slot_list)
        slot->FailedToOpen();
    state = STAT_ENABLED;
    // If a finger is still down, its release starts the snapping instead.
    if (!touch && snapping.state == Snapping::SNAPPING_STATE_NONE)
        snapping.Start(0, 0); // a tap during the opening may have stopped the row between two icons
}

void PlayMapTemplate::DeactivateIcons()
{
    if (const auto map = live.Lock())
        for (const Ref<PlayIcon>& icon : map->row.icon_list)
            icon->active = false;
}

void PlayMapTemplate::ReturnedToMap()
{
    const auto map = live.Lock();
    if (!map)
        return;
    // The row may have been left between two icons when the branch opened. A snap that is still
    // under way is not restarted.
    if (map->snapping.state == Snapping::SNAPPING_STATE_NONE)
        map->snapping.Start(0, 0);
    SoundManager::ResumeSoundtrack();
    SoundManager::PlayEffect("vo-girl-choose-an-activity");
}

Ref<PlayIcon> PlayMapTemplate::GetNextIcon()
{
    if (const auto map = live.Lock())
        for (const Ref<PlayIcon>& icon : map->row.icon_list)
            if (icon->active)
                return map->row.IconAfter(*icon);
    return nullptr;
}

void PlayMapTemplate::MoveToNextBranch()
{
    if (const auto map = live.Lock())
        map->row.Scroll(-IconRow::SLOT_DISTANCE);
}

} // namespace Velm::Bumbleglen
