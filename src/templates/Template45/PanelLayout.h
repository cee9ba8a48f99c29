#pragma once

#include "framework/SceneButtons/PlayButton.h"

namespace Velm::Kivoro::Template45
{

class PlayCategories;

/// The four scroll arrows. They are buttons of the scene.
struct ScrollArrows
{
    Runtime::Ref<PlayButton> category_up, category_down, item_up, item_down;
};

/// The geometry of the wardrobe panel: where its columns and arrows stand, and the area that they cover.
class PanelLayout
{
public:
    enum // where the category column stands, seen from the item column
    {
        CONTAINER_LEFT = 100,
        CONTAINER_TOP,
        CONTAINER_RIGHT,
        CONTAINER_BOTTOM
    };

    /// A `side` of 0 means `CONTAINER_LEFT`.
    PanelLayout(PlayCategories& panel, int side, double column_offset);

    void PlaceColumns();
    /// Places the arrows around the columns, and shows those of the columns that can scroll.
    void ActivateScrollButtons(const ScrollArrows& buttons);
    /// Lets the item arrows appear or disappear after the item column was refilled.
    void AnimateItemArrows();
    void CalculateContainerSizes();

    /// Returns true if a box of this size and centre overlaps the panel, arrows included.
    bool IsWithinContainerAABB(Runtime::Point centre, Runtime::Point size) const;
    /// Returns where such a box lies just outside the panel, on the side of the screen's middle.
    Runtime::Point FindClosestPointTowardsCenter(Runtime::Point centre, Runtime::Point size) const;

    std::optional<ScrollArrows> arrows; // unset if the scene shows none

private:
    void PlaceArrows(PlayButton& up, PlayButton& down, Runtime::Point column) const;
    bool IsStacked() const { return side == CONTAINER_TOP || side == CONTAINER_BOTTOM; }

    PlayCategories& panel;
    const int side;
    const double column_offset;
    Runtime::Point container_offset;      // from the panel's position to the corner of its area
    Runtime::Point total_size = {-1, -1}; // of that area
};

} // namespace Velm::Kivoro::Template45
