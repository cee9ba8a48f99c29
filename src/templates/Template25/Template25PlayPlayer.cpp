/*
 * Moves and animates the map's character through `local_state`, which Update() handles once a
 * frame. One that walks randomly goes from Stand() through a pause in WaitForWalk() to Walk(), and
 * Rest() brings it back; one that doesn't stays in place and draws a random animation now and
 * then. Found outside Limits() in a state other than standing, it is sent back by WalkBack().
 * Animations requested by others hold it in STAT_ANIM_FROM_OUTSIDE_PLAYING until they end. Rest()
 * resets the timer and flags that these states share.
 */
#include "templates/Template25/Template25PlayPlayer.h"

#include "core/Math/XorRandom.h"
#include "core/Storage/Data.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/Object/DragonBonesObject.h"
#include "framework/Object/ObjectLook.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const std::string STAND = "stand";
const std::string WALK = "walk";
const std::string MAP_RANDOM = "map_random";

constexpr double PAUSE = 3;           // seconds between two things that it does
constexpr double SCREEN_MARGIN = 100; // that it keeps from the edges
constexpr int ODDS = 4;               // one draw in so many picks an animation

bool IsRandomAnimation(const std::string& name)
{
    // The length test covers both prefixes: "Random_jump" has 11 characters and counts, "Random_1"
    // has 8 and doesn't reach the 10 of "map_random".
    return name.size() >= MAP_RANDOM.size() && (name.starts_with(MAP_RANDOM) || name.starts_with("Random"));
}

} // namespace

Template25PlayPlayer::Template25PlayPlayer()
{
    type = ObjectTypes::TYPE_PLAYER_OBJ;
    subtype = ObjectSubType::TYPE_PLAYER_OBJ;
}

void Template25PlayPlayer::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    walk_randomly = settings->IsOn("walking_randomly");
    speed = settings->GetReal("walk_speed", "value", speed);
    // The sign of the scale before any step. Step() multiplies by it, so that a mirrored image
    // also looks where it goes.
    is_facing_right = transf->scale_x < 0 ? -1 : 1;
    if (walk_randomly && look.playing_keyword == SettingDataList::IDLE_ANI) // it would wait for a loop to end
        look.playing_label.clear();
}

void Template25PlayPlayer::InitStatusBarAnimations()
{
    // Starts afresh, so a second call doesn't list the animations twice.
    random_animations.clear();
    if (dragon_bones_obj) {
        for (const std::string& name : dragon_bones_obj->AnimationNames())
            if (IsRandomAnimation(name))
                random_animations.push_back({name, -1});
    } else if (const auto clip = image_obj.As<Clip>()) {
        for (const Label& label : clip->Labels())
            if (label.name == MAP_RANDOM)
                random_animations.push_back({label.name, label.frame});
    }
}

// What it does by itself

void Template25PlayPlayer::Update(double dt)
{
    const Span limits = Limits();
    PlayObj::Update(dt);
    // The target is chosen only once for each way back; WalkBack() then sets is_walking_to_screen,
    // which keeps this from drawing a new one each frame.
    if (!is_player_in_screen && !is_walking_to_screen) {
        ChooseTarget(limits);
        local_state = STAT_GO_TO_SCREEN;
    }
    if (last_scale_x != 0) // the base has turned it back
        SetScaleX(last_scale_x);

    // What is noted here takes effect in the next frame, through the check above. During an
    // animation from outside, is_walking_to_screen is left alone, so one that is still true lets
    // the animation finish first.
    if (local_state != STAT_NO_WALKING && local_state != STAT_GO_TO_SCREEN &&
        (X() < limits.left || X() > limits.right)) {
        is_player_in_screen = false;
        if (local_state != STAT_ANIM_FROM_OUTSIDE_PLAYING)
            is_walking_to_screen = false;
    }
    switch (local_state) {
    case STAT_NO_WALKING:
        return Stand(dt);
    case STAT_WALK_RANDOMLY:
        return WaitForWalk(dt, limits);
    case STAT_WALKING:
        return Walk();
    case STAT_ANIM_FROM_OUTSIDE_PLAYING:
        return WaitForAnimation();
    case STAT_GO_TO_SCREEN:
        return WalkBack();
    }
}

