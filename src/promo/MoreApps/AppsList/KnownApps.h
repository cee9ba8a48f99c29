#pragma once

#include "promo/MoreApps/AppIcon.h"

namespace Velm::Quibbo::MoreApps::AppsList
{

/// The saved list of the apps that the player has seen. It orders the new-games section, and decides which
/// apps arrive in an egg.
class KnownApps
{
public:
    using Tiles = std::vector<Runtime::Ref<AppIcon>>;

    void Init(); // forgets the list until the next check
    /// Disables the tiles of apps whose day has not come, and marks those of recent apps as new. Returns the
    /// tiles that it has put into an egg.
    Tiles CheckNewApps(const Tiles& icons);
    void HideIcon(AppIcon& tile);        // and forgets its app, so that it hatches on its day
    void AddHatched(const AppData& app); // counts the egg, puts the app first, and saves

    Runtime::Value all_apps; // the stored list itself; none before the first check

private:
    void SortIconsState(const Runtime::Ref<AppIcon>& tile, bool is_new, Tiles& in_eggs);
    bool Knows(const AppData& app) const;

    int first_game_hatching_id = 0;
};

} // namespace Velm::Quibbo::MoreApps::AppsList
