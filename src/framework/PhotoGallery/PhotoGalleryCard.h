#pragma once

#include "core/UI/Button.h"
#include "framework/PhotoGallery/ShareButton.h"

#include "runtime/display/Bitmap.h"

#include <string>

namespace Velm::Kivoro
{

/// One photo of the gallery with its file.
class PhotoGalleryCard : public Runtime::Clip
{
public:
    enum // `state`
    {
        STAT_ENABLED,
        STAT_MOVE,   // slides to the right
        STAT_REMOVE, // falls out
        STAT_DELETE, // has fallen out
        STAT_SHARING,
        STAT_LOADING
    };
    static constexpr double SPEED = 2500; // pixels a second
    static constexpr int PHOTO_WIDTH = 765;
    static constexpr int PHOTO_HEIGHT = 768;
    /// Its two looks: in the strip, and as the new photo that flies into the middle of the screen.
    static constexpr const char* STORED = "Velm.Kivoro.PhotoGalleryCardObj";
    static constexpr const char* NEW = "Velm.Kivoro.PhotoGalleryCardAni";

    explicit PhotoGalleryCard(const Runtime::Symbol& art);

    bool Load(const std::string& path);                       // false when there is nothing to decode
    void Show(const Runtime::Ref<Runtime::Picture>& picture); // as large as it fits
    void Move(double x);
    void Remove();
    void Update(double dt);

    bool IsLeaving() const { return state == STAT_REMOVE || state == STAT_DELETE; }

    int state = STAT_ENABLED;
    std::string file; // "" when it has none
    Runtime::Ref<Runtime::Bitmap> image;
    double pos_x = 0; // where it slides to
    const Runtime::Ref<Container> mc_photo;
    const Runtime::Ref<Button> delete_btn;
    const Runtime::Ref<ShareButton> share_btn;

private:
    void LoadComplete(const Runtime::Ref<Runtime::Picture>& picture);
};

} // namespace Velm::Kivoro
