#pragma once

#include "core/UI/Window.h"
#include "framework/GamePlay/GamePlay.h"
#include "hub/AppData/BranchData.h"

namespace Velm::Quibbo
{

/// The window that holds the game of the open branch, and passes on to it what the shell tells.
class GamePlayWindow : public Window
{
public:
    explicit GamePlayWindow(const Runtime::Symbol& art);

    /// A new game of a branch whose document is read, with that branch's saved data. When it throws there may
    /// be a half-made game to destroy.
    void Open(const Runtime::Ref<Bumbleglen::BranchData>& branch);
    /// The same from a document and the folder of its files. `keyword` names the saved data of a branch that
    /// has no bundle id.
    void Open(const Runtime::Xml& document, const std::string& resources_path, const std::string& keyword,
              Kivoro::GamePlay::Mode mode);
    void Destroy(); // the game
    bool ShouldClose() const;

    void Show() override { SetVisible(true); }
    void Resized() override;
    void Activate();
    void Deactivate();
    bool CheckTouch(const Runtime::Ref<InputPoint>& point) override;
    void Update(double dt) override;

    Runtime::Ref<Kivoro::GamePlay> game_play;
};

} // namespace Velm::Quibbo
