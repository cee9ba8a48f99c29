/*
 * Builds a row of copies from the image's resource and moves it along one axis. Init reads the
 * direction and speed, CreateImages derives the step and the first position, and Update shifts
 * `anchor` and lets the row place the copies. Until CreateImages has filled `images`, Update only
 * advances the animations.
 */
#include "framework/ObjectKinds/PlayMovingImage.h"

#include "core/Storage/Data.h"
#include "data/Resources/Resource.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr double SPEED_UNIT = 10; // pixels per second
constexpr double LEAST_STEP = 5;
} // namespace

void PlayMovingImage::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    const double angle = settings->GetReal("angle", "value", 0);
    speed = settings->GetReal("speed", "value", 50) * SPEED_UNIT;
    spacing = settings->GetReal("spacing", "value", 0);
    // Multiples of 180 degrees run horizontally and other angles vertically. So 0 moves right, 90
    // down, 180 left and 270 up.
    row.horizontal = std::fmod(angle, 180) == 0;
    side = angle == 0 || angle == 90 ? 1 : -1;
}

double PlayMovingImage::Border() const
{
    return row.horizontal ? Data::border_x : Data::border_y;
}

double PlayMovingImage::Length() const
{
    return row.horizontal ? background_width : Data::default_height;
}

void PlayMovingImage::CreateImages(const Ref<Container>& container)
{
    if (!img_res || !image_obj || hidden_object)
        return;
    const Point corner = {transf->pos_x - Width() / 2, transf->pos_y - Height() / 2};
    const double size =
        row.horizontal ? img_res->img_width * transf->scale_x : img_res->img_height * transf->scale_y;
    // A mirrored image has a negative size, hence the absolute value. A size of 100.7 with spacing
    // 10 gives a step of 110, and the lower limit keeps the step positive when the spacing is
    // negative.
    row.step = std::max(LEAST_STEP, std::trunc(std::abs(size)) + spacing);
    // For a screen width of 1024, a step of 1224 gives an offset of 100, while a step of 1024 or
    // less gives 0.
    if (row.horizontal)
        offset = std::max(0.0, (row.step - Data::default_width) / 2);

    const double overhang = row.horizontal ? offset : 0;
    const double start = -Border() - overhang;
    for (int i = 0, count = row.CountFor(offset + Length() + 2 * Border()); i < count; i++) {
        const double along = start + row.step * i;
        images.push_back(NewCopy(row.horizontal ? Point{along, corner.y} : Point{corner.x, along}));
        container->Add(images.back());
    }
    // A row moving right or down is laid from its far end towards lower coordinates, so its first
    // copy starts there.
    anchor = side > 0 ? Length() + 2 * Border() + overhang : start;
    image_obj->RemoveFromParent();
}

Ref<DisplayObject> PlayMovingImage::NewCopy(Point corner) const
{
    const Ref<DisplayObject> image = img_res->GetBitmap();
    image->SetWidth(image_obj->Width());
    image->SetHeight(image_obj->Height());
    image->SetScale(image->ScaleX() * transf->scale_x, image->ScaleY() * transf->scale_y);
    image->SetRotation(transf->rotation);
    image->SetAlpha(transf->opacity);

    // The wrapper puts the upper left corner of the image's bounds at its own origin, even when
    // the image is rotated. The row can then place copies by their corners.
    const auto copy = Make<Container>();
    copy->Add(image);
    const Rect bounds = copy->Bounds();
    image->SetPosition(image->X() - bounds.x, image->Y() - bounds.y);
    copy->SetPosition(corner);
    return copy;
}

void PlayMovingImage::Update(double dt)
{
    animator->Update(dt); // they aren't shown, but an ending scene waits for its animations
    if (images.empty())
        return;
    const double distance = speed * side * dt;
    const bool backwards = row.horizontal ? distance >= 0 : distance > 0;
    // Lay takes `anchor` by reference and moves it back by whole steps, so it doesn't grow as the
    // row drifts.
    anchor += distance;
    row.Lay(images, anchor, -Border() - offset, Length() + Border(), backwards);
}

} // namespace Velm::Kivoro
