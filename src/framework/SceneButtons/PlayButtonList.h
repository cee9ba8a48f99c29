#pragma once

#include "framework/SceneButtons/PlayButton.h"

namespace Velm::Kivoro
{

/// The buttons that stand in the art of a scene or of the game window.
class PlayButtonList : public Runtime::Object
{
public:
    explicit PlayButtonList(const Runtime::Container& container); // its children

    void Concat(const PlayButtonList& other);
    /// Each from the `object` element of its name, or without one.
    void Init(const Runtime::Xml& buttons_data = {});
    void Resized();
    void Update(double dt);

    std::vector<Runtime::Ref<PlayButton>> buttons;
};

} // namespace Velm::Kivoro
