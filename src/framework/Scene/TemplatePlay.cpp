/*
 * Runs a scene from its XML document to its end. `Init` resets the scene, builds the objects, then
 * reads further settings and sets up the links; `Update` advances buttons, helpers and objects in
 * each frame before the state machine acts on the result. A win passes through `TimeOut`, then
 * perhaps the next button, to `Disappear`; a loss goes through `LoseGame`. After `Disappear`, the
 * scene is completed once its last sounds and animations are over. Rewards wait in
 * `posted_rewards` until `TakePostedRewards` collects them.
 */
#include "framework/Scene/TemplatePlay.h"

#include "ads/Ads/BannerManager.h"
#include "data/AppData/AppData.h"
#include "data/ObjectAlign.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "data/Resources/ResourceUtils.h"
#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/GamePlay/GamePlay.h"
#include "framework/GamePlay/SoundtrackList.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "framework/Hints/Hint.h"
#include "framework/Locks/LockController.h"
#include "framework/Locks/SceneLockManager.h"
#include "framework/Object/DragonBonesObject.h"
#include "framework/Object/ObjectLook.h"
#include "framework/Object/ObjectRules.h"
#include "framework/ObjectKinds/PlayImage.h"
#include "framework/ObjectKinds/PlayMovingImage.h"
#include "framework/PhotoGallery/PhotoGallery.h"
#include "framework/Scene/Farewell.h"
#include "framework/Scene/SceneCarryOver.h"
#include "framework/Scene/SceneLinks.h"
#include "framework/Scene/SceneNeeds.h"
#include "framework/Scene/SceneTester.h"
#include "framework/Scene/SceneTouch.h"
#include "framework/Scene/SceneVideo.h"
#include "framework/Scene/SmartObjectGenerator.h"
#include "framework/Scene/StatusOffer.h"

#include "runtime/base/Text.h"
#include "runtime/skeleton/SkeletonClock.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

using Objects = std::vector<Ref<PlayObj>>;

Objects AsObjects(const Ref<PlayButtonList>& list)
{
    return list ? Objects(list->buttons.begin(), list->buttons.end()) : Objects();
}

/// The builder leaves such elements behind.
bool IsBlank(const Xml& object)
{
    // All three have to be 0: an object with no image but with `pos_x` 5 is still built.
    const auto zero = [&](const char* name) { return object.Child(name).Text() == "0"; };
    return !object.Child("type") || (zero("img_id") && zero("pos_x") && zero("pos_y"));
}

int SceneIn(const SettingDataList& settings, const char* keyword)
{
    return TemplateData::DecodeSceneID(settings.GetValue(keyword, "value", "0"));
}

/// Lets the first `count` objects find the status bars that a map has built after them.
void FindNewBars(const Objects& objects, size_t count)
{
    for (size_t i = 0; i < count; i++) {
        objects[i]->rules.StatShowOrHide();
        objects[i]->rules.InitStatusBarLocks();
    }
}

void ShowStatus(const PlayObj& object)
{
    if (object.dragon_bones_obj && !object.dragon_bones_obj->dragon_bones_status_info.empty())
        object.dragon_bones_obj->InitStatus();
}

void PlayForImages(const Objects& objects, Ref<PlaySound> PlayImage::*sound)
{
    for (const Ref<PlayObj>& object : objects)
        if (const auto image = object.As<PlayImage>(); image && image->type == ObjectTypes::TYPE_IMAGE)
            if (const Ref<PlaySound>& own = (*image).*sound)
                own->Play();
}

} // namespace

// Owns the scene's helpers, so that they are made and destroyed with it. `Farewell` is handed the
// scene in its calls, while the others receive it on construction.
struct TemplatePlay::Companions
{
    explicit Companions(TemplatePlay& scene)
        : carry_over(scene)
        , scene_links(scene)
        , touches(scene)
        , video(scene)
        , offer(scene)
        , tester(scene)
    {
    }

    Farewell farewell;
    SceneCarryOver carry_over;
    SceneLinks scene_links;
    SceneTouch touches;
    SceneVideo video;
    StatusOffer offer;
    SceneTester tester;
};

