// The part of `Resource` that serves the builder's lists: files from the web, and thumbnails.

#include "core/Configuration/Config.h"
#include "core/Configuration/Translations.h"
#include "data/Resources/Resource.h"
#include "data/Resources/ResourceList.h"

#include "runtime/display/Bitmap.h"
#include "runtime/loop/Clock.h"
#include "runtime/loop/Timer.h"
#include "runtime/net/Request.h"

#include <cmath>

using namespace Runtime;

namespace Velm::Kivoro
{

// The local id marks the resource as made on this device until it is saved. The file name comes
// last because its extension sets the type and format.
void Resource::InitWebSearchFile(const std::string& address, const std::string& thumbnail_address)
{
    id = ResourceList::NextLocalId();
    res_url = address;
    res_thumb_url = thumbnail_address;
    SetFileName(GetFileName(address));
}

// Only the first backslash and the first slash become dots; the later ones are erased with the
// other unfit characters. "a/b/c.png" becomes "a.b/c.png" and then "a.bc.png".
std::string Resource::GetFileName(const std::string& address)
{
    if (address.empty())
        return Translations::Get("resource_no_filename");
    std::string name = address;
    for (const char slash : {'\\', '/'})
        if (const size_t first = name.find(slash); first != std::string::npos)
            name[first] = '.';
    const auto is_unfit = [](char c) {
        return std::string_view("`~@'\"#$%^&*|!\\/").find(c) != std::string_view::npos;
    };
    std::erase_if(name, is_unfit);
    return name;
}

void Resource::LoadThumbnail()
{
    if (!(type & TYPE_IMAGE) || no_thumbnail || thumbnail_data)
        return;
    // A long list of resources asks for all of them at once.
    constexpr double LATER = 100;
    // The time is shared by all resources, so at most one call per millisecond gets through here.
    // The others come back after 100 ms and repeat the checks above.
    if (last_thumbnail_loading_time == std::floor(Clock::Milliseconds()))
        Timers::After(LATER, {this, &Resource::LoadThumbnail});
    else
        RequestThumbnail();
}

void Resource::RequestThumbnail()
{
    last_thumbnail_loading_time = std::floor(Clock::Milliseconds());
    // The extension is cut off but its dot stays: "cat.png" with the extension "png" gives "cat."
    // and then "cat.jpg". The minimum keeps the unsigned subtraction from wrapping if the name is
    // shorter than the extension.
    const std::string name = filename.value_or("");
    const auto request = Make<Request>(
        res_thumb_url ? *res_thumb_url
                      : Config::resource_thumbs_path +
                            name.substr(0, name.size() - std::min(name.size(), extension.size())) + "jpg");
    request->on_complete = {this, &Resource::ThumbnailLoaded};
    request->on_error = {this, &Resource::ThumbnailFailed};
    request->Start();
}

void Resource::ThumbnailLoaded(Request& request)
{
    Picture::DecodeLater(request.Answer(), {this, &Resource::TakeThumbnail});
}

void Resource::TakeThumbnail(const Ref<Picture>& picture)
{
    thumbnail_data = picture;
}

void Resource::ThumbnailFailed(Request&)
{
    constexpr double LATER = 500;
    // The first request counts too, so the fifth failure is the last. A retry skips the
    // once-per-millisecond check.
    if (++thumbnail_load_times < MAX_LOAD_TIMES)
        Timers::After(LATER, {this, &Resource::RequestThumbnail});
}

Ref<Bitmap> Resource::GetThumbnail() const
{
    // Each call makes a new display object, but they share one picture.
    return thumbnail_data ? Make<Bitmap>(thumbnail_data) : nullptr;
}

} // namespace Velm::Kivoro
