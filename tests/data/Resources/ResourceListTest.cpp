/*
 * Checks how resource references are parsed, how listed elements become shared resources, and what
 * unknown ids get in place of one. OpenBranch points the static configuration at a test folder and
 * empties ResourceList before and after its life, so tests that use the list start from nothing.
 * Elements pass through ResourceRelation or OpenBranch::List into ResourceList, and lookups by id
 * or by a reference such as "res5" then find the same object. Loading needs TryLoad first and
 * beats of the application afterwards, since it does not finish within the call.
 */
#include "ProjectFile.h"
#include "core/QuietLog.h"
#include "data/Resources/OpenBranch.h"
#include "data/Resources/ResourceRelation.h"
#include "data/Resources/ResourceUtils.h"
#include "data/TemplateSettings/SettingData.h"
#include "framework/Object/PlaySound.h"

#include "runtime/sound/SoundWriter.h"

#include <gtest/gtest.h>
#include <unordered_set>

using namespace Runtime;

namespace Velm::Kivoro
{

TEST(ResourceList, ReadsReferences)
{
    // The prefix must be lower case and digits are read up to the first other character, so
    // "res12abc" gives 12 while "Res12" and "140" give 0. Since 0 stands for no id, callers can't
    // tell a bad reference from "res0".
    const std::pair<const char*, int> cases[] = {{"res297831", 297831}, {"unsaved12", 12}, {"res-3", -3},
                                                 {"Res12", 0},          {"140", 0},        {"res12abc", 12},
                                                 {"res 7", 7},          {"res", 0},        {"", 0}};
    for (const auto& [reference, id] : cases)
        EXPECT_EQ(ResourceUtils::ParseID(reference), id) << reference;
}

TEST(ResourceList, HasOneResourceForAllScenesThatListIt)
{
    OpenBranch branch;
    const auto list = [](const char* element) { return Make<ResourceRelation>(Xml::Read(element)); };
    const auto first = list("<resource id='5' rel_id='1' smart_object='1' title='Hat'>old.png</resource>");
    // The same id with another name and kind: the relation keeps its own id 2, while the shared
    // resource is overwritten, also for those who got it earlier through the first element.
    const auto second = list("<resource id='5' rel_id='2'>new.MP3</resource>");
    EXPECT_EQ(first->res, second->res);
    EXPECT_EQ(second->id, 2);
    EXPECT_EQ(first->res->filename, "new.MP3");
    EXPECT_EQ(first->res->type, Resource::TYPE_SOUND);
    EXPECT_EQ(first->res->smart_object, 0) << "the last one read decides";
    EXPECT_EQ(ResourceList::resources.size(), 1u);
    EXPECT_FALSE(Make<ResourceRelation>(Xml())->res);

    // Without an id each gets a local one, and counting starts afresh with the next branch.
    EXPECT_EQ(list("<resource>a.png</resource>")->res->id, -3);
    // An id that is no number counts as none, so the local counter goes on from -3 to -4. The
    // negative id keeps its sign in the reference, a form that ParseID reads back.
    EXPECT_EQ(list("<resource id='x'>a.png</resource>")->res->GetIDString(), "res-4");
    ResourceList::Destroy();
    EXPECT_FALSE(ResourceList::initialized);
    EXPECT_EQ(list("<resource>a.png</resource>")->res->id, -3);
}

TEST(ResourceList, LoadsAllThatADocumentLists)
{
    OpenBranch branch;
    branch.PutSample();
    const Xml document = Xml::Read(Files::ReadText(ProjectFile("tests/fixtures/branch/app_data.xml")));
    // The relation is a temporary here. The resource outlives it because ResourceList holds a
    // reference of its own.
    for (const Xml& scene : document.Child("app_data").Children("template_data"))
        for (const Xml& element : scene.Child("resources").Children("resource"))
            Make<ResourceRelation>(element)->res->TryLoad();
    branch.Beat(20);
    std::string missing;
    for (const Ref<Resource>& resource : ResourceList::resources)
        if (resource->state != Resource::STAT_LOADED)
            missing += resource->GetIDString() + " ";
    EXPECT_EQ(ResourceList::resources.size(), 13u);
    // 104 holds text instead of a picture, 105 has no file, and 110 is an archive without its
    // skeleton. They stay in the list, so 13 are counted though 10 load.
    EXPECT_EQ(missing, "res104 res105 res110 ");
}

TEST(ResourceList, AnswersUnknownIdsWithPlaceholders)
{
    OpenBranch branch;
    for (const int id : {0, -1})
        EXPECT_FALSE(ResourceList::GetResource(id));
    // Without the prefix the reference parses to 0, which is answered with null like the ids 0 and
    // -1 above.
    EXPECT_FALSE(ResourceList::GetResource("140"));
    const Ref<Resource> unknown = ResourceList::GetResource("res140");
    EXPECT_EQ(unknown->id, 140);
    EXPECT_EQ(unknown->GetBitmapData()->Width(), 256);
    // Placeholder resources are made anew for each lookup and are not entered in the list;
    // otherwise a later listing of 140 would meet a stale entry.
    EXPECT_NE(ResourceList::GetResource(140), unknown);
    EXPECT_TRUE(ResourceList::resources.empty());
    unknown->TryLoad();
    EXPECT_EQ(unknown->state, Resource::STAT_EMPTY);
    EXPECT_EQ(branch.Logged("Resource.Load filename is null, res ID: 140"), 1);

    const Ref<Resource> known = branch.List(140, "hat.png");
    // A lookup counts as use and sets the age back to 0, which keeps Retire from dropping a
    // resource that is still wanted.
    known->resource_age = 5;
    EXPECT_EQ(ResourceList::GetResource("res140"), known);
    EXPECT_EQ(known->resource_age, 0);
}

TEST(ResourceList, SharesPlaceholders)
{
    const QuietLog quiet;
    OpenBranch branch;
    const auto picture = [](int id) { return ResourceList::GetResource(id)->GetBitmapData(); };
    EXPECT_EQ(picture(1), picture(1));
    EXPECT_NE(picture(1), picture(2)) << "the first ones show their ids";
    std::unordered_set<Ref<Picture>> pictures;
    for (int id = 1; id <= 100; id++)
        pictures.insert(picture(id));
    // After the first few ids the pictures are shared, so a document with many unknown ids doesn't
    // take a 256 pixel wide picture for each.
    EXPECT_LT(pictures.size(), 20u);

    // Deleting one unknown resource must leave the shared picture intact, because others with the
    // same placeholder still show it.
    ResourceList::GetResource(1)->Delete();
    EXPECT_EQ(picture(1)->Width(), 256);
}

TEST(ResourceList, MakesSoundsFromSettings)
{
    OpenBranch branch;
    const Bytes mp3 = EncodeSound(std::vector<float>(4410, 0.1f), SoundKind::MP3);
    branch.Put("ding.mp3", mp3);
    for (const char* const name :
         {"SoundCorrect", "SoundWrong", "SoundClick", "SoundUnlock", "SoundCheering"})
        Files::Write(branch.folder + "/app/sounds/" + name + ".mp3", mp3);
    const Ref<Resource> ding = branch.Load(5, "ding.mp3");

    using Items = SettingData::Items;
    struct Case
    {
        Items items;
        const char* default_id;
        Ref<Sound> sound;
        double volume;
        bool end_check;
    };
    // The setting's own resource wins over the default id. In the third row res6 isn't listed, so
    // default 141 gives SoundWrong, but at the setting's volume of 0.25. A reference of "-1" means
    // silence and suppresses even the default. Volume and end check fall back to 1 and true.
    const Case cases[] = {
        {{{"sound_res", "res5"}, {"volume", "0.5"}, {"end_check", "0"}}, "141", ding->sound, 0.5, false},
        {{{"sound_res", "res5"}}, "", ding->sound, 1, true},
        {{{"sound_res", "res6"}, {"volume", "0.25"}}, "141", Sound::Named("SoundWrong"), 0.25, true},
        {{{"sound_res", "-1"}}, "145", nullptr, 0, false},
        {{}, "158", Sound::Named("SoundCheering"), 1, true},
    };
    for (const Case& each : cases) {
        const Ref<PlaySound> sound = ResourceUtils::GetSoundFromSetting(
            Make<SettingData>("click_sound", each.items), each.default_id, true);
        // An assertion that ends the test, since the checks below would otherwise use a null
        // sound.
        ASSERT_EQ(bool(sound), bool(each.sound)) << each.default_id;
        if (!sound)
            continue;
        EXPECT_EQ(sound->sound, each.sound) << each.default_id;
        EXPECT_EQ(sound->Volume(), each.volume);
        EXPECT_EQ(sound->end_check, each.end_check);
    }
    EXPECT_EQ(ResourceUtils::GetSoundFromSetting(nullptr, "140")->sound, Sound::Named("SoundCorrect"));
    EXPECT_FALSE(ResourceUtils::GetSoundFromSetting(nullptr));
}

TEST(ResourceList, ReplacesReferencesInADocument)
{
    // Just the two whole references to 12 change: "res123" merely begins alike, a bare 12 is no
    // reference, and "res-12" is another id.
    std::string scene = "<o img=\"res12\"><id>res12</id><a>res123</a><b>12</b><c x=\"res-12\"/></o>";
    EXPECT_EQ(ResourceUtils::ReplaceReferences(scene, 12, 7), 2);
    EXPECT_EQ(scene, "<o img=\"res7\"><id>res7</id><a>res123</a><b>12</b><c x=\"res-12\"/></o>");
}

} // namespace Velm::Kivoro
