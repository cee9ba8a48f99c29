/*
 * Checks how a list of settings merges a document into what was declared beforehand, how lookups
 * treat repeated, absent and empty values, and how the list is written back as XML. Most tests
 * build a list from markup through ListOf, or add Declared settings first and then call
 * InitWithXML. A keyword may occur several times: GetValue and GetInt pick one occurrence by a
 * random draw, while GetValuesArray returns them all. Those draws come from the shared state of
 * XorRandom, so the number of lookups matters wherever a seed is set.
 */
#include "data/TemplateSettings/SettingDataList.h"

#include "core/Math/XorRandom.h"
#include "data/Markup.h"

#include <gtest/gtest.h>

using namespace Markup;
using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

using Values = std::vector<OptionalText>;

// Starts with no declarations, so what the list holds comes from the document alone, and a setting
// has no title, which matters when it is written.
Ref<SettingDataList> ListOf(const std::string& settings)
{
    const auto list = Make<SettingDataList>();
    list->InitWithXML(Xml::Read(SettingsOf(settings)));
    return list;
}

// Gives the setting a title and the value "default", so tests can tell a declared value that
// survived from one that a document set.
Ref<SettingData> Declared(const std::string& keyword, int group = 0, int setting_type = 0)
{
    return Make<SettingData>(keyword, SettingData::Items{{"value", "default"}}, group, 0, std::nullopt,
                             "Title", Value(), setting_type);
}

} // namespace

TEST(SettingDataList, EachLookupOfARepeatedKeywordTakesOneDraw)
{
    // The values of "a" equal their positions 0, 1 and 2, so a value read is the index that was
    // drawn. The single setting in between must not shift those positions.
    const auto list =
        ListOf(Setting("a", "0") + Setting("single", "7") + Setting("a", "1") + Setting("a", "2"));
    std::vector<int> drawn, read;
    XorRandom::SetSeed(42);
    for (int i = 0; i < 20; i++)
        drawn.push_back(XorRandom::Range(0, 2));
    // Restarting from the same seed replays the 20 draws. An additional draw by one of the other
    // lookups would put the two sequences out of step.
    XorRandom::SetSeed(42);
    for (int i = 0; i < 20; i++) {
        read.push_back(list->GetInt("a", "value", -1));
        EXPECT_EQ(list->GetInt("single", "value", -1), 7); // none of these draws
        EXPECT_EQ(list->GetInt("missing", "value", -1), -1);
        EXPECT_EQ(list->GetValuesArray("a", "value").size(), 3u);
    }
    EXPECT_EQ(read, drawn);
}

// A merge that searches the list for each keyword, or the setting for each item, runs into the time limit.
TEST(SettingDataList, MergesHugeDocuments)
{
    constexpr int KEYWORDS = 60'000, ITEMS = 150'000;
    std::string settings, items;
    for (int i = 0; i < KEYWORDS; i++)
        settings += Setting("k" + std::to_string(i), "1");
    for (int i = 0; i < ITEMS; i++)
        items += Item("i" + std::to_string(i), "1");
    // The item i7 is given a second time at the very end, so a quick merge must still let the
    // later one replace the earlier. "wide" adds one to the number of keywords.
    const auto list = ListOf(settings + Items("wide", {}, items + Item("i7", "2")));
    EXPECT_EQ(list->Count(), KEYWORDS + 1u);
    EXPECT_EQ(list->GetValue("wide", "i149999"), "1");
    EXPECT_EQ(list->GetValue("wide", "i7"), "2") << "the last item of a name counts";
}

TEST(SettingDataList, MergesAsItsOwnerAsks)
{
    const Xml document = Xml::Read(SettingsOf(Setting("a", "1") + Setting("a", "2") + Setting("new", "3")));
    const struct
    {
        bool insert_new, reset, game_options;
        Values a, added;
        // With reset, the declared "a" takes the document's first value, further ones and new
        // keywords are dropped, and "unnamed" goes back to its default. Without it, the first
        // value appears twice, in the declared setting and in an added one, unless game_options is
        // set, which gives 1, 2. In the last row "new" is added even though insert_new is false.
        std::string unnamed;
    } cases[] = {{true, false, false, {"1", "1", "2"}, {"3"}, "changed"}, // a scene
                 {false, true, false, {"1"}, {}, "default"},              // ... at its start
                 {true, false, true, {"1", "2"}, {"3"}, "changed"},       // a branch
                 {false, false, false, {"1", "1", "2"}, {"3"}, "changed"}};
    for (const auto& [insert_new, reset, game_options, a, added, unnamed] : cases) {
        const auto list = Make<SettingDataList>();
        list->Add(Declared("a"));
        list->Add(Declared("unnamed"));
        list->Get("unnamed")->SetValue("value", "changed");
        list->InitWithXML(document, insert_new, reset, game_options);
        EXPECT_EQ(list->GetValuesArray("a", "value"), a);
        EXPECT_EQ(list->GetValuesArray("new", "value"), added);
        EXPECT_EQ(list->GetValue("unnamed", "value"), unnamed);
    }
}

