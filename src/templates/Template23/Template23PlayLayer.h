#pragma once

#include "framework/Object/PlayObj.h"
#include "framework/Scene/Reward.h"

#include "runtime/display/Bitmap.h"

#include <array>
#include <map>

namespace Velm::Kivoro
{

/// A picture that is rubbed away with a chain of discs. It estimates how much of it is left by reading a few
/// random pixels in every frame.
class Template23PlayLayer : public PlayObj
{
public:
    Template23PlayLayer();

    void Init(const Runtime::Xml& xml = {}) override;
    /// Shows a copy of the resource's pixels in `bmp`. `image_obj` stays null.
    void SetImage(const Runtime::Ref<Resource>& resource) override;
    /// Sets the radius of the brush, in units of the screen.
    void InitToolArea(double size);

    /// Erases along the way to a point of the screen, and returns `drawing`. Each finger has a stroke of its
    /// own; `finger` is null for the tool.
    bool UpdateLayer(Runtime::Point position, const Runtime::Ref<InputPoint>& finger = nullptr);
    /// Ends the stroke of a finger, or of the tool if `finger` is null.
    void RemoveTouch(const Runtime::Ref<InputPoint>& finger);
    void StopDrawing();
    void StopSound();

    /// Returns the share of the picture that is left, as estimated.
    double ShareLeft() const { return area_left; }
    /// Marks the layer as done and fades it out.
    void Complete();

    void Update(double dt) override;
    int TestTouch(const Runtime::Ref<InputPoint>& touch) override;
    /// Returns an area in which some of the picture is left.
    Runtime::Rect GetHintArea() override;

    Runtime::Ref<Runtime::Bitmap> bmp; // null if the layer has no usable picture
    Reward reward = {};
    int brush_size = 1;         // the radius, in pixels of the picture
    bool has_tool_part = false; // until it is true, a stroke erases only its first disc
    bool can_draw = false;      // the stroke has made a whole step
    bool drawing = false;       // and is over the picture
    bool completed = false;

private:
    static constexpr int TOOL = -1; // in place of a finger's id

    void DrawPoint(Runtime::Point at);
    void CalcArea();

    double draw_dist = 1;                   // between two stamps, in pixels of the picture
    std::map<int, Runtime::Point> pos_last; // the last stamp of each stroke, by the finger's id
    double area_left = 1;                   // the estimated share of what was visible at the start
    Runtime::Ref<Runtime::Picture> untouched;
    std::array<Runtime::Point, 100>
        points_list; // the last samples that were opaque, from 0 to 1 on each axis
    size_t next_point = 0;
    double alphaModifier = 1;
    Runtime::Ref<PlaySound> sound_action;
};

} // namespace Velm::Kivoro
