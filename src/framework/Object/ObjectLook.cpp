/*
 * Controls how an object in play appears: its image, its place on the screen and the animation
 * that runs. Rows read from the settings are kept in lists, which are later searched by animation
 * keyword, by status bar value or by the saved start times of scenes. An image is driven either as
 * a vector clip, whose outer clip rests on a labelled frame while a child clip plays, or as a
 * skeleton with named animations. The image and `is_type_swf` must be in place before the
 * animations are read, because they decide which list is filled.
 */
#include "framework/Object/ObjectLook.h"

#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Math/XorRandom.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "data/AppData/TemplateData.h"
#include "data/ObjectAlign.h"
#include "data/Resources/PictureBudget.h"
#include "data/Resources/ResourceList.h"
#include "data/Resources/ResourceUtils.h"
#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/Object/DragonBonesObject.h"
#include "framework/Object/PlayObj.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"

#include <algorithm>

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

using Keyword = SettingDataList;
using Mappings = std::vector<ObjectLook::Mapping>;

constexpr double SNAP_MARGIN = 10; // from the screen's edge
constexpr double SECONDS_A_MINUTE = 60;

double RealIn(const SettingData& row, std::string_view item)
{
    return Numbers::Or(Numbers::LeadingReal(row.GetValue(item, "")), 0);
}

Mappings ReadMappings(const SettingDataList& settings)
{
    Mappings rows;
    for (const auto& row : settings.GetSettingDataVector("play_anim_from_swf"))
        rows.push_back({row->GetValue("value", ""), row->GetValue("second_value", "")});
    return rows;
}

/// Picks one of the keyword's animations at random.
OptionalText Pick(const Mappings& rows, std::string_view keyword)
{
    const auto fits = [&](const ObjectLook::Mapping& row) { return row.keyword == keyword; };
    const auto count = std::count_if(rows.begin(), rows.end(), fits);
    // Counts the matching rows still to be skipped. With three matches, a draw of 2 passes over
    // the first two and returns the third. The test below checks `fits` first, so other rows do
    // not use up the count.
    int to_pass = count ? XorRandom::Range(0, double(count - 1)) : 0;
    for (const ObjectLook::Mapping& row : rows)
        if (fits(row) && to_pass-- == 0)
            return row.animation;
    return {};
}

/// After these animations a vector clip returns to the animation's start.
bool IsAnswer(std::string_view keyword)
{
    return keyword == Keyword::CLICK_ANI || keyword == Keyword::CORRECT_ANI || keyword == Keyword::WRONG_ANI;
}

/// Returns the child clip that plays the animation of a vector clip's current frame.
Ref<Clip> InnerClip(const Clip& clip)
{
    return clip.First().As<Clip>();
}

bool IsPicture(const Resource& resource)
{
    return resource.format == Resource::FORMAT_PNG || resource.format == Resource::FORMAT_JPG;
}

/// Returns when the scene was last started, in seconds since 1970, or 0 if never.
double StartTime(int scene_id)
{
    // The time is the number after the first comma, so a record "x,1200" gives 1200. A record
    // without a comma counts as never started.
    const std::string& record = SavedData::Get("change_frame_scene_id_" + Numbers::ToText(scene_id)).Text();
    const size_t comma = record.find(',');
    return comma == record.npos ? 0 : Numbers::Or(Numbers::LeadingInteger(record.substr(comma + 1)), 0);
}

template <class Row>
struct Latest
{
    // Points into the vector given to `LatestOf`, so it is valid only while that vector is
    // unchanged. It stays null if no row has a time above 0.
    const Row* row = nullptr;
    double time = 0;
};

/// The first of the rows with the latest time above 0.
template <class Row, class TimeOf>
Latest<Row> LatestOf(const std::vector<Row>& rows, TimeOf time_of)
{
    Latest<Row> latest;
    for (const Row& row : rows)
        if (const double time = time_of(row); time > latest.time)
            latest = {&row, time};
    return latest;
}

template <class Row>
Latest<Row> LatestOf(const std::vector<Row>& rows)
{
    return LatestOf(rows, [](const Row& row) { return StartTime(row.scene_id); });
}

