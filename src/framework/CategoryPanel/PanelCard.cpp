/*
 * Turns a clip from the art into a card with a picture, a price and a tap state. AddImage and
 * SetPrice fill it; a press enters through CheckTouch, which keeps the touch, and Update then
 * watches that touch until it becomes a click or is dropped.
 */
#include "framework/CategoryPanel/PanelCard.h"

#include "core/UI/FitPicture.h"
#include "core/UI/TextObj.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "framework/LockWithVideo/BtnLockedWithVideo.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

PanelCard::PanelCard(const Symbol& art)
    : PlayObj(art)
    , priceObj(RequiredChild<TextObj>("priceObj"))
    , blackmask(RequiredChild("blackmask"))
    , empty_mc(RequiredChild("empty_mc"))
    , btn_locked_with_video(RequiredChild<BtnLockedWithVideo>("btn_locked_with_video"))
    , click_snd(Make<VelmSound>(Sound::Named("SoundClick")))
    , size{Width(), Height()}
{
    type = ObjectTypes::TYPE_GAMEPLAY_OBJECT;
    subtype = ObjectSubType::TYPE_ITEM;
    settings = Make<SettingDataList>();
    priceObj->SetVisible(false);
    blackmask->SetVisible(false);
    empty_mc->SetVisible(false);
    btn_locked_with_video->SetVisible(false);
}

PanelCard::~PanelCard() = default;

bool PanelCard::AddImage(const Ref<Resource>& picture)
{
    img = picture ? picture->GetBitmap() : nullptr;
    if (!img)
        return false;
    resource = picture;
    FitPicture(*img, size, PICTURE_SHARE);
    Add(img);
    // Adding the button again keeps it in front of the new picture.
    Add(btn_locked_with_video);
    return true;
}

void PanelCard::SetPrice(int price)
{
    // The text is set even when the tag is hidden, because Price() reads it back: a 0 must replace
    // an older price.
    priceObj->t_text->SetText(Numbers::ToText(price));
    priceObj->SetVisible(price > 0);
    priceObj->SetY(price > 0 ? size.y - TAG_OVERLAP : 0); // a hidden tag would still count in the bounds
}

int PanelCard::Price() const
{
    return Numbers::Integer(priceObj->t_text->Text());
}

bool PanelCard::CheckTouch(const Ref<InputPoint>& point)
{
    touch = point;
    state = STAT_MOUSE_DOWN;
    return true;
}

void PanelCard::Update(double)
{
    if (state == STAT_MOUSE_DOWN) {
        // The drag test comes before the release, so a finger lifted after a path of 15 only
        // returns to STAT_ENABLED, while one of exactly 14 still clicks.
        if (!touch || touch->distance > CLICK_DISTANCE || touch->IsGone())
            state = STAT_ENABLED;
        else if (touch->IsUp())
            state = STAT_CLICKED;
    }
}

} // namespace Velm::Kivoro
