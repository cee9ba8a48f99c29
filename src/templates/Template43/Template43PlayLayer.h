#pragma once

#include "framework/Object/PlayObj.h"

#include "runtime/display/Bitmap.h"

#include <deque>

namespace Velm::Kivoro
{

/// A colouring page whose regions are flooded with colour. A region ends at the dark lines that the picture
/// had at the start, and at its translucent edge. The colour spreads over several frames, with a grainy
/// front.
class Template43PlayLayer : public PlayObj
{
public:
    static constexpr int STEPS_A_FRAME = 5000; // for all fills together; a pixel takes about four
    static constexpr int FILL_TOLERANCE = 60;  // a colour that differs from black by no more is a line

    Template43PlayLayer();

    void Init(const Runtime::Xml& xml = {}) override;
    /// Starts to fill the region under a point of the screen.
    void ReplaceColor(Runtime::Point point, uint32_t rgb);
    void Update(double dt) override;
    bool IsFilling() const { return !jobs.empty(); }
    void CompleteFills(); // at once, for a picture of the page

    /// Returns the distance between two colours with alpha, from 0 to 255.
    static int getColorDifference32(uint32_t a, uint32_t b);
    /// Returns the state of the fill's own random generator that follows `seed`.
    static int32_t NextSeed(int32_t seed);

    Runtime::Ref<Runtime::Picture> layer_bitdata; // what is shown; null without a usable picture
    bool is_painted = false;                      // a region was given another colour

private:
    struct Job
    {
        uint32_t color;
        std::deque<int> pixels; // still to look at, as row x width + column
    };

    void SpreadFills(); // by one frame's steps
    bool TakesColor(int index) const;
    int TakePixel(Job& job);
    void Step(Job& job);

    Runtime::Ref<Runtime::Bitmap> view;
    Runtime::Ref<Runtime::Picture> original_layer_data;
    std::vector<Job> jobs; // oldest first
    int32_t seed_number = 123456789;
};

} // namespace Velm::Kivoro
