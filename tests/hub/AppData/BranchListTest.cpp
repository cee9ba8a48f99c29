#include "Kept.h"
#include "core/Configuration/QuibboConfig.h"
#include "core/HeardLog.h"
#include "core/TestServer.h"
#include "core/UI/Art.h"
#include "core/UI/GlobalMessage.h"
#include "hub/AppData/BGLManagerLibrary.h"
#include "hub/AppData/BranchManager.h"
#include "hub/AppData/DataManager.h"
#include "hub/EntryPoints.h"

#include "runtime/TestApplication.h"
#include "runtime/base/Text.h"
#include "runtime/files/Archive.h"
#include "runtime/files/Store.h"

#include <cmath>
#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm;
using namespace Velm::Bumbleglen;

namespace
{

const std::string DOCUMENT = "<app_data><title>Farm</title><template_data/></app_data>";
const std::string TOAST = "Please check your internet connection and try again.";

// The result is text because it serves as the body of a server's answer. Both conversions use
// iterators, so zero bytes inside the archive survive.
std::string Package(const std::vector<std::pair<std::string, std::string>>& files)
{
    std::vector<std::pair<std::string, Bytes>> entries;
    for (const auto& [name, text] : files)
        entries.emplace_back(name, Bytes(text.begin(), text.end()));
    const Bytes bytes = MakeArchive(entries);
    return {bytes.begin(), bytes.end()};
}

// The picture beside the document lets a test check that resources arrive too. A folder such as
// "any folder/" goes in front of both names, so that the document does not lie at the top of the
// archive.
std::string GoodPackage(const std::string& folder = "")
{
    return Package({{folder + "app_data.xml", DOCUMENT}, {folder + "content/cow.png", "moo"}});
}

/// The other keys as JSON.
std::string Entry(const std::string& keyword, const std::string& keys = R"("updated": "1")")
{
    // Keyword and keys go into the JSON as they are, so the caller does the escaping: "e\\\\f" in
    // C++ is e\\f in the JSON and e\f once parsed.
    return R"({"keyword": ")" + keyword + "\", " + keys + "}";
}

std::string Remote(const std::string& keyword, const std::string& url)
{
    return Entry(keyword, R"("updated": "1", "url": ")" + url + "\"");
}

std::string List(const std::vector<std::string>& entries)
{
    return R"({"branches": [)" + Text::Join(entries, ",") + "]}";
}

/// Takes the shell's place.
struct Shell : Object
{
    // Sets in_play as an opened branch has it. Nothing here takes it back, so a test that plays a
    // branch several times does that itself.
    void Open(const Ref<BranchData>& branch)
    {
        opened.push_back(branch->keyword);
        branch->in_play = true;
    }
    std::vector<std::string> opened;
};

struct BranchListTest : testing::Test
{
    // The members are made before this body runs: address has taken hold of the setting before it
    // is emptied, and shell exists when the hook is bound to it.
    BranchListTest()
    {
        QuibboConfig::url_branch_list = "";
        Quibbo::Hooks::open_branch = {shell, &Shell::Open};
    }
    // Runs before the members are destroyed, so the manager is reset while the application and the
    // shell still exist.
    ~BranchListTest() override { BranchManager::Reset(); }

