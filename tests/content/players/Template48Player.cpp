/*
 * Serves the clients one after another: waits for the order, taps what it lists, expects a perfect
 * result and collects the money if the scene has any.
 */
#include "content/Child.h"
#include "templates/Template48/Template48Play.h"

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

void TapWhatTheCardShows(Child& child, Template48Play& scene)
{
    for (const Ref<Template48PlayFood>& wanted : Foods(scene.order.order_foods)) {
        // The food id is an index into one of two kinds of list: the decorations, or the foods of
        // the wanted subtype.
        const Foods& kind =
            wanted->decorate_type ? scene.menu.decorations : scene.menu.foods[wanted->food_subtype];
        child.ExpectLargeEnough(kind.at(wanted->food_id));
        child.Tap(kind.at(wanted->food_id));
        child.Wait(12);
    }
}

void Win(Child& child, Template48Play& scene)
{
    child.ExpectCoins();
    const Template48Service& service = scene.service;
    // Both waits on the order state go through this, and it reads the state afresh each time.
    const auto reach = [&](auto state) { child.Until([&] { return service.order_state == state; }); };
    for (int i = 0; i < scene.options.clients_amount; i++) {
        reach(Template48Service::STAT_NONE);
        child.Wait(40);
        child.Look("order");
        TapWhatTheCardShows(child, scene);
        EXPECT_EQ(service.completed_status, Template48Grading::COMPLETED_PERFECT);
        child.Look("served");
        if (service.money_xml.empty())
            continue;
        reach(Template48Service::STAT_COLLECT_MONEY);
        child.Wait(90); // it springs up
        child.Look("money");
        // A copy is walked, so the loop holds even if a tap takes money out of the scene's list.
        for (const auto& money : std::vector(service.money_vector)) {
            child.ExpectLargeEnough(money);
            child.Tap(money);
        }
    }
}

const Player<Template48Play> REGISTERED(48, Win);

} // namespace
