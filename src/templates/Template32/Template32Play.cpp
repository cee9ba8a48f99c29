/*
 * Pays out a daily bonus from a row of cards. Init compares the saved day with today to find the
 * card that is due, or completes the scene if there is none, then fills in the cards and points
 * out the current one. A touch on that card or on the collect button leads to CollectBonus, which
 * stores the card's index and the next due day, then pays coins or follows a link. The next visit
 * starts from those two saved values.
 */
#include "templates/Template32/Template32Play.h"

#include "core/Storage/SavedData.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "data/Resources/ResourceUtils.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "framework/Object/IdlePulse.h"
#include "telemetry/ServiceIntegrations/FlurryAnalytics.h"

#include "runtime/base/Numbers.h"
#include "runtime/loop/Clock.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template32Play> REGISTERED(32);

constexpr const char* ROW_KEY = "DaysInARow";   // the index of the card that was collected last
constexpr const char* NEXT_DAY_KEY = "NextDay"; // the day on which the next card is due
constexpr double DAY = 86'400'000;              // milliseconds
constexpr int DEFAULT_FIRST_REWARD = 200;
constexpr int LARGEST_FIRST_REWARD = 1'000'000'000;
constexpr int FIRST_RAISE = 150; // of day 2 over day 1; it doubles from day to day
constexpr double HINT_DELAY = 5; // seconds
constexpr double PULSE = 0.1;

} // namespace

// The day is read once, so a scene left open past midnight still collects for the day on which it
// was created.
Template32Play::Template32Play(const Symbol& art)
    : TemplatePlay(art)
    , btn_collect(RequiredChild<PlayButton>("btn_collect"))
    , today(Numbers::ToInt(Clock::UnixMilliseconds() / DAY))
{
    for (int day = 1; day <= DAYS; day++)
        cards.push_back(RequiredChild<Template32RewardPlay>("rw" + std::to_string(day)));
}

void Template32Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    collect_effect = settings->Get("visual_effect");
    const bool display_text = settings->GetValue("display_text", "value", "1") != "0";
    // The upper limit leaves room for the largest raise: 1,000,000,000 + 4,800 still fits in an
    // int.
    first_reward =
        std::clamp(settings->GetInt("daily_bonus", "value", DEFAULT_FIRST_REWARD), 0, LARGEST_FIRST_REWARD);
    collect_sound = ResourceUtils::GetSoundFromSetting(settings->Get("collect_sound"),
                                                       SettingData::DEFAULT_SND_CHEER, true);
    sounds.push_back(collect_sound);

    FindTodaysCard();
    InitCards(display_text);
    PointOutTodaysCard();
}

// The elements of the cards are set aside in document order, and InitCards gives the first to day
// 1, the second to day 2 and so on.
void Template32Play::InitObject(const Xml& xml)
{
    if (xml.Child("type").Text() == ObjectTypes::TYPE_GAMEPLAY_OBJECT)
        card_elements.push_back(xml);
    else
        TemplatePlay::InitObject(xml);
}

// If card 2 was collected on day 100, the saved due day is 101. On day 100 the scene is completed,
// on day 101 row becomes 3, and on day 102 it falls back to 0. With nothing saved, row stays 0.
void Template32Play::FindTodaysCard()
{
    if (SavedData::Get(ROW_KEY).IsNone())
        return;
    // The clamp keeps a damaged saved value from indexing outside cards.
    row = std::clamp(SavedData::GetInt(ROW_KEY), 0, DAYS - 1);
    const int due = SavedData::GetInt(NEXT_DAY_KEY);
    if (today < due) // it is collected already, or the clock was set back
        state = STAT_COMPLETED;
    else
        row = today == due ? std::min(row + 1, DAYS - 1) : 0;
}

void Template32Play::InitCards(bool display_text)
{
    // Missing elements become empty ones, with which a card keeps its own art; surplus ones are
    // dropped.
    card_elements.resize(DAYS);
    for (int i = 0; i < DAYS; i++) {
        Template32RewardPlay& card = *cards[i];
        card.Init(card_elements[i]);
        card.ShowTexts("Day " + std::to_string(i + 1) + (i == DAYS - 1 ? " + " : ""), RewardOf(i),
                       display_text);
        card.ShowCollected(i < row);
        // Texts and marks must be set by now, because the card is a fixed picture from here on.
        card.ConvertToBitmap();
        objects.push_back(cards[i]);
    }
}

void Template32Play::PointOutTodaysCard()
{
    const Ref<Template32RewardPlay> card = cards[row];
    if (const Ref<DisplayObject> glow = Child("glow"))
        glow->SetPosition(card->Position());
    // Adding the card again brings it in front of its neighbours, and the hint then goes in front
    // of the card.
    Add(card);
    // The pulse is only for a card whose document gives it no idle animation of its own.
    if (card->settings->GetValue(SettingDataList::IDLE_ANI, "keyword", "none") == "none")
        StartIdlePulse(*card, PULSE);
    if (hint_cont->Parent())
        Add(hint_cont);
    hint->OverrideObjList(Hint::Objects{card});
}

// With the default first reward the seven days pay 200, 350, 500, 800, 1400, 2600 and 5000. Index
// 0 is handled apart because the shift would be negative.
int Template32Play::RewardOf(int index) const
{
    return first_reward + (index == 0 ? 0 : FIRST_RAISE << (index - 1));
}

void Template32Play::InitHint(const Ref<Hint>& hint)
{
    hint->SetTimeDelay(HINT_DELAY);
    hint->SetFlags(Hint::FLAG_REFRESH_ONCE);
}

void Template32Play::RefreshHintActions(const Ref<Hint>& hint)
{
    hint->Add2(ActionData::TYPE_CLICK, ObjectTypes::TYPE_GAMEPLAY_OBJECT, ObjectSubType::TYPE_BONUS_CARD);
}

Ref<PlayObj> Template32Play::CheckTouch(const Ref<InputPoint>& touch)
{
    if (state != STAT_ENABLED || cards[row]->TestTouch(touch) == PlayObj::TOUCH_NO)
        return TemplatePlay::CheckTouch(touch);
    CollectBonus();
    return nullptr;
}

void Template32Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    for (const Ref<Template32RewardPlay>& card : cards)
        card->Update(dt); // a second time; documents set the speed of their animations with that in mind
    if (state == STAT_ENABLED && btn_collect->Clicked())
        CollectBonus();
}

void Template32Play::CollectBonus()
{
    SavedData::Set(NEXT_DAY_KEY, today + 1);
    // Saves the index of the card collected now; FindTodaysCard adds the one for the next day.
    SavedData::Set(ROW_KEY, row);
    Value properties = Value::NewMap();
    properties.Entries().Set("number", row);
    FlurryAnalytics::TrackEvent("daily bonus collected", properties);
    if (collect_sound)
        collect_sound->Play();
    if (HasEffect(collect_effect))
        effects->PlayEffect(collect_effect);

    // A card with a link leads to its scene and pays no coins.
    if (cards[row]->scene_link != 0)
        next_scene = cards[row]->scene_link;
    else
        gui_coins->AddCoins(RewardOf(row), cards[row]->Position());
    SavedData::Save(); // one save holds both the day and its coins
    TimeOut();
}

void Template32Play::Stop()
{
    TemplatePlay::Stop();
    if (collect_sound)
        collect_sound->Stop();
}

} // namespace Velm::Kivoro
