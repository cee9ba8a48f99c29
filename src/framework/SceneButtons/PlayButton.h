#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// A button of a scene or of the game window. It shows the art of its clip, unless its element names an
/// image.
///
///     if (btn_next->Clicked())
///         Disappear();
class PlayButton : public PlayObj
{
public:
    explicit PlayButton(const Runtime::Symbol& art = {});

    void Init(const Runtime::Xml& xml = {}) override;
    void Update(double dt) override;
    /// An image that is still loading is shown when it has loaded. Null restores the button's own art.
    void SetImage(const Runtime::Ref<Resource>& resource) override;
    void ResetToDefault() { SetImage(nullptr); }
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;
    bool ObjHitTest(const InputPoint& touch, bool shape) override;

    /// Returns true once for each click, and resets the state.
    bool Clicked();

    bool is_retired = false; // its scene has ended, so it no longer reacts

protected:
    /// Called every frame. Plays the press animation and sound when the finger is lifted, once for each
    /// touch.
    virtual void TouchStateUp();

private:
    std::vector<Runtime::Ref<Runtime::DisplayObject>> default_objects; // its own art
    bool loading_resource = false;
    Runtime::Ref<InputPoint> pressed; // the last touch whose release was handled
};

} // namespace Velm::Kivoro