    void Ship(const std::string& name, const std::string& text)
    {
        Files::WriteText(test.folder + "/app/" + name, text);
    }
    // Replaces only the shipped list. What earlier starts have left under home stays, which is
    // what tests of a second start rely on.
    void Start(const std::string& shipped_list)
    {
        Ship("branch_data.json", shipped_list);
        Restart();
    }
    // Stands for closing the hub and starting it again within one process. The stores are reset
    // before Init, so that the manager begins with what was kept, and the beats at the end let the
    // server's list come in.
    void Restart()
    {
        Store::Reset();
        BranchManager::Init();
        Run();
    }
    // One call gives the manager 8/60, about 0.13 seconds. Answers that take longer need several
    // calls.
    void Run()
    {
        for (int i = 0; i < 8; i++) {
            test.Beat();
            BranchManager::Update(1.0 / 60);
        }
    }
    // Keeps the manager's order, so a comparison checks the order of the branches as well as their
    // names.
    static std::string Keywords()
    {
        std::vector<std::string> keywords;
        for (const auto& branch : BranchManager::branches)
            keywords.push_back(branch->keyword);
        return Text::Join(keywords, " ");
    }
    // Inside this class the method hides the template of the same name, so the members below have
    // to write ::Kept.
    std::string Kept(const std::string& name) const { return test.folder + "/home/branches/" + name; }
    bool LeftNothingBehind() const { return Files::List(Kept(".work")).empty(); }

    HeardLog log;
    TestApplication test;
    Art art;
    ::Kept<std::string> address{QuibboConfig::url_branch_list};
    ::Kept<double> patience{BGLManagerLibrary::longest_silence};
    const Ref<Shell> shell = Make<Shell>();
    const Ref<Clip> toast = Symbol::Named("Velm.GlobalMessage").New();
};

using Names = std::vector<std::string>;

} // namespace

TEST_F(BranchListTest, TheShippedListIsCleanedAndKeptForLaterStarts)
{
    TestServer server;
    QuibboConfig::url_branch_list = server.address;
    // Three entries share the keyword a: 7 replaces 5, but the later 7 does not replace an equal
    // one, so the title is "second". Names with path characters, a leading dot or a zero character
    // are dropped, as are the empty name and the bare number.
    Start(List({Entry("a", R"("updated": "5", "title": "first")"), Entry("../up"), Entry(".work"), Entry(""),
                Entry("a", R"("updated": "7", "title": "second", "version": "12b", "isLocal": "1")"),
                Entry("c:d"), Entry("e\\\\f"), Entry("g\\u0000"), "17", Entry("b", R"("updated": "soon")"),
                Entry("a", R"("updated": "7", "title": "third")")}));
    for (int start = 0; start < 2; start++) {
        ASSERT_EQ(Keywords(), "a b");
        const auto a = BranchManager::GetBranch("a");
        EXPECT_EQ(a->title, "second");
        // Comes from "12b": the digits in front count and the rest is ignored.
        EXPECT_EQ(a->min_version, 12);
        EXPECT_EQ(a->updated, 7);
        EXPECT_TRUE(a->is_local);
        // "soon" is no number. It becomes NaN and does not cost the branch its place in the list.
        EXPECT_TRUE(std::isnan(BranchManager::GetBranch("b")->updated));
        // With an address set for the list, a later shipped list is not taken over: the second
        // round still expects a and b.
        Start(List({Entry("newer")}));
    }
}

TEST_F(BranchListTest, WithoutAServerANewerHubBringsItsNewBranches)
{
    Start(List({Entry("farm")}));
    // No address is set here, so the second shipped list adds sea to the farm that is already
    // kept.
    Start(List({Entry("farm"), Entry("sea")}));
    EXPECT_EQ(Keywords(), "farm sea");
}

TEST_F(BranchListTest, WithoutAShippedListThereAreNoBranchesAndTheServerIsNotAsked)
{
    TestServer server;
    QuibboConfig::url_branch_list = server.address;
    Restart();
    // These three and the Restart before them, which finds no list at all, make the four errors
    // counted below.
    for (const char* broken : {"{", "[]", R"({"branches": 3})"})
        Start(broken);
    EXPECT_EQ(log.Count("====== Error while loading Branch Data ======"), 4);
    // The manager does not get past loading without a shipped list, and the request to the server
    // would only come after that.
    EXPECT_EQ(BranchManager::state, BranchManager::STAT_LOADING);
    EXPECT_EQ(server.Count(), 0u);
    EXPECT_FALSE(BranchManager::IsDownloaded("farm"));
}

