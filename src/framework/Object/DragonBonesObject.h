#pragma once

#include "runtime/display/Container.h"
#include "runtime/skeleton/Armature.h"
#include "runtime/skeleton/Skeleton.h"

#include <string>
#include <utility>
#include <vector>

namespace Velm
{
class VelmSound;
}

namespace Velm::Kivoro
{

class Resource;

/// A skeleton in a scene: one armature that plays, sounds, and shows in its slots what the child has made and
/// how things stand. Without an armature everything does nothing and answers with nothing.
///
/// The lines of a package say what its slots show:
/// - smart lines, "mask_owl 306683 remove": the picture drawn into a smart object lies over the slot's own,
///   stands in its place ("remove") or is painted onto the sheet ("mesh")
/// - status lines, "eyes hunger;": of the slot's displays "hunger0" to "hunger2" the one for the state of
///   that status bar
class DragonBonesObject : public Runtime::Container
{
public:
    using Lines = std::vector<std::string>;

    explicit DragonBonesObject(const std::string& skeleton_json = "", const std::string& atlas_json = "",
                               const Runtime::Ref<Runtime::Picture>& texture = nullptr,
                               const Lines& smart_lines = {}, const Lines& status_lines = {},
                               const std::string& armature_name = "");

    /// Builds the armature from data that was read before. Its default animation begins.
    void CreateNewDragonBonesObject(const Runtime::Ref<Runtime::Skeleton>& factory,
                                    const Runtime::Ref<Runtime::Picture>& texture,
                                    const Lines& status_lines = {}, const std::string& armature_name = "");

    /// Makes it move. The clock is emptied at each scene start.
    void AddToWorldClock();

    /// Fades an animation in, by default as often as the skeleton says. False when there is none of that
    /// name.
    bool PlayAnimationByKeyword(const std::string& name, double fade_in = Runtime::AnimationPlayer::OWN_FADE,
                                int play_count = Runtime::AnimationPlayer::OWN_COUNT);
    /// The same by its place in the list, without end. An unknown one changes nothing.
    void PlayAnimationById(int index, double fade_in = Runtime::AnimationPlayer::OWN_FADE,
                           int play_count = Runtime::AnimationPlayer::FOREVER);
    std::string PlayLastAnimation(); // its name, "" when there was none
    bool IsPlaying() const;
    bool AnimationIsPlaying(const std::string& name) const; // the last one started
    void StopAnimation(const std::string& name = "");       // the last one started for ""
    void ResumeAnimation(const std::string& name = "");     // from where it was stopped

    int AnimationsCount() const;
    std::string LastAnimationName() const;
    const std::vector<std::string>& AnimationNames() const;

    /// Sounds that animations have started. With `hold_off` no new ones begin until `ResumeSounds`.
    void StopSounds(bool hold_off = true);
    void PauseSounds(bool hold_off = true);
    void ResumeSounds();
    void PlaySound(const std::string& event); // as an animation does

    /// Takes all pictures from another sheet with the same regions.
    void ReplaceTexture(const Runtime::Ref<Runtime::Picture>& texture);
    void InitSmart(); // what the smart lines say
    /// What the status lines say, as the bars stand now; without lines its own.
    void InitStatus(const Lines& lines = {});
    void SetSlotDisplayIndex(); // the same again, over what an animation has chosen since
    void IvalidUpdate();        // draws all slots anew

    Runtime::Ref<Runtime::Armature> armature;
    Runtime::Ref<Runtime::Skeleton> factory; // shared by all objects of one package
    int current_animation_id = 0;            // the last one played by its place in the list
    bool on_hold_anim_is_playing = false;
    Lines dragon_bones_smart_info;
    Lines dragon_bones_status_info;

    std::vector<std::string> sound_events; // that its animations can start, each once
    /// What sounds at which event; the owner fills it.
    std::vector<std::pair<std::string, Runtime::Ref<VelmSound>>> sounds;

protected:
    ~DragonBonesObject() override;

private:
    void ReadSoundEvents();
    Runtime::Slot* FindSlot(const std::string& name) const;
    void PaintOntoSheet(const Runtime::Rect& region, const Runtime::Ref<Runtime::Picture>& picture);
    static void PutIntoSlot(Runtime::Slot& slot, Resource& smart, bool keep_own);

    Runtime::Ref<Runtime::Picture> original_texture; // that of the package
    std::vector<std::pair<Runtime::Slot*, int>> status_displays;
    std::vector<Runtime::Ref<VelmSound>> active_sounds; // that have been started
    bool do_not_play_sounds = false;
};

} // namespace Velm::Kivoro
