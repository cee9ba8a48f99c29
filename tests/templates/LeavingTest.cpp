// Whatever way a child leaves, what it has made is kept and what it has earned is paid.

#include "templates/PlayedBranch.h"
#include "templates/Template31/Template31Play.h"
#include "templates/Template33/Template33Play.h"
#include "templates/Template35/Template35Play.h"
#include "templates/Template43/Template43Play.h"
#include "templates/Template45/Template45Play.h"
#include "templates/Template52/Template52Play.h"

#include "runtime/picture/Picture.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

// Plays a scene, leaves it in some way and then looks only at what a restarted game finds in its
// files. A `Visit` says what to open and do and what must be left of it, and a `Way` says how to
// leave. `Begin` has to come before the visit's `play`, which works on the scene that is then
// open.
struct Leaving : PlayedBranch<TemplatePlay>
{
    static constexpr int REWARDS = 51;
    static constexpr int SMART = 11; // what the child has made is drawn into this picture
    static constexpr uint32_t RED_PIXEL = 0xFFFF0000;
    static constexpr Point CARD = {200, 400}, PLACE = {600, 400}, MIDDLE = {500, 300};

    /// A kind of scene, what the child does there, and the coins that it has then earned.
    struct Visit
    {
        const char* made;
        int kind;
        std::string settings, objects, more;
        std::function<void()> play;
        int coins = 0;
        std::string saved = {}; // a key that must be there
        // Whether the saved picture of the smart object must show red.
        bool is_drawn = true;
    };
    struct Way
    {
        const char* name;
        std::function<void()> leave;
    };

    // The smart object's picture starts out fully transparent, so red in the saved file can only
    // have been drawn there by the game.
    Leaving() { Put("11.png", Png(200, 200, 0)); }

    template <class Kind>
    Kind& Game() const
    {
        // The open scene must be of this kind, since the result is used without a check.
        return *window->game.As<Kind>();
    }
    std::vector<Visit> Visits();
    std::vector<Visit> UnfinishedPages();
    std::vector<Way> Ways();

    void Begin(const Visit& visit)
    {
        // Settings and experience are shared by all visits, so they are set back for each one that
        // is not about rewards.
        app_settings = visit.kind == REWARDS ? On("level_up_enabled") : "";
        SavedData::experience = visit.kind == REWARDS ? 100 : 0;
        std::string resources = Resources(files);
        // The last '<' opens the closing tag of the resources, so the new entry goes in as their
        // last child.
        resources.insert(resources.rfind('<'), "<resource id='11' smart_object='1'>11.png</resource>");
        const std::string smart_object = Object("smart_obj", 29, SMART, MIDDLE);
        Open(Scene(START, FIRST, PLAYED) +
             Scene(visit.kind, PLAYED, NEXT, visit.settings, smart_object + visit.objects,
                   resources + visit.more) +
             Scene(ABOUT, NEXT, PLAYED));
    }
    /// Returns the file from which later scenes show the smart object, or nothing.
    Bytes Drawing() const
    {
        // The search goes through all folders under the home folder, which the tests delete before
        // each case. A file that is found therefore belongs to the current case.
        for (const auto& file : std::filesystem::recursive_directory_iterator(folder + "/home"))
            if (file.path().filename() == "smartObj_11.png")
                return Files::Read(file.path());
        return {};
    }
    bool ShowsRed() const
    {
        const Bytes drawing = Drawing();
        // A missing drawing counts as not red and is ruled out first, since there is nothing to
        // decode then.
        return !drawing.empty() && Picture::Decode(drawing)->Find(~0u, RED_PIXEL).width > 0;
    }
};

