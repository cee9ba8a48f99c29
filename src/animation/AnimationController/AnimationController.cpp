/*
 * Turns an object's animation settings into running animations and merges their poses into one set
 * of offsets that the object applies to itself. Settings enter through Init or SetAnim, which
 * convert them if needed, fill in defaults and store one animation per field name. Update then
 * advances the playing ones, rebuilds the sums from nothing and shows the resulting frame. Calls
 * by field look the animation up and pass it on, while starting and stopping also handle the
 * single mask that the animations share. Init has to run before frame animations are set, because
 * it picks the clip whose frames they change.
 */
#include "animation/AnimationController/AnimationController.h"

#include "animation/AnimationController/AnimationConverter.h"
#include "animation/AnimationController/AnimationUtils.h"
#include "data/TemplateSettings/SettingDataList.h"
#include "framework/Object/DragonBonesObject.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

using Animation = AnimationController::Animation;
using Fields = AnimationController::Fields;

// The parameters by their names in settings
constexpr std::pair<const char*, double AnimationParameters::*> NUMBERS[] = {
    {"speed", &AnimationParameters::speed},
    {"repeat", &AnimationParameters::repeat},
    {"timeout", &AnimationParameters::timeout},
    {"amount", &AnimationParameters::amount}};
// Points are written as "x,y" in settings. ToPoint reads them and GetAnimValue writes them back in
// the same form.
constexpr std::pair<const char*, Point AnimationParameters::*> POINTS[] = {
    {"anchor", &AnimationParameters::anchor},
    {"direction", &AnimationParameters::direction},
    {"scale", &AnimationParameters::scale}};
// A flag is true only if its text is exactly "1", so "true" counts as false.
constexpr std::pair<const char*, bool AnimationParameters::*> FLAGS[] = {
    {"invert", &AnimationParameters::invert},
    {"bounce", &AnimationParameters::bounce},
    {"random_timeout", &AnimationParameters::random_timeout},
    {"start_timeout", &AnimationParameters::start_timeout}};

// The names that KeywordAffectsProperty accepts, with the bit of `affect` that each one tests.
constexpr std::pair<std::string_view, ObjectAnimation::Affect> PROPERTIES[] = {
    {"alpha", ObjectAnimation::ALPHA}, {"position", ObjectAnimation::POSITION},
    {"scale", ObjectAnimation::SCALE}, {"rotation", ObjectAnimation::ROTATION},
    {"mask", ObjectAnimation::MASK},   {"frame", ObjectAnimation::FRAME}};

/// Parses "x,y". A missing y becomes NaN.
Point ToPoint(const std::string& text)
{
    // For example, "0.5,1" gives {0.5, 1}, while "0.5" gives {0.5, NaN}, so that a later step can
    // tell a missing y from a 0.
    const std::vector<std::string> parts = Text::Split(text, ",");
    return {Numbers::WholeReal(parts[0]), parts.size() > 1 ? Numbers::WholeReal(parts[1]) : Numbers::NONE};
}

/// Returns the setting's value. If it is missing, the animation's default is stored in the setting and
/// returned.
std::string GetSettingValue(SettingData& setting, const char* key, const ObjectAnimation& animation)
{
    const OptionalText value = setting.GetValue(key);
    if (AnimationUtils::ValueExists(value))
        return *value;
    std::string standard = animation.GetDefault(key);
    // This changes the caller's setting, not a copy, which is why the setting is passed as
    // non-const all the way from SetAnim.
    setting.AddValue(key, standard);
    return standard;
}

// Fills the parameters through the member pointers of the three tables. GetAnimValue walks the
// same tables, so a parameter added to one of them can be both read from settings and queried.
AnimationParameters ReadParameters(SettingData& setting, const ObjectAnimation& animation)
{
    AnimationParameters read;
    for (const auto& [key, field] : NUMBERS)
        read.*field = Numbers::WholeReal(GetSettingValue(setting, key, animation));
    for (const auto& [key, field] : POINTS)
        read.*field = ToPoint(GetSettingValue(setting, key, animation));
    for (const auto& [key, field] : FLAGS)
        read.*field = GetSettingValue(setting, key, animation) == "1";
    return read;
}

