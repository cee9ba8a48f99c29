#pragma once

#include "runtime/display/Clip.h"

namespace Velm::Kivoro
{

/// An interface element with one frame for each colour that a branch can choose. `SetColor` updates all
/// instances, except those that have been removed from the stage.
class ColoredUIObject : public Runtime::Clip
{
public:
    explicit ColoredUIObject(const Runtime::Symbol& art = {});

    static void SetColor(int frame);
    static void AddObject(const Runtime::Ref<ColoredUIObject>& object);
    static void RemoveObject(const Runtime::Ref<ColoredUIObject>& object);

    static inline int color = 1;

private:
    void Removed() { RemoveObject(this); }

    static inline std::vector<Runtime::Weak<ColoredUIObject>> objects;
};

} // namespace Velm::Kivoro
