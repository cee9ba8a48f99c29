/*
 * Runs a whole hub against a test server whose configuration is full of ads, and checks that none
 * of them comes through. The served sample reaches the hub by way of settings.xml; the test then
 * opens a shortcut, completes the game and looks for traces of ads in the answer of ShowAd, the
 * list of services, the ad library's parent and the requests the server received.
 */
#include "ProjectFile.h"
#include "ads/Ads/AdServicesState.h"
#include "core/TestServer.h"
#include "drive/Shortcuts.h"
#include "hub/WholeHub.h"
#include "showroom/game/AdLibraries.h"
#include "telemetry/ConfigLoader.h"

#include "runtime/base/Text.h"

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

TEST(HubWithoutAdsTest, IgnoresAConfigurationFullOfAds)
{
    // Made before the server and the hub and so destroyed after them, since locals go in reverse
    // order.
    const Kept rates(Config::show_rate_us), privacy(Config::show_privacy_policy),
        tracks(Config::tracker_enabled);
    const Kept forces(Config::playable_ad_force_time), counts(Config::playable_ad_show_countdown);
    const Kept debugs(Config::dravik_debug_mode);
    const Kept seconds(Config::playable_ad_time);
    const Kept notifications(Config::notification_list);
    const Kept country(Config::country), address(Config::config_url), tracker(Config::tracker_url),
        ad_tracker(Config::ad_tracker_url);
    const Kept loader(ConfigLoader::state);
    const std::string sample =
        Files::ReadText(ProjectFile("tools/showroom/samples/game/configuration/configuration.xml"));
    // With the sample's delay of 60 a missing ad could simply be one that is not due yet.
    TestServer server({{.body = Text::Replace(sample, "<first_ad_delay>60", "<first_ad_delay>0")}});

    WholeHub whole;
    whole.Ship("branches");
    Files::WriteText(whole.test.folder + "/app/settings.xml",
                     "<settings><servers><configuration>" + server.address + "c</configuration><tracker>" +
                         server.address + "t</tracker></servers></settings>");
    const auto libraries = Make<Showroom::AdLibraries>(whole.test.stage);
    whole.Start();
    Drive::Shortcuts shortcuts(*whole.hub, [&] { whole.Play(); });
    shortcuts.Open("farm", "meadow");
    // An ASSERT, because without a loaded configuration the absence of ads below would prove
    // nothing.
    ASSERT_EQ(ConfigLoader::state, ConfigLoader::STAT_LOADED);
    whole.Play(300);
    shortcuts.Window()->GameCompleted();
    whole.WaitForScene();

    EXPECT_FALSE(AdServices::ShowAd(AdLocation::KEYWORD_MOVIE_THEATER));
    EXPECT_TRUE(ad_manager.ad_services.empty());
    EXPECT_FALSE(libraries->ad->Parent());
    for (const httplib::Request& request : server.Requests())
        EXPECT_EQ(request.target.find("ad_tracker"), std::string::npos) << request.target;
}
