/*
 * Builds the list of branches from the stored copy or the shipped document, then brings it in line
 * with the server's. Init either builds the records at once or starts a read whose callback does
 * so; both ways end in STAT_LOADED, which the next Update turns into STAT_READY and a request.
 * Entries from each source pass through UsableEntries first, and the loading steps share the
 * static branches, state and data. The list is saved after a shipped read and after a merge. The
 * action methods at the end find a record by keyword and pass the call on to it.
 */
#include "hub/AppData/BranchManager.h"

#include "core/Configuration/MakerSettings.h"
#include "core/Configuration/QuibboConfig.h"
#include "core/Debugging/ErrorLog.h"
#include "hub/AppData/DataManager.h"

#include "runtime/data/Json.h"
#include "runtime/files/Store.h"
#include "runtime/net/Request.h"

#include <unordered_map>
#include <unordered_set>

namespace Velm::Bumbleglen
{

using namespace Runtime;

namespace
{

constexpr const char* STORE = "branch_data";
constexpr const char* LIST = "branches"; // its key, in the store and in a document
constexpr const char* SHIPPED_FAILED = "====== Error while loading Branch Data ======";
constexpr const char* REMOTE_FAILED = "====== Error while loading Branch Update Data ======";
constexpr uint64_t LARGEST_LIST = 1 << 20; // enough for thousands of branches; it is parsed in one frame

auto& branches = BranchManager::branches;

void Tell(const std::string& what)
{
    ErrorLog::Trace("====== " + what + " =====", ErrorLog::INFORMATION);
}

std::string KeywordOf(const Value& entry)
{
    return entry["keyword"].ToText();
}

// Filters by keyword only and keeps the order of the document. The order matters later: a tie
// between duplicates and a lookup in GetFixedKeyword both go to the earlier record.
Value::List UsableEntries(const Value& list)
{
    Value::List entries;
    for (const Value& entry : list.Items()) {
        if (BGLManager::IsValidName(KeywordOf(entry)))
            entries.push_back(entry);
        else
            Tell("Ignoring Branch with the keyword " + Json::Write(KeywordOf(entry)));
    }
    return entries;
}

/// Returns the entries of a list document, or an empty list if the text isn't one.
Value::List ReadDocument(const Bytes& bytes)
{
    try {
        // If the text can't be parsed, this assignment doesn't happen and data keeps its former
        // value. After a Reset that value is not a list, which is how OnShippedList tells a broken
        // document from an empty list.
        BranchManager::data = Json::Read(std::string(bytes.begin(), bytes.end()));
        return UsableEntries(BranchManager::data[LIST]);
    } catch (const Error& error) {
        ErrorLog::Trace("BranchManager: " + error.Message());
        return {};
    }
}

Value::List ReadStoredCopy()
{
    Value::List entries;
    // A failed read leaves entries empty, and Init then falls back to the shipped list.
    Guarded([&] { entries = UsableEntries(Store::Open(STORE)->Get(LIST)); });
    return entries;
}

void WriteStoredCopy()
{
    Value list = Value::NewList();
    for (const Ref<BranchData>& branch : branches)
        list.Items().push_back(branch->ToEntry());
    try {
        const Ref<Store> store = Store::Open(STORE);
        // Clearing first drops whatever else the store held, so that it contains just the current
        // list. If a step fails, the error is only logged and the list in memory stays in use.
        store->Clear();
        store->Set(LIST, list);
        store->Flush();
    } catch (const Error& error) {
        ErrorLog::Trace("BranchManager: the list is not kept: " + error.Message());
    }
}

/// Removes the records that pass the test, and logs a line for each, from last to first.
template <class Test>
void RemoveBranches(const std::string& line, Test goes)
{
    // The test runs once here for the log and again in the erasure below, so it must give the same
    // answer both times and have no side effects.
    for (auto branch = branches.rbegin(); branch != branches.rend(); ++branch)
        if (goes(*branch))
            Tell(line + (*branch)->keyword);
    std::erase_if(branches, goes);
}

/// Keeps the newest record of each keyword, or the first one in a tie.
void RemoveDuplicates()
{
    // Losers are only marked during the loop and removed after it, so these plain pointers stay
    // valid while the list is walked. With updated values of 3, 5 and 5 for one keyword, the
    // second record marks the first, and the third loses its tie with the second; the second
    // remains.
    std::unordered_map<std::string, std::vector<BranchData*>> met;
    for (const Ref<BranchData>& branch : branches) {
        std::vector<BranchData*>& twins = met[branch->keyword];
        for (BranchData* earlier : twins) {
            Tell("Branch " + branch->keyword + " is duplicate");
            (earlier->updated >= branch->updated ? branch.Get() : earlier)->duplicate = true;
        }
        twins.push_back(branch.Get());
    }
    RemoveBranches("Removing Duplicated Branch: ", [](const auto& branch) { return branch->duplicate; });
}

// Appends to the list, so the list must be empty before, as it is after Reset. The state changes
// last, because STAT_LOADED lets Update ask the server, and Merge needs finished records to
// compare with.
void Build(const Value::List& entries)
{
    for (const Value& entry : entries)
        branches.push_back(Make<BranchData>(entry));
    RemoveDuplicates();
    BranchManager::state = BranchManager::STAT_LOADED;
}

/// Makes the list match the server's. If a keyword occurs twice, its first entry is used.
void Merge(const Value::List& entries)
{
    // With A and B in the list and B and C from the server, A is removed, C is added at the end,
    // and then B and C are both updated. Records that stay keep their place and their object.
    std::unordered_map<std::string, Value> remote;
    for (const Value& entry : entries)
        remote.try_emplace(KeywordOf(entry), entry);
    RemoveBranches("Updating: Removing Branch: ",
                   [&](const auto& branch) { return !remote.contains(branch->keyword); });

    std::unordered_set<std::string> known;
    for (const Ref<BranchData>& branch : branches)
        known.insert(branch->keyword);
    for (const Value& entry : entries) {
        // The insertion fails for a branch that is already listed and also for a second entry with
        // the same keyword, so keywords stay unique without another call of RemoveDuplicates.
        if (!known.insert(KeywordOf(entry)).second)
            continue;
        branches.push_back(Make<BranchData>(entry));
        Tell("Updating: Adding Branch: " + KeywordOf(entry));
    }

    // The lookup throws for a keyword the server didn't send, so this loop has to come after the
    // removal above.
    for (const Ref<BranchData>& branch : branches)
        branch->UpdateData(remote.at(branch->keyword));
    WriteStoredCopy();
}

void OnShippedList(const Bytes& bytes, bool ok)
{
    const Value::List entries = ok ? ReadDocument(bytes) : Value::List();
    // A valid but empty list passes and still leads to STAT_LOADED, so the server can fill it. A
    // failure returns before Build, and Update then sends no request.
    if (!ok || !BranchManager::data[LIST].IsList())
        return ErrorLog::Trace(SHIPPED_FAILED);
    Build(entries);
    WriteStoredCopy();
}

void OnRemoteList(Request& request)
{
    const Value::List entries = ReadDocument(request.Answer());
    // Merging an empty list would remove every branch and save that result. Text that can't be
    // parsed and a list without a usable entry end here too.
    if (entries.empty()) // an empty list counts as a server error
        return ErrorLog::Trace(REMOTE_FAILED);
    Merge(entries);
}

void OnRemoteError(Request&)
{
    ErrorLog::Trace(REMOTE_FAILED);
}

void OnRemoteProgress(Request& request)
{
    // The limit is checked while data arrives, before the whole answer is in memory. Exactly
    // 1,048,576 bytes still pass; one more cancels the request, and the current list stays.
    if (request.Loaded() <= LARGEST_LIST)
        return;
    request.Cancel();
    OnRemoteError(request);
}

void AskForRemoteList()
{
    const std::string address = MakerSettings::Askable(QuibboConfig::url_branch_list);
    if (address.empty())
        return;
    const auto request = Make<Request>(address);
    request->on_progress = &OnRemoteProgress;
    request->on_complete = &OnRemoteList;
    request->on_error = &OnRemoteError;
    request->Start();
}

void WithBranch(const std::string& keyword, void (BranchData::*action)())
{
    // The local reference keeps the record alive during the call, even if the action changes the
    // list.
    if (const Ref<BranchData> branch = BranchManager::GetBranch(keyword))
        (*branch.*action)();
}

} // namespace

void BranchManager::Init()
{
    // Must come before DataManager::Init, because Reset also resets DataManager.
    Reset();
    DataManager::Init();
    // Without a server nothing would add the branches of a newer hub to the stored copy.
    if (!QuibboConfig::url_branch_list.empty())
        if (const Value::List stored = ReadStoredCopy(); !stored.empty())
            return Build(stored);
    // Set before the read starts, since the callback moves the state on to STAT_LOADED and must
    // not be overwritten.
    state = STAT_LOADING;
    Files::ReadLater(Files::Join(Files::ApplicationFolder(), "branch_data.json"), &OnShippedList);
}

void BranchManager::Update(double /*dt*/)
{
    if (state != STAT_LOADED)
        return;
    // Changed before asking, so that later calls return above. A failed request is not repeated
    // until the list is loaded anew.
    state = STAT_READY;
    AskForRemoteList();
}

void BranchManager::Reset()
{
    state = STAT_DISABLED;
    branches.clear();
    data = {};
    DataManager::Reset();
}

Ref<BranchData> BranchManager::GetBranch(const std::string& keyword)
{
    for (const Ref<BranchData>& branch : branches)
        if (branch->keyword == keyword)
            return branch;
    return nullptr;
}

bool BranchManager::HasBranch(const std::string& keyword)
{
    return bool(GetBranch(keyword));
}

bool BranchManager::IsBranchLocal(const std::string& keyword)
{
    const Ref<BranchData> branch = GetBranch(keyword);
    return branch && branch->is_local;
}

bool BranchManager::IsDownloaded(const std::string& keyword)
{
    // An unknown keyword counts as not local, and the answer then depends on the files alone.
    return DataManager::IsAppDownloaded(keyword, IsBranchLocal(keyword));
}

std::string BranchManager::GetFixedKeyword(const std::string& text)
{
    // With the keyword "owl" in the list, "owl_2.zip" gives "owl". If "cat" is listed before
    // "catfish", the text "catfish" gives "cat", so a caller that may hold a full keyword should
    // try HasBranch first.
    for (const Ref<BranchData>& branch : branches)
        if (text.find(branch->keyword) != std::string::npos)
            return branch->keyword;
    return text;
}

void BranchManager::OpenBranch(const std::string& keyword)
{
    WithBranch(keyword, &BranchData::Open);
}

void BranchManager::PreloadBranch(const std::string& keyword)
{
    WithBranch(keyword, &BranchData::PreLoad);
}

void BranchManager::LoadBranch(const std::string& keyword)
{
    WithBranch(keyword, &BranchData::LoadData);
}

void BranchManager::AppDownloaded(const std::string& keyword)
{
    WithBranch(keyword, &BranchData::Downloaded);
}

void BranchManager::AppLoaded(const std::string& keyword)
{
    WithBranch(keyword, &BranchData::Loaded);
}

void BranchManager::FailedToOpen()
{
    // No keyword is given, so every record goes back to STAT_NONE, whatever it was doing.
    for (const Ref<BranchData>& branch : branches)
        branch->state = BranchData::STAT_NONE;
}

} // namespace Velm::Bumbleglen
