#pragma once

#include "core/UI/Window.h"
#include "framework/GamePlay/GamePlay.h"
#include "hub/AppData/BranchData.h"

namespace Velm::Quibbo
{

/// The window that holds the game of the open branch and forwards the shell's calls to it.
class GamePlayWindow : public Window
{
public:
    explicit GamePlayWindow(const Runtime::Symbol& art);

    /// Starts a new game of a branch whose document has been read, with that branch's saved data. If it
    /// throws, the caller may have to destroy a half-built game.
    void Open(const Runtime::Ref<Bumbleglen::BranchData>& branch);
    /// The same from a document and the folder of its files. `keyword` names the saved data of a branch that
    /// has no bundle id.
    void Open(const Runtime::Xml& document, const std::string& resources_path, const std::string& keyword,
              Kivoro::GamePlay::Mode mode);
    void Destroy(); // destroys the game, not the window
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
