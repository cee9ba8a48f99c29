/*
 * Runs a scene in which objects are thrown up in waves, cut by a moving finger and replaced by two
 * falling halves. The XML of each kind is kept at setup, and Update later builds flying objects
 * from it at random. An object passes from objects_in_stage to removed_objects when it is sliced
 * or missed, and is dropped from there once its sounds have ended. Slicing is found in
 * UpdateThrownObjects, frame by frame, and not when a touch begins; Slice then pays for the object
 * or takes a life.
 */
#include "templates/Template41/Template41Play.h"

#include "core/Math/XorRandom.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "data/Resources/ResourceUtils.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/ObjectKinds/PlayProgressBar.h"
#include "framework/Strokes/StrokeCut.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template41Play> REGISTERED(41);

using Half = Template41PlaySmashedObject;

// Waves come every ADD_INTERVAL_MIN - ADD_INTERVAL_STEP * intensity seconds.
constexpr double ADD_INTERVAL_MIN = 2.5;
constexpr double ADD_INTERVAL_STEP = 0.2;
constexpr double INTENSITY_PER_OBJECT = 3; // of the largest wave
constexpr double MOST_INTENSITY = 100;
constexpr size_t MOST_IN_THE_AIR = 200;
constexpr int TRAIL_EFFECT_FRAMES = 10;
constexpr double END_SECONDS_AFTER_LOSS = 0.6; // for a game that is continued and then won

} // namespace

Template41Play::Template41Play(const Symbol& art)
    : TemplatePlay(art)
    , slice_controller(Make<Template41SliceController>())
{
}

Template41Play::~Template41Play() = default;

void Template41Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    trail_effect = settings->Get("trail_visual_effect");
    obj_cont->Add(slice_controller);
    slice_controller->swipe_sound =
        ResourceUtils::GetSoundFromSetting(settings->Get("swipe_sound"), "", true);
    sounds.push_back(slice_controller->swipe_sound);

    game_intensity =
        std::clamp(settings->GetReal("game_intensity", "value", 5), -MOST_INTENSITY, MOST_INTENSITY);
    game_time = settings->GetReal("game_time", "value", 30);
    total_game_time = settings->GetReal("game_time", "value", 30);
    show_popup_to_continue = settings->GetInt("show_popup_to_continue", "value", 0) == 1;
}

void Template41Play::InitObject(const Xml& xml)
{
    const std::string type = xml.Child("type").Text();
    if (type == ObjectTypes::TYPE_GAMEPLAY_OBJECT) {
        AddKind(xml);
    } else if (type == ObjectTypes::TYPE_LIVE) {
        lives.Add(AddObject<LifeIcon>(xml, false));
    } else if (type == ObjectTypes::TYPE_PROGRESS_BAR) {
        progress_bar = AddObject<PlayProgressBar>(xml);
    } else {
        TemplatePlay::InitObject(xml);
    }
}

/// The sample stays out of `objects`: its disappear animation would never end, and neither would the scene.
void Template41Play::AddKind(const Xml& xml)
{
    // The kind is recorded before its picture is looked for, so one without a resource is still
    // thrown. CutInHalf then makes no halves for it.
    smash_objects_data.push_back(xml);
    const auto sample = Make<Thrown>();
    sample->Init(xml);
    sample->StopSounds();
    if (!sample->img_res)
        return;
    Ref<Picture>& picture = half_pictures[sample->img_res->id];
    if (const auto bitmap = sample->image_obj.As<Bitmap>())
        picture = bitmap->GetPicture();
    else if (const Ref<Bitmap> still = StrokeCut::GenerateImage(*sample))
        picture = still->GetPicture();
}

void Template41Play::RefreshHintActions(const Ref<Hint>& hint)
{
    hint->Add2(ActionData::TYPE_SWIPE_DIAGONAL, ObjectTypes::TYPE_GAMEPLAY_OBJECT,
               ObjectSubType::TYPE_CORRECT_OBJECT);
}

Ref<PlayObj> Template41Play::CheckTouch(const Ref<InputPoint>& touch)
{
    if (state != STAT_ENABLED) // for the next button
        return TemplatePlay::CheckTouch(touch);
    slice_controller->CheckTouch(touch);
    return nullptr;
}

// Every frame

void Template41Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    if (progress_bar)
        progress_bar->updateProgress(total_game_time > 0 ? game_timer / total_game_time * 100 : 100);
    game_timer += dt;
    // Launching stops at game_time, but objects can be in the air after it. The last of them has
    // to be sliced or to fall before the time counts as over.
    if (game_timer >= game_time && objects_in_stage.empty() && state == STAT_ENABLED)
        return TimeOut();

    slice_controller->Update();
    PlayTrailEffect();
    if (game_timer < game_time &&
        (add_object_timer += dt) > ADD_INTERVAL_MIN - ADD_INTERVAL_STEP * game_intensity)
        LaunchWave();
    UpdateThrownObjects(dt);
    UpdateHalves(dt);
    lives.Update(dt); // for the second time in this frame
}

void Template41Play::PlayTrailEffect()
{
    if (!slice_controller->draw_effect || ++effect_delay < TRAIL_EFFECT_FRAMES)
        return;
    effect_delay = 0;
    if (trail_effect)
        effects->PlayEffect(trail_effect, slice_controller->finger.touch);
}