// The helpers receive `*this` while the scene is still being constructed, so their constructors
// may store the reference but not rely on a finished scene. `companions` has to be declared before
// the references that are bound to its members, because members are initialised in the order of
// declaration.
TemplatePlay::TemplatePlay(const Symbol& art)
    : EffectScene(art)
    , btn_next(Child<PlayButton>("btn_next"))
    , bg_cont(Child<Container>("bg_cont"))
    , obj_cont(Child<Container>("obj_cont"))
    , hint_cont(Child<Container>("hint_cont"))
    , effects(Make<VisualEffects>())
    , companions(std::make_unique<Companions>(*this))
    , farewell(companions->farewell)
    , carry_over(companions->carry_over)
    , scene_links(companions->scene_links)
    , touches(companions->touches)
    , video(companions->video)
    , offer(companions->offer)
    , tester(companions->tester)
{
    // Containers missing from the art are made here, the background at 0 and the objects at 1, so
    // that the objects lie in front. A new `hint_cont` stays outside the scene until `Init` adds
    // it, if hints are shown.
    if (!bg_cont)
        AddAt(bg_cont = Make<Container>(), 0);
    if (!obj_cont)
        AddAt(obj_cont = Make<Container>(), 1);
    if (!hint_cont)
        hint_cont = Make<Container>();
    bg_cont->name = "bg_cont";
    obj_cont->name = "obj_cont";
    hint_cont->name = "hint_cont";
    Add(effects);
    SkeletonClock::Clear();
    GlobalEffects::SetTemplate(this);
}

// Defined here because `unique_ptr` needs the complete `Companions` to delete it.
TemplatePlay::~TemplatePlay() = default;

// Building. Settings are read in a fixed order, since a read may use the seeded random generator.

void TemplatePlay::Init(const Ref<TemplateData>& data)
{
    Prepare(data);
    const Xml xml = data->GetData();
    buttons->Init(xml.Child("buttons"));
    if (!xml)
        return;

    // Both the app and the scene must allow reuse; the scene does unless its settings say
    // otherwise.
    reuse_objects = data->app_data.Lock()->reuse_objects && settings->IsOn("reuse_objects", true);
    carry_over.TransferAllReusableObjects();
    carry_over.InitBackground(xml);
    size_t built_before_bars = 0;
    for (const Xml& element : xml.Child("objects").Children("object")) {
        if (IsBlank(element) || carry_over.IsObjectReusable(element))
            continue;
        InitObject(element);
        // Ends up as the number of objects built before the last status bar. Those looked for
        // their bars too early and get a second try below; later ones need none.
        if (GuiStatusBar::new_set_of_bars && element.Child("type").Text() == ObjectTypes::TYPE_STATUS_BAR)
            built_before_bars = objects.size();
    }
    FindNewBars(objects, built_before_bars);

    ReadSceneSettings();
    tester.Init(data);
    if (data->IsMap() && settings->IsOn("reset_status_bar_list", false))
        GuiStatusBar::ResetContainer();
    // Has to come before the links, so that none are set up for objects that leave the scene.
    DropHiddenObjects();
    SetObjectsLinks(objects);
    SetObjectsLinks(AsObjects(buttons));
    if (show_hints)
        Add(hint_cont);
    carry_over.DisappearNonReusables();
    tools_auto_picked = touches.HasToolToPick();
    InitHint(hint);
    scene_links.RedirectByCompletedScenes();
    offer.FillStatSetting();
    GamePlay::FinalizeReusableObjects();
}

/// Resets the scene and sets up what it needs even without a document, before any object is built.
void TemplatePlay::Prepare(const Ref<TemplateData>& data)
{
    GuiStatusBar::ResetPlayer();
    soundtrackList.clear();
    objects.clear();
    state = STAT_ENABLED;
    template_data = data;
    effects->effects_enabled = data->app_data.Lock()->visual_effects_enabled;
    click_sound = nullptr;
    correct_actions = wrong_actions = 0;
    next_scene = data->next_scene_id;
    banner_manager = Make<BannerManager>();
    offer.TakeBars();

    if (btn_next) {
        btn_next->SetVisible(false);
        btn_next->alignment = ObjectAlign::ALIGN_RIGHT;
    }
    // The button list is made after this, so that it includes the video button, which
    // `ShowOrRemoveButton` may have to take out again.
    video.AddButton();
    buttons = Make<PlayButtonList>(*this);

    data->InitSettingsFromXML();
    settings = data->settings;
    redirect_to_scene = SceneIn(*settings, "redirect_to_scene");
    override_home_button = SceneIn(*settings, "override_home_button");
    override_home_button_with_condition =
        Text::Split(settings->GetValue("override_home_button_with_condition", "value", "0"), ";");

    hint = Make<Hint>(objects);
    hint->objCont = hint_cont;
    hint->Init();
}