// Compares whole names. An empty list matches nothing, so the default `except` of the calls on all
// fields leaves no field out.
bool Names(Fields fields, std::string_view name)
{
    return std::find(fields.begin(), fields.end(), name) != fields.end();
}

/// Returns 0 for NaN and the infinities, so that a bad pose adds nothing.
double Finite(double value)
{
    return std::isfinite(value) ? value : 0;
}

} // namespace

// Only a weak reference is held, so the controller doesn't keep its object alive. Methods that
// need the object lock it first and can find it gone.
AnimationController::AnimationController(const Weak<AnimatedObject>& object)
    : object(object)
{
}

// Building

void AnimationController::Init(const Ref<SettingDataList>& settings)
{
    if (!settings || !object)
        return;
    // This must come before the loop, because InitAnim hands `object_child` to each animation it
    // sets up.
    SetChild();
    for (const Ref<SettingData>& setting : *settings) {
        if (!SettingDataList::IsAnimation(setting->keyword))
            continue;
        // The preset is read after SetAnim, so it is the value that the setting has once any
        // conversion is done.
        if (const Animation animation = SetAnim(setting))
            animation->preset_keyword = setting->GetValue("preset");
    }
}

/// Frame animations act on the clip that shows the object's image, or on the object itself if it has no
/// image.
void AnimationController::SetChild()
{
    AnimatedObject& owner = *object.Lock();
    // An image that isn't a Clip makes the cast null. ShowFrame then has no clip to move, and only
    // a skeleton can show the frame.
    object_child = owner.Image() ? dynamic_cast<Clip*>(owner.Image()) : &owner;
}

Animation AnimationController::SetAnimByKeyword(const std::string& field, const std::string& kind)
{
    // The setting holds nothing but the kind, so ReadParameters finds no other values and takes
    // the animation's defaults.
    return SetAnim(Make<SettingData>(field, SettingData::Items{{"keyword", kind}}));
}

Animation AnimationController::SetAnim(const Ref<SettingData>& setting)
{
    // The conversion runs first, so that the comparison below sees the final kind and not the name
    // that was written in the setting.
    if (AnimationConverter::CheckAnimation(*setting))
        AnimationConverter::Convert(object.Lock(), *setting);
    // `setting->keyword` is the field, such as "click_ani", while its value "keyword" is the kind.
    // If the field already holds this kind, that animation is initialised again in place, so
    // references to it elsewhere still point to the field's animation. Another kind gets a new
    // object.
    Animation same = GetByKeyword(setting->keyword);
    if (same && setting->GetValue("keyword") != same->Keyword())
        same = nullptr;
    Animation animation = InitAnim(*setting, same);
    // A null animation is not stored, so an unknown kind leaves the field as it was.
    if (animation)
        Store(setting->keyword, animation);
    return animation;
}

/// Initialises `animation` from the setting, or a new one if it is null.
Animation AnimationController::InitAnim(SettingData& setting, Animation animation)
{
    if (!animation)
        animation = AnimationUtils::GetAnimObj(setting.GetValue("keyword", ""));
    if (animation)
        animation->Init(object.Lock(), object_child.Lock(), ReadParameters(setting, *animation));
    return animation;
}

void AnimationController::Store(const std::string& field, const Animation& animation)
{
    // The animation remembers its field, because TerminateAll and the short form of TransferAnim
    // find the field through `type`.
    animation->type = field;
    for (Field& known : animation_list) {
        // An existing entry is reused even if its animation was removed. Names therefore stay
        // unique, and a field keeps its place in the update order.
        if (known.name == field) {
            known.animation = animation;
            return;
        }
    }
    animation_list.push_back({field, animation});
}

