#pragma once

#include "content/Element.h"

namespace Content
{

/// A `<branch>` makes these two things in its folder.
constexpr const char* BRANCH_DOCUMENT = "app_data.xml";
constexpr const char* BRANCH_FILES = "content";

/// What a branch holds: its own elements, then those of the file that it shares `with` other branches.
/// Pictures have twice their size in pixels, and the `art` of the element around them, unless they say
/// otherwise.
struct BranchParts
{
    explicit BranchParts(const Element& branch);

    std::vector<Element> files;
    std::vector<Element> habits;
    std::vector<Element> scenes;
    std::string shared; // the path of that file; "" without one
};

} // namespace Content
