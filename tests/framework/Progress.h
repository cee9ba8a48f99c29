#pragma once

#include "Killed.h"
#include "ads/Ads/AdServices.h"
#include "core/UI/ButtonsController.h"
#include "framework/GamePlay/WrittenBranch.h"
#include "framework/GuiCoins/GuiCoins.h"

#include <functional>
#include <gtest/gtest.h>

namespace Velm::Kivoro
{

/// A player in an open branch, with the display of coins and levels and a stage for pop-ups, driven as the
/// game window drives them.
struct Progress : testing::Test, WrittenBranch
{
    static constexpr double DT = 1.0 / 60;

    Progress()
    {
        Write(Scene(START, 10, 0));
        Config::level_up_enabled = Config::level_screen_pop_up = true;
        ButtonsController::Init();
        PopUpBase::Init(stage);
        display = Place<GuiCoins>("GuiCoins");
        display->Init();
        display->Show(true, 100);
    }
    ~Progress() override
    {
        ButtonsController::Init();
        AdServices::state = AdServices::STAT_DISABLED;
        AdServices::ad_completed = false;
    }

    template <class T>
    Runtime::Ref<T> Place(const std::string& name)
    {
        const auto clip = Runtime::Symbol::Named("Velm.Kivoro." + name).New<T>();
        stage->Add(clip);
        return clip;
    }
    Runtime::Ref<Resource> Paint(int id, int width, int height, uint32_t argb = 0xFFFF0000)
    {
        const std::string name = std::to_string(id) + ".png";
        Put(name, Runtime::Make<Runtime::Picture>(width, height, argb)->EncodePng());
        return Load(id, name);
    }

    virtual void Step() {} // what a test adds to each frame
    void Play(int frames = 1)
    {
        for (int i = 0; i < frames; i++) {
            application->Beat(DT, false);
            Step();
            PopUpBase::UpdateActive(DT);
            display->Update(DT);
            ButtonsController::Update(DT);
        }
    }

    static Runtime::Ref<InputPoint> At(Runtime::Point point) { return Runtime::Make<InputPoint>(point); }
    static Runtime::Point Middle(const Runtime::DisplayObject& object)
    {
        return object.BoundsIn(nullptr).Centre();
    }
    static Runtime::Ref<InputPoint> On(const Runtime::DisplayObject& object) { return At(Middle(object)); }
    void Click(const Runtime::DisplayObject& object) // with the pointer
    {
        stage->PointerPress(Middle(object));
        stage->PointerRelease(Middle(object));
    }

    /// Runs `steps` in a process that is then killed, and restarts this one from the data saved on disk.
    static void KilledAfter(const std::function<void()>& steps)
    {
        KillAfter(steps);
        Restart();
    }

    Runtime::Ref<GuiCoins> display;
};

} // namespace Velm::Kivoro
