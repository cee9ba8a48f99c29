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

/// An animated skeleton in a scene. It plays animations and their sounds, and its slots can show pictures
/// that the child has made or the state of status bars. Without an armature, operations do nothing and
/// queries return empty values.
///
/// Text lines in the skeleton's package say what the slots show:
/// - A smart line, "mask_owl 306683 remove", names a slot and a smart object. The smart object's picture is
///   shown over the slot's own picture, replaces it ("remove") or is painted onto the sheet ("mesh").
/// - A status line, "eyes hunger;", names a slot and a status bar. The slot shows its display "hunger0",
///   "hunger1" or "hunger2", according to the bar's state.
class DragonBonesObject : public Runtime::Container
{
public:
    using Lines = std::vector<std::string>;

    explicit DragonBonesObject(const std::string& skeleton_json = "", const std::string& atlas_json = "",
                               const Runtime::Ref<Runtime::Picture>& texture = nullptr,
                               const Lines& smart_lines = {}, const Lines& status_lines = {},
                               const std::string& armature_name = "");

    /// Builds the armature from skeleton data that is already parsed, and starts its default animation.
    void CreateNewDragonBonesObject(const Runtime::Ref<Runtime::Skeleton>& factory,
                                    const Runtime::Ref<Runtime::Picture>& texture,
                                    const Lines& status_lines = {}, const std::string& armature_name = "");

    /// Registers the armature with the clock that advances skeletons. The clock is cleared whenever a scene
    /// is created.
    void AddToWorldClock();

    /// Fades in the named animation. By default it repeats as often as the skeleton's data says. Returns
    /// false if there is no such animation.
    bool PlayAnimationByKeyword(const std::string& name, double fade_in = Runtime::AnimationPlayer::OWN_FADE,
                                int play_count = Runtime::AnimationPlayer::OWN_COUNT);
    /// Plays the animation at `index` in `AnimationNames`, by default in a loop. An invalid index is ignored.
    void PlayAnimationById(int index, double fade_in = Runtime::AnimationPlayer::OWN_FADE,
                           int play_count = Runtime::AnimationPlayer::FOREVER);
    /// Restarts the most recent animation in a loop. Returns its name, or "" if there was none.
    std::string PlayLastAnimation();
    bool IsPlaying() const;
    /// Returns true if `name` is the most recently started animation and is still playing.
    bool AnimationIsPlaying(const std::string& name) const;
    void StopAnimation(const std::string& name = "");   // "" means the most recently started one
    void ResumeAnimation(const std::string& name = ""); // continues from where it was stopped

    int AnimationsCount() const;
    std::string LastAnimationName() const;
    const std::vector<std::string>& AnimationNames() const;

    /// Stops the sounds that animations have started. With `hold_off`, no new ones start until
    /// `ResumeSounds`.
    void StopSounds(bool hold_off = true);
    void PauseSounds(bool hold_off = true);
    void ResumeSounds();
    /// Plays the sounds that are bound to an animation's sound event.
    void PlaySound(const std::string& event);

    /// Switches to another sheet, which must have the same regions.
    void ReplaceTexture(const Runtime::Ref<Runtime::Picture>& texture);
    /// Applies the smart lines.
    void InitSmart();
    /// Applies status lines, using the current state of the bars. If `lines` is empty, the package's lines
    /// are used.
    void InitStatus(const Lines& lines = {});
    /// Restores the displays that `InitStatus` chose, since an animation may have changed them.
    void SetSlotDisplayIndex();
    /// Redraws all slots.
    void IvalidUpdate();

    Runtime::Ref<Runtime::Armature> armature;
    Runtime::Ref<Runtime::Skeleton> factory; // shared by all objects of one package
    int current_animation_id = 0;            // the last index given to `PlayAnimationById`
    bool on_hold_anim_is_playing = false;
    Lines dragon_bones_smart_info;
    Lines dragon_bones_status_info;

    std::vector<std::string> sound_events; // the sound events of all animations, without duplicates
    /// The sound to play for each event. The owner fills this in.
    std::vector<std::pair<std::string, Runtime::Ref<VelmSound>>> sounds;

protected:
    ~DragonBonesObject() override;

private:
    void ReadSoundEvents();
    Runtime::Slot* FindSlot(const std::string& name) const;
    void PaintOntoSheet(const Runtime::Rect& region, const Runtime::Ref<Runtime::Picture>& picture);
    static void PutIntoSlot(Runtime::Slot& slot, Resource& smart, bool keep_own);

    Runtime::Ref<Runtime::Picture> original_texture; // the package's sheet
    std::vector<std::pair<Runtime::Slot*, int>> status_displays;
    std::vector<Runtime::Ref<VelmSound>> active_sounds; // the sounds that have been started
    bool do_not_play_sounds = false;
};

} // namespace Velm::Kivoro
