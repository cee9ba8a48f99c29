#include "ProjectFile.h"
#include "TemporaryFolder.h"

#include "runtime/base/Text.h"
#include "runtime/device/Device.h"

#include <gtest/gtest.h>

using namespace Runtime;

namespace
{

const std::string SCRIPTS = ProjectFile("tests/showroom");
const std::string ENDING = ".drive";

/// Returns the names of all scripts, without their ending.
std::vector<std::string> ScriptNames()
{
    std::vector<std::string> names;
    for (const Files::Entry& entry : Files::List(SCRIPTS))
        if (entry.name.ends_with(ENDING))
            names.push_back(entry.name.substr(0, entry.name.size() - ENDING.size()));
    return names;
}

using ShowroomTest = testing::TestWithParam<std::string>;

} // namespace

/// A script is named after its room: "game.drive" or "game-shop.drive".
TEST_P(ShowroomTest, RunsToItsEndWithoutAnError)
{
    const TemporaryFolder out;
    const std::string room = GetParam().substr(0, GetParam().find('-'));
    const std::string command = "'" + Device::ProgramFolder() + "/showroom' '" + SCRIPTS + "/" + GetParam() +
                                ENDING + "' --room " + room + " --size 512x384 --out " + out.path + " >" +
                                out / "log" + " 2>&1";
    const int status = std::system(command.c_str());
    const std::string log = Files::ReadText(out / "log");
    EXPECT_EQ(status, 0) << log;
    // What the two documents log for an error in a frame step, and the runtime for one in a listener.
    for (const char* sign : {"Showroom: an error", "Quibbo state:", "Error: Error: ", "Error: TypeError: "})
        EXPECT_EQ(log.find(sign), std::string::npos) << log;
    EXPECT_EQ(log.find("sample-secret"), std::string::npos) << "an ad network's key is in the log";
}

INSTANTIATE_TEST_SUITE_P(Scripts, ShowroomTest, testing::ValuesIn(ScriptNames()),
                         [](const auto& script) { return Text::Replace(script.param, "-", "_"); });
