/*
 * Drives the hub's list of games and videos as a small state machine. `page` says where the user
 * is. `Update` reads the states that the clips have reached and moves on through the `Show...`
 * methods, `StartGame` and `BackToList`, while `CheckTouch` sends touches to the clip of the
 * current page. A game goes from the list to its details, then to the loader with a tap game on
 * top, and at last to the game window. The room's server supplies the list, the search results and
 * a package built in memory.
 */
#include "builder/GameLoader/GameLoader.h"
#include "builder/MiniGame/MiniGame.h"
#include "core/Input/Input.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "hub/GamePlayWindow.h"
#include "promo/GiveFeedback.h"
#include "promo/MoreApps/AppMenu/AppMenu.h"
#include "promo/MoreApps/AppsList/MoreAppsList.h"
#include "promo/MoreApps/Details/MoreAppsDetails.h"
#include "promo/MoreApps/Line/MoreAppsLine.h"
#include "promo/MoreApps/VidPlayer/VidPlayer.h"
#include "promo/Panel/MoreApps.h"
#include "promo/PromoVideoPlayer.h"
#include "promo/VersionUpdateMsg.h"
#include "showroom/Room.h"

#include "runtime/base/Numbers.h"
#include "runtime/files/Archive.h"

namespace Showroom
{

using namespace Runtime;
using namespace Velm;
namespace List = Quibbo::MoreApps;
using Kivoro::GameLoader, Kivoro::GamePlay, Kivoro::MiniGame;
using List::AppsData, List::AppMenu::AppMenu, List::AppsList::MoreAppsList, List::Line::MoreAppsLine;
using List::Details::DetailsObj, List::Details::MoreAppsDetails, List::VidPlayer::VidPlayer;
using Quibbo::GiveFeedback, Quibbo::PromoVideoPlayer, Quibbo::VersionUpdateMsg;

namespace
{

constexpr int FILLER_FILES = 250;

/// The sample game, with enough small files for several frames of unpacking, and an entry that must be
/// skipped.
std::string Package()
{
    const std::string folder = Room::SamplePath("list/package");
    std::vector<std::pair<std::string, Bytes>> files = {
        {"app_data.xml", Files::Read(folder + "/app_data.xml")},
        {"content/", {}},
        {"content/filler/", {}},
        {"../../outside.txt", {'!'}}};
    for (const Files::Entry& entry : Files::List(folder + "/content"))
        files.emplace_back("content/" + entry.name, Files::Read(folder + "/content/" + entry.name));
    // Adds "0.txt" to "249.txt", one byte each: it is the number of files that stretches the
    // unpacking, not their size.
    for (int i = 0; i < FILLER_FILES; i++)
        files.emplace_back("content/filler/" + Numbers::ToText(i) + ".txt", Bytes{'.'});
    const Bytes archive = MakeArchive(files);
    // Copied by iterators rather than as C text, since an archive contains zero bytes at which C
    // text would end.
    return {archive.begin(), archive.end()};
}

/// The owner of the hub's list of games and videos, and of all that can be reached from it. The back key
/// leads from the list to the picker.
class ListRoom : public Room
{
public:
    explicit ListRoom(Server& server);

