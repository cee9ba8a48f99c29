#pragma once

#include "content/Element.h"

namespace Content
{

/// A `<branch>` creates this file and this subfolder in its folder.
constexpr const char* BRANCH_DOCUMENT = "app_data.xml";
constexpr const char* BRANCH_FILES = "content";

/// A branch's own elements, followed by those of the shared files in its `with` attribute. By default,
/// pictures have two pixels per unit and inherit the `art` of the enclosing element.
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
