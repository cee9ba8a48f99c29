/*
 * Builds a card from its art, shows whether its price can be paid, attaches an optional level lock
 * and plays a short pulse. The owner sets the price and the lock once the card exists, and calls
 * `CheckPrice` again when the coins change. `Pulsate` only records the starting size and place;
 * `Update` must then run every frame to move the card and bring it back.
 */
#include "templates/Template45/CardContainer.h"

#include "core/Configuration/Config.h"
#include "core/Storage/SavedData.h"
#include "framework/LockWithVideo/BtnLockedWithVideo.h"
#include "framework/Locks/LockController.h"

#include <cmath>

namespace Velm::Kivoro::Template45
{

using namespace Runtime;

namespace
{

const ClipClass<CardContainer> REGISTERED(CardContainer::SYMBOL);

constexpr int FRAME_TOO_DEAR = 1, FRAME_AFFORDABLE = 4; // of the price tag
constexpr double SELECTED_ALPHA = 0.65;
constexpr double PULSE_SECONDS = 0.5;
constexpr double PULSE_AMOUNT = 0.05;
constexpr double LOCK_SCALE = 0.6;

} // namespace

CardContainer::CardContainer(const Symbol& art)
    : Clip(art)
    , cont(RequiredChild<Container>("cont"))
    , bg(RequiredChild<Container>("bg"))
    , price_obj(RequiredChild<Clip>("price_obj"))
    , btn_locked_with_video(RequiredChild<BtnLockedWithVideo>("btn_locked_with_video"))
{
    for (const char* part : {"selected_mask", "lock_obj", "up_button", "down_button", "remove_button"})
        RequiredChild(part)->SetVisible(false);
}

CardContainer::~CardContainer() = default;

void CardContainer::SetPrice(int value)
{
    price = value;
    price_obj->SetVisible(price != 0);
    price_obj->RequiredChild<TextField>("t_text")->SetText(std::to_string(price));
    // This comes after the visibility is set, because `CheckPrice` skips a hidden tag.
    CheckPrice();
}

void CardContainer::CheckPrice()
{
    if (price_obj->IsVisible())
        price_obj->GoToAndStop(price <= SavedData::coins ? FRAME_AFFORDABLE : FRAME_TOO_DEAR);
}

void CardContainer::InitLevelLock(const Xml& item)
{
    LockData terms;
    // Without level-ups or without this element the card gets no controller, which `IsLevelLocked`
    // takes as open.
    terms.data = item.Child("lock_level_obj");
    if (!Config::level_up_enabled || !terms.data)
        return;
    const auto settings = Make<SettingDataList>();
    settings->InitWithXML(item.Child("settings"));
    terms.level_to_unlock = settings->GetInt("lock_with_level", "value", 0);
    terms.locked_with_level = terms.level_to_unlock > 0;

    lock_controller = Make<LockController>();
    // On failure the controller is kept but never added to the card, so nothing is drawn for it.
    if (!lock_controller->InitItemLockWithLockData(terms.data, terms))
        return;
    lock_controller->SetPosition(std::trunc(Width() / 2), std::trunc(Height() / 2));
    lock_controller->SetScale(LOCK_SCALE * ScaleX(), LOCK_SCALE * ScaleY());
    Add(lock_controller);
}

bool CardContainer::IsLevelLocked() const
{
    return lock_controller && lock_controller->IsLocked() &&
           lock_controller->GetLockSubtype() == LockBase::SUBTYPE_LEVEL_LOCK;
}

void CardContainer::SetSelected(bool is_selected)
{
    bg->SetAlpha(is_selected ? SELECTED_ALPHA : 1);
}

void CardContainer::Pulsate()
{
    // A second call during a pulse must not store the shrunken size and shifted place as the
    // initial ones.
    if (std::exchange(pulsates, true))
        return;
    pulsate_timer = PULSE_SECONDS;
    pulsate_initial_size = {Width(), Height()};
    pulsate_initial_position = Position();
}

void CardContainer::Update(double dt)
{
    if (!pulsates)
        return;
    double scale = 1;
    if (pulsate_timer > 0) {
        pulsate_timer -= dt;
        // The cosine makes one full turn, so the scale goes from 1 down to 0.9 and back. Half-way,
        // with 0.25 s left, it is 0.95 + 0.05 * cos(PI) = 0.9.
        scale = 1 - PULSE_AMOUNT + PULSE_AMOUNT * std::cos(2 * PI * (1 - pulsate_timer / PULSE_SECONDS));
    } else {
        // This last frame uses the scale of 1 from above, which puts the card back exactly where
        // it was.
        pulsates = false;
    }
    SetScale(scale);
    // Half of the lost size is added to the position, so the middle stays put: a card 150 wide at
    // 0.9 moves by 7.5.
    SetPosition(pulsate_initial_position + pulsate_initial_size * ((1 - scale) / 2));
}

} // namespace Velm::Kivoro::Template45
