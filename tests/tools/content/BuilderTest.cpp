/*
 * Builds small projects with Content::Builder and checks what appears in their application folder,
 * or which message comes out when the content is wrong. The fixture moves the whole process into a
 * temporary folder and fills it with a palette, an icon, kinds and settings, so all paths in the
 * tests are relative to that folder. A test writes its content with Write, calls Build for the
 * errors, and then reads the results or asks Made which files are new. Made compares with its own
 * previous call, so the order of builds and calls to it matters.
 */
#include "content/Builder.h"

#include "ProjectFile.h"
#include "TemporaryFolder.h"

#include "runtime/base/Text.h"
#include "runtime/data/Xml.h"
#include "runtime/files/Archive.h"
#include "runtime/picture/Picture.h"
#include "runtime/sound/Sound.h"
#include "runtime/video/VideoCodec.h"

#include <filesystem>
#include <gtest/gtest.h>
#include <sys/stat.h>

namespace Files = Runtime::Files;

namespace
{

/// A small project in a folder of its own.
class BuilderTest : public testing::Test
{
public:
    // Moving into the project folder has to come first, since Write takes relative paths.
    void SetUp() override
    {
        std::filesystem::current_path(project.path);
        Write("content/palette.clips.xml", "<clips><palette sun='#ffcc00'/></clips>");
        // The only icon of the project, a red disc. The tests rely on its colour, and the message
        // about an unknown icon lists it by name.
        Write("node_modules/@iconify-json/fluent-emoji-flat/icons.json",
              R"({"icons": {"red-apple": {"body": "<circle cx='16' cy='16' r='16' fill='#f00'/>"}}})");
        // These are copies of the real declarations, so a change to them in the project can change
        // what the tests below see.
        for (const std::string kinds :
             {"src/framework/Scene/Scene.kinds.xml", "src/framework/Scene/TimeLimit.kinds.xml",
              "src/templates/Template20/Template20.kinds.xml"})
            Write(kinds, Files::ReadText(ProjectFile(kinds)));
        // The folders are what makes a template number exist: 99 has none and is refused below.
        // Template 20 gets its folder from the kinds file above, and 90 is left without kinds for
        // the tests to write their own.
        for (const std::string number : {"0", "1", "90", "91"})
            std::filesystem::create_directories("src/templates/Template" + number);
        // Names of settings are checked against the quoted words in this source. give_coins is
        // among them and is accepted, while give_coin is refused; in the same way keyword is known
        // and keywrod is not.
        Write(
            "src/Settings.cpp",
            R"("all" "colour" "frame" "give_coins" "give_exp" "idle_ani" "keyword" "price" "rows" "scene_link" "value")");
    }
    // Leaves the folder before the fixture's members are destroyed, so that the process isn't
    // standing in it by then.
    void TearDown() override { std::filesystem::current_path(before); }

    static void Write(const std::string& path, const std::string& text)
    {
        Files::WriteText(path, text);
        // Two changes within one tick of the file system's clock would look like one.
        static int tick = 0;
        // The time is set after writing, which would itself set it to the present. The first file
        // is dated 3600 seconds back, the next 3599, and so on; as the counter is shared by all
        // tests of the process, no two writes get the same time.
        std::filesystem::last_write_time(path, std::filesystem::file_time_type::clock::now() -
                                                   std::chrono::hours(1) + std::chrono::seconds(tick++));
    }

    /// What was printed; "" when all went well.
    static std::string Build()
    {
        // The capture must be ended on every path before the next one can begin, which is why an
        // error is caught here instead of leaving the function. A thrown message comes first in
        // the result, followed by what was printed.
        testing::internal::CaptureStderr();
        std::string error;
        bool made = false;
        try {
            // A new Builder for every call carries nothing over in the object, so a second build
            // has to recognise unchanged content from what lies on disk.
            made = Content::Builder("app", "made").Build();
        } catch (const Runtime::Error& thrown) {
            error = thrown.Message();
        }
        error += testing::internal::GetCapturedStderr();
        // Holds the builder to its word in every test: it must report success exactly when there
        // is no message.
        EXPECT_EQ(made, error.empty()) << error;
        return error;
    }

