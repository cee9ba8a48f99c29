/*
 * Takes a branch from its list entry to the opened branch in steps that can be repeated. `Open`
 * and `PreLoad` first call `BringUpToDate` and then `MakeReady`, which starts whatever is lacking
 * and returns false until the document is in `app_data_xml`. Meanwhile `state` remembers which of
 * the two was begun, so that `GoOn` can call it again when a download or a read has ended. `Read`
 * and `ToEntry` use the same keys, so a saved entry can be read back.
 */
#include "hub/AppData/BranchData.h"

#include "core/Debugging/ErrorLog.h"
#include "hub/AppData/DataManager.h"
#include "hub/EntryPoints.h"

#include "runtime/base/Numbers.h"
#include "runtime/net/Request.h"

namespace Velm::Bumbleglen
{

using namespace Runtime;

namespace
{

constexpr const char* CONTENT = "content";

double UpdatedOf(const Value& entry)
{
    const std::string text = entry["updated"].ToText();
    return text.empty() ? Numbers::NONE : Numbers::WholeReal(text);
}

} // namespace

BranchData::BranchData(const Value& entry)
{
    Read(entry);
    // `Read` sets `is_local_updated` alone, so after a later `UpdateData` the branch's files are
    // still looked for in the same place until the next start.
    is_local = is_local_updated;
}

void BranchData::Read(const Value& entry)
{
    for (const auto& [key, value] : entry.Entries()) {
        if (key == "title")
            title = value.ToText();
        else if (key == "keyword")
            keyword = value.ToText();
        else if (key == "url")
            url = value.ToText();
        else if (key == "version")
            min_version = Numbers::Integer(value.ToText());
        else if (key == "isLocal")
            is_local_updated = Numbers::Integer(value.ToText()) == 1;
    }
    updated = UpdatedOf(entry);
}

void BranchData::UpdateData(const Value& entry)
{
    // A comparison with NaN is false, so nothing is copied if either side has no date. With dates,
    // 200 replaces 100, but an equal 100 doesn't.
    if (!(UpdatedOf(entry) > updated))
        return;
    ErrorLog::Trace("====== Updating Branch Data: " + keyword + " =====", ErrorLog::INFORMATION);
    // The fields must be read before the download below, which uses the new address and date.
    Read(entry);
    // A copy that doesn't say its version will go on counting as current, so its update is downloaded now.
    if (!DataManager::PlaysShippedApp(keyword, is_local) && DataManager::IsAppDownloaded(keyword, is_local) &&
        DataManager::GetAppVersion(keyword).empty())
        DataManager::DownloadApp(keyword, url, Numbers::ToText(updated));
}

Value BranchData::ToEntry() const
{
    Value entry = Value::NewMap();
    Value::Map& keys = entry.Entries();
    keys.Set("keyword", keyword);
    keys.Set("title", title);
    keys.Set("url", url);
    keys.Set("version", min_version);
    keys.Set("updated", updated);
    keys.Set("isLocal", is_local_updated ? "1" : "0");
    return entry;
}

// Opening

void BranchData::Open()
{
    // This must come before the state changes, since it does nothing in any state but STAT_NONE.
    // So the repeated calls through `GoOn` skip it.
    BringUpToDate();
    state = STAT_OPENING;
    Quibbo::StartBranchOpening(keyword);
    if (!MakeReady())
        return;
    Quibbo::TryOpenBranch(this);
    state = STAT_NONE;
}

void BranchData::PreLoad()
{
    BringUpToDate();
    state = STAT_PRE_LOADING;
    if (MakeReady())
        state = STAT_NONE;
}

bool BranchData::MakeReady()
{
    // For a branch that isn't on the device, the first call starts the download, the second, after
    // it, starts the read, and the third finds the document and returns true.
    if (!DataManager::IsAppDownloaded(keyword, is_local)) {
        DataManager::DownloadApp(keyword, url, Numbers::ToText(updated));
        return false;
    }
    LoadData();
    return bool(app_data_xml);
}

/// Downloads an update if there is one. The child doesn't wait for it: the old copy is played, and the new
/// one takes its place here, the next time that the branch is opened.
void BranchData::BringUpToDate()
{
    if (in_play || state != STAT_NONE) // it goes on after a step
        return;
    // A newly installed copy or a changed folder makes the document in memory outdated, so it is
    // dropped and a running read is cancelled; `LoadData` can then start afresh.
    if (DataManager::InstallUpdate(keyword) || resources_path != Files::Join(Folder(), CONTENT)) {
        app_data_xml = {};
        if (const auto request = std::exchange(reading, nullptr).Lock())
            request->Cancel();
    }
    if (DataManager::IsAppDownloaded(keyword, is_local) && !IsListedVersion())
        DataManager::DownloadApp(keyword, url, Numbers::ToText(updated));
}

bool BranchData::IsListedVersion() const
{
    // A shipped copy counts as current only while `is_local` is true.
    if (DataManager::PlaysShippedApp(keyword, is_local))
        return is_local;
    const std::string version = DataManager::GetAppVersion(keyword); // a copy that has none counts as current
    // A copy of version "100" is outdated once the list says 200.
    return version.empty() || version == Numbers::ToText(updated);
}

std::string BranchData::Folder() const
{
    return Files::Join(DataManager::GetAppsPath(keyword, is_local), keyword);
}

void BranchData::GoOn()
{
    if (state == STAT_OPENING)
        Open();
    else if (state == STAT_PRE_LOADING)
        PreLoad();
}

void BranchData::LoadData()
{
    if (app_data_xml || reading || !DataManager::IsAppDownloaded(keyword, is_local))
        return;
    if (!Files::IsFolder(Folder()))
        return;
    resources_path = Files::Join(Folder(), CONTENT);
    const auto request = Make<Request>(Files::ToAddress(Files::Join(Folder(), "app_data.xml")));
    request->on_complete = {this, &BranchData::OnDocument};
    request->on_error = {this, &BranchData::OnReadError};
    request->Start();
    reading = request;
}

void BranchData::OnDocument(Request& request)
{
    // This is cleared first, because `LoadData` returns early as long as a read is recorded.
    reading = nullptr;
    try {
        const Xml document = Xml::Read(request.AnswerText());
        if (!BGLManager::HasScenes(document))
            throw Error("there are no scenes in it");
        app_data_xml = document;
    } catch (const Error& error) {
        return Fail(error.Message());
    }
    Quibbo::AppLoaded(keyword);
}

void BranchData::OnReadError(Request& request)
{
    reading = nullptr;
    Fail(request.ErrorText());
}

/// Deletes a downloaded package, so that the next attempt downloads the branch again.
void BranchData::Fail(const std::string& reason)
{
    ErrorLog::Trace("====== Error while loading app_data.xml for " + title + " branch with: " + reason +
                    "  ======");
    Quibbo::BranchOpenFailed(keyword);
    if (!DataManager::PlaysShippedApp(keyword, is_local)) // else this would stop the download of a better one
        DataManager::RemoveApp(keyword);
}

} // namespace Velm::Bumbleglen