/// Reads the settings for sounds, ads, buttons and losing, after the objects have been built.
void TemplatePlay::ReadSceneSettings()
{
    // The current value is the fallback, so a scene without this setting keeps its own default.
    next_button = settings->GetInt("next_button", "value", next_button) > 0;

    for (const Ref<SettingData>& setting : settings->GetSettingDataVector("sound_track"))
        if (const Ref<PlaySound> track = ResourceUtils::GetSoundFromSetting(setting)) {
            track->end_check = false; // it loops, so nothing can wait for its end
            soundtrackList.push_back(track);
            sounds.push_back(track);
        }
    sounds.push_back(intro_sound = ResourceUtils::GetSoundFromSetting(settings->Get("sound")));
    sounds.push_back(completed_sound =
                         ResourceUtils::GetSoundFromSetting(settings->Get("completed_sound"), "", true));

    // The setting can forbid a banner but not allow one that was ruled out before.
    can_show_banner_ad = can_show_banner_ad && settings->GetInt("show_banner_ad", "value", 1) > 0;
    can_show_ad = settings->GetInt("show_ad_after_scene", "value", 1) > 0;
    setting_show_home_button = settings->IsOn("show_home_button", true);
    scene_link_on_failure = SceneIn(*settings, "scene_link_on_failure");
    scene_link_on_pop_up_continue = SceneIn(*settings, "scene_link_on_pop_up_continue");
    show_hints = settings->IsOn("show_hints", true);
    price_to_continue = settings->GetInt("price_to_continue", "value", 0);
    video.ShowOrRemoveButton();
    complete_effect = settings->Get("template_completed");
}

// Chooses the class by the element's type. An element of another type builds nothing here.
void TemplatePlay::InitObject(const Xml& xml)
{
    const std::string type = xml.Child("type").Text();
    if (type == ObjectTypes::TYPE_IMAGE) {
        AddObject<PlayImage>(xml);
    } else if (type == ObjectTypes::TYPE_SMART_OBJECT) {
        AddObject<PlaySmartObj>(xml);
    } else if (type == ObjectTypes::TYPE_MOVING_IMAGE) {
        const auto row = AddObject<PlayMovingImage>(xml);
        if (bg_img)
            row->background_width = bg_img->Width();
        row->CreateImages(obj_cont);
    }
}

void TemplatePlay::DropHiddenObjects()
{
    std::erase_if(objects, [&](const Ref<PlayObj>& object) {
        ShowStatus(*object);
        if (!object->hidden_object)
            return false;
        hides_things = hides_things || SceneNeeds::IsPlayedWith(*object);
        object->StopSounds(); // its resource may keep its skeleton playing
        if (object->Parent() == obj_cont)
            object->RemoveFromParent();
        return true;
    });
}

// Objects

void TemplatePlay::Append(const Ref<PlayObj>& object)
{
    obj_cont->Add(object);
    objects.push_back(object);
}

// Inserts the object below the first one in `obj_cont` with a greater depth. With depths 1, 3 and
// 5, a new 3 goes between the old 3 and the 5, so equal depths keep their order of arrival. The
// object gets matching places in the list and the container; with nothing above it, it goes to the
// end of both.
void TemplatePlay::AddNewChild(const Ref<PlayObj>& object)
{
    if (!object)
        return;
    const auto above = std::ranges::find_if(objects, [&](const Ref<PlayObj>& other) {
        return other->depth_index > object->depth_index && other->Parent() == obj_cont;
    });
    if (above == objects.end())
        return Append(object);
    // Taken out first: if the object already lies in `obj_cont`, its removal can shift the index
    // that is looked up next.
    object->RemoveFromParent();
    obj_cont->AddAt(object, obj_cont->IndexOf(above->Get()));
    objects.insert(above, object);
}