    /// A branch's document, with the names of scenes and files in place of their numbers.
    static std::string Document(const std::string& branch)
    {
        // Lets a test expect readable text. If a.png has the number 123, "res123" becomes
        // "resa.png", and a link "[scene_id:45]" to a scene titled end becomes "[scene_id:end]".
        // The resource list changes too, so there the id of a file reads like its name.
        std::string text = Files::ReadText("app/" + branch + "/app_data.xml");
        const Runtime::Xml app = Runtime::Xml::Read(text).Child("app_data");
        for (const Runtime::Xml& scene : app.Children("template_data")) {
            text = Runtime::Text::Replace(text, scene.Child("scene_id").Text(), scene.Child("title").Text());
            for (const Runtime::Xml& file : scene.Child("resources").Children())
                text = Runtime::Text::Replace(text, file.Attribute("id"), file.Text());
        }
        return text;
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
        // The inode tells a file that was made anew from one that was left alone, even when the
        // content is the same.
        for (const auto& [path, number] : now)
            if (!known.count(path) || known[path] != number)
                made += path + " ";
        // Replaced as a whole rather than added to, so a file that was deleted and comes back
        // later counts as new.
        known = now;
        return made;
    }

    const TemporaryFolder project;
    // Taken while the fixture is constructed, which is before SetUp changes the folder.
    const std::filesystem::path before = std::filesystem::current_path();
    std::map<std::string, ino_t> known;
};

} // namespace

TEST_F(BuilderTest, MakesOnlyWhatHasChanged)
{
    // The fill is a name from the palette, which makes the archive depend on the palette file:
    // ffcc00 there becomes the pixel 0xFFFFCC00, with the opacity in the top byte.
    const std::string PICTURE =
        "<picture name='sun' size='20'><rect width='20' height='20' fill='sun'/></picture>";
    const std::string SOUND = "<sound name='pop' tempo='300'><part play='bubble'> C5 </part></sound>";
    Write("content/notes.txt", "one");
    Write("content/content.xml", "<folder><file name='notes.txt'/>" + SOUND + "</folder>");
    // The leading slash makes the path start at the project folder. The same notes.txt thus goes
    // both into the application folder and into this archive.
    Write("content/garden/content.xml", "<archive>" + PICTURE +
                                            "<folder name='content'><picture icon='red-apple' size='10'/>"
                                            "<file from='/content/notes.txt'/></folder></archive>");
    EXPECT_EQ(Build(), "");
    EXPECT_EQ(Made(), "garden.zip notes.txt pop.mp3 ");
    // A wide margin, 100 to 900, as only a plausible length is of interest here.
    EXPECT_NEAR(Runtime::Sound::Read(Files::Read("app/pop.mp3"))->Length(), 500, 400);
    const auto archive = Runtime::Archive::Open(Files::Read("app/garden.zip"));
    // Two pictures and the text file; the folder itself is no entry.
    ASSERT_EQ(archive->Entries().size(), 3u);
    EXPECT_EQ(Runtime::Picture::Decode(archive->Read(archive->Find("sun.png")))->Pixel(5, 5), 0xFFFFCC00);
    EXPECT_EQ(Runtime::Picture::Decode(archive->Read(archive->Find("content/red-apple.png")))->Pixel(5, 5),
              0xFFFF0000);

    // Nothing was touched since the last build, so not one file may be written again.
    EXPECT_EQ(Build(), "");
    EXPECT_EQ(Made(), "");
    Write("content/palette.clips.xml", "<clips><palette sun='#ff9900'/></clips>");
    EXPECT_EQ(Build(), "");
    // Only the archive holds a picture in that colour; the sound and the text must stay as they
    // are.
    EXPECT_EQ(Made(), "garden.zip ");
    Write("content/notes.txt", "two");
    EXPECT_EQ(Build(), "");
    // One change, two results: the plain copy and the archive that contains it.
    EXPECT_EQ(Made(), "garden.zip notes.txt ");
    // The source notes.txt still exists and the archive still uses it, but the folder no longer
    // lists it. Its copy must go, and nothing else may be remade.
    Write("content/content.xml", "<folder>" + SOUND + "</folder>");
    EXPECT_EQ(Build(), "");
    EXPECT_EQ(Made(), "");
    EXPECT_FALSE(Files::Exists("app/notes.txt"));
    EXPECT_TRUE(Files::Exists("app/pop.mp3"));
}

