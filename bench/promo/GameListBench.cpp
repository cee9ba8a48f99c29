// The hub's game list with 200 games, and the unpacking of a package. Times are the main thread's.

#include "ProcessorTime.h"
#include "core/Storage/SavedData.h"
#include "core/TestServer.h"
#include "core/UI/Art.h"
#include "promo/Downloads/ZipLoader.h"
#include "promo/MoreApps/AppsList/MoreAppsList.h"

#include "runtime/TestApplication.h"
#include "runtime/files/Archive.h"

#include <benchmark/benchmark.h>
#include <random>

using namespace Runtime;
using namespace Velm;
using namespace Velm::Quibbo;
using MoreApps::AppsList::MoreAppsList;

namespace
{

constexpr int GAMES = 200, FILES = 250, FILE_SIZE = 100'000;

// The bases are built in this order and before the constructor's body, so the application is in
// place when the saved data is set up.
struct Tablet : Art, TestApplication
{
    Tablet()
    {
        SetLogHook([](std::string_view) {});
        SavedData::InitGlobal();
    }
    // The body runs before the bases are destroyed, so the global saved data and the log hook are
    // let go while the application still exists. The next benchmark's Tablet sets both again.
    ~Tablet()
    {
        SavedData::so_global = nullptr;
        SetLogHook(nullptr);
    }
};

Ref<MoreApps::AppData> Game(int id)
{
    const std::string number = std::to_string(id);
    return Make<MoreApps::AppData>(Xml::Read("<a><type>app</type><bundle_id>a.b</bundle_id><app_id>" +
                                             number + "</app_id><title>Game " + number + "</title></a>"));
}

// One category object fills both places, so both hold the same 200 games. Its state is set to
// match the icons that each game is given here.
MoreApps::AppsData::Categories ManyGames()
{
    const auto games = Make<MoreApps::CategoryData>();
    games->state = MoreApps::CategoryData::STAT_ICONS_LOADED;
    for (int id = 1; id <= GAMES; id++)
        games->apps.emplace_back(Game(id))->icon = Make<Picture>(256, 256, 0xFF44C177);
    return {games, games};
}

Ref<MoreAppsList> NewPage(const Tablet& device)
{
    const auto page = Symbol::Named("Velm.Quibbo.MoreApps.AppsList.MoreAppsList").New<MoreAppsList>();
    device.stage->Add(page);
    return page;
}

void LayOutGameList(benchmark::State& state)
{
    const Tablet device;
    const auto categories = ManyGames();
    const auto page = NewPage(device);
    for (auto _ : state) {
        // The page is kept and set up anew in each iteration. Freeing is inside the loop, so its
        // cost counts too and released objects do not pile up between iterations.
        page->Init(categories, MoreAppsList::CAT_GAMES_ID);
        page->Update(1.0 / 60);
        DisplayObject::FreeReleased();
    }
}
BENCHMARK(LayOutGameList)->Unit(benchmark::kMillisecond);

/// A finger drags the list from its first frame on, before the strips have been made.
void ScrollGameList(benchmark::State& state)
{
    const Tablet device;
    const auto page = NewPage(device);
    page->Init(ManyGames(), MoreAppsList::CAT_GAMES_ID);
    const auto finger = Make<InputPoint>(Point{10, 700});
    page->CheckTouch(finger);
    // Set once and not reset in the loop, so the same movement is there for every measured beat.
    finger->dy = -8;
    std::vector<double> costs;
    for (auto _ : state) {
        const double start = ProcessorMilliseconds();
        page->Update(1.0 / 60);
        costs.push_back(ProcessorMilliseconds() - start);
    }
    std::ranges::sort(costs);
    // In ascending order, 1,000 costs have their median at index 500 and their 99th percentile at
    // 1000 * 99 / 100 = 990. The fixed number of iterations keeps the vector from being empty
    // here.
    state.counters["median_ms"] = costs[costs.size() / 2];
    state.counters["99_ms"] = costs[costs.size() * 99 / 100];
    state.counters["longest_ms"] = costs.back();
}
BENCHMARK(ScrollGameList)->Iterations(1000)->Unit(benchmark::kMillisecond);

Bytes Package()
{
    // The generator keeps its default seed, so the package is the same in every run. Bytes from 0
    // to 15 carry four bits each, so the 25 MB can be packed to about half but not to almost
    // nothing.
    std::mt19937 random;
    std::vector<std::pair<std::string, Bytes>> files;
    for (int i = 0; i < FILES; i++)
        std::ranges::generate(files.emplace_back("content/" + std::to_string(i), Bytes(FILE_SIZE)).second,
                              [&] { return uint8_t(random() % 16); });
    return MakeArchive(files);
}

void DownloadAndUnpackGame(benchmark::State& state)
{
    const Tablet device;
    const Bytes package = Package();
    const TestServer server({{200, {package.begin(), package.end()}}});
    const auto game = Game(1);
    game->zip_url = server.address;
    double longest = 0;
    for (auto _ : state) {
        const auto loader = Make<ZipLoader>();
        loader->Load(game);
        // The loop also ends on a state above STAT_COMPLETED, which the check after it turns into
        // an error.
        while (loader->state < ZipLoader::STAT_COMPLETED) {
            // Read before the beat: the beat in which the state leaves STAT_LOADING is not
            // counted, only those that begin after it.
            const bool has_arrived = loader->state != ZipLoader::STAT_LOADING;
            const double start = ProcessorMilliseconds();
            device.application->Beat(1.0 / 60, false);
            loader->Update(1.0 / 60);
            if (has_arrived)
                longest = std::max(longest, ProcessorMilliseconds() - start);
        }
        if (loader->state != ZipLoader::STAT_COMPLETED)
            state.SkipWithError("the download failed");
    }
    state.counters["longest_beat_ms"] = longest;
}
BENCHMARK(DownloadAndUnpackGame)->Iterations(3)->Unit(benchmark::kMillisecond);

/// The peer: the same package unpacked within one beat.
void UnpackGameAtOnce(benchmark::State& state)
{
    const Tablet device;
    // Opened once outside the loop, so only the unpacking is timed. Each iteration unpacks into
    // the same folder.
    const auto archive = Archive::Open(Package());
    for (auto _ : state)
        archive->Unpack(device.folder + "/game");
}
BENCHMARK(UnpackGameAtOnce)->Iterations(3)->Unit(benchmark::kMillisecond);

} // namespace