void TemplatePlay::Dismiss(PlayObj& object)
{
    // Hands the particles over to the scene, which goes on updating them until they are complete,
    // although their object is gone.
    if (object.obj_effects)
        for (const Ref<ParticleSystem>& system : object.obj_effects->GetParticleSystems())
            particles.push_back(system);
    object.StopSounds();
    if (object.Parent() == obj_cont)
        object.RemoveFromParent();
}

// NOLINTNEXTLINE(performance-unnecessary-value-param): the caller's pointer may lie in the list
void TemplatePlay::RemoveObject(Ref<PlayObj> object)
{
    Dismiss(*object);
    // `Dismiss` detaches only from `obj_cont`; this also covers an object in another container.
    object->RemoveFromParent();
    object->state = PlayObj::STAT_DELETED;
    std::erase(objects, object);
}

Ref<PlayObj> TemplatePlay::GetObjectById(const std::string& id)
{
    // Scene objects come before buttons if an id occurs in both.
    const Ref<PlayObj> object = GetObjectById(id, objects);
    return object ? object : GetObjectById(id, buttons->buttons);
}

void TemplatePlay::SetObjectsLinks(const Objects& list)
{
    for (const Ref<PlayObj>& object : list)
        scene_links.FindTouchPartners(*object);
    SetLinkedDragonBonesObjects(list);
}

void TemplatePlay::SetLinkedDragonBonesObjects(const Objects& list)
{
    for (const Ref<PlayObj>& object : list)
        scene_links.FindSkeletonPartners(*object);
}

bool TemplatePlay::Animate(const Ref<PlayObj>& object, const std::string& keyword)
{
    const Ref<AnimationController>& animator = object->animator;
    // An animation that is already running counts as a success and isn't started again.
    return animator && (animator->FieldIsPlaying(keyword) || animator->StartByKeyword(keyword));
}

void TemplatePlay::AnimateAll(const std::string& keyword)
{
    for (const Ref<PlayObj>& object : objects)
        object->StartMovements(keyword);
}

void TemplatePlay::PlayCorrectSoundForImages()
{
    PlayForImages(objects, &PlayImage::correct_sound);
}

void TemplatePlay::PlayWrongSoundForImages()
{
    PlayForImages(objects, &PlayImage::wrong_sound);
}

void TemplatePlay::GenerateSmartObj()
{
    SmartObjectGenerator::GenerateN(objects);
}

// Touches and links

Ref<PlayObj> TemplatePlay::CheckTouch(const Ref<InputPoint>& touch)
{
    return touches.Route(touch);
}

void TemplatePlay::OpenSceneLink(const Ref<PlayObj>& object)
{
    scene_links.OpenSceneLink(*object);
}

// Every frame

void TemplatePlay::Update(double dt)
{
    buttons->Update(dt);
    // Follows the buttons' update, so a request made there is handled in the same frame.
    video.StartWhenAsked();
    effects->Update(dt);
    for (const Ref<PlayButton>& button : buttons->buttons)
        button->UpdateEffects(dt);
    offer.AddStatusAmount();
    UpdateHint(dt);
    UpdateParticles(dt);
    offer.UpdateBars(dt);
    offer.FollowLink();
    carry_over.UpdateNonReusables(dt);
    // `UpdateObject` returns false if it took the object out; the next one then has the same
    // index, so `i` stays. The copied `Ref` keeps the object alive after its removal from the
    // list.
    for (size_t i = 0; i < objects.size();) // the list may change during the loop
        if (UpdateObject(Ref(objects[i]), dt))
            i++;
    // Cleared only now, since the loop above reads it for each object.
    GuiStatusBar::status_feedback = false;
    UpdateState(dt);
    tester.Update(dt);
    GlobalEffects::Update(dt);
    for (const Ref<PlayObj>& object : objects)
        if (object->dragon_bones_obj)
            object->dragon_bones_obj->SetSlotDisplayIndex();
}

void TemplatePlay::UpdateHint(double dt)
{
    hint->Update(dt);
    if (!hint->IsRequestingNewActions())
        return;
    // While the next button is visible, the hint's actions and objects are replaced by that button
    // alone, so it doesn't point at the scene's own objects.
    if (btn_next && btn_next->IsVisible()) {
        btn_next->type = ObjectTypes::TYPE_BUTTON; // also when the document doesn't name it
        btn_next->subtype = ObjectSubType::TYPE_BUTTON;
        hint->SetOffset(0, 0); // the offset was meant for the scene's own objects
        hint->ResetActionList();
        hint->Add2(ActionData::TYPE_CLICK, ObjectTypes::TYPE_BUTTON, ObjectSubType::TYPE_BUTTON);
        hint->OverrideObjList(Objects{btn_next});
    } else if (hint->NeedsRefresh()) {
        hint->ResetActionList();
        RefreshHintActions(hint);
    }
    hint->ActionsPassed();
}

