#pragma once

#include "runtime/display/Box.h"
#include "runtime/skeleton/Armature.h"
#include "runtime/skeleton/Skeleton.h"

#include <algorithm>

namespace Runtime
{

/// Skeleton documents in tests are written with ' for ".
inline std::string Quoted(std::string text)
{
    std::replace(text.begin(), text.end(), '\'', '"');
    return text;
}

/// Builds an armature from the fields of its document, at 10 frames a second.
inline Ref<Armature> BuildFigure(const std::string& fields, const std::string& regions = "",
                                 const Ref<Picture>& sheet = nullptr)
{
    return Make<Skeleton>(Quoted("{'frameRate':10,'armature':[{'name':'figure'," + fields + "}]}"),
                          Quoted("{'SubTexture':[" + regions + "]}"), sheet)
        ->Build();
}

/// Puts a marker into a slot, so that a test can read the slot's position.
inline Ref<DisplayObject> Mark(const Ref<Armature>& armature, const std::string& slot)
{
    const auto mark = Make<Box>(1, 1);
    armature->FindSlot(slot)->SetDisplay(mark);
    return mark;
}

} // namespace Runtime