TEST_F(BuilderTest, APictureIsSharpHoweverLongItTakes)
{
    std::string layers;
    // Makes the drawing slow with 400 translucent layers. Each covers the whole picture, because
    // the corners are about 1273 from the centre and the radius is 1300. Together they add up to
    // opaque white.
    for (int i = 0; i < 400; i++)
        layers += "<circle cx='900' cy='900' r='1300' fill='#fff' fill-opacity='0.5'/>";
    Write("content/content.xml", "<folder><picture name='sky.png' size='1800'>" + layers +
                                     "<rect width='900' height='1800'/></picture></folder>");
    EXPECT_EQ(Build(), "");
    const auto picture = Runtime::Picture::Decode(Files::Read("app/sky.png"));
    // The rectangle has no fill, so it is black as SVG prescribes, and ends at 900. Black at 898
    // and white at 901 leave the edge no more than the two pixels between; a smaller picture that
    // was enlarged would blur further.
    EXPECT_EQ(picture->Pixel(898, 900), 0xFF000000);
    EXPECT_EQ(picture->Pixel(901, 900), 0xFFFFFFFF);
}

TEST_F(BuilderTest, ABranchGetsItsNumbersAndHabits)
{
    // The same habit with a choice of coins, so that the end of the test can change one value and
    // nothing else.
    const auto shared = [](const std::string& coins) {
        return "<shared><habit name='card' give_coins='" + coins +
               "' give_exp='5'><idle_ani keyword='a'/><idle_ani keyword='b'/></habit></shared>";
    };
    Write("content/shared.xml", shared("5"));
    // The path in "with" starts at the folder of this file and so leads to content/shared.xml. The
    // first scene names the second before it is described, and the card links back to the first,
    // so references must work in both directions.
    Write("content/orchard/content.xml", R"(<branch id="7" with="../shared.xml">
        <picture icon="red-apple" size="10"/>
        <scene name="start" template="0" next="game"/>
        <scene name="game" template="20">
            <card shows="red-apple.png" scale="-3 3" give_exp="9" scene_link="#start" like="card"/>
        </scene>
    </branch>)");
    // Reads the document again on each call and therefore shows the latest build.
    const auto scene = [](size_t index) {
        return Runtime::Xml::Read(Files::ReadText("app/orchard/app_data.xml"))
            .Child("app_data")
            .Children("template_data")
            .at(index);
    };
    // Puts the settings into one line in the order of the document, so that order and repetition
    // are tested as well.
    const auto settings = [&] {
        std::string text;
        for (const Runtime::Xml& row : scene(1).Child("objects").Child("object").Child("settings").Children())
            text += row.Attribute("keyword") + "=" + row.Child("item").Attribute("value") + " ";
        return text;
    };
    ASSERT_EQ(Build(), "");
    EXPECT_EQ(Made(), "orchard/app_data.xml orchard/content/red-apple.png ");
    EXPECT_EQ(scene(0).Child("next_scene_id").Text(), scene(1).Child("scene_id").Text());
    // A scene that names no file lists none, even though the branch has a picture.
    EXPECT_EQ(scene(0).Child("resources").Count("resource"), 0);
    const Runtime::Xml card = scene(1).Child("objects").Child("object");
    EXPECT_EQ(card.Child("img_id").Text(),
              "res" + scene(1).Child("resources").Only("resource").Attribute("id"));
    // Pictures of a branch are made at twice their size, 10 becoming 20, and scales are halved to
    // match: -3 in the content is -1.5 in the document.
    EXPECT_EQ(Runtime::Picture::Decode(Files::Read("app/orchard/content/red-apple.png"))->Width(), 20);
    EXPECT_EQ(card.Child("scale_x").Text(), "-1.5");
    // The card's own settings come first, and its give_exp of 9 wins over the habit's 5. What only
    // the habit has follows, and both idle_ani stay, since a repeated setting is not a duplicate
    // to be dropped.
    EXPECT_EQ(settings(), "give_exp=9 scene_link=[scene_id:" + scene(0).Child("scene_id").Text() +
                              "] give_coins=5 idle_ani=a idle_ani=b ");

    // A habit goes into the document alone, so the picture must not be made again.
    Write("content/shared.xml", shared("6"));
    ASSERT_EQ(Build(), "");
    EXPECT_EQ(Made(), "orchard/app_data.xml ");
}

