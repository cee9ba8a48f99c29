#pragma once

#include <string>

namespace Runtime
{
class DisplayObject;
}

namespace Drive
{

/// Returns the display list as text, one line for each node: class, name, place, size, label.
std::string DescribeTree(const Runtime::DisplayObject& root);

/// Returns true if the object, or a visible node inside it, has that name or shows that text.
bool Shows(const Runtime::DisplayObject& object, const std::string& wanted);

/// Returns the topmost such node, or null if there is none.
const Runtime::DisplayObject* FindShown(const Runtime::DisplayObject& object, const std::string& wanted);

} // namespace Drive
