#pragma once

#include "runtime/base/Numbers.h"
#include "runtime/base/Value.h"

/// The world map's file writes its numbers as numbers or as texts.
namespace Velm::Bumbleglen
{

/// The whole number that it begins with; 0 when it is absent.
inline int ReadInteger(const Runtime::Value& value)
{
    return value.IsNumber() ? Runtime::Numbers::ToInt(value.Real()) : Runtime::Numbers::Integer(value.Text());
}

/// Not a number when it is absent.
inline double ReadReal(const Runtime::Value& value)
{
    return value.IsText() ? Runtime::Numbers::WholeReal(value.Text()) : value.Real(Runtime::Numbers::NONE);
}

} // namespace Velm::Bumbleglen
