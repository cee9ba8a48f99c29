/*
 * Places an arrow at each end of the colour list and turns a held arrow into a growing scroll
 * velocity, handed to the list's pane in each frame. Once a direction is chosen it lasts until the
 * touch ends, even if the finger leaves the arrow.
 */
#include "templates/Template44/ListArrows.h"

#include "templates/Template44/PlayColorContainer.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr double FIRST_SPEED = 500;   // a second
constexpr double ACCELERATION = 1000; // a second, each second
} // namespace

ListArrows::ListArrows(const Clip& scene)
    : btn_scroll_up(scene.RequiredChild<PlayButton>("btn_scroll_up"))
    , btn_scroll_down(scene.RequiredChild<PlayButton>("btn_scroll_down"))
{
    btn_scroll_up->SetVisible(false);
    btn_scroll_down->SetVisible(false);
}

/// Their art points up, from an origin in its top left corner.
void ListArrows::Show(const PlayColorContainer& list)
{
    const auto place = [&](const Ref<PlayButton>& arrow, double rotation, Point offset) {
        arrow->SetVisible(true);
        // The list must already have a parent, as the arrows join it and are placed in its
        // coordinates.
        list.Parent()->Add(arrow);
        arrow->transf->SetRotation(rotation);
        arrow->transf->SetPos(list.X() + offset.x, list.Y() + offset.y);
    };
    const Point size = list.cont_size;
    const Point up = {btn_scroll_up->Width(), btn_scroll_up->Height()};
    const Point down = {btn_scroll_down->Width(), btn_scroll_down->Height()};
    if (list.scroll_type == PlayColorContainer::SCROLL_VERTICAL) {
        place(btn_scroll_up, 0, {(size.x - up.x) / 2, -up.y});
        // Turned by 180 degrees, the art reaches left and up from its origin. For a list of 130 by
        // 400 and arrows of 40 by 20, the origin is at 85, 420, and the arrow covers 45 to 85
        // across and 400 to 420 down.
        place(btn_scroll_down, 180, {(size.x + down.x) / 2, size.y + up.y});
    } else {
        place(btn_scroll_up, -90, {-up.x, (size.y + up.y) / 2});
        place(btn_scroll_down, 90, {size.x + down.x, (size.y - down.y) / 2});
    }
}

void ListArrows::Update(double dt, const Ref<InputPoint>& touch, PlayColorContainer& list)
{
    const auto is_held = [&](const PlayButton& arrow) {
        return arrow.IsVisible() && arrow.HitsBox(touch->Position());
    };
    if (!touch) {
        direction = 0;
    } else if (direction == 0) {
        // Tested in each frame until an arrow is hit, so a finger that slides onto one starts it
        // too.
        direction = is_held(*btn_scroll_up) ? 1 : is_held(*btn_scroll_down) ? -1 : 0;
        velocity = {0, FIRST_SPEED * direction};
    }
    if (direction == 0)
        return;
    velocity = velocity + Point{1, 1} * (ACCELERATION * dt * direction);
    list.scroll_pane->StartButtonScroll(velocity);
}

} // namespace Velm::Kivoro
