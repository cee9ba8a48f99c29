/*
 * Makes static fields readable as text by name. A table of `Field` entries pairs each name with a
 * captureless lambda, so a lookup reads the field's value at that moment and not the one it had
 * when the table was built. The overloads of `FieldText` choose the wording by the field's type.
 */
#pragma once

#include "runtime/base/Numbers.h"
#include "runtime/base/Ref.h"
#include "runtime/base/Text.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Velm
{

/// A named public static field that the debug console can read.
struct Field
{
    std::string_view name;
    std::string (*text)();
};

inline std::string FieldText(bool value)
{
    return value ? "true" : "false";
}
inline std::string FieldText(int value)
{
    return Runtime::Numbers::ToText(value);
}
inline std::string FieldText(double value)
{
    return Runtime::Numbers::ToText(value);
}
inline std::string FieldText(const std::string& value)
{
    return value.empty() ? "null" : value;
}
// Without this overload a C string would convert to bool, which C++ prefers to building a
// std::string, and would read as "true".
inline std::string FieldText(const char* value)
{
    return value;
}
inline std::string FieldText(const std::vector<std::string>& value)
{
    return Runtime::Text::Join(value, ",");
}
template <class T>
std::string FieldText(const Runtime::Ref<T>& value)
{
    return value ? "[object]" : "null";
}

// clang-format off
#define VELM_FIELD(Class, field) {#field, [] { return Velm::FieldText(Class::field); }}
// clang-format on

template <class Fields>
std::optional<std::string> ValueIn(const Fields& fields, std::string_view name)
{
    for (const Field& field : fields)
        if (field.name == name)
            return field.text();
    // An unknown name gives nullopt, which a caller can tell from a field whose text is "null".
    return {};
}

} // namespace Velm
