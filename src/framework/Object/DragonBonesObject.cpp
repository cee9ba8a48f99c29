/*
 * Plays a skeleton animation and changes what its slots show. Building it creates the armature,
 * collects the names of its sound events and loops the default animation; without an armature the
 * animation, status and picture methods do nothing. Sound events go from the armature to
 * `PlaySound`, which finds the sounds by name and remembers them, so that they can be stopped,
 * paused and resumed together. `InitStatus` picks slot displays from the status bars, and
 * `InitSmart` puts pictures of resources into slots or onto the sheet, so both must come after the
 * building.
 */
#include "framework/Object/DragonBonesObject.h"

#include "core/Configuration/Config.h"
#include "core/Storage/SavedData.h"
#include "core/VelmSound.h"
#include "data/Resources/ResourceList.h"
#include "framework/CustomStatusBar/GuiStatusBar.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"
#include "runtime/display/Bitmap.h"
#include "runtime/picture/Drawing.h"
#include "runtime/skeleton/SkeletonClock.h"

#include <algorithm>

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

/// A parsed line about a slot. It has at least two words.
struct SlotLine
{
    std::string slot;
    std::string what;
    std::string mode;
};

// Splits "arm 17 mesh" into slot, subject and mode. A missing mode becomes empty, a line of one
// word is dropped, and words after the third are ignored.
std::vector<SlotLine> ReadLines(const DragonBonesObject::Lines& lines)
{
    std::vector<SlotLine> read;
    for (const std::string& line : lines) {
        const std::vector<std::string> words = Text::Split(line, " ");
        if (words.size() >= 2)
            read.push_back({words[0], words[1], words.size() > 2 ? std::string(Text::Trim(words[2])) : ""});
    }
    return read;
}

/// Returns a new picture, `growth` times as large, with this one drawn into it.
Ref<Picture> Redrawn(const Ref<Picture>& picture, double growth, const Matrix& matrix)
{
    auto redrawn = Make<Picture>(picture->Width() * growth, picture->Height() * growth);
    redrawn->Draw(*Make<Bitmap>(picture), matrix);
    return redrawn;
}

/// The picture in the size in which it is painted onto a sheet.
Ref<Picture> FitForSheet(Ref<Picture> picture, int resource_id)
{
    // Assets at half scale are doubled to match the sheet: 100 by 50 becomes 200 by 100.
    if (Config::global_assets_scale == 0.5)
        picture = Redrawn(picture, 2, Matrix().Scale(2, 2));
    const double size = SavedData::Get("resource_" + Numbers::ToText(resource_id) + "_multipler").Real();
    // The canvas keeps its size and the content only moves: at 200 by 100 and 0.5, it goes 50 to
    // the left and 25 up. A size of 0, or of 1 and more, changes nothing.
    if (size < 1 && size != 0)
        picture = Redrawn(
            picture, 1,
            Matrix().Translate(picture->Width() / -2.0 * (1 - size), picture->Height() / -2.0 * (1 - size)));
    return picture;
}

} // namespace

DragonBonesObject::DragonBonesObject(const std::string& skeleton_json, const std::string& atlas_json,
                                     const Ref<Picture>& texture, const Lines& smart_lines,
                                     const Lines& status_lines, const std::string& armature_name)
    : dragon_bones_smart_info(smart_lines)
{
    if (!skeleton_json.empty())
        CreateNewDragonBonesObject(Make<Skeleton>(skeleton_json, atlas_json, texture), texture, status_lines,
                                   armature_name);
}

DragonBonesObject::~DragonBonesObject() = default;

void DragonBonesObject::CreateNewDragonBonesObject(const Ref<Skeleton>& read, const Ref<Picture>& texture,
                                                   const Lines& status_lines,
                                                   const std::string& armature_name)
{
    // Returns before any field is touched, so an armature built earlier stays in use.
    if (!read || read->IsEmpty())
        return;
    factory = read;
    original_texture = texture;
    dragon_bones_status_info = status_lines;
    armature = factory->Build(armature_name);
    // The caller's texture may be another picture than the one the factory holds; the armature
    // must then draw from the caller's.
    if (texture != factory->Sheet())
        armature->SetSheet(texture);
    // Connected before the default animation starts below, so that a sound at its very beginning
    // is heard.
    armature->on_sound.Add(this, &DragonBonesObject::PlaySound);
    Add(armature);
    // An armature of 200 by 100 goes to (100, 50). If it is drawn around its own origin, its top
    // left corner is then at this object's origin.
    armature->SetPosition(armature->Width() / 2, armature->Height() / 2);
    ReadSoundEvents();
    PlayAnimationByKeyword(armature->Player().DefaultName(), AnimationPlayer::OWN_FADE,
                           AnimationPlayer::FOREVER);
}

