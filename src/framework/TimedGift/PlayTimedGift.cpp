/*
 * Runs a gift chest as a state machine: it fills for some hours, becomes ready with a randomly
 * drawn reward, is tapped, shows the reward cards, plays its opening and pays out, then starts the
 * next wait. SetTouch reacts to taps, and Update makes the moves that depend on time, animations
 * and the two pop-ups. Progress is worked out from the clock and a saved start time, so the chest
 * goes on filling while the game is closed. The chest and its parts are created in SetImage.
 */
#include "framework/TimedGift/PlayTimedGift.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Math/XorRandom.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "data/Resources/ResourceList.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "framework/IAPShop/IAPList.h"
#include "framework/TimedGift/TimedGiftPopUp.h"
#include "telemetry/GoogleAnalytics.h"

#include "runtime/loop/Clock.h"

namespace Velm::Kivoro::TemplateBase::TimedGift
{

using namespace Runtime;
using Card = TimedGiftPopUpRewardCard;

namespace
{

struct Category
{
    int lowest_draw;
    const char* title;
};
// The lowest draws must rise, as CategoryOf relies on it. The index of a category is also the
// index of its card in the rewards pop-up.
constexpr Category CATEGORIES[] = {{0, "Frequent"}, {40, "Infrequent"}, {70, "Rare"}, {90, "Special"}};
constexpr int HIGHEST_DRAW = 100;
constexpr const char* UNPACK_LABEL = "gift_unpack";

double HoursNow()
{
    return Clock::UnixMilliseconds() / 3'600'000;
}

Ref<DisplayObject> ImageOf(const Ref<Resource>& resource)
{
    return resource ? resource->GetBitmap() : nullptr;
}

void Track(const std::string& action, const std::string& label)
{
    if (Data::app_analytics)
        Data::app_analytics->TrackEvent("Timed Gift", action, label);
}

} // namespace

PlayTimedGift::PlayTimedGift(const Symbol& art)
    : PlayObj(art)
    , info_pop_up(Make<TimedGiftPopUp::TimedGiftPopUpInfo>())
    , rewards_pop_up(Make<TimedGiftPopUp::TimedGiftPopUpRewards>())
{
}

PlayTimedGift::~PlayTimedGift()
{
    info_pop_up->Close();
    rewards_pop_up->Close();
}

void PlayTimedGift::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    hours_to_wait = Numbers::WholeReal(settings->GetValue("hours_to_wait", "value", "6"));
    const Ref<Resource> active_res =
        ResourceList::GetResource(settings->GetValue("active_image", "value", ""));
    ReplaceUiImage(timed_gift_active, ImageOf(active_res));
    id = settings->GetInt("obj_id", "value", 0);
    // A start time of 0 stands for a chest that has never begun a wait, so its first gift is ready
    // at once.
    start_time = Numbers::Or(Numbers::WholeReal(SavedData::Get(Key(KEY_START_TIME)).ToText()), 0);

    info_pop_up->Close();
    info_pop_up->AssignGiftImages(ImageOf(active_res), ImageOf(img_res));
    rewards_pop_up->Close();
    if (start_time == 0 || Progress() >= 1)
        SetCompleted();
    else
        ShowFilling();
}

void PlayTimedGift::SetImage(const Ref<Resource>& resource)
{
    if (!resource)
        return;
    // Kept because Init hands the same picture to the info pop-up for the filling chest.
    img_res = resource;
    if (image_obj)
        image_obj->RemoveFromParent();
    // Both names hold the same clip, so the next call removes this chest through image_obj.
    image_obj = chest = Symbol::Named("Velm.Kivoro.TimedGiftUI").New();
    chest->GoToAndStop(1);
    timed_gift_active = chest->Child<Container>("timed_gift_active");
    timed_gift_inactive = chest->Child<Container>("timed_gift_inactive");
    timed_gift_reward_image = chest->Child<Container>("reward_image");
    timed_gift_progress_bar = chest->Child<PlayTimedGiftProgressBar>("timed_gift_progress_bar");
    if (const Ref<DisplayObject> picture = resource->GetBitmap()) {
        // The scale must be taken before the art is replaced, because it needs the art's own
        // width. A picture 120 wide over art 240 wide scales the chest by 0.5; ReplaceUiImage then
        // stretches the picture to 240, which shows as 120 again.
        chest->SetScale(picture->Width() / timed_gift_inactive->Width());
        ReplaceUiImage(timed_gift_inactive, picture);
    }
    chest->SetPosition(resource->Corner());
    Add(chest);
    // Added after the chest so that the effects lie above it.
    Add(obj_effects);
}

