/*
 * Loads the pictures, figures and sounds of the map in two stages. Load checks the file in the
 * background and Take receives the outcome. A sound is then finished, while a picture that isn't
 * packed goes on to Unpack, which runs the function from Reader in the background and hands its
 * contents to Unpacked. GetPicture runs the same function directly when a caller can't wait. The
 * flags has_picture, is_packed and is_unpacking decide whether a decode may begin.
 */
#include "hub/Resources/Resource.h"

#include "core/Debugging/ErrorLog.h"
#include "data/Resources/SkeletonPackage.h"
#include "hub/AppData/MapValues.h"

#include "runtime/loop/Application.h"
#include "runtime/loop/Background.h"
#include "runtime/screen/Screen.h"
#include "runtime/sound/SoundReader.h"

namespace Velm::Bumbleglen
{

using namespace Runtime;

namespace
{

// A sound file of 262144 bytes or more counts as music and isn't kept in memory.
constexpr size_t SMALLEST_MUSIC = 256 << 10; // bytes; only one such sound plays at a time

} // namespace

/// The result of checking a file at the start.
struct Resource::Opened
{
    std::shared_ptr<const SoundFile> sound; // null for music and pictures
    std::string fault;
    bool is_usable = false;
};

struct Resource::Contents
{
    MapPicture::File picture_file;
    std::string fault;
    MapPicture::Unpacked picture;
    std::shared_ptr<const SkeletonData> skeleton;
};

Resource::Resource(const Value& entry)
    : id(ReadInteger(entry["id"]))
    , name(entry["name"].Text())
    , url(Files::Join(Files::ApplicationFolder(), entry["url"].Text()))
    , format(ReadInteger(entry["format"]))
    , extension(entry["extension"].Text())
{
}

void Resource::Load()
{
    if (!IsSound() && format != FORMAT_PNG && format != FORMAT_JPG && format != FORMAT_DRAGON_BONES)
        return;
    state = STAT_LOADING;
    const auto opened = std::make_shared<Opened>();
    // Works on copies of the fields, so the background thread touches nothing of this resource.
    const auto open = [opened, url = url, is_sound = IsSound()] { *opened = Open(url, is_sound); };
    Background::Run(
        open, [this, opened] { Take(*opened); }, this);
}

Resource::Opened Resource::Open(const std::string& url, bool is_sound)
{
    Opened opened;
    try {
        const uint64_t size = Files::Size(url);
        if (is_sound) {
            // Music is read here too, although it is dropped again, so that an unreadable file is
            // found at the start.
            const auto file = std::make_shared<SoundFile>(Files::Read(url));
            if (size < SMALLEST_MUSIC)
                opened.sound = file;
        }
        opened.is_usable = size > 0;
    } catch (const Error& error) {
        opened.fault = error.Message();
    }
    return opened;
}

void Resource::Take(const Opened& opened)
{
    if (!opened.fault.empty())
        Log(opened.fault);
    if (!opened.is_usable)
        return Fail();
    if (opened.sound)
        sound = Make<Sound>(opened.sound);
    has_picture = !IsSound();
    // A packed picture counts as loaded without having been decoded. Any other stays in
    // STAT_LOADING until Unpacked or Fail.
    if (IsSound() || is_packed)
        state = STAT_LOADED;
    else
        Unpack();
}

// Everything is captured by value, and the choice to halve is made now, because the function may
// run on another thread while this resource changes. Whichever step fails, the picture's width
// stays 0, and Unpacked tests for that.
std::function<Resource::Contents()> Resource::Reader() const
{
    return [url = url, halved = CanBeHalved(), is_figure = format == FORMAT_DRAGON_BONES, known = skeleton] {
        Contents contents;
        Bytes bytes;
        try {
            bytes = Files::Read(url);
        } catch (const Error& error) {
            contents.fault = error.Message();
            return contents;
        }
        if (is_figure) {
            std::optional<Kivoro::SkeletonPackage> package = Kivoro::SkeletonPackage::Read(bytes);
            if (!package)
                return contents;
            // A skeleton that is already there is used again when only the sheet has to be decoded
            // anew.
            contents.skeleton = known ? known : SkeletonData::Read(package->skeleton, package->atlas);
            bytes = std::move(package->sheet);
        }
        contents.picture_file = std::make_shared<Bytes>(std::move(bytes));
        contents.picture = MapPicture::Unpack(*contents.picture_file, halved);
        return contents;
    };
}

void Resource::Fail()
{
    ErrorLog::Trace("====== Error while loading resource: " + name + " with URL: " + url + " ======");
    has_picture = false;
    state = STAT_FAILED;
}

// Packing can't stop a decode that is under way; the report in Unpack calls this again to drop the
// late result.
void Resource::SetPacked(bool value)
{
    is_packed = value;
    if (!is_packed)
        return Unpack();
    bitmap_data = nullptr;
    skeleton = nullptr;
}

// A figure shown at 0.25 on a screen of scale 1 gives 0.25, which is within 0.375, so the halved
// sheet will do; at 0.5 it needs the full one. Without an application the full size is used.
bool Resource::CanBeHalved() const
{
    // The pixels that a halved file has for each design unit.
    constexpr double OF_PICTURE = 1, OF_FIGURE = 0.375;
    const Ref<Application> application = Application::Current();
    if (!application)
        return false;
    const double screen_scale = application->GetScreen().Scale();
    return format == FORMAT_DRAGON_BONES ? figure_scale * screen_scale <= OF_FIGURE
                                         : screen_scale <= OF_PICTURE;
}

void Resource::Unpack()
{
    if (is_packed || is_unpacking || !has_picture)
        return;
    // Full pixels are kept even if the screen scale shrinks. Halved ones are replaced once the
    // scale has outgrown them.
    if (bitmap_data && (!bitmap_data->IsHalved() || CanBeHalved()))
        return;
    is_unpacking = true;
    const auto contents = std::make_shared<Contents>();
    const auto unpack = [contents, read = Reader()] { *contents = read(); };
    const auto report = [this, contents] {
        is_unpacking = false;
        // GetPicture may have failed on the same file in the meantime, and that outcome stands.
        if (state != STAT_FAILED)
            Unpacked(std::move(*contents));
        if (is_packed) // it was packed while being decoded
            SetPacked(true);
    };
    Background::Run(unpack, report, this);
}

void Resource::Unpacked(Contents contents)
{
    if (!contents.fault.empty())
        Log(contents.fault);
    if (contents.picture.width == 0)
        return Fail();
    // The object stays the same when its pixels are replaced, so views that hold it need no new
    // reference.
    if (!bitmap_data)
        bitmap_data = Make<MapPicture>();
    bitmap_data->Take(std::move(contents.picture), contents.picture_file);
    skeleton = contents.skeleton;
    state = STAT_LOADED;
}

// This also decodes a packed resource, whose pixels then remain until SetPacked(true) is called
// again.
Ref<MapPicture> Resource::GetPicture()
{
    if (!bitmap_data && has_picture)
        Unpacked(Reader()());
    return bitmap_data;
}

Ref<Sound> Resource::GetSound()
{
    if (sound || !HasSound())
        return sound;
    // The weak reference lets several callers share one piece while it is in use, without keeping
    // it in memory afterwards.
    Ref<Sound> piece = music.Lock();
    try {
        if (!piece)
            music = piece = Sound::Read(Files::Read(url));
    } catch (const Error&) {
        // HasSound is false from here on, so later calls don't try the file again.
        Fail();
    }
    return piece;
}

} // namespace Velm::Bumbleglen