void DragonBonesObject::AddToWorldClock()
{
    SkeletonClock::Add(armature);
}

// Animations

bool DragonBonesObject::PlayAnimationByKeyword(const std::string& name, double fade_in, int play_count)
{
    return armature && armature->Player().FadeIn(name, fade_in, play_count);
}

void DragonBonesObject::PlayAnimationById(int index, double fade_in, int play_count)
{
    // Without an armature the count is 0, so every index is refused and `current_animation_id`
    // stays unchanged.
    if (index < 0 || index >= AnimationsCount())
        return;
    PlayAnimationByKeyword(AnimationNames()[size_t(index)], fade_in, play_count);
    current_animation_id = index;
}

std::string DragonBonesObject::PlayLastAnimation()
{
    std::string last = LastAnimationName();
    // Loops the animation without end, even if it was first started with a limited play count.
    PlayAnimationByKeyword(last, AnimationPlayer::OWN_FADE, AnimationPlayer::FOREVER);
    return last;
}

bool DragonBonesObject::IsPlaying() const
{
    return armature && armature->Player().IsPlaying();
}

bool DragonBonesObject::AnimationIsPlaying(const std::string& name) const
{
    // Only the last animation counts: an earlier name gives false even while the player is
    // running.
    return IsPlaying() && LastAnimationName() == name;
}

void DragonBonesObject::StopAnimation(const std::string& name)
{
    on_hold_anim_is_playing = false;
    if (armature)
        armature->Player().Stop(name);
}

void DragonBonesObject::ResumeAnimation(const std::string& name)
{
    if (armature)
        armature->Player().Resume(name);
}

int DragonBonesObject::AnimationsCount() const
{
    return int(AnimationNames().size());
}

std::string DragonBonesObject::LastAnimationName() const
{
    return armature ? armature->Player().LastName() : "";
}

const std::vector<std::string>& DragonBonesObject::AnimationNames() const
{
    // The function returns a reference, so the empty list has to outlive the call.
    static const std::vector<std::string> NONE;
    return armature ? armature->Player().Names() : NONE;
}

// Sounds

void DragonBonesObject::ReadSoundEvents()
{
    // Each name is kept once, in the order of first appearance. Without an armature there are no
    // names, so the inner loops never reach the null pointer.
    for (const std::string& name : AnimationNames())
        for (const EventFrame& frame : armature->Player().Find(name)->frames)
            for (const FrameEvent& event : frame.events)
                if (event.kind == FrameEvent::Kind::SOUND &&
                    std::find(sound_events.begin(), sound_events.end(), event.name) == sound_events.end())
                    sound_events.push_back(event.name);
}

void DragonBonesObject::PlaySound(const std::string& event)
{
    // An event that arrives while sounds are held off is dropped, not played later.
    if (do_not_play_sounds)
        return;
    for (const auto& [name, sound] : sounds) {
        if (name != event || !sound)
            continue;
        sound->Play();
        // Listed once however often it plays, so that stopping or pausing calls each sound a
        // single time.
        if (std::find(active_sounds.begin(), active_sounds.end(), sound) == active_sounds.end())
            active_sounds.push_back(sound);
    }
}

void DragonBonesObject::StopSounds(bool hold_off)
{
    // True also mutes later events until `ResumeSounds`; false stops what is playing now and lifts
    // an earlier hold.
    do_not_play_sounds = hold_off;
    for (const Ref<VelmSound>& sound : active_sounds)
        sound->Stop();
}

void DragonBonesObject::PauseSounds(bool hold_off)
{
    do_not_play_sounds = hold_off;
    for (const Ref<VelmSound>& sound : active_sounds)
        sound->Pause();
}

void DragonBonesObject::ResumeSounds()
{
    do_not_play_sounds = false;
    // Neither stopping nor pausing empties the list, so this reaches each sound started so far.
    for (const Ref<VelmSound>& sound : active_sounds)
        sound->Resume();
}

// Slots

void DragonBonesObject::IvalidUpdate()
{
    if (armature)
        armature->RedrawSlots();
}

void DragonBonesObject::ReplaceTexture(const Ref<Picture>& texture)
{
    if (armature)
        armature->SetSheet(texture);
}

