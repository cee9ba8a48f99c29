#include "drive/Soak.h"

#include "drive/Session.h"
#include "framework/GamePlay/GamePlay.h"
#include "hub/AppData/BranchManager.h"

#include <cstdio>

namespace Drive
{

using namespace Runtime;
using Velm::Bumbleglen::BranchManager;

namespace
{

constexpr const char* RESTING_WORLD = "char_piglet_kesi";
constexpr double SETTLING = 8; // seconds after which the screen has dropped the art that it no longer shows
constexpr size_t DRAWING_PERIOD = 30; // beats
constexpr double DAY = 24 * 60 * 60;

} // namespace

Soak::Soak(Session& session, Shortcuts shortcuts, double stay, unsigned seed)
    : session(session)
    , hub(std::move(shortcuts))
    , toddler(*session.application, seed)
    , stay(stay)
{
    toddler.presses_keys = true;
    toddler.targets = [this] { return ObjectPlaces(hub.Window()); };
    toddler.beat = [this] {
        this->session.Beat();
        NoteScene();
    };
}

void Soak::Run(double seconds, const std::string& only)
{
    const size_t usual_period = std::exchange(session.drawing_period, DRAWING_PERIOD);
    hub.Close(); // waits for the end of the intro
    const size_t first_beat = session.figures.Beats();
    for (int round = 1; double(session.figures.Beats() - first_beat) * Session::BEAT < seconds; round++) {
        PlayRound(only);
        PrintRound(round);
        Session::SkipDate(DAY); // so that gifts and daily bonuses are due again
    }
    session.drawing_period = usual_period;
    if (session.errors > 0)
        throw Error("the log has reported errors");
}

void Soak::PlayRound(const std::string& only)
{
    std::vector<std::string> keywords;
    keywords.reserve(BranchManager::branches.size());
    for (const auto& branch : BranchManager::branches)
        keywords.push_back(branch->keyword);
    shown.clear();
    for (const std::string& keyword : only.empty() ? keywords : std::vector{only}) {
        Play();
        PlayBranch(keyword);
        hub.Close();
    }
    hub.ChangeWorld(RESTING_WORLD);
    session.Pass(SETTLING);
    session.ForgetLog();
}

void Soak::PlayBranch(const std::string& keyword)
{
    hub.Open(keyword);
    std::vector<int> ids;
    for (const auto& scene : hub.Window()->app_data->templates)
        if (!scene->IsStart()) // the hub never shows it
            ids.push_back(scene->scene_id);
    for (const int id : ids) {
        if (!hub.TryOpen(keyword, std::to_string(id)))
            std::printf("%s passes over scene %d\n", keyword.c_str(), id);
        Play();
    }
}

/// Plays whatever is on the screen, and goes on wherever the fingers and the back key lead.
void Soak::Play()
{
    toddler.Play(stay);
    toddler.LetGo();
    session.Beat(); // hands out the last touches and keys
}

void Soak::NoteScene()
{
    if (const auto window = hub.Window(); window && window->game)
        shown.emplace(window->app_data->title, window->game->template_data->scene_id);
}

void Soak::PrintRound(int round) const
{
    const double minutes = double(session.figures.Beats()) * Session::BEAT / 60;
    const double heap = Memory::Now().allocated - session.figures.Megabytes();
    std::printf("round %d: minute %.0f, %zu scenes, %d errors so far, heap %.2f MB\n", round, minutes,
                shown.size(), session.errors, heap);
    std::fflush(stdout);
}

} // namespace Drive
