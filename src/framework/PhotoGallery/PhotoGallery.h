#pragma once

#include "core/UI/ScrollPane.h"
#include "framework/PhotoGallery/PhotoGalleryCard.h"

#include <string>
#include <vector>

namespace Velm::Kivoro
{

class PlayObj;
class TemplateData;

/// Takes a photo of what the child has made, keeps it on the device, and shows it at the end of a strip of
/// the earlier ones.
///
///     photo_gallery = Make<PhotoGallery>();
///     photo_gallery->Init(template_data);
///     ...
///     Add(photo_gallery);
///     photo_gallery->ShowGallery(0, photo_frame);
///
/// The scene offers it touches and updates it. Without room on the device it stays disabled and does nothing.
class PhotoGallery : public Runtime::Clip
{
public:
    enum // `state`
    {
        STAT_DISABLED,
        STAT_ENABLED,
        STAT_DELETING, // a card falls out
        STAT_SHARING   // the application is in the background
    };
    enum
    {
        APP_BACKGROUND,
        APP_FOREGROUND
    };
    static constexpr int MAX_PHOTOS = 30; // of a scene; a new one takes the place of the oldest

    explicit PhotoGallery(const Runtime::Symbol& art = Runtime::Symbol::Named(SYMBOL));
    static constexpr const char* SYMBOL = "Velm.Kivoro.PhotoGallery";

    void Init(const Runtime::Ref<TemplateData>& scene); // loads the photos of that scene
    /// The photo shows what lies in the frame, upright. Without one it is the right part of the screen, or
    /// that much further left.
    void ShowGallery(double x_offset = 0, const Runtime::Ref<PlayObj>& frame = nullptr);
    /// In place of the two above: the photos of the whole branch.
    void ShowAllPhotos(const Runtime::Ref<TemplateData>& scene);

    bool CheckTouch(const Runtime::Ref<InputPoint>& touch);
    void Update(double dt);
    void SetAppState(int app_state);

    std::string SaveImage(const Runtime::Picture& picture); // its file; "" when it is not saved
    void LoadImage(const std::string& file);
    void DeleteImage(int index);

    int state = STAT_DISABLED;
    bool show_only_first_photo = false;                 // the new one without the strip
    bool is_showing = false;                            // a new one
    std::vector<Runtime::Ref<PhotoGalleryCard>> photos; // the oldest first
    const Runtime::Ref<Clip> bg_mask;
    Runtime::Ref<Container> cont; // the strip, once it is shown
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
    double photo_width = 0;  // of a card in the strip
};

} // namespace Velm::Kivoro
