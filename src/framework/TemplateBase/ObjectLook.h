#pragma once

#include "data/TemplateSettings/SettingData.h"

#include <string>
#include <vector>

namespace Velm::Kivoro
{

class PlayObj;
class Resource;

/// What a scene object shows: a picture, a vector clip or a skeleton, which frame or animation of it, and how
/// earlier scenes and status bars choose among them.
///
/// A vector clip has a frame for each label, and on it a clip of its own that plays the animation.
class ObjectLook
{
public:
    explicit ObjectLook(PlayObj& object);

    void ReadSettings(const SettingDataList& settings);
    void SetImage(const Runtime::Ref<Resource>& resource);
    void SetAlignment(int alignment);

    /// Chooses frame, animation and image by the scenes that have been started.
    void InitChangeFrame();
    void ChangeImageOnStatusChange();
    void ReplaceDragonBonesTexture(); // by the next of the skeleton's skins

    // Animations of the image. A keyword stands for the labels or animations that settings map to it.
    bool PlayObjectAnimation(const std::string& keyword);
    void PlayObjectIdleAnimation();
    bool PlayFrameByLabel(const std::string& label, int frame, bool loop);
    void StopFrameByLabel(const std::string& label);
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
    PlayObj& object;
};

} // namespace Velm::Kivoro
