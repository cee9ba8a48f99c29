#include "content/Builder.h"

#include "TemporaryFolder.h"

#include "runtime/data/Xml.h"
#include "runtime/files/Archive.h"
#include "runtime/picture/Picture.h"
#include "runtime/sound/Sound.h"

#include <filesystem>
#include <gtest/gtest.h>
#include <sys/stat.h>

namespace Files = Runtime::Files;

namespace
{

/// A small project in a folder of its own.
class ContentTest : public testing::Test
{
public:
    void SetUp() override
    {
        std::filesystem::current_path(project.path);
        Write("content/palette.clips.xml", "<clips><palette sun='#ffcc00'/></clips>");
        Write("node_modules/@iconify-json/fluent-emoji-flat/icons.json",
              R"({"icons": {"red-apple": {"body": "<circle cx='16' cy='16' r='16' fill='#f00'/>"}}})");
    }
    void TearDown() override { std::filesystem::current_path(before); }

    static void Write(const std::string& path, const std::string& text)
    {
        Files::WriteText(path, text);
        // Two changes within one tick of the file system's clock would look like one.
        static int tick = 0;
        std::filesystem::last_write_time(path, std::filesystem::file_time_type::clock::now() -
                                                   std::chrono::hours(1) + std::chrono::seconds(tick++));
    }

    /// What was printed; "" when all went well.
    static std::string Build()
    {
        testing::internal::CaptureStderr();
        std::string error;
        bool made = false;
        try {
            made = Content::Builder("app", "made").Build();
        } catch (const Runtime::Error& thrown) {
            error = thrown.Message();
        }
        error += testing::internal::GetCapturedStderr();
        EXPECT_EQ(made, error.empty()) << error;
        return error;
    }

    /// The files of the application folder that were made since the last call.
    std::string Made()
    {
        std::string made;
        std::map<std::string, ino_t> now;
        for (const auto& entry : std::filesystem::recursive_directory_iterator("app")) {
            struct stat facts;
            if (!entry.is_regular_file() || ::stat(entry.path().c_str(), &facts) != 0)
                continue;
            const std::string path = entry.path().lexically_relative("app");
            now[path] = facts.st_ino; // a file that is written again is a new one
        }
        for (const auto& [path, number] : now)
            if (!known.count(path) || known[path] != number)
                made += path + " ";
        known = now;
        return made;
    }

    const TemporaryFolder project;
    const std::filesystem::path before = std::filesystem::current_path();
    std::map<std::string, ino_t> known;
};

} // namespace

TEST_F(ContentTest, MakesOnlyWhatHasChanged)
{
    const std::string PICTURE =
        "<picture name='sun' size='20'><rect width='20' height='20' fill='sun'/></picture>";
    const std::string SOUND = "<sound name='pop' tempo='300'><part play='bubble'> C5 </part></sound>";
    Write("content/notes.txt", "one");
    Write("content/content.xml", "<folder><file name='notes.txt'/>" + SOUND + "</folder>");
    Write("content/garden/content.xml", "<archive>" + PICTURE +
                                            "<folder name='content'><picture icon='red-apple' size='10'/>"
                                            "<file from='/content/notes.txt'/></folder></archive>");
    EXPECT_EQ(Build(), "");
    EXPECT_EQ(Made(), "garden.zip notes.txt pop.mp3 ");
    EXPECT_NEAR(Runtime::Sound::Read(Files::Read("app/pop.mp3"))->Length(), 500, 400);
    const auto archive = Runtime::Archive::Open(Files::Read("app/garden.zip"));
    ASSERT_EQ(archive->Entries().size(), 3u);
    EXPECT_EQ(Runtime::Picture::Decode(archive->Read(archive->Find("sun.png")))->Pixel(5, 5), 0xFFFFCC00);
    EXPECT_EQ(Runtime::Picture::Decode(archive->Read(archive->Find("content/red-apple.png")))->Pixel(5, 5),
              0xFFFF0000);

    EXPECT_EQ(Build(), "");
    EXPECT_EQ(Made(), "");
    Write("content/palette.clips.xml", "<clips><palette sun='#ff9900'/></clips>");
    EXPECT_EQ(Build(), "");
    EXPECT_EQ(Made(), "garden.zip ");
    Write("content/notes.txt", "two");
    EXPECT_EQ(Build(), "");
    EXPECT_EQ(Made(), "garden.zip notes.txt ");
    Write("content/content.xml", "<folder>" + SOUND + "</folder>");
    EXPECT_EQ(Build(), "");
    EXPECT_EQ(Made(), "");
    EXPECT_FALSE(Files::Exists("app/notes.txt"));
    EXPECT_TRUE(Files::Exists("app/pop.mp3"));
}