// One frame

void AnimationController::Update(double dt)
{
    // Nothing carries over from the last frame. The sums start at 0, but alpha is a product and
    // has to start at 1.
    x = y = scaleX = scaleY = rotation = 0;
    alpha = 1;
    frame = 0;
    total_activated = total_playing = 0;
    bool has_frame = false;
    for (size_t i = 0; i < animation_list.size(); i++) { // a callback may add fields
        // The copied reference keeps the animation alive through this pass, even if a callback
        // removes it from its field or makes the vector reallocate.
        const Animation animation = animation_list[i].animation;
        if (!animation)
            continue;
        // The flag is cleared before the call, so each request runs once. Preheating comes before
        // the activity test so that whatever it changes already counts in this update.
        if (std::exchange(animation->needs_preheat, false))
            animation->Preheat();
        if (!animation->IsActivated())
            continue;
        ++total_activated;
        // A paused animation that is still active isn't advanced, but its pose is added below, so
        // the object holds its place instead of jumping back.
        if (animation->IsPlaying()) {
            ++total_playing;
            animation->Animate(dt);
        }
        AddPose(*animation);
        has_frame = has_frame || animation->affect & ObjectAnimation::FRAME;
    }
    // Without an active frame animation, `frame` is 0 only by default. Showing it would reset an
    // image whose frame is set elsewhere.
    if (has_frame)
        ShowFrame();
}

// Adds only the properties that the animation affects. Two alphas of 0.5 give 0.25, and two scales
// of 0.1 and 0.2 give 0.3, which the owner applies as a factor of 1.3.
void AnimationController::AddPose(const ObjectAnimation& animation)
{
    const AnimationData& pose = animation.progress;
    if (animation.affect & ObjectAnimation::ALPHA)
        alpha *= Finite(pose.alpha);
    if (animation.affect & ObjectAnimation::ROTATION)
        rotation += Finite(pose.rotation);
    if (animation.affect & ObjectAnimation::POSITION) {
        // The check covers the sum, so a NaN in either part drops both for this axis, while the
        // other axis still counts.
        x += Finite(pose.position.x + animation.position_offset.x);
        y += Finite(pose.position.y + animation.position_offset.y);
    }
    if (animation.affect & ObjectAnimation::SCALE) {
        scaleX += Finite(pose.scale.x);
        scaleY += Finite(pose.scale.y);
    }
    // Frames can't be added sensibly, so the highest one wins: 3 and 7 show 7.
    if (animation.affect & ObjectAnimation::FRAME)
        frame = std::max(frame, pose.frame);
}

void AnimationController::ShowFrame()
{
    const Ref<AnimatedObject> owner = object.Lock();
    if (!owner)
        return;
    // For a skeleton the frame number serves as an animation id. It is played only when the id
    // changes, since a call in each update would keep starting it again.
    if (DragonBonesObject* skeleton = owner->Skeleton()) {
        if (skeleton->current_animation_id != frame)
            skeleton->PlayAnimationById(frame);
        return;
    }
    const Ref<Clip> clip = object_child.Lock();
    if (clip && clip->CurrentFrame() != frame)
        clip->GoToAndStop(frame);
}

void AnimationController::Preheat(Fields except)
{
    // This only marks the animations; Update does the work. Fields in `except` are not preheated,
    // but they still add their poses if they are active.
    ForAll(except, [](const Animation& animation) { animation->needs_preheat = true; });
    Update(0);
}

void AnimationController::PreheatByKeyword(std::string_view field)
{
    if (const Animation animation = GetByKeyword(field))
        animation->needs_preheat = true;
    // The update runs even if the field is empty, so the combined values are fresh either way.
    Update(0);
}

// By field

Animation AnimationController::GetByKeyword(std::string_view field) const
{
    for (const Field& known : animation_list)
        if (known.name == field)
            return known.animation;
    return nullptr;
}

