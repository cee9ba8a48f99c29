/*
 * Keeps a player's progress and identity in two key-value stores, one global and one for the open
 * branch, and mirrors part of them in static fields. `InitGlobal` comes first, then `Init` for
 * each branch that opens. Coins, experience and level change in the fields and reach the branch's
 * store through `StoreBalances`, when `Save` or `SaveLater` runs. The flags `changes_made` and
 * `is_unconfirmed` decide whether those two write at all. `BeginScratch` swaps the fields for
 * those of a temporary player, and `EndScratch` puts the copy back.
 */
#include "core/Storage/SavedData.h"

#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "core/UI/GlobalMessage.h"

#include "runtime/base/Error.h"
#include "runtime/base/Numbers.h"
#include "runtime/base/Random.h"
#include "runtime/files/Files.h"
#include "runtime/loop/Clock.h"

#include <cctype>
#include <limits>
#include <optional>
#include <tuple>

namespace Velm
{

using namespace Runtime;

namespace
{

constexpr int SESSION_ID_LENGTH = 15;
constexpr uint32_t RAND_NUM_END = 1 << 20;

std::string RandomText(int length)
{
    constexpr std::string_view LETTERS = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";
    // The product is cut down to an index from 0 to 61, which relies on `Random::Next()` staying
    // below 1.
    std::string text;
    for (int i = 0; i < length; i++)
        text += LETTERS[size_t(Random::Next() * double(LETTERS.size()))];
    return text;
}

/// Returns the name of a branch's store. Bundle ids come from downloaded documents, so they are escaped: no
/// id can name the global store or another branch's.
std::string StoreName(const std::string& bundle_id)
{
    // An index past the end counts as not plain, so a dot at the end of an id is escaped.
    const auto is_plain = [&](size_t i) {
        return i < bundle_id.size() &&
               (std::isalnum(uint8_t(bundle_id[i])) || bundle_id[i] == '-' || bundle_id[i] == '_');
    };
    // A dot between two plain characters starts a subfolder: "com.abc.game" becomes
    // "apps/com/abc/game". Other characters turn into % and two hex digits, so "a..b" gives
    // "apps/a%2e%2eb" and can't climb out of the folder. The % itself is escaped too, which keeps
    // different ids from sharing a name.
    std::string name = "apps/";
    for (size_t i = 0; i < bundle_id.size(); i++) {
        const uint8_t c = uint8_t(bundle_id[i]);
        if (is_plain(i))
            name += char(c);
        else if (c == '.' && i > 0 && is_plain(i - 1) && is_plain(i + 1))
            name += '/';
        else
            name += {'%', "0123456789abcdef"[c >> 4], "0123456789abcdef"[c & 15]};
    }
    return name;
}

/// Everything that belongs to one player.
auto PlayerFields()
{
    using S = SavedData;
    // These are references, so the tuple can be both copied from and assigned to. A new field that
    // differs between players must be added here, or the scratch player's value would remain after
    // `EndScratch`.
    return std::tie(S::so_global, S::shared_object, S::coins, S::experience, S::level, S::last_experience,
                    S::coins_recorded, S::changes_made, S::rand_num, S::player_id, S::session_id,
                    S::first_run, S::fb_clicked, S::idfa, S::user_id, S::login_state, S::user_email);
}

auto CopyPlayerFields()
{
    // Building a new tuple from the fields turns the references into values, which later changes
    // to the fields don't touch.
    return std::apply([](const auto&... field) { return std::tuple(field...); }, PlayerFields());
}

std::optional<decltype(CopyPlayerFields())> set_aside; // the device's own, while scratch stores are in use

// Call it while `set_aside` is filled, because `ScratchFolder` returns "" otherwise.
void DeleteScratchFolder()
{
    Guarded([] { Files::Delete(SavedData::ScratchFolder()); });
}

/// Returns null if the store can't be opened.
Ref<Store> Open(const std::string& name)
{
    // From here on the name no longer matters: global and branch stores alike are scratch ones
    // until `EndScratch`.
    if (set_aside)
        return Store::Scratch();
    try {
        return Store::Open(name);
    } catch (const Error& error) {
        Log("the store \"" + name + "\" can't be opened: " + error.Message());
        return nullptr;
    }
}

// Turns a failed write into false, so that `Save` can still write the other store and remember to
// try again.
bool Flush(Store& store)
{
    try {
        store.Flush();
        return true;
    } catch (const Error& error) {
        ErrorLog::Trace("SavedData.Save: " + error.Message());
        return false;
    }
}

bool is_unconfirmed = false; // a write of `SaveLater` may still be under way, or may have been refused

void StoreBalances()
{
    const Ref<Store>& store = SavedData::shared_object;
    if (!store)
        return;
    store->Set("coins", Numbers::ToText(SavedData::coins));
    // Coins are stored as text and the other balances as numbers; `ToInt` reads both forms.
    store->Set("level", SavedData::level);
    store->Set("experience", SavedData::experience);
    store->Set("last_experience", SavedData::last_experience);
}

const Value& ValueIn(const Ref<Store>& store, const std::string& key)
{
    // The absent value is static because callers get a reference, which must outlive this call.
    static const Value NONE;
    return store ? store->Get(key) : NONE;
}

int ToInt(const Value& value)
{
    if (value.IsNumber())
        return Numbers::ToInt(value.Real());
    return Numbers::ToInt(Numbers::LeadingInteger(value.ToText()));
}

/// Adds to the balance, which never falls below 0. Returns true if it changed.
bool Add(int& balance, int amount)
{
    constexpr int64_t MOST = std::numeric_limits<int>::max();
    // The sum is made in 64 bits, so it can't overflow before it is limited. With a balance of 5,
    // an amount of -8 gives -3, which becomes 0 and counts as a change; a second -8 leaves 0 and
    // returns false.
    const int before = std::exchange(balance, int(std::clamp<int64_t>(int64_t(balance) + amount, 0, MOST)));
    return balance != before;
}

Value AllOf(const Ref<Store>& store)
{
    if (!store)
        return {};
    Value all = Value::NewMap();
    for (const std::string& key : store->Keys())
        all.Entries().Set(key, store->Get(key));
    return all;
}

void Dump(const Ref<Store>& store, const std::string& between)
{
    if (!store)
        return;
    for (const std::string& key : store->Keys())
        ErrorLog::Trace("KEY: " + key + between +
                            (SavedData::IsSecret(key) ? "***" : store->Get(key).ToText()),
                        ErrorLog::ALWAYS);
}

} // namespace

void SavedData::InitGlobal()
{
    const std::string now = Numbers::ToText(int64_t(Clock::UnixMilliseconds()));
    user_email.clear();
    login_state = -1;
    fb_clicked = first_run = false;
    rand_num = uint32_t(Random::Next() * RAND_NUM_END);
    // A fresh identity is made up first and replaced below by the stored one. If the store can't
    // be opened, the player keeps this one for the session.
    player_id = now + Numbers::ToText(int64_t(rand_num));
    session_id = RandomText(SESSION_ID_LENGTH);

    so_global = Open("global");
    if (!so_global)
        return;
    // "rand_num" is set at the end of this method, so its absence marks the first run.
    if (!so_global->Has("rand_num")) {
        first_run = true;
        so_global->Set("install_date", Clock::UnixMilliseconds());
    } else if (const int stored = GetGlobalInt("rand_num"); stored > 0) {
        // A stored number of 0 or less is ignored, and the new random one takes its place.
        rand_num = uint32_t(stored);
    }
    if (so_global->Has("player_id"))
        player_id = GetGlobal("player_id").ToText();
    if (so_global->Has("last_experience"))
        last_experience = GetGlobalInt("last_experience");
    if (so_global->Has("idfa"))
        idfa = GetGlobal("idfa").ToText();
    if (so_global->Has("user_id"))
        user_id = GetGlobalInt("user_id");
    if (so_global->Has("login_state"))
        login_state = GetGlobalInt("login_state");
    if (so_global->Has("user_email"))
        user_email = GetGlobal("user_email").ToText();
    // Without a stored entry, the setting in `Config` stays as it is.
    if (so_global->Has("enable_inactive_iaps"))
        Config::enable_inactive_iaps = GetGlobalInt("enable_inactive_iaps") > 0;
    fb_clicked = GetGlobalInt("fb_clicked") > 0;

    so_global->Set("rand_num", int64_t(rand_num));
    so_global->Set("player_id", player_id);
}

void SavedData::Init(const std::string& bundle_id)
{
    // This must come before the fields are cleared and the store is replaced: it copies the old
    // branch's balances into the old store.
    SaveLater();
    coins_recorded = false;
    coins = experience = level = 0;
    const std::string name = StoreName(bundle_id);
    ErrorLog::Trace("SavedData.Init: getting SharedObject: " + name + ", " + bundle_id);
    shared_object = Open(name);
    // The balances stay at 0, and `Set` ignores writes until a later call opens a store.
    if (!shared_object)
        return ErrorLog::Trace("SavedData.Init: SharedObject not created", ErrorLog::INFORMATION);
    coins = GetInt("coins");
    experience = GetInt("experience");
    level = GetInt("level");
    if (shared_object->Has("install_date"))
        SetGlobal("install_date", Get("install_date").ToText());
}

const Value& SavedData::Get(const std::string& key)
{
    return ValueIn(shared_object, key);
}

const Value& SavedData::GetGlobal(const std::string& key)
{
    return ValueIn(so_global, key);
}

int SavedData::GetInt(const std::string& key)
{
    return ToInt(Get(key));
}

int SavedData::GetGlobalInt(const std::string& key)
{
    return ToInt(GetGlobal(key));
}

Value SavedData::GetAll()
{
    return AllOf(shared_object);
}

Value SavedData::GetGlobalAll()
{
    return AllOf(so_global);
}

void SavedData::Set(const std::string& key, const Value& value)
{
    if (!shared_object || key.empty())
        return;
    shared_object->Set(key, value);
    changes_made = true;
}

void SavedData::SetGlobal(const std::string& key, const Value& value)
{
    if (!so_global)
        return;
    so_global->Set(key, value);
    changes_made = true;
}

void SavedData::AddCoins(int amount)
{
    // Only the field changes here, so `GetInt("coins")` returns the old amount until the next
    // save. The `|=` keeps an earlier unsaved change marked when this amount changes nothing.
    changes_made |= Add(coins, amount);
}

void SavedData::AddExperience(int amount)
{
    changes_made |= Add(experience, amount);
}

void SavedData::Save()
{
    if (!changes_made && !is_unconfirmed)
        return;
    // If only a background write is unconfirmed, `SaveLater` has already copied the balances into
    // the store.
    if (changes_made)
        StoreBalances();
    bool is_written = true;
    if (shared_object)
        is_written = Flush(*shared_object);
    // The global store is written even if the branch's store failed, and one failure is enough to
    // make the result false.
    if (so_global)
        is_written &= Flush(*so_global);
    changes_made = !is_written; // a failed write is retried by the next call
    is_unconfirmed = false;
}

void SavedData::SaveLater()
{
    // The flag is cleared before the result of the write is known. `is_unconfirmed` therefore
    // stays set until `Save` runs, and calls in between request the write again even without new
    // changes.
    if (std::exchange(changes_made, false))
        StoreBalances();
    else if (!is_unconfirmed)
        return;
    for (const Ref<Store>& store : {shared_object, so_global})
        if (store)
            store->FlushLater();
    is_unconfirmed = true;
}

void SavedData::Reset()
{
    coins = experience = level = 0;
    if (!shared_object)
        return;
    shared_object->Clear();
    Flush(*shared_object);
    // With the store closed, a later `StoreBalances` can't put values back into the emptied
    // branch. The global store is left alone.
    shared_object = nullptr;
}

void SavedData::BeginScratch(const std::string& bundle_id)
{
    // A repeated call must skip this, or the scratch player's fields would overwrite the copy of
    // the device's own. The copy also has to exist before `InitGlobal`, since `Open` tests it to
    // choose scratch stores.
    if (!set_aside) {
        Save();
        set_aside = CopyPlayerFields();
    }
    DeleteScratchFolder();
    InitGlobal();
    Init(bundle_id);
}

void SavedData::EndScratch()
{
    if (!set_aside)
        return;
    // The folder goes first, while `set_aside` still gives its path. Emptying `set_aside` comes
    // last and makes `Open` use the stores on disk again.
    DeleteScratchFolder();
    PlayerFields() = *set_aside;
    set_aside.reset();
}

std::string SavedData::ScratchFolder()
{
    return set_aside ? Files::Join(Files::StorageFolder(), "scratch") : "";
}

bool SavedData::IsSecret(const std::string& key)
{
    // Keys are compared exactly, so a new key with private content must be added here before
    // `Dump` will mask it.
    return key == "user_email" || key == "idfa" || key == "token";
}

void SavedData::MustRestart()
{
    GlobalMessage::Show("Please restart the game");
}

void SavedData::DumpData()
{
    const auto trace = [](const char* line) { ErrorLog::Trace(line, ErrorLog::ALWAYS); };
    trace("XXXXXXXXXXXXXXX SAVED DATA DUMP XXXXXXXXXXXXXXX");
    trace("XXXXXXXXXXXXXX SHARE OBJECT DUMP XXXXXXXXXXXXXXX");
    Dump(shared_object, " VALUE: ");
    trace("XXXXXXXXXX GLOBAL SHARE OBJECT DUMP XXXXXXXXXXX");
    Dump(so_global, " VALUE:");
    trace("XXXXXXXXXXXXXXXX DUMP COMPLETED XXXXXXXXXXXXXXX");
}

} // namespace Velm
