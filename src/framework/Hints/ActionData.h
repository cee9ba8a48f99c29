#pragma once

#include <string>

namespace Velm::Kivoro
{

/// One step of a hint: a gesture, and the type and subtype of the object that it is shown on. Without them
/// the gesture is shown on the object of the previous step.
struct ActionData
{
    enum // `type`
    {
        TYPE_CLICK,   // the finger appears, presses and leaves
        TYPE_RELEASE, // the finger lets go
        TYPE_BRUSH,
        TYPE_SWIPE_RANDOM,
        TYPE_SWIPE_VERTICAL,
        TYPE_SWIPE_HORIZONTAL,
        TYPE_SWIPE_DIAGONAL,
        TYPE_DRAG, // moves here from the object of the previous step
        TYPE_TAP   // the finger appears, presses and stays down
    };
    static constexpr const char* NO_TYPE = "-1";
    static constexpr int NO_SUBTYPE = -1;

    explicit ActionData(int type, std::string typeTarget = NO_TYPE, int subtypeTarget = NO_SUBTYPE)
        : type(type)
        , typeTarget(std::move(typeTarget))
        , subtypeTarget(subtypeTarget)
    {
    }

    bool IsTargeted() const { return typeTarget != NO_TYPE && subtypeTarget != NO_SUBTYPE; }

    int type;
    std::string typeTarget; // see `ObjectTypes`
    int subtypeTarget;      // see `ObjectSubType`
};

} // namespace Velm::Kivoro
