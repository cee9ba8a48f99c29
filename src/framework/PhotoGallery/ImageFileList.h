#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Velm::Kivoro
{

/// The locations of photos in the storage folder: "Game_7/Template12/photo_1700000000.png" for scene 12 of
/// branch 7.
class ImageFileList
{
public:
    static constexpr uint64_t LEAST_SPACE = 50 * 1024; // the gallery needs this many free bytes

    /// Returns the photos of all scenes of the open branch. Returns no value if they can't be listed or the
    /// device is full.
    static std::optional<std::vector<std::string>> GetAllImageFiles();

    static std::string SceneFolder(int app_id, int scene_id);
    /// Returns the photos in a folder, oldest first. May throw.
    static std::vector<std::string> PhotosIn(const std::string& scene_folder);
    /// Deletes what is left of photos that were being saved when the program was killed.
    static void DeleteUnfinishedIn(const std::string& scene_folder);
    static std::string NewPhotoIn(const std::string& scene_folder);
};

} // namespace Velm::Kivoro
