#pragma once

#include "core/Input/InputPoint.h"

#include "runtime/display/Clip.h"
#include "runtime/display/TextField.h"

namespace Velm::Kivoro
{

/// Opens when a status bar is too low for what the player wants, and offers to raise it for coins or a video.
/// The game window owns the only instance and charges `price`. The scene sets the pop-up up and collects
/// `status_amount`:
///
///     PopupStatusNotEnough::status_id = bar->id;
///     PopupStatusNotEnough::status_increase = 30;
///     PopupStatusNotEnough::link_to_scene = bar->scene_link;
///     PopupStatusNotEnough::Show(false);
///     pop_up->ShowPrice(30);
///     pop_up->SetPicture(resource->GetBitmap());
class PopupStatusNotEnough : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_CLOSE_POPUP,
        STAT_INCREASE_WITH_AD,
        STAT_WAITING_FOR_ACTION,
        STAT_VIDEO_AD,
        STAT_INCREASE_WITH_COINS
    };

    explicit PopupStatusNotEnough(const Runtime::Symbol& art);

    /// Opens the pop-up. With `increase_with_ad` it opens only if a video is available.
    static void Show(bool increase_with_ad);
    static void Hide();
    static void Update(double dt);

    // The button shows either a price or a video offer
    void ShowPrice(int coins);
    /// Shows the video offer with `icon`, a new image of the bar's icon. `icon` may be null.
    void ShowVideoOffer(const Runtime::Ref<DisplayObject>& icon);
    /// Shows a picture of what the player wanted. Null keeps the previous picture.
    void SetPicture(const Runtime::Ref<DisplayObject>& picture);

    bool CheckTouch(const Runtime::Ref<InputPoint>& touch);
    /// Handles a tap on the button: starts the video, or accepts the price if one is shown.
    void ShowVideoAd();

    static inline Runtime::Weak<PopupStatusNotEnough> obj;
    static inline int state = STAT_DISABLED;
    static inline int price = 0;           // coins that the player has agreed to pay
    static inline int status_increase = 0; // the amount on offer
    static inline int status_amount = 0;   // the amount granted
    static inline std::string status_id;
    static inline double timer = 0;        // seconds; map links don't reopen the pop-up until it is below 0
    static inline int link_to_scene = -1;  // the scene that the picture links to; -1 or 0 for no link
    static inline bool go_to_link = false; // the player has tapped a picture with a link

    const Runtime::Ref<DisplayObject> btn_close;
    const Runtime::Ref<Container> popup_image;
    const Runtime::Ref<Clip> btn_watch_ad;
    const Runtime::Ref<Container> buy_with_coins; // a child of `btn_watch_ad`
    const Runtime::Ref<Runtime::TextField> t_price;
    const Runtime::Ref<Container> status_image;
    Runtime::Ref<Container> image_cont;
    Runtime::Ref<Container> icon_cont;
    Runtime::Ref<Runtime::Shape> image_mask;

protected:
    ~PopupStatusNotEnough() override;

private:
    static void Forget();
    void ShowFace(int frame);
};

} // namespace Velm::Kivoro
