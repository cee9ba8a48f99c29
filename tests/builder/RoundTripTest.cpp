// An object that is loaded into the builder and saved again reads the same in the player.

#include "ProjectFile.h"
#include "builder/Editor/EditorTimer.h"
#include "builder/Editor/LockControllerEditor.h"
#include "data/ObjectSubType.h"
#include "framework/GamePlay/WrittenBranch.h"
#include "framework/Object/PlayObj.h"

#include "runtime/base/Numbers.h"
#include "runtime/data/Json.h"
#include "runtime/device/Device.h"

#include <gtest/gtest.h>
#include <set>

using namespace Runtime;
using namespace Velm;
using namespace Velm::Builder;
using namespace Velm::Kivoro;

namespace
{

// Called while the tests are being registered, before a fixture exists, so it reads the project's
// own list. Each keyword becomes a test and also names the folder of its branch.
std::vector<std::string> ShippedBranches()
{
    const Value list = Json::Read(Files::ReadText(ProjectFile("content/branch_data.json")));
    std::vector<std::string> keywords;
    for (const Value& branch : list["branches"].Items())
        keywords.push_back(branch["keyword"].Text());
    return keywords;
}

// One load and save in the builder. The result gets its root back, so it can be saved again or
// handed to the player. A timer needs its own class, because that supplies the usual place.
Xml Saved(const Xml& element)
{
    const Ref<EditorObj> object =
        element.Child("type").Text() == "timer" ? Ref<EditorObj>(Make<EditorTimer>()) : Make<EditorObj>();
    object->InitWithXML(element);
    object->Update(0); // a scene lock comes by itself
    return Xml::Read(Tag("object", object->GetXML()));
}

using Row = std::map<std::string, std::string>; // the items of one setting
using Rows = std::map<std::string, std::vector<Row>>;

/// The builder writes no empty item, no preset "none", and no setting that chooses nothing.
Rows SettingsIn(const Xml& element)
{
    const auto list = Make<SettingDataList>();
    list->InitWithXML(element.Child("settings"));
    // Grouped by keyword, so the order of different settings does not count, while the order of
    // repeated rows of the same one does.
    Rows rows;
    for (const Ref<SettingData>& setting : *list) {
        Row row;
        for (size_t i = 0; i < setting->values.size(); i++) {
            // There can be more values than names. A value without a name goes by its index.
            const std::string name = i < setting->names.size() ? setting->names[i] : std::to_string(i);
            if (setting->values[i] != "" && !(name == "preset" && setting->values[i] == "none"))
                row[name] = setting->values[i].value_or("");
        }
        // A row that is empty by now, or that stands for no keyword or no sound, is left out on
        // both sides of the comparison.
        if (!row.empty() && setting->GetValue("keyword") != "none" && setting->GetValue("sound_res") != "-1")
            rows[setting->keyword].push_back(row);
    }
    return rows;
}

// Reads the element with the player's class and puts what it understood into one text, so that a
// failure shows all the differences at once. An object without an image gives 0.
std::string AsPlayed(const Xml& element)
{
    const auto object = Make<PlayObj>();
    object->Init(element);
    return object->type + " " + std::to_string(object->subtype) + " " +
           (object->img_res ? object->img_res->GetIDString() : "0") + " " + element.Child("link").Text() +
           " " + object->transf->GetXML();
}

/// In the builder an image without a scale has half its size, and a timer without a place has its usual one.
Xml WithBuildersDefaults(const Xml& element)
{
    // The defaults go into a copy, because the caller still needs the element as it was written.
    Xml copy = element.Copy();
    if (!copy.Child("scale_x") && copy.Child("img_id").Text().starts_with("res")) {
        copy.Add("scale_x", "0.5");
        copy.Add("scale_y", "0.5");
    }
    if (!copy.Child("pos_x") && copy.Child("type").Text() == "timer") {
        copy.Add("pos_x", "676");
        copy.Add("pos_y", "8");
    }
    return copy;
}

void ExpectTheSameAfterSaving(const Xml& element)
{
    SCOPED_TRACE(element.ToText());
    const Xml saved = Saved(element);
    EXPECT_EQ(AsPlayed(saved), AsPlayed(WithBuildersDefaults(element)));

    Rows expected = SettingsIn(element);
    // Looks at the original element, before the builder could have added a click animation.
    const bool has_own_click =
        std::ranges::any_of(element.Child("settings").Children("setting"),
                            [](const Xml& row) { return row.Attribute("keyword") == "click_ani"; });
    // For these subtypes the builder supplies a click animation when the element has none. An
    // object of subtype 3 without click_ani is therefore expected to come back with one such row,
    // holding pulsate_click.
    if (std::set{2, 3, 8, 20, 27}.contains(Numbers::Integer(element.Child("subtype").Text())) &&
        !has_own_click)
        expected["click_ani"] = {{{"keyword", "pulsate_click"}}};
    EXPECT_EQ(SettingsIn(saved), expected);
    // The second save is compared with the third as plain text, which also covers the order and
    // the defaults that the first save filled in.
    const Xml again = Saved(saved);
    EXPECT_EQ(Saved(again).ToText(), again.ToText()); // no row is added with every save
}

/// Objects stand anywhere in a document: in scenes, among buttons, in categories, and as parts of others.
void FindObjects(const Xml& element, std::vector<Xml>& found)
{
    // The search goes on inside an object that was found, so its parts are also tested by
    // themselves.
    if (element.Child("type") && element.Child("subtype"))
        found.push_back(element);
    for (const Xml& child : element.Children())
        FindObjects(child, found);
}

// Serves the tests with a parameter and the plain one at the end, which must not call GetParam
// because it has none.
struct RoundTrip : WrittenBranch, testing::TestWithParam<std::string>
{
};

} // namespace

