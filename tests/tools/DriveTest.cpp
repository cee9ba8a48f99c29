/*
 * Runs the drive program as a separate process and judges it by its exit code, its printed output
 * and the files it leaves behind. Each test hands a script to Drive, which writes it into the
 * fixture's temporary folder, starts the program on it through the shell and waits for the end.
 * Results land in a subfolder that the test can choose, so the outcomes of several runs can be
 * compared afterwards. The folder is made before a test starts and removed with all its content
 * when the fixture goes.
 */
#include "ProjectFile.h"

#include "runtime/device/Device.h"
#include "runtime/files/Files.h"

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <gtest/gtest.h>
#include <sys/wait.h>

using namespace Runtime;

namespace
{

struct DriveTest : testing::Test
{
    // mkdtemp writes the final name over the six X's in place, so from here on folder holds the
    // real path.
    DriveTest()
    {
        if (!mkdtemp(folder.data()))
            throw Error("no folder for the test");
    }
    ~DriveTest() override { std::filesystem::remove_all(folder); }

    struct Run
    {
        int exit_code = -1;
        std::string output;
    };
    // Every call overwrites the same script file, but files left in the out folder by earlier
    // calls stay. The options are appended as they are, so they must begin with a space.
    Run Drive(const std::string& script, const std::string& out = "out", const std::string& options = "")
    {
        Files::WriteText(folder + "/script", script);
        // The shell joins stderr to stdout here, because popen passes on stdout alone and the
        // tests look for error messages in the output.
        const std::string command = "'" + Device::ProgramFolder() + "/drive' " + folder +
                                    "/script --size 512x384 --out " + folder + "/" + out + options + " 2>&1";
        Run run;
        FILE* output = popen(command.c_str(), "r");
        char part[1024];
        // Reads until the program closes its end, before pclose waits for it; a program with much
        // to say would otherwise block on a full pipe or fail to write. The buffer has no closing
        // zero, hence the count.
        while (size_t count = std::fread(part, 1, sizeof(part), output))
            run.output.append(part, count);
        const int status = pclose(output);
        // An exit status exists only after a normal exit. Death by a signal gives -1, which
        // matches neither the 0 nor the 1 that the tests expect.
        run.exit_code = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
        return run;
    }
    Bytes Out(const std::string& name) { return Files::Read(folder + "/" + name); }

    std::string folder = std::filesystem::temp_directory_path() / "drive-test-XXXXXX";
};

} // namespace

TEST_F(DriveTest, TwoRunsGiveTheSamePictures)
{
    const std::string script = "wait 0.5   # half a second\n\n"
                               "tap 512 300\npress 10 10 2\nmove 20 20 2\nrelease 20 20 2\n"
                               "drag 700 400 200 400 0.2\nkey left\nbackground 3\n"
                               "shot end\ntree end\n";
    // Two out folders keep the second run from overwriting the pictures of the first.
    for (const char* out : {"first", "second"}) {
        const Run run = Drive(script, out);
        ASSERT_EQ(run.exit_code, 0) << run.output;
        EXPECT_NE(run.output.find("beats"), std::string::npos) << run.output;
    }
    EXPECT_EQ(Out("first/end.png"), Out("second/end.png"));
    EXPECT_EQ(Out("first/end.txt"), Out("second/end.txt"));
    // Two empty files would be equal too, so this makes sure that the tree has content.
    EXPECT_EQ(Files::ReadText(folder + "/first/end.txt").substr(0, 5), "Stage");
}

TEST_F(DriveTest, GoesTheWholeRoad)
{
    const Run run = Drive(Files::ReadText(ProjectFile("tests/road.drive")));
    EXPECT_EQ(run.exit_code, 0) << run.output;
    // Looks for errors that were printed without changing the exit code.
    EXPECT_EQ(run.output.find("Error:"), std::string::npos) << run.output;
}

