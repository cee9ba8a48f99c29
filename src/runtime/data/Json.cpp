#include "runtime/data/Json.h"

#include "runtime/base/Error.h"
#include "runtime/base/Numbers.h"

#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>

namespace Runtime::Json
{

namespace
{

constexpr size_t DEEPEST_LEVEL = 200;
constexpr size_t LONGEST_TEXT = 32u << 20; // the parsed values can take twenty times as much memory

/// Builds the value from the parser's events. It keeps its own stack of open lists and maps, so a deep
/// document can't overflow the call stack.
class Builder : public nlohmann::json_sax<nlohmann::json>
{
public:
    bool null() override { return Add(Value()); }
    bool boolean(bool flag) override { return Add(flag); }
    bool number_integer(int64_t whole) override { return Add(whole); }
    bool number_unsigned(uint64_t whole) override
    {
        return Add(whole <= uint64_t(INT64_MAX) ? Value(int64_t(whole)) : Value(double(whole)));
    }
    bool number_float(double real, const std::string&) override { return Add(real); }
    bool string(std::string& text) override { return Add(std::move(text)); }
    bool binary(nlohmann::json::binary_t&) override { return false; } // never found in text
    bool start_object(size_t) override { return Open(Value::NewMap()); }
    bool start_array(size_t) override { return Open(Value::NewList()); }
    bool end_object() override { return Close(); }
    bool end_array() override { return Close(); }
    bool key(std::string& text) override
    {
        levels.back().key = std::move(text);
        return true;
    }
    bool parse_error(size_t position, const std::string&, const nlohmann::json::exception&) override
    {
        fault = "no JSON at byte " + std::to_string(position);
        return false;
    }

    Value root;
    std::string fault;

private:
    struct Level
    {
        Value value;
        std::string key;
    };

    bool Add(Value value)
    {
        if (levels.empty())
            root = std::move(value);
        else if (levels.back().value.IsList())
            levels.back().value.Items().push_back(std::move(value));
        else
            levels.back().value.Entries().Set(levels.back().key, std::move(value));
        return true;
    }
    bool Open(const Value& value)
    {
        if (levels.size() == DEEPEST_LEVEL) {
            fault = "JSON nested deeper than " + std::to_string(DEEPEST_LEVEL) + " levels";
            return false;
        }
        Add(value);
        levels.push_back({value, {}});
        return true;
    }
    bool Close()
    {
        levels.pop_back();
        return true;
    }

    std::vector<Level> levels;
};

void AppendText(std::string& json, const std::string& text)
{
    const auto is_plain = [](char c) { return c >= ' ' && c < 127 && c != '"' && c != '\\'; };
    if (std::all_of(text.begin(), text.end(), is_plain)) {
        json.append("\"").append(text).append("\"");
        return;
    }
    // Invalid UTF-8 is written as replacement characters.
    json += nlohmann::json(text).dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
}

void Append(std::string& json, const Value& value, size_t level)
{
    if (level > DEEPEST_LEVEL)
        throw Error("a value nested deeper than " + std::to_string(DEEPEST_LEVEL) + " levels is no JSON");
    const char* separator = "";
    switch (value.GetKind()) {
    case Value::Kind::NONE:
        json += "null";
        break;
    case Value::Kind::FLAG:
    case Value::Kind::WHOLE:
        json += value.ToText();
        break;
    case Value::Kind::REAL:
        json += std::isfinite(value.Real()) ? value.ToText() : "null";
        break;
    case Value::Kind::TEXT:
        AppendText(json, value.Text());
        break;
    case Value::Kind::LIST:
        json += '[';
        for (const Value& item : value.Items()) {
            json += std::exchange(separator, ",");
            Append(json, item, level + 1);
        }
        json += ']';
        break;
    case Value::Kind::MAP:
        json += '{';
        for (const auto& [key, entry] : value.Entries()) {
            json += std::exchange(separator, ",");
            AppendText(json, key);
            json += ':';
            Append(json, entry, level + 1);
        }
        json += '}';
        break;
    }
}

} // namespace

Value Read(std::string_view text)
{
    if (text.size() > LONGEST_TEXT)
        throw Error("JSON of " + std::to_string(text.size()) + " bytes is too large");
    Builder builder;
    if (!nlohmann::json::sax_parse(text.begin(), text.end(), &builder))
        throw Error(builder.fault);
    return builder.root;
}

std::string Write(const Value& value)
{
    std::string json;
    Append(json, value, 0);
    return json;
}

} // namespace Runtime::Json
