#pragma once

#include "hub/Resources/MapPicture.h"

#include "runtime/base/Value.h"
#include "runtime/skeleton/Skeleton.h"
#include "runtime/sound/Sound.h"

#include <string>

namespace Velm::Bumbleglen
{

/// A picture, a figure or a sound of the world map. Its file is read at the start and, but for music, kept
/// for the run.
///
/// The pixels of all screens together would fill the memory of a small device, so a picture that is not
/// needed for a while can be kept packed, as its file has it.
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

    /// Packed, it lets go of its pixels; whoever shows them keeps them.
    void SetPacked(bool value);
    /// Unpacks in the background what is missing, or has too few pixels for the screen as it is now.
    void Unpack();
    /// `bitmap_data`, unpacked within the call if need be; none without a picture.
    Runtime::Ref<MapPicture> GetPicture();
    bool HasSound() const { return IsSound() && state == STAT_LOADED; }
    /// `sound`, or a piece of music, which is read again unless somebody still holds it; none without a
    /// sound.
    Runtime::Ref<Runtime::Sound> GetSound();

    int id = 0;
    int state = STAT_NONE;
    std::string name;
    std::string url; // a path
    int format = 0;
    std::string extension;
    Runtime::Ref<MapPicture> bitmap_data;                  // of a figure its sheet; none while it is packed
    Runtime::Ref<Runtime::Sound> sound;                    // none for music
    std::shared_ptr<const Runtime::SkeletonData> skeleton; // of a figure; it comes and goes with its sheet

private:
    struct Opened;
    struct Contents;

    bool IsSound() const { return format == FORMAT_MP3 || format == FORMAT_WAW; }
    static Opened Open(Runtime::Bytes bytes, bool is_sound, bool is_figure); // on a background thread
    void Take(const Opened& opened);
    /// Returns a function that unpacks the file, and that any thread may call.
    std::function<Contents()> Reader() const;
    bool CanBeHalved() const;
    void Unpacked(Contents contents);
    void Fail();

    MapPicture::File package_file; // of a figure
    MapPicture::File picture_file;
    Runtime::Weak<Runtime::Sound> music;
    bool is_packed = false;
    bool is_unpacking = false;
};

} // namespace Velm::Bumbleglen
