#pragma once

#include "content/Workshop.h"

namespace Content
{

/// One file to make.
struct Item
{
    std::string path; // in the application folder; within an archive its name counts as a folder
    Element element;
    const Kind* kind;
};

/// Everything that the descriptions in content/ ask for.
struct Plan
{
    std::vector<Item> items;
    std::vector<std::string> archives; // outer ones before those within them
    std::vector<std::string> read;     // folders and descriptions: whatever changes the plan
};

/// Of the file or folder that an element describes. What has no name is called after its icon, its clip or
/// the file that it comes from.
std::string FileName(const Element& element);

/// Reads content.xml in a folder and all folders within it.
Plan ReadPlan(const std::string& folder);

} // namespace Content
