#pragma once

#include "core/Input/InputPoint.h"
#include "telemetry/SceneTesting/TouchRecord.h"

namespace Velm::Kivoro::SceneTesting
{

/// Replays one recorded touch: a movement as a trail that runs from blue to red, a tap as a green dot. Both
/// fade for a second afterwards. Hundreds are on the screen at once, so they are painted as triangles and
/// need no raster.
class TestPoint : public Runtime::DisplayObject
{
public:
    enum
    {
        STAT_WAITING,
        STAT_ACTIVE,
        STAT_FADE_OUT,
        STAT_COMPLETED
    };
    static constexpr uint32_t COLOR_BLUE = 0x0000FF;
    static constexpr uint32_t COLOR_GREEN = 0x4CCC4C;
    static constexpr uint32_t COLOR_RED = 0xFF0033;
    static constexpr uint32_t COLOR_WHITE = 0xFFFFFF;
    static constexpr double LARGEST_SIZE = 10;

    /// `time` is the replay's, in seconds since the scene began.
    void Update(double time, double dt);

    static inline double point_size = LARGEST_SIZE; // the thickness of trails and the radius of dots

    const TouchRecord record;
    int state;
    bool activated = false;   // it has just started, and waits for its view to show it
    bool deactivated = false; // it has faded, and waits for its view to drop it

protected:
    TestPoint(TouchRecord record, bool may_draw_dot);

    // What a subclass does when the recorded finger comes down, moves and is lifted
    virtual void Press(Runtime::Point at) = 0;
    virtual void Move(Runtime::Point to, double time) = 0;
    virtual void Lift() {}

    /// Places the dot, or puts the pen at the start of the trail.
    void Begin(Runtime::Point at);
    void DrawTo(Runtime::Point to, double time);
    void SkipTo(Runtime::Point to) { pen = to; }

    Runtime::Rect ContentBounds() const override { return covered; }
    void PaintContent(Runtime::Painter& painter, const Runtime::Matrix& matrix,
                      const Runtime::ColorTransform& colour) override;

private:
    struct Piece
    {
        Runtime::Point from, to;
        double radius;
        uint32_t rgb;
        bool is_corner; // the trail begins or turns at `from`
    };

    void Advance(double time);
    Runtime::Point PositionAt(double time) const;
    void AddPiece(const Piece& piece);

    size_t segment = 0; // the index of the sample at which the current segment starts
    double fade = 1;
    Runtime::Point pen;
    std::vector<Piece> pieces; // a piece without a length is a disc
    Runtime::Rect covered;
};

/// A touch of the live preview, which only draws.
class LivePreviewPoint : public TestPoint
{
public:
    explicit LivePreviewPoint(TouchRecord record);

private:
    void Press(Runtime::Point at) override;
    void Move(Runtime::Point to, double time) override;
};

/// A touch of the player replay. The scene gets it as a finger, and it draws unless the panel is hidden.
class PlayerPreviewPoint : public TestPoint
{
public:
    explicit PlayerPreviewPoint(TouchRecord record);

    /// Releases the injected touch, if it is down.
    void Lift() override;

    Runtime::Ref<InputPoint> input_point; // null unless the finger is down
    double bg_x = 0;                      // how far the scene has scrolled; taps follow it

protected:
    ~PlayerPreviewPoint() override;

private:
    void Press(Runtime::Point at) override;
    void Move(Runtime::Point to, double time) override;
};

} // namespace Velm::Kivoro::SceneTesting
