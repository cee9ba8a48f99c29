#pragma once

#include "runtime/base/Value.h"
#include "runtime/files/Store.h"

#include <cstdint>
#include <string>

namespace Velm
{

/// All that is kept on the device: one store for the hub and every branch together, and one for each branch,
/// of which at most one is open. Values keep their kind. Changes are in memory until `Save`.
class SavedData
{
public:
    /// Opens the global store and finds out who plays. Once at the start, before anything else reads it.
    static void InitGlobal();
    /// Opens the store of a branch and takes its coins, experience and level; the one before is saved first.
    static void Init(const std::string& bundle_id);

    /// The branch's own values. Without an open store reads give none or 0 and writes do nothing.
    static const Runtime::Value& Get(const std::string& key);
    static int GetInt(const std::string& key); // texts by their leading digits, other kinds are 0
    static void Set(const std::string& key, const Runtime::Value& value);
    static Runtime::Value GetAll(); // a map of all entries

    /// The same for the global store. A list comes back as the stored one itself: what is changed in it is
    /// written by the next `Save`.
    static const Runtime::Value& GetGlobal(const std::string& key);
    static int GetGlobalInt(const std::string& key);
    static void SetGlobal(const std::string& key, const Runtime::Value& value);
    static Runtime::Value GetGlobalAll();

    static void AddCoins(int amount); // negative to spend; never below 0
    static void AddExperience(int amount);

    /// Writes both stores if anything changed since the last time.
    static void Save();
    /// Like `Save`, but writes in the background. It is for routine saving, such as at each change of scene.
    /// A purchase or a prize, which must be on the device before it is shown, needs `Save`.
    static void SaveLater();
    /// Empties the branch's store and closes it.
    static void Reset();
    static void MustRestart(); // asks the player to
    static void DumpData();    // into the log; what is secret is masked

    /// Returns whether the value of that key must never be logged or sent.
    static bool IsSecret(const std::string& key);

    /// Saves the device's own data and sets it aside. Until `EndScratch` the game works on empty stores that
    /// are never written, as a new player; a further call empties them again. For replays of other players.
    static void BeginScratch(const std::string& bundle_id);
    /// Brings the device's own data back. Does nothing when it has not been set aside.
    static void EndScratch();
    /// Between those two calls, the folder for the player's pictures, which `EndScratch` deletes. Empty at
    /// any other time.
    static std::string ScratchFolder();

    static inline int coins = 0; // of the open branch
    static inline int experience = 0;
    static inline int level = 0;
    static inline int last_experience = 0; // as the last level bar showed it
    static inline bool coins_recorded = false;
    static inline bool changes_made = false;

    static inline uint32_t rand_num = 0;  // below 2^20, the same in every run on this device
    static inline std::string player_id;  // the same
    static inline std::string session_id; // new in every run
    static inline bool first_run = false;
    static inline bool fb_clicked = false;
    static inline std::string idfa;

    static inline int user_id = 0; // a builder's login
    static inline int login_state = -1;
    static inline std::string user_email;

    static inline Runtime::Ref<Runtime::Store> so_global;
    static inline Runtime::Ref<Runtime::Store> shared_object;
};

} // namespace Velm