TEST_F(DriveTest, OpensASceneFromAnyMoment)
{
    const Run run = Drive("open farm 152295\nuntil \"scene ID: 152295\" 0\n"        // during the intro
                          "open farm nests\nuntil \"scene ID: 152295\" 0\nwait 1\n" // from a scene
                          "drag 606 686 330 410 0.3\nwait 0.7\ndrag 776 686 620 460 0.3\nwait 0.7\n"
                          "drag 436 686 850 500 0.3\nuntil \"template: 25\" 10\n" // it leads back to its map
                          "key back\nopen sea\nuntil \"app title: Under the Sea\" 0\n" // during a fade
                          "close\nwait 3\ntap 512 520\nwait 2\nopen town\nclose\nexpect btn_next_slot\n");
    EXPECT_EQ(run.exit_code, 0) << run.output;
    EXPECT_EQ(run.output.find("Error:"), std::string::npos) << run.output;
}

TEST_F(DriveTest, SkipsTheDateAndKeepsItOverARestart)
{
    // The home folder lies within the temporary one, so the stores outlast the restart inside the
    // script but not the test.
    const Run run = Drive("skip 8640000\nrestart\nopen farm map\n", "out", " --home " + folder + "/home");
    ASSERT_EQ(run.exit_code, 0) << run.output;
    std::string saved; // holds the time of the visit
    // The order and names of the stores don't matter, since their texts are joined before the
    // search.
    for (const auto& store : std::filesystem::directory_iterator(folder + "/home/stores"))
        saved += Files::ReadText(store.path());
    EXPECT_NE(saved.find("799781,17086400"), std::string::npos) << saved;
}

TEST_F(DriveTest, CountsLateBeatsOnlyWhenItDrawsAll)
{
    // The leading line break lets "late" match only at the start of a line.
    EXPECT_EQ(Drive("wait 0.2").output.find("\nlate "), std::string::npos);
    const std::string output = Drive("wait 0.2", "out", " --draw-all").output;
    EXPECT_NE(output.find("\nlate "), std::string::npos) << output;
    EXPECT_NE(output.find("beats   13, 13 drawn"), std::string::npos) << output;
}

TEST_F(DriveTest, MeasuresOneScene)
{
    const Run run = Drive("measure farm nests 1\nmeasure farm bonus 1");
    EXPECT_EQ(run.exit_code, 0) << run.output;
    EXPECT_NE(run.output.find("scene   farm \"nests\"\nbeats   "), std::string::npos) << run.output;
}

TEST_F(DriveTest, SoaksInRoundsAndPrintsTheHeapUnderTheSanitizers)
{
    const Run run = Drive("soak 1 2 1 house");
    EXPECT_EQ(run.exit_code, 0) << run.output;
    // Finds the report first, then the number after its "heap ", which is 5 characters long: from
    // "heap 42.5" atof would read 42.5. The assertion has to come between, as the position is of
    // no use when the report wasn't found.
    const size_t heap = run.output.find("0 errors so far, heap ");
    ASSERT_NE(heap, std::string::npos) << run.output;
    EXPECT_GT(std::atof(run.output.c_str() + run.output.find("heap ", heap) + 5), 1) << run.output;
}

TEST_F(DriveTest, NamesTheLineThatFailed)
{
    struct
    {
        const char* script;
        const char* said;
    } const cases[] = {
        {"# nothing here\nexpect btn_next", "line 2: expect btn_next: "},
        {"expect btn_next\nrestart\nshot early", "line 1: expect btn_next: "},
        {"until \"no such line\" 0.1", "line 1: until "},
        {"key back\nbackground 130", "line 2: background 130: the hub has closed itself"},
        {"open moon", "line 1: open moon: the list has no branch"},
        {"open farm moon", "line 1: open farm moon: the branch has no such scene, only "},
        // What is wrong with the script itself is said before anything runs.
        {"shot early\nfly 3", "line 2: fly 3: there is no command"},
        {"shot early\ntap 1", "line 2: "},
        {"shot early\ntap 1 2 3 4", "line 2: "},
        {"shot early\nwait soon", "line 2: "},
        {"shot early\nkey nothing", "line 2: "},
        {"shot early\nshot ../up", "line 2: "},
        {"shot early\nexpect \"open", "line 2: "},
    };
    for (const auto& wrong : cases) {
        const Run run = Drive(wrong.script);
        EXPECT_EQ(run.exit_code, 1) << wrong.script;
        EXPECT_NE(run.output.find(wrong.said), std::string::npos) << run.output;
        EXPECT_FALSE(Files::Exists(folder + "/out/early.png")) << wrong.script;
    }
}
