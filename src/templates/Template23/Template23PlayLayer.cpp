/*
 * Erases discs from a copy of a picture and estimates by random samples how much is left.
 * `SetImage` makes the copy and keeps the original for comparison, and `InitToolArea` converts the
 * brush to picture pixels; both have to come before `UpdateLayer`, which stamps along each stroke.
 * `CalcArea` feeds the estimate and also the remembered points from which `GetHintArea` picks its
 * place.
 */
#include "templates/Template23/Template23PlayLayer.h"

#include "core/Debugging/ErrorLog.h"
#include "framework/Object/ObjectLook.h"
#include "framework/Painting/PaintingTool.h"
#include "framework/Painting/StillImage.h"
#include "framework/Painting/Stroke.h"
#include "framework/Scene/SceneNeeds.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Random.h"
#include "runtime/picture/Stamps.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr double LARGEST_BRUSH = 400; // a radius in pixels of the picture
constexpr double STEP = 20;           // between two stamps, on the screen
constexpr double SAMPLE_WEIGHT = 0.02;
constexpr int SAMPLES_WHILE_RUBBED = 4; // more in each frame
constexpr uint32_t ALPHA_BITS = 0xFF000000;
constexpr int MOST_TRIES = 20; // to hit a pixel that could be seen at the start
constexpr double SEEN_ALPHA = 0.1;
constexpr double FADE_STEP = 0.1; // in a frame
constexpr double HINT_SIZE = 100;
} // namespace

Template23PlayLayer::Template23PlayLayer()
{
    // Until samples arrive, the hint points at the middle of the picture.
    points_list.fill({0.5, 0.5});
}

void Template23PlayLayer::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    reward = Reward::Of(*this);
    interactive_effect = settings->Get("erase_visual_effect");
    sound_action = AddSound("erase_sound", SettingData::DEFAULT_SND_ERASE);
}

void Template23PlayLayer::SetImage(const Ref<Resource>& resource)
{
    img_res = resource;
    if (!look.original_res)
        look.original_res = resource;
    const Ref<Picture> pixels = resource ? resource->GetBitmapData() : nullptr;
    // Each early return keeps the former picture, or leaves `bmp` null, by which the scene knows
    // that the layer can't be used.
    if (!pixels || pixels->IsFreed())
        return;
    if (pixels->Find(ALPHA_BITS, 0, false).IsEmpty()) // nobody could rub it away
        return;
    const Ref<Picture> copy = StillImage{pixels, {}}.Copy("Template23PlayLayer.SetImage: ");
    if (!copy)
        return;
    if (!bmp)
        AddAt(bmp = Make<Bitmap>(), 0);
    bmp->SetPicture(copy);
    // These are the resource's own pixels and not a copy, so nothing may be erased from them. They
    // can be freed later, which `CalcArea` allows for.
    untouched = pixels;
    // Puts the middle of the picture at the layer's origin: one of 200 by 100 pixels goes to -100,
    // -50.
    bmp->SetPosition(-pixels->Width() / 2.0, -pixels->Height() / 2.0);
}

void Template23PlayLayer::InitToolArea(double size)
{
    const double scale = std::abs(transf->scale_x);
    // Dividing by the scale keeps the brush the same size on the screen. At a scale of 0.5 a
    // radius of 25 becomes 50 pixels of the picture, and the step of 20 becomes 40.
    const double radius = Numbers::Or(std::trunc(size / scale), 0);
    if (radius < 1 || radius > LARGEST_BRUSH)
        ErrorLog::Report("Template23PlayLayer.InitToolArea wrong brush size: " + Numbers::ToText(radius));
    brush_size = int(std::clamp(radius, 1.0, LARGEST_BRUSH));
    draw_dist = STEP / scale;
    area_left = 1;
    CalcArea();
}

// Rubbing

bool Template23PlayLayer::UpdateLayer(Point position, const Ref<InputPoint>& finger)
{
    for (int i = 0; i < SAMPLES_WHILE_RUBBED; i++)
        CalcArea();

    const Point end = bmp->FromStage(position);
    // A known stroke keeps its last point; a new one starts at the present position, so nothing is
    // erased on the way there.
    const auto [stroke, is_new] = pos_last.try_emplace(finger ? finger->id : TOOL, end);
    Point& last = stroke->second;
    // A finger stamps its last point again in each call, the tool only at the start of a stroke.
    if (is_new || finger)
        DrawPoint(last);

    if (can_draw) {
        const Rect picture = bmp->Bounds();
        // A point outside the picture still counts while it is nearer than a step and a radius:
        // with 40 and 50 that is less than 90 pixels from the edge.
        const double reach = draw_dist + brush_size;
        can_draw = drawing = end.x > -reach && end.x < picture.width + reach && end.y > -reach &&
                             end.y < picture.height + reach;
        LoopWhile(drawing, sound_action);
    }
    // Only whole steps are stamped. A way of 70 at a step of 20 gives three discs, and the
    // remaining 10 wait for the next call.
    if (has_tool_part)
        StepTowards(last, end, draw_dist, std::floor((end - last).Length() / draw_dist), [&](Point at) {
            DrawPoint(at);
            can_draw = true;
        });
    return drawing;
}

