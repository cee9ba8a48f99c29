#pragma once

#include "runtime/base/Ref.h"

namespace Velm::Kivoro
{

class GamePlay;
class TemplateData;
class TemplatePlay;

/// What the game window opens over its scene: the level-up and the continue pop-up, and the sticker book and
/// the rewards screen, which are scenes themselves.
class WindowOverlays
{
public:
    enum class Outcome
    {
        OPEN,       // still
        BACK,       // closed, and the scene goes on
        ONWARD,     // the player goes somewhere else from it
        ON_AS_SCENE // ... to where the scene beneath was going
    };

    explicit WindowOverlays(GamePlay& window);
    ~WindowOverlays();

    bool OpenLevelUp();              // when there is a new level to show
    Outcome StepLevelUp(double dt);  // onward is to the sticker book
    bool OpenContinue();             // when the window has that pop-up
    Outcome StepContinue(double dt); // back, whatever the player chose: the scene knows

    bool LoadStickerBook(); // false when the branch has none
    void ShowStickerBook();
    Outcome StepStickerBook(double dt); // onward completes the scene beneath

    void DoNotAgeRewardResources();
    bool IsRewardPending() const; // and announced on the screen
    bool LoadRewardTemplate();    // false when the branch has none
    void ShowRewards();
    Outcome StepRewards(double dt); // onward is to the scene that `game_rewards` names

    Runtime::Ref<TemplatePlay> Front() const; // the overlay scene that is shown, or none
    void Stop();                              // its sounds
    void Drop();                              // stops and forgets both

    Runtime::Ref<TemplatePlay> game_sticker_book;
    Runtime::Ref<TemplatePlay> game_rewards;

private:
    Runtime::Ref<TemplatePlay> Load(const Runtime::Ref<TemplateData>& data);
    void PutOverScene(const Runtime::Ref<TemplatePlay>& overlay);
    bool IsDismissed(const TemplatePlay& overlay);
    void UncoverScene();
    void ContinuePaid();

    GamePlay& window;
};

} // namespace Velm::Kivoro
