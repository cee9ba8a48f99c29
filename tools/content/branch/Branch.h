#pragma once

#include "content/Element.h"

namespace Content
{

/// A `<branch>` makes these two things in its folder.
constexpr const char* BRANCH_DOCUMENT = "app_data.xml";
constexpr const char* BRANCH_FILES = "content";

/// What a branch holds: its own elements, then those of the files that it shares `with` other branches.
/// Pictures have twice their size in pixels, and the `art` of the element around them, unless they say
/// otherwise.
struct BranchParts
{
    explicit BranchParts(const Element& branch);

    std::vector<Element> files;
    std::vector<Element> habits;
    std::vector<Element> scenes;
    std::vector<Element> smart;      // each marks a file as a smart object
    std::vector<Element> header;     // all other elements, such as the branch's buttons
    std::vector<std::string> shared; // the paths of the shared files
};

} // namespace Content
