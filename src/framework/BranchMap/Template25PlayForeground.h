#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// A layer of a scrolling scene that moves faster or slower than the scene.
class Template25PlayForeground : public PlayObj
{
public:
    explicit Template25PlayForeground(double bg_width); // of the scene's background, 0 without one

    void Init(const Runtime::Xml& xml = {}) override;
    /// To the left or the right end of the map, not of the screen.
    void SetAlignment(int alignment) override;

    double scrollRate = 1.5; // 1 moves with the map, 0 stands on the screen
    double startPos_x = 0;   // while the map is in its middle

private:
    void ReadScrollRate();

    double bg_width;
};

} // namespace Velm::Kivoro
