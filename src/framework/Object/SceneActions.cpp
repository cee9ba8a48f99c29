/*
 * Works out from saved records which of an object's actions are due, and applies them to its
 * visibility and scene lock. The constructor counts the rows of each action, and every newly
 * counted record lowers that number until it reaches zero. Hard actions are applied first, because
 * whether they hide the object decides how the plain rows are treated. The counts live in the
 * instance, while the records persist in SavedData.
 */
#include "framework/Object/SceneActions.h"

#include "core/Storage/SavedData.h"
#include "data/Resources/Resource.h"
#include "framework/Locks/LockController.h"
#include "framework/Locks/SceneLockManager.h"
#include "framework/Object/ObjectRules.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

// These names are also saved as record values, so renaming one would leave progress saved under
// the old name unrecognised.
constexpr const char* SHOW = "show";
constexpr const char* HIDE = "hide";
constexpr const char* LOCK = "lock";
constexpr const char* UNLOCK = "unlock";
constexpr const char* HARD_SHOW = "hard_show";
constexpr const char* HARD_HIDE = "hard_hide";

} // namespace

// The rows are kept by reference and must outlive this object. Two "show" rows give
// `outstanding["show"]` the value 2.
SceneActions::SceneActions(PlayObj& object, const std::vector<Row>& rows)
    : object(object)
    , rows(rows)
{
    for (const Row& row : rows)
        outstanding[row.action]++;
    goes_both_ways = outstanding.contains(HARD_SHOW) && outstanding.contains(HARD_HIDE);
}

void SceneActions::Apply()
{
    for (const Row& row : rows)
        if (row.action == HARD_SHOW || row.action == HARD_HIDE)
            ApplyHard(row);

    // An object that hard actions show and hide starts over each time it has been hidden.
    for (const Row& row : rows) {
        if (row.action != SHOW && row.action != HIDE && row.action != LOCK && row.action != UNLOCK)
            continue;
        if (hard_hidden && goes_both_ways)
            Forget(row);
        else
            ApplyPlain(row);
    }
}

// A due "hard_hide" ends its row, while completed scenes that aren't enough yet let the loop go on
// to the next. For "hard_show", an open scene hides the object meanwhile, but only if it has both
// hard actions.
void SceneActions::ApplyHard(const Row& row)
{
    for (const std::string& record : Records(row)) {
        const bool is_completed = Read(row, record) != Progress::OPEN;
        const bool is_due = is_completed && Count(row, record);
        if (row.action == HARD_HIDE) {
            if (is_due) {
                hard_hidden = true;
                return Show(false);
            }
        } else if (is_completed) { // a row of this action counts one scene at most
            if (is_due)
                Show(true);
            return;
        } else if (goes_both_ways) {
            Show(false);
        }
    }
}

void SceneActions::ApplyPlain(const Row& row)
{
    int& lock = object.rules.scene_lock_state;
    for (const std::string& record : Records(row)) {
        // Read before Count, which changes a seen record to a known one, because the unlock case
        // below needs the earlier answer.
        const Progress progress = Read(row, record);
        if (row.action == SHOW && (shown || hard_hidden))
            continue;
        // An open scene holds the object hidden or locked for now, and a later record can undo
        // this. With one "show" row for A and B, where only B is completed, A hides the object and
        // B then shows it.
        if (progress == Progress::OPEN) {
            if (row.action == SHOW)
                Show(false);
            else if (row.action == UNLOCK)
                lock = LockController::SCENE_LOCK_STATE_LOCKED;
            continue;
        }
        if (!Count(row, record))
            continue;

        // Setting `shown` stops open scenes in later "show" rows from hiding the object again. For
        // an unlock, the record that completes the count decides between the fresh and the already
        // unlocked state.
        if (row.action == SHOW)
            Show(shown = true);
        else if (row.action == HIDE)
            Show(false);
        else if (row.action == LOCK)
            lock = LockController::SCENE_LOCK_STATE_LOCKED;
        else if (progress == Progress::FRESH)
            lock = LockController::SCENE_LOCK_STATE_UNLOCK;
        else
            lock = LockController::SCENE_LOCK_STATE_UNLOCKED;
        return;
    }
}

// Compares the saved value directly, because Read would first move it on to SEEN.
void SceneActions::Forget(const Row& row) const
{
    for (const std::string& record : Records(row))
        if (SavedData::Get(record).Text() == COMPLETED)
            SavedData::Set(record, nullptr);
}

// Needs an image, whose id is part of the key. Links without a completion key are skipped, but
// their row still counts in `outstanding`.
std::vector<std::string> SceneActions::Records(const Row& row) const
{
    std::vector<std::string> records;
    for (const std::string& link : Text::Split(row.scenes, ";"))
        if (const int scene = SceneLockManager::CompletionKey(TemplateData::DecodeSceneID(link)))
            records.push_back(SceneLockManager::ActionKey(scene, Numbers::ToText(object.img_res->id),
                                                          row.action, object.object_id));
    return records;
}

// Not a pure query: a record at COMPLETED is saved as SEEN and reported as FRESH. It stays FRESH
// until Count stores the action's name.
SceneActions::Progress SceneActions::Read(const Row& row, const std::string& record)
{
    if (SavedData::Get(record).Text() == COMPLETED)
        SavedData::Set(record, SEEN);
    const std::string& value = SavedData::Get(record).Text();
    return value == SEEN ? Progress::FRESH : value == row.action ? Progress::KNOWN : Progress::OPEN;
}

bool SceneActions::Count(const Row& row, const std::string& record)
{
    // Rows of one action that name the same scene share a record, so it lowers the number once:
    // two such rows go from 2 to 1 and still wait.
    if (counted.insert(record).second) {
        outstanding[row.action]--;
        if (SavedData::Get(record).Text() == SEEN)
            SavedData::Set(record, row.action);
    }
    // The number can fall below zero. With "hide" rows for A;B and for C, all completed, the first
    // row reaches 0 and the second -1.
    return outstanding[row.action] <= 0;
}

void SceneActions::Show(bool is_shown)
{
    object.SetVisible(is_shown);
    object.hidden_object = !is_shown;
}

} // namespace Velm::Kivoro
