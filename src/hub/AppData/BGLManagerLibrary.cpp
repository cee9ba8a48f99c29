/*
 * Downloads branch packages, unpacks them and puts them into place by renaming folders. `Call`
 * picks the method by the function's name. `Download` records a request in `downloads`,
 * `OnPackage` has the answer unpacked in a work folder in the background, and `Keep` moves the
 * result to the updates folder and installs it if the branch has no copy yet. An entry in
 * `downloads` lasts from the request until the package is unpacked, so erasing it makes a late
 * result count for nothing. The ends of downloads and removals are reported with `SendStatus`.
 */
#include "hub/AppData/BGLManagerLibrary.h"

#include "hub/AppData/BGLManager.h"

#include "runtime/base/Text.h"
#include "runtime/display/ClipTrial.h"
#include "runtime/files/Archive.h"
#include "runtime/loop/Background.h"

namespace Velm::Bumbleglen
{

using namespace Runtime;

namespace
{

const Extension::Library REGISTERED(BGLManager::EXTENSION_ID, [] { return Make<BGLManagerLibrary>(); });

constexpr const char* WORK_FOLDER = ".work";
constexpr const char* UPDATES = ".updates";
constexpr const char* DOCUMENT = "app_data.xml";
constexpr const char* VERSION_FILE = ".version"; // in a branch's folder
/// The child's drawings are stored among the package's files, but are kept when the package is removed.
constexpr const char* DRAWINGS = "content/SmartObj";

// The document alone marks a folder as a branch. After a removal the folder may still exist with
// nothing but the drawings, and then it doesn't count as downloaded.
bool HoldsBranch(const std::string& folder)
{
    const std::string document = Files::Join(folder, DOCUMENT);
    return Files::Exists(document) && !Files::IsFolder(document);
}

/// A package that is being unpacked on a background thread.
struct Unpacking
{
    void Run()
    {
        // An exception ends up in `fault`, which tells the last step in `OnPackage` whether to
        // keep the branch or to report a failure.
        try {
            Archive::Open(std::move(package))->Unpack(folder);
            branch = FindBranch();
            CheckDocument();
            undrawable = ClipTrial::DeleteUndrawable(branch);
            // Gives `Install` a folder into which the old copy's drawings can be copied, even if
            // the package has no content folder.
            Files::MakeFolder(Files::Join(branch, "content"));
            Files::WriteText(Files::Join(branch, VERSION_FILE), version);
        } catch (const std::exception& error) {
            fault = error.what();
        }
    }

    /// A package contains either the branch's files or a folder with them.
    std::string FindBranch() const
    {
        if (HoldsBranch(folder))
            return folder;
        // Only one level is searched: a package with "fox/app_data.xml" gives the folder "fox",
        // and one with just "a/fox/app_data.xml" is refused.
        for (const Files::Entry& entry : Files::List(folder))
            if (entry.is_folder && HoldsBranch(Files::Join(folder, entry.name)))
                return Files::Join(folder, entry.name);
        throw Error("the package holds no document");
    }

    /// A broken package must not take the place of a good one.
    void CheckDocument() const
    {
        if (!BGLManager::HasScenes(Xml::Read(Files::ReadText(Files::Join(branch, DOCUMENT)))))
            throw Error("the package holds no scenes");
    }

