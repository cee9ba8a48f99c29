/*
 * Checks how the playing area is fitted to a screen and how the configuration and the list of
 * games are read. The results are kept in statics, so the fixture sets a known start and puts the
 * size back for whatever test runs next. Loading takes a few beats: a test writes an XML file,
 * asks for the load and lets the application run before it looks.
 */
#include "core/Storage/Data.h"

#include "core/Configuration/Config.h"
#include "core/QuietLog.h"
#include "data/AppData/AppConfig.h"
#include "data/AppData/AppData.h"

#include "runtime/TestApplication.h"

#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm;
using Kivoro::AppConfig;

namespace
{

struct DataTest : testing::Test
{
    DataTest()
    {
        Data::current_app = nullptr;
        Data::max_width = 3160;
    }
    ~DataTest() override
    {
        Data::SetSize(1024, 768);
        Data::current_app = nullptr;
        Data::apps.clear();
    }

    QuietLog quiet;
};

} // namespace

TEST_F(DataTest, MeasuresScreensOfAllShapes)
{
    struct Case
    {
        double width, height, max_width;
        double border_x, border_y;
        int left, right, top, bottom, final_width, final_height;
    };
    // The basic area is 1024 by 768, and what the screen has beyond it becomes border. 1920 by
    // 1080 scales to 1365.33 by 768, so each side gets (1365.33 - 1024) / 2 = 170.67. The width
    // stops at half of `max_width`: 2400 by 1080 would give 1706.67 but is held to 3160 / 2 =
    // 1580.
    const Case cases[] = {
        {1024, 768, 3160, 0, 0, 0, 1024, 0, 768, 1024, 768},
        {2048, 1536, 3160, 0, 0, 0, 1024, 0, 768, 1024, 768},
        {1920, 1080, 3160, 170.67, 0, -170, 1194, 0, 768, 1365, 768},
        {2400, 1080, 3160, 278, 0, -278, 1302, 0, 768, 1580, 768},
        {2400, 1080, 2732, 171, 0, -171, 1195, 0, 768, 1366, 768},
        {2400, 1080, 2728, 170, 0, -170, 1194, 0, 768, 1364, 768},
        {1280, 1024, 3160, 0, 25.6, 0, 1024, -25, 793, 1024, 819},
    };
    for (const Case& c : cases) {
        Data::max_width = c.max_width;
        Data::SetSize(c.width, c.height);
        EXPECT_NEAR(Data::border_x, c.border_x, 0.01);
        EXPECT_NEAR(Data::border_y, c.border_y, 0.01);
        // These whole numbers are cut toward zero: 1194.67 gives 1194 and -25.6 gives -25.
        EXPECT_EQ(Data::min_x_border, c.left);
        EXPECT_EQ(Data::max_x_border, c.right);
        EXPECT_EQ(Data::min_y_border, c.top);
        EXPECT_EQ(Data::max_y_border, c.bottom);
        EXPECT_EQ(Data::final_width, c.final_width);
        EXPECT_EQ(Data::final_height, c.final_height);
    }
}

TEST_F(DataTest, MeasuresTheRealScreen)
{
    TestApplication test(768, 1366);
    Data::CalcSize();
    // The longer side counts as the width, even on an upright screen.
    EXPECT_EQ(Data::size_x, 1366);
    Data::current_app = Make<Kivoro::AppData>();
    // Half of 2728 is 1364, a little less than the screen, so the border is (1364 - 1024) / 2 =
    // 170 and not 171.
    Data::current_app->background_size = 2728;
    Data::CalcSize();
    EXPECT_EQ(Data::border_x, 170);

    EXPECT_EQ(Data::GetTime(), 1700000000);
    EXPECT_EQ(Data::GetDay(), 2); // a Tuesday
    test.application->Beat(5 * 24 * 3600);
    // Five days after Tuesday is Sunday, which counts as 7 and not 0.
    EXPECT_EQ(Data::GetDay(), 7);
}

TEST_F(DataTest, PlacesNativeViewsOnTheScreen)
{
    TestApplication test(1366, 768);
    // x moves right by the border, (1366 - 1024) / 2 = 171; the rest stays, as the scale is 1.
    EXPECT_EQ(Data::GetViewPort(10, 20, 30, 40), (Rect{181, 20, 30, 40}));
}

TEST_F(DataTest, ReadsTheConfigurationOfTheBuild)
{
    TestApplication test;
    AppConfig::initialized = false;
    Data::LoadAppConfig();
    test.Beat(2);
    EXPECT_FALSE(AppConfig::initialized); // there is no file

    const auto read = [&](const std::string& xml) {
        Files::WriteText(test.folder + "/app/app_config.xml", xml);
        Data::LoadAppConfig();
        test.Beat(2);
    };
    read("<data><settings><build_version>305</build_version><production_app_id>3x</production_app_id>"
         "<crash_reporter_name>(X)</crash_reporter_name></settings></data>");
    EXPECT_EQ(AppConfig::BuildVersion(), 305);
    // "3x" is not a whole number and reads as 0.
    EXPECT_EQ(AppConfig::ProductionAppId(), 0);
    EXPECT_EQ(AppConfig::CrashReporterName(), " (X)");
    // Values are also found outside `settings`, and a fraction is cut. The empty name brings back
    // the default instead of keeping the name read before.
    read("<data><build_version>306.9</build_version><crash_reporter_name/></data>");
    EXPECT_EQ(AppConfig::BuildVersion(), 306);
    EXPECT_EQ(AppConfig::CrashReporterName(), " (Quibbo)");
}

TEST_F(DataTest, ReadsAListOfGamesFromItsOwnFolder)
{
    TestApplication test;
    Files::WriteText(test.folder + "/home/com.velm.list/resources/app_data.xml",
                     "<data><app_data><id>3</id><title>Garden</title></app_data>"
                     "<app_data><id>4</id><title>Beach</title></app_data>"
                     "<app_data><id>3</id><title>Twin</title></app_data></data>");
    Data::LoadQuibboAppList("com.velm.list");
    EXPECT_FALSE(Data::loaded);
    test.Beat(2);
    EXPECT_TRUE(Data::loaded);
    // The second game with id 3 is dropped, and the first in the list becomes the current one.
    EXPECT_EQ(Data::apps.size(), 2u);
    EXPECT_EQ(Data::current_app->title, "Garden");
    EXPECT_EQ(Data::GetApp(4)->title, "Beach");
    EXPECT_FALSE(Data::GetApp(5));

    // As a path this would lead to the same file by way of the parent folder, but it yields no
    // games. `loaded` still becomes true, so whoever waits for it can go on.
    Data::LoadQuibboAppList("../home/com.velm.list");
    test.Beat(5);
    EXPECT_TRUE(Data::loaded && Data::apps.empty());
}