void PlayTimedGift::ReplaceUiImage(const Ref<Container>& holder, const Ref<DisplayObject>& picture,
                                   bool self_centre)
{
    if (!holder || !picture || holder->Count() == 0)
        return;
    // The old content sets the size, so it is measured before it is removed.
    const double width = holder->First()->Width();
    const double height = holder->First()->Height();
    holder->RemoveAll();
    holder->Add(picture);
    // The width already includes the current scale. A picture at scale 0.5 that is 60 wide and has
    // to be 90 wide gets 0.5 * 90 / 60 = 0.75.
    picture->SetScale(picture->ScaleX() * width / picture->Width());
    if (self_centre)
        picture->SetPosition(-picture->Width() / 2, -picture->Height() / 2);
    else
        picture->SetY(picture->Y() - (picture->Height() - height) / 2);
}

std::string PlayTimedGift::Key(const char* part) const
{
    // Object 3 in scene 12 keeps its start time under "template25gift:3_start_time_12". Both ids
    // must be set before a key is used, and another format would lose the waits that are already
    // saved.
    return "template25gift:" + Numbers::ToText(id) + "_" + part + "_" + Numbers::ToText(scene_id);
}

void PlayTimedGift::SetTouch(const Ref<InputPoint>& point)
{
    // Taps in the remaining states are ignored, so a chest that is already opening can't be tapped
    // again.
    if (reward_state == STAT_WAITING) {
        info_pop_up->Activate(true);
    } else if (reward_state == STAT_COMPLETED) {
        PlayObj::SetTouch(point);
        reward_state = STAT_COLLECT;
    }
}

void PlayTimedGift::Update(double dt)
{
    switch (reward_state) {
    case STAT_WAITING:
        Fill();
        break;
    case STAT_COMPLETING:
        timed_gift_progress_bar->Update();
        if (timed_gift_progress_bar->completed)
            SetCompleted();
        break;
    case STAT_COLLECT:
        if (rewards_pop_up->isActive()) {
            rewards_pop_up->Update(dt);
        } else {
            rewards_pop_up->Activate(true);
            reward_state = STAT_COLLECTING;
        }
        break;
    case STAT_COLLECTING:
        // The cards were closed without collecting. The gift stays ready with the same reward, and
        // another tap shows it again.
        if (!rewards_pop_up->isActive())
            reward_state = STAT_COMPLETED;
        else if (rewards_pop_up->isCollected())
            Unpack();
        break;
    case STAT_COLLECTED:
        // The opening has to reach its end label before the reward is paid. Without a chest there
        // is no animation to wait for.
        if (!chest || chest->CurrentLabel() == "gift_end") {
            ApplyReward(); // nothing is saved between these two
            InitWaiting();
        }
        break;
    }
    PlayObj::Update(dt);
}

// Filling

double PlayTimedGift::Progress() const
{
    // With 6 hours to wait, 3 hours after the start gives 0.5. The share goes on past 1 when the
    // wait is over, and a wait of 0 hours counts as finished without a division.
    return hours_to_wait == 0 ? 1 : Numbers::Or((HoursNow() - start_time) / hours_to_wait, 0);
}

double PlayTimedGift::HoursLeft() const
{
    return hours_to_wait == 0 ? 0 : Numbers::Or(hours_to_wait - (HoursNow() - start_time), 0);
}

void PlayTimedGift::InitWaiting()
{
    start_time = HoursNow();
    // Init reads this back to resume the wait when the scene is opened again.
    SavedData::Set(Key(KEY_START_TIME), Numbers::ToText(start_time));
    ShowFilling();
}

void PlayTimedGift::ShowFilling()
{
    // Used for a new wait and for a resumed one, so it must leave start_time alone.
    reward_state = STAT_WAITING;
    motion.StopMovements();
    if (chest)
        chest->GoToAndStop(1);
    // Unpack left this picture in its opening animation, so it is sent back to its start.
    if (const Ref<Clip> picture = OpeningPicture())
        picture->GoToAndPlay(1);
    if (timed_gift_progress_bar) {
        timed_gift_progress_bar->Reset();
        timed_gift_progress_bar->SetTime(HoursLeft());
    }
}

