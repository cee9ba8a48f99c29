/*
 * Gives a test a branch of its own in a process whose settings are global. The constructor starts
 * with an empty store, Read turns a document into the current app, and the destructor puts the
 * globals back, so that the next test in the same process doesn't depend on this one. A global
 * that reading newly begins to set has to be added to the destructor too.
 */
#pragma once

#include "Kept.h"
#include "core/QuietLog.h"
#include "core/Storage/SavedData.h"
#include "data/AppData/AppData.h"
#include "data/Markup.h"
#include "data/Resources/OpenBranch.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "framework/IAPShop/IAPList.h"
#include "framework/Locks/SceneLockManager.h"
#include "framework/SceneButtons/ColoredUIObject.h"

namespace Velm::Kivoro
{

/// A branch with its own store, read from a document. The globals that reading sets are reset when it is
/// destroyed.
struct SavedBranch : QuietLog, OpenBranch
{
    SavedBranch()
    {
        Restart();
        IAPList::Destroy();
        IAPList::ads_locks_enabled = true;
    }
    ~SavedBranch()
    {
        // Lets go of the app; a test that still holds a reference keeps it alive, but it is no
        // longer the current one.
        Data::current_app = nullptr;
        SavedData::shared_object = SavedData::so_global = nullptr;
        SavedData::coins = SavedData::experience = SavedData::level = 0;
        IAPList::Destroy();
        IAPList::ads_locks_enabled = true;
        SceneLockManager::Init(nullptr);
        SceneLockManager::ResetShowUnlockSettingsArray();
        GuiCoins::custom_coin_pos = GuiCoins::custom_exp_pos = std::nullopt;
        GuiCoins::coins_alignment = GuiCoins::exp_alignment = 0;
        ColoredUIObject::SetColor(1);
        Config::global_assets_scale = 1;
        Config::memory_optimisation = Config::hints_enabled = Config::level_screen_pop_up = true;
        Config::level_up_enabled = Config::custom_ui = Config::custom_status_bar_enabled = false;
        Config::level_calc_type = Config::LEVEL_CALC_EXPONENTIAL;
        Config::exp_increment = 1.5;
        Config::bundle_id_postfix = Config::ga_id = "";
    }

    /// Simulates a restart after a kill: unsaved data is lost.
    static void Restart()
    {
        SavedData::shared_object = SavedData::so_global = nullptr;
        // Drops the mark of pending changes together with the data, and before the store is set up
        // again, so nothing unsaved carries over.
        SavedData::changes_made = false;
        Runtime::Store::Reset();
        SavedData::InitGlobal();
        SavedData::Init("com.example.garden");
        SceneLockManager::completed_scene_count = 0;
    }

    static Runtime::Ref<AppData> Read(const Runtime::Xml& document)
    {
        // The app becomes current before it is read, so code that runs during reading already
        // finds it there. It replaces the branch of an earlier Read, which lives on only if
        // someone else holds it.
        Data::current_app = Runtime::Make<AppData>();
        Data::current_app->InitWithXML(document);
        return Data::current_app;
    }
    /// Reads a branch from the content of an `app_data` element.
    static Runtime::Ref<AppData> Read(const std::string& content)
    {
        return Read(Runtime::Xml::Read(Markup::Tag("app_data", content)));
    }

    // Tests change the platform name, and the destructor's body doesn't touch it; this member is
    // destroyed after that body has run.
    Kept<std::string> platform{Config::platform_name};
};

} // namespace Velm::Kivoro
