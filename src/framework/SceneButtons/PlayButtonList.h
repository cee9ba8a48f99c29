#pragma once

#include "framework/SceneButtons/PlayButton.h"

namespace Velm::Kivoro
{

/// The buttons in the clip of a scene or of the game window.
class PlayButtonList : public Runtime::Object
{
public:
    /// Collects the direct children of `container` that are `PlayButton`s.
    explicit PlayButtonList(const Runtime::Container& container);

    void Concat(const PlayButtonList& other);
    /// Initialises each button from the `object` element with the same name, or with defaults if there is
    /// none.
    void Init(const Runtime::Xml& buttons_data = {});
    void Resized();
    void Update(double dt);

    std::vector<Runtime::Ref<PlayButton>> buttons;
};

} // namespace Velm::Kivoro
