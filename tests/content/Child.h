#pragma once

#include "framework/Scene/TemplatePlay.h"

#include <functional>
#include <gtest/gtest.h>
#include <map>
#include <set>

namespace Velm
{
struct WholeHub;
}

namespace Velm::Kivoro
{

class GamePlay;

/// The hands and the patience of whoever plays a shipped branch in the whole hub. Places are on the stage,
/// in design units, and times are frames. Whenever time passes, it deals with what opens over the scene (a
/// new level, the sticker book, the rewards), and it throws if the scene takes longer than five minutes.
class Child
{
public:
    static constexpr double SMALLEST_TARGET = 72; // that a small finger hits

    Child(WholeHub& hub, const std::string& keyword);

    // Time
    void Wait(int frames = 1);
    /// Waits until the condition is true. Throws after that many seconds.
    void Until(const std::function<bool()>& condition, double seconds = 25);

    // Fingers
    static Runtime::Point Middle(const Runtime::Ref<Runtime::DisplayObject>& object);
    void Tap(Runtime::Point at);
    void Tap(const Runtime::Ref<Runtime::DisplayObject>& object) { Tap(Middle(object)); }
    /// Presses at the first point, moves through the others, rests at each, and lets go at the last.
    void Drag(const std::vector<Runtime::Point>& way, int frames_per_leg = 12);
    /// Puts the finger down there, or moves it there if it is down. No time passes.
    void Hold(Runtime::Point at, int finger = 0);
    void LetGo(int finger = 0);
    /// Taps the scene's next button, else its home button, else the window's. Throws if none is visible.
    void Leave();

    // Checks and pictures
    /// Makes the hint come now, and waits until its hand is shown. Throws if it doesn't come.
    Hint& WaitForHint();
    void ExpectLargeEnough(const Runtime::Ref<Runtime::DisplayObject>& object) const;
    /// The test fails unless the scene has paid coins by the time that the next one starts.
    void ExpectCoins() { expects_coins = true; }
    /// If PICTURES names a folder, leaves a picture there: "farm-nests-hint.png" for the moment "hint".
    void Look(const std::string& moment) const;

    // The branch
    Runtime::Ref<GamePlay> Window() const;
    /// Returns the scene that is being played, which may be an overlay.
    Runtime::Ref<TemplatePlay> Scene() const { return scene; }
    /// Returns true until that scene is won, lost or left.
    bool IsPlaying() const;

    // For the test that walks through the branch
    /// Plays the window's scene with the player of its kind, and waits for what follows.
    void PlayScene();
    /// Runs `action` in place of the player, and waits for what follows.
    void PlayScene(const std::function<void()>& action);
    std::set<int> played; // the ids of the scenes that their players have played
    /// Called when a scene or an overlay stands, before its player begins.
    std::function<void(const TemplatePlay&)> on_scene = [](const TemplatePlay&) {};

private:
    bool IsFront() const;
    void CallPlayer();
    void WaitForNextScene();
    void HandleOverlay();
    void PlayOverlay();

    WholeHub& hub;
    const std::string keyword;
    Runtime::Ref<TemplatePlay> scene;
    std::map<int, Runtime::Point> fingers; // those that are down
    int frames_left = 0;
    bool expects_coins = false;
    bool is_in_overlay = false;
};

struct Players
{
    using Function = std::function<void(Child&, TemplatePlay&)>;
    static std::map<int, Function>& ByKind();
};

/// Registers the function that plays every shipped scene of one kind, in tests/content/players/:
///
///     void Win(Child& child, Template21Play& scene) { ... }
///     const Player<Template21Play> REGISTERED(21, Win);
///
/// It is called a second after the scene has started, and returns once it has made the last move. The test
/// then waits for the next scene, and taps the next button if the scene waits for it. For a scene that never
/// ends by itself, the player's last move is `child.Leave()`.
template <class Kind>
struct Player
{
    Player(int template_number, void (*play)(Child&, Kind&))
    {
        Players::ByKind()[template_number] = [play](Child& child, TemplatePlay& scene) {
            play(child, dynamic_cast<Kind&>(scene));
        };
    }
};

} // namespace Velm::Kivoro
