/*
 * Picks a card's sound by its subtype in `Init` and turns touches away once `click_disabled` is
 * set. `Update` sets it after a click, `Remove` when the card is taken out of play.
 */
#include "templates/Template21/Template21PlayCard.h"

#include "data/ObjectSubType.h"

namespace Velm::Kivoro
{

using namespace Runtime;

void Template21PlayCard::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    correct = subtype == ObjectSubType::TYPE_CORRECT_OBJECT;
    sound = correct ? AddSound("correct_sound", SettingData::DEFAULT_SND_CORRECT)
                    : AddSound("wrong_sound", SettingData::DEFAULT_SND_WRONG);
}

int Template21PlayCard::TestTouch(const Ref<InputPoint>& point)
{
    return click_disabled ? TOUCH_NO : PlayObj::TestTouch(point);
}

void Template21PlayCard::SetTouch(const Ref<InputPoint>& point)
{
    if (!click_disabled)
        PlayObj::SetTouch(point);
}

void Template21PlayCard::Update(double dt)
{
    PlayObj::Update(dt);
    if (state == STAT_CLICKED)
        click_disabled = click_through = used = true;
}

void Template21PlayCard::Remove()
{
    const Ref<ObjectAnimation> click = animator->GetByKeyword(SettingDataList::CLICK_ANI);
    // With no click animation, or with a "hide" that isn't inverted, the card vanishes at once.
    // Any other one needs the card visible to be seen.
    if (!click || (click->Keyword() == "hide" && !click->invert))
        SetVisible(false);
    removed = click_disabled = used = true;
    if (sound)
        sound->Play();
}

} // namespace Velm::Kivoro