void PlayTimedGift::Fill()
{
    const double progress = Progress();
    const Ref<PlayTimedGiftProgressBar>& bar = timed_gift_progress_bar;
    if (bar) {
        bar->SetProgress(progress);
        bar->SetTime(HoursLeft());
        bar->Update();
    }
    // The flag is cleared as it is read, so one watched video opens one gift. The rest of the wait
    // is skipped.
    if (std::exchange(info_pop_up->unlock_with_ad, false))
        return SetCompleted();
    info_pop_up->SetProgress(progress);
    info_pop_up->SetTime(HoursLeft());
    if (progress < 1)
        return;
    // If the bar has begun to disappear, STAT_COMPLETING keeps updating it until it has finished,
    // and only then is the gift ready.
    if (bar && bar->state == PlayTimedGiftProgressBar::STAT_ANIM_OUT)
        reward_state = STAT_COMPLETING;
    else // a bar that has only just started has nothing to play
        SetCompleted();
}

// The reward

void PlayTimedGift::SetCompleted()
{
    info_pop_up->Close();
    StartMovements(SettingDataList::IDLE_ANI);
    reward_state = STAT_COMPLETED;
    if (chest)
        chest->GoToAndPlay(1);
    if (timed_gift_progress_bar)
        timed_gift_progress_bar->SetVisible(false);
    // Unpack and ApplyReward use the active card, so the reward is drawn here, before a tap can
    // reach the gift.
    SetGiftReward();
    TrackCompleted();
    completed_callback(*this);
}

int PlayTimedGift::CategoryOf(int draw)
{
    // Goes down from the last category until the draw is high enough. A draw of 55 is below 90 and
    // 70 but not below 40, which gives category 1.
    int category = int(std::size(CATEGORIES)) - 1;
    while (category > 0 && draw < CATEGORIES[category].lowest_draw)
        category--;
    return category;
}

void PlayTimedGift::SetGiftReward()
{
    const int category = CategoryOf(XorRandom::Range(0, HIGHEST_DRAW));
    rewards_pop_up->SetActiveReward(category);
    TrackRewarded(category);
}

void PlayTimedGift::TrackRewarded(int category)
{
    const std::string key = Key(KEY_TOTAL_REWARDED);
    // Widened before 1 is added, so that the sum can't overflow an int.
    SavedData::Set(key, Numbers::ToText(int64_t(SavedData::GetInt(key)) + 1));
    Track("Collected", CATEGORIES[category].title);
}

void PlayTimedGift::TrackCompleted()
{
    // SetCompleted counts the new reward before this call, so the first gift is labelled "1". A
    // count of 0 would give the same label.
    Track("Ready", Numbers::ToText(std::max(1, SavedData::GetInt(Key(KEY_TOTAL_REWARDED)))));
}

void PlayTimedGift::Unpack()
{
    reward_state = STAT_COLLECTED;
    rewards_pop_up->Close();
    // The card makes a new bitmap for this, so its own image stays where it is.
    ReplaceUiImage(timed_gift_reward_image, rewards_pop_up->rewardImage(), true);
    if (chest)
        chest->GoToAndPlay(UNPACK_LABEL);
    if (const Ref<Clip> picture = OpeningPicture())
        picture->GoToAndPlay(UNPACK_LABEL);
}

Ref<Clip> PlayTimedGift::OpeningPicture() const
{
    const Ref<Clip> picture = timed_gift_active ? timed_gift_active->First().As<Clip>() : nullptr;
    // The callers move this clip to other frames, so a picture without the opening label is left
    // alone.
    return picture && picture->HasLabel(UNPACK_LABEL) ? picture : nullptr;
}

void PlayTimedGift::ApplyReward()
{
    const Card& card = *rewards_pop_up->active_card;
    if (card.type == Card::REWARD_KEY_BRANCH) {
        if (const Ref<IAPData> product = IAPList::GetProduct(card.value))
            IAPList::SetPurchasedProd(product, false);
        // The card reads its content again, because a product that has been purchased is no longer
        // offered and gives way to the default coins.
        rewards_pop_up->ReinitActiveCard();
    } else if (gui_coins) { // an item is only a picture, so it comes with its category's coins
        // A coin card pays its own value, while an item in category 2 pays 300. The object's
        // origin on the stage is passed along with the amount.
        gui_coins->AddCoins(card.type == Card::REWARD_KEY_COIN ? Numbers::Integer(card.value)
                                                               : card.DefaultCoins(),
                            ToStage({}));
    } else {
        ErrorLog::Trace("TimedGiftPopUpRewards.RewardPlayer: error - coins UI is not set.", ErrorLog::SCREEN);
    }
}

} // namespace Velm::Kivoro::TemplateBase::TimedGift