TEST_P(RoundTrip, EveryObjectOfAShippedBranch)
{
    const std::string branch = Device::ProgramFolder() + "/app/branches/" + GetParam();
    const Xml document = Xml::Read(Files::ReadText(branch + "/app_data.xml"));
    app = Read(document);
    // Set before the objects are built, as the resources of the branch are looked up below this
    // folder.
    Config::resources_path = branch + "/content/";
    std::vector<Xml> objects;
    FindObjects(document, objects);
    // Without this a document in which nothing was found would pass without a single comparison.
    ASSERT_FALSE(objects.empty());

    // Clips and skeletons bring settings of their own. For a picture its placeholder will do.
    for (const Ref<Resource>& resource : ResourceList::resources)
        if (resource->type == Resource::TYPE_SWF || resource->type == Resource::TYPE_DRAGON_BONES)
            Load(resource->id, *resource->filename);
    for (const Xml& object : objects) {
        ExpectTheSameAfterSaving(object);
        // Frees what the last object let go of, so that a large branch does not pile it up until
        // the end.
        DisplayObject::FreeReleased();
    }
}

// A test name in GoogleTest may hold only letters, digits and underscores, so a hyphen in a
// keyword is replaced.
INSTANTIATE_TEST_SUITE_P(Shipped, RoundTrip, testing::ValuesIn(ShippedBranches()),
                         [](const auto& branch) { return Text::Replace(branch.param, "-", "_"); });

TEST_F(RoundTrip, EveryTypeAndSubtype)
{
    const std::vector<std::string> types = Text::Split(
        "image gameplay_obj correct_obj wrong_obj moving_image layer tool player live bullet foreground "
        "button "
        "target tool_part memory_card marker palette smart_obj photo_frame progress_bar preview_object gift "
        "smart_object_without_new_resource status_bar color_slider timer background counter",
        " ");
    PutSample();
    // A bitmap, a clip, a skeleton and a sound, dealt out in turn below, so the subtypes meet
    // different kinds of resource.
    const Ref<Resource> images[] = {Load(101, "101_rabbit.png"), Load(107, "107_flower.swf"),
                                    Load(109, "109_dog.zip"), Load(106, "106_tune.mp3")};
    // Of its kind of scene, before and after declared ones; repeated; with an item that is not declared.
    const std::string settings = Setting("lives", "3") + Setting("click_sound", "res106", "sound_res") +
                                 Setting("click_sound", "res7", "sound_res", Item("loop", "1")) +
                                 Setting("visual_effect", "explode", "keyword") + Setting("speed", "2") +
                                 Setting("speed", "4") + Setting("idle_ani", "pulsate", "preset");
    // Scale and position are both given, so the builder's defaults stay out of this test. The
    // negative and fractional numbers have to come back unchanged.
    const std::string place = Tag("pos_x", "-10.25") + Tag("pos_y", 700) + Tag("scale_x", "-0.3") +
                              Tag("scale_y", 2) + Tag("rotation", 15) + Tag("opacity", "0.4") +
                              Tag("locked", 1);
    // Runs up to and including the last subtype, while types and images start over when they run
    // out. Subtype 5 is a layer with the second image, 5 % 4 = 1, which is the flower.
    for (size_t subtype = 0; subtype <= ObjectSubType::TYPE_RANDOM_OBJECT; subtype++) {
        const std::string head = Tag("type", types[subtype % types.size()]) + Tag("subtype", int(subtype)) +
                                 Tag("img_id", images[subtype % 4]->GetIDString()) + Tag("link", "a?b&amp;c");
        // Once without a click animation, where some subtypes gain one, and once with its own,
        // which has to be kept as it is.
        for (const std::string& click : {std::string(), Setting("click_ani", "swing", "keyword")})
            ExpectTheSameAfterSaving(
                Xml::Read(Tag("object", head + place + Tag("settings", settings + click))));
    }
}