bool HasRunOut(double start, double minutes)
{
    // A limit of 0 or less switches the timeout off. With a start of 1000 and a limit of 2
    // minutes, the result becomes true once the clock has passed 1120.
    return minutes > 0 && double(Data::GetTime()) > start + minutes * SECONDS_A_MINUTE;
}

} // namespace

ObjectLook::ObjectLook(PlayObj& object)
    : object(object)
{
}

ObjectLook::~ObjectLook() = default;

// Settings

void ObjectLook::ReadFrameChanges(const SettingDataList& settings)
{
    change_frame_values = settings.GetChangeFrame(SettingData::CHANGE_FRAME);
    // The second name is a fallback. Rows stored under both names are not merged.
    if (change_frame_values.empty())
        change_frame_values = settings.GetChangeFrame("change_frame_new");
    frame_timeout = settings.GetReal("go_to_first_frame", "value", 0);
}

void ObjectLook::ReadAnimations(const SettingDataList& settings)
{
    animation_after_time.clear();
    for (const auto& row : settings.GetSettingDataVector("play_animation_after_time"))
        animation_after_time.push_back({row->GetValue("value", ""), RealIn(*row, "amount")});

    const Ref<DragonBonesObject>& skeleton = object.dragon_bones_obj;
    // Only the list for the current kind of image is filled. An object with neither a vector clip
    // nor a skeleton gets just the timed animations above.
    if (object.is_type_swf) {
        swf_frames = ReadMappings(settings);
    } else if (skeleton) {
        dragon_bones_animations = ReadMappings(settings);
        // A skeleton starts its first animation by itself, but this one waits for a brush.
        for (const Mapping& row : dragon_bones_animations) {
            if (row.keyword == Keyword::BRUSHING_ANI && row.animation == skeleton->LastAnimationName()) {
                skeleton->StopAnimation(row.animation);
                object.motion.is_brushing = false;
            }
        }
    }
}

void ObjectLook::ReadSceneChoices(const SettingDataList& settings)
{
    if (object.dragon_bones_obj) {
        change_animation_on_scene.clear();
        for (const auto& row : settings.GetSettingDataVector("change_animation_on_scene"))
            change_animation_on_scene.push_back(
                {TemplateData::DecodeSceneID(row->GetValue("value", "")), row->GetValue("second_value", "")});
    }
    if (!object.img_res)
        return;
    image_change_on_scene_complete.clear();
    for (const auto& row : settings.GetSettingDataVector("change_image_on_scene_complete")) {
        SceneImage choice = {ResourceUtils::ParseID(row->GetValue("value", "")), {}};
        // Empty pieces are skipped, so "a;;b;" gives two scenes and a trailing semicolon adds
        // none.
        for (const std::string& scene : Text::Split(row->GetValue("second_value", ""), ";"))
            if (!scene.empty())
                choice.scene_ids.push_back(TemplateData::DecodeSceneID(scene));
        image_change_on_scene_complete.push_back(std::move(choice));
    }
}

void ObjectLook::ReadStatusImages(const SettingDataList& settings)
{
    change_image_depending_on_status.clear();
    for (const auto& row : settings.GetSettingDataVector("change_image_depending_on_status"))
        change_image_depending_on_status.push_back({ResourceUtils::ParseID(row->GetValue("value_1", "")),
                                                    row->GetValue("value_2", ""), RealIn(*row, "value_3")});
}

void ObjectLook::TransferAnimations(const SettingDataList& settings)
{
    const Mappings rows = ReadMappings(settings);
    if (object.is_type_swf) {
        swf_frames = rows;
        const auto goes_on = [&](const Mapping& row) { return row.animation == last_played_keyword; };
        if (last_played_keyword.empty() || std::none_of(rows.begin(), rows.end(), goes_on)) {
            StopFrame();
            object.PlayObjectAnimation(Keyword::APPEAR_ANI);
        }
    }
    if (object.dragon_bones_obj) {
        object.motion.disappear_is_playing = false;
        // The check compares the new rows with the ones in use, so the list may be replaced only
        // after it. Replacing it earlier would compare the new rows with themselves.
        if (ShouldStartNewAniByKeyword(rows, Keyword::APPEAR_ANI)) {
            dragon_bones_animations = rows;
            object.PlayObjectAnimation(Keyword::APPEAR_ANI);
        } else if (ShouldStartNewAniByKeyword(rows, Keyword::IDLE_ANI)) {
            dragon_bones_animations = rows;
            object.PlayObjectIdleAnimation();
        }
        // Creating a scene clears the clock, so a skeleton that is carried over has to be
        // registered again or it would stand still.
        object.dragon_bones_obj->AddToWorldClock();
    }
}

