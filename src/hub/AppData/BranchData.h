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

/// One branch of the list, and its way into play: download the package, read its document, hand it to the
/// shell. Each wait ends in a report that begins `Open` or `PreLoad` again, one step further.
class BranchData : public Runtime::Object
{
public:
    enum
    {
        STAT_NONE,
        STAT_OPENING,
        STAT_PRE_LOADING
    };

    explicit BranchData(const Runtime::Value& entry); // of a branch list
    /// Takes an entry that is newer than the record, and deletes the downloaded package. A branch that is in
    /// play or on its way there is left for the next run.
    void UpdateData(const Runtime::Value& entry);
    /// Deletes a downloaded package that is not the listed version. A package whose version was never noted
    /// stays only if `trust_unknown` is true.
    void RemoveOtherVersion(bool trust_unknown);
    Runtime::Value ToEntry() const; // as the device keeps it

    void Open();
    void PreLoad();  // all but the opening itself
    void LoadData(); // reads the document of a branch that is on the device
    void Downloaded();
    void Loaded() { GoOn(); }

    std::string title;
    std::string keyword; // its name on the map, and that of its folder
    std::string url;     // of its package
    int min_version = 0;
    double updated;                // seconds since 1970; not a number when the list doesn't tell
    bool is_local = false;         // it lies in the application folder
    bool is_local_updated = false; // the same from the next start on
    bool duplicate = false;
    bool in_play = false;
    int state = STAT_NONE;

    Runtime::Xml app_data_xml;  // absent until it is read
    std::string resources_path; // the path of its content folder, from then on

private:
    bool MakeReady();                // false while there is something to wait for
    std::string VersionPath() const; // of the file that notes which version was downloaded
    void GoOn();
    void Read(const Runtime::Value& entry);
    void OnDocument(Runtime::Request& request);
    void OnReadError(Runtime::Request& request);
    void Fail(const std::string& reason);

    Runtime::Weak<Runtime::Request> reading;
};

} // namespace Velm::Bumbleglen