    void Open() override;
    void CheckTouch(const Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    void Activate() override { window->Activate(); }
    void Deactivate() override { window->Deactivate(); }
    void Resized() override;
    bool Obey(const Words& command) override;

protected:
    ~ListRoom() override;

private:
    // The room's own view of where the user is. The clips keep separate states, which are polled
    // each frame; changing one of those doesn't change the page by itself.
    enum class Page
    {
        WAITING, // for the list's document
        PICKER,
        LIST,
        DETAILS,
        VIDEO,
        LOADER,
        GAME
    };

    // Called from the member initialisers, so clips are added in the order in which the members
    // are declared. Moving a member changes what covers what. A clip starts hidden and waits for
    // its page.
    template <class T>
    Ref<T> Place(const std::string& symbol)
    {
        Ref<T> clip = Symbol::Named(symbol).New<T>();
        clip->SetVisible(false);
        Add(clip);
        return clip;
    }

    void ShowPicker();
    void ShowList(int category_id);
    void ShowApp(const Ref<List::AppData>& app);
    void ShowLoader();
    void StartGame();
    void BackToList();
    void UpdatePicker();
    void UpdateList();
    void UpdateVideo(double dt);
    void UpdateLoader(double dt);
    void UpdateDialogs(double dt);
    void ShowPromoVideo() const;
    void Check(const std::string& name, const std::string& wanted) const;

    Page page = Page::WAITING;
    // From the bottom up
    const Ref<AppMenu> menu = Place<AppMenu>("Velm.Quibbo.MoreApps.AppMenu.AppMenu");
    const Ref<MoreAppsLine> line = Place<MoreAppsLine>("Velm.Quibbo.MoreApps.Line.MoreAppsLine");
    const Ref<List::AppsList::AppsList> list =
        Place<List::AppsList::AppsList>("Velm.Quibbo.MoreApps.AppsList.AppsList");
    const Ref<DetailsObj> details = Place<DetailsObj>("Velm.Quibbo.MoreApps.Details.DetailsObj");
    const Ref<VidPlayer> player = Place<VidPlayer>("Velm.Quibbo.MoreApps.VidPlayer.VidPlayer");
    const Ref<Quibbo::GamePlayWindow> window = Place<Quibbo::GamePlayWindow>("Velm.Quibbo.GamePlayWindow");
    const Ref<GameLoader> loader = Place<GameLoader>("Velm.Kivoro.GameLoader");
    const Ref<MiniGame> mini_game = Place<MiniGame>("Velm.Kivoro.MiniGame");
    const Ref<GiveFeedback> feedback = Place<GiveFeedback>("Velm.Quibbo.GiveFeedback");
    const Ref<VersionUpdateMsg> update_msg = Place<VersionUpdateMsg>("Velm.Quibbo.VersionUpdateMsg");
};

const RoomKind<ListRoom> REGISTERED("list");

ListRoom::ListRoom(Server& server)
    : Room(server)
{
    server.AddRoute("/store_search/",
                    [&server](const auto&) { return *server.Sample("/store_search/list.json"); });
    // The package is built once, with the route, and the same bytes answer each request.
    server.AddRoute("/packages/", [package = Package()](const auto&) {
        return Server::Answer{package, "application/zip"};
    });
    // The middle of the lower edge at the default size.
    line->SetPosition(Data::default_width / 2.0, Data::default_height);
    // Lets the details have the list rebuilt without knowing about it.
    details->obj->RefreshGameList = {list->obj, &MoreAppsList::Refresh};
}

ListRoom::~ListRoom()
{
    // The panel, the app list and the pop-up's videos are static, so they would otherwise carry
    // over into the next room.
    Kivoro::MoreApps::MoreApps::Reset();
    AppsData::Reset();
    PromoVideoPlayer::videos.clear();
}

// The page stays `WAITING`; `Update` brings up the picker's line when the categories have arrived.
// The menu is already visible meanwhile.
void ListRoom::Open()
{
    AppsData::Start(server.Address() + "/game_list/list.xml");
    AppsData::list.intro_category->CallbackDataError = &AppsData::IntroDataError;
    menu->Show();
}

// From page to page

void ListRoom::ShowPicker()
{
    page = Page::PICKER;
    list->Hide();
    menu->Show();
    line->Show();
}

// The list must be filled for the category before it is shown. The menu isn't hidden, it just lies
// beneath the list.
void ListRoom::ShowList(int category_id)
{
    page = Page::LIST;
    line->Hide();
    list->obj->Init(AppsData::list.categories, category_id);
    list->Show(true);
}

// The list isn't hidden here, so it is there again when the video or the details close.
void ListRoom::ShowApp(const Ref<List::AppData>& app)
{
    page = app->IsVideo() ? Page::VIDEO : Page::DETAILS;
    app->IsVideo() ? player->Show(app) : details->Show(app);
}

void ListRoom::ShowLoader()
{
    page = Page::LOADER;
    player->Hide();
    // Acknowledges the request. If the state stayed at `STAT_LOAD_APP`, `Update` would come here
    // again in each frame and start the loading over.
    details->obj->state = MoreAppsDetails::STAT_LOADING_APP;
    loader->Show();
    loader->Resize();
    loader->Init();
    mini_game->Init();
}

void ListRoom::StartGame()
{
    page = Page::GAME;
    details->Hide(false);
    list->Hide(false);
    menu->Hide();
    loader->Close();
    // The game is put together by hand instead of through `window->Open`, because the loader
    // already has its data in `load_app`. The data must be set before the game is shown.
    window->game_play = GamePlay::New(GamePlay::Mode::STANDALONE);
    window->game_play->app_data = loader->load_app;
    window->Add(window->game_play);
    window->Show();
    window->game_play->Show();
}

// The common way back from a finished game, from a loader that failed or was closed, and from the
// command "leave". So it puts away the loader, the tap game and the window whichever of them was
// in use. The list is shown without a new `Init`, which keeps its category.
void ListRoom::BackToList()
{
    page = Page::LIST;
    Kivoro::MoreApps::MoreApps::Reset();
    window->Destroy();
    mini_game->Hide();
    loader->Reset();
    loader->SetVisible(false);
    details->Hide(false);
    list->Show(false);
}

// Each frame

void ListRoom::CheckTouch(const Ref<InputPoint>& touch)
{
    // While either dialog is visible, no page gets the touch.
    if (feedback->IsVisible() || update_msg->IsVisible())
        feedback->CheckTouch(touch);
    else if (page == Page::PICKER && !line->CheckTouch(touch))
        menu->CheckTouch(touch);
    else if (page == Page::LIST)
        list->CheckTouch(touch);
    else if (page == Page::DETAILS)
        details->CheckTouch(touch);
    else if (page == Page::VIDEO)
        player->CheckTouch(touch);
    else if (page == Page::LOADER)
        mini_game->CheckTouch(touch);
    else if (page == Page::GAME)
        window->CheckTouch(touch);
}

void ListRoom::Update(double dt)
{
    // Dialogs, line, list and details are updated on any page, since their states are what the
    // code below reads.
    UpdateDialogs(dt);
    line->Update(dt);
    list->Update(dt);
    details->Update(dt);
    // Stands outside the chain, so a requested game moves the page to `LOADER` first and
    // `UpdateLoader` runs in the same frame. During a game the state of the details is ignored.
    if (details->obj->state == MoreAppsDetails::STAT_LOAD_APP && page != Page::GAME)
        ShowLoader();

    // The arrival of the first category ends the waiting. The chain handles one page per frame, so
    // the picker is first polled in the next one.
    if (page == Page::WAITING && !AppsData::list.categories.empty()) {
        ShowPicker();
    } else if (page == Page::PICKER) {
        UpdatePicker();
    } else if (page == Page::LIST) {
        UpdateList();
    } else if (page == Page::DETAILS && details->obj->state == MoreAppsDetails::STAT_CLOSE) {
        // The list is still there under the details, so changing the page and hiding them is
        // enough.
        page = Page::LIST;
        details->Hide();
    } else if (page == Page::VIDEO) {
        UpdateVideo(dt);
    } else if (page == Page::LOADER) {
        UpdateLoader(dt);
    } else if (page == Page::GAME) {
        window->Update(dt);
        if (window->ShouldClose())
            BackToList();
    }
}

void ListRoom::UpdatePicker()
{
    // The games can be reached by the menu or by the line's own button, and both give the same
    // list.
    if (menu->state == AppMenu::STAT_MODE_GAMES || line->state == MoreAppsLine::STAT_OPEN_LIST) {
        ShowList(MoreAppsList::CAT_GAMES_ID);
    } else if (menu->state == AppMenu::STAT_MODE_VIDEOS) {
        ShowList(MoreAppsList::CAT_VIDEOS_ID);
    } else if (line->state == MoreAppsLine::STAT_CLICKED) {
        // The list is opened beneath the clicked app so that closing the app leads to it. The
        // order matters because both calls set `page`: for a video it becomes `LIST` and then
        // `VIDEO`.
        ShowList(line->clicked_app->IsVideo() ? MoreAppsList::CAT_VIDEOS_ID : MoreAppsList::CAT_GAMES_ID);
        ShowApp(line->clicked_app);
    }
}

void ListRoom::UpdateList()
{
    // The state is read once. An error in the list leads back to the picker just as closing it or
    // the back key does.
    const int state = list->obj->state;
    if (state == MoreAppsList::STAT_SELECTED)
        ShowApp(list->obj->selected_app);
    else if (Velm::Input::clicked_back || state == MoreAppsList::STAT_CLOSE ||
             state == MoreAppsList::STAT_ERROR)
        ShowPicker();
}

/// After a video the next one of the list plays, if it is on the device.
void ListRoom::UpdateVideo(double dt)
{
    player->Update(dt);
    // `Show` may change the state, so it is read again below: if the next video loads or plays,
    // the page stays, otherwise the player closes.
    if (player->state == VidPlayer::STAT_WAITING_NEXT)
        player->Show(list->obj->GetNextApp(), true);
    if (player->state == VidPlayer::STAT_LOADING || player->state == VidPlayer::STAT_PLAYING)
        return;
    page = Page::LIST;
    player->Hide();
    // The exchange clears the mark while reading it, so one change refreshes the list once.
    if (std::exchange(player->modified, false))
        list->obj->Refresh();
}

/// The game starts once it has loaded and the tap game has been closed.
void ListRoom::UpdateLoader(double dt)
{
    loader->Update(dt);
    mini_game->Update(dt);
    // Failure is looked at first, and it also ends a tap game that is still running. A loaded
    // game, on the other hand, waits until the tap game is disabled.
    if (loader->state == GameLoader::STAT_CLOSE || loader->state == GameLoader::STAT_ERROR)
        BackToList();
    else if (loader->state == GameLoader::STAT_LOADED && mini_game->state == MiniGame::STAT_DISABLED)
        StartGame();
}

void ListRoom::UpdateDialogs(double dt)
{
    feedback->Update(dt);
    update_msg->Update(dt);
    // Following the message and skipping it end alike here: it is hidden.
    if (update_msg->state == VersionUpdateMsg::STAT_CLICKED ||
        update_msg->state == VersionUpdateMsg::STAT_SKIP)
        update_msg->Hide();
}

void ListRoom::Resized()
{
    menu->Resize();
    list->Resize();
    player->Resize();
    loader->Resize();
    window->Resized();
}

// Commands

/// The game window has emptied the pop-up's videos, so they are collected again.
void ListRoom::ShowPromoVideo() const
{
    // State and videos are static and shared with the game window. Clearing them first keeps a
    // second "promo" from adding the same videos twice.
    PromoVideoPlayer::state = PromoVideoPlayer::STAT_CLEAR;
    PromoVideoPlayer::videos.clear();
    for (const auto& [data_id, app] : AppsData::list.apps_assoc)
        for (const Ref<List::VideoData>& video : app->videos)
            PromoVideoPlayer::AddVideo(video);
    PromoVideoPlayer::Show();
}

// Compares as text, so "has eggs 2" passes at exactly "2", and "02" would fail.
void ListRoom::Check(const std::string& name, const std::string& wanted) const
{
    const MoreAppsList& shown = *list->obj;
    const std::map<std::string, int64_t> counts = {
        {"my_games", std::ssize(shown.my_games_icons)},
        {"new_games", std::ssize(shown.new_games_icons)},
        {"eggs", std::ssize(shown.hatched_eggs)},
        {"pictures", std::ranges::count_if(shown.icons, [](const auto& tile) { return tile->HasPicture(); })},
        {"score", mini_game->current_score}};
    // The counts come first; any other name is looked up in the global saved data. A saved value
    // called "score" is thus hidden by the tap game's score.
    const std::string value =
        counts.contains(name) ? Numbers::ToText(counts.at(name)) : SavedData::GetGlobal(name).ToText();
    if (value != wanted)
        throw Error("it has " + name + " " + value);
}

// Returns false for an unknown command and throws when a check fails. "leave" counts as unknown
// unless a game is running.
bool ListRoom::Obey(const Words& command)
{
    if (command == Words{"feedback"}) {
        feedback->Show(false);
    } else if (command.size() == 2 && command[0] == "update") {
        // Any second word other than "game" brings the message for the app.
        update_msg->Init(command[1] == "game" ? VersionUpdateMsg::TYPE_GAME : VersionUpdateMsg::TYPE_APP);
        update_msg->Show();
    } else if (command == Words{"promo"}) {
        ShowPromoVideo();
    } else if (command == Words{"direct_video"}) {
        player->stage_video_on = true;
    } else if (command == Words{"leave"} && page == Page::GAME) {
        BackToList();
    } else if (command.size() == 3 && command[0] == "has") {
        Check(command[1], command[2]);
    } else if (command.size() == 2 && (command[0] == "stored" || command[0] == "gone")) {
        // One comparison serves both commands. For "gone a.txt" with the file present, true
        // differs from false, and the error reads "a.txt is not gone"; for "stored a.txt" the two
        // sides are equal and it passes.
        if (Files::Exists(Files::Join(Files::StorageFolder(), command[1])) != (command[0] == "stored"))
            throw Error(command[1] + " is not " + command[0]);
    } else {
        return false;
    }
    return true;
}

} // namespace
} // namespace Showroom