std::vector<Leaving::Visit> Leaving::Visits()
{
    // This function has returned by the time the lambda runs, so it may use members through `this`
    // but no local variable.
    const auto next = [&] {
        Tap(window->game->btn_next);
        EXPECT_TRUE(Await([&] { return window->game->state == TemplatePlay::STAT_GAME_FINISHED; }, 1));
    };
    const std::string clothes = Object("gameplay_obj", 18, RED, PLACE);
    const std::string panel =
        Tag("categories", Tag("category", Tag("category_img_id", "res1") + Tag("img_id", "res1") + clothes));
    const std::string item =
        Object("gameplay_obj", 18, RED, PLACE, "", Tag("category_num", 0) + Tag("position_in_category", 0));
    const std::string column = Tag(
        "categories", Tag("pos_x", 130) + Tag("pos_y", 120) + Tag("scale_x", "0.5") + Tag("scale_y", "0.5") +
                          Tag("mask_scale_x", 1) + Tag("mask_scale_y", 2) + Tag("item_offset", 10) +
                          Tag("item_background", "res3") + Tag("category", Tag("img_id", "res1")));
    const std::string coins = Setting("give_coins", "7");
    // The layer is red itself, so this page shows red when it is finished, even without a stroke.
    const std::string page = Object("layer", 7, RED, MIDDLE, coins);

    return {
        {"an outfit", 31, "", "", panel, [&] { Tap(Game<Template31Play>().item_list[0][1]), Wait(1); }, 0,
         "Category_0_Scene_id_10_ItemUsed"},
        {"a garden", 33, "", "", panel, [&] { Tap(Game<Template33Play>().item_list[0][0]), Wait(1); }, 0,
         "_Scene_id_10_ItemPos0"},
        {"a page of stickers", 35, "",
         Object("gameplay_obj", 2, RED, CARD, On("draw_into_smart_object"), Tag("unlock_level", 0)), "",
         [&] { Drag(CARD, PLACE); }, 0, "_Scene_id_10_ItemPos0"},
        {"a room", 45, "", item, column,
         [&] {
             Wait(1.1);
             Tap(Game<Template45Play>().categories->items_holder->cards.back());
             Wait(1);
         },
         0, "_Scene_id_10_Used_Items"},
        {"a haircut", 52, coins, Object("gameplay_obj", 42, RED, MIDDLE), "", next, 7},
        {"a coloured page", 43, "", page, "", next, 7},
        {"a won game", 20, "", Object("target", 25, RED, PLACE) + Object("gameplay_obj", 2, RED, CARD, coins),
         "", [&] { Drag(CARD, PLACE), Await([&] { return window->game->IsEnding(); }); }, 7},
        {"an award", 58, coins + Setting("award_timeout", "9"), "", "", [] {}, 7, "", false},
        {"a new level", REWARDS, "", "", "", [] {}, 50, "", false},
    };
}

/// In each, the child paints something red.
std::vector<Leaving::Visit> Leaving::UnfinishedPages()
{
    const std::string photo = On("click_to_complete"), pot = Object("palette", 24, RED, CARD);
    // Here the layer is green and red comes only from the palette, so a red drawing proves that
    // the child's stroke was saved.
    const std::string page = Object("layer", 7, GREEN, MIDDLE, On("hardEdges"));
    // A local variable, so the visits that call it copy it with `[=, this]`. Those with `[&]` also
    // run after this function has returned, and use members only.
    const auto paint = [&] { Drag(MIDDLE, MIDDLE + Point{20, 10}), Wait(0.5); };
    return {
        {"a page that is painted into view", 40,
         photo + On("next_button") + Setting("auto_complete_layers", "0"), Object("layer", 7, RED, MIDDLE),
         "", paint},
        {"a page that is filled", 43, photo, page + pot, "", [=, this] { Tap(CARD), paint(); }},
        {"a page that is brushed", 44, photo, page + pot, "", [=, this] { Tap(CARD), paint(); }},
        {"a page of one stroke that begins on a colour", 44, photo, page + pot, "",
         [&] { Drag(CARD, MIDDLE), Wait(0.5); }},
        {"a page of such a stroke, before which a thumb came to lie on the colour", 44, photo, page + pot, "",
         [&] {
             // The thumb comes down 20 to the right of the first finger and 20 below it, and stays
             // there while that finger paints. It must not take over the stroke.
             const Point thumb = CARD + Point{20, 20};
             Hold(CARD), Hold(thumb, 2);
             Slide(MIDDLE), Slide(MIDDLE + Point{20, 10});
             LetGo(MIDDLE), LetGo(thumb, 2);
         }},
        {"a page of one stroke that begins and ends on a colour", 44, photo, page + pot, "",
         [&] { Hold(CARD), Slide(MIDDLE), Slide(CARD), LetGo(CARD), Wait(0.5); }},
    };
}

std::vector<Leaving::Way> Leaving::Ways()
{
    return {
        {"the background, from which it never returns", [&] { window->Deactivate(); }},
        {"the back key", [&] { CloseWindow(); }},
        {"the exit button", [&] { Tap(window->controls.btn_exit), Wait(1), CloseWindow(); }},
        {"an arrow",
         [&] {
             // Unlike the other ways, this one goes on to the next scene within the running game,
             // so the page has to be saved by the change of scene.
             const Ref<Button> arrow = window->controls.btn_nav_forward;
             arrow->SetVisible(true); // only now, since it lies over the next button
             Tap(arrow);
             EXPECT_EQ(SceneAfter(), NEXT);
         }},
    };
}

} // namespace