/// The hub saves under these numbers what children have won and made. A playable ad is shown within another
/// branch, and must not find its pictures.
TEST_F(BuilderTest, AnUpdateOfABranchKeepsTheNumbersOfItsScenesAndFilesWhichNoOtherHas)
{
    const std::string apple = "<picture icon='red-apple' size='4'/>";
    const std::string game = "<scene name='game' template='0' frame='red-apple.png'/>";
    // Builds the branch and returns the numbers of its last scene and of that scene's file. The
    // scene under test must therefore stay last in the content and use a single file.
    const auto numbers = [](const std::string& content, const std::string& id = "7") {
        Write("content/content.xml", "<branch id='" + id + "'>" + content + "</branch>");
        EXPECT_EQ(Build(), "");
        const Runtime::Xml scene = Runtime::Xml::Read(Files::ReadText("app/app_data.xml"))
                                       .Child("app_data")
                                       .Children("template_data")
                                       .back();
        return std::pair(scene.Child("scene_id").Text(),
                         scene.Child("resources").Only("resource").Attribute("id"));
    };
    // Goes in front of the old content, so the old picture and scene move from first to second
    // place. Numbers that were counted off by position would change here.
    const std::string news =
        "<picture name='new' icon='red-apple' size='4'/><scene name='new' template='0'/>";
    const auto [scene, file] = numbers(apple + game);
    EXPECT_EQ(numbers(news + apple + game), std::pair(scene, file));
    // The content is the same and only the branch's id differs, so the id has to be part of what
    // the numbers are made from.
    const auto [other_scene, other_file] = numbers(apple + game, "8");
    EXPECT_NE(other_scene, scene);
    EXPECT_NE(other_file, file);
}

TEST_F(BuilderTest, AClipOfABranchGetsTheEndingThatTheHubLoads)
{
    // The clip is called "ring" without an ending, yet the scene refers to ring.swf: the builder
    // adds the ending, and references use the full name.
    Write("content/orchard/ring.clips.xml", "<clips><clip name='Ring'><circle r='5'/></clip></clips>");
    Write("content/orchard/content.xml", R"(<branch id="7"><clips name="ring" from="ring.clips.xml"/>
        <scene name="start" template="0" frame="ring.swf"/></branch>)");
    ASSERT_EQ(Build(), "");
    EXPECT_EQ(Made(), "orchard/app_data.xml orchard/content/ring.swf ");
    EXPECT_NE(Files::ReadText("app/orchard/app_data.xml").find(">ring.swf</resource>"), std::string::npos);
}

