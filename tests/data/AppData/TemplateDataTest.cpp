/*
 * Checks how a single scene is read from its element, how its settings and resources behave
 * afterwards, and how lists of scenes are sorted. Most scenes are built straight from a fragment,
 * with no AppData around them, so nothing an app adds, such as local ids, shows up here. The
 * expected values fix what happens to absent, repeated and unreadable input.
 */
#include "data/AppData/TemplateData.h"

#include "data/AppData/SavedBranch.h"
#include "data/Resources/ResourceRelation.h"

#include <gtest/gtest.h>

using namespace Markup;
using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

class TemplateDataTest : public testing::Test, public SavedBranch
{
protected:
    static Ref<TemplateData> SceneOf(const std::string& content)
    {
        return Make<TemplateData>(Xml::Read(Tag("template_data", content)));
    }
};

} // namespace

TEST_F(TemplateDataTest, ReadsReferencesToScenesInBothForms)
{
    // The form in square brackets wins over the round one, wherever it stands. An unreadable
    // reference is passed over for the next, so x gives way to 5. Negative ids, a missing bracket
    // and bare numbers all give 0, which stands for no scene.
    const std::pair<const char*, int> cases[] = {{"[scene_id:251740]", 251740},
                                                 {"Garden (id:17)", 17},
                                                 {"(id:17)[scene_id:4]", 4},
                                                 {"[scene_id:x][scene_id:5];(id:6)", 5},
                                                 {"[scene_id:-3]", 0},
                                                 {"[scene_id:12", 0},
                                                 {"0", 0},
                                                 {"17", 0},
                                                 {"", 0}};
    for (const auto& [text, id] : cases)
        EXPECT_EQ(TemplateData::DecodeSceneID(text), id) << text;
    EXPECT_EQ(TemplateData::EncodeSceneID(251740), "[scene_id:251740]");
    // Zero is written without brackets, and "0" reads back as 0, so the round trip holds for no
    // scene as well.
    EXPECT_EQ(TemplateData::EncodeSceneID(0), "0");
}

TEST_F(TemplateDataTest, TakesAbsentRepeatedAndUnreadableElements)
{
    const struct
    {
        std::string content;
        std::vector<int> numbers; // template, id, next, original, transition
        std::string title;
    } cases[] = {
        {"", {0, 0, 0, 0, 1}, ""},
        {"<scene_id> 5th</scene_id><title/><transition/>", {0, 5, 0, 0, 0}, "Scene 5"},
        {"<scene_id>0</scene_id><next_scene_id>end</next_scene_id>", {0, 0, 0, 0, 1}, "Scene 0"},
        {"<template>25</template><next_scene_id>9</next_scene_id>", {25, 0, 0, 0, 1}, ""},
        {"<title>A</title><title>B</title><scene_id>1</scene_id><scene_id>2</scene_id>"
         "<next_scene_id>3</next_scene_id><next_scene_id>4</next_scene_id>"
         "<original_scene_id>5</original_scene_id><transition>1</transition><transition>1</transition>",
         {0, 0, 3, 5, 0},
         "A"}};
    for (const auto& [content, numbers, title] : cases) {
        const Ref<TemplateData> scene = SceneOf(content);
        EXPECT_EQ((std::vector{scene->template_number, scene->scene_id, scene->next_scene_id,
                               scene->original_scene_id, scene->transition}),
                  numbers)
            << content;
        EXPECT_EQ(scene->title, title) << content;
    }
}

TEST_F(TemplateDataTest, ADeclaredSettingOfTheDocumentStandsTwiceAtEveryStart)
{
    const Ref<TemplateData> scene =
        SceneOf(SettingsOf(Items("sound", {{"sound_res", "res12"}}) + Setting("random_branch", "1")));
    // The setting is found twice, so code that walks over these values has to expect the
    // repetition.
    const std::vector<OptionalText> twice = {"res12", "res12"};
    EXPECT_EQ(scene->settings->GetValuesArray("sound", "sound_res"), twice);
    EXPECT_FALSE(scene->settings->GetValue("override_home_button_with_condition", "value"));
    const size_t count = scene->settings->Count();

    // Changes a setting that the document doesn't name. Setting up anew has to bring back its
    // default of "1" and must not let the list grow.
    scene->settings->Get("completed_sound")->SetValue("volume", "0.2");
    scene->InitSettingsFromXML();
    EXPECT_EQ(scene->settings->Count(), count);
    EXPECT_EQ(scene->settings->GetValuesArray("sound", "sound_res"), twice);
    EXPECT_EQ(scene->settings->GetValue("completed_sound", "volume"), "1");
    EXPECT_TRUE(scene->IsRandomMap());
}

TEST_F(TemplateDataTest, ReplacesAResourceButNotOneThatBeginsAlike)
{
    // The names res1 and res12 share their beginning, so replacing by plain text search would
    // spoil the second one.
    const Ref<TemplateData> scene = SceneOf(
        R"(<resources><resource id="1">a.png</resource><resource id="12">b.png</resource></resources>)" +
        Objects({"<img_id>res1</img_id>" + SettingsOf(Setting("image", "res1")), "<img_id>res12</img_id>"}));
    const Ref<Resource> one = ResourceList::GetResource(1), other = List(3, "c.png");
    // The uses are the image of the first object and the setting inside it; the entry in the list
    // of resources isn't counted.
    EXPECT_EQ(scene->CountResourceUses(one), 2);

    EXPECT_TRUE(scene->ReplaceResource(one, other));
    EXPECT_EQ(scene->CountResourceUses(other), 2);
    EXPECT_EQ(scene->CountResourceUses(ResourceList::GetResource(12)), 1);
    // The new resource wasn't listed for this scene, so a relation to it is added at the end.
    EXPECT_EQ(scene->resource_relations.back()->res, other);
    // Nothing is left to replace, which is reported as false, just as for a scene that was made
    // without a document.
    EXPECT_FALSE(scene->ReplaceResource(one, other));
    EXPECT_FALSE(Make<TemplateData>()->ReplaceResource(one, other));
}

TEST_F(TemplateDataTest, SortsAListOfScenesBehindItsFirstEntry)
{
    // Case doesn't matter, so "attic" comes before "Barn". "pond" and "Pond" count as equal and
    // keep their order, and the keys move along with their titles: "attic" brings its 4 to the
    // second place.
    TemplateData::SceneList list = {{"None", "pond", "Barn", "Pond", "attic"}, {"0", "1", "2", "3", "4"}};
    list.SortByTitle();
    EXPECT_EQ(list.titles, (std::vector<std::string>{"None", "attic", "Barn", "pond", "Pond"}));
    EXPECT_EQ(list.keys, (std::vector<std::string>{"0", "4", "2", "1", "3"}));
}
