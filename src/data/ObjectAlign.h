#pragma once

namespace Velm::Kivoro
{

/// How an object stands to the screen's edges where the screen is wider than the design.
class ObjectAlign
{
public:
    enum
    {
        ALIGN_NONE = 0,
        ALIGN_LEFT = 1, // keeps its distance
        ALIGN_RIGHT = 2,
        ALIGN_TOP = 4,
        ALIGN_BOTTOM = 8,
        ALIGN_TOP_LEFT = 5,
        ALIGN_TOP_RIGHT = 6,
        ALIGN_BOTTOM_LEFT = 9,
        ALIGN_BOTTOM_RIGHT = 10,
        SNAP_LEFT = 22, // stands at the edge
        SNAP_RIGHT = 50
    };

    static int ConvertFromOldValue(int code); // from the numbering of old documents
};

} // namespace Velm::Kivoro