bool ObjectLook::ShouldStartNewAniByKeyword(const Mappings& rows, const std::string& keyword) const
{
    // The answer is false only if this keyword was the last one played and both lists share an
    // animation for it. If the old rows offer "sway" and the new ones "sway" and "jump", the
    // shared "sway" is enough.
    if (last_played_keyword != keyword)
        return true;
    for (const Mapping& known : dragon_bones_animations)
        for (const Mapping& row : rows)
            if (known.keyword == keyword && row.keyword == keyword && known.animation == row.animation)
                return false;
    return true;
}

// The image and its place

double ObjectLook::ScaleChange(const Ref<Resource>& from, const Resource& to)
{
    // The two factors cancel each other out. With an assets scale of 0.5, a picture scaled by 1.2
    // becomes a skeleton at 0.6, and changing back to a picture restores 1.2.
    if (from && IsPicture(*from) && to.format == Resource::FORMAT_DRAGON_BONES)
        return Config::global_assets_scale;
    if (from && from->format == Resource::FORMAT_DRAGON_BONES && IsPicture(to))
        return 1 / Config::global_assets_scale;
    return 1;
}

void ObjectLook::SetImage(const Ref<Resource>& given)
{
    // NOLINTNEXTLINE(performance-unnecessary-copy-initialization)
    const Ref<Resource> resource = given; // a copy, because `given` may refer to a field that changes here
    // This happens before the null check, so a null resource clears `img_res` while the image
    // already shown stays on the object.
    const Ref<Resource> previous = std::exchange(object.img_res, resource);
    // Keeps the first image that was ever set, to which `ChangeImageOnStatusChange` returns when a
    // bar falls below its thresholds.
    if (!original_res)
        original_res = resource;
    if (!resource)
        return;

    // The old scale has to be read before `RemoveImage` clears `image_obj`. The new image takes it
    // over, so a resized object keeps its size factor.
    Point scale = {1, 1};
    if (object.image_obj)
        scale = {object.image_obj->ScaleX(), object.image_obj->ScaleY()};
    RemoveImage();
    const Ref<DisplayObject> image = resource->GetBitmap();
    // The old image is already gone at this point, so a resource that yields no image leaves the
    // object without one.
    if (!image)
        return;
    object.image_obj = image;
    object.dragon_bones_obj = image.As<DragonBonesObject>();
    if (object.dragon_bones_obj)
        object.dragon_bones_obj->InitSmart();

    scale = scale * ScaleChange(previous, *resource);
    image->SetScale(scale.x, scale.y);
    // Centres the image on the shift. An image of 200 by 100 at scale 0.5 is placed 50 to the left
    // of it and 25 above.
    image->SetPosition(object.ImageShift() -
                       Point{resource->img_width * scale.x, resource->img_height * scale.y} * 0.5);
    object.Add(image);
    object.Add(object.obj_effects);
}

void ObjectLook::RemoveImage()
{
    // Each field is cleared before its object is told to leave or stop, and the local reference
    // keeps that object alive until the call has returned.
    if (const Ref<DisplayObject> image = std::exchange(object.image_obj, nullptr))
        image->RemoveFromParent();
    if (const Ref<DragonBonesObject> skeleton = std::exchange(object.dragon_bones_obj, nullptr))
        skeleton->StopAnimation(); // its resource may keep it alive, and its sounds would go on
}

Ref<Clip> ObjectLook::ImageClip() const
{
    // A clip counts only while `is_type_swf` is set, so this one check decides for the methods
    // below whether they take the clip path.
    return object.is_type_swf ? object.image_obj.As<Clip>() : nullptr;
}

