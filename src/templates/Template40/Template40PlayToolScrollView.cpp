/*
 * Scrolls a row or column of tools through a band between two buttons, by swiping, by holding a
 * button, or by gliding on after release. `Init` fixes the band and the scroll limits and has to
 * run before touches and updates. `CheckTouch` then chooses a state, `UpdateScrollView` advances
 * it in every frame, and `MoveTools` applies each step within the limits. A tool in use loses its
 * mask so that it can be seen outside the band, and gets it back when it has returned.
 */
#include "templates/Template40/Template40PlayToolScrollView.h"

#include "core/Storage/Data.h"

#include "runtime/picture/Drawing.h"
#include "runtime/sound/Sound.h"

#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr double BUTTON_MARGIN = 50; // from the screen's edge
constexpr double BUTTON_GAP = 25;    // from a button to the band
constexpr double DETECT_DISTANCE = 10;
constexpr double FIRST_BUTTON_STEP = 3; // in a frame
constexpr double GLIDE_DECAY = 0.8;     // in a frame
constexpr double LEAST_GLIDE_STEP = 0.2;
constexpr double LEAST_GLIDE_SPEED = 10, LEAST_GLIDE_SECONDS = 0.1;

void Place(PlayButton& button, double rotation, Point at)
{
    button.transf->SetRotation(rotation);
    button.transf->SetPos(at.x, at.y);
}

} // namespace

// For any other mode `axis` is null, and `Init` and the scrolling, which go through it, must not
// be used.
Template40PlayToolScrollView::Template40PlayToolScrollView(const std::string& mode, const Tools& tools)
    : touch_area(Make<Shape>())
    , axis(mode == SETTING_TOOL_SCROLL_VERTICAL     ? &Point::y
           : mode == SETTING_TOOL_SCROLL_HORIZONTAL ? &Point::x
                                                    : nullptr)
    , m_tools(tools)
{
}

// Building

void Template40PlayToolScrollView::Init(const Ref<PlayButton>& begin, const Ref<PlayButton>& end)
{
    current_state = STAT_STATIC;
    m_btn_scroll_begin = begin;
    m_btn_scroll_end = end;
    const Rect box = MeasureTools(), band = PlaceButtons(box);
    // `scroll_min` is the upper limit. With tools from 100 to 900 and a band from 150 to 650, it
    // is 50, which shows the first tool, and `scroll_max` is -250, which shows the last.
    scroll_min = Point{band.Left() - box.Left(), band.Top() - box.Top()}.*axis;
    scroll_max = Point{band.Right() - box.Right(), band.Bottom() - box.Bottom()}.*axis;

    Drawing& drawing = touch_area->GetDrawing();
    drawing.BeginFill(0);
    drawing.Rectangle(band.x, band.y, band.width, band.height);
    drawing.EndFill();
    // The shape serves as a mask and a touch area, and is not meant to be seen.
    touch_area->SetAlpha(0);
    Add(touch_area);
    for (const auto& tool : m_tools) {
        // `MoveTools` adds the whole scroll offset to these resting places, so they must stay as
        // they are.
        initial_tools_positions.push_back({tool->transf->pos_x, tool->transf->pos_y});
        tool->band = touch_area;
        tool->SetMask(touch_area);
    }
    begin->GoToAndPlay("appear");
    end->GoToAndPlay("appear");
}

