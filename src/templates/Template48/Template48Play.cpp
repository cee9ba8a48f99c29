/*
 * Runs the scene: it sorts the document's objects among the companions, reads the settings into
 * options, and passes touches and frames on. Init checks that the game can be played before it
 * lets the service add the first client. During play, CheckTouch decides which finger holds food,
 * and Update drives the bin, menu, stack and service in that order. A lost last life or an expired
 * clock leads through EndGame to a short freeze, and FreezeEnded then declares the loss.
 * ContinueGame clears the stack and the order for another try.
 */
#include "templates/Template48/Template48Play.h"

#include "core/Debugging/ErrorLog.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/Hints/Hint.h"
#include "framework/Object/ElementNumbers.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

// Constructed during static initialisation, so the pairing of this class with scene number 48
// needs no call.
const SceneKind<Template48Play> REGISTERED(48);

constexpr const char* SOUND_AFTER_FOOD = "template_48_play_sound_after_food";
// Also the upper limit for the setting of how many decorations an order may have.
constexpr int MAX_ORDER_SIZE = 30;
constexpr int MAX_DECORATED_SIZE = 3; // a base and two decorations
constexpr double LOST_SECONDS = 1;

} // namespace

Template48Play::Template48Play(const Symbol& art)
    : TemplatePlay(art)
    , menu(*this)
    , order(*this)
    , stack(*this)
    , bin(*this)
    , service(*this)
    , counter(Make<Template48PlayCounter>())
{
}

// Building

void Template48Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    ReadSettings();
    stack.food_start_point = PointIn(data->GetData().Child("target_position"), "start_pos");
    // Needs both the objects gathered by InitGameObject and the clients_amount from ReadSettings,
    // so it comes after both.
    if (IsPlayable()) {
        service.AddNewClient();
    } else {
        ErrorLog::Trace("Template48.Init: the game needs clients, an order card and food");
        service.order_state = Template48Service::STAT_FINISHED;
    }
    bin.InitButton(settings->IsOn("show_trash_btn", true));
    // A missing setting falls back to the default and gives false. Any other value than the
    // default gives true.
    options.play_sound_instantly =
        settings->GetValue("sound_play_time", "value", SOUND_AFTER_FOOD) != SOUND_AFTER_FOOD;
    options.show_popup_to_continue = settings->IsOn("show_popup_to_continue");
    time_limit.Start(Numbers::LeadingReal(settings->GetValue("game_time", "value", "")));
    if (settings->IsOn("randomize_food"))
        menu.Shuffle();
}

void Template48Play::InitObject(const Xml& xml)
{
    const std::string type = xml.Child("type").Text();
    if (type == ObjectTypes::TYPE_GAMEPLAY_OBJECT) {
        InitGameObject(xml);
    } else if (type == ObjectTypes::TYPE_LIVE) {
        lives.AddOnTop(*this, xml);
    } else if (type == ObjectTypes::TYPE_COUNTER) {
        counter->Init(xml);
        // There is one counter per scene. A second counter object in the document sets it up again
        // but does not append it twice.
        if (!counter->Parent())
            Append(counter);
    } else if (!time_limit.InitObject(*this, xml)) {
        TemplatePlay::InitObject(xml);
    }
}

// Foods, clients and money accumulate, while a later order card replaces an earlier one. Other
// subtypes are ignored.
void Template48Play::InitGameObject(const Xml& xml)
{
    switch (Numbers::Integer(xml.Child("subtype").Text())) {
    case ObjectSubType::TYPE_TOP_FOOD_STUFF:
        return menu.Add(xml, Template48PlayFood::FOOD_SUBTYPE_TOP);
    case ObjectSubType::TYPE_MID_FOOD_STUFF:
        return menu.Add(xml, Template48PlayFood::FOOD_SUBTYPE_MID);
    case ObjectSubType::TYPE_BOT_FOOD_STUFF:
        return menu.Add(xml, Template48PlayFood::FOOD_SUBTYPE_BOT);
    case ObjectSubType::TYPE_ORDER_CARD:
        order.order_card_xml = xml;
        return;
    case ObjectSubType::TYPE_WASTED_FOOD:
        return bin.InitBin(xml);
    case ObjectSubType::TYPE_CLIENT:
        return service.AddClientTemplate(xml);
    case ObjectSubType::TYPE_MONEY:
        return service.money_xml.push_back(xml);
    }
}

void Template48Play::ReadSettings()
{
    options.use_links = settings->IsOn("use_links");
    options.disappear_menu_items = settings->IsOn("disappear_menu_items");
    // Falls back in steps: give_coins, then coin_value, then 10. The experience below uses the
    // same coin_value as its fallback.
    options.coin_value = settings->GetInt("give_coins", "value", settings->GetInt("coin_value", "value", 10));
    options.exp_value = settings->GetInt("give_exp", "value", settings->GetInt("coin_value", "value", 10));
    status_bar_id = settings->GetValue("status_bar_increase", "value", "0");
    options.status_original_amount = settings->GetInt("status_bar_increase", "amount", 10);
    options.clients_amount = settings->GetInt("clients_amount", "value", 5);
    // Only an explicit "0" selects the decorating variant. Without the setting, the default "1"
    // means stacking.
    options.decorate_template = settings->GetValue("stacking", "value", "1") == "0";
    options.autocomplete = settings->IsOn("autocomplete");
    // Must follow use_links and decorate_template, since both change the limits it applies.
    ReadOrderSize();
    options.allow_wrong_order = settings->IsOn("allow_wrong_order");
    options.disable_dragging = settings->IsOn("disable_dragging");
    if (settings->IsOn("show_client_count")) {
        counter->SetVisible(true);
        counter->SetCount(options.clients_amount);
    }
    options.max_dec_items =
        std::clamp(settings->GetInt("max_dec_items_amount", "value", 3), 0, MAX_ORDER_SIZE);
}

