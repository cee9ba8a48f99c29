/*
 * Fetches a picture, has it decoded and shows it in place of the previous one. Each `Try` makes an
 * `Attempt`, which goes from the request through the optional allowance to the decoder and ends in
 * `Take`, where the picture is shown or the address tried again. The loader holds the attempt
 * weakly and ignores one that is no longer current, so a new `Load` supersedes the old one at any
 * stage.
 */
#include "core/Loading/ImageLoader.h"

#include "core/Configuration/MakerSettings.h"
#include "core/Debugging/CrashReporter.h"
#include "core/Loading/PictureAllowance.h"

#include "runtime/loop/Background.h"
#include "runtime/net/Request.h"

namespace Velm
{

using namespace Runtime;

namespace
{
constexpr int REPEATS = 3;
}

/// One attempt: the request and then the decoding. The runtime keeps it alive until it completes, which also
/// keeps the loader and the loader's caller alive.
struct ImageLoader::Attempt : Object
{
    Attempt(ImageLoader* loader, const std::string& address)
        : loader(loader)
        , caller(loader->CallbackLoaded.Owner())
        , request(Make<Request>(address))
    {
        request->on_complete = {this, &Attempt::OnComplete};
        request->on_error = {this, &Attempt::OnError};
    }

    void OnComplete(Request& answer)
    {
        if (loader->attempt != this)
            return;
        if (!loader->allowance || loader->allowance->Claim(answer.Answer(), this))
            return Picture::DecodeLater(answer.Answer(), {this, &Attempt::OnDecoded}, loader->enough);
        // A refused claim leaves no entry, so attempts that wait here do not keep one another
        // waiting.
        if (loader->allowance->IsDecoding()) // those pictures may take less once they are halved
            return Background::Later([this] { OnComplete(*request); }, this);
        loader->exceeds_allowance = true;
        // With no repeats left, `Take` ends the load at once instead of fetching the same picture
        // again.
        loader->repeat_count = 0;
        OnDecoded(nullptr);
    }
    void OnError(Request&) { OnDecoded(nullptr); }
    void OnDecoded(const Ref<Picture>& picture)
    {
        if (picture && loader->allowance)
            loader->allowance->HandOver(*this, picture);
        if (loader->attempt == this)
            CrashReporter::Guard([&] { loader->Take(picture, request->address); });
    }

    const Ref<ImageLoader> loader;
    const Ref<Object> caller;
    const Ref<Request> request;
};

ImageLoader::ImageLoader(const std::string& url)
{
    if (!url.empty())
        Load(url);
}

ImageLoader::~ImageLoader() = default;

void ImageLoader::Load(const std::string& url)
{
    state = STAT_LOADING;
    exceeds_allowance = false;
    // The first attempt is not counted, so there are up to 1 + 3 = 4 requests.
    repeat_count = REPEATS;
    if (const Ref<Attempt> dropped = attempt.Lock())
        dropped->request->Cancel();
    Try(MakerSettings::Askable(url));
}

void ImageLoader::Try(const std::string& address)
{
    const auto next = Make<Attempt>(this, address);
    attempt = next;
    next->request->Start();
}

void ImageLoader::Take(const Ref<Picture>& picture, const std::string& address)
{
    if (!picture) {
        state = STAT_ERROR;
        if (repeat_count-- > 0)
            return Try(address);
    } else {
        state = STAT_LOADED;
        RemoveAll();
        image = Make<Bitmap>(picture);
        Add(image);
    }
    // Cleared before the callback, which may start a new load whose attempt must not be wiped.
    attempt = nullptr;
    CallbackLoaded(*this);
}

Ref<Bitmap> ImageLoader::GetBitmap() const
{
    // Tests the state because `image` still holds the previous picture during a later load or
    // after its failure.
    return state == STAT_LOADED ? Make<Bitmap>(image->GetPicture()) : nullptr;
}

} // namespace Velm
