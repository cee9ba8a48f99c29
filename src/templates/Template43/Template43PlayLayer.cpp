#include "templates/Template43/Template43PlayLayer.h"

#include "framework/Painting/StillImage.h"

#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr uint32_t RGB = 0xFFFFFF;
constexpr uint32_t LEAST_ALPHA = 250; // of a pixel that takes colour
constexpr int MOST_FRAMES = 1000; // that are made up for at once; a region as large as the screen takes 840
} // namespace

Template43PlayLayer::Template43PlayLayer()
{
    should_draw_into_smart = true;
}

void Template43PlayLayer::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    const StillImage still = StillImage::Of(*this, "Template43PlayLayer.Init: ", 0, 1);
    if (!still.picture)
        return;
    original_layer_data = still.Copy("Template43PlayLayer.Init: ");
    if (!original_layer_data)
        return;
    layer_bitdata = still.picture;
    view = still.ShowOn(*this);
}

int Template43PlayLayer::getColorDifference32(uint32_t a, uint32_t b)
{
    int squares = 0;
    for (int bit = 0; bit < 32; bit += 8) {
        const int difference = int(a >> bit & 255) - int(b >> bit & 255);
        squares += difference * difference;
    }
    return int(std::sqrt(squares)) / 2;
}

/// The product is rounded to a double on purpose: the look of the fill depends on these exact numbers.
int32_t Template43PlayLayer::NextSeed(int32_t seed)
{
    return int32_t(int64_t(1103515245.0 * seed + 12345));
}

void Template43PlayLayer::ReplaceColor(Point point, uint32_t rgb)
{
    if (!view)
        return;
    const Point at = view->FromStage(point);
    const Point seed = {std::ceil(at.x), std::ceil(at.y)};
    if (!layer_bitdata->Bounds().Contains(seed))
        return;
    const int index = int(seed.y) * layer_bitdata->Width() + int(seed.x);
    is_painted |= TakesColor(index) && (layer_bitdata->Data()[index] & RGB) != rgb;
    jobs.push_back({rgb, {index}});
}

/// Returns true unless the pixel is part of a line or translucent.
bool Template43PlayLayer::TakesColor(int index) const
{
    return layer_bitdata->Data()[index] >> 24 >= LEAST_ALPHA &&
           getColorDifference32(original_layer_data->Data()[index] & RGB, 0) > FILL_TOLERANCE;
}

void Template43PlayLayer::Update(double dt)
{
    SpreadFills();
    PlayObj::Update(dt);
}

void Template43PlayLayer::CompleteFills()
{
    for (int frame = 0; frame < MOST_FRAMES && IsFilling(); frame++)
        SpreadFills();
}

void Template43PlayLayer::SpreadFills()
{
    for (auto job = jobs.begin(); job != jobs.end();) {
        const size_t share = (STEPS_A_FRAME + jobs.size() - 1) / jobs.size();
        for (size_t i = 0; i < share && !job->pixels.empty(); i++)
            Step(*job);
        job = job->pixels.empty() ? jobs.erase(job) : job + 1;
    }
}

/// Takes the entry at a random tenth of the queue, and puts the first one in its place.
int Template43PlayLayer::TakePixel(Job& job)
{
    seed_number = NextSeed(seed_number);
    const int digit = (seed_number % 10 + 10) % 10;
    const int index =
        std::exchange(job.pixels[size_t(digit / 10.0 * double(job.pixels.size()))], job.pixels.front());
    job.pixels.pop_front();
    return index;
}

void Template43PlayLayer::Step(Job& job)
{
    Picture& page = *layer_bitdata;
    const int index = TakePixel(job), width = page.Width();
    const uint32_t pixel = page.Data()[index];
    for (const Job& any : jobs) // its own colour is done, and that of another running fill is protected
        if (any.color == (pixel & RGB))
            return;
    if (!TakesColor(index))
        return;

    const int x = index % width, y = index / width;
    page.SetPixel(x, y, (pixel & ~RGB) | job.color);
    if (x > 0)
        job.pixels.push_back(index - 1);
    if (x < width - 1)
        job.pixels.push_back(index + 1);
    if (y > 0)
        job.pixels.push_back(index - width);
    if (y < page.Height() - 1)
        job.pixels.push_back(index + width);
}

} // namespace Velm::Kivoro
