/*
 * Builds the paths of photos and lists or cleans up the folders that hold them. Each branch has a
 * game folder with one folder per scene, and the other methods work on a scene folder's path.
 * `GetAllImageFiles` walks the whole tree and turns errors into an empty optional, while the
 * methods for a single folder let them through to the caller.
 */
#include "framework/PhotoGallery/ImageFileList.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "data/AppData/AppData.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"
#include "runtime/files/Files.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr const char* SCENE_PREFIX = "Template";
constexpr const char* EXTENSION = ".png";
constexpr const char* UNFINISHED = ".png.new"; // the name under which `Files::Write` writes a photo

std::string GameFolder(int app_id)
{
    // While a scratch folder is set, it replaces the storage folder, so the photos of the two stay
    // apart.
    const std::string scratch = SavedData::ScratchFolder();
    return Files::Join(scratch.empty() ? Files::StorageFolder() : scratch, "Game_" + Numbers::ToText(app_id));
}

} // namespace

std::optional<std::vector<std::string>> ImageFileList::GetAllImageFiles()
{
    try {
        // No value differs from an empty list, which means that the folders were read and hold no
        // photos.
        if (Files::FreeSpace(Files::StorageFolder()) < LEAST_SPACE) {
            ErrorLog::Trace("ImageFileList. GetAllImageFiles(). Not enough space in device storage",
                            ErrorLog::INFORMATION);
            return {};
        }
        const std::string game = GameFolder(Data::current_app->id);
        Files::MakeFolder(game);
        std::vector<std::string> files;
        // Other folders and loose files in the game folder are passed over.
        for (const Files::Entry& entry : Files::List(game))
            if (entry.is_folder && entry.name.starts_with(SCENE_PREFIX))
                for (std::string& photo : PhotosIn(Files::Join(game, entry.name)))
                    files.push_back(std::move(photo));
        return files;
    } catch (const Error& error) {
        ErrorLog::Trace("ImageFileList. GetAllImageFiles(). " + error.Message());
        return {};
    }
}

std::string ImageFileList::SceneFolder(int app_id, int scene_id)
{
    return Files::Join(GameFolder(app_id), SCENE_PREFIX + Numbers::ToText(scene_id));
}

std::vector<std::string> ImageFileList::PhotosIn(const std::string& scene_folder)
{
    std::vector<std::string> files;
    // A name such as "photo_5.png.new" doesn't end with the extension, so a photo that is still
    // being written isn't listed.
    for (const Files::Entry& entry : Files::List(scene_folder))
        if (!entry.is_folder && entry.name.ends_with(EXTENSION))
            files.push_back(Files::Join(scene_folder, entry.name));
    return files;
}

void ImageFileList::DeleteUnfinishedIn(const std::string& scene_folder)
{
    for (const Files::Entry& entry : Files::List(scene_folder))
        if (!entry.is_folder && entry.name.ends_with(UNFINISHED))
            Files::Delete(Files::Join(scene_folder, entry.name));
}

std::string ImageFileList::NewPhotoIn(const std::string& scene_folder)
{
    // Two photos taken at the same `GetTime` value get the same path, and the later one overwrites
    // the earlier. `PhotoGallery::MakeRoomFor` drops the card of the one that was replaced.
    return Files::Join(scene_folder, "photo_" + Numbers::ToText(Data::GetTime()) + EXTENSION);
}

} // namespace Velm::Kivoro
