/*
 * Gives a client its reactions to food: a sound and an effect for each kind of grade, and another
 * pair for wasted food. Init loads them from the settings, and FeedbackFor picks the pair for a
 * grade. The graded effect and the waste effect share one flag, so whichever is asked for first is
 * the only one, while sounds can repeat.
 */
#include "templates/Template48/Template48PlayClient.h"

#include "framework/Object/ElementNumbers.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

void Template48PlayClient::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    // Perfect and correct share a default sound, so they differ only if the document sets them
    // apart.
    perfect.sound = AddSound("perfect_sound", SettingData::DEFAULT_SND_CORRECT);
    correct.sound = AddSound("correct_sound", SettingData::DEFAULT_SND_CORRECT);
    wrong.sound = AddSound("wrong_sound", SettingData::DEFAULT_SND_WRONG);
    on_food_drop.sound = AddSound("wasted_food_sound", SettingData::DEFAULT_SND_WRONG);
    perfect.effect = settings->Get("perfect_effect");
    correct.effect = settings->Get("correct_effect");
    wrong.effect = settings->Get("wrong_effect");
    on_food_drop.effect = settings->Get("wasted_food_effect");
    area_pos = PointIn(xml, "area");
    hit_mask.Capture(*this);
    show_trash_bin_on_food_drag = settings->IsOn("show_on_drag", true);
}

bool Template48PlayClient::IsAppearSoundFinished() const
{
    return appear_sound && appear_sound->state == VelmSound::STAT_STOPPED;
}

bool Template48PlayClient::IsClientFeedbackSoundFinished() const
{
    // A missing sound and one in STAT_EMPTY count as finished, so a silent client holds nothing
    // up. One sound in another state is enough for false.
    return std::ranges::all_of(std::array{&perfect, &correct, &wrong, &on_food_drop},
                               [](const Feedback* one) {
                                   return !one->sound || one->sound->state == VelmSound::STAT_STOPPED ||
                                          one->sound->state == VelmSound::STAT_EMPTY;
                               });
}

const Template48PlayClient::Feedback& Template48PlayClient::FeedbackFor(Template48Grading::Grade grade) const
{
    if (grade == Template48Grading::COMPLETED_WRONG)
        return wrong;
    // Every grade that is neither wrong nor perfect gets the correct feedback.
    return grade == Template48Grading::COMPLETED_PERFECT ? perfect : correct;
}

/// An effect appears just above the owner of the effect layer, so the object layer owns it for this play.
void Template48PlayClient::PlayEffectOnTopLayer(Template48Grading::Grade grade)
{
    const Ref<SettingData>& effect = FeedbackFor(grade).effect;
    const Ref<Container> object_layer = Parent();
    // The flag is set even if there is no effect or no layer to show it on, so a failed attempt
    // also uses up the single chance.
    if (std::exchange(client_feedback_played, true) || !effect || !object_layer)
        return;
    obj_effects->GetValuesFromSettings(effect);
    // Converts the position from this object's coordinates to its parent's, because the parent
    // owns the effect layer while the effect starts.
    obj_effects->final_local_pos = GetMatrix().Apply(obj_effects->pos);
    obj_effects->play_anim_on_top = true;
    object_layer->Add(obj_effects);
    obj_effects->PlayEffect(effect);
    // Takes the effect layer back after the start.
    Add(obj_effects);
}

void Template48PlayClient::PlaySoundFor(Template48Grading::Grade grade)
{
    if (const Ref<PlaySound>& sound = FeedbackFor(grade).sound)
        sound->Play();
}

void Template48PlayClient::PlayFoodDrop()
{
    // The flag limits the effect alone. The sound below plays for each drop.
    if (!std::exchange(client_feedback_played, true))
        PlayEffect(on_food_drop.effect);
    if (on_food_drop.sound)
        on_food_drop.sound->Play();
}

} // namespace Velm::Kivoro
