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

double UpdatedOf(const Value& entry)
{
    const std::string text = entry["updated"].ToText();
    return text.empty() ? Numbers::NONE : Numbers::WholeReal(text);
}

} // namespace

BranchData::BranchData(const Value& entry)
{
    Read(entry);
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
    if (!(UpdatedOf(entry) > updated) || in_play || state != STAT_NONE)
        return;
    ErrorLog::Trace("====== Updating Branch Data: " + keyword + " =====", ErrorLog::INFORMATION);
    if (!DataManager::PlaysShippedApp(keyword, is_local)) {
        DataManager::RemoveApp(keyword);
        app_data_xml = {};
        if (const auto request = std::exchange(reading, nullptr).Lock())
            request->Cancel();
    }
    Read(entry);
}

void BranchData::RemoveOtherVersion(bool trust_unknown)
{
    if (DataManager::PlaysShippedApp(keyword, is_local) || !DataManager::IsAppDownloaded(keyword, false))
        return;
    std::string version;
    if (Files::Exists(VersionPath()))
        Guarded([&] { version = Files::ReadText(VersionPath()); });
    if (version.empty() ? !trust_unknown : version != Numbers::ToText(updated))
        DataManager::RemoveApp(keyword);
}

std::string BranchData::VersionPath() const
{
    return Files::Join(DataManager::GetAppsPath(keyword, false), keyword + "/.version");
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
    state = STAT_OPENING;
    Quibbo::StartBranchOpening(keyword);
    if (!MakeReady())
        return;
    Quibbo::TryOpenBranch(this);
    state = STAT_NONE;
}

void BranchData::PreLoad()
{
    state = STAT_PRE_LOADING;
    if (MakeReady())
        state = STAT_NONE;
}

bool BranchData::MakeReady()
{
    if (!DataManager::IsAppDownloaded(keyword, is_local)) {
        DataManager::DownloadApp(keyword, url);
        return false;
    }
    LoadData();
    return bool(app_data_xml);
}

void BranchData::Downloaded()
{
    if (DataManager::IsAppDownloaded(keyword, false))
        Guarded([&] { Files::WriteText(VersionPath(), Numbers::ToText(updated)); });
    GoOn();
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
    const std::string folder = Files::Join(DataManager::GetAppsPath(keyword, is_local), keyword);
    if (!Files::IsFolder(folder))
        return;
    resources_path = Files::Join(folder, "content");
    const auto request = Make<Request>(Files::ToAddress(Files::Join(folder, "app_data.xml")));
    request->on_complete = {this, &BranchData::OnDocument};
    request->on_error = {this, &BranchData::OnReadError};
    request->Start();
    reading = request;
}

void BranchData::OnDocument(Request& request)
{
    reading = nullptr;
    try {
        app_data_xml = Xml::Read(request.AnswerText());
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

/// Deletes the package, so that the next attempt downloads the branch again.
void BranchData::Fail(const std::string& reason)
{
    ErrorLog::Trace("====== Error while loading app_data.xml for " + title + " branch with: " + reason +
                    "  ======");
    Quibbo::BranchOpenFailed(keyword);
    DataManager::RemoveApp(keyword);
}

} // namespace Velm::Bumbleglen
