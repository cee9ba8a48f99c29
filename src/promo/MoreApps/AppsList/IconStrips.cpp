/*
 * Replaces a grid of standing tiles with pictures of them, spread over many frames. `Generate`
 * measures the container and lays out empty strips, `Update` draws one tile per call, and the last
 * tile triggers `TakeOver`, which hides the tiles and adds the strips. After that `Update` only
 * switches strips on and off by their position. `Drop` undoes all this at any stage.
 */
#include "promo/MoreApps/AppsList/IconStrips.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"

#include "runtime/base/Numbers.h"

#include <cmath>

namespace Velm::Quibbo::MoreApps::AppsList
{

using namespace Runtime;

namespace
{

constexpr double STRIP_HEIGHT = Data::default_height;
constexpr int TILES_A_FRAME = 1;
constexpr double MOST_PIXELS = 16e6; // a larger grid keeps showing its tiles

} // namespace

IconStrips::IconStrips(const Ref<Container>& icons_cont)
    : icons_cont(icons_cont)
{
}

void IconStrips::Generate(std::vector<Ref<AppIcon>> standing_tiles)
{
    ErrorLog::Trace("MoreAppsList. GenerateIconsSprite", ErrorLog::INFORMATION);
    // Comes before measuring, so that strips of an earlier picture don't count towards the bounds.
    Drop();
    const Rect bounds = icons_cont->Bounds();
    area = {std::floor(bounds.x), std::floor(bounds.y), std::ceil(bounds.width), std::ceil(bounds.height)};
    ErrorLog::Trace("MoreAppsList. GenerateIconsSprite. icons_cont: " + Numbers::ToText(area.width) + " " +
                        Numbers::ToText(area.height),
                    ErrorLog::INFORMATION);
    // Returning here leaves `tiles` empty, so `IsShown` stays false and `Update` has nothing to
    // draw.
    if (area.width > Picture::MAX_SIDE || area.width * area.height > MOST_PIXELS)
        return;
    tiles = std::move(standing_tiles);
    // If strips were 800 high, an area of 2000 would get them at 0, 800 and 1600 below its top.
    for (int top = 0; top < area.height; top += int(STRIP_HEIGHT))
        list_sprites.emplace_back(Make<Bitmap>())->SetPosition(area.x, area.y + top);
}

void IconStrips::Drop()
{
    for (const Ref<Bitmap>& strip : list_sprites)
        strip->RemoveFromParent();
    for (const Ref<AppIcon>& tile : tiles)
        tile->SetVisible(true);
    list_sprites.clear();
    tiles.clear();
    drawn = 0;
}

// Makes a strip's picture when the first tile is drawn into it, so a strip that no tile touches
// takes no pixels. The last strip is cut at the area's end: in an area of 2000 with strips of 800,
// it is 400 high.
Picture& IconStrips::PictureOf(size_t strip)
{
    Bitmap& sprite = *list_sprites[strip];
    if (!sprite.GetPicture())
        sprite.SetPicture(Make<Picture>(area.width, std::min(STRIP_HEIGHT, area.Bottom() - sprite.Y())));
    return *sprite.GetPicture();
}

void IconStrips::Draw(AppIcon& tile)
{
    const Rect box = tile.BoundsIn(icons_cont.Get());
    for (size_t strip = 0; strip < list_sprites.size(); strip++) {
        const Point corner = list_sprites[strip]->Position();
        // A tile that crosses a seam passes this test for both strips and is drawn into each; one
        // that merely touches the edge is skipped.
        if (box.Bottom() <= corner.y || box.y >= corner.y + STRIP_HEIGHT)
            continue;
        // Moves the tile from the container's coordinates to the strip's: a tile at y 950 lands at
        // 150 in a strip that starts at 800. This needs the tile to be a direct child of
        // `icons_cont`.
        Matrix place = tile.GetMatrix();
        place.tx -= corner.x;
        place.ty -= corner.y;
        PictureOf(strip).Draw(tile, place);
    }
}

void IconStrips::TakeOver()
{
    for (const Ref<AppIcon>& tile : tiles)
        tile->SetVisible(false);
    for (const Ref<Bitmap>& strip : list_sprites)
        icons_cont->Add(strip);
}

void IconStrips::Update()
{
    for (int i = 0; i < TILES_A_FRAME && drawn < tiles.size(); i++) {
        Draw(*tiles[drawn++]);
        if (IsShown())
            TakeOver();
    }
    if (!IsShown())
        return;
    for (const Ref<Bitmap>& strip : list_sprites) {
        const Rect box = strip->BoundsIn(nullptr);
        strip->SetVisible(box.Bottom() > Data::min_y_border && box.y < Data::max_y_border);
    }
}

} // namespace Velm::Quibbo::MoreApps::AppsList
