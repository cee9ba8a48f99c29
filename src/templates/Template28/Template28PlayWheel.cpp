/*
 * Measures and moves the turning part of the wheel. The rotation of that part is the only source:
 * sector, border and pointer are all worked out from it, while Update() adds up its changes into a
 * sum that runs on past 360. Turn() leaves that sum alone, so it is up to date only after the next
 * Update().
 */
#include "templates/Template28/Template28PlayWheel.h"

#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"

#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

// Has to agree with ROTATION_STEP, as 8 times 45 is 360, and with the scene's eight prizes, which
// Sector() indexes.
constexpr int SECTORS = 8;
constexpr int SECTOR_AT_REST = 3;    // under the pointer at rotation 0
constexpr double BORDER_WIDTH = 2.5; // degrees on either side
constexpr double SEAM_JUMP = 300;    // a larger change in one frame has crossed from 359 to 0
constexpr double FLICK = 20;         // degrees
constexpr double FLICK_RETURN = 5;   // degrees a frame

} // namespace

Template28PlayWheel::Template28PlayWheel(const Symbol& art)
    : PlayObj(art)
    , wof_spinPart(RequiredChild<Clip>("wof_spinPart"))
    , arrow_pointer(RequiredChild("arrow_pointer"))
    , image_size{wof_spinPart->Width() / 2, wof_spinPart->Height() / 2} // the part is shown at scale 2
{
    type = ObjectTypes::TYPE_GAMEPLAY_OBJECT;
    subtype = ObjectSubType::TYPE_GAME_OBJECT;
}

void Template28PlayWheel::SetImage(const Ref<Resource>& resource)
{
    PlayObj::SetImage(resource);
    if (!resource || !image_obj)
        return;
    image_obj->SetWidth(image_size.x);
    image_obj->SetHeight(image_size.y);
    // Centres the image on the part's origin, so that it turns about its middle.
    image_obj->SetPosition(image_size * -0.5);
    wof_spinPart->AddAt(image_obj, 0);
    if (const Ref<DisplayObject> placeholder = Child("bg"))
        placeholder->RemoveFromParent();
}

void Template28PlayWheel::Update(double dt)
{
    PlayObj::Update(dt);
    const double change = GetRotation() - std::exchange(last_angle, GetRotation());
    // From 359 to 2 the change is -357, which counts as +3. This holds while the wheel turns less
    // than 60 degrees between two calls.
    rotation_sum += std::abs(change) > SEAM_JUMP ? change - std::copysign(360, change) : change;
}

void Template28PlayWheel::UpdatePointer()
{
    const int step = int(GetRotation() / ROTATION_STEP) % SECTORS;
    // Rounded so that steps of 5 end at exactly 0. A leftover fraction would make the pointer
    // swing to and fro.
    double tilt = std::round(arrow_pointer->Rotation());
    if (const int change = step - std::exchange(last_step, step)) {
        // From step 7 to 0 the change is -7, though the wheel turned clockwise, so the sign is
        // read the other way round.
        const bool crosses_seam = std::abs(change) == SECTORS - 1;
        tilt = (change > 0) != crosses_seam ? -FLICK : FLICK;
    }
    // A new flick takes its first step back at once: -20 is shown as -15, then -10, -5 and 0.
    if (tilt != 0)
        arrow_pointer->SetRotation(tilt - std::copysign(FLICK_RETURN, tilt));
}

double Template28PlayWheel::GetRotation() const
{
    const double angle = wof_spinPart->Rotation();
    return angle < 0 ? angle + 360 : angle;
}

void Template28PlayWheel::Turn(double degrees)
{
    wof_spinPart->SetRotation(wof_spinPart->Rotation() + degrees);
}

int Template28PlayWheel::Sector() const
{
    // At rotation 100 the step is 2, which gives sector 5. At 230 it is 5, and 8 wraps to sector
    // 0.
    return (int(GetRotation() / ROTATION_STEP) + SECTOR_AT_REST) % SECTORS;
}

bool Template28PlayWheel::IsOnBorder() const
{
    // Rotations 47 and 88 lie on a border, being 2 and 43 degrees into their sectors; 60 doesn't.
    const double into_sector = std::fmod(GetRotation(), ROTATION_STEP);
    return into_sector < BORDER_WIDTH || into_sector > ROTATION_STEP - BORDER_WIDTH;
}

} // namespace Velm::Kivoro
