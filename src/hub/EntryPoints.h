#pragma once

#include "runtime/base/Signal.h"

#include <string>

namespace Velm::Bumbleglen
{
class BranchData;
}

/// How the game window, the branch list and the downloads reach the hub's shell:
///
///     Quibbo::TryCloseBranch();
namespace Velm::Quibbo
{

/// Fades to black and opens the branch. One whose document isn't read is only asked to read it.
void TryOpenBranch(const Runtime::Ref<Bumbleglen::BranchData>& branch);
/// The branch has been played to its end: on to that of the map's next icon if it is ready, else to the map.
/// The game that calls is destroyed before the call returns.
void TryOpenNextBranch();
/// Destroys the game and fades the map in.
void TryCloseBranch();

// The steps of a branch on its way, by its keyword, for the map and the branch list.
void StartBranchOpening(const std::string& keyword);
void AppDownloaded(const std::string& keyword);
void AppLoaded(const std::string& keyword);    // its document is read
void BranchOpened(const std::string& keyword); // the next one is then made ready
void BranchOpenFailed(const std::string& keyword);
void AppRemoved(const std::string& keyword);

/// What the document does for the entry points; nothing while there is none.
struct Hooks
{
    static inline Runtime::Callback<const Runtime::Ref<Bumbleglen::BranchData>&> open_branch;
    static inline Runtime::Callback<const Runtime::Ref<Bumbleglen::BranchData>&> open_next_branch;
    static inline Runtime::Callback<> close_branch;
    static inline Runtime::Callback<> show_fade_in;
    static inline Runtime::Callback<> show_fade_out;
};

} // namespace Velm::Quibbo
