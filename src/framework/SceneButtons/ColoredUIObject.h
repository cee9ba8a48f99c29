#pragma once

#include "runtime/display/Clip.h"

namespace Velm::Kivoro
{

/// A piece of the interface that has a frame for each colour that a branch may choose. All follow the colour
/// until they leave the stage.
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
