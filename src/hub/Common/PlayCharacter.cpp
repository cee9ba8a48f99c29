/*
 * Shows a figure of the world map as an animated skeleton, with an optional shadow and click
 * sounds. Init places the figure and hands its skeleton to the shared clock, Update keeps the
 * sheet and the shadow current, and Destroy lets go of everything. The animation methods all start
 * through Play. Stand, Walk, Run and Show can be called again and again, because they look at what
 * is playing before they start anything.
 */
#include "hub/Common/PlayCharacter.h"

#include "hub/AppData/MapValues.h"
#include "hub/Resources/ResourceList.h"
#include "hub/Resources/SoundManager.h"

#include "runtime/base/Random.h"
#include "runtime/skeleton/Skeleton.h"
#include "runtime/skeleton/SkeletonClock.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace Velm::Bumbleglen
{

using namespace Runtime;

namespace
{

constexpr int ONCE = 1, OWN_COUNT = AnimationPlayer::OWN_COUNT;
constexpr double HURRIED = 2; // the speed of a walk that must end before a run starts
constexpr double SHADOW_Y = 210;

const std::map<std::string, std::vector<const char*>> CLICK_SOUNDS = {
    {PlayCharacter::CHAR_BUNNY_NIB,
     {"curious_baby_voice", "baby-toddler-says-yeah", "cute-cartoon-yuppie", "small-baby-smile"}},
    {PlayCharacter::CHAR_PUPPY_TOV, {"dog_happy_cartoon", "dog_happy_howling_cartoon", "Dog_one_bark"}},
    {PlayCharacter::CHAR_PIGLET_KESI, {"Pig1", "Pig2", "Pig3", "Pig4", "Pig5"}},
    {PlayCharacter::CHAR_PANDA_DABO,
     {"curious-baby-shout", "child-laughing1", "child-laughing2", "child-laughing3"}},
    {PlayCharacter::CHAR_KITTEN_RIMA, {"cat-26", "cat-24", "cat-23", "cat-23"}}};

} // namespace

void PlayCharacter::InitWithJSON(const Value& entry)
{
    Init(entry["name"].Text(), entry["res"].Text(), ReadInteger(entry["pos_x"]), ReadInteger(entry["pos_y"]),
         ReadReal(entry["scale"]));
}

void PlayCharacter::InitManually(const std::string& character, int x, int y, double scale)
{
    Init(character, character, x, y, scale);
}

void PlayCharacter::Init(const std::string& character, const std::string& res, int x, int y, double scale)
{
    name = char_name = character;
    resource = ResourceList::GetResourceByName(res);
    start_pos_x = x;
    start_pos_y = y;
    scale_factor = scale;
    SetPosition(x, y);
    SetScale(scale);

    // Without a sheet or a skeleton the figure keeps its place and scale but has no armature. The
    // animation methods allow for that: Play returns false, and PlayAndReport reports at once.
    sheet = resource && resource->format == Resource::FORMAT_DRAGON_BONES ? resource->GetPicture() : nullptr;
    if (!sheet || !resource->skeleton)
        return;
    armature = Make<Skeleton>(resource->skeleton, sheet->pixels->Pixels())->Build();
    FollowSheet();
    armature->on_complete.Add(this, &PlayCharacter::AnimationCompleted);
    Add(armature);
    AddUpdate();
}

/// The resource replaces a halved sheet with the full one when the figure or the window is going to be
/// larger.
void PlayCharacter::FollowSheet()
{
    armature->SetSheet(sheet->pixels->Pixels(), sheet->IsHalved() ? 0.5 : 1);
}

void PlayCharacter::Destroy()
{
    // AddUpdate gave the armature to the shared clock, so it has to be taken out while this
    // reference still exists.
    if (armature)
        SkeletonClock::Remove(armature);
    RemoveAll();
    resource = nullptr;
    armature = nullptr;
    sheet = nullptr;
    shadow = nullptr;
    callback_completed = nullptr;
}

void PlayCharacter::AddUpdate()
{
    if (armature)
        SkeletonClock::Add(armature);
}

void PlayCharacter::Update(double dt)
{
    // A different pixel object means that the resource has replaced the sheet, so the armature
    // must be pointed at the new one.
    if (armature && armature->Sheet() != sheet->pixels->Pixels())
        FollowSheet();
    if (shadow)
        shadow->Update(dt);
}

bool PlayCharacter::CheckTouch(Point point)
{
    if (!HitsBox(point))
        return false;
    PlayClickSound();
    AnimClick();
    return true;
}

void PlayCharacter::PlayClickSound()
{
    const auto found = CLICK_SOUNDS.find(char_name);
    if (found == CLICK_SOUNDS.end())
        return;
    const auto& sounds = found->second;
    // The draw is scaled to an index: with four sounds, 0.6 gives 2.4 and so the third sound.
    SoundManager::PlayEffect(sounds[size_t(Random::Next() * double(sounds.size()))]);
}

void PlayCharacter::ShowShadow(bool animated)
{
    // A second call replaces the old shadow instead of adding another. The new one goes in at
    // index 0, behind the armature.
    if (shadow)
        shadow->RemoveFromParent();
    shadow = Symbol::Named("Velm.Bumbleglen.CharShadow").New<PlayMapButton>();
    shadow->SetY(SHADOW_Y);
    AddAt(shadow, 0);
    if (animated)
        shadow->StartWithAnimation();
    else
        shadow->StartWithoutAnimation();
}

Point PlayCharacter::StayBehind(Point parent_move)
{
    // Moving against the parent cancels the parent's move. The position keeps its fraction and
    // only the returned point is cut: from x = 10.5, a move of 3 leaves 7.5 and returns 7.
    SetPosition(Position() - parent_move);
    return {std::trunc(X()), std::trunc(Y())};
}

void PlayCharacter::PlaceBetween(const Pose& from, const Pose& to, double completion)
{
    // A completion of 0.25 between x = 100 and x = 200 gives 125. The value isn't limited here, so
    // one above 1 goes past the target.
    SetPosition(from.place * (1 - completion) + to.place * completion);
    SetScale(from.scale * (1 - completion) + to.scale * completion);
}

// Animations

bool PlayCharacter::Play(const char* animation, int count)
{
    if (!armature)
        return false;
    AnimationPlayer& player = armature->Player();
    // Repeating an animation needs no fade; a different one is blended in.
    const double fade = player.LastName() == animation ? 0 : AnimationPlayer::OWN_FADE;
    return player.FadeIn(animation, fade, count);
}

void PlayCharacter::PlayAndReport(const char* animation, const Callback<>& completed)
{
    // If the animation can't start, the callback runs right away, so a sequence that waits for it
    // still goes on.
    if (Play(animation, ONCE))
        callback_completed = completed;
    else
        completed();
}

void PlayCharacter::AnimationCompleted(const std::string&)
{
    // The member is emptied before the call, so the callback may start another reported animation
    // without its new callback being wiped. The animation's name is not compared.
    std::exchange(callback_completed, nullptr)();
}

std::string_view PlayCharacter::Playing() const
{
    // An ended animation gives an empty name here, although LastName may still hold it. Walk, Run
    // and Show rely on this to know when to start the next one.
    if (!armature || !armature->Player().IsPlaying())
        return {};
    return armature->Player().LastName();
}

void PlayCharacter::SetSpeedOf(const char* animation, double speed)
{
    // The check keeps a speed meant for one animation from changing another, such as a click that
    // is still playing.
    if (armature && armature->Player().LastName() == animation)
        armature->Player().SetSpeed(speed);
}

void PlayCharacter::AnimFloatBaloon()
{
    Play(ANIM_FLOAT_BALOON, OWN_COUNT);
}

void PlayCharacter::AnimPopBaloon(const Callback<>& completed)
{
    PlayAndReport(ANIM_POP_BALOON, completed);
}

void PlayCharacter::AnimLoading()
{
    Play(ANIM_LOADING, OWN_COUNT);
}

void PlayCharacter::AnimLanding(const Callback<>& completed)
{
    PlayAndReport(ANIM_JUMP_DOWN, completed);
}

void PlayCharacter::AnimClick()
{
    // Only a standing figure reacts, so a tap doesn't break off a walk, a run or a balloon
    // animation.
    if (Playing() == ANIM_STAND_RIGHT || Playing() == ANIM_STAND_LEFT)
        Play(ANIM_CLICK, ONCE);
}

void PlayCharacter::Stand(const char* stand, double speed)
{
    // A click is allowed to finish; the first call after its end starts the stand.
    if (Playing() != ANIM_CLICK && Playing() != stand)
        Play(stand, OWN_COUNT);
    SetSpeedOf(stand, speed);
}

void PlayCharacter::Walk(const char* walk, double speed)
{
    // Each start plays the walk once. While the calls go on, it starts again after each end; when
    // they stop, the figure finishes its last step and no timer is needed.
    if (Playing() != walk)
        Play(walk, ONCE);
    SetSpeedOf(walk, speed);
}

void PlayCharacter::Run(const char* run, const char* walk, double speed)
{
    static constexpr std::string_view ON_THE_GROUND[] = {"",
                                                         ANIM_STAND_RIGHT,
                                                         ANIM_STAND_LEFT,
                                                         ANIM_WALK_RIGHT,
                                                         ANIM_WALK_LEFT,
                                                         ANIM_RUN_RIGHT,
                                                         ANIM_RUN_LEFT,
                                                         ANIM_CLICK};
    const std::string_view now = Playing();
    // The given walk isn't cut off but hurried to double speed, and the run starts on a later
    // call, when Playing is empty. From the other states in the list the run starts at once. An
    // animation outside the list, such as landing or floating, is left alone.
    if (now == walk)
        SetSpeedOf(walk, HURRIED);
    else if (now != run && std::count(std::begin(ON_THE_GROUND), std::end(ON_THE_GROUND), now))
        Play(run, ONCE);
    SetSpeedOf(run, speed);
}

void PlayCharacter::Show(const char* stand)
{
    // Gives an idle figure something to show, and leaves a running animation untouched.
    if (Playing().empty())
        Play(stand, ONCE);
}

} // namespace Velm::Bumbleglen
