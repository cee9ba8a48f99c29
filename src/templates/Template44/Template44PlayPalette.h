#pragma once

#include "framework/Object/PlayObj.h"
#include "framework/Painting/StillImage.h"

namespace Velm::Kivoro
{

/// A picture from which the brush takes the colour under the finger, or a magic colour.
class Template44PlayPalette : public PlayObj
{
public:
    void Init(const Runtime::Xml& xml = {}) override;
    /// Makes it the `activePalette`.
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    /// Returns the colour under a point of the screen, and keeps it as `pickedColor`.
    uint32_t GetPixel(Runtime::Point point) { return pickedColor = pixels.ColorAt(*this, point); }

    static inline Runtime::Weak<Template44PlayPalette> activePalette; // each new scene clears it
    bool isMagic = false;
    uint32_t pickedColor = 0;

private:
    StillImage pixels;
};

} // namespace Velm::Kivoro
