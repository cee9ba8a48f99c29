/*
 * Lets the player cut pictures into pieces and gives one reward when they have been cut enough. In
 * Update the finger's movement goes to FollowStroke, which has the layers record where it enters
 * and leaves them; SliceImage then replaces a layer that has both points with pieces at the end of
 * `layers`. TryAwarding counts the pieces of each starting picture by their `genesis`. It sets
 * `awarded`, but the scene ends only in EndStroke, when the stroke is over.
 */
#include "templates/Template42/Template42Play.h"

#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "data/Resources/ResourceUtils.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "framework/Scene/SceneNeeds.h"
#include "framework/Strokes/StrokeCut.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template42Play> REGISTERED(42);

constexpr int MOST_SLICES = 100;
constexpr double END_SECONDS = 1;

} // namespace

Template42Play::Template42Play(const Symbol& art)
    : TemplatePlay(art)
    , slice_trail(Make<SwipeTrail>())
{
}

void Template42Play::Init(const Ref<TemplateData>& data)
{
    Add(slice_trail);
    TemplatePlay::Init(data);
    correct_sound =
        ResourceUtils::GetSoundFromSetting(settings->Get("correct_sound"), SettingData::DEFAULT_SND_CORRECT);
    sounds.push_back(correct_sound);

    // Experience falls back on coin_value as well. With only coin_value set, to 20, both amounts
    // are 20; with none of the three set, both are 10.
    const auto amount = [&](const char* keyword) {
        return settings->GetInt(keyword, "value", settings->GetInt("coin_value", "value", 10));
    };
    setting_coin_value = amount("give_coins");
    setting_exp_value = amount("give_exp");

    SceneNeeds::ForgetHidden(tool);
    SceneNeeds::ForgetHidden(starting_layers);
    // TryAwarding uses these numbers as indexes into starting_layers, so they are given after
    // ForgetHidden has worked on the list. The list has to keep its order from here on.
    for (size_t i = 0; i < starting_layers.size(); i++)
        starting_layers[i]->genesis = i;
    layers = starting_layers;
}

void Template42Play::InitObject(const Xml& xml)
{
    const std::string type = xml.Child("type").Text();
    if (type == ObjectTypes::TYPE_LAYER) {
        if (const auto layer = AddObject<Layer>(xml); layer->image_obj)
            starting_layers.push_back(layer);
    } else if (type == ObjectTypes::TYPE_TOOL) {
        tool = Make<Template42PlayTool>();
        tool->SetToolIDs(template_data->scene_id, 0);
        tool->Init(xml);
        Append(tool);
    } else {
        TemplatePlay::InitObject(xml);
    }
}

void Template42Play::RefreshHintActions(const Ref<Hint>& hint)
{
    if (!tool)
        return hint->Add2(ActionData::TYPE_SWIPE_RANDOM, ObjectTypes::TYPE_LAYER,
                          ObjectSubType::TYPE_GAME_OBJECT);
    hint->Add2(ActionData::TYPE_TAP, ObjectTypes::TYPE_TOOL, ObjectSubType::TYPE_TOOL);
    hint->Add2(ActionData::TYPE_DRAG, ObjectTypes::TYPE_LAYER, ObjectSubType::TYPE_GAME_OBJECT);
    hint->Add2(ActionData::TYPE_SWIPE_RANDOM);
}

Ref<PlayObj> Template42Play::CheckTouch(const Ref<InputPoint>& touch)
{
    Ref<PlayObj> hit = TemplatePlay::CheckTouch(touch);
    // The first finger cuts, unless it only holds the tablet or another one takes the knife.
    const Ref<InputPoint>& first = touch_point.touch;
    if (!first || first->HasEnded() || first->IsResting() || (tool && hit == tool.Get()))
        touch_point.Offer(touch);
    slice_trail->CheckTouch(touch);
    return hit;
}

void Template42Play::Update(double dt)
{
    TemplatePlay::Update(dt); // so the knife and the starting pictures advance twice a frame
    if (tool)
        tool->Update(dt);
    for (const Ref<Layer>& layer : layers)
        layer->Update(dt);
    const auto blade = tool ? std::optional(FromStage(tool->WorkingPoint())) : std::nullopt;
    slice_trail->DrawTrail(blade);

    if (state != STAT_ENABLED)
        return;
    if (layers.empty() && SceneNeeds::CanBeWon(*this))
        return Disappear();
    if (const Ref<InputPoint>& touch = touch_point.touch; touch && !touch->IsGone()) {
        // With a knife the stroke starts at its working point, but still takes its length and
        // direction from the finger.
        const Point last = {touch->last_x, touch->last_y};
        FollowStroke(blade.value_or(last), touch->Position() - last);
    }
    // The award is tried before the stroke ends, so a last cut made in the frame that ends the
    // stroke finishes the scene at once and not after another stroke.
    TryAwarding();
    if (touch_point.EndsStroke())
        EndStroke();
}