TEST_F(BranchListTest, TheServersListDropsAddsAndUpdates)
{
    const std::string newer = R"("updated": "2", "title": "new", "isLocal": "0")";
    // The server names added twice. Here the first entry counts, so the title stays empty below
    // although the second entry is newer. The name .. is dropped, and the 500 is meant for the
    // restart at the end.
    TestServer server({{200, List({Entry("added"), Entry("stale", newer), Entry("same"),
                                   Entry("local", newer), Entry("added", newer), Entry("..", newer)})},
                       {500}});
    QuibboConfig::url_branch_list = server.address;
    Ship("branches/local/app_data.xml", DOCUMENT);
    const std::string drawing = Kept("local/content/SmartObj/smartObj_1.png");
    Files::WriteText(drawing, "the child's");
    for (const char* name : {"stale", "same"})
        Files::WriteText(Kept(name) + "/app_data.xml", DOCUMENT);
    // The server does not know dropped, so it goes. The other three keep the order they have here,
    // and added comes after them.
    Start(List({Entry("dropped"), Entry("same"), Entry("stale", R"("updated": "1", "url": "kept")"),
                Entry("local", R"("updated": "1", "isLocal": "1")")}));

    EXPECT_EQ(Keywords(), "same stale local added");
    EXPECT_EQ(server.Count(), 1u);
    EXPECT_EQ(BranchManager::GetBranch("stale")->title, "new");
    // The server's entry brings no url, so the shipped one stays while title and updated change.
    EXPECT_EQ(BranchManager::GetBranch("stale")->url, "kept");
    EXPECT_EQ(BranchManager::GetBranch("added")->title, "");
    EXPECT_TRUE(BranchManager::IsDownloaded("stale"));
    // The drawing lies in the folder that a downloaded copy would use, so a change of the list
    // must leave that folder's contents alone.
    EXPECT_TRUE(Files::Exists(drawing));
    EXPECT_TRUE(BranchManager::IsDownloaded("same"));
    EXPECT_TRUE(BranchManager::IsDownloaded("local"));

    // The server now answers 500, so this list can only be the one kept from its first answer. The
    // isLocal of "0" takes effect with this start.
    Restart();
    EXPECT_EQ(Keywords(), "same stale local added");
    EXPECT_FALSE(BranchManager::IsBranchLocal("local"));
}

