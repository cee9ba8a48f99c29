#pragma once

#include "framework/ObjectKinds/PlayPhotoFrame.h"
#include "framework/SceneButtons/PlayButton.h"

namespace Velm::Kivoro
{

class TemplatePlay;

/// Lets a scene end with a photo of what the child has made. It looks after the photo button, the back button
/// and the photo frame, and opens the scene's `photo_gallery`. The scene has it as a member:
///
///     , photo(*this)                        // in the constructor
///     else if (!photo.InitObject(xml))      // in `InitObject`
///     photo.Init();                         // in `Init`, after the base class
///     if (photo.IsAskedFor())               // in `Update`, which also updates `photo_gallery`
///         photo.TakeSnapShot();
///     if (photo.btn_back->Clicked())
///         state = STAT_FAILED;
///
/// The scene's clip needs `btn_next`, `btn_take_photo` ("SceneButtonPhoto") and `btn_back`
/// ("SceneButtonBack"), and its kinds file `with="photo"`.
class PhotoView
{
public:
    /// How far a photo without a frame is shifted to the left in scenes that have no panel.
    static constexpr double MIDDLE_OFFSET = 162;

    /// Hides both buttons, and aligns them to the edges of the screen.
    explicit PhotoView(TemplatePlay& scene);

    /// Builds the element and returns true if it is a photo frame.
    bool InitObject(const Runtime::Xml& xml);
    /// Creates the scene's gallery, reads "click_to_complete" and shows the photo button if that is on.
    void Init();

    /// Returns true once for each click on the photo button.
    bool IsAskedFor();
    /// Takes and saves the photo, and shows it in the gallery with the next and back buttons on top. The
    /// scene hides its own controls first. `x_offset` is used only if there is no frame.
    void TakeSnapShot(double x_offset = MIDDLE_OFFSET);
    /// Gives a touch to the next button, the back button or the gallery, whichever it hits first.
    void CheckTouch(const Runtime::Ref<InputPoint>& touch);

    const Runtime::Ref<PlayButton> btn_take_photo;
    const Runtime::Ref<PlayButton> btn_back;
    Runtime::Ref<PlayPhotoFrame> photo_frame; // the last one of the scene, or null
    bool click_to_complete = false;           // photo mode
    bool photo_taken = false;

private:
    TemplatePlay& scene;
};

} // namespace Velm::Kivoro
