#pragma once

#include "templates/Template40/Template40PlayLayer.h"

#include "runtime/picture/Area.h"

namespace Velm::Kivoro
{

class Template40PlayTool;

/// One canvas in place of all layers of a scene, for free painting. Where a tool passes, the canvas shows
/// that tool's layers and nothing else, so a tool without layers is an eraser.
class Template40MainLayer : public PlayObj
{
public:
    using Layers = std::vector<Runtime::Ref<Template40PlayLayer>>;
    static constexpr double SCALE = 0.8; // pixels of the canvas to a unit of the screen

    /// Returns false if the layers lie so far apart, or are so small, that there can be no such canvas, or if
    /// there is no memory for it.
    static bool CanHold(const Layers& layers);
    /// Returns the box around the layers as they rest in the scene.
    static Runtime::Rect BoundsOf(const Layers& layers);
    Template40MainLayer(const Layers& layers, bool optimise);

    /// Sets where the tool's next stroke begins.
    void SetLastBrushPos(const Template40PlayTool& tool, Runtime::Point point);
    /// Stamps from the last position to where the tool works. Returns true if a stamp touched the canvas.
    bool Draw(const Template40PlayTool& tool);

    const Runtime::Rect bounds; // around all layers, in the scene
    const Runtime::Ref<Runtime::Picture> canvas;

private:
    Runtime::Matrix SceneToCanvas() const;
    void DrawLayersOf(const Template40PlayTool& tool, Runtime::Picture& target,
                      const Runtime::Matrix& from_scene, const Runtime::Rect& clip);
    void DrawUnoptimisedPoint(const Runtime::Area& square, const Template40PlayTool& tool);

    const Layers layers;
    const bool optimise;                                      // square stamps in place of discs
    std::map<const Template40PlayTool*, Runtime::Point> last; // by the tool that paints
    Runtime::Ref<Runtime::Picture> scratch;                   // the tool's layers under one stamp
};

} // namespace Velm::Kivoro
