#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// A button of a scene or of the game window. It looks as its clip is drawn, until its element names an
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
    void SetImage(const Runtime::Ref<Resource>& resource) override; // shown once it is loaded
    void ResetToDefault() { SetImage(nullptr); }
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;
    bool ObjHitTest(const InputPoint& touch, bool shape) override;

    bool Clicked(); // true once for each click

protected:
    /// Asked every frame. A button shows and sounds its press when the finger leaves, once for each touch.
    virtual void TouchStateUp();

private:
    std::vector<Runtime::Ref<Runtime::DisplayObject>> default_objects; // its own art
    bool loading_resource = false;
    Runtime::Ref<InputPoint> pressed; // the last touch whose release has been answered
};

} // namespace Velm::Kivoro
