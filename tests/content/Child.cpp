/*
 * Drives a scene frame by frame with simulated touches until the next one stands. PlayScene takes
 * the window's scene, gives it a budget of frames, runs its player or another action, and waits
 * for what follows. Time passes through Wait, which also lets HandleOverlay deal with an overlay
 * before the caller goes on. Trouble is thrown as an Error from deep inside, and PlayScene puts
 * the scene's name in front of it.
 */
#include "content/Child.h"

#include "framework/GuiCoins/PopupLevelUp.h"
#include "hub/WholeHub.h"

#include "runtime/screen/Screen.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

// At 60 frames a second, five minutes are 18000 frames.
constexpr int LONGEST_SCENE = 5 * 60 * 60; // frames
constexpr int FIRST_LOOK = 70;             // frames in which a scene's objects appear

} // namespace

std::map<int, Players::Function>& Players::ByKind()
{
    // A static inside the function exists as soon as the first Player registers itself, in
    // whatever order the files' globals are initialised.
    static std::map<int, Function> players;
    return players;
}

Child::Child(WholeHub& hub, const std::string& keyword)
    : hub(hub)
    , keyword(keyword)
{
}

// Time

void Child::Wait(int frames)
{
    for (int i = 0; i < frames; i++) {
        // The budget is set by PlayScene alone and starts at 0, so waiting before the first scene
        // throws at once. Overlays use up the budget of the scene beneath them.
        if (--frames_left < 0)
            throw Error("the scene takes longer than five minutes");
        hub.Play();
        // HandleOverlay waits too; without this flag it would call itself again and again.
        if (!is_in_overlay)
            HandleOverlay();
    }
}

void Child::Until(const std::function<bool()>& condition, double seconds)
{
    // A condition that already holds costs no frame. Frames that an overlay takes inside Wait are
    // not counted here, only in the scene's budget.
    for (int frames = 0; !condition(); frames++) {
        if (frames >= seconds * 60)
            throw Error("waited in vain; the scene's state is " + std::to_string(scene->state));
        Wait();
    }
}

// Fingers

Point Child::Middle(const Ref<DisplayObject>& object)
{
    return object->BoundsIn(nullptr).Centre();
}

void Child::Tap(Point at)
{
    Hold(at);
    Wait(2);
    LetGo();
    Wait(5);
}

void Child::Drag(const std::vector<Point>& way, int frames_per_leg)
{
    constexpr int REST = 4; // frames
    Hold(way.front());
    Wait(2);
    for (size_t leg = 1; leg < way.size(); leg++)
        for (int step = 1; step <= frames_per_leg + REST; step++) {
            // With 12 frames per leg, step 6 is half way, step 12 arrives, and steps 13 to 16 are
            // held at 1.0, which makes the rest at the corner.
            Hold(way[leg - 1] + (way[leg] - way[leg - 1]) * std::min(1.0, double(step) / frames_per_leg));
            Wait();
        }
    LetGo();
    Wait();
}

void Child::Hold(Point at, int finger)
{
    // The second member is true if the finger was not yet in the map, so the first call presses
    // and later ones move.
    if (fingers.insert_or_assign(finger, at).second)
        Runtime::Input::TouchBegin(finger, at);
    else
        Runtime::Input::TouchMove(finger, at);
}

void Child::LetGo(int finger)
{
    // Taking the entry out gives the place where the finger was last held. For a finger that isn't
    // down the result is empty, and nothing is sent.
    if (const auto down = fingers.extract(finger))
        Runtime::Input::TouchEnd(finger, down.mapped());
}

void Child::Leave()
{
    const Ref<DisplayObject> buttons[] = {scene->btn_next, scene->Child("btn_home"),
                                          Window()->controls.btn_home};
    for (const Ref<DisplayObject>& button : buttons)
        if (button && button->IsVisible())
            return Tap(button);
    throw Error("the scene shows neither a next nor a home button");
}

// Checks and pictures

Hint& Child::WaitForHint()
{
    Hint& hint = *scene->hint;
    Until([&] { return hint.state == Hint::COUNTDOWN; });
    hint.ForceTime(0);
    Until([&] { return bool(hint.activeAnimation); });
    return hint;
}

void Child::ExpectLargeEnough(const Ref<DisplayObject>& object) const
{
    const Rect bounds = object->BoundsIn(nullptr);
    EXPECT_GE(std::min(bounds.width, bounds.height), SMALLEST_TARGET)
        << "the object at " << object->X() << "," << object->Y() << " is too small for a child's finger";
}

void Child::Look(const std::string& moment) const
{
    const char* folder = std::getenv("PICTURES");
    if (!folder)
        return;
    Screen& screen = hub.test.application->GetScreen();
    screen.Draw(*hub.test.stage);
    const std::string name = keyword + "-" + scene->template_data->title + "-" + moment + ".png";
    Files::Write(Files::Join(folder, name), screen.Capture()->EncodePng());
}

// The branch

Ref<GamePlay> Child::Window() const
{
    return hub.hub->game_play->game_play;
}

