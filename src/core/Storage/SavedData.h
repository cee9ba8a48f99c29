#pragma once

#include "runtime/base/Value.h"
#include "runtime/files/Store.h"

#include <cstdint>
#include <string>

namespace Velm
{

/// The data saved on the device: one global store for the hub and all branches, and one store for each
/// branch, of which at most one is open. Values keep their type. Changes stay in memory until `Save`.
class SavedData
{
public:
    /// Opens the global store and identifies the player. Call it once at start-up, before any read.
    static void InitGlobal();
    /// Opens a branch's store and reads its coins, experience and level. The previous store is saved first.
    static void Init(const std::string& bundle_id);

    /// The branch's own values. Without an open store, reads return an absent value or 0 and writes do
    /// nothing.
    static const Runtime::Value& Get(const std::string& key);
    static int GetInt(const std::string& key); // parses a text's leading digits; other types give 0
    static void Set(const std::string& key, const Runtime::Value& value);
    static Runtime::Value GetAll(); // a map of all entries

    /// The same for the global store. A list is returned by reference, so changes to it are written by the
    /// next `Save`.
    static const Runtime::Value& GetGlobal(const std::string& key);
    static int GetGlobalInt(const std::string& key);
    static void SetGlobal(const std::string& key, const Runtime::Value& value);
    static Runtime::Value GetGlobalAll();

    static void AddCoins(int amount); // negative to spend; the total never drops below 0
    static void AddExperience(int amount);

    /// Writes both stores if anything changed since the last time.
    static void Save();
    /// Like `Save`, but writes in the background. It is for routine saving, such as at each change of scene.
    /// A purchase or a prize, which must be on the device before it is shown, needs `Save`.
    static void SaveLater();
    /// Empties the branch's store and closes it.
    static void Reset();
    static void MustRestart(); // asks the player to restart
    static void DumpData();    // logs the data, with secrets masked

    /// Returns whether the value of that key must never be logged or sent.
    static bool IsSecret(const std::string& key);

    /// Saves the device's own data and sets it aside, so that another player can be replayed. Until
    /// `EndScratch` the game uses empty stores that are never written to disk. A further call empties them
    /// again.
    static void BeginScratch(const std::string& bundle_id);
    /// Brings the device's own data back. Does nothing when it has not been set aside.
    static void EndScratch();
    /// Returns the folder for the player's pictures between those two calls, and "" at any other time.
    /// `EndScratch` deletes the folder.
    static std::string ScratchFolder();

    static inline int coins = 0; // of the open branch
    static inline int experience = 0;
    static inline int level = 0;
    static inline int last_experience = 0; // as the last level bar showed it
    static inline bool coins_recorded = false;
    static inline bool changes_made = false;

    static inline uint32_t rand_num = 0;  // below 2^20, the same in every run on this device
    static inline std::string player_id;  // also the same in every run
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
