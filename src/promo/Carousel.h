#pragma once

#include "core/Input/InputPoint.h"

#include "runtime/display/Clip.h"

namespace Velm::Promo
{

/// A ring of banners that follows the finger, coasts, settles with one banner in the centre, and moves on by
/// itself. Its origin is the top of the band at the screen's horizontal centre. A single banner stands still.
///
/// The subclass knows what the banners show. It builds the ring with `ForgetBanners`, `AddBanner` and
/// `Start`, and calls `Move` every frame.
class Carousel : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_ENABLED,
        STAT_SCROLLING,
        STAT_INERTION,
        STAT_SNAPPING,
        STAT_CLICKED // for one update
    };
    static constexpr double BANNER_WIDTH = 640;
    static constexpr double BANNER_HEIGHT = 360;
    static constexpr double BANNER_SPACING = 10;
    static constexpr double SCROLL_TIMEOUT = 5; // seconds between two automatic moves
    static constexpr double SNAP_SPEED = 700;   // units a second, at most

    explicit Carousel(const Runtime::Symbol& art);

    void Clear() { RemoveAll(); } // takes the banners off the screen
    /// Follows a touch within the band. Returns false for a single banner even then, so that the page scrolls
    /// with the same touch.
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);

    int state = STAT_DISABLED;
    double banners_height = 0; // `BANNER_HEIGHT` once it has started with banners

protected:
    /// Returns how many of a category's banners are shown, from its first one on. A negative limit is none.
    static size_t CountToShow(size_t banners, int limit);
    void ForgetBanners();
    /// Appends a banner whose origin is its top-left corner. Its width may change later.
    void AddBanner(const Runtime::Ref<Runtime::DisplayObject>& banner);
    /// True when the ring is too short to fill the screen while it turns.
    bool NeedsSecondRun() const;
    /// Centres the first banner and enables the row; disables a row without banners.
    void Start();
    void Move(double dt);

    /// The banner at that index, in the order of `AddBanner`, was tapped. The state is `STAT_CLICKED`.
    virtual void BannerTapped(size_t index) = 0;

private:
    bool Cycles() const { return ring.size() > 1; }
    size_t Next(size_t index) const { return (index + 1) % ring.size(); }
    double Pitch(size_t index) const { return ring[index]->Width() + BANNER_SPACING; }
    double Centre(size_t index) const { return ring[index]->X() + ring[index]->Width() / 2; }
    double GetScrollSpeed(size_t index) const;

    void CalcPositions();
    void UpdateStanding(double dt);
    void UpdateScrolling(double dt);
    void EndScroll();
    void UpdateInertion(double dt);
    void UpdateSnapping(double dt);

    std::vector<Runtime::Ref<Runtime::DisplayObject>> ring;
    Runtime::Ref<InputPoint> touch;
    size_t start_banner = 0;  // the one that covers the screen's left edge
    double start_pos = 0;     // its x
    size_t center_banner = 0; // the one that stands in the centre, or is on its way there
    double scroll_speed = 0;  // units a second, positive to the right
    double scroll_time = 0;   // seconds since it last settled
};

} // namespace Velm::Promo