TEST_F(BranchListTest, AnOldCopyIsPlayedUntilTheNewOneIsComplete)
{
    const std::string new_document = "<app_data><title>New farm</title><template_data/></app_data>";
    const std::string new_package = Package({{"app_data.xml", new_document}});
    // Six ways to fail: two without a proper answer, a web page in place of an archive, half an
    // archive, and two archives whose document is empty or not closed.
    const std::vector<TestAnswer> failures = {{404},
                                              {TestAnswer::BREAKS_OFF},
                                              {200, "<html>Please log in</html>"},
                                              {200, new_package.substr(0, new_package.size() / 2)},
                                              {200, Package({{"app_data.xml", "<app_data/>"}})},
                                              {200, Package({{"app_data.xml", "<app_data>"}})}};
    for (const bool was_shipped : {false, true}) {
        SCOPED_TRACE(was_shipped);
        std::vector<TestAnswer> answers = failures;
        answers.push_back({200, new_package});
        TestServer packages(answers);
        const std::string newer =
            Entry("farm", R"("updated": "2", "isLocal": "0", "url": ")" + packages.address + "\"");
        TestServer server({{200, List({newer})}});
        QuibboConfig::url_branch_list = server.address;
        const std::string drawing = Kept("farm/content/SmartObj/smartObj_1.png");
        // The round before has left its copy here and its list in the store. Both go, so that each
        // round begins with its own files only.
        Files::Delete(Kept("farm"));
        Files::WriteText(drawing, "the child's");
        Files::WriteText(was_shipped ? test.folder + "/app/branches/farm/app_data.xml"
                                     : Kept("farm/app_data.xml"),
                         DOCUMENT);
        if (!was_shipped)
            Files::WriteText(Kept("farm/.version"), "1");
        // The emptied store has to be written out before Start resets the stores, or the old list
        // could come back from disk.
        Store::Open("branch_data")->Clear();
        Store::FlushAll();
        Start(List({Entry("farm", was_shipped ? R"("updated": "1", "isLocal": "1")" : R"("updated": "1")")}));
        Restart(); // what the list says of shipped branches holds from the next start on

        const auto farm = BranchManager::GetBranch("farm");
        // Clearing opened makes the check see this opening alone. Shell has set in_play, so it is
        // put back to stand for leaving the branch before the next attempt.
        const auto play = [&] {
            shell->opened.clear();
            BranchManager::OpenBranch("farm");
            Run();
            EXPECT_EQ(shell->opened, Names{"farm"});
            farm->in_play = false;
            return farm->app_data_xml.Child("title").Text();
        };
        // Seven plays meet seven answers, six failures and then the good package. Even the seventh
        // shows the old title, because the new copy arrives while the old one is being played.
        for (size_t attempt = 0; attempt <= failures.size(); attempt++)
            EXPECT_EQ(play(), "Farm") << attempt;
        // As long as an old copy can be played, a failed download brings no message.
        EXPECT_EQ(log.Count(TOAST), 0);

        // The new copy has arrived while the old one was playing.
        if (!was_shipped)
            Restart();
        // The branch is looked up anew because a restart may lie between. The downloaded copy is
        // replaced across a restart and the shipped one within the same run, so the two rounds
        // cover both ways.
        BranchManager::GetBranch("farm")->Open();
        Run();
        EXPECT_EQ(BranchManager::GetBranch("farm")->app_data_xml.Child("title").Text(), "New farm");
        EXPECT_EQ(Files::ReadText(drawing), "the child's");
        EXPECT_TRUE(LeftNothingBehind());
        // Nothing more is fetched once the new copy is there.
        EXPECT_EQ(packages.Count(), answers.size());
    }
}

TEST_F(BranchListTest, ACopyThatDoesNotSayItsVersionIsCurrentUntilTheListHasANewerOne)
{
    TestServer packages({{200, GoodPackage()}});
    Files::WriteText(Kept("farm/app_data.xml"),
                     "<app_data><title>Old farm</title><template_data/></app_data>");
    // No .version lies beside the copy, so it passes for as new as the list's 1 and opens without
    // a request.
    Start(List({Remote("farm", packages.address)}));
    BranchManager::OpenBranch("farm");
    Run();
    EXPECT_EQ(shell->opened, Names{"farm"});
    EXPECT_EQ(packages.Count(), 0u);

    // This entry has no url, so the download uses the one from the first list. As 2 is above 1, a
    // package is fetched, and this very opening already shows its title.
    TestServer server({{200, List({Entry("farm", R"("updated": "2")")})}});
    QuibboConfig::url_branch_list = server.address;
    Restart();
    BranchManager::OpenBranch("farm");
    Run();
    EXPECT_EQ(packages.Count(), 1u);
    EXPECT_EQ(BranchManager::GetBranch("farm")->app_data_xml.Child("title").Text(), "Farm");
}

TEST_F(BranchListTest, ABadAnswerLeavesTheListAlone)
{
    // An empty list, and one whose only entry has no name, count as errors too. Otherwise such an
    // answer would leave the hub without branches. The last list is well formed and is refused
    // with its title of 1,100,000 characters.
    const std::vector<TestAnswer> answers = {
        {404},
        {200, "<html/>"},
        {200, List({})},
        {200, List({Entry("")})},
        {TestAnswer::BREAKS_OFF},
        {200, List({Entry("huge", R"("title": ")" + std::string(1'100'000, 'x') + "\"")})},
    };
    TestServer server(answers);
    QuibboConfig::url_branch_list = server.address;
    // The log runs on through the starts, so after the fourth answer, for example, four errors
    // must be counted.
    for (int answer = 1; answer <= int(answers.size()); answer++) {
        Start(List({Entry("farm")}));
        EXPECT_EQ(Keywords(), "farm");
        EXPECT_EQ(log.Count("====== Error while loading Branch Update Data ======"), answer);
    }
}

