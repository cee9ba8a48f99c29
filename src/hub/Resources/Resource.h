#pragma once

#include "hub/Resources/MapPicture.h"

#include "runtime/base/Value.h"
#include "runtime/skeleton/Skeleton.h"
#include "runtime/sound/Sound.h"

#include <string>

namespace Velm::Bumbleglen
{

/// A picture, a figure or a sound of the world map. Its file is checked at the start, and short sounds stay
/// in memory from then on.
///
/// The pixels of all screens together would fill the memory of a small device. So a picture or figure that is
/// not needed for a while can be left packed: it stays in its file, and is read when it is unpacked.
class Resource : public Runtime::Object
{
public:
    enum
    {
        STAT_NONE,
        STAT_LOADING,
        STAT_LOADED,
        STAT_FAILED
    };
    enum
    {
        FORMAT_PNG = 1,
        FORMAT_JPG,
        FORMAT_GIF, // has no loader
        FORMAT_MP3,
        FORMAT_SWF, // has no loader
        FORMAT_DRAGON_BONES,
        FORMAT_WAW
    };

    explicit Resource(const Runtime::Value& entry);

    void Load();

    /// Packing releases the decoded pixels; views that show them keep their own reference.
    void SetPacked(bool value);
    /// Decodes the picture in the background if it is missing or has too few pixels for the current screen.
    void Unpack();
    /// Returns `bitmap_data`, decoding it synchronously if necessary, or null if there is no picture.
    Runtime::Ref<MapPicture> GetPicture();
    bool HasSound() const { return IsSound() && state == STAT_LOADED; }
    /// Returns the sound, or null if there is none. Music is read from its file again unless it is still in
    /// use.
    Runtime::Ref<Runtime::Sound> GetSound();

    int id = 0;
    int state = STAT_NONE;
    std::string name;
    std::string url; // a file path
    int format = 0;
    std::string extension;
    /// The largest scale at which a figure is going to be shown. A small one needs only a halved sheet.
    double figure_scale = 1;
    Runtime::Ref<MapPicture> bitmap_data;                  // for a figure, its sheet; null while packed
    Runtime::Ref<Runtime::Sound> sound;                    // null for music
    std::shared_ptr<const Runtime::SkeletonData> skeleton; // figures only; loaded and freed with the sheet

private:
    struct Opened;
    struct Contents;

    bool IsSound() const { return format == FORMAT_MP3 || format == FORMAT_WAW; }
    static Opened Open(const std::string& url, bool is_sound); // on a background thread
    void Take(const Opened& opened);
    /// Returns a function that reads and unpacks the file, and that any thread may call.
    std::function<Contents()> Reader() const;
    bool CanBeHalved() const;
    void Unpacked(Contents contents);
    void Fail();

    Runtime::Weak<Runtime::Sound> music;
    bool has_picture = false; // its file was found, and has not failed to unpack
    bool is_packed = false;
    bool is_unpacking = false;
};

} // namespace Velm::Bumbleglen
