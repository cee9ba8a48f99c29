#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// A collectable that appears on a branch's map at random. Once it has appeared it stays, across visits and
/// runs, until it is touched.
class Template25PlayRandomObject : public PlayObj
{
public:
    Template25PlayRandomObject();

    void Init(const Runtime::Xml& xml = {}) override;
    bool SpawnNewRandomObject(); // returns true if it is present on this visit
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;

    int coins_value = 10;
    int exp_value = 10;
    bool collected = false;

private:
    std::string SavedKey() const;
    void Remember(const std::string& event) const; // saves the event with the current time

    double appear_percentage = 20;
    double minimal_appear_interval = 10; // minutes after it was collected
};

} // namespace Velm::Kivoro
