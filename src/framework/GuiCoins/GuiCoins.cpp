/*
 * Keeps the player's coins and experience on display while SavedData holds the real amounts.
 * AddCoins and AddExperience save first, then either count at once or launch a coin or star, which
 * Update counts when it lands. So view_count may lag behind SavedData::coins while things fly.
 * Show has to run before anything is launched, since it places the containers where flights end
 * and sets exp_to_level. The branch's own coin is static and reaches the live display through
 * instance, which Init sets.
 */
#include "framework/GuiCoins/GuiCoins.h"

#include "core/Configuration/Config.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "data/AppData/AppData.h"
#include "data/ObjectAlign.h"
#include "data/Resources/Resource.h"
#include "framework/GuiCoins/LevelNeed.h"
#include "telemetry/ServiceIntegrations/FlurryAnalytics.h"

#include "runtime/base/Numbers.h"

#include <limits>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<GuiCoins> REGISTERED("Velm.Kivoro.GuiCoins");

constexpr double TOP = 3.75;       // of the counter and the bar
constexpr double COUNTER_X = -100; // when they stand side by side
constexpr double BAR_X = 77;
constexpr double FLYING_SCALE = 0.25;
constexpr int BUILDER_GIFT = 100; // coins and experience for a tap in the builder

// Adds in 64 bits and limits the result to the range from 0 to the largest int, so 5 and -8 give 0
// and a huge gain cannot overflow.
int Sum(int a, int b)
{
    return int(std::clamp<int64_t>(int64_t(a) + b, 0, std::numeric_limits<int>::max()));
}

} // namespace

GuiCoins::GuiCoins(const Symbol& art)
    : Clip(art)
    , coin_actions(RequiredChild<CoinActions>("coin_actions"))
    , experience_actions(RequiredChild<ExperienceActions>("experience_actions"))
    , coins(RequiredChild<Container>("coins"))
    , stars(RequiredChild<Container>("stars"))
    , pop_up_get_coins(RequiredChild<CoinsPopUp>("pop_up_get_coins"))
    , wrong_sound(Make<VelmSound>(Sound::Named("SoundWrong")))
    , sound_completed(Make<VelmSound>(Sound::Named("SoundCompleted")))
{
}

void GuiCoins::Init()
{
    if (coin_actions->IsVisible()) {
        view_count = SavedData::coins;
        coin_actions->t_coins->SetText(Numbers::ToText(view_count));
    }
    // Rewards still in flight are dropped without being counted. Nothing is lost, because their
    // amounts were saved at launch.
    for (const Ref<GuiCoinBase>& thing : std::exchange(things, {}))
        if (thing)
            thing->RemoveFromParent();
    instance = this;
}

// Position

void GuiCoins::Show(bool with_coins, int level_up_score, bool use_default_pos)
{
    coins->RemoveAll();
    stars->RemoveAll();
    if (custom_coin_res)
        SetCustomCoin();
    else if (custom_coin_initialized)
        ResetCustomCoin();

    // Needed before CalculateExp, which compares with it and divides by it.
    exp_to_level = ExpToLevel(level_up_score, SavedData::level);
    coins_enabled = get_coins_enabled = with_coins;
    if (Config::level_up_enabled)
        state = Config::level_screen_pop_up ? STAT_LEVEL_POP_UP : STAT_LEVEL_TEMPLATE;
    CalculateExp();

    // Arrange gives the default places, which the custom ones may then override. The containers
    // come last, because they are centred on wherever the coin and the bar ended up.
    Arrange();
    if (!use_default_pos)
        InitCustomPostion();
    coins->SetPosition(coin_actions->coin_anim->BoundsIn(this).Centre());
    stars->SetPosition(experience_actions->exp->exp_anim->BoundsIn(this).Centre());
}

void GuiCoins::Arrange()
{
    // With both parts enabled they stand at -100 and 77; a single one is centred at 0.
    const bool both = coins_enabled && Config::level_up_enabled;
    SetX(pos_with_exp);
    SetVisible(coins_enabled || Config::level_up_enabled);
    coin_actions->SetVisible(coins_enabled);
    coin_actions->SetPosition(both ? COUNTER_X : 0, TOP);
    experience_actions->SetVisible(Config::level_up_enabled);
    experience_actions->SetPosition(both ? BAR_X : 0, TOP);
}