void Template41Play::LaunchWave()
{
    add_object_timer = 0;
    const int count = XorRandom::Range(1, game_intensity / INTENSITY_PER_OBJECT);
    Hint::Objects wave;
    // `size() - 1.0` is a double, so an empty list gives -1 and not a huge unsigned number.
    // AddToStage refuses such an index.
    for (int i = 0; i < count; i++)
        if (const Ref<Thrown> object = AddToStage(XorRandom::Range(0, smash_objects_data.size() - 1.0)))
            wave.push_back(object);
    hint->OverrideObjList(wave);
}

Ref<Template41Play::Thrown> Template41Play::AddToStage(int kind)
{
    if (size_t(kind) >= smash_objects_data.size() || objects_in_stage.size() >= MOST_IN_THE_AIR)
        return nullptr;
    auto object = Make<Thrown>();
    object->Init(smash_objects_data[kind]);
    // A life is thrown only while one is missing. Init has already run, because the picture has to
    // be known for this test, so the sounds are stopped before the object is dropped.
    if (IsLifeObject(*object) && !lives.IsOneMissing()) {
        object->StopSounds();
        return nullptr;
    }
    objects_in_stage.push_back(object);
    obj_cont->Add(object);
    // Init leaves the object in STATE_ACTIVE, and UpdateThrownObjects retires whatever is not
    // launched, so this has to be set before its next pass.
    object->state = Thrown::STATE_LAUNCHED;
    return object;
}

void Template41Play::UpdateThrownObjects(double dt)
{
    for (const Ref<Thrown>& object : objects_in_stage) {
        object->Update(dt);
        // The stroke runs from the finger's last position to its present one. The object has
        // already moved, so one that sinks below its line in this frame can still be sliced, and
        // STATE_DESTROYED then replaces STATE_MISSED.
        if (const Ref<InputPoint>& touch = slice_controller->finger.touch;
            touch && object->hand.IsShown() &&
            object->IsSlicing(FromStage({touch->last_x, touch->last_y}), FromStage(*touch)))
            Slice(*object);
        // A miss costs no life, whether the object was correct or not.
        if (object->state == Thrown::STATE_MISSED)
            object->state = Thrown::STATE_INACTIVE;
        if (object->state != Thrown::STATE_LAUNCHED) {
            object->Retire();
            removed_objects.push_back(object);
        }
    }
    std::erase_if(objects_in_stage,
                  [](const auto& object) { return object->state != Thrown::STATE_LAUNCHED; });
    std::erase_if(removed_objects, [](const auto& object) { return !object->IsSounding(); });
}

void Template41Play::UpdateHalves(double dt)
{
    for (const Ref<Half>& half : smashed_objects) {
        half->Update(dt);
        if (half->HasFallenOut())
            half->RemoveFromParent();
    }
    std::erase_if(smashed_objects, [](const Ref<Half>& half) { return !half->Parent(); });
}

// Slicing

void Template41Play::Slice(Thrown& object)
{
    // The halves take over the object's position, rotation and flight, so they are made while it
    // is still on the display. Retire follows later in the same frame.
    CutInHalf(object);
    if (object.hit_sound)
        object.hit_sound->Play();
    if (object.click_effect)
        effects->PlayEffect(object.click_effect, slice_controller->finger.touch);

    if (object.correct) {
        if (IsLifeObject(object))
            lives.WinBack();
        PostSilentReward(Reward::Of(object), object.ToStage({}));
    } else {
        effects->ShakeScreen(this);
        lives.Lose(Lives::HIDE_AT_ONCE);
    }
    object.state = Thrown::STATE_DESTROYED;
    if (lives.AreUsedUp() && state == STAT_ENABLED)
        EndGame();
}

void Template41Play::CutInHalf(const Thrown& object)
{
    hint->ResetTime();
    const Ref<Picture> picture = object.img_res ? half_pictures[object.img_res->id] : nullptr;
    if (!picture)
        return;
    for (const Half::Piece piece : {Half::PIECE_LEFT, Half::PIECE_RIGHT}) {
        smashed_objects.push_back(Make<Half>(object, picture, piece, slice_controller->DirectionBoost()));
        obj_cont->Add(smashed_objects.back());
    }
}

void Template41Play::EndGame()
{
    timeout = END_SECONDS_AFTER_LOSS;
    LoseGame(show_popup_to_continue, POP_UP_FIRST);
}

void Template41Play::ContinueGame(bool go_on)
{
    TemplatePlay::ContinueGame(go_on);
    // EndGame runs when the lives are used up. Without one won back, the next slice, even of a
    // correct object, would find them used up again and end the game.
    if (go_on)
        lives.WinBack();
}

void Template41Play::Silence()
{
    TemplatePlay::Silence();
    slice_controller->StopSwipeSound();
    // Retired objects are off the display but may still be sounding, and this list keeps them
    // within reach.
    for (const Ref<Thrown>& object : removed_objects)
        object->StopSounds();
}

bool Template41Play::IsLifeObject(const Thrown& object) const
{
    return object.img_res && lives.IsLifeImage(object.img_res->id);
}

} // namespace Velm::Kivoro
