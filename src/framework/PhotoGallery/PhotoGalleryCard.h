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
    static constexpr double SPEED = 2500; // pixels per second
    static constexpr int PHOTO_WIDTH = 765;
    static constexpr int PHOTO_HEIGHT = 768;
    /// The card's two clips: a photo in the strip, and the new photo that flies to the middle of the screen.
    static constexpr const char* STORED = "Velm.Kivoro.PhotoGalleryCardObj";
    static constexpr const char* NEW = "Velm.Kivoro.PhotoGalleryCardAni";

    explicit PhotoGalleryCard(const Runtime::Symbol& art);

    /// Reads the file and starts decoding it. Returns false if it is empty or can't be read.
    bool Load(const std::string& path);
    /// Shows the picture, scaled to fit the card.
    void Show(const Runtime::Ref<Runtime::Picture>& picture);
    void Move(double x);
    void Remove();
    void Update(double dt);

    bool IsLeaving() const { return state == STAT_REMOVE || state == STAT_DELETE; }

    int state = STAT_ENABLED;
    std::string file; // "" if the photo is not saved
    Runtime::Ref<Runtime::Bitmap> image;
    double pos_x = 0; // the x that it slides to
    const Runtime::Ref<Container> mc_photo;
    const Runtime::Ref<Button> delete_btn;
    const Runtime::Ref<ShareButton> share_btn;

private:
    void LoadComplete(const Runtime::Ref<Runtime::Picture>& picture);
    /// Makes the paper as low as the photo allows.
    void CutPaper();
};

} // namespace Velm::Kivoro
