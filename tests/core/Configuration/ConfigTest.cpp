/*
 * Tests the static settings: how a device code sets the platform, which fields the console can
 * read, how server names become addresses, and how the application exits after a delay. These
 * settings are shared by all tests in the program, so tests put back or clear some of what they
 * change.
 */
#include "core/Configuration/Config.h"

#include "ProjectFile.h"
#include "core/Configuration/MakerSettings.h"
#include "core/Configuration/QuibboConfig.h"
#include "core/Controllers/ApplicationController.h"
#include "core/QuietLog.h"
#include "core/Storage/Data.h"

#include "runtime/TestApplication.h"
#include "runtime/base/Text.h"

#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm;

TEST(ConfigTest, KnowsTheDeviceByItsCode)
{
    struct Case
    {
        const char* code;
        int app_type, device;
        const char* platform;
    };
    // The code "lin" stands for no known device, so its platform name depends on the application
    // type: "android" for an application and "web" for a remote.
    const Case cases[] = {{"ios", Config::APP_TYPE_APPLICATION, Config::DEVICE_IOS, "ios"},
                          {"and", Config::APP_TYPE_APPLICATION, Config::DEVICE_AND, "android"},
                          {"win", Config::APP_TYPE_APPLICATION, Config::DEVICE_WIN, "web"},
                          {"lin", Config::APP_TYPE_APPLICATION, Config::DEVICE_UNKNOWN, "android"},
                          {"lin", Config::APP_TYPE_REMOTE, Config::DEVICE_UNKNOWN, "web"}};
    for (const Case& c : cases) {
        // The type has to be set first, because SetDeviceName reads it to choose the platform
        // name.
        Config::app_type = c.app_type;
        Config::SetDeviceName(c.code);
        EXPECT_EQ(Config::device, c.device) << c.code;
        EXPECT_EQ(Config::platform_name, c.platform) << c.code;
        EXPECT_EQ(Config::device_name, c.code);
    }
    // The last case leaves the remote type behind, which would carry over into later tests.
    Config::app_type = Config::APP_TYPE_APPLICATION;
}

/// A field that was added to a header alone could not be read in the debug console.
TEST(ConfigTest, NamesEveryFieldForTheConsole)
{
    const auto expect_all = [](const std::string& header, auto value_of) {
        int count = 0;
        const std::string text = Files::ReadText(ProjectFile("src/core/" + header));
        for (const std::string& line : Text::Split(text, "\n")) {
            // Cuts the line before its value, end or parameters: "static double a = 1;" leaves
            // "static double a", whose last word is the name. A cut at a bracket means a function,
            // which is skipped. If nothing is found the whole line remains, and reading the
            // character at its size is still allowed.
            const std::string declaration = line.substr(0, line.find_first_of("=;("));
            if (!line.starts_with("    static ") || line[declaration.size()] == '(')
                continue;
            const std::string name(Text::Split(Text::Trim(declaration), " ").back());
            EXPECT_TRUE(value_of(name)) << name;
            count++;
        }
        // Without a minimum, a header that reads as empty or is indented differently would pass
        // with no name checked.
        EXPECT_GT(count, 25);
    };
    expect_all("Configuration/Config.h", Config::ValueOf);
    expect_all("Storage/Data.h", Data::ValueOf);

    EXPECT_EQ(Config::ValueOf("exp_increment"), "1.5");
    // A known field without a value reads as "null", whereas an unknown name gives no result at
    // all.
    EXPECT_EQ(Config::ValueOf("country"), "null");
    EXPECT_FALSE(Config::ValueOf("countr"));
    // The console must not show the token itself, only that there is one.
    Config::token = "secret";
    EXPECT_EQ(Config::ValueOf("token"), "***");
    Config::token.clear();
}

TEST(MakerSettingsTest, PutsServersIntoTheAddresses)
{
    TestApplication test;
    const QuietLog quiet;
    Files::WriteText(test.folder + "/app/settings.xml",
                     "<settings><servers><api>api.example.org</api><tracker>http://localhost:8080</tracker>"
                     "</servers><credit_code>abc</credit_code></settings>");
    MakerSettings::Load();
    EXPECT_EQ(Config::base_url, "https://api.example.org/v3/");
    EXPECT_EQ(QuibboConfig::base_url, "https://api.example.org/v3/");
    EXPECT_EQ(Config::ad_tracker_url, "http://localhost:8080/ad_tracker.php");
    EXPECT_EQ(Config::config_url, "");
    EXPECT_EQ(MakerSettings::credit_code, "abc");

    // Loading without the file must clear what the first load set.
    Files::Delete(test.folder + "/app/settings.xml");
    MakerSettings::Load();
    EXPECT_EQ(Config::base_url, "");
    EXPECT_EQ(MakerSettings::credit_code, "");

    // The scheme has to stand at the start; an address further inside the text does not count.
    EXPECT_EQ(MakerSettings::Askable("https://a.b/c?d"), "https://a.b/c?d");
    EXPECT_EQ(MakerSettings::Askable("com.quibbo.app.android.xml?from=http://a.b"), "");
}

TEST(ApplicationControllerTest, LeavesTimeToFinish)
{
    struct Listener : Object
    {
        void OnExit() { calls++; }
        int calls = 0;
    };
    TestApplication test;
    const auto listener = Make<Listener>();
    ApplicationController::AddEventListener(ApplicationController::EXITING, {listener, &Listener::OnExit});
    ApplicationController::Exit();
    // The second call must not notify the listener again.
    ApplicationController::Exit();
    EXPECT_EQ(listener->calls, 1);
    // The application is still running after 29 beats and exiting after 31, which leaves listeners
    // time to finish their work.
    test.Beat(29);
    EXPECT_FALSE(test.application->IsExiting());
    test.Beat(2);
    EXPECT_TRUE(test.application->IsExiting());
}
