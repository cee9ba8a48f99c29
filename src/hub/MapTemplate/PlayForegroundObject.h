#pragma once

#include "hub/Common/PictureView.h"

namespace Velm::Bumbleglen
{

/// A house, a cloud or a bush. Its bottom centre stands on the hill, and it leans with the slope.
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
    /// Moves it after the icons have moved by `x_diff`. Distant objects move less.
    void UpdatePosition(double x_diff);
    /// Returns false if it is entirely left of `start`, or its centre is right of `end`.
    bool IsOnScreen(double start, double end) const;

    const int sub_type;
};

} // namespace Velm::Bumbleglen