TEST_F(BranchListTest, ABranchIsDownloadedReadAndOpenedOnce)
{
    // One answer for each keyword: the count of 2 below shows that preloading and opening share a
    // request. The second package keeps its files in a folder of its own, and cow.png must be
    // found all the same.
    TestServer server({{200, GoodPackage()}, {200, GoodPackage("any folder/")}});
    // Such leftovers must neither slip into the new copy nor stay in .work.
    Files::WriteText(Kept(".work/1/half.png"), "of a run that was killed");
    // The second keyword has a space and a letter beyond ASCII, and it must work as a folder name
    // as well.
    Start(List({Remote("farm", server.address), Remote("farm 2 ž", server.address)}));
    for (const std::string keyword : {"farm", "farm 2 ž"}) {
        BranchManager::PreloadBranch(keyword);
        BranchManager::OpenBranch(keyword); // joins that download
        Run();
        const auto branch = BranchManager::GetBranch(keyword);
        EXPECT_EQ(branch->app_data_xml.Child("title").Text(), "Farm");
        EXPECT_EQ(Files::ReadText(branch->resources_path + "/cow.png"), "moo");
        EXPECT_EQ(branch->state, BranchData::STAT_NONE);
    }
    EXPECT_EQ(shell->opened, (Names{"farm", "farm 2 ž"}));
    EXPECT_EQ(server.Count(), 2u);
    EXPECT_FALSE(Files::Exists(Kept("farm/half.png")));
    EXPECT_TRUE(LeftNothingBehind());
    // Both keywords occur in this text. The one that comes first in the list is expected.
    EXPECT_EQ(BranchManager::GetFixedKeyword("got farm 2 ž"), "farm");
}

TEST_F(BranchListTest, ADownloadThatEndsAfterTheMapGaveUpOpensNothing)
{
    TestServer server({{200, GoodPackage()}});
    Start(List({Remote("farm", server.address)}));
    BranchManager::OpenBranch("farm");
    // Comes before any beat, so the download has not ended yet. Only the opening is called off;
    // the package is still installed for the next time.
    BranchManager::FailedToOpen();
    Run();
    EXPECT_TRUE(shell->opened.empty());
    EXPECT_TRUE(BranchManager::IsDownloaded("farm"));
}

TEST_F(BranchListTest, ACopyThatIsAsNewAsTheListIsNotDownloadedAgain)
{
    TestServer packages({{200, GoodPackage()}});
    TestServer server({{200, List({Entry("farm", R"("updated": "2")")})}});
    Files::WriteText(Kept("farm/app_data.xml"), DOCUMENT);
    Files::WriteText(Kept("farm/.version"), "2"); // newer than the list that the hub starts with
    QuibboConfig::url_branch_list = server.address;
    // The hub starts with 1 and the server raises the list to 2. The copy's own 2 is older than
    // neither, so nothing is fetched.
    Start(List({Remote("farm", packages.address)}));
    Run();
    EXPECT_EQ(server.Count(), 1u);
    EXPECT_EQ(packages.Count(), 0u);
}

