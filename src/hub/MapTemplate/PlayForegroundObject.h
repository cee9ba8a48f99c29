#pragma once

#include "hub/Common/PictureView.h"

namespace Velm::Bumbleglen
{

/// A house, a cloud or a bush. It stands on the hill with the middle of its foot and leans with it.
class PlayForegroundObject : public PictureView
{
public:
    enum
    {
        TYPE_SKYLANE = 1,
        TYPE_BUSHES
    };
    enum
    {
        SUB_TYPE_BUILDING = 1,
        SUB_TYPE_CLOUD,
        SUB_TYPE_BUSH
    };

    PlayForegroundObject(int sub_type, const Runtime::Ref<MapPicture>& picture);

    void MoveTo(double x);
    /// The icons have moved so far; what is further away moves less.
    void UpdatePosition(double x_diff);
    /// False when all of it is left of the start, or its middle right of the end.
    bool IsOnScreen(double start, double end) const;

    const int sub_type;
};

} // namespace Velm::Bumbleglen
