/*
 * Scores the taps on one pad and looks after the notes on their way to it. The scene sends a note
 * through Launch, calls CheckCollision for each tap on the pad, and then DestroyNotes once a
 * frame. Both of these set a finished note's state to STAT_DELETED, which is how the scene learns
 * that its own reference can go. The pads share one Scoring, so a mistake on one of them ends the
 * streak for all.
 */
#include "templates/Template56/Template56PlayButton.h"

#include "data/Resources/ResourceList.h"
#include "data/Resources/ResourceUtils.h"

#include "runtime/base/Numbers.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

using Note = Template56PlayNote;

constexpr const char* AREA_SYMBOL = "Velm.Kivoro.Template56.Template56PlayArea";
constexpr double PERFECT_WINDOW = 0.3; // of a note's size, around its middle
constexpr double NEAR_PROGRESS = 0.9;  // from here on a note makes its pad show the overlap image

// The scene's coin value is divided by these.
constexpr double PERFECT_DIVISOR = 2;
constexpr double CORRECT_DIVISOR = 5;
constexpr double WRONG_DIVISOR = 8;

} // namespace

Template56PlayButton::Template56PlayButton()
    : area(Make<Clip>(Symbol::Named(AREA_SYMBOL)))
{
    Add(area);
}

void Template56PlayButton::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    note_id = settings->GetValue("object_link", "value");
    target_id = ResourceUtils::ParseID(xml.Child("img_id").Text());
    PlaceArea(xml);
    correct_effect = settings->Get("correct_effect");
    perfect_effect = settings->Get("perfect_effect");
    wrong_effect = settings->Get("wrong_effect");
    on_fire = settings->Get("on_fire");
    detector.emplace(settings->GetInt("instrument", "value", 0));
    sound_mode = ObjectVoice::SOUND_MODE_PLAY_ON_TOP;
    wrong_sound = AddSound("wrong_sound", SettingData::DEFAULT_SND_WRONG);
    AddOverlapImage();
}

void Template56PlayButton::PlaceArea(const Xml& xml)
{
    if (!xml.Child("area_x"))
        return;
    const double scale = Numbers::Or(Numbers::LeadingReal(xml.Child("area_scale").Text()), 1); // in the scene
    area->SetPosition(Numbers::Integer(xml.Child("area_x").Text()),
                      Numbers::Integer(xml.Child("area_y").Text()));
    // The area is a child of the pad, so the pad's scale is divided out: a scene scale of 1 on a
    // pad of scale 0.5 gives the area a scale of 2.
    area->SetScale(scale / transf->scale_x, scale / transf->scale_y);
    area->SetAlpha(0);
}

void Template56PlayButton::AddOverlapImage()
{
    const Ref<Resource> resource =
        ResourceList::GetResource(settings->GetValue("overlap_image", "value", ""));
    image_overlap = resource ? resource->GetBitmap() : nullptr;
    if (!image_overlap)
        return;
    image_overlap->SetVisible(false);
    image_overlap->SetPosition(-image_overlap->Width() / 2, -image_overlap->Height() / 2);
    Add(image_overlap);
    Add(obj_effects);
}

void Template56PlayButton::ShowOverlap(bool shown)
{
    if (!image_overlap)
        return;
    image_overlap->SetVisible(shown);
    if (image_obj)
        image_obj->SetVisible(!shown);
}

void Template56PlayButton::Launch(const Ref<Note>& note, double speed)
{
    note->SetPoints(target_point.value(), Position(), speed);
    // A mirrored pad has a negative scale, but the size must stay positive for HasPassedItsPad.
    note->target_size = {area->Width() * std::abs(ScaleX()), area->Height() * std::abs(ScaleY())};
    notes.push_back(note);
}

void Template56PlayButton::CheckCollision(Scoring& scoring)
{
    const auto hit = std::ranges::find_if(
        notes, [&](const Ref<Note>& note) { return !note->missed && note->HitsBox(*area); });
    if (hit == notes.end()) {
        PlayEffect(wrong_effect);
        if (HasEffect(wrong_effect) && wrong_sound)
            wrong_sound->Play();
        money -= scoring.coin_value / WRONG_DIVISOR;
        scoring.streak = 0;
        return;
    }

    const bool is_perfect = IsPerfect(**hit);
    // Counts this hit first: with on_fire_after at 15, the 16th hit in a row is the first on fire.
    const bool is_on_fire = ++scoring.streak > scoring.on_fire_after;
    // With a coin value of 5 a perfect hit earns 2.5 and a plain one 1, while a wrong tap costs
    // 0.625; on fire each hit earns the full 5.
    money += scoring.coin_value / (is_on_fire ? 1 : is_perfect ? PERFECT_DIVISOR : CORRECT_DIVISOR);
    if (is_on_fire && HasEffect(on_fire))
        PlayEffect(on_fire);
    else
        PlayHitEffect(is_perfect);
    // Hidden here because DestroyNotes leaves the image alone when no notes remain. If another
    // note is near, it shows the image again in the same frame.
    ShowOverlap(false);
    (*hit)->state = STAT_DELETED;
    notes.erase(hit);
}

bool Template56PlayButton::IsPerfect(const Note& note) const
{
    // For a note 100 wide the horizontal offset must be below 100 * 0.3 / 2 = 15.
    const Point offset = area->ToStage({}) - note.Position();
    return std::abs(offset.x) < note.Width() * PERFECT_WINDOW / 2 &&
           std::abs(offset.y) < note.Height() * PERFECT_WINDOW / 2;
}

/// A perfect effect that is set to "none" falls back on the correct effect; a missing one doesn't.
void Template56PlayButton::PlayHitEffect(bool perfect)
{
    const bool falls_back = perfect_effect && !HasEffect(perfect_effect);
    PlayEffect(perfect && !falls_back ? perfect_effect : correct_effect);
}

void Template56PlayButton::DestroyNotes(Scoring& scoring)
{
    if (!notes.empty())
        ShowOverlap(std::ranges::any_of(notes, [](const Ref<Note>& note) {
            return !note->missed && note->anim_timeout > NEAR_PROGRESS;
        }));
    for (const Ref<Note>& note : notes) {
        // A note is marked as missed in one frame and deleted in a later one at the earliest, so
        // the overlap image is switched off before the list can become empty.
        if (!note->missed && note->HasPassedItsPad()) {
            note->missed = true;
            scoring.streak = 0;
        } else if (note->missed && note->IsOffScreen()) {
            note->state = STAT_DELETED;
        }
    }
    std::erase_if(notes, [](const Ref<Note>& note) { return note->state == STAT_DELETED; });
}

} // namespace Velm::Kivoro