TEST_F(BuilderTest, ATemplateDeclaresWhatItsScenesHold)
{
    // One file declares for two templates, and "with" adds the kinds of template 20. In a field,
    // "name" is what the content writes, "as" what the document gets, and "is" how the value is
    // converted: a file becomes its number and a factor is halved.
    Write("src/templates/Template90/Template90.kinds.xml", R"(<kinds template="90 91" with="20">
        <field name="prize" as="reward_img_id" is="file"/>
        <object name="card" type="memory_card" subtype="22">
            <field name="back" as="back_image" is="file" required="yes"/>
            <field name="far" as="y_scale" is="factor"/>
        </object>
        <element name="categories"><element name="category">
            <field name="shows" as="category_img_id" is="file"/>
            <object name="item" type="image" subtype="18"/>
        </element></element>
        <element name="grid"><attribute name="columns" as="size_x" is="number"/></element>
    </kinds>)");
    Write("content/habits.xml", "<shared><habit name='hidden' back='b.png' give_coins='3'/></shared>");
    // This file brings in habits.xml, which the branch below also names itself. Reaching it twice
    // must not count as describing the habit twice.
    Write("content/art.xml",
          "<shared with='habits.xml'><picture name='b' icon='red-apple' size='4'/></shared>");
    // Covers the ways to write a value. A file's name becomes "res" and its number, and in braces
    // the bare number; "#end" becomes a link to the scene, and in braces its bare number. A
    // backslash keeps "#fff" from being read as a scene. The scene uses template 91, whose kinds
    // are in the folder of template 90.
    Write("content/pairs/content.xml",
          R"(<branch id="7" with="../art.xml ../habits.xml" bundle_id_android="a.b">
        <picture name="a" icon="red-apple" size="4"/>
        <picture name="home" icon="red-apple" size="4"/>
        <smart file="a.png" of="b.png"/>
        <buttons><button name="btn_home" shows="home.png"/></buttons>
        <scene name="game" template="91" transition="0" prize="a.png" colour="\#fff" all="a.png,{b.png};{#end}">
            <card shows="a.png" far="0.5" like="hidden"><lock_obj x="3"/></card>
            <timer x="9"/>
            <categories><category shows="b.png"><item shows="a.png" price="5"/></category></categories>
            <grid columns="2">0,1</grid>
            <setting keyword="frames"><item scene="#end" frame="2"/></setting>
            <raw><trash_bin open="#end"><img_id>a.png</img_id></trash_bin></raw>
        </scene>
        <scene name="end" template="1"><smart-object shows="a.png"/></scene>
    </branch>)");
    ASSERT_EQ(Build(), "");
    const std::string document = Document("pairs");
    // Every piece must occur word for word. Pieces that span several elements also fix their
    // order, such as the timer right after the end of the card. Positions are doubled, so the
    // lock's x of 3 is 6 here, while the factor 0.5 gives 0.25.
    for (
        const char* expected : {
            "<bundle_id_android>a.b</bundle_id_android>",
            "<img_id>reshome.png</img_id><scale_x>0.5</scale_x><scale_y>0.5</scale_y><name>btn_home</name>",
            "<transition>0</transition><reward_img_id>resa.png</reward_img_id>",
            R"(value="#fff")",
            R"(value="resa.png,b.png;end")",
            "<objects><object><type>memory_card</type><subtype>22</subtype>",
            R"(<back_image>resb.png</back_image><y_scale>0.25</y_scale><settings><setting keyword="give_coins">)",
            "<lock_obj><type>image</type><subtype>0</subtype><img_id>0</img_id><pos_x>6</pos_x>",
            "<depth_index>0</depth_index></object><object><type>timer</type>",
            "<categories><category><category_img_id>resb.png</category_img_id><object><type>image</type>",
            R"(<grid size_x="2">0,1</grid>)",
            R"(<setting keyword="frames"><item scene="[scene_id:end]" frame="2")",
            R"(<trash_bin open="[scene_id:end]"><img_id>resa.png</img_id></trash_bin>)",
        })
        EXPECT_NE(document.find(expected), std::string::npos) << expected << " is not in " << document;
    // The last scene names one file, but also needs that file's smart object and the branch's button.
    EXPECT_EQ(
        Runtime::Xml::Read(document)
            .Child("app_data")
            .Children("template_data")
            .at(1)
            .Child("resources")
            .ToText(),
        R"(<resources><resource id="a.png" smart_object="b.png">a.png</resource>)"
        R"(<resource id="b.png">b.png</resource><resource id="home.png">home.png</resource></resources>)");
}

