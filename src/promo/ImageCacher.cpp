/*
 * Encodes a picture in the format its path ends in, hands the result to a background write and
 * calls back without waiting for the file.
 */
#include "promo/ImageCacher.h"

#include "core/Debugging/ErrorLog.h"

namespace Velm::Quibbo
{

using namespace Runtime;

namespace
{
constexpr int JPEG_QUALITY = 80;
}

void ImageCacher::CacheImage(const Ref<Picture>& picture, const std::string& path) const
{
    if (!picture)
        return;
    if (path.ends_with("png")) {
        Files::WriteLater(path, picture->EncodePng(), nullptr);
    } else if (path.ends_with("jpg")) {
        try {
            Files::WriteLater(path, picture->EncodeJpeg(JPEG_QUALITY), nullptr);
        } catch (const Error& error) {
            // Returning here skips CallBack(), so a listener hears nothing of a failed encoding.
            return ErrorLog::Trace("AppData. CacheIcon. JPGEncoder error: " + error.Message());
        }
    }
    CallBack();
}

} // namespace Velm::Quibbo