void TemplatePlay::UpdateParticles(double dt)
{
    std::erase_if(particles, [dt](const Ref<ParticleSystem>& system) {
        system->Update(dt);
        if (!system->IsCompleted())
            return false;
        system->Destroy();
        return true;
    });
}

// Returns false if the object has been erased from `objects`. An open link goes before a deletion,
// so a deleted object with a pending link isn't dismissed in this pass.
bool TemplatePlay::UpdateObject(const Ref<PlayObj>& object, double dt)
{
    if (GuiStatusBar::status_feedback)
        ShowStatus(*object);
    object->look.ChangeImageOnStatusChange();
    offer.CheckObject(object);
    object->Update(dt);
    object->UpdateEffects(dt);
    if (std::exchange(object->notify_level_locked, false) && gui_coins)
        gui_coins->NotEnoughExp();

    if (object->goto_link && object->scene_link != 0) {
        OpenSceneLink(object);
    } else if (object->state == PlayObj::STAT_DELETED) {
        Dismiss(*object);
        return std::erase(objects, object) == 0;
    } else {
        touches.OpenAddressOnTap(*object);
    }
    return true;
}

void TemplatePlay::UpdateState(double dt)
{
    farewell.Update(dt);
    switch (state) {
    case STAT_RATE_POP_UP:
        state = STAT_ENABLED;
        break;
    case STAT_DISAPPEARING:
        CheckIfDisappeared();
        break;
    case STAT_TIMEOUT:
        // Called in each frame of this state and again by `Disappear`, so `Begin` has to cope with
        // repeated calls.
        farewell.Begin(*this);
        // With 0.5 s left and frames of 0.2 s, the remainder is 0.3, 0.1 and then -0.1, so the
        // third frame moves on.
        if ((timeout -= dt) > 0)
            break;
        if (next_button && btn_next && !btn_next->IsVisible()) {
            state = STAT_WAITING_NEXT;
            btn_next->SetVisible(true);
            // `TimeOut` has retired the scene's buttons, and this one is needed again.
            btn_next->is_retired = false;
        } else {
            Disappear();
        }
        break;
    case STAT_WAITING_NEXT:
        if (btn_next && btn_next->Clicked())
            Disappear();
        break;
    case STAT_SHOWING_VIDEO_AD:
        video.WaitForEnd();
        break;
    case STAT_FREEZE:
        // The clamp ends at exactly 0, which makes the comparison below reliable.
        timeout = std::max(timeout - dt, 0.0);
        if (timeout == 0)
            FreezeEnded();
        break;
    case STAT_GAME_FINISHED:
        if (!gui_coins || gui_coins->CoinsAnimationFinished())
            TimeOut();
        break;
    }
}

// Rewards

void TemplatePlay::PostReward(const Reward& reward, Point place)
{
    SetReward(reward);
    correct_pos = place;
    QueueReward();
}

void TemplatePlay::PostSilentReward(const Reward& reward, Point place)
{
    SetReward(reward);
    coin_pos = place;
    QueueReward();
}

// Sets no new values, so the mistake is queued with those of the last reward.
void TemplatePlay::PostMistake(Point place)
{
    wrong_pos = place;
    QueueReward();
}

// Turns the places that are set into queued rewards, in the order correct, mistake, silent, and
// clears them. All take the last values, but a correct or mistaken action uses up the status
// amount: with an amount of 5 and both places set, the first entry carries 5 and the second 0.
// Coins and experience stay.
void TemplatePlay::QueueReward()
{
    const std::pair<std::optional<Point>&, PostedReward::Kind> places[] = {
        {correct_pos, PostedReward::CORRECT},
        {wrong_pos, PostedReward::MISTAKE},
        {coin_pos, PostedReward::SILENT}};
    for (const auto& [place, kind] : places) {
        if (!place)
            continue;
        posted_rewards.push_back({LastReward(), *place, kind});
        place.reset();
        if (kind != PostedReward::SILENT)
            status_amount = 0;
    }
}

