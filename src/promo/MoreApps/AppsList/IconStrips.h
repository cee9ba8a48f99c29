#pragma once

#include "promo/MoreApps/AppIcon.h"

namespace Velm::Quibbo::MoreApps::AppsList
{

/// A picture of the tiles that stand still, cut into screen-high strips, which are cheaper to draw than the
/// tiles. The picture is made a few tiles a frame, and takes their place when it is complete; the hidden
/// tiles go on taking touches.
class IconStrips
{
public:
    explicit IconStrips(const Runtime::Ref<Runtime::Container>& icons_cont);

    void Generate(std::vector<Runtime::Ref<AppIcon>> standing_tiles);
    void Drop(); // shows the tiles themselves again
    /// Draws the next tiles, or hides the strips that are off the screen.
    void Update();
    bool IsShown() const { return !tiles.empty() && drawn == tiles.size(); }

private:
    void Draw(AppIcon& tile);
    Runtime::Picture& PictureOf(size_t strip);
    void TakeOver();

    const Runtime::Ref<Runtime::Container> icons_cont;
    std::vector<Runtime::Ref<AppIcon>> tiles;
    size_t drawn = 0;
    Runtime::Rect area; // of all tiles, in whole units
    std::vector<Runtime::Ref<Runtime::Bitmap>> list_sprites;
};

} // namespace Velm::Quibbo::MoreApps::AppsList
