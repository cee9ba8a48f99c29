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
    /// Takes an entry that is newer than the record, whose downloaded package is then out of date.
    void UpdateData(const Runtime::Value& entry);
    Runtime::Value ToEntry() const; // as the device keeps it

    void Open();
    void PreLoad();  // all but the opening itself
    void LoadData(); // reads the document of a branch that is on the device
    void Downloaded() { GoOn(); }
    void Loaded() { GoOn(); }

    /// A branch keeps its files while it is played, also when they go out of date.
    void SetInPlay(bool value);

    std::string title;
    std::string keyword; // its name on the map, and that of its folder
    std::string url;     // of its package
    int min_version = 0;
    double updated;                // seconds since 1970; not a number when the list doesn't tell
    bool is_local = false;         // it lies in the application folder
    bool is_local_updated = false; // the same from the next start on
    bool duplicate = false;
    int state = STAT_NONE;

    Runtime::Xml app_data_xml;  // absent until it is read
    std::string resources_path; // the address of its content folder, from then on

private:
    bool MakeReady(); // false while there is something to wait for
    void GoOn();
    void DropPackage();
    void OnDocument(Runtime::Request& request);
    void OnReadError(Runtime::Request& request);
    void Fail(const std::string& reason);

    Runtime::Weak<Runtime::Request> reading;
    bool in_play = false;
    bool out_of_date = false; // its package goes when the play ends
};

} // namespace Velm::Bumbleglen