TEST(SettingDataList, AnAddedEffectHasAllDeclaredItems)
{
    const auto list = Make<SettingDataList>();
    list->Add(Make<SettingData>("party", SettingData::Items{{"keyword", "none"}, {"anchor_x", "512"}},
                                SettingData::GROUP_EFFECT, SettingData::TYPE_EFFECT));
    list->InitWithXML(Xml::Read(SettingsOf(Setting("party", "explode", "keyword"))));
    // The declared effect takes the new keyword and a second one is added beside it. The document
    // doesn't mention anchor_x, so the added one must get its 512 from the declaration.
    EXPECT_EQ(list->GetValuesArray("party", "keyword"), (Values{"explode", "explode"}));
    EXPECT_EQ(list->GetValuesArray("party", "anchor_x"), (Values{"512", "512"}));
}

TEST(SettingDataList, TellsAbsentFromEmpty)
{
    const auto list = ListOf(Setting("empty", "") + Setting("word", "none"));
    list->Add(Declared("optional", 0, SettingData::SETTING_TYPE_OPTIONAL_SINGLE_USE));
    EXPECT_EQ(list->GetValue("empty", "value", "fallback"), "");
    EXPECT_EQ(list->GetValue("empty", "other", "fallback"), "fallback");
    // The fallback is for a missing value. One that is present but no number, like "none", reads
    // as 0 and not as 5.
    EXPECT_EQ(list->GetInt("word", "value", 5), 0);
    // An optional setting that no document has set reads as absent, though its default is still
    // there and GetValuesArray returns it.
    EXPECT_FALSE(list->GetValue("optional", "value"));
    EXPECT_EQ(list->GetValuesArray("optional", "value"), Values{"default"});
    // The setting exists but lacks the item, so its place is kept with a null entry. The default
    // stands in just where the keyword itself is missing, and an empty default then gives an empty
    // array.
    EXPECT_EQ(list->GetValuesArray("empty", "other", "0"), Values{std::nullopt});
    EXPECT_EQ(list->GetValuesArray("missing", "value", "0"), Values{"0"});
    EXPECT_EQ(list->GetValuesArray("missing", "value", ""), Values{});
}

TEST(SettingDataList, KeepsAnimationsLastAndInTheirOrder)
{
    const auto list =
        ListOf(Setting("idle_ani", "") + Setting("tap_through", "") + Setting("appear_ani", ""));
    list->Add(Declared("click_ani", SettingData::GROUP_ANIMATION));
    list->Add(Declared("appear_ani", SettingData::GROUP_ANIMATION)); // only hands over its declaration
    std::vector<std::string> keywords;
    for (const Ref<SettingData>& setting : *list)
        keywords.push_back(setting->keyword);
    // Other settings come before the animations. Those follow a fixed order in which appear_ani
    // precedes idle_ani, whatever the order of the document.
    EXPECT_EQ(keywords, (std::vector<std::string>{"tap_through", "appear_ani", "idle_ani", "click_ani"}));
    // The title comes from the declaration added later, as the document had none.
    EXPECT_EQ(list->GetRowTitle("appear_ani"), "Title");
}

TEST(SettingDataList, ReadsFramesInBothFormsAfterWritingThem)
{
    // The scene id is taken out of its brackets, the frame 5.9 is cut to 5, and an item without
    // attributes still counts and gives the pair 0, 0.
    const std::string old_form =
        R"(<setting keyword="change_frame"><item list_item="1" scene="[scene_id:17]" frame="5.9"/><item/></setting>)";
    const auto written = ListOf(old_form + Items("change_frame_new", {{"value", "(id:4)"}, {"amount", "3"}}));
    EXPECT_EQ(written->GetXML(), "<settings></settings>"); // they have no titles

    const auto list = Make<SettingDataList>();
    // Passing false also writes settings without a title; by default they are left out, as the
    // check above shows, and nothing would remain to read back.
    list->InitWithXML(Xml::Read(written->GetXML(false)));
    std::vector<int> numbers;
    for (const char* keyword : {"change_frame", "change_frame_new"})
        for (const auto& [scene_id, frame] : list->GetChangeFrame(keyword))
            numbers.insert(numbers.end(), {scene_id, frame});
    EXPECT_EQ(numbers, (std::vector{17, 5, 0, 0, 4, 3}));
}

TEST(SettingDataList, TheFirstOfDuplicatesIsWrittenAsTheMainOne)
{
    const std::string typed = Items("a", {{"value", "1"}}, "<type>1</type>");
    const auto list = ListOf(typed + typed);
    // Both are read alike, but on writing the second gets setting_type 4, which marks it as a
    // duplicate. The first stays as it was.
    EXPECT_EQ(list->GetXML(), SettingsOf(typed + Items("a", {{"value", "1"}},
                                                       "<type>1</type><setting_type>4</setting_type>")));
    // Removes every occurrence of the keyword, not just the first, so the list ends up empty.
    list->RemoveSettingByKeyword("a");
    EXPECT_EQ(list->Count(), 0u);
}
