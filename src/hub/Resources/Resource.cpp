#include "hub/Resources/Resource.h"

#include "core/Debugging/ErrorLog.h"
#include "hub/AppData/MapValues.h"

#include "runtime/loop/Application.h"
#include "runtime/loop/Background.h"
#include "runtime/screen/Screen.h"

namespace Velm::Bumbleglen
{

using namespace Runtime;

namespace
{
constexpr size_t SMALLEST_MUSIC = 256 << 10; // bytes; only one such sound plays at a time
}

struct Resource::Contents
{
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
    Files::ReadLater(url, {this, &Resource::FileArrived});
}

void Resource::FileArrived(const Bytes& bytes, bool ok)
{
    if (!ok || !Open(bytes))
        Fail();
    else if (IsSound() || is_packed)
        state = STAT_LOADED;
    else
        Unpack();
}

bool Resource::Open(const Bytes& bytes)
{
    if (IsSound()) {
        try {
            const Ref<Sound> read = Sound::Read(bytes);
            if (bytes.size() < SMALLEST_MUSIC)
                sound = read;
            return true;
        } catch (const Error&) {
            return false;
        }
    }
    if (format == FORMAT_DRAGON_BONES) {
        package_file = bytes;
        package = Kivoro::SkeletonPackage::Read(bytes);
        if (!package)
            return false;
    }
    picture_file = std::make_shared<Bytes>(package ? package->sheet : bytes);
    return !bytes.empty();
}

std::function<Resource::Contents()> Resource::Reader()
{
    if (format == FORMAT_DRAGON_BONES && !package)
        package = Kivoro::SkeletonPackage::Read(package_file);
    return [file = picture_file, halved = CanBeHalved(), figure = std::exchange(package, {})] {
        return Contents{MapPicture::Unpack(*file, halved),
                        figure ? SkeletonData::Read(figure->skeleton, figure->atlas) : nullptr};
    };
}

void Resource::Fail()
{
    ErrorLog::Trace("====== Error while loading resource: " + name + " with URL: " + url + " ======");
    picture_file = nullptr;
    state = STAT_FAILED;
}

void Resource::SetPacked(bool value)
{
    is_packed = value;
    if (!is_packed)
        return Unpack();
    bitmap_data = nullptr;
    skeleton = nullptr;
    package.reset();
}

/// A figure's atlas counts in the pixels of its sheet.
bool Resource::CanBeHalved() const
{
    const Ref<Application> application = Application::Current();
    return format != FORMAT_DRAGON_BONES && application && application->GetScreen().Scale() <= 1;
}

void Resource::Unpack()
{
    if (is_packed || is_unpacking || !picture_file)
        return;
    if (bitmap_data && (!bitmap_data->IsHalved() || CanBeHalved()))
        return;
    is_unpacking = true;
    const auto contents = std::make_shared<Contents>();
    const auto unpack = [contents, read = Reader()] { *contents = read(); };
    const auto report = [this, contents] {
        is_unpacking = false;
        if (state != STAT_FAILED)
            Unpacked(std::move(*contents));
        if (is_packed) // meanwhile
            SetPacked(true);
    };
    Background::Run(unpack, report, this);
}

void Resource::Unpacked(Contents contents)
{
    if (contents.picture.width == 0)
        return Fail();
    if (!bitmap_data)
        bitmap_data = Make<MapPicture>();
    bitmap_data->Take(std::move(contents.picture), picture_file);
    skeleton = contents.skeleton;
    state = STAT_LOADED;
}

Ref<MapPicture> Resource::GetPicture()
{
    if (!bitmap_data && picture_file)
        Unpacked(Reader()());
    return bitmap_data;
}

Ref<Sound> Resource::GetSound()
{
    if (sound || !HasSound())
        return sound;
    Ref<Sound> piece = music.Lock();
    try {
        if (!piece)
            music = piece = Sound::Read(Files::Read(url));
    } catch (const Error&) {
        Fail();
    }
    return piece;
}

} // namespace Velm::Bumbleglen