std::vector<PostedReward> TemplatePlay::TakePostedRewards()
{
    // Picks up places that were set without a call to one of the posting methods.
    QueueReward();
    return std::exchange(posted_rewards, {});
}

void TemplatePlay::SetReward(const Reward& reward)
{
    setting_coin_value = reward.coins;
    setting_exp_value = reward.experience;
    status_bar_id = reward.status_bar_id;
    status_amount = reward.status_amount;
}

Reward TemplatePlay::LastReward() const
{
    return {setting_coin_value, setting_exp_value, status_bar_id, status_amount};
}

// The end

void TemplatePlay::TimeOut()
{
    if (HasEnded())
        return;
    is_won = true;
    RetireButtons();
    // Without a transition the wait is dropped, and the next pass through `STAT_TIMEOUT` moves on.
    if (template_data->transition == 0)
        timeout = 0;
    state = STAT_TIMEOUT;
    PlayTemplateCompleteEffect();
    RecordCompletion();
}

void TemplatePlay::RecordCompletion()
{
    SceneLockManager::CheckScene(template_data);
}

void TemplatePlay::RetireButtons()
{
    for (const Ref<PlayButton>& button : buttons->buttons)
        button->is_retired = true;
}

void TemplatePlay::PlayTemplateCompleteEffect()
{
    if (HasEffect(complete_effect))
        effects->PlayEffect(complete_effect);
    if (completed_sound)
        completed_sound->Play();
}

void TemplatePlay::Disappear()
{
    if (is_leaving || tester.HoldsScene())
        return;
    hint->Disable();
    PrepareToDisappear();
    // Drawn before `EndAnimations`, whose movements could otherwise change how the objects look in
    // the picture.
    GenerateSmartObj();
    farewell.Begin(*this);
    EndAnimations();
    farewell.AddDisappearance(*this);
    // If the tester stops it here, `state` and `is_leaving` are unchanged, so a later call goes
    // through these steps again.
    if (!tester.MayDisappear())
        return;
    state = STAT_DISAPPEARING;
    is_leaving = true;
    RetireButtons();
}

void TemplatePlay::EndAnimations()
{
    for (const Ref<PlayObj>& object : Objects(objects)) {
        if (object->animator)
            object->animator->DisableByKeyword(SettingDataList::CLICK_ANI);
        object->StartMovements(SettingDataList::DISAPPEAR_ANI);
    }
}

void TemplatePlay::CheckIfDisappeared()
{
    if (!farewell.SoundsAndAnimationsEnded())
        return;
    if (gui_coins)
        for (const Ref<GuiCoinBase>& thing : gui_coins->things)
            thing->phase = 1;
    Stop();
    state = STAT_COMPLETED;
}

bool TemplatePlay::RestartOnFail()
{
    return offer.RestartOnFail();
}

// Chooses between the offer, a restart and the failure scene. Suppose a status bar has reached its
// restart value: with `POP_UP_FIRST` the offer still appears, with another order the scene fails
// at once. If nothing is offered and no bar asks for a restart, a link of 0 means failure, and a
// link to scene 7 leads there through `Disappear`.
void TemplatePlay::LoseGame(bool offer_to_continue, FailureOrder order)
{
    if (HasEnded())
        return;
    if (offer_to_continue && (order == POP_UP_FIRST || !RestartOnFail())) {
        state = STAT_PURCHASE_LIVE;
    } else if (RestartOnFail() || scene_link_on_failure == 0) {
        state = STAT_FAILED;
    } else {
        LeaveForFailureScene();
        Disappear();
    }
}

// The other destinations are cleared so that they can't compete with the failure scene.
void TemplatePlay::LeaveForFailureScene()
{
    redirect_to_scene = 0;
    go_to_link = false;
    next_scene = scene_link_on_failure;
}

void TemplatePlay::FreezeFor(double seconds)
{
    state = STAT_FREEZE;
    timeout = seconds;
}

