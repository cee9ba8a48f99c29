#include "hub/Resources/Resource.h"

#include "core/ErrorLog.h"
#include "data/Resources/SkeletonPackage.h"
#include "hub/AppData/MapValues.h"

namespace Velm::Bumbleglen
{

using namespace Runtime;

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
    else if (sound || is_packed)
        state = STAT_LOADED;
    else
        Unpack();
}

bool Resource::Open(const Bytes& bytes)
{
    if (IsSound()) {
        try {
            sound = Sound::Read(bytes);
        } catch (const Error&) {
        }
        return bool(sound);
    }
    if (format != FORMAT_DRAGON_BONES) {
        picture_file = bytes;
    } else if (auto package = Kivoro::SkeletonPackage::Read(bytes)) {
        json_ske = std::move(package->skeleton);
        json_tex = std::move(package->atlas);
        picture_file = std::move(package->sheet);
    }
    return !picture_file.empty();
}

void Resource::Fail()
{
    ErrorLog::Trace("====== Error while loading resource: " + name + " with URL: " + url + " ======");
    picture_file = {};
    state = STAT_FAILED;
}

void Resource::SetPacked(bool value)
{
    is_packed = value;
    if (is_packed)
        bitmap_data = nullptr;
    else
        Unpack();
}

void Resource::Unpack()
{
    if (bitmap_data || is_unpacking || picture_file.empty())
        return;
    is_unpacking = true;
    Picture::DecodeLater(picture_file, {this, &Resource::Unpacked});
}

void Resource::Unpacked(const Ref<Picture>& picture)
{
    is_unpacking = false;
    if (state == STAT_FAILED)
        return;
    if (!picture)
        return Fail();
    state = STAT_LOADED;
    if (!is_packed && !bitmap_data)
        bitmap_data = picture;
}

Ref<Picture> Resource::GetPicture()
{
    if (!bitmap_data && !picture_file.empty()) {
        try {
            bitmap_data = Picture::Decode(picture_file);
        } catch (const Error&) {
            Fail();
        }
    }
    return bitmap_data;
}

} // namespace Velm::Bumbleglen
