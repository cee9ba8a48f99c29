/*
 * Moves the scene's background, object and effect layers sideways together. Drags and arrow
 * presses do not move the layers themselves: they add to map_scroll_x, the distance still to go,
 * and ScrollMap spends it frame by frame, in one step or as a glide depending on scroll_type. Init
 * has to run first, because it measures scroll_offset, and UpdateScroll moves nothing until
 * canScroll is set.
 */
#include "framework/BranchMap/MapScroll.h"

#include "core/Math/XorRandom.h"
#include "core/Storage/Data.h"
#include "framework/GamePlay/GamePlay.h"
#include "framework/Scene/TemplatePlay.h"

#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr double BTN_SCROLL_AMOUNT = 20;         // per frame while an arrow is held
constexpr double BTN_CLICK_SENSITIVITY = 35;     // a press scrolls as far as this many frames of holding
constexpr double TOUCH_INERTION_SENSITIVITY = 5; // frames of the finger's last movement
constexpr double MAP_SCROLL_SPEED = 6;           // share of the remaining glide per second
constexpr double DISPLAY_SCROLL_SPEED = 1;
constexpr double MAP_SCROLL_BORDER = 60; // released this near an end, the map bounces back by this much
constexpr double ARROW_OVERHANG = 5;     // beyond the screen's edge
constexpr double AT_REST = 0.05;         // a glide ends below this, so that the screen stops redrawing

} // namespace

MapScroll::MapScroll(TemplatePlay& scene)
    : scene(scene)
    , btn_scroll_left(scene.RequiredChild<PlayButton>("btn_scroll_left"))
    , btn_scroll_right(scene.RequiredChild<PlayButton>("btn_scroll_right"))
{
}

void MapScroll::InitArrows(bool visible)
{
    const double beyond = Data::border_x + ARROW_OVERHANG;
    btn_scroll_left->transf->SetPos(-beyond, btn_scroll_left->transf->pos_y);
    btn_scroll_right->transf->SetPos(Data::default_width + beyond, btn_scroll_right->transf->pos_y);
    btn_scroll_left->SetVisible(visible);
    btn_scroll_right->SetVisible(visible);
}

Ref<PlayButton> MapScroll::ArrowTowards(double x) const
{
    const bool is_left = x < Data::default_width / 2.0;
    const Ref<PlayButton>& arrow = is_left ? btn_scroll_left : btn_scroll_right;
    // The distance to the end that this arrow leads to. With a scroll_offset of 300 and the map at
    // 250, the left arrow has 50 left and gives null, while the right one has 550.
    const double left_to_scroll = scroll_offset - scene.bg_cont->X() * (is_left ? 1 : -1);
    // From within the border, a tap on the arrow only makes the map bounce back.
    return arrow->IsVisible() && left_to_scroll > MAP_SCROLL_BORDER + AT_REST ? arrow : nullptr;
}

void MapScroll::AddParallax(const Ref<PlayObj>& object, double start_x, double rate)
{
    parallax.push_back({object, start_x, rate});
}

bool MapScroll::Init()
{
    canScroll = scene.bg_img && scene.bg_img->Width() >= Data::final_width + 2 * MAP_SCROLL_BORDER;
    // The part of the background beyond the screen's left edge, which lies at -border_x. A
    // background at -400 with a border of 100 can scroll 300 either way.
    if (canScroll)
        scroll_offset = std::abs(scene.bg_img->X() + Data::border_x);
    else
        InitArrows(false);
    return canScroll;
}

void MapScroll::GlideFrom(double x, double distance)
{
    SetMapPos(x);
    map_scroll_x = distance;
    scroll_type = SCROLL_TYPE_DISPLAY;
}

void MapScroll::GlideIn()
{
    const OptionalText wanted = scene.settings->GetValue("initial_scroll_to_x", "value");
    // Starts in the middle. The distance may reach past the end, because ScrollMap clamps the
    // position.
    if (const double x = Numbers::LeadingReal(wanted.value_or("")); !std::isnan(x))
        return GlideFrom(0, (std::abs(x) + Data::default_width / 2.0) * (x > 0 ? -1 : 1));
    // Start and distance cancel out, so the glide ends at 0: from 300 it has -300 to go.
    const double start = XorRandom::Random() < 0.5 ? scroll_offset : -scroll_offset;
    GlideFrom(start, -start);
}

void MapScroll::SetTouch(const Ref<InputPoint>& point)
{
    finger.Offer(point);
    if (finger.touch == point)
        StopGliding();
}

void MapScroll::StopGliding()
{
    map_scroll_x = 0;
    scroll_type = SCROLL_TYPE_NONE;
}