void Template23PlayLayer::DrawPoint(Point at)
{
    Stamps::Erase(*bmp->GetPicture(), {std::trunc(at.x), std::trunc(at.y)}, brush_size);
}

void Template23PlayLayer::RemoveTouch(const Ref<InputPoint>& finger)
{
    pos_last.erase(finger ? finger->id : TOOL);
}

void Template23PlayLayer::StopDrawing()
{
    drawing = can_draw = false;
    StopSound();
}

void Template23PlayLayer::StopSound()
{
    LoopWhile(false, sound_action);
}

// What is left

void Template23PlayLayer::CalcArea()
{
    if (!bmp)
        return;
    const Picture& picture = *bmp->GetPicture();
    Point sample;
    int x = 0, y = 0;
    uint32_t whole = 0;
    // Looks for a pixel that is on the screen and wasn't fully transparent at the start. If 20
    // tries find none, the estimate stays as it was. Once the original is freed, a pixel on the
    // screen counts as having been opaque.
    for (int tries = 0; whole == 0 && tries < MOST_TRIES; tries++) {
        sample = {Random::Next(), Random::Next()};
        x = int(picture.Width() * sample.x);
        y = int(picture.Height() * sample.y);
        if (SceneNeeds::IsOnScreen(bmp->ToStage({double(x), double(y)}))) // no finger reaches the rest
            whole = untouched->IsFreed() ? 255 : untouched->Pixel(x, y) >> 24;
    }
    if (whole == 0)
        return;
    const double equalizer = 1.0 / whole; // what was translucent at the start counts as whole
    const double alpha = (picture.Pixel(x, y) >> 24) * equalizer;
    // A moving average, which lags behind the real share: one erased sample takes it from 1 to
    // 0.98, and it needs 174 of them in a row to fall below 0.03.
    area_left = (1 - SAMPLE_WEIGHT) * area_left + SAMPLE_WEIGHT * alpha;
    // Samples that keep at least a tenth of their first opacity overwrite the oldest of the 100
    // points, so old places drop out as rubbing goes on.
    if (alpha >= SEEN_ALPHA) {
        points_list[next_point] = sample;
        next_point = (next_point + 1) % points_list.size();
    }
}

Rect Template23PlayLayer::GetHintArea()
{
    const Point chosen = points_list[size_t(Random::Next() * double(points_list.size()))];
    Point sum;
    int count = 0;
    // The radius shrinks with what is left: 1 for a whole picture, 0.125 at a half. Late hints
    // thus stay near one remembered spot and don't fall between distant remains.
    for (const Point point : points_list)
        if ((point - chosen).Length() < std::pow(area_left, 3)) {
            sum = sum + point;
            count++;
        }
    const Point middle = count ? sum * (1.0 / count) : chosen;
    return {X() + (middle.x - 0.5) * Width(), Y() + (middle.y - 0.5) * Height(), HINT_SIZE, HINT_SIZE};
}

void Template23PlayLayer::Complete()
{
    completed = used = true;
    can_draw = drawing = false;
}

void Template23PlayLayer::Update(double dt)
{
    PlayObj::Update(dt);
    // Fades by a fixed 0.1 in each update, whatever `dt` is, so it takes about ten frames.
    if (completed && alphaModifier > 0) {
        transf->opacity = alphaModifier;
        alphaModifier -= FADE_STEP;
    } else if (completed) {
        SetAlpha(0);
    }
    CalcArea();
}

/// What has been rubbed away still counts as part of it.
int Template23PlayLayer::TestTouch(const Ref<InputPoint>& point)
{
    const int score = PlayObj::TestTouch(point);
    // A score of 0 from the base class stays 0; the bounds only raise a touch that already counts.
    return score && bmp && bmp->Bounds().Contains(bmp->FromStage(*point)) ? TOUCH_FULL : score;
}

} // namespace Velm::Kivoro
