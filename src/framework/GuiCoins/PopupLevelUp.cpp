/*
 * Celebrates a new level and pays out its prize. The last level whose prize was taken is stored
 * separately from the level itself, and `Init` starts from the lower of the two, which is how an
 * untaken prize comes up again. After `Show`, `Update` moves `localState` from waiting for a tap,
 * through the flight of the bonus coin if there is one, to the closing animation, and only then
 * sets `state` for the owner. The owner must then call `Hide`, which clears that result.
 */
#include "framework/GuiCoins/PopupLevelUp.h"

#include "core/Configuration/Config.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "data/AppData/AppData.h"
#include "data/ObjectTypes.h"
#include "telemetry/GoogleAnalytics.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<PopupLevelUp> REGISTERED("Velm.Kivoro.PopupLevelUp");

constexpr int BONUS_COINS = 100;
constexpr double CLOSE_BUTTON_X = 967;
constexpr const char* COLLECTED_KEY = "level_collected"; // the last level whose prize was taken

int CountStickers(const Ref<TemplateData>& sticker_book)
{
    // Without a sticker book the count is 0, so every level from 1 up pays coins.
    if (!sticker_book)
        return 0;
    return int(std::ranges::count_if(
        sticker_book->GetData().Child("objects").Children("object"),
        [](const Xml& object) { return object.Child("type").Text() == ObjectTypes::TYPE_GAMEPLAY_OBJECT; }));
}

} // namespace

PopupLevelUp::PopupLevelUp(const Symbol& art)
    : Clip(art)
    , t_level(RequiredChild<TextObj>("t_level"))
    , btn_collect(RequiredChild<Button>("btn_collect"))
    , btn_close_popup(RequiredChild<Button>("btn_close_popup"))
    , cheeringSound(Make<VelmSound>(Sound::Named("SoundCheering")))
{
    SetVisible(false);
}

void PopupLevelUp::Init(const Ref<AppData>& app_data)
{
    currentLevel = reported_level = SavedData::level;
    if (Config::level_up_enabled && Config::level_screen_pop_up) {
        // A player with no stored value starts as if all prizes so far had been taken, so old
        // levels aren't celebrated.
        if (SavedData::Get(COLLECTED_KEY).IsNone())
            SavedData::Set(COLLECTED_KEY, currentLevel);
        // With level 5 saved and 4 collected this gives 4, so the next `new_level` returns true.
        // `reported_level` stays at 5, which keeps level 5 from being reported again.
        currentLevel = std::min(currentLevel, SavedData::GetInt(COLLECTED_KEY));
    }
    stickerCount = CountStickers(app_data->template_sticker_book);
    Prepare();
}

void PopupLevelUp::Prepare()
{
    close = false;
    btn_close_popup->SetX(CLOSE_BUTTON_X + Data::border_x);
    t_level->Show(Numbers::ToText(currentLevel));
}

bool PopupLevelUp::new_level()
{
    if (SavedData::level <= currentLevel)
        return false;
    currentLevel = SavedData::level;
    SavedData::Save();
    if (std::exchange(reported_level, currentLevel) != currentLevel && Data::app_analytics)
        Data::app_analytics->TrackEvent("Level Up", "Reached Level: " + Numbers::ToText(currentLevel));
    return true;
}

void PopupLevelUp::Show()
{
    Prepare();
    btn_close_popup->Reset();
    btn_collect->Reset();
    SetVisible(true);
    GoToAndPlay("level_up_in");
    ShowPrize();
    localState = LOCAL_STATE_WAITING_FOR_ACTION;
    cheeringSound->Play();
}

void PopupLevelUp::ShowPrize()
{
    if (const auto prize = Child<Clip>("prize"))
        prize->GoToAndStop(currentLevel > stickerCount ? "bonus" : "sticker");
}

void PopupLevelUp::Hide()
{
    SetVisible(false);
    GoToAndStop("start");
    // `Show` doesn't reset `state`, so a result left here would still be there when the next
    // pop-up opens.
    state = STAT_DISABLED;
    cheeringSound->Stop();
}

bool PopupLevelUp::CheckTouch(const Ref<InputPoint>& touch)
{
    if (btn_close_popup->CheckTouch(touch) || btn_collect->CheckTouch(touch))
        return true;
    // A tap beside the buttons counts only while the clip rests at "hold", not during its
    // entrance.
    if (FrameLabel() == "hold")
        close = true;
    return false;
}

void PopupLevelUp::Update(double)
{
    switch (localState) {
    case LOCAL_STATE_WAITING_FOR_ACTION:
        WaitForAction();
        break;
    case LOCAL_STATE_COLLECT_BONUS:
        if (_coin && _coin->completed) {
            _coin = nullptr;
            GoOut(LOCAL_STATE_CLOSE_POP_UP);
        }
        break;
    case LOCAL_STATE_COLLECT_STICKER:
    case LOCAL_STATE_CLOSE_POP_UP:
        if (FrameLabel() == "completed")
            state = localState == LOCAL_STATE_COLLECT_STICKER ? STAT_COLLECT : STAT_CLOSE;
        break;
    }
}

void PopupLevelUp::WaitForAction()
{
    const bool closed = btn_close_popup->Clicked();
    const bool collected = btn_collect->Clicked();
    const bool tapped_beside = std::exchange(close, false);
    if (!closed && !collected && !tapped_beside)
        return;
    SavedData::Set(COLLECTED_KEY, currentLevel); // for the same save as the bonus
    // Closing counts as taking the prize too, but only the collect button leads to the sticker
    // book. With 12 stickers, level 12 ends here, while level 13 gets its coins however the pop-up
    // was closed.
    if (currentLevel <= stickerCount)
        return GoOut(collected && !tapped_beside ? LOCAL_STATE_COLLECT_STICKER : LOCAL_STATE_CLOSE_POP_UP);
    _coin = gui_coins->AddCoins(BONUS_COINS, t_level->ToStage({})); // only once, even if several fingers tap
    localState = LOCAL_STATE_COLLECT_BONUS;
}

void PopupLevelUp::GoOut(int local_state)
{
    GoToAndPlay("level_up_out");
    localState = local_state;
}

} // namespace Velm::Kivoro