    Bytes package;
    std::string version;
    std::string folder; // into which it is unpacked
    std::string branch; // that folder, or one in it
    std::vector<std::string> undrawable;
    std::string fault;
};

void DeleteLater(const std::string& folder)
{
    Background::Run([folder] { Files::Delete(folder); }, [] {});
}

} // namespace

BGLManagerLibrary::BGLManagerLibrary()
    : apps_path(Files::Join(Files::StorageFolder(), "branches"))
{
    // Work folders are numbered from 1 again in each run, so an old folder could otherwise meet a
    // new one of the same name. Waiting updates are not touched.
    Guarded([&] { Files::Delete(FolderOf(WORK_FOLDER)); }); // left over from a run that was killed
}

Value BGLManagerLibrary::Call(const std::string& function, const std::vector<Value>& arguments)
{
    // A missing argument becomes "", which `IsValidName` refuses.
    const auto text = [&](size_t index) { return index < arguments.size() ? arguments[index].Text() : ""; };
    if (function == "DownloadApp")
        return Download(text(0), text(1), text(2));
    if (function == "InstallUpdate")
        return InstallUpdate(text(0));
    if (function == "RemoveApp")
        return Remove(text(0));
    if (function == "GetAppsPath")
        return apps_path;
    if (function == "IsAppDownloaded")
        return IsDownloaded(text(0));
    if (function == "GetAppVersion")
        return VersionOf(text(0));
    return {};
}

bool BGLManagerLibrary::IsDownloaded(const std::string& keyword) const
{
    return BGLManager::IsValidName(keyword) && HoldsBranch(FolderOf(keyword));
}

std::string BGLManagerLibrary::VersionOf(const std::string& keyword) const
{
    std::string version;
    const std::string file = Files::Join(FolderOf(keyword), VERSION_FILE);
    if (IsDownloaded(keyword) && Files::Exists(file))
        Guarded([&] { version = Files::ReadText(file); });
    return version;
}

bool BGLManagerLibrary::Download(const std::string& keyword, const std::string& address,
                                 const std::string& version)
{
    // The new address and version are ignored while a download of this branch is running.
    if (downloads.contains(keyword))
        return true;
    try {
        if (!BGLManager::IsValidName(keyword))
            throw Error("that is no name of a branch");
        if (!Text::IsWebAddress(address))
            throw Error("\"" + address + "\" is no http or https address");
        const auto request = Make<Request>(address);
        request->seconds_without_progress = longest_silence;
        request->on_complete = {this, &BGLManagerLibrary::OnPackage};
        request->on_error = {this, &BGLManagerLibrary::OnError};
        request->Start();
        downloads[keyword] = {request, version};
        return true;
    } catch (const Error& error) {
        // The caller gets false and a DOWNLOAD_FAILED status as well.
        Fail(keyword, error.Message());
        return false;
    }
}

void BGLManagerLibrary::OnPackage(Request& request)
{
    const auto job = std::make_shared<Unpacking>();
    job->package = request.TakeAnswer();
    job->version = downloads.at(KeywordOf(request)).version;
    job->folder = NewWorkFolder();
    // `held` keeps the request alive, so no other request can take its place in memory while
    // `KeywordOf` compares by identity.
    const auto done = [this, job, held = Ref<Request>(&request)] {
        for (const std::string& clip : job->undrawable)
            Log("BGLManager: " + clip + " can't be drawn and is left out");
        // The branch is looked up again, because `Remove` may have erased its entry during the
        // unpacking. If it was then requested anew, the entry holds another request, and this
        // package is dropped as well.
        if (const std::string keyword = KeywordOf(*held); !keyword.empty())
            job->fault.empty() ? Keep(keyword, job->branch) : Fail(keyword, job->fault);
        DeleteLater(job->folder);
    };
    Background::Run([job] { job->Run(); }, done, this);
}

void BGLManagerLibrary::OnError(Request& request)
{
    Fail(KeywordOf(request), request.ErrorText());
}

/// Installs a new branch at once, and lets an update wait for `InstallUpdate`.
void BGLManagerLibrary::Keep(const std::string& keyword, const std::string& unpacked)
{
    try {
        // An older update that still waits is replaced, since a branch has a single update folder.
        Discard(UpdateOf(keyword), false);
        Files::MakeFolder(FolderOf(UPDATES));
        Files::Move(unpacked, UpdateOf(keyword));
        if (!IsDownloaded(keyword))
            Install(keyword);
    } catch (const Error& error) {
        return Fail(keyword, error.Message());
    }
    // The entry goes before the status is sent, so a listener that asks for another download isn't
    // joined to this finished one.
    downloads.erase(keyword);
    SendStatus(BGLManagerEvents::DOWNLOAD_COMPLETED, keyword);
}

/// The waiting copy is complete, with the drawings, before the old one is removed. So nothing is lost if the
/// hub is killed here: the next `InstallUpdate` goes on.
void BGLManagerLibrary::Install(const std::string& keyword)
{
    // The drawings are copied, not moved, so the old folder stays whole until the update has them.
    // This also carries over drawings that `Remove` left behind.
    if (const std::string drawings = Files::Join(FolderOf(keyword), DRAWINGS); Files::IsFolder(drawings))
        Files::Copy(drawings, Files::Join(UpdateOf(keyword), DRAWINGS));
    Discard(FolderOf(keyword), false);
    Files::Move(UpdateOf(keyword), FolderOf(keyword));
}

bool BGLManagerLibrary::InstallUpdate(const std::string& keyword)
{
    return BGLManager::IsValidName(keyword) && HoldsBranch(UpdateOf(keyword)) &&
           Guarded([&] { Install(keyword); });
}

void BGLManagerLibrary::Fail(const std::string& keyword, const std::string& reason)
{
    Log("BGLManager: " + keyword + " was not downloaded: " + reason);
    downloads.erase(keyword);
    SendStatus(BGLManagerEvents::DOWNLOAD_FAILED, keyword);
}

bool BGLManagerLibrary::Remove(const std::string& keyword)
{
    // Taking the entry out also stops a package that is already being unpacked: `KeywordOf` then
    // finds no branch for it.
    if (const auto download = downloads.extract(keyword))
        download.mapped().request->Cancel();
    try {
        if (!BGLManager::IsValidName(keyword))
            throw Error("that is no name of a branch");
        Discard(UpdateOf(keyword), false);
        Discard(FolderOf(keyword), true);
    } catch (const Error& error) {
        Log("BGLManager: " + keyword + " was not removed: " + error.Message());
        SendStatus(BGLManagerEvents::REMOVE_FAILED, keyword);
        return false;
    }
    SendStatus(BGLManagerEvents::REMOVE_COMPLETED, keyword);
    return true;
}

void BGLManagerLibrary::Discard(const std::string& folder, bool keep_drawings)
{
    if (!Files::Exists(folder))
        return;
    // The rename takes the folder out of use in one step, and the slow deletion follows in the
    // background.
    const std::string aside = NewWorkFolder();
    Files::Move(folder, aside);
    if (keep_drawings && Files::IsFolder(Files::Join(aside, DRAWINGS))) {
        // Only the drawings return to the old place, without a document, so `HoldsBranch` is false
        // for it.
        Files::MakeFolder(Files::Join(folder, "content"));
        Files::Move(Files::Join(aside, DRAWINGS), Files::Join(folder, DRAWINGS));
    }
    DeleteLater(aside);
}

std::string BGLManagerLibrary::KeywordOf(const Request& request) const
{
    for (const auto& [keyword, download] : downloads)
        if (download.request == &request)
            return keyword;
    return "";
}

std::string BGLManagerLibrary::FolderOf(const std::string& keyword) const
{
    return Files::Join(apps_path, keyword);
}

std::string BGLManagerLibrary::UpdateOf(const std::string& keyword) const
{
    return Files::Join(FolderOf(UPDATES), keyword);
}

std::string BGLManagerLibrary::NewWorkFolder()
{
    return Files::Join(FolderOf(WORK_FOLDER), std::to_string(++work_folders));
}

} // namespace Velm::Bumbleglen
