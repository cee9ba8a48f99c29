#pragma once

#include "runtime/data/Xml.h"

#include <string>
#include <vector>

/// The branches that come with the hub.
namespace Shipped
{

/// Returns the keywords of content/branch_data.json.
std::vector<std::string> Keywords();
std::string Folder(const std::string& keyword);
Runtime::Xml Document(const std::string& keyword);

/// Returns false if the environment variable SCENE is set to the title of another scene.
bool IsChosen(const std::string& title);

} // namespace Shipped
