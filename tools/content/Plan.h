#pragma once

#include "content/Workshop.h"

namespace Content
{

/// One file to make.
struct Item
{
    std::string path; // within the application folder; an archive counts as a folder in it
    Element element;
    const Kind* kind;
};

/// Everything that the descriptions in content/ ask for.
struct Plan
{
    std::vector<Item> items;
    std::vector<std::string> archives; // outer ones before those within them
    std::vector<std::string> read;     // the folders and descriptions that the plan depends on
};

/// Returns the name of the file or folder that an element describes. An element without a name is named after
/// its icon, its clip or its source file.
std::string FileName(const Element& element);

/// Reads content.xml in a folder and in all its subfolders.
Plan ReadPlan(const std::string& folder);

} // namespace Content
