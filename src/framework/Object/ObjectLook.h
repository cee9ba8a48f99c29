#pragma once

#include "data/TemplateSettings/SettingData.h"

#include "runtime/display/Clip.h"

#include <string>
#include <vector>

namespace Velm::Kivoro
{

class PlayObj;
class Resource;
class SettingDataList;

/// The part of a `PlayObj` that manages its image: a picture, a vector clip or a skeleton. It chooses the
/// frame or animation to show, which may depend on earlier scenes and on status bars.
///
/// A vector clip has one frame for each label. That frame holds a nested clip, which plays the animation.
class ObjectLook
{
public:
    explicit ObjectLook(PlayObj& object);
    ~ObjectLook();

    void ReadFrameChanges(const SettingDataList& settings);
    void ReadAnimations(const SettingDataList& settings); // call after the image is set
    void ReadSceneChoices(const SettingDataList& settings);
    void ReadStatusImages(const SettingDataList& settings);
    /// Switches to the next scene's animations of the image when the object is carried over.
    void TransferAnimations(const SettingDataList& settings);

    void SetImage(const Runtime::Ref<Resource>& resource); // null keeps the current image on screen
    void RemoveImage();
    /// The factor that keeps an object's size when one image replaces another. Skeletons are always made at
    /// full size, and pictures at the branch's scale.
    static double ScaleChange(const Runtime::Ref<Resource>& from, const Resource& to);
    /// Sets the object's `is_type_swf` if its image is a vector clip. A clip with labels is stopped on frame
    /// 1.
    void PrepareClip();
    void SetAlignment(int alignment);
    /// Applies the object's "align_to_screen" setting.
    void AlignAsSet();
    /// Returns the image's width and height at the object's resting scale.
    Runtime::Point GetCollisionBounds() const;

    /// Chooses the frame, animation and image according to which scenes the player has started, and when.
    void InitChangeFrame();
    void ChangeImageOnStatusChange();
    /// Switches to the skeleton's next skin.
    void ReplaceDragonBonesTexture();

    // Animations of the image. The object's settings map a keyword to frame labels or skeleton animations;
    // the seeded random generator picks one of them.
    bool PlayObjectAnimation(const std::string& keyword);
    void PlayObjectIdleAnimation();
    bool PlayFrameByLabel(const std::string& label, int frame, bool loop);
    void StopFrameByLabel(std::string label);
    /// With a label, returns whether the vector clip is on that label. Without one, returns whether its
    /// nested clip has frames left to play. Side effect: rewinds a click, correct or wrong animation that has
    /// finished.
    bool FrameIsPlaying(const std::string& label = "");
    void StopFrame();

    struct Mapping
    {
        std::string keyword;
        std::string animation; // a frame label, or a skeleton's animation
    };
    std::vector<Mapping> swf_frames;              // used if the image is a vector clip
    std::vector<Mapping> dragon_bones_animations; // used if the image is a skeleton

    Runtime::Ref<Resource> original_res; // the first image; restored when no status bar selects another
    std::string playing_label;           // "" when nothing was started
    std::string playing_keyword;         // the keyword that a skeleton is playing
    std::string last_played_keyword;     // the last idle, click, correct or wrong keyword of a vector clip
    std::string last_click_label;        // the label played for it, which is rewound afterwards
    int current_child_frame = 0;
    int total_child_frames = 0;

private:
    struct SceneAnimation
    {
        int scene_id;
        std::string animation;
    };
    struct SceneImage
    {
        int image_id;
        std::vector<int> scene_ids; // all must have been started
    };
    struct LateAnimation
    {
        std::string animation;
        double minutes;
    };
    struct StatusImage
    {
        int image_id;
        std::string bar_id;
        double threshold;
    };

    Runtime::Ref<Runtime::Clip> ImageClip() const;
    void ChooseFrame();
    void ChooseAnimation();
    void ChooseImage();
    void ChooseLateAnimation();
    void PlayOnClip(const std::string& keyword);
    bool PlayOnSkeleton(const std::string& keyword);
    void PlayLabel(Runtime::Clip& clip, const std::string& label);
    bool PlayClipLabel(const std::string& label, int frame);
    bool ShouldStartNewAniByKeyword(const std::vector<Mapping>& rows, const std::string& keyword) const;
    Runtime::Ref<Runtime::Clip> LabelledClip(const std::string& operation) const;

    PlayObj& object;
    std::vector<SettingData::ChangeFrame> change_frame_values;
    double frame_timeout = 0; // minutes from a scene's start until frame 1 is shown again
    std::vector<SceneAnimation> change_animation_on_scene;
    std::vector<SceneImage> image_change_on_scene_complete;
    std::vector<LateAnimation> animation_after_time;
    std::vector<StatusImage> change_image_depending_on_status;
    size_t dragon_bones_texture_id = 0;
};

} // namespace Velm::Kivoro
