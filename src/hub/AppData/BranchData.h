#pragma once

#include "runtime/base/Ref.h"
#include "runtime/base/Value.h"
#include "runtime/data/Xml.h"

#include <string>

namespace Runtime
{
class Request;
}

namespace Velm::Bumbleglen
{

/// One entry of the branch list, and the steps that open it: download the package, read its document, hand it
/// to the shell. When an asynchronous step ends, `Open` or `PreLoad` is called again and gets one step
/// further.
class BranchData : public Runtime::Object
{
public:
    enum
    {
        STAT_NONE,
        STAT_OPENING,
        STAT_PRE_LOADING
    };

    explicit BranchData(const Runtime::Value& entry); // takes an entry of a branch list
    /// Copies the entry if it is newer than this record. The branch's old copy is played until the new one
    /// is on the device.
    void UpdateData(const Runtime::Value& entry);
    Runtime::Value ToEntry() const; // the form in which it is saved on the device

    void Open();
    void PreLoad();  // like `Open`, but stops before the branch is shown
    void LoadData(); // reads the document of a branch that is on the device
    void Downloaded() { GoOn(); }
    void Loaded() { GoOn(); }

    std::string title;
    std::string keyword; // its name on the map, and that of its folder
    std::string url;     // where its package is downloaded from
    int min_version = 0;
    double updated;                // seconds since 1970; NaN if the list has no date
    bool is_local = false;         // it is shipped in the application folder
    bool is_local_updated = false; // the value of `is_local` from the next start on
    bool duplicate = false;
    bool in_play = false;
    int state = STAT_NONE;

    Runtime::Xml app_data_xml;  // absent until it is read
    std::string resources_path; // the path of its content folder, set by `LoadData`

private:
    bool MakeReady(); // starts the download or the read; returns true when both are done
    void BringUpToDate();
    bool IsListedVersion() const; // the copy on the device
    std::string Folder() const;   // of that copy
    void GoOn();
    void Read(const Runtime::Value& entry);
    void OnDocument(Runtime::Request& request);
    void OnReadError(Runtime::Request& request);
    void Fail(const std::string& reason);

    Runtime::Weak<Runtime::Request> reading;
};

} // namespace Velm::Bumbleglen
