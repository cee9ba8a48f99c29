#pragma once

#include "core/Input/InputPoint.h"

#include "runtime/display/Clip.h"
#include "runtime/display/TextField.h"

namespace Velm::Kivoro
{

/// Opens when a status bar is too low for what the player wants, and offers to raise it for coins or a video.
/// The game window has the one clip and takes `price`; the scene prepares it and takes `status_amount`:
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

    static void Show(bool increase_with_ad); // for a video only when there is one
    static void Hide();
    static void Update(double dt);

    // The two faces of its button
    void ShowPrice(int coins);
    void ShowVideoOffer(const Runtime::Ref<DisplayObject>& icon); // a new image of the bar's icon, or none
    void SetPicture(const Runtime::Ref<DisplayObject>& picture);  // of what the player wanted; none keeps it

    bool CheckTouch(const Runtime::Ref<InputPoint>& touch);
    void ShowVideoAd(); // what its button does, on either face

    static inline Runtime::Weak<PopupStatusNotEnough> obj;
    static inline int state = STAT_DISABLED;
    static inline int price = 0;           // that the player has agreed to
    static inline int status_increase = 0; // on offer
    static inline int status_amount = 0;   // granted
    static inline std::string status_id;
    static inline double timer = 0;        // seconds; objects don't ask again before it is below 0
    static inline int link_to_scene = -1;  // behind the picture; -1 and 0 are none
    static inline bool go_to_link = false; // the player has tapped a picture that has one

    const Runtime::Ref<DisplayObject> btn_close;
    const Runtime::Ref<Container> popup_image;
    const Runtime::Ref<Clip> btn_watch_ad;
    const Runtime::Ref<Container> buy_with_coins; // of that button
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
