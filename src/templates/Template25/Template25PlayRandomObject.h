#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// Something to collect that lies on a branch's map only now and then. Once it is out it stays, over visits
/// and runs, until it is touched.
class Template25PlayRandomObject : public PlayObj
{
public:
    Template25PlayRandomObject();

    void Init(const Runtime::Xml& xml = {}) override;
    bool SpawnNewRandomObject(); // whether it is out on this visit
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;

    int coins_value = 10;
    int exp_value = 10;
    bool collected = false;

private:
    std::string SavedKey() const;
    void Remember(const std::string& event) const; // with the time

    double appear_percentage = 20;
    double minimal_appear_interval = 10; // minutes after it was collected
};

} // namespace Velm::Kivoro
