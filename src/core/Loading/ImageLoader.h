#pragma once

#include "runtime/display/Bitmap.h"
#include "runtime/display/Container.h"

#include <string>

namespace Velm
{

/// Loads a PNG, JPEG or GIF and shows it. A load that fails is tried three times more.
class ImageLoader : public Runtime::Container
{
public:
    enum
    {
        STAT_EMPTY,
        STAT_LOADING,
        STAT_LOADED,
        STAT_ERROR // from the first failed attempt on, also while the next one runs
    };

    explicit ImageLoader(const std::string& url = ""); // begins to load when there is one

    void Load(const std::string& url); // drops the load under way
    /// Another view of the same pixels; none before they are loaded.
    Runtime::Ref<Runtime::Bitmap> GetBitmap() const;

    int state = STAT_EMPTY;
    Runtime::Ref<Runtime::Bitmap> image;
    Runtime::Callback<ImageLoader&> CallbackLoaded; // loaded, or failed for the last time

protected:
    ~ImageLoader() override;

private:
    struct Attempt;

    void Try(const std::string& address);
    void Take(const Runtime::Ref<Runtime::Picture>& picture, const std::string& address);

    Runtime::Weak<Attempt> attempt; // the one under way
    int repeat_count = 0;
};

} // namespace Velm