void ObjectLook::PrepareClip()
{
    if (!object.img_res || !(object.img_res->type & Resource::TYPE_SWF))
        return;
    // Must be set before `ImageClip` is called, which returns null without it. This method only
    // ever sets the flag, so a caller that changes the image has to reset it first.
    object.is_type_swf = true;
    if (const Ref<Clip> clip = ImageClip(); clip && !clip->Labels().empty())
        clip->GoToAndStop(1);
}

void ObjectLook::AlignAsSet()
{
    // Without the setting, the object's present alignment is the default, and it passes through
    // the same conversion as a stored value.
    const int code = object.settings->GetInt("align_to_screen", "alignment", object.alignment);
    object.SetAlignment(ObjectAlign::ConvertFromOldValue(code));
}

void ObjectLook::SetAlignment(int alignment)
{
    object.alignment = alignment;
    double x = object.transf ? object.transf->pos_x : object.X();
    // The two ALIGN cases move the object relative to where it is, so a second call moves it
    // again. The SNAP cases compute a fixed place from the screen's edge. With a default width of
    // 800, a border of 50 and an object 100 wide, SNAP_RIGHT gives 800 + 50 - 50 - 10 = 790, which
    // puts the object's right side at 840, 10 short of the edge at 850.
    if (alignment == ObjectAlign::ALIGN_LEFT)
        x -= Data::border_x;
    else if (alignment == ObjectAlign::ALIGN_RIGHT)
        x += Data::border_x;
    else if (alignment == ObjectAlign::SNAP_LEFT)
        x = SNAP_MARGIN + object.Width() / 2 - Data::border_x;
    else if (alignment == ObjectAlign::SNAP_RIGHT)
        x = Data::default_width + Data::border_x - object.Width() / 2 - SNAP_MARGIN;
    else
        return;

    // Animations add their offsets to the resting position, so the new x has to go there if the
    // object has one.
    if (object.transf)
        object.transf->SetPos(x, object.transf->pos_y);
    else
        object.SetX(x);
}

Point ObjectLook::GetCollisionBounds() const
{
    if (!object.image_obj)
        return {};
    // The result is a width and a height, not a position. An object with an image must also have
    // `transf` here.
    return {object.image_obj->Width() * object.transf->scale_x,
            object.image_obj->Height() * object.transf->scale_y};
}

void ObjectLook::ReplaceDragonBonesTexture()
{
    if (!object.dragon_bones_obj || !object.img_res || object.img_res->dragon_bones_textures.size() < 2)
        return;
    const auto& skins = object.img_res->dragon_bones_textures;
    // Wraps around: with three skins, 2 is followed by 0.
    const size_t next = (dragon_bones_texture_id + 1) % skins.size();
    if (!PictureBudget::HasRoomFor(skins[next]->Bounds()))
        return;
    // The index moves on only after the memory check, so a switch that was refused tries the same
    // skin again next time.
    dragon_bones_texture_id = next;
    object.dragon_bones_obj->ReplaceTexture(PictureBudget::Copy(*skins[next]));
}

// Changes caused by status bars and earlier scenes

void ObjectLook::ChangeImageOnStatusChange()
{
    if (change_image_depending_on_status.empty() || !object.img_res)
        return;
    const StatusImage* chosen = nullptr;
    bool is_below = false;
    for (const Ref<PlayStatusBar>& bar : GuiStatusBar::status_bars) {
        double best = -1;
        for (const StatusImage& row : change_image_depending_on_status) {
            if (row.bar_id != bar->id)
                continue;
            // Finds the highest threshold that the bar's value exceeds. With thresholds 20 and 60,
            // a value of 70 picks 60, while exactly 60 still picks 20. `best` starts afresh for
            // each bar, so a match on a later bar replaces the choice of an earlier one.
            if (row.threshold > best && bar->value > row.threshold) {
                chosen = &row;
                best = row.threshold;
            }
            is_below = is_below || (!chosen && bar->value < row.threshold);
        }
    }
    if (chosen && chosen->image_id == object.img_res->id)
        return;
    Ref<Resource> image = chosen ? ResourceList::GetResource(chosen->image_id) : nullptr;
    // With thresholds 20 and 60, a value of 10 chooses no row but lies below them, so the first
    // image comes back. If no row was chosen and no value lies below a threshold, the current
    // image stays.
    if (!image && is_below)
        image = original_res;
    if (image && image->id != object.img_res->id)
        object.SetImage(image);
}