// Keeps 1 <= min_ingredients <= max_ingredients, whatever the document says. A minimum of 6 with a
// maximum of 4 is swapped to 4 and 6. With use_links both become 1.
void Template48Play::ReadOrderSize()
{
    const int limit = options.use_links ? 1 : MAX_ORDER_SIZE;
    const int most = std::clamp(settings->GetInt("max_ingredients_amount", "value", 5), 1, limit);
    const int least = std::clamp(settings->GetInt("min_ingredients_amount", "value", 3), 1, limit);
    options.min_ingredients = std::min(least, most);
    options.max_ingredients = std::max(least, most);
    // Template48Order::DrawSize caps its upper bound at two decorations, so a minimum above 3
    // would put the lower bound over it. Sizes 5 to 8 become 3 to 8.
    if (options.decorate_template)
        options.min_ingredients = std::min(options.min_ingredients, MAX_DECORATED_SIZE);
}

bool Template48Play::IsPlayable() const
{
    return !service.clients_xml.empty() && order.order_card_xml && menu.HasFood() &&
           options.clients_amount >= 1;
}

// Playing

Ref<PlayObj> Template48Play::CheckTouch(const Ref<InputPoint>& point)
{
    if (touch && (touch->HasEnded() || !touch->IsResting())) // nothing disturbs the hand that moves food
        return nullptr;
    // Does not return: the same touch goes on to the menu and the other objects.
    if (bin.IsButtonHit(*point))
        stack.RemoveLastFood();
    // The menu is asked first, and a touch it takes is not passed to the base class. The result is
    // then null, although the touch was used.
    const bool is_on_menu = menu.CheckTouch(point);
    Ref<PlayObj> hit = is_on_menu ? nullptr : TemplatePlay::CheckTouch(point);
    // Other objects handle the touch themselves, and it does not become the finger that holds
    // food.
    if (!is_on_menu && !hit.As<Template48PlayFood>())
        return hit;
    // The earlier finger is resting here, as the first check showed. Its food is let go before the
    // new finger takes over, while touch still refers to the old one.
    if (touch) {
        menu.DropTouch(touch);
        stack.Release();
    }
    touch = point;
    // Ends the touch at once, so that food is moved by tapping alone.
    if (options.disable_dragging)
        touch->EndManually();
    return hit;
}

void Template48Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    if (time_limit.Update(dt))
        EndGame();
    // The change of state makes this run once. Without it the card's animation would be started
    // again on every frame.
    if (state == STAT_DISAPPEARING && order.order_card) {
        order.order_card->StartMovements(SettingDataList::DISAPPEAR_ANI);
        state = STAT_COMPLETED;
    }
    bin.Update();
    menu.CookFoodForClient();
    stack.OnTouchRelease();
    // Comes last, so that it sees what the menu and the stack did in the same frame.
    service.Update();
}

/// An order takes several moves, which a document shows with a hand of its own.
void Template48Play::RefreshHintActions(const Ref<Hint>& hand)
{
    if (service.order_state == Template48Service::STAT_COLLECT_MONEY)
        hand->Add2(ActionData::TYPE_CLICK, ObjectTypes::TYPE_GAMEPLAY_OBJECT, ObjectSubType::TYPE_MONEY);
}

// The end

void Template48Play::DecrementLives()
{
    lives.Lose();
    if (lives.AreUsedUp())
        EndGame();
}

void Template48Play::EndGame()
{
    // In any other state a lost life or an expired clock does not begin a freeze.
    if (state == STAT_ENABLED)
        FreezeFor(LOST_SECONDS);
}

void Template48Play::FreezeEnded()
{
    LoseGame(options.show_popup_to_continue, RESTART_RULE_FIRST);
}

void Template48Play::RecordCompletion()
{
    // Done before the base class records the completion, unless the settings let the menu items
    // disappear.
    if (!options.disappear_menu_items)
        menu.StayInPlace();
    TemplatePlay::RecordCompletion();
}

void Template48Play::ContinueGame(bool go_on)
{
    TemplatePlay::ContinueGame(go_on);
    if (!go_on)
        return;
    // A life is given back only if none is left, and the clock restarts only if it ran out. A
    // player who lost by one keeps what remains of the other.
    if (lives.AreUsedUp())
        lives.WinBack();
    if (time_limit.timer_bar && time_limit.timer_bar->time_ended)
        time_limit.Reset();
    stack.DestroyFood();
    order.DestroyOrderCard();
    // DestroyOrderCard may merely start the card's disappear animation, so the card is then
    // removed at once.
    order.HideOrder();
    service.order_state =
        service.client ? Template48Service::STAT_ORDER_MADE : Template48Service::STAT_FINISHED;
}

void Template48Play::Stop()
{
    TemplatePlay::Stop(); // the order's items are among the objects whose sounds it stops
    service.order_state = Template48Service::STAT_EXIT;
}

} // namespace Velm::Kivoro