/// A tool that sticks out on both sides widens the box only to the left or to the top.
Rect Template40PlayToolScrollView::MeasureTools() const
{
    Point low, high;
    for (const auto& tool : m_tools) {
        const TouchTransform& rest = *tool->transf; // an appear animation may have shrunk it to nothing
        const Rect shown =
            Matrix().Scale(rest.scale_x, rest.scale_y).Rotate(ToRadians(rest.rotation)).Apply(tool->Bounds());
        const Point centre = {rest.pos_x, rest.pos_y}, half = {shown.width / 2, shown.height / 2};
        const Point from = centre - half, to = centre + half;
        if (tool == m_tools.front()) {
            low = from;
            high = to;
        }
        for (const auto of : {&Point::x, &Point::y}) {
            if (from.*of < low.*of)
                low.*of = from.*of;
            else if (to.*of > high.*of)
                high.*of = to.*of;
        }
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

/// Returns the band between the buttons.
Rect Template40PlayToolScrollView::PlaceButtons(const Rect& box)
{
    PlayButton &begin = *m_btn_scroll_begin, &end = *m_btn_scroll_end;
    const double begin_half = begin.Width() / 2, end_half = end.Width() / 2;
    // A button's height lies along the bar in both directions, since it is turned by a quarter for
    // a horizontal one.
    const double inset = begin.Height() + BUTTON_GAP;
    const Point middle = box.Centre();
    // The screen reaches beyond the scene by the border: with a border of 20, a margin of 50 puts
    // the button at 30.
    const Point first = {BUTTON_MARGIN - Data::border_x, BUTTON_MARGIN - Data::border_y};
    const Point last = Point{double(Data::default_width), double(Data::default_height)} - first;
    // Buttons turn about their origin, so the offsets differ in sign. At a width of 80, the upper
    // one starts 40 left of the middle, and the lower one, upside down, reaches back from 40 right
    // of it.
    if (axis == &Point::y) {
        Place(begin, 0, {middle.x - begin_half, first.y});
        Place(end, -180, {middle.x + end_half, last.y});
        return {box.x, first.y + inset, box.width, last.y - first.y - 2 * inset};
    }
    Place(begin, -90, {first.x, middle.y + begin_half});
    Place(end, 90, {last.x, middle.y - end_half});
    return {first.x + inset, box.y, last.x - first.x - 2 * inset, box.height};
}

// Touches

bool Template40PlayToolScrollView::CheckTouch(const Ref<InputPoint>& point)
{
    // Any new touch stops a glide, even one that misses the bar.
    current_state = STAT_STATIC;
    if (touch_area->HitsBox(point->Position())) {
        touch = point;
        current_state = STAT_DETECTING;
        return true;
    }
    // A positive step moves the tools towards the end and brings the first ones into view. A touch
    // on a button scrolls, but still returns false.
    for (const auto& [button, step] :
         {std::pair(m_btn_scroll_begin, FIRST_BUTTON_STEP), std::pair(m_btn_scroll_end, -FIRST_BUTTON_STEP)})
        if (button->TestTouch(point) != PlayObj::TOUCH_NO) {
            touch = point;
            StartButtonScroll(*button, step);
            break;
        }
    return false;
}

void Template40PlayToolScrollView::StartButtonScroll(PlayButton& button, double first_step)
{
    button.SetTouch(touch);
    button.GoToAndPlay("up");
    if (const Ref<Sound> click = Sound::Named("SoundClick"))
        click->Play();
    current_state = STATE_SCROLL_BTN;
    vel = first_step;
    pixels_swiped = 0;
}

void Template40PlayToolScrollView::SetActiveTool(const Ref<Template40PlayTool>& tool)
{
    if (m_active_tool)
        AddTool(*m_active_tool);
    m_active_tool = tool;
    if (tool)
        tool->SetMask(nullptr);
}

void Template40PlayToolScrollView::AddTool(Template40PlayTool& tool)
{
    if (!tool.touch) // another finger may still hold it, outside the bar
        tool.SetMask(touch_area);
    current_state = STAT_STATIC;
}

// Every frame

void Template40PlayToolScrollView::UpdateScrollView(double dt)
{
    switch (current_state) {
    case STAT_DETECTING:
        Detect();
        break;
    case STAT_SCROLLING: {
        const double step = Point{touch->dx, touch->dy}.*axis;
        MoveTools(step);
        // In this state `vel` is the mean speed per second; with a button or in a glide it is the
        // step of one frame. A swipe of 120 in 0.5 seconds gives a `vel` of 240 and an `acc` of
        // 480.
        pixels_swiped += step;
        time_swiped += dt;
        vel = pixels_swiped / time_swiped;
        acc = vel / time_swiped;
        break;
    }
    case STATE_SCROLL_BTN:
        // The step grows with the time held, at 60 frames a second from 3 to about 8 after one
        // second.
        vel = std::clamp<double>(vel * (1 + dt), -Data::default_width, Data::default_width);
        MoveTools(vel);
        time_swiped += dt;
        acc = vel / time_swiped;
        break;
    case STAT_RELEASED:
        // From an `acc` of 480, at 60 frames a second, the steps are 6.4, 5.12 and so on, until
        // the 17th falls below 0.2 and ends the glide.
        acc *= GLIDE_DECAY;
        vel = acc * dt;
        MoveTools(vel);
        if (std::abs(vel) < LEAST_GLIDE_STEP) {
            pixels_swiped = time_swiped = 0;
            current_state = STAT_STATIC;
        }
        break;
    }
    if (touch && touch->IsGone())
        Release();
    ClipReturnedTools();
}

void Template40PlayToolScrollView::Detect()
{
    if (touch->distance <= DETECT_DISTANCE)
        return;
    const Point moved = {std::abs(touch->dx), std::abs(touch->dy)};
    // Only a move that is longer along the bar than across it scrolls. On a horizontal bar, (8, 3)
    // scrolls, while (3, 8) and an exact diagonal leave the tool to be dragged.
    if (moved.*axis <= std::min(moved.x, moved.y)) {
        current_state = m_active_tool ? STAT_DRAGGING : STAT_STATIC;
        return;
    }
    if (m_active_tool) {
        // The order matters: `AddTool` masks only a tool without a touch, and it resets the state,
        // so `STAT_SCROLLING` has to be set after it.
        m_active_tool->LoseTouch();
        AddTool(*m_active_tool);
    }
    pixels_swiped = time_swiped = 0;
    current_state = STAT_SCROLLING;
}

void Template40PlayToolScrollView::MoveTools(double step)
{
    // If the tools are shorter than the band, `scroll_max` is above `scroll_min`. The outer `min`
    // then wins and keeps them at the start of the band.
    scroll_curr = std::min(std::max(scroll_curr + step, scroll_max), scroll_min);
    for (size_t i = 0; i < m_tools.size(); i++) {
        Point place = initial_tools_positions[i];
        place.*axis += scroll_curr;
        if (!m_tools[i]->IsDragged())
            m_tools[i]->transf->SetPos(place.x, place.y);
        m_tools[i]->startPos = place; // a released tool slides back to its place in the bar
    }
}

void Template40PlayToolScrollView::Release()
{
    touch = nullptr;
    m_active_tool = nullptr;
    m_btn_scroll_begin->GoToAndStop(1);
    m_btn_scroll_end->GoToAndStop(1);
    // A swipe of 40 in 0.2 seconds glides on, but one in 0.05 seconds is too brief. A held button
    // needs about 1.2 seconds for its step to grow to 10.
    const bool glides = std::abs(vel) >= LEAST_GLIDE_SPEED && time_swiped >= LEAST_GLIDE_SECONDS;
    current_state = glides ? STAT_RELEASED : STAT_STATIC;
    if (!glides)
        pixels_swiped = time_swiped = 0;
}

void Template40PlayToolScrollView::ClipReturnedTools()
{
    // A mask would hide a tool that is still sliding back from outside the band, so it waits for
    // the slide to end. From `STAT_SCROLLING` on there is no wait, as `MoveTools` puts the tool in
    // its place.
    for (const auto& tool : m_tools)
        if (!tool->Mask() && !tool->touch &&
            (current_state >= STAT_SCROLLING || !tool->release_position_animation->IsPlaying()))
            tool->SetMask(touch_area);
}

} // namespace Velm::Kivoro
