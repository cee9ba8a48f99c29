/*
 * Leads one client after another through order, judging, payment and exit. Update collects touched
 * money and then runs the step for order_state, which is how control passes from frame to frame. A
 * stack is judged in one of two ways: CheckIsCorrect grades it where it stands and lets it fade
 * before it is paid, while GiveMoneyForCorrectFood grades, pays and clears it in one call. Both
 * ways meet in STAT_CLIENT_EXIT. AddNewClient needs at least one client template to draw from.
 */
#include "templates/Template48/Template48Service.h"

#include "core/Math/XorRandom.h"
#include "framework/Scene/SceneEnding.h"
#include "framework/Scene/SceneNeeds.h"
#include "templates/Template48/Template48Play.h"

#include "runtime/base/Numbers.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr double WON_SECONDS = 0.5;
constexpr int CLIENTS_FOR_VARIETY = 3; // with this many, none comes twice in a row
} // namespace

void Template48Service::AddClientTemplate(const Xml& xml)
{
    // The layer's size at the first template becomes the depth for clients, so a client added
    // later goes in front of the objects that were there before it.
    if (clients_xml.empty())
        client_index = scene.obj_cont->Count();
    clients_xml.push_back(xml);
}

void Template48Service::AddNewClient()
{
    if (client)
        scene.RemoveObject(client);
    const int count = int(clients_xml.size());
    int id = int(XorRandom::Index(clients_xml.size()));
    // Stepping on by one avoids a repeat without a second draw: with 3 templates, drawing 2 again
    // gives (2 + 1) % 3 = 0. With one or two templates a client may repeat.
    if (count >= CLIENTS_FOR_VARIETY && id == previous_client_id)
        id = (id + 1) % count;
    previous_client_id = id;
    client = scene.AddObject<Template48PlayClient>(clients_xml[id]);
    // The minimum keeps the index inside the layer when it now holds fewer objects than when the
    // depth was noted.
    scene.obj_cont->AddAt(client, std::min(client_index, scene.obj_cont->Count() - 1));
    order_state = STAT_NEW_ORDER;
}

bool Template48Service::IsJudging() const
{
    return order_state == STAT_PLAY_CLIENT_FEEDBACK || order_state == STAT_AUTOCOMPLETE;
}

bool Template48Service::TakesFood() const
{
    return served_clients_count < scene.options.clients_amount && order_state != STAT_COLLECT_MONEY &&
           !IsJudging();
}

// The steps

void Template48Service::Update()
{
    // This runs in every state, because money may still be disappearing after STAT_COLLECT_MONEY
    // has given way to the next client.
    CollectMoney();
    switch (order_state) {
    case STAT_NEW_ORDER:
        client->StartMovements(SettingDataList::APPEAR_ANI);
        order_state = STAT_NO_ORDER;
        return;
    case STAT_NO_ORDER:
        return WaitForClient();
    case STAT_NONE:
        return WaitForStack();
    case STAT_PLAY_CLIENT_FEEDBACK:
        return PlayClientFeedback();
    case STAT_AUTOCOMPLETE:
        return WaitForFade();
    case STAT_CLIENT_EXIT:
        return WaitForClientExit();
    case STAT_COLLECT_MONEY:
        scene.menu.SetClickTrough(true);
        if (std::ranges::none_of(money_vector, [&](const auto& money) { return IsToBeTaken(*money); }))
            order_state = STAT_ORDER_MADE;
        return;
    case STAT_ORDER_MADE:
        return NextClient();
    case STAT_FINISHED:
        return Win();
    case STAT_END:
    case STAT_EXIT:
        return;
    }
}

void Template48Service::WaitForClient()
{
    scene.menu.SetClickTrough(true);
    if (!SceneEnding::IsOver(*client, SettingDataList::APPEAR_ANI))
        return;
    // The order has to be made before STAT_NONE, since from then on CheckIsCorrect compares the
    // stack's size with it.
    scene.order.MakeOrder(*client);
    order_state = STAT_NONE;
}

void Template48Service::WaitForStack()
{
    CheckIsCorrect();
    scene.stack.Update();
    if (client->IsAppearSoundFinished())
        scene.order.CallItems();
}

void Template48Service::PlayClientFeedback()
{
    const bool is_perfect = completed_status == Template48Grading::COMPLETED_PERFECT;
    if (!is_perfect)
        scene.stack.ShowWrongObjects(Grading());
    scene.order.DestroyOrderCard();
    scene.stack.FoodFadeOut();
    // With play_sound_instantly, CheckIsCorrect has started this sound already.
    if (!scene.options.play_sound_instantly) {
        client->PlaySoundFor(completed_status);
        if (is_perfect && !scene.time_limit.timer_enabled) // a timed scene has counted already
            scene.counter->Decrement();
    }
    order_state = STAT_AUTOCOMPLETE;
}

void Template48Service::WaitForFade()
{
    if (!scene.stack.HasFaded())
        return;
    // Only a wrong grade costs a life; the other grades are paid, with the amounts that were fixed
    // at the moment of judging.
    if (completed_status == Template48Grading::COMPLETED_WRONG)
        scene.DecrementLives();
    else
        Pay(fading_stack_pay, fading_stack_pay.coins);
    scene.stack.DestroyFood();
    scene.order.DestroyOrderCard();
    order_state = STAT_CLIENT_EXIT;
}