TEST_F(BranchListTest, AClipThatWouldFreezeTheHubIsLeftOutOfADownload)
{
    const auto clip = [](const std::string& filter) {
        return "<clips><clip name='Hat'><svg><filter id='f'>" + filter +
               "</filter><rect width='2000' height='2000' filter='url(#f)'/></svg></clip></clips>";
    };
    // Both clips filter the same 2000 by 2000 area: shifting it by 1 is cheap, widening it by 500
    // is not. Only the costly clip is left out and logged, while the rest of the package is
    // installed.
    TestServer server(
        {{200, Package({{"app_data.xml", DOCUMENT},
                        {"content/good.swf", clip("<feOffset dx='1'/>")},
                        {"content/bad.swf", clip("<feMorphology operator='dilate' radius='500'/>")}})}});
    Start(List({Remote("farm", server.address)}));
    BranchManager::OpenBranch("farm");
    Run();
    EXPECT_TRUE(Files::Exists(Kept("farm/content/good.swf")));
    EXPECT_FALSE(Files::Exists(Kept("farm/content/bad.swf")));
    EXPECT_EQ(log.Count("bad.swf can't be drawn"), 1);
}

TEST_F(BranchListTest, AFailedDownloadLeavesNothingHarmsNoOtherBranchAndCanBeTriedAgain)
{
    const std::string neighbour = "farm/app_data.xml";
    const std::string good = GoodPackage();
    std::string lying = good; // about the size of its first file
    // A zip gives the unpacked size twice, from byte 22 of the local header and from byte 24 of
    // the central record that begins with PK\x01\x02. The document has 56 characters, so changing
    // the lowest byte turns 56 into 3 in both places, and the two agree on the wrong size.
    lying[22] = lying[lying.find("PK\x01\x02") + 24] = 3;
    // Three of these thirteen send the good package with a size that does not fit it, up to 2 to
    // the power of 40. The last one names a file outside its own folder: from .work/1, two steps
    // up and into farm lead to the neighbour's document.
    std::vector<TestAnswer> answers = {
        {404},
        {TestAnswer::BREAKS_OFF},
        {TestAnswer::STALLS},
        {200, good, good.size() + 100},
        {200, good, good.size() / 2},
        {200, good, size_t(1) << 40},
        {200, ""},
        {200, "<html>Please log in</html>"},
        {200, lying},
        {200, Package({{"readme.txt", "no branch"}})},
        {200, Package({{"app_data.xml", "<app_data>"}})},
        {200, Package({{"app_data.xml", "<app_data><title>no scenes</title></app_data>"}})},
        {200, Package({{"app_data.xml", DOCUMENT}, {"../../" + neighbour, "evil"}})},
    };
    const int failures = int(answers.size());
    answers.push_back({200, good});
    TestServer server(answers);
    // Lets the answer that stalls fail within the beats that the loop below grants.
    BGLManagerLibrary::longest_silence = 1;
    Files::WriteText(Kept(neighbour), DOCUMENT);
    // The name farm is also the beginning of farm_two, so a removal that went by the beginning of
    // a name would hit the neighbour.
    Start(List({Entry("farm"), Remote("farm_two", server.address)}));

    for (int attempt = 1; attempt <= failures; attempt++) {
        SCOPED_TRACE(attempt);
        BranchManager::OpenBranch("farm_two");
        // Failures take different times, so this waits up to 100 runs of 8 beats for the next
        // message. The Run after the loop gives a second message or a late file the chance to show
        // up.
        for (int i = 0; i < 100 && log.Count(TOAST) < attempt; i++)
            Run();
        Run();
        // Ends the test at once on a wrong count, since the waiting loop of the next attempt
        // relies on it.
        ASSERT_EQ(log.Count(TOAST), attempt);
        EXPECT_EQ(BranchManager::GetBranch("farm_two")->state, BranchData::STAT_NONE);
        EXPECT_FALSE(Files::Exists(Kept("farm_two")));
        EXPECT_TRUE(LeftNothingBehind());
        EXPECT_EQ(Files::ReadText(Kept("farm/app_data.xml")), DOCUMENT);
    }
    BranchManager::OpenBranch("farm_two");
    Run();
    EXPECT_EQ(shell->opened, Names{"farm_two"});
}