void GuiCoins::InitCustomPostion()
{
    if (!Config::custom_ui)
        return;
    Place(*coin_actions, custom_coin_pos, coins_alignment);
    Place(*experience_actions, custom_exp_pos, exp_alignment);
}

void GuiCoins::Place(DisplayObject& part, const std::optional<Point>& pos, int alignment)
{
    if (!pos)
        return;
    Point place = GetMatrix().Inverted().Apply(*pos); // independent of the window's current position
    // Aligned parts move outwards with the border: with a border of 40, a left-aligned part goes
    // 40 further left. Other alignments stay where they are.
    if (alignment == ObjectAlign::ALIGN_LEFT)
        place.x -= Data::border_x;
    else if (alignment == ObjectAlign::ALIGN_RIGHT)
        place.x += Data::border_x;
    part.SetPosition(place);
}

void GuiCoins::Hide()
{
    // The clip itself stays visible; Init then skips refreshing the hidden counter.
    coin_actions->SetVisible(false);
    experience_actions->SetVisible(false);
}

bool GuiCoins::CheckTouch(const Ref<InputPoint>& touch)
{
    if (!IsVisible())
        return false;
    const Point at = touch->Position();
    if (Config::editor_mode && coin_actions->IsVisible() && coin_actions->coin_anim->HitsShape(at)) {
        AddCoins(BUILDER_GIFT, at);
        AddExperience(BUILDER_GIFT);
        return true;
    }
    if (!coins_enabled || !get_coins_enabled || !coin_actions->HitsShape(at))
        return false;
    pop_up_get_coins->Activate(true);
    return true;
}

// Earning and spending

Ref<GuiCoin> GuiCoins::AddCoins(int count, const std::optional<Point>& pos)
{
    if (count == 0)
        return nullptr;
    if (is_recording_coins && count > 0) {
        // Only gains are recorded, so spending does not reduce the recorded amount.
        recorded_coin_amount = Sum(recorded_coin_amount, count);
        SavedData::coins_recorded = true;
    }
    // Spending cannot exceed the balance: with 30 coins, -50 becomes -30.
    count = std::max(count, -SavedData::coins);
    // Saved before the coin flies, so the balance does not depend on the animation finishing, and
    // CountCoins can use it as its upper limit.
    SavedData::AddCoins(count);
    if (count <= 0 || !pos) {
        CountCoins(count);
        return nullptr;
    }
    auto coin = Make<GuiCoin>();
    Launch(coin, *coins, count, *pos);
    return coin;
}

void GuiCoins::AddExperience(int count, const std::optional<Point>& pos)
{
    if (count <= 0)
        return;
    // The total rises now, but with a star the level is not checked until it lands.
    SavedData::AddExperience(count);
    if (pos)
        Launch(Make<GuiExpStar>(), *stars, count, *pos);
    else
        CountExperience();
}

void GuiCoins::Launch(const Ref<GuiCoinBase>& thing, Container& to, int amount, Point from)
{
    // The flight ends at the container's origin, which Show has placed on the counter's coin or on
    // the bar.
    thing->Init(amount, to.FromStage(from), {});
    // A coin with a custom picture, 188 wide, flies at 47.
    thing->SetScale(FLYING_SCALE);
    things.push_back(thing);
    to.Add(thing);
}

void GuiCoins::Update(double dt)
{
    experience_actions->exp->Update(dt);
    int landed_coins = 0; // counted together, so two coins of 10 show as "20" and sound once
    for (const Ref<GuiCoinBase>& thing : things) {
        if (!thing)
            continue;
        thing->Update(dt);
        if (!thing->completed)
            continue;
        thing->RemoveFromParent();
        if (thing.As<GuiExpStar>())
            CountExperience(); // each star may raise a level
        else
            landed_coins = Sum(landed_coins, thing->coins);
    }
    // Landed things are erased after the loop, so the list does not change while it is being
    // walked.
    std::erase_if(things, [](const Ref<GuiCoinBase>& thing) { return !thing || thing->completed; });
    if (landed_coins > 0)
        CountCoins(landed_coins);
}

bool GuiCoins::CoinsAnimationFinished() const
{
    // Stars count as well as coins, and an empty list is finished.
    return std::ranges::none_of(things,
                                [](const Ref<GuiCoinBase>& thing) { return thing && !thing->completed; });
}

