/*
 * Gathers the buttons of a container and passes setup, resizing and frame updates on to each of
 * them, in list order.
 */
#include "framework/SceneButtons/PlayButtonList.h"

#include <algorithm>

using namespace Runtime;

namespace Velm::Kivoro
{

PlayButtonList::PlayButtonList(const Container& container)
{
    for (const Ref<DisplayObject>& child : container.Children())
        if (const auto button = child.As<PlayButton>())
            buttons.push_back(button);
}

void PlayButtonList::Concat(const PlayButtonList& other)
{
    // The loop runs over a copy, since a list joined to itself would otherwise grow while being
    // read, which invalidates the iterators.
    for (const Ref<PlayButton>& button : std::vector(other.buttons))
        buttons.push_back(button);
}

void PlayButtonList::Init(const Xml& buttons_data)
{
    const std::vector<Xml> rows = buttons_data.Children("object");
    for (const Ref<PlayButton>& button : buttons) {
        // Rows without a name are skipped, and if two rows share a name, the first one wins.
        const auto own = std::find_if(rows.begin(), rows.end(), [&](const Xml& row) {
            return row.Child("name") && row.Child("name").Text() == button->name;
        });
        button->Init(own == rows.end() ? Xml() : *own);
    }
}

void PlayButtonList::Resized()
{
    for (const Ref<PlayButton>& button : buttons)
        button->Resized();
}

void PlayButtonList::Update(double dt)
{
    for (const Ref<PlayButton>& button : buttons)
        button->Update(dt);
}

} // namespace Velm::Kivoro
