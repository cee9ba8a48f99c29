#pragma once

#include "framework/SceneButtons/PlayButton.h"

namespace Velm::Kivoro
{

class PlayColorContainer;

/// The two arrows at the ends of the colour list. While one is held, the list scrolls faster and faster.
class ListArrows
{
public:
    /// Takes the arrows of the scene's clip, and hides them.
    explicit ListArrows(const Runtime::Clip& scene);

    /// Shows them beside the list, in its parent.
    void Show(const PlayColorContainer& list);
    /// `touch` is the scene's newest touch, or null once that has ended.
    void Update(double dt, const Runtime::Ref<InputPoint>& touch, PlayColorContainer& list);

    const Runtime::Ref<PlayButton> btn_scroll_up;
    const Runtime::Ref<PlayButton> btn_scroll_down;

private:
    int direction = 0;       // 1 towards the first colour, -1 towards the last, 0 at rest
    Runtime::Point velocity; // a second
};

} // namespace Velm::Kivoro
