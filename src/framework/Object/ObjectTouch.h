#pragma once

#include "core/Input/InputPoint.h"
#include "data/TemplateSettings/SettingData.h"

#include <string>
#include <vector>

namespace Velm::Kivoro
{

class PlayObj;
class SettingDataList;

/// How a scene object takes a touch: press, hold, release, the click and what it does to other objects, and
/// the link that a tap follows.
class ObjectTouch
{
public:
    static constexpr double CLICK_DISTANCE = 45; // that a click's path may not reach

    explicit ObjectTouch(PlayObj& object);

    void ReadLinks(const SettingDataList& settings); // to other objects
    void ReadSceneLinks(const SettingDataList& settings);
    void ReadAddress(const SettingDataList& settings);
    void ReadBlocks(const SettingDataList& settings);

    int TestTouch(const Runtime::Ref<InputPoint>& touch);
    int TestLock(const Runtime::Ref<InputPoint>& touch) const; // how well it hits the lock that is shown
    bool IsShown() const; // neither hidden, nor faded out by its show or hide animation
    void SetTouch(const Runtime::Ref<InputPoint>& touch);
    void Update();    // follows the touch that it holds
    void DropTouch(); // and ends what is left of its hold
    void Click();
    bool CanGoToLink();
    void GoToLink();

    void PlayTouchStartAnim();
    void PlayTouchStartSound();
    void PlayTouchEndAnim();
    void PlayTouchEndSound();
    void PlayClickAnim();
    /// A setting may be deaf to touches of this kind.
    bool TouchIsBlockedForSetting(const std::string& keyword) const;

    bool simulated_touch = false;        // the held touch was passed on by another object
    Runtime::Ref<InputPoint> test_touch; // the last one offered to a skeleton, which may be a brush

    // Other objects that a touch of this one reaches: ids as settings have them, then the objects, which the
    // scene finds
    std::vector<OptionalText> send_touch_to_objects;
    std::vector<Runtime::Weak<PlayObj>> objects_links;

    struct ShowOrHide
    {
        std::string id;
        bool show;
        Runtime::Weak<PlayObj> object;
    };
    std::vector<ShowOrHide> show_or_hide_on_click_objs;

    struct WhilePlaying
    {
        std::string animation; // of this object's skeleton
        std::string id;
        Runtime::Weak<PlayObj> object;
    };
    std::vector<WhilePlaying> objects_links_with_animation;

private:
    struct Block
    {
        std::string keyword;
        std::string touch_kind;
    };
    struct LinkWhilePlaying
    {
        int scene_id;
        std::string animation;
    };

    void PassOn(const Runtime::Ref<InputPoint>& touch);
    void Release(const Runtime::Ref<InputPoint>& touch);
    bool IsOnObject(const Runtime::Ref<InputPoint>& touch) const;
    void EndHold();
    void PlayTouchAnim(const char* keyword);
    void ShowOrHideObjects();

    PlayObj& object;
    bool is_holding = false; // a hold has begun and no release has ended it
    std::vector<Block> blocked_touch_settings;
    std::vector<LinkWhilePlaying> link_to_scene_if_playing_anim;
};

} // namespace Velm::Kivoro