/// Each picture records at most one point a frame. The two that follow a cut one in the list are passed over.
void Template42Play::FollowStroke(Point from, Point movement)
{
    const std::vector<Point> samples = StrokeCut::Samples(from, movement);
    // The size is read anew each time, because a cut changes the list. With A B C D E, a cut of A
    // leaves B C D E and then its pieces; the index goes from 0 to 2, so D is next, and the pieces
    // are reached in this same pass.
    for (size_t i = 0; i < layers.size(); i++) {
        const Ref<Layer> layer = layers[i];
        if (!layer->hand.IsShown())
            continue;
        for (const Point sample : samples)
            if (layer->HitPoint(sample))
                break;
        if (layer->touch_state == Layer::STAT_FIRST_POINT || layer->touch_state == Layer::STAT_SECOND_POINT)
            PlaySliceEffect(*layer);
        if (layer->touch_state == Layer::STAT_SECOND_POINT)
            SliceImage(i++);
    }
}

void Template42Play::PlaySliceEffect(const Layer& layer)
{
    if (HasEffect(layer.slice_effect))
        effects->PlayEffect(layer.slice_effect);
    if (tool)
        tool->PlaySliceEffect();
}

void Template42Play::SliceImage(size_t index)
{
    const Ref<Layer> layer = layers.at(index);
    if (layer->sound_action)
        layer->sound_action->Play();
    const Point entry = layer->first_point.value(), exit = layer->second_point.value();
    const Point middle = StrokeCut::Middle(entry, exit);
    const int depth = obj_cont->IndexOf(layer.Get());
    // The middle of the cut has to lie on the picture, so a stroke across a gap in it makes no
    // cut. Without a depth in obj_cont there is no place to put the pieces.
    if (!layer->GetPixel(middle) || depth < 0)
        return layer->ClearPoints();

    // The pieces are parts of the whole picture, even if it was still fading or growing in.
    layer->animator->ForceFinishByKeyword(SettingDataList::APPEAR_ANI);
    layer->motion.AnimateObject(0);
    StrokeCut cut(layer, entry, exit);
    for (const StrokeCut::Side side : {StrokeCut::LEFT, StrokeCut::RIGHT})
        if (const Ref<Bitmap> image = cut.Render(side))
            AddPiece(*layer, image, middle, depth);

    // A starting picture stays in `objects`, where it must take no touch and no hint.
    layer->SetVisible(false);
    layer->used = true;
    // The pieces were appended behind it, so `index` still points to the cut layer.
    layers.erase(layers.begin() + index);
    std::erase_if(removed_layers, [](const Ref<Layer>& removed) {
        return !removed->sound_action || removed->sound_action->state == VelmSound::STAT_STOPPED;
    });
    // A cut layer is no longer in `layers`. It is held here so that Stop can still silence it.
    removed_layers.push_back(layer);
}

void Template42Play::AddPiece(const Layer& source, const Ref<Bitmap>& image, Point middle, int depth)
{
    const auto piece = Make<Layer>();
    obj_cont->AddAt(piece, depth);
    piece->animator->CloneFromByKeyword(source.animator, SettingDataList::IDLE_ANI);
    piece->InitAfterSlice(source, image);
    piece->StartMovements(SettingDataList::IDLE_ANI);
    piece->AnimateLayer(middle);
    layers.push_back(piece);
}

bool Template42Play::CanBeCut(const Layer& layer) const
{
    return SceneNeeds::CanBeSeen(*this, layer) && (!tool || SceneNeeds::CanBeTouched(*this, *tool));
}

void Template42Play::TryAwarding()
{
    if (awarded)
        return;
    // The uncut picture counts as one piece, so 5 pieces take 4 cuts that yield two each.
    const int slices = std::min(settings->GetInt("slices", "value", 5), MOST_SLICES);
    std::vector<int> pieces(starting_layers.size());
    std::vector<bool> can_be_cut(starting_layers.size());
    for (const Ref<Layer>& layer : layers) {
        pieces[layer->genesis]++;
        can_be_cut[layer->genesis] = can_be_cut[layer->genesis] || CanBeCut(*layer);
    }
    bool is_left = false;
    for (size_t i = 0; i < pieces.size(); i++) {
        starting_layers[i]->used |= pieces[i] >= slices;
        // A picture with too few pieces holds up the award only while at least one of them can
        // still be cut.
        is_left = is_left || (pieces[i] < slices && can_be_cut[i]);
    }
    if (is_left || !SceneNeeds::CanBeWon(*this))
        return;

    awarded = true;
    // SliceImage also sets `used` on a starting picture at its first cut, so a single cut is
    // enough for the reward once nothing is left to do. With no cut at all the scene can still
    // end, but without the sound, coins or experience.
    if (std::ranges::none_of(starting_layers, &Layer::used)) // all of them have gone
        return;
    if (correct_sound)
        correct_sound->Play();
    if (gui_coins) {
        gui_coins->AddCoins(setting_coin_value);
        gui_coins->AddExperience(setting_exp_value);
    }
}

void Template42Play::EndStroke()
{
    // An entry point left over from this stroke would otherwise pair with a point of the next one.
    for (const Ref<Layer>& layer : layers)
        layer->ClearPoints();
    hint->ResetTime();
    if (!awarded)
        return;
    PlayTemplateCompleteEffect(); // `TimeOut` plays it again, which doubles its particles
    TimeOut();
    timeout = END_SECONDS;
}

void Template42Play::Stop()
{
    TemplatePlay::Stop();
    if (const auto sound = std::exchange(correct_sound, nullptr))
        sound->Stop();
    for (const Ref<Layer>& layer : removed_layers)
        layer->StopSounds();
}

} // namespace Velm::Kivoro
