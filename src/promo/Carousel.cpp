/*
 * Runs a ring of banners as a state machine. A touch starts scrolling, its end leads through
 * inertia to snapping, and from there the ring comes to rest until a timer starts the next snap.
 * The handlers of these states shift start_pos, after which Move lets CalcPositions derive the
 * place of each banner from it. A single banner skips all this and is just centred.
 */
#include "promo/Carousel.h"

#include "core/Storage/Data.h"
#include "promo/Common.h"

#include <cmath>

namespace Velm::Promo
{

using namespace Runtime;

namespace
{

constexpr double TOP_MARGIN = 20;         // a tap this close to the header selects nothing
constexpr double SPEED_SMOOTHING = 0.9;   // share of the old speed while a finger drags
constexpr double COASTING = 0.95;         // share of the speed that is left after a frame
constexpr double SNAP_RATE = 3;           // speed for each unit of distance from the centre
constexpr double SNAP_ACCELERATION = 500; // units a second, each second
constexpr double MOVE_ON_SPEED = -10;
constexpr double RESTING_SPEED = 1;
constexpr size_t MOST_BANNERS = 50; // each has a large picture

} // namespace

Carousel::Carousel(const Symbol& art)
    : Clip(art)
{
}

size_t Carousel::CountToShow(size_t banners, int limit)
{
    // Of 80 banners, a limit of 3 shows 3 and a limit of -1 shows 50.
    return std::min(banners, limit < 0 ? MOST_BANNERS : std::min(size_t(limit), MOST_BANNERS));
}

void Carousel::ForgetBanners()
{
    Clear();
    ring.clear();
    touch = nullptr;
    // Keeps Move and CheckTouch idle while the ring is being rebuilt, until Start enables it.
    state = STAT_DISABLED;
    scroll_time = 0;
    banners_height = 0;
}

void Carousel::AddBanner(const Ref<DisplayObject>& banner)
{
    ring.push_back(banner);
    Add(banner);
}

bool Carousel::NeedsSecondRun() const
{
    if (!Cycles())
        return false;
    double width = 0;
    for (size_t i = 0; i < ring.size(); i++)
        width += Pitch(i);
    // Three banners of 640 give 3 * 650 - 640 - 20 = 1290, so a screen wider than that needs the
    // second run.
    return width - ring.back()->Width() - 2 * BANNER_SPACING < Data::final_width;
}

void Carousel::Start()
{
    state = ring.empty() ? STAT_DISABLED : STAT_ENABLED;
    if (ring.empty())
        return;
    banners_height = BANNER_HEIGHT;
    start_banner = center_banner = 0;
    // The origin is the screen's centre, so a banner 640 wide starts at -320.
    start_pos = -ring.front()->Width() / 2;
    CalcPositions();
}

bool Carousel::CheckTouch(const Ref<InputPoint>& point)
{
    const double y = FromStage(*point).y;
    if (state == STAT_DISABLED || !(y > 0 && y < BANNER_HEIGHT))
        return false;
    state = STAT_SCROLLING;
    touch = point;
    // Stops a ring that is still coasting or snapping as soon as the finger lands on it.
    scroll_speed = 0;
    return Cycles();
}

void Carousel::Move(double dt)
{
    switch (state) {
    case STAT_DISABLED:
        return;
    case STAT_ENABLED:
        UpdateStanding(dt);
        break;
    case STAT_SCROLLING:
        UpdateScrolling(dt);
        break;
    case STAT_INERTION:
        UpdateInertion(dt);
        break;
    case STAT_SNAPPING:
        UpdateSnapping(dt);
        break;
    case STAT_CLICKED:
        state = STAT_ENABLED;
        break;
    }
    CalcPositions(); // also while it stands, since a picture may arrive in another width than its placeholder
}

void Carousel::CalcPositions()
{
    // The ring must not be empty here.
    if (!Cycles())
        return ring.front()->SetX(-ring.front()->Width() / 2);
    const double left_edge = -Data::default_width / 2.0 - Data::border_x;
    // Together the two loops make the start banner the one that reaches over the left edge. With
    // the edge at -400, a start at -320 and a pitch of 650, the previous banner takes over at
    // -970.
    while (start_pos > left_edge) {
        // The size is added before the subtraction because the index is unsigned: in a ring of 5,
        // banner 0 leads back to 4.
        start_banner = (start_banner + ring.size() - 1) % ring.size();
        start_pos -= Pitch(start_banner);
    }
    while (start_pos + Pitch(start_banner) < left_edge) {
        start_pos += Pitch(start_banner);
        start_banner = Next(start_banner);
    }
    double x = start_pos;
    for (size_t i = 0, banner = start_banner; i < ring.size(); i++, banner = Next(banner)) {
        ring[banner]->SetX(x);
        x += Pitch(banner);
    }
}

/// The speed that brings a banner to the centre.
double Carousel::GetScrollSpeed(size_t index) const
{
    // A banner 50 units to the right gets -150, and from about 233 units on the limit of 700
    // applies.
    return std::clamp(-SNAP_RATE * Centre(index), -SNAP_SPEED, SNAP_SPEED);
}

void Carousel::UpdateStanding(double dt)
{
    if (!Cycles())
        return;
    scroll_time += dt;
    if (scroll_time < SCROLL_TIMEOUT)
        return;
    state = STAT_SNAPPING;
    center_banner = Next(center_banner);
    // A negative speed moves the ring to the left, which brings in the next banner from the right.
    // UpdateSnapping accelerates from here.
    scroll_speed = MOVE_ON_SPEED;
}

void Carousel::UpdateScrolling(double dt)
{
    if (Cycles()) {
        start_pos += touch->dx;
        // A step of 10 units in 0.02 seconds is 500 units a second, of which a resting ring takes
        // on 50. One jerky frame thus hardly changes the speed at release.
        scroll_speed = SPEED_SMOOTHING * scroll_speed + (1 - SPEED_SMOOTHING) * touch->dx / dt;
    }
    if (touch->deleted)
        EndScroll();
}

void Carousel::EndScroll()
{
    // The member is cleared first, so that no later frame follows the ended touch; the local
    // reference keeps it alive for the tests below.
    const Ref<InputPoint> ended = std::exchange(touch, nullptr);
    state = Cycles() ? STAT_INERTION : STAT_ENABLED;
    if (ended->distance >= TAP_DISTANCE || FromStage(*ended).y <= TOP_MARGIN)
        return;
    for (size_t i = 0; i < ring.size(); i++)
        if (ring[i]->HitsBox(ended->Position())) {
            // Replaces the inertia set above, so a tap doesn't carry the ring on.
            state = STAT_CLICKED;
            PlayClickSound();
            return BannerTapped(i);
        }
}

void Carousel::UpdateInertion(double dt)
{
    scroll_speed *= COASTING;
    start_pos += scroll_speed * dt;

    // The target is the nearest of the banners that move towards the centre.
    std::optional<size_t> target;
    // Opposite signs mean an approach: a centre at -200 with a speed of 300 qualifies, one at 200
    // doesn't.
    for (size_t i = 0; i < ring.size(); i++)
        if (Centre(i) * scroll_speed < 0 && (!target || std::fabs(Centre(i)) < std::fabs(Centre(*target))))
            target = i;
    // Coasting goes on while it is faster than the snap would be. For a target 100 units away,
    // snapping takes over below 300.
    if (target && std::fabs(scroll_speed) < std::fabs(GetScrollSpeed(*target))) {
        state = STAT_SNAPPING;
        center_banner = *target;
    }
}

void Carousel::UpdateSnapping(double dt)
{
    const double wanted = GetScrollSpeed(center_banner);
    if (std::fabs(scroll_speed) < std::fabs(wanted))
        scroll_speed += (wanted > 0 ? 1 : -1) * SNAP_ACCELERATION * dt;
    // Speeding up is gradual, but an excess is cut at once. The ring therefore slows down with the
    // distance: 300 at 100 units, 30 at 10.
    if (std::fabs(scroll_speed) > std::fabs(wanted))
        scroll_speed = wanted;
    start_pos += scroll_speed * dt;
    // With a rate of 3 this is reached about a third of a unit from the centre. The timer starts
    // again here, so the banner stands for the full timeout.
    if (std::fabs(scroll_speed) < RESTING_SPEED) {
        state = STAT_ENABLED;
        scroll_time = 0;
    }
}

} // namespace Velm::Promo
