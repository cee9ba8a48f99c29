/*
 * Lays cards out along one axis behind a masked window, finds the card under a touch, and scrolls
 * the row. `state` decides which movement `Update` carries out in a frame. A held arrow speeds the
 * column up until it passes an end; then it overshoots, springs back and rests, while letting go
 * earlier slows it down instead. Finger drags are left to the scroll pane. The position lives in
 * `scroll_pane->pos`, which the other movements read and write too, so a new movement starts from
 * wherever the last one left off.
 */
#include "templates/Template45/ContainerPlay.h"

#include "core/Debugging/ErrorLog.h"
#include "core/UI/FitPicture.h"
#include "framework/LockWithVideo/BtnLockedWithVideo.h"

#include "runtime/display/Bitmap.h"
#include "runtime/picture/Drawing.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro::Template45
{

using namespace Runtime;

namespace
{

constexpr Point WINDOW_SIZE = {150, 450};
constexpr int CATEGORY_CARD = -1;
constexpr double PREVIEW_SECONDS = 1;

constexpr double INITIAL_VELOCITY = 200;      // units a second
constexpr double INITIAL_ACCELERATION = 1000; // units a second squared
// This and the next constant are applied per frame without `dt`, so their effect depends on the
// frame rate.
constexpr double DELTA_ACCELERATION = 1;      // added every frame while an arrow is held
constexpr double DELTA_DECELERATION = 300;    // taken off every frame after that
constexpr double SPRING_STIFFNESS = 100;

constexpr Point CARD_SIZE = {CardContainer::SIZE, CardContainer::SIZE};

} // namespace

ContainerPlay::ContainerPlay(const ColumnStyle& style)
    : style(style)
    , axis(style.is_horizontal ? &Point::x : &Point::y)
    , mask_shape(Make<Shape>())
    , scrolling_mc(Make<Container>())
    , scroll_pane(Make<ScrollPane>())
{
    SetScale(style.scale.x, style.scale.y);
    mask_shape->name = "mask_shape";
    Drawing& window = mask_shape->GetDrawing();
    window.BeginFill(0x000000, 0.1);
    window.Rectangle(0, 0, WINDOW_SIZE.x, WINDOW_SIZE.y);
    window.EndFill();
    mask_shape->SetScale(style.mask_scale.x, style.mask_scale.y);
    scrolling_mc->name = "scrolling_mc";
    Add(mask_shape);
    Add(scrolling_mc);
    SetMask(mask_shape);
    // The size is read after the mask has been scaled, so the pane works with the window as it
    // shows.
    scroll_pane->Init(scrolling_mc, mask_shape->Width(), mask_shape->Height(), 0, 0);
    scroll_pane->Show();
}

// Cards

void ContainerPlay::AddCard(const Ref<DisplayObject>& picture, int category, const PlayCategoryItem* item)
{
    const auto card = Make<CardContainer>();
    card->id = item ? item->m_id : CATEGORY_CARD;
    if (!cards.empty()) {
        Point place;
        // The gap is given in the panel's units and the column is itself scaled, so it is divided
        // by that scale: a gap of 10 at a scale of 0.5 becomes 20 here.
        place.*axis = cards.back()->Position().*axis + Extent(*cards.front()) + style.item_offset / ScaleX();
        card->SetPosition(place);
    }
    // The card isn't in the list yet, so `cards.size()` is its own index. The key thus depends on
    // the order in which cards are added.
    if (item && item->LockedWithVideo())
        card->btn_locked_with_video->Init("scene_" + std::to_string(m_scene_id) + "_cat_" +
                                          std::to_string(category) + "_item_" + std::to_string(cards.size()) +
                                          "_video_ads_left");
    card->SetPrice(item ? item->GetPrice() : 0);
    if (item)
        card->InitLevelLock(item->m_data);
    FitPicture(*picture, CARD_SIZE, style.thumb_percent / 100);
    card->cont->Add(picture);
    scrolling_mc->Add(card);
    cards.push_back(card);
}

void ContainerPlay::FinishFilling(const Ref<Resource>& background)
{
    scroll_pane->Resized();
    SetBackgrounds(background);
}

void ContainerPlay::SetBackgrounds(const Ref<Resource>& background)
{
    if (!background)
        return;
    if (cards.empty())
        return ErrorLog::Trace("It's not possible to set a background if the card is null! ");
    const Ref<Picture> pixels = background->GetBitmapData();
    // The cards share the pixels, but each needs a bitmap of its own to hang in its background.
    // Removing the old content first lets this run again on the same cards.
    for (const Ref<CardContainer>& card : cards) {
        const auto bitmap = Make<Bitmap>(pixels);
        bitmap->name = "BackgroundBitmap";
        FitPicture(*bitmap, CARD_SIZE);
        card->bg->RemoveAll();
        card->bg->Add(bitmap);
    }
}

void ContainerPlay::ClearAll()
{
    cards.clear();
    scrolling_mc->RemoveAll();
}

// Touches

bool ContainerPlay::CheckTouch(const InputPoint& touch)
{
    // Cards that have scrolled out of sight still have boxes outside the window, and must not be
    // hit there.
    if (!IsInWindow(touch))
        return false;
    const auto hit =
        std::ranges::find_if(cards, [&](const auto& card) { return card->HitsBox(touch.Position()); });
    if (hit == cards.end())
        return false;
    // Only a hit gets here; a miss leaves the former index in place.
    m_active_card_index = int(hit - cards.begin());
    return true;
}

Ref<CardContainer> ContainerPlay::ActiveCard() const
{
    const bool exists = m_active_card_index >= 0 && m_active_card_index < int(cards.size());
    return exists ? cards[m_active_card_index] : nullptr;
}

void ContainerPlay::PlayPulsate()
{
    const Ref<CardContainer> active = ActiveCard();
    if (!active)
        return;
    for (const Ref<CardContainer>& card : cards)
        card->SetSelected(card == active);
    active->Pulsate();
}

void ContainerPlay::SetPurchase()
{
    // The tag is hidden before the loop, so `CheckPrice` passes over the bought card.
    if (const Ref<CardContainer> active = ActiveCard())
        active->price_obj->SetVisible(false);
    for (const Ref<CardContainer>& card : cards)
        card->CheckPrice();
}

// Scrolling

void ContainerPlay::StartPreview()
{
    scroll_pane->ScrollToEnd();
    state = STATE_PREVIEW_SCROLL;
    preview_timer = 0;
    // The pane must already be at its end, since this is half of that position. With an end at
    // -600 it is -300, and the glide runs from -300 * 2 to -300 * 0.
    start_position = ScrollPosition() / 2;
}

void ContainerPlay::StartDrag(const Ref<InputPoint>& touch)
{
    scroll_pane->CheckTouch(touch);
    state = STATE_SCROLLING;
}

void ContainerPlay::StartBtnScroll(int direction)
{
    // Ends a glide that a finger may have left behind, so that the two movements don't mix.
    scroll_pane->StopScroll();
    scroll_dir = direction;
    velocity = INITIAL_VELOCITY;
    acceleration = INITIAL_ACCELERATION;
    state = STATE_BTN_SCROLLING;
}

void ContainerPlay::Update(double dt)
{
    for (const Ref<CardContainer>& card : cards)
        card->Update(dt);

    switch (state) {
    case STATE_SCROLLING:
        // Once the pane neither follows a finger nor glides, the column comes to rest. That also
        // covers a touch that the pane did not take up.
        if (scroll_pane->state == ScrollPane::STAT_SCROLLING ||
            scroll_pane->state == ScrollPane::STAT_INERTION)
            return scroll_pane->Update(dt);
        scroll_pane->StopScroll();
        state = STATE_STATIC;
        return;
    case STATE_PREVIEW_SCROLL:
        return ScrollToPreview(dt);
    case STATE_BTN_SCROLLING:
        return ScrollWhileHeld(dt);
    case STATE_BTN_SCROLL_SLOWING:
        // The speed still rises for a few frames, until the acceleration drops below 0: from 1000
        // it goes to 700, 400, 100 and then -200.
        MoveTo(Advance(dt, -DELTA_DECELERATION));
        // `Advance` moves by the old velocity, so the column stops before it would take a step
        // backwards.
        if (velocity < 0)
            state = STATE_STATIC;
        return;
    case STATE_BTN_SCROLL_OVERSHOOT:
        return Overshoot(dt);
    case STATE_BTN_SCROLL_END:
        return SpringBack(dt);
    }
}

/// Glides from the end to the start along half a cosine.
void ContainerPlay::ScrollToPreview(double dt)
{
    preview_timer += dt;
    // The limit of 1 keeps a long last frame from turning the cosine back. At 1.1 s a start
    // position of -300 would otherwise give about -15 instead of 0.
    MoveTo(start_position * (1 + std::cos(PI * std::min(preview_timer / PREVIEW_SECONDS, 1.0))));
    if (preview_timer > PREVIEW_SECONDS)
        state = STATE_STATIC;
}

double ContainerPlay::Advance(double dt, double change)
{
    acceleration += change;
    // The step uses the velocity from before this frame's change. In the first frame of a held
    // arrow with `dt` 0.02 the column moves 200 * 0.02 = 4 units, and the velocity then becomes
    // 200 + 1001 * 0.02 = 220.02.
    const double position = ScrollPosition() + velocity * dt * scroll_dir;
    velocity += acceleration * dt;
    return position;
}

void ContainerPlay::ScrollWhileHeld(double dt)
{
    const double position = Advance(dt, DELTA_ACCELERATION);
    // Either a gap opens before the first card or one opens after the last. With a window of 450
    // and content of 1050 the end is -600; at -610 the sum is 1060, which is too much.
    if (position > 0 || WindowExtent() - position > ContentExtent()) {
        // The spring in `Overshoot` builds up from 0, so the arrow's acceleration must not carry
        // over.
        acceleration = 0;
        state = STATE_BTN_SCROLL_OVERSHOOT;
    }
    MoveTo(position);
}

void ContainerPlay::Overshoot(double dt)
{
    // The change is the stiffness times the distance moved in this frame. Summed up from 0, the
    // acceleration equals -100 times the way past the end, as with a real spring.
    const double position = Advance(dt, -SPRING_STIFFNESS * velocity * dt);
    // The velocity is measured along `scroll_dir`, so a negative one means that the column has
    // turned round.
    if (velocity > -1)
        return MoveBeyondEnd(position);
    scroll_pane->pos.*axis = position; // it shows from the next frame on
    state = STATE_BTN_SCROLL_END;
}

void ContainerPlay::SpringBack(double dt)
{
    // The velocity is negative here, so the pull back grows with every frame until the end is
    // reached.
    acceleration += SPRING_STIFFNESS * velocity * dt;
    velocity += acceleration * dt;
    const double position = ScrollPosition() + velocity * dt * scroll_dir;
    const double end = scroll_dir > 0 ? 0 : WindowExtent() - ContentExtent();
    // Multiplying by the direction lets one test serve both ends. With the end at -600 and
    // direction -1, a position of -620 gives -20 * -1 = 20, which is still outside.
    if ((position - end) * scroll_dir > 0)
        return MoveBeyondEnd(position);
    // The last step may go past the end, so the column is set exactly on it.
    MoveTo(end);
    is_scroll_finished = true;
    state = STATE_STATIC;
}

void ContainerPlay::MoveTo(double position)
{
    Point place = scroll_pane->pos;
    place.*axis = position;
    scroll_pane->SetPosition(place.x, place.y);
}

void ContainerPlay::MoveBeyondEnd(double position)
{
    // Writes the position and moves the content directly, because `SetPosition` of the pane, used
    // in `MoveTo`, would hold it within the content.
    scroll_pane->pos.*axis = position;
    scrolling_mc->SetPosition(scroll_pane->pos);
}

// What shows

double ContainerPlay::Extent(const DisplayObject& object) const
{
    return style.is_horizontal ? object.Width() : object.Height();
}

Point ContainerPlay::GetTotalSize() const
{
    return {mask_shape->Width() * ScaleX(), mask_shape->Height() * ScaleY()};
}

double ContainerPlay::CardCentre(int index) const
{
    // Measured from the window's start, so a middle between 0 and `WindowExtent()` is in view. At
    // position -200, cards of 150 without gaps have their middles at -125, 25, 175, 325 and 475;
    // in a window of 450 the visible ones are 1 to 3.
    return ScrollPosition() + cards[index]->Position().*axis + Extent(*cards[index]) / 2;
}

int ContainerPlay::GetMinVisibleCardIndex() const
{
    for (int i = 0; i < int(cards.size()); i++)
        if (CardCentre(i) > 0)
            return i;
    return -1;
}

int ContainerPlay::GetMaxVisibleCardIndex() const
{
    int count = 0;
    while (count < int(cards.size()) && CardCentre(count) < WindowExtent())
        count++;
    return count - 1;
}

bool ContainerPlay::SwipeTowardsStart() const
{
    // With content of 1050 and a window of 450 the column can travel 600, so this turns true
    // beyond -300.
    return std::abs(ScrollPosition()) > std::abs(ContentExtent() - WindowExtent()) / 2;
}

} // namespace Velm::Kivoro::Template45