bool Child::IsFront() const
{
    const Ref<GamePlay> window = Window();
    return window && (window->game == scene || window->overlays.Front() == scene);
}

bool Child::IsPlaying() const
{
    // States from this number on count as playing, besides the two common ones below.
    constexpr int FIRST_OWN_STATE = 100;
    const int state = scene->state;
    return IsFront() && Window()->state != GamePlay::STAT_FADE_OUT &&
           (state == TemplatePlay::STAT_ENABLED || state == TemplatePlay::STAT_FREEZE ||
            state >= FIRST_OWN_STATE);
}

void Child::PlayScene()
{
    PlayScene([this] { CallPlayer(); });
}

void Child::PlayScene(const std::function<void()>& action)
{
    scene = Window()->game;
    const Ref<TemplateData> data = scene->template_data;
    const std::string where = keyword + ", scene \"" + data->title + "\"";
    SCOPED_TRACE(where);
    frames_left = LONGEST_SCENE;
    expects_coins = false;
    const int coins = SavedData::coins;
    const Ref<GamePlay> window = Window();
    try {
        action();
        WaitForNextScene();
    } catch (const Error& error) {
        Look("stuck");
        throw Error(where + ": " + error.Message());
    }
    // Coins are compared only while the same window is open, so a branch that closed at the end of
    // the scene isn't checked.
    if (expects_coins && Window() == window) { // another branch has its own coins
        EXPECT_GT(SavedData::coins, coins) << "it has paid nothing";
    }
}

void Child::CallPlayer()
{
    // Keeps a reference of its own, because the member points to another scene while an overlay is
    // played during the player's waits.
    const Ref<TemplatePlay> held = scene;
    const std::string kind = std::to_string(scene->template_data->template_number);
    const auto player = Players::ByKind().find(scene->template_data->template_number);
    if (player == Players::ByKind().end())
        throw Error("its kind has no player; write tests/content/players/Template" + kind + "Player.cpp");
    Wait(FIRST_LOOK);
    Look("begins");
    on_scene(*held);
    player->second(*this, *held);
    // A player may return with fingers still down. LetGo removes each from the map, which ends the
    // loop.
    while (!fingers.empty())
        LetGo(fingers.begin()->first);
    // A player that throws never gets here, so its scene doesn't count as played.
    played.insert(held->template_data->scene_id);
}

void Child::WaitForNextScene()
{
    constexpr int CELEBRATION = 20; // frames into it for the picture
    int disappearing = 0;
    Until([&] {
        if (scene->state == TemplatePlay::STAT_FAILED || scene->state == TemplatePlay::STAT_PURCHASE_LIVE)
            throw Error("the player has lost");
        // The counter passes 20 just once, so there is one picture however long the scene takes to
        // disappear.
        if (scene->state == TemplatePlay::STAT_DISAPPEARING && ++disappearing == CELEBRATION)
            Look("won");
        // While an overlay covers the scene, the tap would miss the button, so it waits until the
        // scene is in front again.
        if (scene->state == TemplatePlay::STAT_WAITING_NEXT && IsFront()) {
            Wait(30);
            Look("next");
            Tap(scene->btn_next);
        }
        // Either the branch has closed, or another scene has finished coming in.
        return !Window() || (Window()->game != scene && Window()->state == GamePlay::STAT_PLAY);
    });
}

// What opens over the scene

void Child::HandleOverlay()
{
    // Loops because one overlay may lead to the next: a loading state is waited out, and the
    // following round finds the sticker book or the rewards.
    while (const Ref<GamePlay> window = Window()) {
        const int state = window->state;
        const bool is_loading =
            state == GamePlay::STAT_STICKER_BOOK_LOADING || state == GamePlay::STAT_REWARDS_LOADING;
        const bool is_scene = state == GamePlay::STAT_STICKER_BOOK || state == GamePlay::STAT_REWARDS;
        if (state != GamePlay::STAT_LEVEL_UP && !is_loading && !is_scene)
            return;
        const Kept nested(is_in_overlay);
        is_in_overlay = true;
        // If this interrupts a drag, its next Hold finds no finger in the map and presses anew.
        while (!fingers.empty())
            LetGo(fingers.begin()->first);
        if (is_scene) {
            PlayOverlay();
        } else if (!is_loading) {
            Wait(90);
            Look("level");
            Tap(window->level_up->btn_collect);
        }
        Until([&] { return window->state != state; });
    }
}

/// Its player plays it each time, and it has to close by the player's last move.
void Child::PlayOverlay()
{
    // The scene beneath and its expectation of coins come back when this returns, so that the
    // interrupted player goes on as before and the overlay answers only for its own coins.
    const Kept beneath(scene);
    const Kept expected_beneath(expects_coins);
    const int coins = SavedData::coins;
    expects_coins = false;
    scene = Window()->overlays.Front();
    const int state = Window()->state;
    CallPlayer();
    Until([&] { return !Window() || Window()->state != state; });
    EXPECT_TRUE(!expects_coins || SavedData::coins > coins) << "the overlay has paid nothing";
}

} // namespace Velm::Kivoro