// After a refusal the failure link decides, as in `LoseGame`, but the status bars aren't asked.
void TemplatePlay::ContinueGame(bool go_on)
{
    if (go_on) {
        state = STAT_ENABLED;
        return Activate();
    }
    if (scene_link_on_failure == 0) {
        state = STAT_FAILED;
        return;
    }
    LeaveForFailureScene();
    // With both settings naming the same scene, `Disappear` is skipped, and with it the drawing
    // and the end animations.
    if (scene_link_on_pop_up_continue == scene_link_on_failure)
        state = STAT_COMPLETED;
    else
        Disappear();
}

// Called by the game window

void TemplatePlay::KeepWork()
{
    if (state == STAT_GAME_FINISHED)
        TimeOut(); // which records it as won
    // `Disappear` has drawn before it sets `STAT_DISAPPEARING`, so drawing is left for a scene in
    // its timeout, a won one that waits for the next button, or an unfinished one that resumes its
    // work.
    const bool is_drawn = state == STAT_DISAPPEARING || state == STAT_COMPLETED;
    if (!is_drawn && (IsEnding() || resumes_work))
        GenerateSmartObj();
}

bool TemplatePlay::IsEnding() const
{
    return state == STAT_TIMEOUT || (state == STAT_WAITING_NEXT && is_won) || state == STAT_DISAPPEARING ||
           state == STAT_COMPLETED;
}

void TemplatePlay::PlayAnimationOnSceneRestart()
{
    AnimateAll(SettingDataList::RESTART_ANI);
}

void TemplatePlay::PlayIntroSound()
{
    if (intro_sound)
        intro_sound->Play();
}

void TemplatePlay::Activate()
{
    for (const Ref<PlaySound>& sound : {intro_sound, completed_sound})
        if (sound)
            sound->Resume();
    if (photo_gallery)
        photo_gallery->SetAppState(PhotoGallery::APP_FOREGROUND);
    AddDragonBonesObjToWorldClock();
}

void TemplatePlay::Deactivate()
{
    if (completed_sound)
        completed_sound->Pause();
    if (photo_gallery)
        photo_gallery->SetAppState(PhotoGallery::APP_BACKGROUND);
}

void TemplatePlay::Silence()
{
    for (const Ref<PlaySound>& sound : {intro_sound, completed_sound})
        if (sound)
            sound->Stop();
    for (const Ref<PlayObj>& button : AsObjects(buttons))
        button->StopSounds();
    for (const Ref<PlayObj>& object : objects)
        if (!reuse_objects || object->type != ObjectTypes::TYPE_IMAGE) // an image may go on in the next scene
            object->StopSounds();
}

void TemplatePlay::Stop()
{
    Silence();
    // Dropped after `Silence`, which still needs them; from now on `Activate` has no sound to
    // resume.
    intro_sound = completed_sound = nullptr;
    tester.EndSession();
}

void TemplatePlay::ForceStopObjectSounds()
{
    for (const Ref<PlayObj>& object : objects)
        object->StopSounds();
}

void TemplatePlay::FinalizeAndCleanUp()
{
    // With reuse on, the frames are left alone, since objects may go on in the next scene.
    if (!reuse_objects)
        for (const Ref<PlayObj>& object : objects)
            object->look.StopFrame();
}

void TemplatePlay::ReadStatusBarsSettings()
{
    // Entry n of both columns belongs together; the bar's id is in the column named `value`.
    status_amount_arr = settings->GetValuesArray("status_bar_increase", "amount");
    status_bar_id_arr = settings->GetValuesArray("status_bar_increase", "value");
}

void TemplatePlay::RemoveLocksByLevel()
{
    // Works on a copy, so that a change to `objects` during the unlocking can't invalidate the
    // loop. Locks of another kind are left as they are.
    for (const Ref<PlayObj>& object : Objects(objects))
        if (const auto& lock = object->lock_controller;
            lock && lock->GetLockSubtype() == LockBase::SUBTYPE_LEVEL_LOCK)
            lock->TryUnlock();
}

// The constructor clears the skeleton clock, so skeletons are added to it here, when the scene
// becomes active, and their animations go on.
void TemplatePlay::AddDragonBonesObjToWorldClock()
{
    for (const Ref<PlayObj>& object : objects)
        if (const Ref<DragonBonesObject>& skeleton = object->dragon_bones_obj) {
            skeleton->AddToWorldClock();
            skeleton->ResumeAnimation();
        }
}

} // namespace Velm::Kivoro
