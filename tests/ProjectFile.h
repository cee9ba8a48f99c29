#pragma once

#include <string>

/// Returns the full path of a file of this project, given from its root: "content/branch_data.json".
std::string ProjectFile(const std::string& name);