/// Calls `act` on a field's animation and returns its result (true for void). Returns false if the field is
/// empty.
template <class Do>
bool AnimationController::With(std::string_view field, Do&& act) const
{
    // The local reference keeps the animation alive while `act` runs, even if `act` empties the
    // field.
    const Animation animation = GetByKeyword(field);
    if (!animation)
        return false;
    if constexpr (std::is_void_v<decltype(act(animation))>)
        act(animation);
    else
        return act(animation);
    return true;
}

template <class Do>
void AnimationController::ForAll(Fields except, Do&& act)
{
    // Goes by index and copies each reference, because `act` may empty entries, as in
    // TerminateAll, or add new ones. Removal never erases an entry, so the indices stay valid.
    for (size_t i = 0; i < animation_list.size(); i++)
        if (const Animation animation = animation_list[i].animation;
            animation && !Names(except, animation_list[i].name))
            act(animation);
}

bool AnimationController::HasField(std::string_view field) const
{
    return bool(GetByKeyword(field));
}

bool AnimationController::HasAnimInField(std::string_view kind, std::string_view field) const
{
    return With(field, [&](const Animation& animation) { return animation->Keyword() == kind; });
}

bool AnimationController::StartByKeyword(std::string_view field, bool keep_active)
{
    // False can mean an empty field or a disabled animation.
    return With(field, [&](const Animation& animation) { return StartAnimation(animation, keep_active); });
}

bool AnimationController::PlayByKeyword(std::string_view field)
{
    return With(field, [&](const Animation& animation) { return PlayAnimation(animation); });
}

bool AnimationController::PlayAnimationTo(std::string_view field, double point)
{
    return With(field, [&](const Animation& animation) { animation->PlayTo(point); });
}

bool AnimationController::PauseByKeyword(std::string_view field)
{
    return With(field, [&](const Animation& animation) { animation->Pause(); });
}

bool AnimationController::StopByKeyword(std::string_view field, bool force)
{
    return With(field, [&](const Animation& animation) { StopAnimation(animation, force); });
}

void AnimationController::StopMultipleFields(Fields fields)
{
    for (const std::string_view field : fields)
        StopByKeyword(field);
}

bool AnimationController::ForceFinishByKeyword(std::string_view field)
{
    return With(field, [&](const Animation& animation) { ForceFinishAnimation(animation); });
}

bool AnimationController::RemoveByKeyword(std::string_view field)
{
    for (Field& known : animation_list) {
        if (known.name == field && known.animation) {
            // The field is emptied before Terminate runs, so code called from there already finds
            // it empty. The entry itself stays, which keeps loops over the list valid.
            std::exchange(known.animation, nullptr)->Terminate();
            return true;
        }
    }
    return false;
}

void AnimationController::EnableByKeyword(std::string_view field)
{
    With(field, [](const Animation& animation) { animation->enabled = true; });
}

void AnimationController::DisableByKeyword(std::string_view field)
{
    // The flag is tested only when starting or playing, so a running animation goes on.
    With(field, [](const Animation& animation) { animation->enabled = false; });
}

bool AnimationController::LockAnimActive(std::string_view field, bool lock)
{
    return With(field, [&](const Animation& animation) { animation->lock_active = lock; });
}

bool AnimationController::LockAnimPlaying(std::string_view field, bool lock)
{
    return With(field, [&](const Animation& animation) { animation->lock_playing = lock; });
}

bool AnimationController::AssignCallbackByKeyword(std::string_view field,
                                                  const ObjectAnimation::Listener& listener, double point)
{
    return With(field, [&](const Animation& animation) { animation->AddCallback(listener, point); });
}

bool AnimationController::FieldIsPlaying(std::string_view field) const
{
    return With(field, [](const Animation& animation) { return animation->IsPlaying(); });
}

bool AnimationController::FieldIsPaused(std::string_view field) const
{
    return With(field, [](const Animation& animation) { return animation->IsPaused(); });
}

