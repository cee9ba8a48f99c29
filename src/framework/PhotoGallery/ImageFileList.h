#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Velm::Kivoro
{

/// Where photos lie in the storage folder: "Game_7/Template12/photo_1700000000.png" for scene 12 of branch 7.
class ImageFileList
{
public:
    static constexpr uint64_t LEAST_SPACE = 50 * 1024; // free bytes below which no gallery opens

    /// Of all scenes of the open branch; none when they can't be listed.
    static std::optional<std::vector<std::string>> GetAllImageFiles();

    static std::string SceneFolder(int app_id, int scene_id);
    static std::vector<std::string> PhotosIn(const std::string& scene_folder); // the oldest first; may throw
    static std::string NewPhotoIn(const std::string& scene_folder);
};

} // namespace Velm::Kivoro
