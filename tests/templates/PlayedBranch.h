#pragma once

#include "framework/Locks/SceneLockManager.h"
#include "framework/PopUps/PopupContinue.h"
#include "templates/BranchWindow.h"
#include "templates/RoughPlay.h"

#include <gtest/gtest.h>

namespace Velm::Kivoro
{

/// A scene in the real game window, played with fingers. It is scene `PLAYED` of a branch in which it is
/// followed by `NEXT`; `OTHER` is there for links.
///
///     Play(20, Setting("decorate_mode", "1"), Object("gameplay_obj", 2, RED, {100, 600}));
///     Drag({100, 600}, {500, 300});
///     EXPECT_EQ(SceneAfter(2), NEXT);
template <class Kind>
struct PlayedBranch : BranchWindow, testing::Test
{
    static constexpr int FIRST = 1, PLAYED = 10, NEXT = 11, OTHER = 12; // scenes
    static constexpr int RED = 1, BLUE = 2, GREEN = 3;                  // pictures of 60 x 60
    static constexpr int WIDE = 4;                                      // a background of two screens

    PlayedBranch()
    {
        AddFile("1.png", Png(60, 60, 0xFFFF0000));
        AddFile("2.png", Png(60, 60, 0xFF0000FF));
        AddFile("3.png", Png(60, 60, 0xFF00FF00));
        AddFile("4.png", Png(256, 96));
    }
    ~PlayedBranch() override { Leave(); }

    // Writing the branch

    void AddFile(const std::string& name, const Runtime::Bytes& bytes)
    {
        Put(name, bytes);
        files.push_back(name);
    }
    static std::string Object(const std::string& type, int subtype, int image, Runtime::Point at,
                              const std::string& settings = "", const std::string& more = "")
    {
        return Tag("object", Tag("type", type) + Tag("subtype", subtype) +
                                 Tag("img_id", "res" + std::to_string(image)) + Tag("pos_x", int(at.x)) +
                                 Tag("pos_y", int(at.y)) + Tag("settings", settings) + more);
    }
    static std::string On(const std::string& keyword) { return Setting(keyword, "1"); }
    static std::string To(int scene_id) { return TemplateData::EncodeSceneID(scene_id); }

    // Playing the scene

    void Play(int kind, const std::string& settings, const std::string& objects, const std::string& more = "")
    {
        Open(Scene(START, FIRST, PLAYED) +
             Scene(kind, PLAYED, NEXT, settings, objects, Resources(files) + more) +
             Scene(ABOUT, NEXT, PLAYED) + Scene(ABOUT, OTHER, PLAYED) + more_scenes);
    }
    void Open(const std::string& scenes)
    {
        Leave();
        OpenWindow(
            Runtime::Xml::Read(Tag("app_data", Tag("id", 7) + Tag("settings", app_settings) + scenes)));
        Await([&] { return window->state == GamePlay::STAT_PLAY; });
        scene = window->game.As<Kind>();
    }
    void Leave()
    {
        scene = nullptr;
        CloseWindow();
    }

    void Wait(double seconds) { Frames(int(seconds * 60)); }
    template <class Condition>
    bool Await(Condition&& condition, double seconds = 5)
    {
        for (int i = 0; i < seconds * 60 && !condition(); i++)
            Frames();
        return condition();
    }
    /// Returns the id of the next scene played, or this scene's id if it restarts or still runs after
    /// `seconds`.
    int SceneAfter(double seconds = 5)
    {
        const Runtime::Ref<TemplatePlay> before = window->game;
        Await([&] { return window->game != before && window->state == GamePlay::STAT_PLAY; }, seconds);
        scene = window->game.As<Kind>();
        return window->game->template_data->scene_id;
    }

    /// Lets a link on another map wait for the played scene. Call this before `Play`.
    void LockALink()
    {
        more_scenes +=
            Scene(MAP, 30, 0, "", Object("gameplay_obj", 12, RED, {}, Setting("level_lock", To(PLAYED))));
    }
    bool OpensTheLink() const
    {
        const int key = SceneLockManager::CompletionKey(PLAYED);
        return !SavedData::Get(SceneLockManager::LevelLockKey(key)).IsNone();
    }

    /// Waits for the continue pop-up and pays to go on, after giving the player the coins for it.
    void Continue()
    {
        ASSERT_TRUE(Await([&] { return window->state == GamePlay::STAT_CONTINUE_POPUP; }));
        Wait(0.6); // until it has opened
        SavedData::coins += window->continue_popup->price_to_continue;
        Tap(window->continue_popup->btn_pay_money);
        ASSERT_TRUE(Await([&] { return window->state == GamePlay::STAT_PLAY; }));
    }

    void Hold(Runtime::Point at, int finger = 1)
    {
        Press(at, finger);
        Frames(2);
    }
    void Slide(Runtime::Point to, int finger = 1)
    {
        Move(to, finger);
        Frames(3);
    }
    void LetGo(Runtime::Point at, int finger = 1)
    {
        Lift(at, finger);
        Frames(4);
    }
    void Tap(Runtime::Point at)
    {
        Hold(at);
        LetGo(at);
    }
    void Tap(const Runtime::Ref<Runtime::DisplayObject>& object) { Tap(object->BoundsIn(nullptr).Centre()); }
    void Drag(Runtime::Point from, Runtime::Point to)
    {
        Hold(from);
        Slide(to);
        LetGo(to);
    }

    // Stress tests, to be called after `Play`. See RoughPlay.h.

    void ExpectToSurviveRandomFingers(double seconds = 30, unsigned seed = 1)
    {
        EXPECT_EQ(RoughPlay(*this, PLAYED).RandomFingers(seconds, seed), "");
    }
    void ExpectToSurviveHostileDocuments()
    {
        std::set<std::string> tried;
        EXPECT_EQ(RoughPlay(*this, PLAYED).HostileDocuments(tried), "");
    }

    std::string app_settings;
    std::string more_scenes;
    std::vector<std::string> files;
    Runtime::Ref<Kind> scene;
};

} // namespace Velm::Kivoro
