#pragma once

#include "core/Storage/Data.h"
#include "framework/PopUps/GuiPause.h"
#include "framework/Runner/Road.h"
#include "templates/PlayedBranch.h"

#include "runtime/screen/Screen.h"

namespace Velm::Kivoro
{

/// What the tests of all runner scenes write and do. The player is blue, good objects are green, bad ones and
/// shots are red, and the lives have a picture of their own.
template <class Kind>
struct PlayedRunner : PlayedBranch<Kind>
{
    using Base = PlayedBranch<Kind>;
    using Base::Frames, Base::Object, Base::scene, Base::Tap, Base::window;
    static constexpr int HEART = 5;

    PlayedRunner() { this->AddFile("5.png", Png(60, 60, 0xFFFF00FF)); }
    ~PlayedRunner() override { Data::SetSize(Data::default_width, Data::default_height); }

    static std::string Player(Runtime::Point at, const std::string& settings = "")
    {
        return Object("player", 9, Base::BLUE, at, settings);
    }
    static std::string Good(const std::string& settings = "", int image = Base::GREEN)
    {
        return Object("gameplay_obj", 3, image, {500, 100}, settings, Tag("correct", 1));
    }
    static std::string Bad(const std::string& settings = "")
    {
        return Object("gameplay_obj", 4, Base::RED, {500, 100}, settings, Tag("correct", 0));
    }
    static std::string Bullet(Runtime::Point at) { return Object("bullet", 11, Base::RED, at); }
    static std::string Hearts(int count, const std::string& settings = "")
    {
        std::string icons;
        for (int i = 0; i < count; i++)
            icons += Object("live", 10, HEART, {300.0 + 70 * i, 40}, settings);
        return icons;
    }
    static std::string Fades() { return Setting("disappear_ani", "fade_out", "keyword"); }
    static std::string Area(const std::string& keyword, int x, int y, int width, int height)
    {
        return Setting(keyword, std::to_string(x), "area_x",
                       Item("area_y", std::to_string(y)) + Item("area_w", std::to_string(width)) +
                           Item("area_h", std::to_string(height)));
    }

    /// Takes effect at the next `Play`.
    void UseScreen(int width, int height) { this->application->GetScreen().Resize(width, height); }

    /// Makes the next object come now, puts it there, and returns it.
    auto Bring(Runtime::Point place)
    {
        scene->spawner.road_obj_time = 0;
        Frames();
        scene->spawner.road_obj_time = 1000;
        const auto object = scene->road_objects.at(scene->road_objects.size() - 1);
        object->transf->SetPos(place.x, place.y);
        return object;
    }
    /// Lets the next object hit the player.
    auto Crash()
    {
        const auto object = Bring(scene->player->Position());
        Frames(2);
        return object;
    }
    void PressKey(int code, int frames = 1)
    {
        Runtime::Input::KeyPress(code, 0);
        Frames(frames);
        Runtime::Input::KeyRelease(code);
        Frames();
    }
    void Pause()
    {
        Tap(window->controls.btn_pause);
        ASSERT_TRUE(this->Await([&] { return window->focus.paused; }));
        this->Wait(0.6);
    }
    void Resume()
    {
        Tap(window->gui_pause->btn_continue);
        ASSERT_TRUE(this->Await([&] { return !window->focus.paused; }));
    }
    /// Answers the continue pop-up with its restart button.
    void Refuse()
    {
        ASSERT_TRUE(this->Await([&] { return window->state == GamePlay::STAT_CONTINUE_POPUP; }));
        this->Wait(0.6);
        Tap(window->continue_popup->btn_restart);
    }
    /// The number of life icons that can be seen.
    int HeartsShown() const
    {
        return std::ranges::count_if(
            scene->lives.icons, [](const auto& icon) { return icon->IsVisible() && icon->Alpha() > 0.9; });
    }
};

} // namespace Velm::Kivoro