void Template25PlayPlayer::Stand(double dt)
{
    if (walk_randomly) {
        PlayFrameByLabel(STAND);
        time = PAUSE;
        local_state = STAT_WALK_RANDOMLY;
        return;
    }
    // The clock runs only if there is something to draw. After it has run out, each frame draws
    // until an animation starts.
    if (random_animations.empty() || (time -= dt) >= 0)
        return;
    if (!is_anim_set) {
        is_anim_set = DrawAnimation();
        if (!is_anim_set) // the next frame draws again
            PlayFrameByLabel(STAND);
    } else if (!DrawnAnimationIsPlaying()) {
        PlayFrameByLabel(STAND);
        Rest(dragon_bones_obj ? PAUSE * XorRandom::Range(1, 3) : PAUSE);
    }
}

void Template25PlayPlayer::WaitForWalk(double dt, Span limits)
{
    PlayFrameByLabel(STAND);
    if ((time -= dt) < 0) {
        ChooseTarget(limits);
        local_state = STAT_WALKING;
    }
}

void Template25PlayPlayer::Walk()
{
    is_player_anim_playing = false;
    if (!is_anim_set) { // once for each walk
        is_anim_set = true;
        // The walk is set first, and a successful draw then replaces it.
        PlayFrameByLabel(WALK);
        DrawAnimation();
    }
    // With a drawn animation the character stays where it is until that ends; otherwise it steps
    // until it reaches the target.
    if (anim_nr < random_animations.size() ? !DrawnAnimationIsPlaying() : Step())
        Rest(PAUSE);
}

void Template25PlayPlayer::WaitForAnimation()
{
    // For a skeleton, an empty label ends the wait even while something plays.
    // PlayObjectAnimation() relies on that.
    if (is_type_swf ? ChildClipIsPlaying()
                    : dragon_bones_obj && dragon_bones_obj->IsPlaying() && !look.playing_label.empty())
        return;
    if (is_type_swf)
        PlayFrameByLabel(STAND);
    Rest(PAUSE);
}

void Template25PlayPlayer::WalkBack()
{
    is_walking_to_screen = true;
    is_player_anim_playing = false;
    if (Step()) {
        is_player_in_screen = true;
        Rest(PAUSE);
    }
}

void Template25PlayPlayer::Rest(double seconds)
{
    local_state = STAT_NO_WALKING;
    time = seconds;
    is_anim_set = is_player_anim_playing = false;
}

Template25PlayPlayer::Span Template25PlayPlayer::Limits() const
{
    // A quarter of its width at each end keeps most of the figure inside the area.
    if (moving_area)
        return {moving_area->left + Width() / 4, moving_area->right - Width() / 4};
    // A map point shows at its x plus bg_cont_x. With bg_cont_x -400, no border and a width of
    // 1000, the screen covers 400 to 1400, and the margins leave 500 to 1300.
    return {-bg_cont_x - Data::border_x + SCREEN_MARGIN,
            -bg_cont_x + Data::border_x + Data::default_width - SCREEN_MARGIN};
}

void Template25PlayPlayer::ChooseTarget(Span limits)
{
    target_x = std::round(XorRandom::Random() * (limits.right - limits.left)) + limits.left;
}

bool Template25PlayPlayer::Step()
{
    PlayFrameByLabel(WALK);
    // Per call, not per second: a speed of 100 moves it by 1 unit each frame. Being closer than
    // one step counts as arrived, or it would swing to and fro over the target.
    const double step = speed / 100;
    const double distance_x = transf->pos_x - target_x;
    if (std::abs(distance_x) < step)
        return true;
    const int direction = distance_x < 0 ? 1 : -1;
    // Going right gives a positive scale, or a negative one if the image was mirrored at the
    // start. Update() sets it again after the base has run.
    last_scale_x = std::abs(ScaleX()) * direction * is_facing_right;
    SetScaleX(last_scale_x);
    transf->SetPos(X() + direction * step, transf->pos_y);
    return false;
}

