/*
 * Runs the ads of the room: it owns the replaced ad libraries, starts the ad services on the stage
 * and turns typed commands into ad outcomes or a playable ad. The playable ad takes several
 * frames. `LoadPlayableAd` registers it and starts its resources, then `Update` polls them through
 * `loading_ad` and shows the ad when none is loading any more. The ad controller, the services and
 * the configuration are static state, so the destructor resets what was set here.
 */
#include "showroom/game/Advertising.h"

#include "ads/Ads/AdServices.h"
#include "ads/PlayableAd/PlayableAdController.h"
#include "core/Configuration/Config.h"
#include "core/Storage/Data.h"
#include "data/AppData/AppData.h"
#include "data/Resources/Resource.h"
#include "data/Resources/ResourceRelation.h"
#include "framework/CategoryPanel/ItemVideoLocks.h"
#include "telemetry/GoogleAnalytics.h"

#include "runtime/display/Stage.h"
#include "runtime/loop/Application.h"

namespace Showroom
{

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

using Outcome = AdLibraries::Outcome;
const std::map<std::string, Outcome> OUTCOMES = {{"complete", Outcome::COMPLETED},
                                                 {"close_early", Outcome::CLOSED_EARLY},
                                                 {"fail_to_load", Outcome::FAILS_TO_LOAD},
                                                 {"fail_while_showing", Outcome::FAILS_WHILE_SHOWING},
                                                 {"never_open", Outcome::NEVER_OPENS}};

Ref<Container> TheStage()
{
    return Application::Current()->GetStage();
}

// Flattens the scenes into one list. A resource to which two scenes relate appears twice.
std::vector<Ref<Resource>> ResourcesOf(const PlayableAdData& ad)
{
    std::vector<Ref<Resource>> resources;
    for (const auto& [id, scene] : ad.templates_assoc)
        for (const Ref<ResourceRelation>& relation : scene->resource_relations)
            resources.push_back(relation->res);
    return resources;
}

} // namespace

Advertising::Advertising()
    : libraries(Make<AdLibraries>(TheStage()))
{
    using Id = const std::string&;
    // The plus sign turns each lambda into a plain function pointer, which works because none of
    // them captures anything.
    PlayableAdController::callback_completed = +[](Id id) { Log("playable ad completed: " + id); };
    PlayableAdController::callback_clicked = +[](Id id) { Log("playable ad clicked: " + id); };
    PlayableAdController::callback_closed = +[](Id id) { Log("playable ad closed: " + id); };
    PlayableAdController::callback_error =
        +[](Id id, Id why) { Log("playable ad failed: " + id + ": " + why); };
}

// The body runs before the member `libraries` is released, so the services are reset while the
// replacement libraries are still in place.
Advertising::~Advertising()
{
    PlayableAdController::Reset();
    AdServices::Reset();
    item_video_locks = false;
}

void Advertising::Start()
{
    // The calls go through `Data::app_analytics` and `Data::current_app`, which is why a branch
    // has to be open first. The ad services start after the networks have been initialised.
    Data::app_analytics->Init("UA-1-3");
    Data::current_app->InitChartboost();
    Data::current_app->InitDravik();
    AdServices::Start(TheStage());
}

void Advertising::Update()
{
    // `loading_ad` doubles as the flag: it is null unless a playable ad is waiting for its
    // resources.
    if (loading_ad)
        ShowPlayableAdWhenLoaded();
}

// Returns false for a command that isn't its own, so that the room can offer it elsewhere. "ads
// close_early" sets `CLOSED_EARLY`; "ads" with a word that isn't in `OUTCOMES` is refused here,
// before `at` could throw.
bool Advertising::Obey(const Room::Words& command)
{
    if (command == Room::Words{"playable"})
        LoadPlayableAd();
    else if (command == Room::Words{"item_locks"})
        item_video_locks = true;
    else if (command.size() == 2 && command[0] == "ads" && OUTCOMES.contains(command[1]))
        libraries->SetOutcome(OUTCOMES.at(command[1]));
    else
        return false;
    return true;
}

void Advertising::LoadPlayableAd()
{
    const std::string folder = Room::SamplePath("game/playable");
    loading_ad = Make<PlayableAdData>();
    loading_ad->InitWithXML(Xml::Read(Files::ReadText(folder + "/app_data.xml")).Child("app_data"));
    loading_ad->game_ad_id = "sea";
    loading_ad->referrer_link = "market://details?id=com.example.sea";
    // The ad is registered under its `game_ad_id`, by which `ShowPlayableAdWhenLoaded` asks for it
    // later, so the id must be set before this.
    PlayableAdController::Init(TheStage());
    PlayableAdController::Register(loading_ad);

    // A resource takes its folder from the configuration at the moment when it starts to load.
    const std::string branch_folder = std::exchange(Config::resources_path, folder + "/content/");
    for (const Ref<Resource>& resource : ResourcesOf(*loading_ad)) {
        resource->do_not_age = true;
        resource->TryLoad();
    }
    // Put back straight after the loop, so that resources of the branch which start to load later
    // look in their own folder again.
    Config::resources_path = branch_folder;
}

void Advertising::ShowPlayableAdWhenLoaded()
{
    // `STAT_LOADING` alone holds the ad back; a resource in any other state counts as settled. One
    // that is still loading ends the check until the next frame.
    for (const Ref<Resource>& resource : ResourcesOf(*loading_ad))
        if (resource->state == Resource::STAT_LOADING)
            return;
    // The exchange empties `loading_ad` before `Show` is called, so the next `Update` doesn't show
    // the ad again. The temporary keeps the data, and with it the id, alive until the call is
    // over.
    PlayableAdController::Show(std::exchange(loading_ad, nullptr)->game_ad_id);
}

} // namespace Showroom