TEST_F(ContentTest, ABranchGetsItsNumbersAndHabits)
{
    const auto shared = [](const std::string& coins) {
        return "<shared><habit name='card' give_coins='" + coins +
               "' give_exp='5'><idle_ani keyword='a'/><idle_ani keyword='b'/></habit></shared>";
    };
    Write("content/shared.xml", shared("5"));
    Write("content/orchard/content.xml", R"(<branch id="7" with="../shared.xml">
        <picture icon="red-apple" size="10"/>
        <scene name="start" template="0" next="game"/>
        <scene name="game" template="20">
            <card shows="red-apple.png" scale="-3 3" give_exp="9" scene_link="#start" like="card"/>
        </scene>
    </branch>)");
    const auto scene = [](size_t index) {
        return Runtime::Xml::Read(Files::ReadText("app/orchard/app_data.xml"))
            .Child("app_data")
            .Children("template_data")
            .at(index);
    };
    const auto settings = [&] {
        std::string text;
        for (const Runtime::Xml& row : scene(1).Child("objects").Child("object").Child("settings").Children())
            text += row.Attribute("keyword") + "=" + row.Child("item").Attribute("value") + " ";
        return text;
    };
    ASSERT_EQ(Build(), "");
    EXPECT_EQ(Made(), "orchard/app_data.xml orchard/content/red-apple.png ");
    EXPECT_EQ(scene(0).Child("next_scene_id").Text(), scene(1).Child("scene_id").Text());
    EXPECT_EQ(scene(0).Child("resources").Count("resource"), 0);
    const Runtime::Xml card = scene(1).Child("objects").Child("object");
    EXPECT_EQ(card.Child("img_id").Text(),
              "res" + scene(1).Child("resources").Only("resource").Attribute("id"));
    EXPECT_EQ(Runtime::Picture::Decode(Files::Read("app/orchard/content/red-apple.png"))->Width(), 20);
    EXPECT_EQ(card.Child("scale_x").Text(), "-1.5");
    EXPECT_EQ(settings(), "give_exp=9 scene_link=[scene_id:7000] give_coins=5 idle_ani=a idle_ani=b ");

    Write("content/shared.xml", shared("6"));
    ASSERT_EQ(Build(), "");
    EXPECT_EQ(Made(), "orchard/app_data.xml ");
}

TEST_F(ContentTest, NamesFileAndLineOfWhatIsWrong)
{
    const struct
    {
        std::string element;
        std::string message;
    } CASES[] = {
        {"<sound name='a'><part play='kalimba'> C5\n H5 </part></sound>", "3: error: \"H5\" is no note"},
        {"<sound name='a'><part play='banjo'> C5 </part></sound>", "2: error: no instrument \"banjo\""},
        {"<sound name='a'><part play='flute'> C5 | D5 E5 | C5 | </part></sound>", "2: error: this bar has 2"},
        {"<sound name='a' tmpo='9'><part play='flute'> C5 </part></sound>", "no attribute tmpo"},
        {"<sound name='a' tempo='fast'><part play='flute'> C5 </part></sound>", "tempo is no number"},
        {"<sound name='a'><part play='flute'> 1 </part></sound>", "there are no <chords>"},
        {"<picture icon='apple' size='10'/>", "2: error: there is no icon apple; there is red-apple"},
        {"<picture icon='red-apple'/>", "2: error: a picture needs a size"},
        {"<picture name='a' size='10'><rect look='card'/></picture>", "2: error: there is no look card"},
        {"<file name='gone.txt'/>", "2: error: there is no file content/gone.txt"},
        {"<file name='../content.xml'/>", "needs a name within its folder"},
        {"<flie name='a.txt'/>", "<flie> is not known"},
        {"<picture icon='red-apple' size='10'/>\n<picture icon='red-apple' size='20'/>",
         "3: error: red-apple.png is already described in content/content.xml:2"},
        {"<folder name='a'>", "3: error:"},
        {"<branch id='1'><scene name='a' template='0' next='b'/></branch>",
         "2: error: the branch has no scene b"},
        {"<branch id='1'><scene name='a' template='0'>\n<image shows='cow.png'/></scene></branch>",
         "3: error: the branch has no file cow.png"},
        {"<branch id='1' like='wide'/>", "2: error: there is no habit wide"},
    };
    for (const auto& [element, message] : CASES) {
        Write("content/content.xml", "<folder>\n" + element + "\n</folder>");
        const std::string printed = Build();
        EXPECT_NE(printed.find(message), std::string::npos) << element << " gives " << printed;
        EXPECT_EQ(printed.find("content/content.xml:"), 0u) << printed;
    }
}