TEST_F(BranchListTest, AStorageThatTakesNothingFailsTheDownload)
{
    TestServer server({{200, GoodPackage()}});
    // No folder can be made below a plain file, so the package has no place to go.
    Files::WriteText(test.folder + "/home/branches", "a file in the folder's place");
    Start(List({Remote("farm", server.address)}));
    BranchManager::OpenBranch("farm");
    Run();
    EXPECT_EQ(log.Count(TOAST), 1);
    EXPECT_TRUE(shell->opened.empty());
}

TEST_F(BranchListTest, TheLibraryRefusesOtherAddressesAndNamesThatLeaveItsFolder)
{
    TestServer server({{200, GoodPackage()}});
    Files::WriteText(test.folder + "/package.zip", GoodPackage());
    Files::WriteText(Kept("farm/app_data.xml"), DOCUMENT);
    // Tempts the name "..": home/branches/.. is home itself, which would look like a downloaded
    // branch with this document in it.
    Files::WriteText(test.folder + "/home/app_data.xml", DOCUMENT);
    Start(List({Entry("farm")}));
    BGLManager& manager = *DataManager::manager;
    // DataManager already holds a manager, and a second one is refused.
    EXPECT_THROW(Make<BGLManager>(), Error);
    // The package at this address is good; it is refused because the address is that of a local
    // file.
    EXPECT_FALSE(manager.DownloadApp("sea", Files::ToAddress(test.folder + "/package.zip"), "1"));
    for (const char* name : {"", ".", "..", "farm/..", "farm/."}) {
        EXPECT_FALSE(manager.DownloadApp(name, server.address, "1")) << name;
        EXPECT_FALSE(manager.IsAppDownloaded(name)) << name;
        EXPECT_FALSE(manager.RemoveApp(name)) << name;
    }
    EXPECT_EQ(server.Count(), 0u);
    // The name farm/. leads to this very folder, so the copy must have outlived the calls of
    // RemoveApp.
    EXPECT_TRUE(manager.IsAppDownloaded("farm"));
}

TEST_F(BranchListTest, RemovingABranchEndsItsDownloadAtAnyStep)
{
    TestServer server({{200, GoodPackage()}});
    Start(List({Remote("farm", server.address)}));
    // With 0 to 3 beats before it, the removal meets the download at different points. The Run
    // afterwards would let a forgotten step still install the package.
    for (int beats = 0; beats < 4; beats++) {
        DataManager::DownloadApp("farm", server.address, "1");
        test.Beat(beats);
        DataManager::RemoveApp("farm");
        Run();
        EXPECT_FALSE(BranchManager::IsDownloaded("farm")) << beats;
        EXPECT_TRUE(LeftNothingBehind()) << beats;
    }
}

TEST_F(BranchListTest, ABrokenDocumentCostsADownloadedPackageButNotAShippedOne)
{
    TestServer server({{200, GoodPackage()}});
    // The version file matches the list, so this copy is opened as it is and its broken document
    // gets read.
    Files::WriteText(Kept("farm/app_data.xml"), "<app_data>");
    Files::WriteText(Kept("farm/.version"), "1");
    // The shipped branch has a picture but no document at all, which fails in the same way.
    Ship("branches/local/content/cow.png", "moo");
    Start(List({Remote("farm", server.address), Entry("local", R"("isLocal": "1")")}));
    for (const char* keyword : {"farm", "local"}) {
        BranchManager::OpenBranch(keyword);
        Run();
        EXPECT_EQ(BranchManager::GetBranch(keyword)->state, BranchData::STAT_NONE);
    }
    EXPECT_EQ(log.Count("====== Error while loading app_data.xml for "), 2);
    // Dropping the package is what lets the next opening fetch a good one. The local branch has no
    // url to be fetched from, so it stays.
    EXPECT_FALSE(BranchManager::IsDownloaded("farm"));
    EXPECT_TRUE(BranchManager::IsDownloaded("local"));

    BranchManager::OpenBranch("farm");
    Run();
    EXPECT_EQ(shell->opened, Names{"farm"});
}
