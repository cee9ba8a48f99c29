#pragma once

#include "runtime/base/Numbers.h"
#include "runtime/base/Value.h"

/// In the world map's file a number may be written as a number or as a text.
namespace Velm::Bumbleglen
{

/// Returns the value's leading integer, or 0 if the value is absent.
inline int ReadInteger(const Runtime::Value& value)
{
    return value.IsNumber() ? Runtime::Numbers::ToInt(value.Real()) : Runtime::Numbers::Integer(value.Text());
}

/// Returns NaN if the value is absent.
inline double ReadReal(const Runtime::Value& value)
{
    return value.IsText() ? Runtime::Numbers::WholeReal(value.Text()) : value.Real(Runtime::Numbers::NONE);
}

} // namespace Velm::Bumbleglen