void Template48Service::WaitForClientExit()
{
    scene.menu.SetClickTrough(true);
    if (!client->IsClientFeedbackSoundFinished())
        return;
    client->StartMovements(SettingDataList::DISAPPEAR_ANI);
    // Without a timer every client who leaves counts as served, even after a wrong stack. With
    // one, Judge has counted the perfect stacks and nothing is added here.
    if (!scene.time_limit.timer_enabled)
        served_clients_count++;
    order_state = money_xml.empty() ? STAT_ORDER_MADE : STAT_COLLECT_MONEY;
}

void Template48Service::NextClient()
{
    scene.menu.SetClickTrough(true);
    if (served_clients_count < scene.options.clients_amount)
        return AddNewClient();
    client->SetVisible(false);
    order_state = STAT_FINISHED;
}

void Template48Service::Win()
{
    // Returning without a change of state keeps STAT_FINISHED, so the same test is made again in
    // the next frame.
    const bool never_opened = !client && !SceneNeeds::CanBeWon(scene); // rules hide the food, for example
    if (scene.state != TemplatePlay::STAT_ENABLED || never_opened)
        return;
    scene.correct_actions++;
    scene.timeout = WON_SECONDS;
    scene.TimeOut();
    order_state = STAT_END;
}

// Judging

Template48Grading Template48Service::Grading() const
{
    return {DishOf(scene.order.order_foods), DishOf(scene.stack.Items()), scene.options.allow_wrong_order};
}

void Template48Service::Judge(const Template48Grading& grading)
{
    completed_status = grading.GetGrade();
    client->PlayEffectOnTopLayer(completed_status);
    const bool is_wrong = completed_status == Template48Grading::COMPLETED_WRONG;
    client->StartMovements(is_wrong ? SettingDataList::WRONG_ANI : SettingDataList::CORRECT_ANI);
    if (completed_status == Template48Grading::COMPLETED_PERFECT && scene.time_limit.timer_enabled) {
        served_clients_count++;
        scene.counter->Decrement();
    }
}

void Template48Service::CheckIsCorrect()
{
    const Template48Stack& stack = scene.stack;
    // Sizes are compared, not contents: an order of 3 is judged at 2 foods and 1 decoration. An
    // item is in the stack's lists while the finger still holds it, so the check also waits until
    // the scene's touch has ended.
    if (!scene.options.autocomplete || order_state != STAT_NONE || scene.touch ||
        stack.foods.size() + stack.decorate_items.size() != scene.order.order_foods.size())
        return;
    const Template48Grading grading = Grading();
    Judge(grading);
    if (scene.options.play_sound_instantly)
        client->PlaySoundFor(completed_status);
    fading_stack_pay = PayFor(grading);
    order_state = STAT_PLAY_CLIENT_FEEDBACK;
}

bool Template48Service::IsOnWaitingClient(Point place) const
{
    // The layer's point is converted because GetPixel is asked in stage coordinates.
    return order_state == STAT_NONE && client->GetPixel(scene.obj_cont->ToStage(place));
}

void Template48Service::GiveMoneyForCorrectFood()
{
    // The grade must be taken before the stack is destroyed below, since it is worked out from the
    // stack's items.
    const Template48Grading grading = Grading();
    Judge(grading);
    client->PlaySoundFor(completed_status);
    if (completed_status == Template48Grading::COMPLETED_WRONG) {
        scene.PostMistake(client->Position());
        scene.wrong_actions++;
        scene.DecrementLives();
    } else {
        // The coins are passed without the ToInt of PayFor, so money objects are split from the
        // unconverted amount.
        Pay(PayFor(grading), grading.Pay(scene.options.coin_value));
    }
    scene.stack.DestroyFood();
    scene.order.DestroyOrderCard();
    order_state = STAT_CLIENT_EXIT;
}

// Paying

Reward Template48Service::PayFor(const Template48Grading& grading) const
{
    const auto share = [&](int full_pay) { return Numbers::ToInt(grading.Pay(full_pay)); };
    const Template48Options& options = scene.options;
    return {share(options.coin_value), share(options.exp_value), scene.status_bar_id,
            share(options.status_original_amount)};
}

void Template48Service::Pay(const Reward& reward, double coins)
{
    if (money_xml.empty())
        return scene.PostReward(reward, client->Position());
    // The share is rounded up: 10 coins over 3 objects make ceil(3.33) = 4 each, 12 in all. On
    // this path the rest of the reward is not used.
    money_value = Numbers::ToInt(std::ceil(coins / double(money_xml.size())));
    for (const Xml& xml : money_xml)
        money_vector.push_back(scene.AddObject<Template48PlayMoney>(xml));
}

bool Template48Service::IsToBeTaken(const Template48PlayMoney& money) const
{
    return !money.disappearing && SceneNeeds::CanBeTouched(scene, money);
}

void Template48Service::CollectMoney()
{
    // Finished money goes first; money touched in this frame only starts its movement below and is
    // looked at again in the next call.
    std::erase_if(money_vector, [](const Ref<Template48PlayMoney>& money) {
        if (!money->disappearing || !SceneEnding::IsOver(*money, SettingDataList::DISAPPEAR_ANI))
            return false;
        money->state = PlayObj::STAT_DELETED;
        money->hand.DropTouch(); // a click would overwrite the state
        return true;
    });
    for (const Ref<Template48PlayMoney>& money : money_vector) {
        // The touched flag stays set, so disappearing is what keeps an object from paying twice.
        if (!money->touched || money->disappearing)
            continue;
        scene.PostReward({money_value, money_value, scene.status_bar_id, money_value}, money->Position());
        money->PlayDisappearAnim();
    }
}

} // namespace Velm::Kivoro
