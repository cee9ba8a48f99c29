#pragma once

#include "runtime/display/Bitmap.h"
#include "runtime/display/Container.h"

#include <string>

namespace Velm
{

class PictureAllowance;

/// Loads a PNG, JPEG or GIF and shows it. A failed load is retried three times.
class ImageLoader : public Runtime::Container
{
public:
    enum
    {
        STAT_EMPTY,
        STAT_LOADING,
        STAT_LOADED,
        STAT_ERROR // set by the first failed attempt, and stays during the retries
    };

    explicit ImageLoader(const std::string& url = ""); // starts loading unless `url` is empty

    void Load(const std::string& url); // cancels any load in progress
    /// Returns a new bitmap that shares the loaded pixels, or null before they are loaded.
    Runtime::Ref<Runtime::Bitmap> GetBitmap() const;

    int state = STAT_EMPTY;
    /// A larger picture is halved as often as both its sides stay at least this many pixels long.
    int enough = Runtime::Picture::MAX_SIDE;
    PictureAllowance* allowance = nullptr; // a picture that exceeds it fails to load, without a retry
    bool exceeds_allowance = false;        // the last load has failed for that reason
    Runtime::Ref<Runtime::Bitmap> image;
    Runtime::Callback<ImageLoader&> CallbackLoaded; // called on success or after the last failure

protected:
    ~ImageLoader() override;

private:
    struct Attempt;

    void Try(const std::string& address);
    void Take(const Runtime::Ref<Runtime::Picture>& picture, const std::string& address);

    Runtime::Weak<Attempt> attempt; // the attempt in progress
    int repeat_count = 0;
};

} // namespace Velm