TEST_F(Leaving, KeepsEverythingWhateverTheWay)
{
    std::vector<Visit> visits = Visits();
    std::ranges::copy(UnfinishedPages(), std::back_inserter(visits));
    for (const Visit& visit : visits)
        for (const Way& way : Ways()) {
            SCOPED_TRACE(std::string(visit.made) + ", left by " + way.name);
            // The game of the pair before is left first, because leaving is what makes it save.
            // Deleting the files after that, and then restarting, gives each pair an empty start.
            Leave();
            Files::Delete(folder + "/home");
            Restart();
            Begin(visit);
            visit.play();
            way.leave();
            // The restart makes the checks below read what is in the files and not what was still
            // in memory.
            Restart();
            // The amount is exact, so a reward that is paid twice, once when earned and again on
            // leaving, fails as well.
            EXPECT_EQ(SavedData::coins, visit.coins);
            EXPECT_EQ(ShowsRed(), visit.is_drawn);
            EXPECT_TRUE(visit.saved.empty() || !SavedData::Get(visit.saved).IsNone());
        }
}

TEST_F(Leaving, AnUntouchedPageNeverReplacesAPaintedOne)
{
    for (const Visit& visit : UnfinishedPages()) {
        SCOPED_TRACE(visit.made);
        Leave();
        Files::Delete(folder + "/home");
        Restart();
        Begin(visit);
        visit.play();
        // The photo completes the painted page, and the back button then opens the same page
        // again.
        Tap(window->game->Child("btn_take_photo"));
        Tap(window->game->Child("btn_back"));
        EXPECT_EQ(SceneAfter(), PLAYED);
        // This time the page is left without a stroke. If it were saved now, its fresh state would
        // replace the red drawing.
        Tap(window->game->btn_next);
        EXPECT_EQ(SceneAfter(), NEXT);
        EXPECT_TRUE(ShowsRed());
    }
}

TEST_F(Leaving, NeitherAButtonOverThePageNorAStrokeBesideItCountsAsPainting)
{
    // The layer is stretched over the whole screen, so the next button and the colours lie on top
    // of the page and a tap on them is a touch over it too.
    const std::string whole_screen = Tag("scale_x", 18) + Tag("scale_y", 14);
    const std::string free = On("next_button") + Setting("auto_complete_layers", "0");
    const std::string colors =
        Tag("color_container", Tag("container_pos_x", 20) + Tag("container_pos_y", 200) +
                                   Tag("container_width", 120) + Tag("container_height", 400));
    const auto choose = [&] { Tap(CARD); };
    const Visit cases[] = {
        {"painted into view", 40, free, Object("layer", 7, RED, {512, 384}, "", whole_screen), "", [] {}},
        {"brushed", 44, "",
         Object("layer", 7, GREEN, {512, 384}, "", whole_screen) + Object("palette", 24, RED, CARD), "",
         choose},
        {"brushed in a colour of a list that is scrolled", 44, On("color_scroll_list"),
         Object("layer", 7, GREEN, {512, 384}, "", whole_screen), colors,
         [&] {
             // The drag runs up the list of colours and scrolls it, and must not count as a stroke
             // on the page behind it.
             Drag({60, 500}, {60, 300});
         }},
        {"painted with a tool", 40, free + Setting("drag_tools", "0") + Setting("enable_one_layer", "0"),
         Object("layer", 7, RED, MIDDLE) +
             Object("tool", 8, BLUE, CARD, "", Tag("area_x", 0) + Tag("area_y", 0) + Tag("area_scale", 1)),
         "", [&] {
             // The tool is drawn across from x = 380 to 620, but 90 below the middle of the page,
             // so the stroke passes beside the layer.
             choose(), Drag(MIDDLE + Point{-120, 90}, MIDDLE + Point{120, 90});
         }}};
    for (const Visit& visit : cases) {
        SCOPED_TRACE(visit.made);
        Leave();
        Files::Delete(folder + "/home");
        Restart();
        Bytes drawing;
        // The first round paints and keeps the saved bytes. The second opens the scene again over
        // the same files, does all but the painting and leaves by the same button.
        for (const bool paints : {true, false}) {
            Begin(visit);
            visit.play();
            if (paints)
                Drag(MIDDLE, MIDDLE + Point{20, 10});
            Tap(window->game->btn_next);
            EXPECT_EQ(SceneAfter(), NEXT);
            if (paints)
                drawing = Drawing();
        }
        // Without this check, two missing drawings would pass as equal.
        EXPECT_FALSE(drawing.empty());
        EXPECT_EQ(Drawing(), drawing);
    }
}

} // namespace Velm::Kivoro