void ObjectLook::InitChangeFrame()
{
    if (object.is_type_swf && !ImageClip())
        return;
    // The order sets the priority, since a later step can override an earlier one. `ChooseImage`
    // may replace the skeleton, so the late animation has to be chosen after it to run on the new
    // one.
    ChooseFrame();
    ChooseAnimation();
    ChooseImage();
    ChooseLateAnimation();
}

void ObjectLook::ChooseFrame()
{
    const auto latest = LatestOf(change_frame_values);
    // Frames count from 1, and 0 means that no listed scene has been started. A timeout that has
    // run out takes precedence over the row's own frame.
    const int frame = HasRunOut(latest.time, frame_timeout) ? 1 : latest.row ? latest.row->frame : 0;
    if (const Ref<Clip> clip = ImageClip()) {
        // With rows present, the clip is held on its first frame even if none of their scenes has
        // been started. A frame beyond the end also leads to frame 1, for example 7 in a clip of
        // 5.
        if (!change_frame_values.empty())
            clip->GoToAndStop(1);
        if (frame > 0)
            clip->GoToAndStop(frame > clip->TotalFrames() ? 1 : frame);
    } else if (object.dragon_bones_obj && frame > 0) {
        // Animation indices count from 0, so frame 3 plays the animation at index 2.
        object.dragon_bones_obj->PlayAnimationById(frame - 1);
    }
}

void ObjectLook::ChooseAnimation()
{
    if (const auto latest = LatestOf(change_animation_on_scene); latest.row && object.dragon_bones_obj)
        object.dragon_bones_obj->PlayAnimationByKeyword(latest.row->animation);
}

void ObjectLook::ChooseImage()
{
    const auto latest = LatestOf(image_change_on_scene_complete, [](const SceneImage& row) {
        // A row takes part only when all its scenes have been started, and its time is that of the
        // latest. Start times of 100 and 250 give 250, but 100 and 0 give 0, which `LatestOf`
        // passes over. A row without scenes also gives 0.
        double last = 0;
        for (const int scene_id : row.scene_ids) {
            const double time = StartTime(scene_id);
            if (time <= 0)
                return 0.0;
            last = std::max(last, time);
        }
        return last;
    });
    if (!latest.row || latest.row->image_id <= 0)
        return;
    object.SetImage(ResourceList::GetResource(latest.row->image_id));
    // Reset because the new image may be of another kind. `PrepareClip` sets the flag again if it
    // is a vector clip.
    object.is_type_swf = false;
    PrepareClip();
}

void ObjectLook::ChooseLateAnimation()
{
    if (!object.dragon_bones_obj)
        return;
    const auto latest = LatestOf(change_frame_values);
    // Each row whose time has run out is started in turn, so the last such row in the settings is
    // started last. The time counts from the latest scene in `change_frame_values`, and without
    // one nothing is played.
    for (const LateAnimation& row : animation_after_time)
        if (latest.row && HasRunOut(latest.time, row.minutes))
            object.dragon_bones_obj->PlayAnimationByKeyword(row.animation, AnimationPlayer::OWN_FADE,
                                                            AnimationPlayer::FOREVER);
}

// Animations of the image

bool ObjectLook::PlayObjectAnimation(const std::string& keyword)
{
    if (!object.is_type_swf)
        return object.dragon_bones_obj && PlayOnSkeleton(keyword);
    if (!object.image_obj)
        return false;
    // For a clip the result is true even if no label fits the keyword. For a skeleton it is true
    // only if an animation was found.
    PlayOnClip(keyword);
    return true;
}

void ObjectLook::PlayOnClip(const std::string& keyword)
{
    const Ref<Clip> clip = ImageClip();
    if (!clip)
        return;
    if (const OptionalText label = Pick(swf_frames, keyword)) {
        PlayLabel(*clip, *label);
        // Remembered so that `FrameIsPlaying` can tell when an answer has finished and which label
        // to rewind.
        if (keyword == Keyword::IDLE_ANI || IsAnswer(keyword)) {
            last_played_keyword = keyword;
            last_click_label = *label;
        }
    } else if (keyword == Keyword::APPEAR_ANI) {
        // An object without an appearing animation goes straight to its idle one. The call cannot
        // repeat itself, because the idle keyword has no fallback here.
        playing_label.clear();
        object.PlayObjectAnimation(Keyword::IDLE_ANI);
    }
}

