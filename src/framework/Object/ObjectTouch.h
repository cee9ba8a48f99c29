#pragma once

#include "core/Input/InputPoint.h"
#include "data/TemplateSettings/SettingData.h"

#include <string>
#include <vector>

namespace Velm::Kivoro
{

class PlayObj;
class SettingDataList;

/// The part of a `PlayObj` that handles touches: press, hold, release and click, their effects on other
/// objects, and the link that a tap follows.
class ObjectTouch
{
public:
    static constexpr double CLICK_DISTANCE = 45; // a finger that travels this far doesn't click

    explicit ObjectTouch(PlayObj& object);

    void ReadLinks(const SettingDataList& settings); // links to other objects
    void ReadSceneLinks(const SettingDataList& settings);
    void ReadAddress(const SettingDataList& settings);
    void ReadBlocks(const SettingDataList& settings);

    int TestTouch(const Runtime::Ref<InputPoint>& touch);
    /// Like `TestTouch`, but tests the object's lock if one is shown.
    int TestLock(const Runtime::Ref<InputPoint>& touch) const;
    /// Returns false if the object is hidden, or faded out by its show or hide animation.
    bool IsShown() const;
    void SetTouch(const Runtime::Ref<InputPoint>& touch);
    /// Call every frame. Handles the release of the touch that the object holds.
    void Update();
    /// Forgets the touch without a click. An object that was still held plays its touch-end animation.
    void DropTouch();
    void Click();
    bool CanGoToLink();
    void GoToLink();

    void PlayTouchStartAnim();
    void PlayTouchStartSound();
    void PlayTouchEndAnim();
    void PlayTouchEndSound();
    void PlayClickAnim();
    /// Returns true if the setting `keyword` is configured to ignore the current kind of touch (direct or
    /// forwarded).
    bool TouchIsBlockedForSetting(const std::string& keyword) const;

    bool simulated_touch = false;        // the current touch was forwarded by another object
    Runtime::Ref<InputPoint> test_touch; // the last touch tested against a skeleton; used to detect brushing

    // Other objects that react when this one is touched. The ids come from the settings; the scene looks up
    // the objects.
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
        std::string animation; // an animation of this object's skeleton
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
    bool is_holding = false;            // true from the press to the release
    Runtime::Weak<InputPoint> released; // the last touch whose release was handled
    std::vector<Block> blocked_touch_settings;
    std::vector<LinkWhilePlaying> link_to_scene_if_playing_anim;
};

} // namespace Velm::Kivoro
