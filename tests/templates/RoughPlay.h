#pragma once

#include "runtime/data/Xml.h"

#include <set>
#include <string>

namespace Velm::Kivoro
{

struct BranchWindow;

/// Treats one scene of the document that is open in a window badly. Each function returns what went wrong, or
/// an empty text. A crash or a hang ends the program, with a line that says what was being tried.
class RoughPlay
{
public:
    RoughPlay(BranchWindow& rig, int scene_id);

    /// Plays it with random fingers, two at once, with pauses, the back key and trips to the background, and
    /// starts it again whenever they leave it. Every error in the log is reported.
    std::string RandomFingers(double seconds, unsigned seed = 1);

    /// Plays it briefly without objects, without each kind of object, without pictures, and with each numeric
    /// setting and field replaced by 0, -1, 1e9, nan and a text. It may log errors, but nothing may throw.
    /// Damage that `tried` names is left out, and the rest is added to it. Several tests can divide
    /// the work: each then does one `share` of `shares`.
    std::string HostileDocuments(std::set<std::string>& tried, size_t share = 0, size_t shares = 1);

    /// Plays it briefly as it is, and then draws it. Only what throws is reported.
    std::string Briefly(unsigned seed, bool draws = true);

    /// Loads the scene and starts it anew. The functions above do this themselves.
    void Start();
    bool IsShowing() const;

private:
    void Touch(unsigned seed);

    BranchWindow& rig;
    const int scene_id;
};

} // namespace Velm::Kivoro
