#include "content/Child.h"
#include "templates/Template35/Template35Play.h"

#include <gtest/gtest.h>

using namespace Velm::Kivoro;

namespace
{

/// Moves the open stickers a little, and closes the book.
void Arrange(Child& child, Template35Play& scene)
{
    for (const auto& sticker : std::vector(scene.stickers)) {
        child.ExpectLargeEnough(sticker);
        const Runtime::Point from = sticker->Position();
        if (sticker->locked)
            continue;
        child.Drag({from, from + Runtime::Point{0, -30}});
        child.Wait(5); // until the sticker has let go of the touch
        EXPECT_EQ(sticker->transf->pos_y, from.y - 30);
    }
    child.Look("arranged");
    child.Tap(scene.btn_continue);
}

const Player<Template35Play> REGISTERED(35, Arrange);

} // namespace
