/*
 * Drives the debug console and the credit watermark through the same taps and key presses a player
 * would make, and reads their answers from the log and the stage. Each console test starts with
 * `Open`, which taps the console into waiting for its code, and goes on with `Ask`, which types
 * one line and returns what was logged for it. Time passes only through `Beat`, so the timeouts
 * are counted in beats, 60 to the second. Configuration, log and stored values are static and
 * shared between tests, which is why the tests hold some of them in `Kept` objects.
 */
#include "core/Debugging/DebugConsole.h"

#include "Kept.h"
#include "core/Configuration/Config.h"
#include "core/Configuration/MakerSettings.h"
#include "core/Debugging/Watermark.h"
#include "core/HeardLog.h"
#include "core/Storage/Data.h"

#include "runtime/TestApplication.h"
#include "runtime/data/Digest.h"
#include "runtime/files/Store.h"
#include "runtime/input/Input.h"

#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm;

namespace
{

/// Types as a keyboard does: "\b" is Backspace, "\n" Enter and "^" Shift.
void Type(TestApplication& test, const std::string& keys)
{
    // A letter goes out with its upper-case key code but its own character, as in 'a' with the
    // code of 'A'. Shift carries the character 0, since it writes nothing. The keys are queued
    // together and get a single beat at the end.
    for (const char key : keys)
        Input::KeyPress(key == '\n'  ? Key::ENTER
                        : key == '^' ? Key::SHIFT
                                     : std::toupper(key),
                        key == '^' ? 0 : key);
    test.Beat();
}

struct DebugConsoleTest : testing::Test
{
    // The members are constructed before this body runs, so `digest` is handed the setting before
    // it is overwritten here. The setting holds the digest of a digest, not that of the code
    // itself.
    DebugConsoleTest() { MakerSettings::console_digest = Md5(Md5("sesame")); }
    ~DebugConsoleTest() override { ErrorLog::SetEnabled(false); }

    void Tap(int count, Point at = {100, 70})
    {
        for (int i = 0; i < count; i++) {
            Input::TouchBegin(1, at);
            Input::TouchEnd(1, at);
            test.Beat();
        }
    }
    // The first tap lies far from the others and ends any row begun earlier. Without it, taps left
    // over from a previous opening would spoil the count of seven.
    void Open()
    {
        Tap(1, {500, 500});
        Tap(7);
    }
    // The log is emptied first, so the result holds only what this one line caused.
    std::string Ask(const std::string& line)
    {
        log.text.clear();
        Type(test, line + "\n");
        return log.text;
    }

    // Declared first, so it is destroyed last: its hook keeps a pointer to it and may be called
    // for as long as the application and the console live.
    HeardLog log;
    TestApplication test;
    Kept<std::string> digest{MakerSettings::console_digest};
    Ref<DebugConsole> console = DebugConsole::Init(test.stage);
};

} // namespace

TEST_F(DebugConsoleTest, SevenTapsInARowAndTheCodeOpenIt)
{
    Tap(6);
    // Ten pixels aside is already another place and starts the row anew. The six taps after it
    // therefore don't open the console, and the seventh does.
    Tap(1, {110, 70});
    Tap(6);
    EXPECT_EQ(DebugConsole::state, DebugConsole::STAT_WAITING);
    Tap(1);
    EXPECT_TRUE(console->t_text->IsOnStage());
    EXPECT_EQ(Ask("echo in"), ""); // a wrong code
    EXPECT_FALSE(console->t_text->IsOnStage());
    // After a wrong code, seven more taps at the same place are not enough. `Open` below succeeds
    // because it taps elsewhere first.
    Tap(7);
    EXPECT_EQ(DebugConsole::state, DebugConsole::STAT_WAITING);

    Open();
    EXPECT_EQ(Ask("sesame"),
              "DebugConsole activated, type \"show commands\" to show available commands. v305.28\n");
    EXPECT_TRUE(Config::debug);
    // Longer than the wait for a code lasts, which shows that the timeout no longer applies once
    // the console is active.
    test.Beat(22 * 60);
    EXPECT_EQ(DebugConsole::state, DebugConsole::STAT_ACTIVE);
    const std::string status = console->fps_text->Text();
    // The 7 skips the length of ", FPS: ", so the number behind it is parsed.
    EXPECT_NEAR(std::stod(status.substr(status.find(", FPS: ") + 7)), 60, 0.11) << status;
    Ask("close");
    EXPECT_FALSE(Config::debug || console->fps_text->IsOnStage());
}

