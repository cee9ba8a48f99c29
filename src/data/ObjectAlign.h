#pragma once

namespace Velm::Kivoro
{

/// How an object is positioned relative to the screen's edges when the screen is wider than the design.
class ObjectAlign
{
public:
    enum
    {
        ALIGN_NONE = 0,
        ALIGN_LEFT = 1, // keeps its designed distance from the edge
        ALIGN_RIGHT = 2,
        ALIGN_TOP = 4,
        ALIGN_BOTTOM = 8,
        ALIGN_TOP_LEFT = 5,
        ALIGN_TOP_RIGHT = 6,
        ALIGN_BOTTOM_LEFT = 9,
        ALIGN_BOTTOM_RIGHT = 10,
        SNAP_LEFT = 22, // is moved right up to the edge
        SNAP_RIGHT = 50
    };

    /// Converts the codes of old documents (100 to 102). Other codes are returned unchanged.
    static int ConvertFromOldValue(int code);
};

} // namespace Velm::Kivoro
