/*
 * Connects the game side with the hub's shell. Requests to open or close a branch go to the
 * document through Hooks, while progress reports go by keyword to the map, the branch list or
 * both.
 */
#include "hub/EntryPoints.h"

#include "hub/AppData/BranchManager.h"
#include "hub/MapTemplate/PlayIcon.h"
#include "hub/MapTemplate/PlayMapTemplate.h"

namespace Velm::Quibbo
{

using Bumbleglen::BranchData;
using Bumbleglen::BranchManager;
using Bumbleglen::PlayMapTemplate;
using Runtime::Ref;

void TryOpenBranch(const Ref<BranchData>& branch)
{
    Hooks::open_branch(branch);
}

void TryOpenNextBranch()
{
    const auto icon = PlayMapTemplate::GetNextIcon();
    // A missing icon leaves `next` null, so the test below covers the end of the map as well as a
    // branch whose document isn't read.
    const Ref<BranchData> next = icon ? BranchManager::GetBranch(icon->keyword) : nullptr;
    if (!next || !next->app_data_xml || !Hooks::open_next_branch)
        return TryCloseBranch();
    Hooks::open_next_branch(next);
    // Checked after the hook has run, so the map moves on only if the branch is in play by then.
    if (next->in_play)
        PlayMapTemplate::MoveToNextBranch();
}

void TryCloseBranch()
{
    Hooks::close_branch();
    Hooks::show_fade_out();
}

void StartBranchOpening(const std::string& keyword)
{
    PlayMapTemplate::StartBranchOpening(keyword);
}

void AppDownloaded(const std::string& keyword)
{
    PlayMapTemplate::AppDownloaded(keyword);
    BranchManager::AppDownloaded(keyword);
}

void AppLoaded(const std::string& keyword)
{
    BranchManager::AppLoaded(keyword);
}

void BranchOpened(const std::string& keyword)
{
    PlayMapTemplate::BranchOpened(keyword);
    if (const auto icon = PlayMapTemplate::GetNextIcon())
        BranchManager::PreloadBranch(icon->keyword);
}

void BranchOpenFailed(const std::string& keyword)
{
    BranchManager::FailedToOpen();
    PlayMapTemplate::BranchOpenFailed(keyword);
}

void AppRemoved(const std::string& keyword)
{
    PlayMapTemplate::AppRemoved(keyword);
}

} // namespace Velm::Quibbo
