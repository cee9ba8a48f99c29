/*
 * Runs the world map as a state machine that Update advances frame by frame. The main map gives
 * way to a loader, and the loader to a branch map, with the chosen character handed from one to
 * the next. The branch map is built while the loader slides in, so that it exists when its turn
 * comes. Later moves between branch maps happen behind a black layer and build a new character.
 * Show has to come first, because it creates the main map from which the rest follows.
 */
#include "hub/MoreApps.h"

#include "core/Input/Input.h"
#include "core/Storage/Data.h"
#include "hub/AppData/AppDataBumbleglen.h"
#include "hub/ChildLock/ChildLock.h"
#include "hub/MapMainTemplate/PlayMainMapTemplate.h"
#include "hub/MapSlideLoaderTemplate/PlayMapSlideLoader.h"
#include "hub/MapTemplate/PlayMapTemplate.h"
#include "hub/Resources/SoundManager.h"
#include "hub/UIElements/MapSelection.h"
#include "promo/GiveFeedback.h"
#include "promo/MoreApps/AppsData.h"
#include "promo/VersionUpdateMsg.h"

#include "runtime/picture/Drawing.h"

namespace Velm::Quibbo::MoreApps
{

using namespace Runtime;
using Bumbleglen::AppDataBumbleglen;
using Bumbleglen::PlayCharacter;

namespace
{

const ClipClass<MoreApps> REGISTERED("Velm.Quibbo.MoreApps");

// Going to black or back takes about 25 frames.
constexpr double FADE_STEP = 0.04; // per frame

// Builds a map from a symbol in the Bumbleglen library: "PlayMapTemplate" becomes
// "Velm.Bumbleglen.PlayMapTemplate". The caller still has to add the result to `cont`.
template <class Map>
Ref<Map> NewMap(const std::string& name)
{
    return Symbol::Named("Velm.Bumbleglen." + name).New<Map>();
}

// Takes the member by reference so that it ends up null, which is what Show, CheckTouch and Update
// test before they use a map. It must not be null on entry.
template <class Map>
void Drop(Ref<Map>& map)
{
    map->RemoveFromParent();
    map->Destroy();
    map = nullptr;
}

} // namespace

MoreApps::MoreApps(const Symbol& art)
    : Window(art)
    , cont(RequiredChild<Container>("cont"))
    , fade_cont(RequiredChild<Container>("fade_cont"))
    , update_msg(RequiredChild<VersionUpdateMsg>("update_msg"))
    , feedback_dialog(Child<GiveFeedback>("feedback_dialog"))
{
    Velm::Input::override_back_button = true;
    Drawing& black = fade_cont->GetDrawing();
    black.BeginFill(0x000000);
    // The width counts from the left edge at -500, so the black ends at x = 1524.
    black.Rectangle(-500, 0, 2024, 780);
    black.EndFill();
    fade_cont->SetAlpha(0);
    fade_cont->SetVisible(false);
}

MoreApps::~MoreApps() = default;

void MoreApps::Show()
{
    SetVisible(true);
    if (state == STAT_NONE)
        ShowMainMap();
    else if (map_main) // a branch was opened from here, and closing it has stopped every skeleton
        for (const auto& character : map_main->characters)
            character->AddUpdate();
    if (map_branches)
        map_branches->Show();
}

void MoreApps::ShowMainMap()
{
    map_main = NewMap<MainMap>("PlayMainMapTemplate");
    map_main->Init();
    cont->Add(map_main);
    state = STAT_MAP_MAIN;
}

void MoreApps::StartMainMap()
{
    if (map_main)
        map_main->Start();
}

bool MoreApps::CheckTouch(const Ref<InputPoint>& point)
{
    if (ChildLock::state == ChildLock::STAT_ENABLED)
        return false;
    // Both maps exist while the loader slides in. A touch that the main map takes is not offered
    // to the branch map.
    return (map_main && map_main->CheckTouch(*point)) || (map_branches && map_branches->CheckTouch(point));
}

void MoreApps::Update(double dt)
{
    if (map_main)
        map_main->Update(dt);
    if (map_branches)
        map_branches->Update(dt);
    update_msg->Update(dt);
    if (feedback_dialog)
        feedback_dialog->Update(dt);

    if (state == STAT_MAP_MAIN && map_main->state == MainMap::STAT_CHANGE_SCENE) {
        // The loader comes first, because PrepareMap gets the character's name from it.
        StartMapLoader();
        PrepareMap(map_loader->selected_character->char_name);
    } else if (state == STAT_MAP_LOADER) {
        UpdateSlide();
    } else {
        // On a main map that isn't changing scene, this matches no case and does nothing.
        UpdateChange();
    }
}

// From the main map down to a branch map

void MoreApps::StartMapLoader()
{
    map_loader = NewMap<SlideLoader>("PlayMapSlideLoader");
    map_loader->SetVisible(true);
    map_loader->SetCharacter(map_main->selected_character);
    cont->Add(map_loader);
    // One screen height down, so that the slide starts from below.
    map_loader->SetOffset(0, Data::default_height);
    // The selected character is already there through SetCharacter, so it is left out here.
    for (const auto& character : map_main->characters)
        if (character->char_name != map_loader->selected_character->char_name)
            map_loader->AddCharacter(character);
    map_loader->Init();
    state = STAT_MAP_LOADER;
}

// Only creates the map and gives it its data. The character, the parent and the visibility follow
// in StartMapSlide or ChangeMap.
void MoreApps::PrepareMap(const std::string& character)
{
    map_branches = NewMap<BranchMap>("PlayMapTemplate");
    map_branches->Init(AppDataBumbleglen::GetCharacterTemplate(character));
}

void MoreApps::UpdateSlide()
{
    switch (map_loader->state) {
    case SlideLoader::STAT_SLIDING_IN:
        // Both move by the same step, so that they scroll as one scene.
        map_main->UpdateSlideOut(SlideLoader::SCROLL_SPEED);
        map_loader->UpdateSlideIn(SlideLoader::SCROLL_SPEED);
        break;
    case SlideLoader::STAT_LOADING:
        // The loader has its own reference to the selected character, which StartMapSlide still
        // needs after this.
        Drop(map_main);
        map_loader->MapIsLoaded();
        StartMapSlide();
        break;
    case SlideLoader::STAT_SLIDING_OUT:
        map_loader->UpdateSlideOut(SlideLoader::SCROLL_SPEED);
        map_branches->UpdateSlideIn(SlideLoader::SCROLL_SPEED);
        // The slide must end on exactly 0. If it stepped past, the loader would never be told that
        // it is complete.
        if (map_branches->Y() == 0)
            map_loader->Completed();
        break;
    case SlideLoader::STAT_COMPLETED:
        Drop(map_loader);
        AppDataBumbleglen::PrepareMap(map_branches->selected_character->char_name);
        state = STAT_MAP_BRANCHES;
        break;
    }
}

void MoreApps::StartMapSlide()
{
    map_branches->SetCharacter(map_loader->selected_character);
    cont->Add(map_branches);
    map_branches->SetOffset(0, Data::default_height);
    map_branches->SetIntroWithSlide();
    map_branches->SetVisible(true);
}

// From one branch map to another

void MoreApps::UpdateChange()
{
    switch (state) {
    case STAT_MAP_BRANCHES:
        if (map_branches->state != BranchMap::STAT_SWITCH_CHARACTER)
            break;
        AppDataBumbleglen::PrepareMap(map_branches->map_selection->selected_character);
        fade_cont->SetAlpha(0);
        fade_cont->SetVisible(true);
        state = STAT_MAP_CHANGE_IN;
        break;
    case STAT_MAP_CHANGE_IN:
        // The clamp makes the alpha end on exactly 1, which the test below waits for.
        fade_cont->SetAlpha(std::min(fade_cont->Alpha() + FADE_STEP, 1.0));
        if (fade_cont->Alpha() < 1)
            break;
        // The state moves on first, so that the map is changed once even if ChangeMap throws.
        state = STAT_MAP_CHANGE_OUT;
        ChangeMap(map_branches->map_selection->selected_character);
        break;
    case STAT_MAP_CHANGE_OUT:
        fade_cont->SetAlpha(std::max(fade_cont->Alpha() - FADE_STEP, 0.0));
        if (fade_cont->Alpha() > 0)
            break;
        fade_cont->SetVisible(false);
        state = STAT_MAP_BRANCHES;
        break;
    }
}

// NOLINTNEXTLINE(performance-unnecessary-value-param): the name belongs to the map that is dropped here
void MoreApps::ChangeMap(std::string name)
{
    Bumbleglen::SoundManager::StopAllEffectsWithFade();
    Drop(map_branches);
    PrepareMap(name);
    // This is a different character from the one on the old map, so it is built from the new
    // template and not handed over.
    const auto character = Make<PlayCharacter>();
    character->InitWithJSON(AppDataBumbleglen::GetCharacterTemplate(name)["character_data"]);
    map_branches->SetCharacter(character);
    cont->Add(map_branches);
    map_branches->SetVisible(true);
    // A map that slides in starts by itself, but this one appears in place and has to be started
    // here.
    map_branches->Start(false);
}

bool MoreApps::CheckVersionNumber()
{
    constexpr int LONG_VERSION = 1000; // higher versions have one digit more than the store's
    const int version = AppsData::list.current_version;
    // Drops the extra digit before comparing: 1234 counts as 123, so a store version of 124 is
    // newer and 123 is not. 1000 itself is compared whole.
    if ((version > LONG_VERSION ? version / 10 : version) >= AppsData::list.latest_version)
        return false;
    ShowUpdateMsg();
    return true;
}

} // namespace Velm::Quibbo::MoreApps