TEST_F(BuilderTest, KindsRemakeTheDocumentButNoPicture)
{
    const std::string KINDS = "src/templates/Template90/Template90.kinds.xml";
    Write("content/a/content.xml", "<branch id='1'><picture icon='red-apple' size='4'/>"
                                   "<scene name='a' template='90' rows='2'/></branch>");
    // The first build has no kinds file for template 90.
    ASSERT_EQ(Build(), "");
    // Called only to take note of the first build's files, so that the loop sees just what the
    // kinds cause.
    Made();
    // With the first name the document gets <rows>2</rows>, with the second
    // <row_count>2</row_count>. The picture must not appear among the made files either time.
    for (const std::string name : {"rows", "row_count"}) { // a new file, then a changed one
        Write(KINDS, "<kinds template='90'><field name='rows' as='" + name + "'/></kinds>");
        ASSERT_EQ(Build(), "");
        EXPECT_EQ(Made(), "a/app_data.xml ");
        EXPECT_NE(Files::ReadText("app/a/app_data.xml").find("<" + name + ">2<"), std::string::npos);
    }
    for (const char* wrong : {"<kinds template='90'>\n<object name='cup'/></kinds>",
                              "<kinds template='90'>\n<field name='a' is='colour'/></kinds>",
                              "<kinds template='90'><field name='a'/>\n<field name='a'/></kinds>",
                              "\n<kinds template='90' with='nothing'/>", "\n<kinds/>"}) {
        Write(KINDS, wrong);
        // Position 0 means that the message begins with the file and line, with nothing before it.
        EXPECT_EQ(Build().find(KINDS + ":2: error"), 0u) << wrong;
    }
}

TEST_F(BuilderTest, NamesFileAndLineOfWhatIsWrong)
{
    // Carries the ending of a PNG but the first bytes of a WebP file, to show that the builder
    // looks at the content and not at the name.
    Write("content/web.png", "RIFF\x1A WEBPVP8L");
    const auto scene = [](const std::string& number, const std::string& content) {
        return "<branch id='1'><scene name='a' template='" + number + "'>\n" + content + "</scene></branch>";
    };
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
        {"<file name='web.png'/>", "2: error: neither a PNG, a JPEG nor a GIF picture"},
        {"<picture name='a' size='10'><svg><image href='data:'/></svg></picture>",
         "2: error: a picture embedded in SVG is never shown"},
        {"<branch id='1'>\n<file name='web.webp'/></branch>",
         "3: error: the hub can't show or play web.webp"},
        {"<file name='../content.xml'/>", "needs a name within its folder"},
        {"<flie name='a.txt'/>", "<flie> is not known"},
        {"<picture icon='red-apple' size='10'/>\n<picture icon='red-apple' size='20'/>",
         "3: error: red-apple.png is already described in content/content.xml:2"},
        {"<folder name='a'>", "3: error:"},
        {"<branch id='1'><scene name='a' template='0' next='b'/></branch>",
         "2: error: the branch has no scene b"},
        {"<branch id='1'><scene name='a' template='99'/></branch>", "2: error: there is no template 99"},
        {"<branch id='1'><scene name='owl-farm' template='0'/>\n"
         "<scene name='bridge-nest' template='0'/></branch>",
         "3: error: bridge-nest and owl-farm happen to get the same number"},
        {"<branch id='1'><scene name='a' template='0'>\n<image shows='cow.png'/></scene></branch>",
         "3: error: the branch has no file cow.png"},
        {"<branch id='1'><clips name='a.clips' from='palette.clips.xml'/></branch>",
         "2: error: the hub loads a branch's clip only if its name ends in .swf"},
        {"<branch id='1' like='wide'/>", "2: error: there is no habit wide"},
        {"<branch id='1'><pictur name='a'/></branch>", "2: error: <pictur> is not known"},
        {"<folder name='a'><branch id='1'/></folder>\n<folder name='b'><branch id='1'/></folder>",
         "3: error: the branch in content/content.xml:2 has the same id"},
        {scene("20", "<card give_coin='2'/>"), "3: error: the hub knows no setting give_coin"},
        {scene("20", "<card><idle_ani keywrod='a'/></card>"),
         "3: error: the hub reads no keywrod of a setting"},
        {scene("20", "<card subtype='22'/>"), "3: error: subtype is no setting"},
        {scene("20", "<card pos_x='2'/>"), "3: error: pos_x is no setting; write the attribute x"},
        {scene("20", "<card x='left'/>"), "3: error: x is no number"},
        {scene("20", "<crad shows='a.png'/>"), "3: error: <crad> is not declared for this <scene>"},
        {scene("0", "<target obj_id='a'/>"), "3: error: <target> is not declared"},
        {scene("20", "<lock_obj x='1'/>"), "3: error: <lock_obj> is not declared"},
        {scene("20", "<card><tool/></card>"), "3: error: <tool> is not declared for this <card>"},
        {scene("20", "<maze size='2'><cell/></maze>"), "3: error: <maze> is not declared"},
        {scene("20", "<buttons><button/></buttons>"), "3: error: <button> needs the attribute name"},
        {scene("20", "<buttons size='2'/>"), "3: error: <buttons> has no field size"},
        {scene("20", "<raw><a>cow.png</a></raw>"), "3: error: the branch has no file cow.png"},
    };
    // All cases share one project, and each overwrites the content of the one before. A failed
    // build must therefore not disturb the next.
    for (const auto& [element, message] : CASES) {
        Write("content/content.xml", "<folder>\n" + element + "\n</folder>");
        const std::string printed = Build();
        EXPECT_NE(printed.find(message), std::string::npos) << element << " gives " << printed;
        // The first message must start with the file at fault, however many follow.
        EXPECT_EQ(printed.find("content/content.xml:"), 0u) << printed;
    }
}

