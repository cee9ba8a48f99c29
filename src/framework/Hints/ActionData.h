#pragma once

#include <string>

namespace Velm::Kivoro
{

/// One step of what a hint acts out: a gesture, and the kind of object that it is made on. Without a kind it
/// is made on the object of the step before.
struct ActionData
{
    enum // `type`
    {
        TYPE_CLICK,   // the finger comes, presses and goes
        TYPE_RELEASE, // it lets go of what it has held
        TYPE_BRUSH,
        TYPE_SWIPE_RANDOM,
        TYPE_SWIPE_VERTICAL,
        TYPE_SWIPE_HORIZONTAL,
        TYPE_SWIPE_DIAGONAL,
        TYPE_DRAG, // from the object of the step before
        TYPE_TAP   // it comes, presses and stays down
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
