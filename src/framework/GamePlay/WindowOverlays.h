#pragma once

#include "runtime/base/Ref.h"

namespace Velm::Kivoro
{

class GamePlay;
class TemplateData;
class TemplatePlay;

/// Manages what the game window opens over its scene: the level-up and continue pop-ups, and the sticker book
/// and rewards screen, which are scenes themselves.
class WindowOverlays
{
public:
    enum class Outcome
    {
        OPEN,       // the overlay is still open
        BACK,       // it has closed, and the scene continues
        ONWARD,     // the player goes from it to another scene
        ON_AS_SCENE // the player goes where the scene beneath was going
    };

    explicit WindowOverlays(GamePlay& window);
    ~WindowOverlays();

    /// Opens the level-up pop-up if there is a new level to show, and returns true if it did.
    bool OpenLevelUp();
    Outcome StepLevelUp(double dt); // `ONWARD` leads to the sticker book
    /// Opens the continue pop-up. Returns false if the window has none.
    bool OpenContinue();
    /// Returns `BACK` whatever the player chose; the scene gets the answer through `ContinueGame`.
    Outcome StepContinue(double dt);

    bool LoadStickerBook(); // false if the branch has no sticker book
    void ShowStickerBook();
    Outcome StepStickerBook(double dt); // `ONWARD` completes the scene beneath

    void DoNotAgeRewardResources();
    bool IsRewardPending() const; // true while the reward badge is visible
    bool LoadRewardTemplate();    // false if the branch has no rewards scene
    void ShowRewards();
    Outcome StepRewards(double dt); // `ONWARD` leads to the `next_scene` of `game_rewards`

    Runtime::Ref<TemplatePlay> Front() const; // the overlay scene that is shown, or null
    void Stop();                              // stops that scene's sounds
    void Drop();                              // stops and releases both overlay scenes

    Runtime::Ref<TemplatePlay> game_sticker_book;
    Runtime::Ref<TemplatePlay> game_rewards;

private:
    Runtime::Ref<TemplatePlay> Load(const Runtime::Ref<TemplateData>& data);
    void PutOverScene(const Runtime::Ref<TemplatePlay>& overlay);
    bool IsDismissed(TemplatePlay& overlay);
    void UncoverScene();
    void ContinuePaid();

    GamePlay& window;
};

} // namespace Velm::Kivoro