bool AnimationController::FieldIsActive(std::string_view field) const
{
    return With(field, [](const Animation& animation) { return animation->IsActivated(); });
}

bool AnimationController::FieldIsCompleted(std::string_view field) const
{
    const Animation animation = GetByKeyword(field);
    // An empty field counts as completed, so code that waits for it isn't held up. With() would
    // return false here.
    if (!animation)
        return true;
    return animation->bounce ? animation->Completed() <= 0 : animation->Completed() >= 1;
}

bool AnimationController::FieldIsInfinite(std::string_view field) const
{
    return With(field, [](const Animation& animation) { return animation->repeat == 0; });
}

bool AnimationController::KeywordAffectsProperty(std::string_view field, std::string_view property) const
{
    return With(field, [&](const Animation& animation) {
        for (const auto& [name, flag] : PROPERTIES)
            if (name == property)
                return (animation->affect & flag) != 0;
        return false;
    });
}

std::optional<std::string> AnimationController::GetAnimValue(std::string_view field,
                                                             std::string_view key) const
{
    const Animation animation = GetByKeyword(field);
    if (!animation)
        return {};
    // Values come from the animation's current parameters, not from the setting it was made from.
    for (const auto& [name, number] : NUMBERS)
        if (name == key)
            return Numbers::ToText((*animation).*number);
    for (const auto& [name, point] : POINTS)
        if (name == key)
            return Numbers::ToText(((*animation).*point).x) + "," + Numbers::ToText(((*animation).*point).y);
    for (const auto& [name, flag] : FLAGS)
        if (name == key)
            return (*animation).*flag ? "1" : "0";
    return animation->GetDefault(key);
}

// By animation

bool AnimationController::StartAnimation(const Animation& animation, bool keep_active)
{
    if (!animation->enabled)
        return false;
    animation->Start(keep_active);
    // The mask is taken after Start, so it is the one the animation holds once started.
    SetMask(*animation);
    return true;
}

bool AnimationController::PlayAnimation(const Animation& animation)
{
    if (!animation->enabled)
        return false;
    SetMask(*animation);
    animation->Play();
    return true;
}

void AnimationController::PauseAnimation(const Animation& animation)
{
    animation->Pause();
}

void AnimationController::StopAnimation(const Animation& animation, bool force)
{
    // The mask stays under the same condition that makes Stop ineffective: a locked animation
    // stopped without force keeps running and still needs it.
    if (animation->affect & ObjectAnimation::MASK && (force || !animation->lock_active))
        RemoveMask();
    animation->Stop(force);
}

void AnimationController::ForceFinishAnimation(const Animation& animation)
{
    animation->ForceFinish();
    // Update advances only playing animations, so a paused one must play again to reach its end.
    animation->Play();
}

// All fields

void AnimationController::StopAll(Fields except)
{
    ForAll(except, [&](const Animation& animation) { StopAnimation(animation); });
}

void AnimationController::ForceStopAll(Fields except)
{
    ForAll(except, [&](const Animation& animation) { StopAnimation(animation, true); });
}

void AnimationController::PauseAll(Fields except)
{
    ForAll(except, [](const Animation& animation) { animation->Pause(); });
}

void AnimationController::TerminateAll(Fields except)
{
    ForAll(except, [&](const Animation& animation) {
        if (animation->affect & ObjectAnimation::MASK)
            RemoveMask();
        // RemoveByKeyword doesn't touch the mask, so it is taken off just before.
        RemoveByKeyword(animation->type);
    });
}

void AnimationController::LockAllActive(bool lock, Fields except)
{
    ForAll(except, [&](const Animation& animation) { animation->lock_active = lock; });
}

void AnimationController::LockAllPlaying(bool lock, Fields except)
{
    ForAll(except, [&](const Animation& animation) { animation->lock_playing = lock; });
}

