#pragma once

#include "framework/Locks/LevelLock.h"
#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// A scene object that only looks like a level lock: the star with its padlock, or a picture, and the level.
class PlayLockLevel : public PlayObj
{
public:
    explicit PlayLockLevel(const Runtime::Symbol& art = Runtime::Symbol::Named("Velm.Kivoro.PlayLockLevel"));

    void Init(const Runtime::Xml& xml = {}) override;
    void SetImage(const Runtime::Ref<Resource>& resource) override;
    void SetInitialValues(int level);

    const Runtime::Ref<LevelLock> obj;
    int lock_level = 0;
    bool display_level = true;
};

} // namespace Velm::Kivoro
