// Reads any bytes as the hub's game list, and checks that no name in it leads out of the storage folder.
// Begin with the corpus in tools/showroom/samples/list/game_list.

#include "promo/Downloads/VideoLoader.h"
#include "promo/MoreApps/AppsData.h"
#include "promo/MoreApps/Storage.h"
#include "promo/PromoVideoPlayer.h"

#include <cstdlib>
#include <filesystem>

using namespace Runtime;
using namespace Velm::Quibbo;
using namespace Velm::Quibbo::MoreApps;

namespace
{

void CheckPath(const std::string& path)
{
    const std::string root = Files::StorageFolder() + "/";
    if (!path.empty() &&
        (path == root || !std::filesystem::path(path).lexically_normal().string().starts_with(root)))
        std::abort();
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    SetLogHook([](std::string_view) {});
    Files::SetFolders("", std::filesystem::temp_directory_path() / "hub-fuzz-list");
    const Xml document = Xml::TryRead({reinterpret_cast<const char*>(data), size});
    AppsData::CalcSize();
    AppsData::list.intro_category = Make<CategoryData>();
    AppsData::list.intro_category->Read(document);
    AppsData::Read(document);
    for (const auto& [data_id, app] : AppsData::list.apps_assoc) {
        CheckPath(Storage::GameFolder(app->bundle_id));
        CheckPath(Storage::IconFile(app->icon_id, app->icon_format));
        CheckPath(VideoLoader::FileOf(*app));
    }
    AppsData::Reset();
    PromoVideoPlayer::videos.clear();
    return 0;
}