TEST_F(DebugConsoleTest, ItClosesWithoutACodeAndStaysShutWithoutADigest)
{
    Open();
    // The console still waits after 1200 beats and has given up by 1270, so the limit lies a
    // little above 20 seconds.
    test.Beat(20 * 60);
    EXPECT_EQ(DebugConsole::state, DebugConsole::STAT_CODE_INPUT);
    test.Beat(70);
    EXPECT_EQ(DebugConsole::state, DebugConsole::STAT_WAITING);
    MakerSettings::console_digest = "";
    Open();
    EXPECT_EQ(DebugConsole::state, DebugConsole::STAT_WAITING);
}

TEST_F(DebugConsoleTest, CommandsAnswerInTheLog)
{
    Kept token(Config::token);
    Kept arrows(Config::navigation_arrows_enabled), preview(Config::scene_testing);
    Config::token = "secret";
    Open();
    Ask("sesame");
    // The order matters, since a `get config` line reads what the `show arrows` or `scene testing`
    // line before it has set. One space ends the command and the rest is its parameter, so "echo
    // two" answers with a leading space. Names lose their spaces ("a b" becomes "ab"), and a
    // number ends at the first other character ("12abc" gives 12). For the arrows 2 counts as true
    // and "x" as false, but scene testing is false after 2.
    const std::pair<const char*, const char*> CASES[] = {
        {"echo  two", " two\n"},
        {"echo", "DebugConsole.ParseCommand command not found: echo\n"},
        {"flush it all", ""},
        {"add coins 12abc", "Add coins: 12\n"},
        {"get data  default_width", "Data.default_width: 1024\n"},
        {"get data a b", "Data.ab not existing or private!\n"},
        {"get data ", ""},
        {"show arrows 2", ""},
        {"get config navigation_arrows_enabled", "Config.navigation_arrows_enabled: true\n"},
        {"show arrows x", ""},
        {"get config navigation_arrows_enabled", "Config.navigation_arrows_enabled: false\n"},
        {"scene testing 2", ""},
        {"get config scene_testing", "Config.scene_testing: false\n"},
        {"ads  status", "Unrecognised 'ads' command param:  status\n"},
        {"test", ""}, // without a branch
    };
    for (const auto& [line, answer] : CASES)
        EXPECT_EQ(Ask(line), answer) << line;
    EXPECT_EQ(Ask("get config token").find("secret"), std::string::npos);

    Ask("show commands");
    EXPECT_EQ(log.Count("\n"), 23);
    EXPECT_EQ(log.Count("\necho (param)\nflush\n"), 1);
    // "test" was accepted above without a complaint, yet the list doesn't name it.
    EXPECT_EQ(log.Count("\ntest\n"), 0);

    EXPECT_NE(Ask("generate error").find("Fake error"), std::string::npos);
    EXPECT_EQ(console->t_text->Text(), "generate error");
    // The flag stays set after this test; the `HeardLog` of the next one clears it.
    EXPECT_TRUE(ErrorLog::fatal_error);
}

TEST_F(DebugConsoleTest, DebugModeIsKeptForTheNextRun)
{
    for (const bool shown : {true, false}) {
        Open();
        Ask("sesame");
        Ask(shown ? "debug show" : "debug hide");
        Ask("close");
        Store::Reset();
        // Set to the opposite of what is expected, so the right value can only come from what
        // `Init` reads back.
        Config::debug = !shown;
        console = DebugConsole::Init(test.stage);
        EXPECT_EQ(Config::debug, shown);
    }
}

TEST(WatermarkTest, BackspaceAndTheCodeShowItForSevenSeconds)
{
    TestApplication test;
    Kept code(MakerSettings::credit_code);
    MakerSettings::credit_code = "1234";
    Watermark::Init(test.stage);
    // The watermark stays from line to line, so each case builds on the one before. The code
    // counts only directly after Backspace, and Shift in between spoils it. Another Backspace
    // leaves a shown watermark alone, but the "1" after it hides it while already counting as the
    // first digit, so "234" completes the code and shows it again.
    const std::pair<const char*, bool> CASES[] = {{"1234", false}, {"\b12^34", false}, {"\b1234", true},
                                                  {"\b", true},    {"1", false},       {"234", true},
                                                  {"5", false},    {"\b1234", true}};
    for (const auto& [keys, shown] : CASES) {
        Type(test, keys);
        EXPECT_EQ(test.stage->Count(), int(shown)) << keys;
    }
    // `Type` has run one beat already, so 401 have passed here and 426 after the next step. Seven
    // seconds are 420.
    test.Beat(400);
    EXPECT_EQ(test.stage->Count(), 1);
    test.Beat(25);
    EXPECT_EQ(test.stage->Count(), 0);

    MakerSettings::credit_code = "";
    Type(test, "\b\b^");
    EXPECT_EQ(test.stage->Count(), 0);
}
