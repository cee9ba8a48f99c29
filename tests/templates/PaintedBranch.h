/*
 * Gives the tests of painting scenes three plain sheets, a sound and shorthand for the objects
 * such a scene is built from. The constructor adds the files before `Play` lists them as
 * resources, and the static helpers return markup to hand to `Play`. After that a test presses
 * with `Hold`, rubs with `Scrub` and lets go, then reads the outcome through `IsHumming` or
 * `Photos`.
 */
#pragma once

#include "framework/PhotoGallery/ImageFileList.h"
#include "templates/PlayedBranch.h"

#include "runtime/sound/SoundWriter.h"

namespace Velm::Kivoro
{

/// What the tests of the rubbing, painting and colouring scenes have in common.
template <class Kind>
struct PaintedBranch : PlayedBranch<Kind>
{
    using Base = PlayedBranch<Kind>;
    using Point = Runtime::Point;

    /// Pictures of 200 x 200, and a sound.
    static constexpr int WHITE_SHEET = 5, RED_SHEET = 6, BLUE_SHEET = 7, HUM = 8;
    static constexpr uint32_t WHITE_PIXEL = 0xFFFFFFFF, RED_PIXEL = 0xFFFF0000, BLUE_PIXEL = 0xFF0000FF;
    // The corner is the middle less half a sheet: (500 - 100, 300 - 100).
    static constexpr Point MIDDLE = {500, 300}, CORNER = {400, 200}; // of a sheet

    PaintedBranch()
    {
        this->AddFile("5.png", Png(200, 200, WHITE_PIXEL));
        this->AddFile("6.png", Png(200, 200, RED_PIXEL));
        this->AddFile("7.png", Png(200, 200, BLUE_PIXEL));
        this->AddFile("8.mp3",
                      Runtime::EncodeSound(std::vector<float>(44100, 0.1f), Runtime::SoundKind::WAV));
    }

    static std::string Layer(int image, const std::string& settings = "", Point at = MIDDLE,
                             const std::string& more = "")
    {
        return Base::Object("layer", 7, image, at, settings, more);
    }
    /// Its working point is its middle.
    static std::string Tool(Point at, double area_scale, const std::string& settings = "",
                            const std::string& more = "")
    {
        return Base::Object("tool", 8, Base::GREEN, at, settings,
                            more + Tag("area_x", 0) + Tag("area_y", 0) +
                                Tag("area_scale", std::to_string(area_scale)));
    }
    static std::string Part(Point at, const std::string& settings = "")
    {
        return Base::Object("tool_part", 28, Base::BLUE, at, settings);
    }
    // Spells the resource out, so it has to change along with `HUM`.
    static std::string Hum(const std::string& keyword) { return Setting(keyword, "res8", "sound_res"); }
    static std::string Coins(int count) { return Setting("give_coins", std::to_string(count)); }
    static bool IsHumming(const PlayObj& object)
    {
        // Empty entries are passed over, and a sound that plays without looping does not count.
        return std::ranges::any_of(object.sounds, [](const auto& sound) {
            return sound && sound->loop && sound->state == VelmSound::STAT_PLAYING;
        });
    }

    /// Moves a finger that is down over the whole sheet, in rows that far apart.
    void Scrub(double spacing, Point corner = CORNER)
    {
        // A spacing of 50 gives five rows and ten slides of three frames each; with 60 the last
        // row is at 180. The spacing must be above 0, or the loop would not end.
        for (double y = 0; y <= 200; y += spacing)
            for (const double x : {0, 200})
                this->Slide(corner + Point{x, y});
    }
    std::vector<std::string> Photos() const
    {
        // 7 is the id that `Open` writes into the document.
        return ImageFileList::PhotosIn(ImageFileList::SceneFolder(7, Base::PLAYED));
    }
};

} // namespace Velm::Kivoro
