#pragma once

#include "core/Hand.h"
#include "framework/GamePlay/GamePlay.h"
#include "framework/GamePlay/WrittenBranch.h"

#include "runtime/skeleton/SkeletonClock.h"

namespace Velm::Kivoro
{

/// The real game window without the hub around it, and fingers to touch it with.
struct BranchWindow : HandOn<WrittenBranch>
{
    BranchWindow()
    {
        offer = [this](const Runtime::Ref<InputPoint>& touch) { window->CheckTouch(touch); };
    }
    ~BranchWindow() { CloseWindow(); }

    /// Reads the document and shows a new window for it, which begins to load the first scene.
    void OpenWindow(const Runtime::Xml& branch)
    {
        CloseWindow();
        document = branch;
        app = Read(document);
        window = GamePlay::New(mode);
        window->app_data = app;
        stage->Add(window);
        window->Show();
    }
    void CloseWindow()
    {
        if (const auto open = window) {
            open->Destroy();
            open->RemoveFromParent();
            application->Beat(1.0 / 60, false);
            window = nullptr;
        }
    }

    void Frames(int count = 1, double dt = 1.0 / 60)
    {
        for (int i = 0; i < count; i++) {
            Frame();
            window->Update(dt);
            Runtime::SkeletonClock::Advance(dt);
        }
    }

    GamePlay::Mode mode = GamePlay::Mode::HUB;
    Runtime::Xml document;
    Runtime::Ref<GamePlay> window;
};

} // namespace Velm::Kivoro
