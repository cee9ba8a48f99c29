#pragma once

#include "builder/Editor/EditorObj.h"

namespace Velm::Kivoro
{
class LockController;
class PromoTemplateData;
struct LockData;
} // namespace Velm::Kivoro

namespace Velm::Builder
{

/// The lock on a scene object, as the builder edits it. It shows the player's own `LockController`, always
/// closed, and has an image, a place and settings of its own.
///
///     const auto lock = Make<LockControllerEditor>();
///     if (lock->InitPromoLock(object->lock_promo_data, promo))
///         object->Add(object->lock_controller_editor = lock);
class LockControllerEditor : public EditorObj
{
public:
    using Promo = Runtime::Ref<Kivoro::PromoTemplateData>;

    LockControllerEditor();

    // One of these makes the lock. The element may be absent. They return false when there is nothing to
    // lock.
    bool InitPromoLock(const Runtime::Xml& xml, const Promo& promo);
    bool InitLevelLockWithPromoData(const Runtime::Xml& xml, const Promo& promo);
    bool InitItemLockWithLockData(const Runtime::Xml& xml, const Kivoro::LockData& lock_data);
    bool InitSceneLock(const Runtime::Xml& xml);

    int GetLockType() const; // see `LockBase`; 0 without a lock
    Runtime::Point GetLockSize() const;
    void SetInactive(bool on);

    /// Returns the whole lock element, named for its kind of lock, or "" without a lock. The prefix is
    /// unused.
    std::string GetXML(const std::string& prefix = "") override;
    /// The image lies beneath what the controller shows.
    void SetImage(const ResourceRef& resource) override;
    void ResetImage() override;
    void ResetToDefault() override;
    void Update(double dt) override;

protected:
    ~LockControllerEditor() override;
    void InitSettings() override;

private:
    void Begin(const Runtime::Xml& xml);
    bool Finish(const Runtime::Xml& xml, bool is_locked, bool shows_level);
    void InitLevelLockSettings();
    bool IsOpenedByLevel() const;
    const char* ElementName() const;

    Runtime::Ref<Kivoro::LockController> lock_controller;
};

} // namespace Velm::Builder
