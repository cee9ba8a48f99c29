#pragma once

#include "framework/Locks/LevelLock.h"
#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// A scene object that looks like a level lock but locks nothing. It shows the level, on the star and padlock
/// or on a picture.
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
