#pragma once

#include "framework/Painting/PaintingTool.h"
#include "framework/Scene/Reward.h"

#include "runtime/display/Bitmap.h"

#include <map>

namespace Velm::Kivoro
{

/// A picture that is invisible until it is painted in, or, with "show_on_start", visible until it is erased.
/// It estimates how much of it shows, and fills in the rest by itself once it is complete.
class Template40PlayLayer : public PlayObj
{
public:
    enum // `local_state`; it starts as `STAT_ENABLED`, the only one in which it can be erased
    {
        STAT_FILLING = 1,
        STAT_COMPLETED = 2
    };
    static constexpr double DRAW_DIST = 17; // between two stamps, on the screen

    struct Brush
    {
        double size;       // its diameter
        double smoothness; // its soft edge, in percent
        bool optimise;     // square stamps in place of discs
    };

    Template40PlayLayer();

    void Init(const Runtime::Xml& xml = {}) override;
    /// Returns the box of its picture in the scene, without animations; empty if it has no picture.
    Runtime::Rect RestingBounds() const;
    /// Draws its picture as it rests in the scene. `from_scene` leads on into the target.
    void DrawInto(Runtime::Picture& target, const Runtime::Matrix& from_scene,
                  const Runtime::Rect* clip = nullptr);
    /// Replaces its picture by one that can be painted, with its scale and rotation built in. If there is no
    /// memory for that, it logs a line and returns false, and the layer shows nothing.
    bool InitBitmaps();

    // These two continue a finger's stroke to a point of the screen. They return true if they made a stamp.
    // `finger` is the id of the touch that paints, by itself or with a tool.
    bool DrawLine(int finger, Runtime::Point to, const Brush& brush);
    bool EraseLine(int finger, Runtime::Point to, const Brush& brush);
    void EndDraw(); // ends the strokes of all fingers
    /// Returns true if it shows anything else than at the start.
    bool IsPainted() const;
    /// Makes one step of the fill that follows completion; the layer makes the further ones by itself.
    void FillAll();

    void Update(double dt) override;
    void UpdateEffects(double dt) override;
    int TestTouch(const Runtime::Ref<InputPoint>& touch) override;
    void PlayDrawVisualEffect() { PlayEffect(draw_effect); }
    /// Returns true if it pays for the time spent painting it, and not for its completion.
    bool IsContinuouslyRewarded() const { return interaction_duration_until_reward >= 0; }

    int local_state = STAT_ENABLED;
    double tool_relation_id = 0; // not-a-number matches no tool
    bool show_on_start = false;
    bool auto_complete = false; // `area_left` is estimated
    double area_left = 0;       // the share of its picture that shows
    bool erased = false;        // it is complete: painted in, or erased if it was shown from the start
    bool awarded = false;       // the scene has counted that
    bool interaction_should_be_rewarded = false; // asks the scene for a payment
    Reward reward = {};
    Runtime::Ref<Runtime::Picture> drawn_data; // what it shows
    std::map<int, Runtime::Point> last_pos;    // each finger's last stamp, on the screen
    LingeringSound sound_draw;

private:
    using Stamp = bool (Template40PlayLayer::*)(Runtime::Point, const Brush&);

    Runtime::Matrix ImageToScene() const;
    /// Returns the number of stamps that were made.
    int Stroke(int finger, Runtime::Point to, Brush brush, Stamp stamp);
    Runtime::Point StampCorner(Runtime::Point at, double size) const;
    bool DrawPoint(Runtime::Point at, const Brush& brush);
    bool ErasePoint(Runtime::Point at, const Brush& brush);
    void CalcArea();
    void UpdateContinuousReward(double dt);

    Runtime::Ref<Runtime::Picture> base_data; // the whole picture
    Runtime::Ref<Runtime::Bitmap> view;
    Runtime::Ref<SettingData> draw_effect;
    LingeringSound sound_erase;
    int mergeMultiplier = 0; // the weight of the whole picture's alpha in the next step of the fill, of 256
    int skipFill = 0;        // frames until that step
    double interaction_duration_until_reward = -1; // seconds
    double interaction_reward_timer = 0;
    bool was_painted = false; // since its last update, other than by the first stamp of a stroke
};

} // namespace Velm::Kivoro
