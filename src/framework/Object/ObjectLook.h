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

/// What a scene object shows: a picture, a vector clip or a skeleton, which frame or animation of it, and how
/// earlier scenes and status bars choose among them.
///
/// A vector clip has a frame for each label, and on it a clip of its own that plays the animation.
class ObjectLook
{
public:
    explicit ObjectLook(PlayObj& object);
    ~ObjectLook();

    void ReadFrameChanges(const SettingDataList& settings);
    void ReadAnimations(const SettingDataList& settings); // once it has its image
    void ReadSceneChoices(const SettingDataList& settings);
    void ReadStatusImages(const SettingDataList& settings);
    void TransferAnimations(const SettingDataList& settings); // those of the image, in the next scene

    void SetImage(const Runtime::Ref<Resource>& resource); // none leaves what is shown
    void RemoveImage();
    /// Notes that the image is a vector clip, if it is. One with labels waits on its first frame.
    void PrepareClip();
    void SetAlignment(int alignment);
    void AlignAsSet();                         // as the object's settings say
    Runtime::Point GetCollisionBounds() const; // the image's size at the object's resting scale

    /// Chooses frame, animation and image by the scenes that have been started.
    void InitChangeFrame();
    void ChangeImageOnStatusChange();
    void ReplaceDragonBonesTexture(); // by the next of the skeleton's skins

    // Animations of the image. A keyword stands for the labels or animations that settings map to it.
    bool PlayObjectAnimation(const std::string& keyword);
    void PlayObjectIdleAnimation();
    bool PlayFrameByLabel(const std::string& label, int frame, bool loop);
    void StopFrameByLabel(std::string label);
    bool FrameIsPlaying(const std::string& label = ""); // with a label: that one is shown
    void StopFrame();

    struct Mapping
    {
        std::string keyword;
        std::string animation; // a frame label, or a skeleton's animation
    };
    std::vector<Mapping> swf_frames;              // of a vector clip
    std::vector<Mapping> dragon_bones_animations; // of a skeleton

    Runtime::Ref<Resource> original_res; // shown first, and again when no status bar asks for another
    std::string playing_label;           // "" when nothing was started
    std::string playing_keyword;         // of a skeleton
    std::string last_played_keyword;     // of a vector clip: idle, click, correct or wrong
    std::string last_click_label;        // its label, to which the image goes back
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
    double frame_timeout = 0; // minutes after a scene's start, until the first frame is shown again
    std::vector<SceneAnimation> change_animation_on_scene;
    std::vector<SceneImage> image_change_on_scene_complete;
    std::vector<LateAnimation> animation_after_time;
    std::vector<StatusImage> change_image_depending_on_status;
    size_t dragon_bones_texture_id = 0;
};

} // namespace Velm::Kivoro