// Starting from 0, earn 20 and spend 15 before the coin lands: the balance is 5 and the counter
// still 0. On landing the counter becomes the smaller of 20 and 5.
void GuiCoins::CountCoins(int amount)
{
    coin_actions->ShowChange(amount);
    // Coins spent while this one was flying have already left the counter at 0, and must not be shown again.
    view_count = std::min(Sum(view_count, amount), SavedData::coins);
    coin_actions->t_coins->SetText(Numbers::ToText(view_count));
    sound_completed->Play();
}

void GuiCoins::CountExperience()
{
    experience_actions->exp->GoToAndPlay("anim_add");
    // No amount is needed here, since AddExperience has already saved it.
    CalculateExp();
    sound_completed->Play();
}

void GuiCoins::NotEnoughCoins()
{
    coin_actions->coin_anim->GoToAndPlay("anim_not_enough");
    wrong_sound->Play();
    // The offer of coins opens only where the counter is shown and getting coins is allowed.
    if (coin_actions->IsVisible() && get_coins_enabled)
        pop_up_get_coins->Activate(true);
}

void GuiCoins::NotEnoughExp()
{
    experience_actions->exp->GoToAndPlay("anim_not_enough");
    wrong_sound->Play();
}

void GuiCoins::StartRecordingCoins()
{
    is_recording_coins = true;
    recorded_coin_amount = 0;
}

void GuiCoins::DisableRecordingCoins()
{
    is_recording_coins = SavedData::coins_recorded = false;
    recorded_coin_amount = 0;
}

// Levels

int GuiCoins::ExpToLevel(int level_up_score, int level)
{
    int need = level_up_score;
    // Applies the rule once per level already reached, converting to int at each step: level 0
    // needs level_up_score itself, level 2 applies it twice.
    for (int i = 0; i < level; i++)
        need = Numbers::ToInt(NextLevelNeed(need));
    // At least 1, because CalculateExp divides by the result.
    return std::max(need, 1);
}

void GuiCoins::RecalcExpToLevel()
{
    exp_to_level = ExpToLevel(Data::current_app->level_up_score, SavedData::level);
}

void GuiCoins::CalculateExp()
{
    // There are two modes. With the level pop-up the level rises here, by at most one per call;
    // otherwise it stays and the badge announces the waiting rewards.
    const bool is_reached = SavedData::experience >= exp_to_level;
    if (Config::level_screen_pop_up) {
        if (is_reached)
            RaiseLevel();
    } else if (is_reached) {
        experience_actions->ShowRewardNotification(Data::current_app->GetRewardCountByExp());
    } else {
        experience_actions->HideRewardNotification();
    }
    ExperienceBar& bar = *experience_actions->exp;
    bar.t_level->SetText(Numbers::ToText(SavedData::level));
    // Computed after RaiseLevel, so it uses the new need: 120 experience at a need of 100 leaves
    // 20, and a next need of 200 fills a tenth. In badge mode the share may pass 1, which SetFill
    // limits.
    bar.SetFill(double(SavedData::experience) / exp_to_level);
}

void GuiCoins::RaiseLevel()
{
    SavedData::level++;
    // The old need must be paid before RecalcExpToLevel replaces it, or the price of the next
    // level would be taken.
    SavedData::AddExperience(-exp_to_level);
    Value properties = Value::NewMap();
    properties.Entries().Set("number", SavedData::level);
    FlurryAnalytics::TrackEvent("reached new level", properties);
    RecalcExpToLevel();
}

// The branch's own coin

void GuiCoins::SetCustomCoinRes(const Ref<Resource>& resource)
{
    // Stored even when no display exists; the next Show picks it up.
    custom_coin_res = resource;
    if (const Ref<GuiCoins> display = instance.Lock())
        display->SetCustomCoin();
}

void GuiCoins::ResetCustomCoinRes()
{
    SetCustomCoinRes(nullptr);
}

void GuiCoins::SetCustomCoin()
{
    ShowCoin(custom_coin_res.Lock());
}

void GuiCoins::ResetCustomCoin()
{
    ShowCoin(nullptr);
}

void GuiCoins::ShowCoin(const Ref<Resource>& resource)
{
    const Ref<Container> coin = coin_actions->Coin();
    // Becomes true only if a picture was really shown, which tells Show whether there is anything
    // to reset.
    custom_coin_initialized = coin && GuiCoinBase::ShowCustomCoin(*coin, resource);
    pop_up_get_coins->btn_get_coins->gui_coin->SetImage(resource);
}

} // namespace Velm::Kivoro