void DragonBonesObject::InitStatus(const Lines& lines)
{
    // An empty argument means the lines given when the object was built, so a caller can refresh
    // the displays without knowing them.
    const Lines& used = lines.empty() ? dragon_bones_status_info : lines;
    if (!armature || used.empty())
        return;
    // Drops the choices of an earlier call. The slot pointers stored here belong to the armature
    // and must not be used after it is gone.
    status_displays.clear();
    for (const SlotLine& line : ReadLines(used)) {
        Slot* const slot = armature->FindSlot(line.slot);
        if (!slot || slot->DisplayIndex() < 0)
            continue;
        const size_t end = line.what.find(';');
        const std::string bar = end == std::string::npos ? "" : line.what.substr(0, end);
        // For "energy;" and a status state of 2, the display named "energy2" is chosen. The state
        // is read only here, so a later change shows after another `InitStatus`.
        const std::string display = bar + Numbers::ToText(GuiStatusBar::GetStatusState(bar));
        for (int i = 0; i < slot->DisplayCount(); i++)
            if (slot->DisplayName(i) == display)
                status_displays.emplace_back(slot, i);
    }
    // The clock advances after the scene, so the display chosen by a key frame would show for one frame.
    armature->on_advanced.Add(this, &DragonBonesObject::SetSlotDisplayIndex);
    // Applied at once as well, because the handler waits for the next advance.
    SetSlotDisplayIndex();
    IvalidUpdate();
}

void DragonBonesObject::SetSlotDisplayIndex()
{
    for (const auto& [slot, display] : status_displays)
        slot->SetDisplayIndex(display);
}

void DragonBonesObject::InitSmart()
{
    if (!armature)
        return;
    for (const SlotLine& line : ReadLines(dragon_bones_smart_info)) {
        Slot* const slot = FindSlot(line.slot);
        const Ref<Resource> smart = slot ? ResourceList::GetResource(Numbers::Integer(line.what)) : nullptr;
        if (!smart)
            continue;
        smart->LoadSmartObj(); // for the next object of this package
        // As long as the picture isn't there, the slot keeps its own display.
        if (!smart->new_bitmap_data)
            continue;
        // "mesh" changes the pixels of the sheet, "remove" replaces the slot's own drawing, and
        // any other mode puts the picture on top of it.
        if (line.mode == "mesh")
            PaintOntoSheet(slot->Region(), FitForSheet(smart->new_bitmap_data, smart->id));
        else
            PutIntoSlot(*slot, *smart, line.mode != "remove");
    }
    IvalidUpdate();
}

/// Searches the armature and the armatures nested in its slots.
Slot* DragonBonesObject::FindSlot(const std::string& name) const
{
    // The caller must have checked the armature. Its own slots win over nested ones with the same
    // name, and nested armatures are searched even in displays not shown at the moment.
    if (Slot* const own = armature->FindSlot(name))
        return own;
    for (const std::unique_ptr<Slot>& slot : armature->Slots())
        for (int i = 0; i < slot->DisplayCount(); i++)
            if (const Ref<Armature> nested = slot->NestedArmature(i))
                if (Slot* const found = nested->FindSlot(name))
                    return found;
    return nullptr;
}

/// The sheet is shared, so all other objects of the package show the picture too.
void DragonBonesObject::PaintOntoSheet(const Rect& region, const Ref<Picture>& picture)
{
    if (region.IsEmpty() || !original_texture)
        return;
    // Cleared first, so that no old pixels remain around a picture smaller than the region; a
    // larger one is cut to the region's size.
    original_texture->Fill(region, 0);
    original_texture->Copy(*picture, {0, 0, region.width, region.height}, int(region.x), int(region.y));
    // Makes the armature draw from the painted sheet, even if `ReplaceTexture` had given it
    // another one.
    ReplaceTexture(original_texture);
}

void DragonBonesObject::PutIntoSlot(Slot& slot, Resource& smart, bool keep_own)
{
    const Ref<DisplayObject> picture = smart.GetBitmap();
    if (!picture)
        return;
    const double scale = Config::global_assets_scale;
    // Undoes the global asset scale, as the skeleton has its own size: at 0.5, a scale of 1
    // becomes 2.
    picture->SetScale(picture->ScaleX() / scale, picture->ScaleY() / scale);
    // Done after the scaling, because the width and height used here depend on it. With an offset
    // of 10, a scale of 0.5 and a scaled width of 80, x is 20 - 40 = -20.
    if (smart.center_diff)
        picture->SetPosition(smart.center_diff->x / scale - picture->Width() / 2,
                             smart.center_diff->y / scale - picture->Height() / 2);

    const auto shown = Make<Container>();
    // Only the drawing is copied, not the children of the old display; the picture added next lies
    // above it.
    if (const Ref<DisplayObject> own = keep_own ? slot.Display() : nullptr; own && own->HasDrawing())
        shown->GetDrawing().CopyFrom(own->GetDrawing());
    shown->Add(picture);
    slot.SetDisplay(shown);
}

} // namespace Velm::Kivoro
