#pragma once

#include "runtime/base/Signal.h"

#include <string>

namespace Velm::Bumbleglen
{
class BranchData;
}

/// The functions through which the game window, the branch list and the downloads call the hub's shell:
///
///     Quibbo::TryCloseBranch();
namespace Velm::Quibbo
{

/// Fades to black and opens the branch. If its document isn't read yet, this only starts reading it.
void TryOpenBranch(const Runtime::Ref<Bumbleglen::BranchData>& branch);
/// Call this when a branch has been played to its end. Opens the next icon's branch if that is ready, and
/// otherwise returns to the map. The calling game is destroyed before the call returns.
void TryOpenNextBranch();
/// Destroys the game and fades the map in.
void TryCloseBranch();

// These report the progress of a branch, named by its keyword, to the map and the branch list.
void StartBranchOpening(const std::string& keyword);
void AppDownloaded(const std::string& keyword);
void AppLoaded(const std::string& keyword);    // its document has been read
void BranchOpened(const std::string& keyword); // starts preloading the next branch
void BranchOpenFailed(const std::string& keyword);
void AppRemoved(const std::string& keyword);

/// The document's handlers for the entry points. They are empty while there is no document.
struct Hooks
{
    static inline Runtime::Callback<const Runtime::Ref<Bumbleglen::BranchData>&> open_branch;
    static inline Runtime::Callback<const Runtime::Ref<Bumbleglen::BranchData>&> open_next_branch;
    static inline Runtime::Callback<> close_branch;
    static inline Runtime::Callback<> show_fade_in;
    static inline Runtime::Callback<> show_fade_out;
};

} // namespace Velm::Quibbo
