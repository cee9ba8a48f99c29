/*
 * Brings a downloaded game into memory in two steps, first its document and then the resources of
 * its templates. Init starts the first step and Update, called once per frame, polls the shared
 * Data until LoadGame can begin the second. If the game has no folder, Init calls LoadGame at
 * once, which finds no current app and ends in STAT_ERROR. Reset gives back what was loaded.
 */
#include "builder/GameLoader/GameLoader.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Loading/DataLoader.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "data/AppData/AppData.h"
#include "promo/MoreApps/Storage.h"
#include "telemetry/GoogleAnalytics.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<GameLoader> REGISTERED("Velm.Kivoro.GameLoader");

constexpr double CLOSE_MARGIN = 60;

} // namespace

GameLoader::GameLoader(const Symbol& art)
    : Window(art)
    , template_loader(RequiredChild<TemplateLoader>("template_loader"))
    , btn_close(RequiredChild<Button>("btn_close"))
{
    btn_close->SetVisible(false);
}

GameLoader::~GameLoader() = default;

void GameLoader::Init()
{
    state = STAT_WAIT;
    ErrorLog::Trace("GameLoader. Init()", ErrorLog::INFORMATION);
    Data::current_app = nullptr; // or a folder without a game would start the one that was played last
    const std::string resources = Quibbo::MoreApps::Storage::GameResources(Data::current_app_bundle);
    if (resources.empty())
        return LoadGame();
    Data::branch_resouce_path = Files::Join(resources, "content");
    Data::LoadQuibboAppList(Data::current_app_bundle);
}

void GameLoader::LoadGame()
{
    btn_close->Reset();
    btn_close->SetVisible(true);
    // Kept in a reference of its own, so that Reset frees the templates of this game even if
    // Data::current_app has changed by then.
    load_app = Data::current_app;
    state = load_app ? STAT_LOADING_APP : STAT_ERROR;
    if (!load_app)
        return;
    Data::app_analytics->Init(load_app->ga_id);
    Data::app_analytics->TrackPageview("/Loading");
    SavedData::Init(load_app->bundle_id);
    template_loader->Init();
    template_loader->LoadAll(load_app->templates);
    template_loader->Show();
}

void GameLoader::Update(double dt)
{
    template_loader->Update(dt);
    if (state == STAT_WAIT) {
        if (Data::loader)
            ErrorLog::Trace("GameLoader. Update() progress: " +
                                Numbers::ToText(Data::loader->loading_progress),
                            ErrorLog::INFORMATION);
        if (Data::loaded)
            LoadGame();
    } else if (state == STAT_LOADING_APP) {
        if (btn_close->Clicked())
            state = STAT_CLOSE;
        // Tested after the button, so if both happen in the same frame, the finished game wins
        // over the wish to close.
        if (!template_loader->IsLoading()) // also for a game that has nothing to load
            state = STAT_LOADED;
        btn_close->SetVisible(state == STAT_LOADING_APP);
    }
}

void GameLoader::Reset()
{
    template_loader->Reset();
    // load_app is emptied before the templates are deleted, so a second Reset deletes nothing
    // again. The exchanged reference keeps the app alive until DeleteAll returns.
    if (load_app)
        TemplateLoader::DeleteAll(std::exchange(load_app, nullptr)->templates);
    btn_close->SetVisible(false);
}

void GameLoader::Resize()
{
    // Keeps the button 60 units from the right edge, border included: a width of 1000 and a border
    // of 40 give 980.
    btn_close->SetX(Data::default_width - CLOSE_MARGIN + Data::border_x);
}

} // namespace Velm::Kivoro