bool Template25PlayPlayer::DrawAnimation()
{
    const size_t count = random_animations.size();
    // With 3 animations the factor is 13, so about 3 draws in 13 land on one and the others fall
    // out of range. With none, 0 is out of range as well.
    anim_nr = count == 0 ? 0 : size_t(XorRandom::Random() * double(ODDS * count + 1));
    if (anim_nr >= count)
        return false;
    const auto& [name, frame] = random_animations[anim_nr];
    if (!dragon_bones_obj)
        return PlayFrameByLabel(name, frame);
    // The same skeleton animation is not started twice in a row.
    if (dragon_bones_obj->LastAnimationName() == name)
        return false;
    look.playing_label = name;
    return dragon_bones_obj->PlayAnimationByKeyword(name, AnimationPlayer::OWN_FADE, 1);
}

bool Template25PlayPlayer::DrawnAnimationIsPlaying() const
{
    // anim_nr must be in range for a skeleton. Walk() tests that, and Stand() asks only after a
    // draw has succeeded.
    return dragon_bones_obj ? dragon_bones_obj->AnimationIsPlaying(random_animations[anim_nr].name)
                            : ChildClipIsPlaying();
}

/// On each label of a vector clip stands a clip that plays it.
bool Template25PlayPlayer::ChildClipIsPlaying() const
{
    const auto clip = image_obj.As<Clip>();
    const auto child = clip ? clip->First().As<Clip>() : nullptr;
    return child && !child->IsOnLastFrame();
}

// What others ask of it

void Template25PlayPlayer::PlayCustomAnimation(const std::string& label, int frame, bool loop)
{
    // The state changes only if the animation was found; otherwise it goes on as before.
    if (PlayFrameByLabel(label, frame, loop))
        local_state = STAT_ANIM_FROM_OUTSIDE_PLAYING;
}

bool Template25PlayPlayer::PlayFrameByLabel(const std::string& label, int frame, bool loop)
{
    // Step() asks for the walk every frame, so stopping sounds for it would cut them off
    // constantly.
    if (dragon_bones_obj && label != WALK)
        dragon_bones_obj->StopSounds(false);
    return PlayObj::PlayFrameByLabel(label == STAND || label == WALK ? ByStatus(label) : label, frame, loop);
}

/// The last bar that it has a look for decides.
std::string Template25PlayPlayer::ByStatus(const std::string& name) const
{
    std::string chosen = name;
    for (const Ref<PlayStatusBar>& bar : GuiStatusBar::status_bars) {
        const std::string look_of_bar = name + "_" + bar->id + "_" + std::to_string(bar->status_state);
        if (dragon_bones_obj && std::ranges::count(dragon_bones_obj->AnimationNames(), look_of_bar))
            chosen = look_of_bar;
    }
    return chosen;
}

bool Template25PlayPlayer::PlayObjectAnimation(const std::string& keyword)
{
    // A click animation holds off all others until Rest(), Walk() or WalkBack() clears the flag.
    if (is_player_anim_playing)
        return false;
    if (dragon_bones_obj && keyword != WALK)
        dragon_bones_obj->StopSounds(false);
    const bool is_click = keyword == SettingDataList::CLICK_ANI;
    if (is_type_swf) {
        // In a clip, only a click takes over the state; other keywords play without stopping a
        // walk.
        if (PlayClipAnimation(keyword) && is_click) {
            is_player_anim_playing = true;
            local_state = STAT_ANIM_FROM_OUTSIDE_PLAYING;
        }
        return false;
    }
    is_player_anim_playing = is_click;
    local_state = STAT_ANIM_FROM_OUTSIDE_PLAYING;
    if (look.dragon_bones_animations.empty()) // nothing to wait for; its walk would never end
        look.playing_label.clear();
    return PlayObj::PlayObjectAnimation(keyword);
}

bool Template25PlayPlayer::PlayClipAnimation(const std::string& keyword)
{
    // Without a row for the keyword, the look isn't asked at all.
    const auto is_for_it = [&](const ObjectLook::Mapping& row) { return row.keyword == keyword; };
    return std::ranges::any_of(look.swf_frames, is_for_it) && look.PlayObjectAnimation(keyword);
}

void Template25PlayPlayer::PlayObjectIdleAnimation()
{
    if (!walk_randomly && !is_anim_set) // after a random animation it goes back to "stand" by itself
        PlayObjectAnimation(SettingDataList::IDLE_ANI);
}

void Template25PlayPlayer::PlayCustomIdleAnimationByStatus()
{
    if (!is_player_anim_playing)
        PlayObj::PlayCustomIdleAnimationByStatus();
}

} // namespace Velm::Kivoro
