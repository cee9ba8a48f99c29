/*
 * Provides the script commands that open, close, measure and soak-test scenes of the hub. Each
 * command finds the hub on the stage anew through ShortcutsOf, which throws if it is not there.
 * "measure" calls PlayScene twice, once to warm up and once for the figures, and reads the memory
 * around the second call. "soak" hands its arguments to Soak.
 */
#include "drive/HubCommands.h"

#include "drive/Session.h"
#include "drive/Shortcuts.h"
#include "drive/Soak.h"
#include "drive/Toddler.h"
#include "framework/GamePlay/GamePlay.h"
#include "hub/Quibbo.h"

#include "runtime/base/Numbers.h"
#include "runtime/display/Stage.h"

#include <cstdio>

namespace Drive
{

using namespace Runtime;

namespace
{

constexpr double WARM_UP = 5;  // seconds of play that fill the hub's lasting caches
constexpr double SETTLING = 8; // seconds after which the screen has dropped the art that it no longer shows
constexpr double DAY = 24 * 60 * 60;

// The returned object keeps a reference to the session in its callback, so it must not outlive the
// session. Beats that it runs this way go through Session::Beat and are counted there.
Shortcuts ShortcutsOf(Session& session)
{
    for (const Ref<DisplayObject>& child : session.application->GetStage()->Children())
        if (const auto hub = child.As<Velm::Quibbo::Quibbo>())
            return Shortcuts(*hub, [&session] { session.Beat(); });
    throw Error("the hub is not on the stage");
}

void Open(Session& session, const Arguments& arguments)
{
    session.ForgetLog();
    ShortcutsOf(session).Open(arguments[0], arguments.size() > 1 ? arguments[1] : "");
}

void Close(Session& session, const Arguments&)
{
    session.ForgetLog();
    ShortcutsOf(session).Close();
}

/// Plays a scene with random fingers, and opens it again whenever they leave it. Returns the figures of the
/// beats in which it was on the screen.
Figures PlayScene(Session& session, const std::string& keyword, const std::string& scene, double seconds)
{
    Shortcuts hub = ShortcutsOf(session);
    Figures figures;
    int scene_id = 0;
    double until_it_reopens = 0; // seconds; a daily bonus opens only once a day
    Toddler toddler(*session.application, 1);
    toddler.presses_back = false;
    toddler.targets = [&] { return ObjectPlaces(hub.Window()); };
    // Beats on other screens still run but are not added, so the figures hold only this scene.
    toddler.beat = [&] {
        session.Beat();
        if (hub.IsShowing(scene_id))
            figures.Add(session.application->LastCost());
    };
    // Only counted beats bring the end nearer: 30 s needs 1800 of them at 1/60 s each, however
    // much time the fingers spend elsewhere.
    while (double(figures.Beats()) * Session::BEAT < seconds) {
        if (!hub.IsShowing(scene_id)) {
            toddler.LetGo();
            // Must come before Open, since a daily bonus that was already opened needs a new day.
            // The first time round the skip is 0.
            Session::SkipDate(until_it_reopens);
            hub.Open(keyword, scene);
            const Ref<Velm::Kivoro::TemplateData> opened = hub.Window()->game->template_data;
            scene_id = opened->scene_id;
            until_it_reopens = opened->IsDailybonus() ? DAY : 0;
            // The beats of Open run through the hub's own callback and not through toddler.beat,
            // so the last of them is added here.
            figures.Add(session.application->LastCost());
        }
        toddler.Play(Session::BEAT);
    }
    toddler.LetGo();
    hub.Close();
    // Leaves the date such that the next call can open the same daily bonus again, as "measure"
    // does right after its warm-up.
    Session::SkipDate(until_it_reopens);
    session.Pass(SETTLING);
    return figures;
}

void Measure(Session& session, const Arguments& arguments)
{
    const std::string &keyword = arguments[0], &scene = arguments[1];
    session.ForgetLog();
    // The figures of this first run are dropped. It is never longer than the measurement: for 2 s
    // it plays 2 s, for 30 s it plays 5 s.
    PlayScene(session, keyword, scene, std::min(WARM_UP, Number(arguments, 2)));
    // Both readings are taken after PlayScene has closed the scene and let the screen settle, so
    // their difference shows what the measured run left behind.
    const Memory before = Memory::Now();
    const Figures figures = PlayScene(session, keyword, scene, Number(arguments, 2));
    const Memory after = Memory::Now();

    std::printf("scene   %s \"%s\"\n", keyword.c_str(), scene.c_str());
    figures.Print(session.draws_all);
    std::printf("memory  %.1f MB allocated before, %.1f MB after closing; resident %.0f and %.0f MB\n\n",
                before.allocated, after.allocated, before.resident, after.resident);
}

void PlayForLong(Session& session, const Arguments& arguments)
{
    Soak soak(session, ShortcutsOf(session), Number(arguments, 1),
              unsigned(Numbers::ToInt(Number(arguments, 2, 1))));
    soak.Run(Number(arguments, 0), arguments.size() > 3 ? arguments[3] : "");
}

} // namespace

Commands HubCommands()
{
    return {
        {"open", "tT", "farm nests", "a branch of the list; a scene's title or id may follow", Open},
        {"close", "", "", "the open branch", Close},
        {"measure", "tts", "farm nests 30", "prints that scene's figures under 30 s of random fingers",
         Measure},
        {"soak", "ssNT", "7200 6 1 farm",
         "two hours of random play, 6 s a scene; a seed and one branch may follow", PlayForLong},
    };
}

} // namespace Drive