void MapScroll::UpdateScroll(double dt)
{
    if (finger.touch && finger.touch->IsGone()) // it was lifted while the scene stood still
        ReleaseScroll();
    if (MustStandStill())
        return;
    if (finger.touch && !finger.touch->HasEnded() && finger.EndsStroke())
        StopGliding();
    if (finger.touch)
        FollowTouch(*finger.touch);
    ScrollMap(dt);
}

// Standing still freezes a glide without cancelling it: map_scroll_x is kept, so an opening glide
// set before the fade-in runs once the fade is over.
bool MapScroll::MustStandStill() const
{
    const Ref<GamePlay> window = GamePlay::instance.Lock();
    const bool fading =
        window && (window->state == GamePlay::STAT_FADE_IN || window->state == GamePlay::STAT_FADE_OUT);
    const bool brushing = finger.touch && std::ranges::any_of(scene.objects, [](auto& object) {
                              return object->motion.is_brushing;
                          });
    return !canScroll || fading || brushing;
}

void MapScroll::FollowTouch(const InputPoint& touch)
{
    FollowArrow(*btn_scroll_left, 1);
    FollowArrow(*btn_scroll_right, -1);
    if (scroll_type != SCROLL_TYPE_BUTTON) {
        scroll_type = SCROLL_TYPE_TOUCH;
        map_scroll_x += touch.dx;
    }
    if (touch.IsUp()) {
        // Added to the movement of this frame, so a finger lifted at 10 per frame leaves a glide
        // of 60. An arrow press gets no such momentum.
        if (scroll_type == SCROLL_TYPE_TOUCH)
            map_scroll_x += TOUCH_INERTION_SENSITIVITY * touch.dx;
        ReleaseScroll();
    }
}

// A fresh press adds 20 * 35 = 700 and, in the same frame, the 20 for holding. The type stays
// SCROLL_TYPE_BUTTON until release, which keeps FollowTouch from dragging the map with the same
// finger.
void MapScroll::FollowArrow(PlayButton& arrow, double direction)
{
    if (arrow.TestTouch(finger.touch) != PlayObj::TOUCH_FULL)
        return;
    if (arrow.touch && arrow.touch->IsDown()) {
        map_scroll_x += direction * BTN_SCROLL_AMOUNT * BTN_CLICK_SENSITIVITY;
        scroll_type = SCROLL_TYPE_BUTTON;
    }
    if (scroll_type == SCROLL_TYPE_BUTTON)
        map_scroll_x += direction * BTN_SCROLL_AMOUNT;
}

void MapScroll::ReleaseScroll()
{
    const double x = scene.bg_cont->X();
    // Near an end the bounce replaces the remaining glide instead of adding to it. At 280 of 300
    // the map gets -60 and comes to rest at 220.
    if (std::abs(x) > scroll_offset - MAP_SCROLL_BORDER)
        map_scroll_x = std::copysign(MAP_SCROLL_BORDER, -x);
    scroll_type = SCROLL_TYPE_NONE;
    finger.Drop();
}

void MapScroll::ScrollMap(double dt)
{
    const double speed = scroll_type == SCROLL_TYPE_DISPLAY ? DISPLAY_SCROLL_SPEED : MAP_SCROLL_SPEED;
    const bool at_once = scroll_type == SCROLL_TYPE_TOUCH || std::abs(map_scroll_x) < AT_REST;
    // The cap at 1 keeps a long frame from overshooting: at speed 6, a dt of 0.25 would otherwise
    // take 1.5 times the distance.
    const double step = map_scroll_x * (at_once ? 1 : std::min(speed * dt, 1.0));
    const double from = scene.bg_cont->X();
    const double to = std::clamp(from + step, -scroll_offset, scroll_offset);
    // At an end only the distance really moved is taken off, so a finger dragged 20 too far must
    // come back 20 before the map follows. Otherwise the step itself is subtracted, which leaves
    // exactly 0 after a full step, without a rounding residue.
    map_scroll_x -= to == from + step ? step : to - from;
    SetMapPos(to);
}

void MapScroll::SetMapPos(double x)
{
    scene.bg_cont->SetX(x);
    scene.obj_cont->SetX(x);
    scene.effects->SetX(x);
    for (const auto& [object, start_x, rate] : parallax) {
        // The layer around the object already moves by x, so x is taken off again. At x = 100 a
        // rate of 1.5 gives 50 within the layer and 150 on the screen, and a rate of 0 cancels the
        // movement.
        object->transf->SetPos(start_x + x * rate - x, object->transf->pos_y);
        object->SetPosition(object->Position() + Point{object->animator->x, object->animator->y});
    }
}

} // namespace Velm::Kivoro
