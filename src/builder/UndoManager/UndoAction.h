#pragma once

#include "runtime/base/Geometry.h"
#include "runtime/base/Ref.h"

#include <variant>
#include <vector>

namespace Velm::Builder
{

struct UndoAction;

/// An object that can undo and redo its own edits.
class UndoTarget : public Runtime::Object
{
public:
    virtual void Undo(const UndoAction& action) = 0;
    virtual void Redo(const UndoAction& action) = 0;
};

/// One edit: its target, a kind that the target defines, and the values before and after it.
struct UndoAction
{
    using Parameter = std::variant<double, Runtime::Point, Runtime::Ref<Runtime::Object>>;

    Runtime::Ref<UndoTarget> target;
    int type = 0;
    std::vector<Parameter> params;
};

} // namespace Velm::Builder
