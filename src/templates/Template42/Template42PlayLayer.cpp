/*
 * Sets up a picture from the scene's XML, or a piece from the picture it was cut from, and lets a
 * fresh piece glide away until its speed runs out. Both ways of setting up end in the same
 * preparation, which needs the settings to be filled by then.
 */
#include "templates/Template42/Template42PlayLayer.h"

#include "core/Storage/Data.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"

#include "runtime/display/Bitmap.h"

#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr double SPEED = 0.75; // at which a piece starts to drift

/// Tests one axis: true if the object lies strictly between the edges of the screen.
bool IsInside(double centre, double size, double design_size, double border)
{
    return centre - size / 2 > -border && centre + size / 2 < design_size + border;
}

} // namespace

Template42PlayLayer::Template42PlayLayer()
{
    type = ObjectTypes::TYPE_LAYER;
    subtype = ObjectSubType::TYPE_GAME_OBJECT;
}

void Template42PlayLayer::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    settings_xml = xml.Child("settings");
    PrepareForCutting();
}

void Template42PlayLayer::InitAfterSlice(const Template42PlayLayer& source, const Ref<Bitmap>& image)
{
    const Point half = Point{image->Width(), image->Height()} * 0.5;
    transf = Make<TouchTransform>(this);
    transf->SetPos(image->X() + half.x, image->Y() + half.y);
    // Comes after SetPos, which needs the image's old position. An image at x 100, 40 wide, puts
    // the object at 120 and the bitmap at -20, so the origin is the middle of the piece, as the
    // edge test in Drift assumes.
    image->SetPosition(half * -1);
    AddAt(image_obj = image, 0);

    genesis = source.genesis;
    settings_xml = source.settings_xml;
    settings = Make<SettingDataList>();
    settings->InitWithXML(settings_xml);
    PrepareForCutting();
}

void Template42PlayLayer::PrepareForCutting()
{
    slice_effect = settings->Get("brush_visual_effect");
    TakeSnapshot();
    sound_action = AddSound("slice_sound", SettingData::DEFAULT_SND_SWIPE);
}

void Template42PlayLayer::AnimateLayer(Point from)
{
    // In the piece's own coordinates its middle is 0, so the negated point gives the direction
    // from that point through the middle.
    const Point away = FromStage(from) * -1;
    move_angle = std::atan2(away.y, away.x);
    move_speed = SPEED;
}

void Template42PlayLayer::Update(double dt)
{
    PlayObj::Update(dt);
    if (move_speed > 0)
        Drift(dt);
}

void Template42PlayLayer::Drift(double dt)
{
    const double step = move_speed * 60 * dt;
    if (IsInside(X(), Width(), Data::default_width, Data::border_x))
        transf->pos_x += step * std::cos(move_angle);
    if (IsInside(Y(), Height(), Data::default_height, Data::border_y))
        transf->pos_y += step * std::sin(move_angle);
    motion.ApplyAnimatorValues();
    // From 0.75 the speed reaches 0 after 0.75 seconds, a path of about 17 units unless an edge
    // stops it.
    move_speed -= dt;
}

void Template42PlayLayer::StopSound()
{
    if (sound_action)
        sound_action->Stop();
}

} // namespace Velm::Kivoro
