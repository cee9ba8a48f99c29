/*
 * Keeps one shared list of weak links to the elements, so that a single `SetColor` reaches them
 * all. The colour is stored as well, and an element created later starts with it.
 */
#include "framework/SceneButtons/ColoredUIObject.h"

#include <algorithm>

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{
const ClipClass<ColoredUIObject> REGISTERED("Velm.Kivoro.ColoredUIObject");
}

ColoredUIObject::ColoredUIObject(const Symbol& art)
    : Clip(art)
{
    GoToAndStop(color);
    AddObject(this);
    on_removed.Add(this, &ColoredUIObject::Removed);
}

void ColoredUIObject::SetColor(int frame)
{
    color = frame;
    // The loop runs over a copy, so `objects` may change meanwhile.
    for (const Weak<ColoredUIObject>& link : std::vector(objects))
        if (const auto object = link.Lock())
            object->GoToAndStop(color);
}

void ColoredUIObject::AddObject(const Ref<ColoredUIObject>& object)
{
    // Prevents a second entry and also drops links to elements that are gone.
    RemoveObject(object);
    objects.push_back(object);
}

void ColoredUIObject::RemoveObject(const Ref<ColoredUIObject>& object)
{
    const auto is_gone = [&](const Weak<ColoredUIObject>& link) { return !link || link == object.Get(); };
    std::erase_if(objects, is_gone);
}

} // namespace Velm::Kivoro