/// Builds it as a newcomer would, in a folder of its own beside the shipped branches.
TEST_F(BuilderTest, TheManualsSampleBranchIsComplete)
{
    const std::string manual = Files::ReadText(ProjectFile("docs/content.md"));
    // Cuts the sample out of the manual, from its first branch to the end of that code block. If
    // there is no branch, start is npos and the second search finds nothing either, so the one
    // assertion covers both.
    const size_t start = manual.find("<branch id="), end = manual.find("```", start);
    ASSERT_NE(end, std::string::npos);

    // These are real folders, with links only for the shared parts inside them. The sample can so
    // be written next to the shipped files without ending up in the project itself.
    std::filesystem::create_directories("project/content/branches");
    for (const char* shared : {"src", "tools", "node_modules", "content/palette.clips.xml", "content/music",
                               "content/branches/shared.xml", "content/branches/props.clips.xml",
                               "content/branches/feast.clips.xml"})
        std::filesystem::create_symlink(ProjectFile(shared), std::string("project/") + shared);
    // Has to follow the links, whose paths begin with "project/". TearDown still finds its way
    // back, since it uses the folder noted at the start.
    std::filesystem::current_path("project");
    Write("content/branches/sample/content.xml", manual.substr(start, end - start));
    EXPECT_EQ(Build(), "");
    EXPECT_TRUE(Files::Exists("app/branches/sample/app_data.xml"));
}

TEST_F(BuilderTest, AVideoFilmsItsClipWithItsSong)
{
    Write("content/song.xml", "<sound><part play='kalimba'>C5 E5</part></sound>");
    // The black square covers the left half at first and moves to the right half by the end of the
    // one second.
    Write("content/content.xml",
          "<folder><video name='hop.mp4' width='32' height='16' seconds='1' score='song.xml'>"
          "<rect width='16' height='16' fill='#000'><key/><key at='60' x='16'/></rect></video></folder>");
    ASSERT_EQ(Build(), "");

    const Runtime::VideoInput input = {nullptr, "app/hop.mp4"};
    const auto pictures = Runtime::VideoCodec::Load()->OpenPictures(input);
    std::string left_edge;
    // Notes for every picture whether the pixel in column 8 of row 8 is dark or light; a row is 32
    // pixels wide. The top bit of one colour byte is enough, as the picture is black and white but
    // for slight losses in the coding.
    while (pictures->Next())
        left_edge += pictures->GetFrame().pixels[8 * 32 + 8] & 0x80 ? "." : "#";
    EXPECT_EQ(left_edge.size(), 30u);
    // The square's left edge passes column 8 halfway through its 16 pixels, so the 30 pictures
    // should turn light at about the 15th. Two pictures either way are allowed for rounding and
    // blur.
    EXPECT_NEAR(double(left_edge.find('.')), 15, 2) << left_edge;
    EXPECT_TRUE(Runtime::VideoCodec::Load()->OpenSound(input, 44100));
}
