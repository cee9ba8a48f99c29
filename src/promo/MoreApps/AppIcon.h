#pragma once

#include "promo/MoreApps/EggIcon/EggIcon.h"
#include "promo/MoreApps/Records.h"

#include "runtime/display/TextField.h"

namespace Velm::Quibbo::MoreApps
{

/// What a tile shows. Its origin is the top-left corner of a square picture.
class AppIconObj : public Runtime::Clip
{
public:
    explicit AppIconObj(const Runtime::Symbol& art); // shows only the placeholder

    const Runtime::Ref<Runtime::TextField> t_title;
    const Runtime::Ref<Runtime::DisplayObject> default_icon;
    const Runtime::Ref<Runtime::DisplayObject> download_icon;
    const Runtime::Ref<Runtime::DisplayObject> play_video;
    const Runtime::Ref<Runtime::DisplayObject> new_obj;
    const Runtime::Ref<Runtime::Clip> delete_obj;
};

/// The tile of one game or video, with its badges. Its origin is the middle of the picture's top edge.
///
/// Once it has begun to hatch, nothing but `Show` after the hatching changes its state.
class AppIcon : public Runtime::Clip
{
public:
    enum
    {
        STAT_WAITING, // for `Init`
        STAT_LOADING,
        STAT_READY,
        STAT_OVER,    // pressed
        STAT_CLICKED, // for one update
        STAT_DELETE_MODE,
        STAT_DELETED, // its delete badge was tapped
        STAT_DELETE_ANIM_OUT,
        STAT_DELETE_OUT, // its delete badge has closed
        STAT_MOVING,
        STAT_HATCHING,
        STAT_HATCHED
    };
    static constexpr double ICON_SIZE = 128;
    static constexpr double VIDEO_WIDTH = 170;

    explicit AppIcon(const Runtime::Symbol& art);

    /// An active tile reports a view of its icon, where the app has several to compare.
    void Init(const Runtime::Ref<AppData>& app, bool active = true);
    void Show(); // ends a press, a move or delete mode, and brings the badges up to date
    void ShowNew(bool in_egg = false);
    void Move(Runtime::Point target); // ignored during a move
    void ShowDelete(bool show = true);
    void EndDeleteMode(); // at once; a move goes on
    void Delete();        // the app's files

    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    void Update(double dt);
    bool HasPicture() const { return bool(picture); }

    int state = STAT_WAITING;
    Runtime::Ref<AppData> data;
    bool disabled = false; // the list hides it
    bool in_egg = false;
    const Runtime::Ref<AppIconObj> obj;

private:
    bool IsHatching() const { return state == STAT_HATCHING || state == STAT_HATCHED; }
    void PlacePicture();
    void ShowBadges();
    void HideDeleteBadge();
    void PutIntoEgg();
    void UpdatePress(double dt);
    void Tap();
    void StartHatching();
    void UpdateHatching();

    const uint32_t text_color_default;
    const Runtime::Point original_pos; // of the content
    Runtime::Point pos_in_egg;
    Runtime::Ref<Runtime::Bitmap> picture;
    Runtime::Ref<EggIcon::EggHatching> egg;
    Runtime::Ref<InputPoint> touch;
    bool is_on_badge = false; // it began on the delete badge
    double time_out = 0;      // seconds since the press began
    Glide glide;
};

} // namespace Velm::Quibbo::MoreApps