bool AnimationController::HasAnimations() const
{
    // Removed fields leave empty entries behind, so the size of the list says nothing.
    return std::any_of(animation_list.begin(), animation_list.end(),
                       [](const Field& field) { return bool(field.animation); });
}

bool AnimationController::HasPlayingExcept(Fields fields) const
{
    // With three animations playing, two of them in the named fields, 3 > 2 shows that another one
    // plays. A name given twice would be counted twice.
    return total_playing > std::count_if(fields.begin(), fields.end(),
                                         [&](std::string_view field) { return FieldIsPlaying(field); });
}

// Objects that carry over to the next scene

void AnimationController::TransferAnim(const Animation& animation, const std::string& field, bool play)
{
    // The old animation is stopped while it is still in the field, so that its mask comes off
    // before the new one's goes on.
    if (const Animation old = GetByKeyword(field))
        StopAnimation(old);
    TakeOver(animation, *animation, field);
    if (play)
        StartAnimation(animation);
}

void AnimationController::CloneFromByKeyword(const Ref<AnimationController>& other, const std::string& field)
{
    // Makes a new animation of the same kind with the source's parameters. The source stays with
    // its own controller, and the copy is not started.
    if (const Animation source = other ? other->GetByKeyword(field) : nullptr)
        TakeOver(source->kind.New(), *source, field);
}

/// Sets an animation up for this controller's object and puts it into the field.
void AnimationController::TakeOver(const Animation& animation, const AnimationParameters& parameters,
                                   const std::string& field)
{
    // The explicit copy matters: in TransferAnim the parameters are part of the animation itself,
    // and Init would otherwise read from the object it is setting up.
    animation->Init(object.Lock(), object_child.Lock(), AnimationParameters(parameters));
    SetMask(*animation);
    Store(field, animation);
}

void AnimationController::ContinueAnimWithNewValues(const Animation& old_animation,
                                                    const Animation& new_animation)
{
    if (!old_animation || !new_animation)
        return;
    // Starting the new animation prepares its timing values. Only those four are copied, so the
    // old one continues from its current pose with the new pace.
    StartAnimation(new_animation, false);
    const AnimationData& timing = new_animation->progress;
    old_animation->progress.bounce = timing.bounce;
    old_animation->progress.speed = timing.speed;
    old_animation->progress.repeat = timing.repeat;
    old_animation->progress.timeout = timing.timeout;
}

void AnimationController::Reset(bool stop)
{
    if (const Ref<AnimatedObject> owner = object.Lock()) {
        // Takes back what the last Update contributed: an object at 105 with an x of 5 returns to
        // 100.
        owner->SetPosition(owner->X() - x, owner->Y() - y);
        owner->SetScale(owner->ScaleX() - scaleX, owner->ScaleY() - scaleY);
        owner->SetRotation(owner->Rotation() - rotation);
        owner->SetAlpha(owner->Alpha() / alpha);
    }
    // With neutral values stored, a second Reset before the next Update changes nothing.
    x = y = scaleX = scaleY = rotation = 0;
    alpha = 1;
    if (stop)
        StopAll();
}

// Masks

void AnimationController::SetMask(const ObjectAnimation& animation)
{
    const Ref<AnimatedObject> owner = object.Lock();
    if (!owner || !animation.object_mask)
        return;
    // An object carries one mask at a time, so the previous one goes first. An animation without a
    // mask returned above and leaves the current one in place.
    RemoveMask();
    mask = animation.object_mask;
    owner->Add(mask);
    owner->SetMask(mask);
}

void AnimationController::RemoveMask()
{
    if (!mask)
        return;
    // The mask leaves its parent even if the object is already gone. RemoveMask undoes both steps
    // of SetMask, the child and the mask setting.
    mask->RemoveFromParent();
    if (const Ref<AnimatedObject> owner = object.Lock())
        owner->SetMask(nullptr);
    mask = nullptr;
}

} // namespace Velm::Kivoro
