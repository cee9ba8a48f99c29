/*
 * Builds a complete hub on a test application and plays it frame by frame through input events. A
 * test constructs WholeHub, ships its branches, calls Start once, directly or through
 * GoToBranchMap, and then moves on with the other helpers, most of which wait for a state. Waiting
 * runs through Until, so a state that is not reached ends the test with the log in the message.
 */
#pragma once

#include "core/Configuration/Config.h"
#include "core/HeardLog.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "core/UI/Art.h"
#include "framework/GamePlay/GamePlay.h"
#include "framework/Intro/Intro.h"
#include "hub/GamePlayWindow.h"
#include "hub/MapMainTemplate/PlayMainMapTemplate.h"
#include "hub/MapTemplate/PlayMapTemplate.h"
#include "hub/MoreApps.h"
#include "hub/Quibbo.h"

#include "runtime/TestApplication.h"
#include "runtime/input/Input.h"
#include "runtime/sound/Sound.h"

#include <gtest/gtest.h>

namespace Velm
{

/// The whole hub with the shipped world map and no servers. The test supplies the branches.
struct WholeHub
{
    using Hub = Quibbo::Quibbo;

    explicit WholeHub(int width = 1024)
        : test(width, 768)
    {
        // The branches folder is left out for the test to fill, and the settings get an empty
        // document instead of the shipped one.
        for (const Runtime::Files::Entry& entry : Runtime::Files::List(shipped))
            if (entry.name != "branches" && entry.name != "settings.xml")
                Ship(entry.name);
        Runtime::Files::WriteText(test.folder + "/app/settings.xml", "<settings/>");
    }
    void Ship(const std::string& name)
    {
        std::filesystem::create_symlink(shipped + name, test.folder + "/app/" + name);
    }
    ~WholeHub()
    {
        // The hub is null if the test did not call Start. Saved data and the volume are static, so
        // they would carry over into the next test.
        if (hub)
            hub->game_play->Destroy();
        Runtime::Audio::SetVolume(1);
        SavedData::Reset();
        SavedData::so_global = nullptr;
    }

    void Start()
    {
        hub = Runtime::Symbol::Named("Velm.Quibbo.Quibbo").New<Hub>();
        test.stage->Add(hub);
    }
    void Play(int frames = 1)
    {
        for (int i = 0; i < frames; i++)
            test.application->Beat(1.0 / 60, false);
    }
    /// Runs frames until the condition holds, and returns their number.
    int Until(const std::function<bool()>& is_reached)
    {
        int frames = 0;
        for (; !is_reached(); frames++) {
            // The condition is checked before each frame, so the result is 0 if it holds already.
            // The limit of 1500 frames is 25 seconds of play.
            if (frames == 1500)
                throw Runtime::Error("it never came to that:\n" + log.text);
            Play();
        }
        return frames;
    }
    void Tap(Runtime::Point at, int fingers = 1)
    {
        // Fingers are numbered from 0 and share one point. The two frames in between let the hub
        // see the press before the release.
        for (int finger = 0; finger < fingers; finger++)
            Runtime::Input::TouchBegin(finger, at);
        Play(2);
        for (int finger = 0; finger < fingers; finger++)
            Runtime::Input::TouchEnd(finger, at);
        Play(5);
    }
    void Back()
    {
        Runtime::Input::KeyPress(Runtime::Key::BACK, 0);
        Runtime::Input::KeyRelease(Runtime::Key::BACK);
        Play();
    }

    Runtime::Ref<Bumbleglen::PlayMapTemplate> Map() const { return hub->game_list->map_branches; }
    void GoToBranchMap()
    {
        Start();
        WaitForMainMap();
        GoToWorldOf(*hub->game_list->map_main->characters.at(0));
    }
    void WaitForMainMap()
    {
        Until([&] { return hub->intro->state == Window::STAT_DISABLED; });
        Play(200);
    }
    void GoToWorldOf(const Runtime::DisplayObject& character)
    {
        Tap(character.Position());
        Until([&] { return Map() && Map()->state == Bumbleglen::PlayMapTemplate::STAT_ENABLED; });
        Play(200);
    }
    void TapIcon() { Tap(Map()->row.GetNearBySlot()->BoundsIn(nullptr).Centre()); }
    void WaitForScene()
    {
        Until([&] {
            return hub->game_play->game_play &&
                   hub->game_play->game_play->state == Kivoro::GamePlay::STAT_PLAY;
        });
    }
    void OpenBranch()
    {
        TapIcon();
        WaitForScene();
    }
    void ExpectMap()
    {
        Until([&] { return hub->state == Hub::STAT_GAME_LIST && hub->sub_state == Hub::STAT_NONE; });
        EXPECT_TRUE(hub->game_list->IsVisible());
        // Once back, nothing of the branch may be left: no children in game_play, no branch_data
        // and no fade cover.
        EXPECT_FALSE(hub->fade_cont->IsVisible() || hub->game_play->IsVisible() || hub->branch_data);
        EXPECT_EQ(hub->game_play->Count(), 0);
        EXPECT_EQ(Map()->state, Bumbleglen::PlayMapTemplate::STAT_ENABLED);
    }

    const std::string shipped = Runtime::Device::ProgramFolder() + "/app/";
    // Members are destroyed from last to first: the hub reference goes before the application, and
    // the log outlives both.
    HeardLog log;
    Kept<bool> editor_mode{Config::editor_mode};
    Kept<std::string> resources{Data::branch_resouce_path};
    Art art;
    TestApplication test;
    Runtime::Ref<Hub> hub;
};

} // namespace Velm
