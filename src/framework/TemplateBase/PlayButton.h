#pragma once

#include "framework/TemplateBase/PlayObj.h"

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
    virtual void TouchStateUp(); // once for each touch, when it is released

private:
    std::vector<Runtime::Ref<Runtime::DisplayObject>> default_objects; // its own art
    bool loading_resource = false;
    bool released = false; // the touch that it holds
};

} // namespace Velm::Kivoro
