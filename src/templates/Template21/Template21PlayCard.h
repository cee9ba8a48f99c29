#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// A right or a wrong object of `Template21Play`. It can be clicked only once.
class Template21PlayCard : public PlayObj
{
public:
    void Init(const Runtime::Xml& xml = {}) override;
    int TestTouch(const Runtime::Ref<InputPoint>& touch) override;
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    bool IsDone() const override { return removed && correct; }

    /// Takes the card out of play and plays its sound. It stays visible only to play a click animation.
    void Remove();

    bool correct = false;
    bool removed = false; // the scene has judged it
    bool click_disabled = false;

private:
    Runtime::Ref<PlaySound> sound; // the right or the wrong sound
};

} // namespace Velm::Kivoro
