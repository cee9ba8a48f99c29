/*
 * Runs the loading steps from `Update`: it stops the timeline at "in", waits for `Data::loaded`,
 * starts `ConfigLoader` and then asks the resource list for progress in each frame. `state`
 * selects the step.
 */
#include "framework/Intro/Intro.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"
#include "hub/Resources/ResourceList.h"
#include "telemetry/ConfigLoader.h"

namespace Velm::Quibbo
{

using namespace Runtime;

namespace
{
const ClipClass<Intro> REGISTERED("Velm.Quibbo.Intro");
}

Intro::Intro(const Symbol& art)
    : Window(art)
    , gui_loading(RequiredChild<Kivoro::GuiLoading>("gui_loading"))
{
    label_in = "loading";
}

void Intro::Update(double dt)
{
    Window::Update(dt);
    if (state == STAT_ENABLED && CurrentLabel() == "in") {
        Stop();
        state = STAT_LOADING;
    }
    // `DataLoaded` changes `state`, so it runs once, and progress is first read in the following
    // update.
    if (state == STAT_LOADING && Data::loaded)
        DataLoaded();
    else if (state == STAT_LOADING_APP)
        percents_completed = Bumbleglen::ResourceList::GetCompletionNum();

    if (percents_completed > 1)
        percents_completed = 1;
    // The bar only grows. NaN fails both comparisons, so it leaves the bar as it was.
    if (percents_completed > previous_percents) {
        gui_loading->SetValue(percents_completed);
        previous_percents = percents_completed;
    }
}

void Intro::Close(double timeout)
{
    Window::Close(timeout);
    percents_completed = 1;
}

void Intro::DataLoaded()
{
    ErrorLog::Trace("Intro.DataLoaded " + std::to_string(Data::load_app) + ", true");
    state = STAT_LOADING_APP;
    ConfigLoader::Init();
}

} // namespace Velm::Quibbo
