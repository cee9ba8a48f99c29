/*
 * Sets up and plays the small objects around the order: the card works out where its order stands,
 * money and the trash button start their own movements, and the counter keeps its number and its
 * text in step. Each Init here runs the base Init first and then reads or adds its own part.
 */
#include "templates/Template48/Template48Props.h"

#include "framework/Object/ElementNumbers.h"

#include "runtime/display/TextField.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<Template48PlayCounter> COUNTER(Template48PlayCounter::SYMBOL);
const ClipClass<BtnRecyclebinPlay> TRASH_BUTTON("Velm.Kivoro.Template48.BtnRecyclebinPlay");

constexpr double AREA_SIZE = 100; // of a card, at an `area_scale` of 1

} // namespace

void Template48PlayOrderCard::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    // A y_scale of 0.5 beside a scale_y of 1 makes a scaled game; without a y_scale element it is
    // not one.
    scaled_game = xml.Child("y_scale") && RealIn(xml, "y_scale") < RealIn(xml, "scale_y");
    const std::string keyword = settings->GetValue(SettingDataList::DISAPPEAR_ANI, "keyword", "0");
    has_disappear_anim = keyword != "0" && keyword != "none";
    area_height = RealIn(xml, "area_scale") * AREA_SIZE;
    area_pos = PointIn(xml, "area");
    // Dividing by the scale brings half the height into the card's coordinates: an area_scale of 1
    // at a scale of 0.5 adds 100 / 2 / 0.5 = 100 to y.
    if (const double y_scale = scaled_game ? RealIn(xml, "y_scale") : transf->scale_y; y_scale != 0)
        area_pos.y += area_height / 2 / y_scale;
}

void Template48PlayMoney::SetTouch(const Ref<InputPoint>& point)
{
    PlayObj::SetTouch(point);
    touched = true;
}

void Template48PlayMoney::PlayDisappearAnim()
{
    StartMovements(SettingDataList::DISAPPEAR_ANI);
    disappearing = true;
}

Template48PlayCounter::Template48PlayCounter(const Symbol& art)
    : PlayObj(art)
    , text_obj(RequiredChild<TextField>("text_obj"))
{
    SetVisible(false);
}

Template48PlayCounter::~Template48PlayCounter() = default;

void Template48PlayCounter::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    Add(text_obj); // above its image
    Add(obj_effects);
}

void Template48PlayCounter::SetCount(int count)
{
    val = count;
    text_obj->SetText(Numbers::ToText(val));
}

void Template48PlayCounter::Decrement()
{
    // A count of 0 also becomes 1 here.
    SetCount(val > 1 ? val - 1 : 1);
}

void BtnRecyclebinPlay::Init(const Xml& xml)
{
    PlayButton::Init(xml);
    on_food_drop = AddSound("wasted_food_sound", SettingData::DEFAULT_SND_WRONG);
}

void BtnRecyclebinPlay::PlayWastedFoodSoundAndEff()
{
    if (on_food_drop)
        on_food_drop->Play();
    StartMovements(SettingDataList::CLICK_ANI);
}

} // namespace Velm::Kivoro
