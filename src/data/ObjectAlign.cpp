/*
 * Maps the old alignment codes 100, 101 and 102 to left, none and right.
 */
#include "data/ObjectAlign.h"

namespace Velm::Kivoro
{

int ObjectAlign::ConvertFromOldValue(int code)
{
    switch (code) {
    case 100:
        return ALIGN_LEFT;
    case 101:
        return ALIGN_NONE;
    case 102:
        return ALIGN_RIGHT;
    default:
        return code;
    }
}

} // namespace Velm::Kivoro
