/*
 * Decides by time and chance whether a collectable object appears, and remembers in SavedData that
 * it has appeared or been taken. Init() comes first, since the key is made from the image and
 * position; the time saved by SetTouch() then starts the wait for the next one.
 */
#include "templates/Template25/Template25PlayRandomObject.h"

#include "core/Math/XorRandom.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "data/Resources/Resource.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

// What is saved: one of these, a comma, and the seconds since 1970
constexpr const char* SPAWNED = "spawned";
constexpr const char* COLLECTED = "collected";

} // namespace

Template25PlayRandomObject::Template25PlayRandomObject()
{
    type = ObjectTypes::TYPE_CORRECT_OBJECT;
    subtype = ObjectSubType::TYPE_RANDOM_OBJECT;
}

void Template25PlayRandomObject::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    appear_percentage = settings->GetReal("appear_percentage", "value", appear_percentage);
    minimal_appear_interval =
        settings->GetReal("minimal_appear_percentage", "value", minimal_appear_interval);
    coins_value = settings->GetInt("give_coins", "value", coins_value);
    exp_value = settings->GetInt("give_exp", "value", exp_value);
}

bool Template25PlayRandomObject::SpawnNewRandomObject()
{
    double last_spawn_time = 0;
    if (const auto saved = Text::Split(SavedData::Get(SavedKey()).ToText(), ","); saved.size() == 2) {
        // Still uncollected from an earlier visit, so it returns without a new draw.
        if (saved[0] == SPAWNED)
            return true;
        last_spawn_time = Numbers::Or(Numbers::LeadingInteger(saved[1]), 0);
    }
    // The interval is in minutes: taken at 1000 with an interval of 10, it is due after 1600. With
    // nothing saved, the count starts from 0.
    const bool is_due = last_spawn_time + minimal_appear_interval * 60 < double(Data::GetTime());
    if (!is_due || appear_percentage < XorRandom::Range(0, 100))
        return false;
    Remember(SPAWNED);
    return true;
}

void Template25PlayRandomObject::SetTouch(const Ref<InputPoint>& point)
{
    // Set by the first successful touch, so an object is collected only once.
    if (click_through)
        return;
    PlayObj::SetTouch(point);
    if (!img_res)
        return;
    click_through = collected = true;
    Remember(COLLECTED);
}

std::string Template25PlayRandomObject::SavedKey() const
{
    // Objects with the same image and whole-number position share one entry.
    return "is_spawned_" + std::to_string(img_res ? img_res->id : 0) +
           std::to_string(Numbers::ToInt(transf->initial_pos.x)) +
           std::to_string(Numbers::ToInt(transf->initial_pos.y));
}

void Template25PlayRandomObject::Remember(const std::string& event) const
{
    SavedData::Set(SavedKey(), event + "," + std::to_string(Data::GetTime()));
}

} // namespace Velm::Kivoro
