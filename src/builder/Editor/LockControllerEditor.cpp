/*
 * Makes a lock in three steps that the four makers share: `Begin` reads the element into this
 * object, a fresh controller works out from the data whether anything is locked, and `Finish`
 * settles the scale and adds the controller. From then on, the controller's type and subtype
 * choose the saved element's name and the level display. Before `Begin` there is no controller,
 * and the queries return fallbacks.
 */
#include "builder/Editor/LockControllerEditor.h"

#include "builder/Editor/SettingTables.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "framework/Locks/LockController.h"

namespace Velm::Builder
{

using namespace Runtime;
using namespace Kivoro;
using List = SettingDataList;

LockControllerEditor::LockControllerEditor()
{
    type = ObjectTypes::TYPE_IMAGE;
    obj_subtype = ObjectSubType::TYPE_LINK_BUTTON;
    reset_to_default = true;
}

LockControllerEditor::~LockControllerEditor() = default;

void LockControllerEditor::InitSettings()
{
    EditorObj::InitSettings();
    RemoveAnimations();
    for (const char* keyword : {"end_sound", "idle_sound", List::EFF_ON_HOLD, List::EFF_ON_CLICK})
        settings->RemoveSettingByKeyword(keyword);
    SettingTables::DeclareUnlockSound(*this);
}

void LockControllerEditor::InitLevelLockSettings()
{
    SettingTables::DeclareLevelDisplay(*this);
    RemoveAnimations();
    RemoveEffects();
}

// Making the lock

void LockControllerEditor::Begin(const Xml& xml)
{
    // A lock can be made again on the same object. The new controller exists before the element is
    // read, so a `SetImage` during the reading reaches it and not the old one.
    if (lock_controller)
        lock_controller->RemoveFromParent();
    lock_controller = Make<LockController>();
    lock_controller->SetEditorMode(true);
    InitWithXML(xml);
}

bool LockControllerEditor::Finish(const Xml& xml, bool is_locked, bool shows_level)
{
    if (!is_locked)
        return false;
    if (shows_level)
        InitLevelLockSettings();
    // A controller that gets no element shrinks itself to the branch's asset scale. That scale belongs to
    // this object, which is what gets saved; otherwise the player would show the lock at another size.
    if (const Ref<TouchTransform> inner = lock_controller->transf) {
        // With the object at 2 and the controller at 0.5, both end at 1, and the lock keeps its
        // size. When there is an element, the controller's scale is dropped and the object's
        // counts alone.
        if (!xml)
            transf->SetScale(transf->scale_x * inner->scale_x, transf->scale_y * inner->scale_y);
        inner->SetScale(1, 1);
    }
    Add(lock_controller);
    return true;
}

bool LockControllerEditor::InitPromoLock(const Xml& xml, const Promo& promo)
{
    Begin(xml);
    return Finish(xml, lock_controller->InitPromoLock({}, promo), false);
}

bool LockControllerEditor::InitLevelLockWithPromoData(const Xml& xml, const Promo& promo)
{
    Begin(xml);
    return Finish(xml, lock_controller->InitLevelLockWithPromoData({}, promo), true);
}

bool LockControllerEditor::InitItemLockWithLockData(const Xml& xml, const LockData& lock_data)
{
    Begin(xml);
    if (lock_data.ignore_init)
        LockController::StandUpright(*transf, lock_data);
    // Kept apart from the call below because C++ doesn't fix the order in which arguments are
    // evaluated, and `IsOpenedByLevel` needs the subtype of an initialised controller.
    const bool is_locked = lock_controller->InitItemLockWithLockData({}, lock_data);
    return Finish(xml, is_locked, IsOpenedByLevel());
}

bool LockControllerEditor::InitSceneLock(const Xml& xml)
{
    Begin(xml);
    return Finish(xml, lock_controller->InitSceneLockWithState({}, LockController::SCENE_LOCK_STATE_LOCKED),
                  false);
}

// What it is

int LockControllerEditor::GetLockType() const
{
    return lock_controller ? lock_controller->GetLockType() : 0;
}

bool LockControllerEditor::IsOpenedByLevel() const
{
    return lock_controller && lock_controller->GetLockSubtype() == LockBase::SUBTYPE_LEVEL_LOCK;
}

Point LockControllerEditor::GetLockSize() const
{
    return lock_controller ? lock_controller->GetLockSize() : Point{1, 1};
}

const char* LockControllerEditor::ElementName() const
{
    switch (GetLockType()) {
    case LockBase::TYPE_PROMO_LOCK:
        return "lock_obj";
    case LockBase::TYPE_LEVEL_LOCK:
        return "lock_level_obj";
    case LockBase::TYPE_SCENE_LOCK:
        return "scene_lock_obj";
    case LockBase::TYPE_ITEM_LOCK:
        // Item locks share the elements of the other kinds, so the name alone doesn't tell an item
        // lock from a level or promo lock.
        return IsOpenedByLevel() ? "lock_level_obj" : "lock_obj";
    default:
        return nullptr;
    }
}

std::string LockControllerEditor::GetXML(const std::string&)
{
    const char* element = ElementName();
    return element ? std::string("<") + element + ">" + EditorObj::GetXML() + "</" + element + ">" : "";
}

// Its look

void LockControllerEditor::SetInactive(bool on)
{
    if (lock_controller)
        lock_controller->SetInactive(on);
}

void LockControllerEditor::SetImage(const ResourceRef& resource)
{
    EditorObj::SetImage(resource);
    if (!lock_controller)
        return;
    // Taking the controller's index pushes it up, over the image. Before `Finish` it isn't a child
    // yet, and this step is skipped.
    if (image_obj && Holds(lock_controller.Get()))
        AddAt(image_obj, IndexOf(lock_controller.Get()));
    image ? lock_controller->SetLockImage() : lock_controller->ResetLockImage();
}

void LockControllerEditor::ResetImage()
{
    // A call that removes an image keeps the scale; only a call that finds none sets it back to 1.
    if (!RemoveImage())
        transf->SetScale(1, 1);
}

void LockControllerEditor::ResetToDefault()
{
    SetImage(nullptr);
    transf->SetScale(1, 1);
}

void LockControllerEditor::Update(double dt)
{
    EditorObj::Update(dt);
    if (!lock_controller)
        return;
    lock_controller->Update(dt);
    // Read in every update, so a changed setting shows without making the lock again. The fallback
    // of 1 shows the level.
    if (IsOpenedByLevel())
        lock_controller->SetDisplayLevel(settings->GetInt("display_level", "value", 1) > 0);
}

} // namespace Velm::Builder
