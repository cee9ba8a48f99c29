#pragma once

#include "templates/Template40/Template40PlayLayer.h"

namespace Velm::Kivoro
{

/// The oldest copies of a scene that paints on top, merged into one picture that lies under the others. Each
/// copy that it takes in makes room for a new one.
class Template40MergedCopies : public PlayObj
{
public:
    /// `bounds` is the box around all copies, in the scene.
    explicit Template40MergedCopies(const Runtime::Rect& bounds);

    /// Draws what the copy shows over what is here.
    void TakeIn(const Template40PlayLayer& copy);

private:
    const Runtime::Rect bounds;
    const Runtime::Ref<Runtime::Picture> canvas;
};

} // namespace Velm::Kivoro
