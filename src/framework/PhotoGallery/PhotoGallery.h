#pragma once

#include "core/UI/ScrollPane.h"
#include "framework/PhotoGallery/PhotoGalleryCard.h"

#include <string>
#include <vector>

namespace Velm::Kivoro
{

class PlayObj;
class TemplateData;

/// Takes a photo of what the child has made, saves it on the device, and shows it at the end of a strip of
/// earlier photos.
///
///     photo_gallery = Make<PhotoGallery>();
///     photo_gallery->Init(template_data);
///     ...
///     Add(photo_gallery);
///     photo_gallery->ShowGallery(0, photo_frame);
///
/// The scene passes it touches and updates it. If the device has no free space, the gallery stays disabled
/// and does nothing.
class PhotoGallery : public Runtime::Clip
{
public:
    enum // `state`
    {
        STAT_DISABLED,
        STAT_ENABLED,
        STAT_DELETING, // a deleted card is falling off the screen
        STAT_SHARING   // the application is in the background
    };
    enum
    {
        APP_BACKGROUND,
        APP_FOREGROUND
    };
    static constexpr int MAX_PHOTOS = 30; // per scene; a new photo then replaces the oldest

    explicit PhotoGallery(const Runtime::Symbol& art = Runtime::Symbol::Named(SYMBOL));
    static constexpr const char* SYMBOL = "Velm.Kivoro.PhotoGallery";

    void Init(const Runtime::Ref<TemplateData>& scene); // loads the photos of that scene
    /// Takes a photo of the area inside `frame`, rotated upright, and shows it. Without a frame it takes the
    /// right part of the screen, shifted left by `x_offset`.
    void ShowGallery(double x_offset = 0, const Runtime::Ref<PlayObj>& frame = nullptr);
    /// Shows the photos of the whole branch. Use it instead of `Init` and `ShowGallery`.
    void ShowAllPhotos(const Runtime::Ref<TemplateData>& scene);

    bool CheckTouch(const Runtime::Ref<InputPoint>& touch);
    void Update(double dt);
    void SetAppState(int app_state);

    /// Saves a photo and returns its path, or "" if it could not be saved.
    std::string SaveImage(const Runtime::Picture& picture);
    void LoadImage(const std::string& file);
    void DeleteImage(int index);

    int state = STAT_DISABLED;
    bool show_only_first_photo = false;                 // show the new photo without the strip
    bool is_showing = false;                            // a new photo is being shown
    std::vector<Runtime::Ref<PhotoGalleryCard>> photos; // oldest first
    const Runtime::Ref<Clip> bg_mask;
    Runtime::Ref<Container> cont; // the strip; null until it is shown
    Runtime::Ref<ScrollPane> scroll_pane;

private:
    void Clear();
    Runtime::Ref<Runtime::Picture> Snapshot(double x_offset, const Runtime::Ref<PlayObj>& frame);
    void MakeRoomFor(const std::string& file);
    void OpenStrip();
    void LayOutCards(int gaps);
    void StartScrolling();
    void RemoveFallenCards();

    std::string images_path; // the scene's folder
    double photo_width = 0;  // the width of a card in the strip
};

} // namespace Velm::Kivoro
