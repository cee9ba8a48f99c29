#pragma once

#include "framework/Scene/TemplatePlay.h"
#include "framework/Strokes/SwipeTrail.h"
#include "templates/Template42/Template42PlayLayer.h"
#include "templates/Template42/Template42PlayTool.h"

namespace Velm::Kivoro
{

/// Cut pictures into pieces, with a finger or a knife. The scene is won when each picture that it started
/// with has become as many pieces as the setting "slices" asks for, or can't be cut. It then pays at once,
/// and ends when the finger is lifted. It can't be lost.
class Template42Play : public TemplatePlay
{
public:
    using Layer = Template42PlayLayer;

    explicit Template42Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    void RefreshHintActions(const Runtime::Ref<Hint>& hint) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    void Stop() override;

    /// Replaces `layers[index]` by its two pieces, which join the end of the list. It is cut along the line
    /// from its recorded entry to its exit, unless the middle of that line misses it.
    void SliceImage(size_t index);

    std::vector<Runtime::Ref<Layer>> layers; // all that can still be cut
    Runtime::Ref<Template42PlayTool> tool;   // null if the finger cuts
    bool awarded = false;

private:
    void FollowStroke(Runtime::Point from, Runtime::Point movement);
    void PlaySliceEffect(const Layer& layer);
    void AddPiece(const Layer& source, const Runtime::Ref<Runtime::Bitmap>& image, Runtime::Point middle,
                  int depth);
    /// Returns true for a picture, or a piece of one, that the child can see and cut.
    bool CanBeCut(const Layer& layer) const;
    void TryAwarding();
    void EndStroke();

    std::vector<Runtime::Ref<Layer>> starting_layers; // the index is the `genesis`
    std::vector<Runtime::Ref<Layer>> removed_layers;  // cut, and still sounding
    PlayingFinger touch_point;                        // the one that cuts, or that holds the knife
    const Runtime::Ref<SwipeTrail> slice_trail;
    Runtime::Ref<PlaySound> correct_sound;
};

} // namespace Velm::Kivoro
