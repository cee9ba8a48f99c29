#pragma once

#include "framework/ObjectKinds/PlayTool.h"

namespace Velm::Kivoro
{

class Hint;

/// A tool that works at one point of its picture: a sponge, a brush, a towel. It may have to pick up a part
/// first, such as a piece of soap, which then stays at that point.
class PaintingTool : public PlayTool
{
public:
    /// The two numbers are those under which its lock is saved.
    PaintingTool(int scene_id, int tool_id);

    void Init(const Runtime::Xml& xml = {}) override;
    void Update(double dt) override;

    /// Picks the part up and returns true if the tool reaches it and holds none yet. `point` is its working
    /// point.
    bool GrabToolPart(const Runtime::Ref<PlayObj>& part, Runtime::Point point);
    /// Plays the animation that a tool with a skeleton has for its work.
    void PlayToolBrushAnimation();

    /// Adds the hint steps that take the tool to a layer, by way of its part if `fetches_part` is true.
    static void HintWayToLayer(Hint& hint, bool fetches_part);

    double area_scale = 0;            // the size of its brush; each scene has its own unit
    Runtime::Ref<PlayObj> picked_obj; // the part that it holds, or null
    Runtime::Ref<PlaySound> snap_snd;
};

/// Starts a sound in a loop unless it is playing, or stops it. The sound may be null.
void LoopWhile(bool is_wanted, const Runtime::Ref<PlaySound>& sound);

/// A sound that loops for as long as its owner keeps asking for it, and half a second more.
class LingeringSound
{
public:
    static constexpr double TIMEOUT = 0.5; // seconds

    void Ask() { time_left = TIMEOUT; }
    /// Makes the next `Update` stop it.
    void Cancel() { time_left = 0; }
    bool IsAskedFor() const { return time_left > 0; }
    void Update(double dt);

    Runtime::Ref<PlaySound> sound; // may be null

private:
    double time_left = 0;
};

} // namespace Velm::Kivoro