void ObjectLook::PlayLabel(Clip& clip, const std::string& label)
{
    // The outer clip has to move first, because the inner clip is looked up among the children of
    // the frame it now shows.
    clip.GoToAndStop(label);
    if (const Ref<Clip> inner = InnerClip(clip))
        inner->GoToAndPlay(1);
    playing_label = label;
}

bool ObjectLook::PlayOnSkeleton(const std::string& keyword)
{
    const Ref<DragonBonesObject> skeleton = object.dragon_bones_obj;
    const std::string& by_tool = object.motion.brushing_with_tool_anim_keyword;
    if (keyword == Keyword::BRUSHING_ANI && !by_tool.empty()) {
        // Brushing continues where the animation was stopped, so pausing the brush does not send
        // it back to the beginning.
        skeleton->ResumeAnimation(by_tool);
        return true;
    }

    const OptionalText name = Pick(dragon_bones_animations, keyword);
    if (!name) {
        playing_label.clear();
        // A missing disappearing animation leads to the idle one only if nothing is playing, so a
        // running animation is not cut off. The result is false even when the idle animation
        // starts.
        if (keyword == Keyword::APPEAR_ANI || (keyword == Keyword::DISAPPEAR_ANI && !skeleton->IsPlaying()))
            object.PlayObjectAnimation(Keyword::IDLE_ANI);
        return false;
    }

    const bool loops = keyword == Keyword::IDLE_ANI || keyword == Keyword::ON_HOLD_ANI;
    // The custom keyword below is the one case that leaves an animation alone if it is already
    // playing. Other keywords start it again from the beginning.
    if (keyword == Keyword::BRUSHING_ANI)
        skeleton->ResumeAnimation(*name);
    else if (keyword != Keyword::CUSTOM_DRAGON_BONES_ANI_B || !skeleton->AnimationIsPlaying(*name))
        skeleton->PlayAnimationByKeyword(*name, AnimationPlayer::OWN_FADE,
                                         loops ? AnimationPlayer::FOREVER : 1);
    playing_label = *name;
    playing_keyword = keyword;
    if (keyword == Keyword::ON_HOLD_ANI)
        skeleton->on_hold_anim_is_playing = true;
    return true;
}

void ObjectLook::PlayObjectIdleAnimation()
{
    if (object.is_type_swf) {
        const Ref<Clip> clip = ImageClip();
        const Ref<Clip> inner = clip ? InnerClip(*clip) : nullptr;
        // A new idle label starts only when the inner clip has reached its last frame or no label
        // is recorded as playing, so calling this repeatedly does not interrupt an animation.
        if (inner && (inner->IsOnLastFrame() || playing_label.empty()))
            if (const OptionalText label = Pick(swf_frames, Keyword::IDLE_ANI))
                PlayLabel(*clip, *label);
        return;
    }

    const Ref<DragonBonesObject> skeleton = object.dragon_bones_obj;
    // After a disappearing animation the skeleton stays at rest, since an idle animation would
    // bring the object back to life.
    if (!skeleton || skeleton->IsPlaying() || playing_keyword == Keyword::DISAPPEAR_ANI)
        return;
    if (const OptionalText name = Pick(dragon_bones_animations, Keyword::IDLE_ANI)) {
        // The repeat count comes from the skeleton's data here, unlike the endless loop in
        // `PlayOnSkeleton`. When a finite one ends, the next call can pick another.
        skeleton->PlayAnimationByKeyword(*name);
        playing_label = *name;
        object.PlayDragonBonesAnimationForOtherObject(Keyword::IDLE_ANI);
        playing_keyword = Keyword::IDLE_ANI;
    }
}

// By label

