#pragma once

#include "framework/Strokes/CuttableObj.h"

namespace Velm::Kivoro
{

/// A picture that can be cut: one that the scene starts with, or a piece of one.
class Template42PlayLayer : public CuttableObj
{
public:
    Template42PlayLayer();

    void Init(const Runtime::Xml& xml) override;
    /// Makes it a piece of `source`, in place of `Init`. `image` stands where the piece belongs.
    void InitAfterSlice(const Template42PlayLayer& source, const Runtime::Ref<Runtime::Bitmap>& image);
    /// Lets it drift a little away from a point on the stage.
    void AnimateLayer(Runtime::Point from);
    void Update(double dt) override;
    void StopSound() override;

    size_t genesis = 0;                   // the number of the starting picture that it comes from
    Runtime::Ref<PlaySound> sound_action; // played when it is cut; may be null
    Runtime::Ref<SettingData> slice_effect;

private:
    void PrepareForCutting();
    void Drift(double dt);

    Runtime::Xml settings_xml; // passed on to its pieces
    double move_angle = 0;     // radians
    double move_speed = 0;     // units per 1/60 second; it falls by 1 each second
};

} // namespace Velm::Kivoro
