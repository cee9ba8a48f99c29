#pragma once

#include <string>

namespace Velm::Quibbo::MoreApps::Storage
{

// Where the game list keeps things on the device. Every name that comes from the downloaded list is checked
// here before it becomes a path; the functions return "" for one that is refused.

std::string ListFile();
std::string IconFile(int icon_id, const std::string& format);
std::string BannerFile(int banner_id);
std::string VideoFile(int data_id, const std::string& format);

/// A bundle id has letters, digits, points, hyphens and underscores, a point inside and none at its ends, and
/// is not the name of anything that the hub itself keeps in storage.
std::string GameFolder(const std::string& bundle_id);
std::string GameResources(const std::string& bundle_id); // the unpacked package
bool HasUnpackedGame(const std::string& bundle_id);

// A game's package, and the folder in which it is unpacked before it takes the game's place
constexpr const char* GAME_DOCUMENT = "app_data.xml";
std::string GamePackage(const std::string& bundle_id);
std::string GameBeingUnpacked(const std::string& bundle_id);

// These three may run on a background thread. They never touch the pictures that the child has made.

/// Puts the unpacked package in the place of the installed game.
void InstallGame(const std::string& bundle_id);
void DeleteGame(const std::string& bundle_id);
/// Deletes what is left of downloads that were stopped. None may be running.
void DeleteLeftovers();

/// Returns what follows the last point of an address, or "" unless that is 1 to 5 letters or digits.
std::string FormatOf(const std::string& address);

} // namespace Velm::Quibbo::MoreApps::Storage