bool ObjectLook::PlayFrameByLabel(const std::string& label, int frame, bool loop)
{
    if (object.is_type_swf)
        return PlayClipLabel(label, frame);
    // The last operand is what starts the animation, so it runs only if there is a skeleton and
    // the label is not already recorded as playing.
    if (!object.dragon_bones_obj || playing_label == label ||
        !object.dragon_bones_obj->PlayAnimationByKeyword(label, AnimationPlayer::OWN_FADE,
                                                         loop ? AnimationPlayer::FOREVER : 1))
        return false;
    playing_label = label;
    return true;
}

bool ObjectLook::PlayClipLabel(const std::string& label, int frame)
{
    const Ref<Clip> clip = LabelledClip("PlayObj.PlayFrameByLabel");
    if (!clip || playing_label == label || clip->CurrentLabel() == label)
        return false;
    playing_label.clear();
    for (const Clip::Label& known : clip->Labels()) {
        if (known.name != label)
            continue;
        // A frame of -1 stands for the label's own frame. Other values are used as they are.
        clip->GoToAndStop(frame == -1 ? known.frame : frame);
        if (const Ref<Clip> inner = InnerClip(*clip)) {
            inner->GoToAndPlay(1);
            // Recorded only if there is an inner clip to run. Otherwise the label stays empty,
            // which `PlayObjectIdleAnimation` takes as free to start.
            playing_label = label;
            if (IsAnswer(label))
                last_played_keyword = last_click_label = label;
            break;
        }
    }
    return true;
}

// NOLINTNEXTLINE(performance-unnecessary-value-param): the caller's text may be a field that changes
void ObjectLook::StopFrameByLabel(std::string label)
{
    const Ref<Clip> clip = object.is_type_swf ? LabelledClip("PlayObj.StopFrameByLabel") : nullptr;
    if (!clip)
        return;
    for (const Clip::Label& known : clip->Labels()) {
        if (known.name != label)
            continue;
        clip->GoToAndStop(known.frame);
        if (const Ref<Clip> inner = InnerClip(*clip))
            inner->GoToAndStop(1);
        // `FrameIsPlaying` passes this very field as the label. The loop goes on comparing after
        // the field is cleared, which works because `label` is a copy.
        last_click_label.clear();
    }
}

/// Returns the image if it is a clip with labels, and logs a breadcrumb of what was found.
Ref<Clip> ObjectLook::LabelledClip(const std::string& operation) const
{
    const Ref<Resource>& resource = object.img_res;
    ErrorLog::Trace(operation + (resource ? " resource: " + Numbers::ToText(resource->id) +
                                                ", type: " + Numbers::ToText(int(resource->type))
                                          : " img_res is null"),
                    ErrorLog::BREADCRUMB);
    Ref<Clip> clip = ImageClip();
    if (!clip || clip->Labels().empty())
        return nullptr;
    std::vector<std::string> names;
    for (const Clip::Label& label : clip->Labels())
        names.push_back(label.name);
    ErrorLog::Trace(operation + " labels: " + Text::Join(names, ","), ErrorLog::BREADCRUMB);
    return clip;
}

bool ObjectLook::FrameIsPlaying(const std::string& label)
{
    const Ref<Clip> clip = ImageClip();
    if (!clip || clip->Count() == 0)
        return false;
    // With a label, only the outer clip's position counts, even if the inner clip has already
    // finished.
    if (!label.empty())
        return clip->CurrentLabel() == label;
    const Ref<Clip> inner = InnerClip(*clip);
    if (!inner)
        return false;
    current_child_frame = inner->CurrentFrame();
    total_child_frames = inner->TotalFrames();
    const bool runs = current_child_frame < total_child_frames;
    // The rewind after an answer takes place in this query, so it has to be called without a label
    // for the clip to return to the start. The last frame counts as finished: 12 of 12 gives
    // false.
    if (!runs && IsAnswer(last_played_keyword))
        StopFrameByLabel(last_click_label);
    return runs;
}

void ObjectLook::StopFrame()
{
    if (const Ref<Clip> clip = ImageClip()) {
        clip->Stop();
        // The inner clip is stopped separately, since it was started on its own and carries the
        // visible animation.
        if (const Ref<Clip> inner = InnerClip(*clip))
            inner->Stop();
    } else if (object.dragon_bones_obj) {
        object.dragon_bones_obj->StopAnimation();
    }
}

} // namespace Velm::Kivoro
