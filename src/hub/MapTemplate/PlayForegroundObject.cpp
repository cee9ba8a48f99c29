/*
 * Stands a background picture on a hill and moves it at a share of the icons' speed, which gives
 * the scene depth. UpdatePosition goes through MoveTo, so the picture is placed on the slope anew
 * at each step.
 */
#include "hub/MapTemplate/PlayForegroundObject.h"

#include "hub/Common/MapLook.h"

namespace Velm::Bumbleglen
{

using namespace Runtime;

namespace
{

constexpr Hill HORIZON = {.height = 150, .lift = 110, .pixels_per_degree = 43};
constexpr Hill HEDGE = {.height = 150, .lift = 100, .pixels_per_degree = 43};
constexpr double BUILDING_SHARE = 0.3, CLOUD_SHARE = 0.1; // fractions of the icons' scroll distance

} // namespace

PlayForegroundObject::PlayForegroundObject(int sub_type, const Ref<MapPicture>& picture)
    : sub_type(sub_type)
{
    Show(picture, FOOT);
}

void PlayForegroundObject::MoveTo(double x)
{
    (sub_type == SUB_TYPE_BUSH ? HEDGE : HORIZON).Stand(*this, x);
}

void PlayForegroundObject::UpdatePosition(double x_diff)
{
    // When the icons move 100 pixels, a building moves 30, a cloud 10 and a bush the full 100.
    const double share = sub_type == SUB_TYPE_BUILDING ? BUILDING_SHARE
                         : sub_type == SUB_TYPE_CLOUD  ? CLOUD_SHARE
                                                       : 1;
    MoveTo(X() + x_diff * share);
}

bool PlayForegroundObject::IsOnScreen(double start, double end) const
{
    // X is the centre of the picture, so half the width leads to its right edge.
    return X() + Width() / 2 >= start && X() <= end;
}

} // namespace Velm::Bumbleglen
