/*
 * Chooses, places and polls the buttons that open a promo. Init() turns the promo's terms into a
 * sorted list of kinds, takes the clip of each kind in the size that suits their number, and
 * spreads the clips over a fixed height. Afterwards Update() steps the shown buttons in each frame
 * and folds their states into one, which the scene reads.
 */
#include "templates/Template3/Template3Buttons.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<Template3Buttons> REGISTERED("Velm.Kivoro.Template3.Template3Buttons");

constexpr double BUTTON_START_POS_Y = 2;
constexpr double BUTTON_SPACE_Y = 195;

/// In the order in which their buttons stand, from the top down.
enum Type
{
    TYPE_ADS_TIME = 1,
    TYPE_ADS,
    TYPE_COINS,
    TYPE_FACEBOOK,
    TYPE_ADS_CONSUM,
    TYPE_COINS_TIME,
    TYPE_COINS_CONSUM,
    TYPE_ADS_MULTIPLE_TIME
};
// Indexed by type minus TYPE_ADS_TIME, so the order here must stay that of the enum.
constexpr const char* STEMS[] = {
    "time", "ads", "coins", "facebook", "ads_once", "coins_time", "coins_consumable", "ads_multiple_time"};
constexpr const char* SIZES[] = {"big", "mid", "small"}; // for one, two and three buttons

Type VideoType(const PromoTemplateData& promo)
{
    if (promo.locked_with_time)
        return promo.price_ads > 1 ? TYPE_ADS_MULTIPLE_TIME : TYPE_ADS_TIME;
    return promo.price_ads > 1 ? TYPE_ADS : TYPE_ADS_CONSUM;
}

// Waiting goes before `locked_after_playing`: a promo with both gets TYPE_COINS_TIME.
Type CoinsType(const PromoTemplateData& promo)
{
    if (promo.locked_with_time)
        return TYPE_COINS_TIME;
    return promo.locked_after_playing ? TYPE_COINS_CONSUM : TYPE_COINS;
}

std::vector<Type> SelectTypes(const PromoTemplateData& promo)
{
    std::vector<Type> types;
    if (promo.unlock_with_video_ads)
        types.push_back(VideoType(promo));
    if (promo.unlock_with_coins && promo.price_coins > 0)
        types.push_back(CoinsType(promo));
    // Enum order is screen order: TYPE_COINS_TIME (6) ends up above TYPE_ADS_MULTIPLE_TIME (8),
    // though the video kind was added first.
    std::ranges::sort(types);
    return types;
}

} // namespace

void Template3Buttons::Init(const Template3BtnBuy::Offer& offer)
{
    for (const Ref<DisplayObject>& button : Children())
        button->SetVisible(false);

    const std::vector<Type> types = SelectTypes(*offer.promo_data);
    double free_space = BUTTON_SPACE_Y;
    for (const Type type : types) {
        // TYPE_ADS with TYPE_COINS gives "btn_unlock_with_ads_mid" and
        // "btn_unlock_with_coins_mid".
        active_buttons.push_back(RequiredChild<Template3BtnBuy>(
            std::string("btn_unlock_with_") + STEMS[type - TYPE_ADS_TIME] + "_" + SIZES[types.size() - 1]));
        free_space -= active_buttons.back()->Height();
    }

    // Two buttons 80 high leave 195 - 160 = 35 for the one gap, so they stand at 2 and 117. A
    // single button has no gap to divide by and stays at the top.
    const double gap = types.size() > 1 ? free_space / double(types.size() - 1) : 0;
    double y = BUTTON_START_POS_Y;
    for (const Ref<Template3BtnBuy>& button : active_buttons) {
        button->Init(offer);
        button->SetY(y);
        button->SetVisible(true);
        y += button->Height() + gap;
    }
}

void Template3Buttons::Activate()
{
    for (const Ref<Template3BtnBuy>& button : active_buttons)
        button->Activate();
}

bool Template3Buttons::CheckTouch(const Ref<InputPoint>& touch)
{
    return std::ranges::any_of(active_buttons, [&](const auto& button) { return button->CheckTouch(touch); });
}

void Template3Buttons::Update(double dt)
{
    bool is_busy = false;
    for (const Ref<Template3BtnBuy>& button : active_buttons) {
        // `Clicked()` uses up the tap. As `state` changes within this loop, the buttons after the
        // one that opened lose theirs in the same frame.
        if (state == STAT_PURCHASED) // a second finger must not pay for what is open
            button->Clicked();
        button->Update(dt);
        is_busy |= button->state == Template3BtnBuy::STAT_PURCHASING;
        if (button->state == Template3BtnBuy::STAT_PURCHASED)
            state = STAT_PURCHASED;
    }
    if (state != STAT_PURCHASED)
        state = is_busy ? STAT_PURCHASING : STAT_WAITING;
}

} // namespace Velm::Kivoro
