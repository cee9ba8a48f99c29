#include "runtime/base/Value.h"

#include "runtime/base/Numbers.h"

#include <cmath>
#include <functional>

namespace Runtime
{

namespace
{

constexpr size_t MANY_ENTRIES = 16; // up to this size a linear search is as fast as a hash table
constexpr double WHOLE_LIMIT = 9223372036854775808.0;

const Value NO_VALUE;
const std::string NO_TEXT;
const Value::List NO_ITEMS;
const Value::Map NO_ENTRIES;

size_t HashOf(std::string_view key)
{
    return std::hash<std::string_view>()(key);
}

bool EqualNumbers(int64_t whole, double real)
{
    return real >= -WHOLE_LIMIT && real < WHOLE_LIMIT && double(int64_t(real)) == real &&
           int64_t(real) == whole;
}

bool SameEntries(const Value::Map& a, const Value::Map& b)
{
    if (a.Size() != b.Size())
        return false;
    for (const auto& [key, value] : a) {
        const Value* other = b.Find(key);
        if (!other || *other != value)
            return false;
    }
    return true;
}

} // namespace

size_t Value::Map::IndexOf(std::string_view key) const
{
    if (slots.empty()) {
        size_t index = 0;
        while (index < entries.size() && entries[index].first != key)
            index++;
        return index;
    }
    const size_t mask = slots.size() - 1;
    for (size_t slot = HashOf(key) & mask; slots[slot]; slot = (slot + 1) & mask)
        if (entries[slots[slot] - 1].first == key)
            return slots[slot] - 1;
    return entries.size();
}

void Value::Map::Place(size_t index)
{
    const size_t mask = slots.size() - 1;
    size_t slot = HashOf(entries[index].first) & mask;
    while (slots[slot])
        slot = (slot + 1) & mask;
    slots[slot] = uint32_t(index + 1);
}

void Value::Map::PlaceAll(size_t slot_count)
{
    slots.assign(slot_count, 0);
    for (size_t index = 0; index < entries.size(); index++)
        Place(index);
}

const Value* Value::Map::Find(std::string_view key) const
{
    const size_t index = IndexOf(key);
    return index < entries.size() ? &entries[index].second : nullptr;
}

void Value::Map::Set(std::string_view key, Value value)
{
    const size_t index = IndexOf(key);
    if (index < entries.size()) {
        entries[index].second = std::move(value);
        return;
    }
    entries.emplace_back(key, std::move(value));
    if (entries.size() * 2 > slots.size() && entries.size() > MANY_ENTRIES)
        PlaceAll(std::max(slots.size() * 2, MANY_ENTRIES * 4));
    else if (!slots.empty())
        Place(index);
}

bool Value::Map::Remove(std::string_view key)
{
    const size_t index = IndexOf(key);
    if (index == entries.size())
        return false;
    entries.erase(entries.begin() + std::ptrdiff_t(index));
    if (!slots.empty())
        PlaceAll(slots.size());
    return true;
}

Value Value::NewList(List items)
{
    Value value;
    value.data = std::make_shared<List>(std::move(items));
    return value;
}

Value Value::NewMap()
{
    Value value;
    value.data = std::make_shared<Map>();
    return value;
}

bool Value::Flag(bool fallback) const
{
    const bool* flag = std::get_if<bool>(&data);
    return flag ? *flag : fallback;
}

int64_t Value::Whole(int64_t fallback) const
{
    if (const int64_t* whole = std::get_if<int64_t>(&data))
        return *whole;
    const double* real = std::get_if<double>(&data);
    if (!real || std::isnan(*real))
        return fallback;
    if (*real >= WHOLE_LIMIT)
        return INT64_MAX;
    return *real < -WHOLE_LIMIT ? INT64_MIN : int64_t(*real);
}

double Value::Real(double fallback) const
{
    if (const int64_t* whole = std::get_if<int64_t>(&data))
        return double(*whole);
    const double* real = std::get_if<double>(&data);
    return real ? *real : fallback;
}

const std::string& Value::Text() const
{
    const std::string* text = std::get_if<std::string>(&data);
    return text ? *text : NO_TEXT;
}

const Value::List& Value::Items() const
{
    return IsList() ? *std::get<std::shared_ptr<List>>(data) : NO_ITEMS;
}

Value::List& Value::Items()
{
    if (IsList())
        return *std::get<std::shared_ptr<List>>(data);
    thread_local List nobody_reads_this;
    nobody_reads_this.clear();
    return nobody_reads_this;
}

const Value::Map& Value::Entries() const
{
    return IsMap() ? *std::get<std::shared_ptr<Map>>(data) : NO_ENTRIES;
}

Value::Map& Value::Entries()
{
    if (IsMap())
        return *std::get<std::shared_ptr<Map>>(data);
    thread_local Map nobody_reads_this;
    nobody_reads_this = Map();
    return nobody_reads_this;
}

const Value& Value::operator[](std::string_view key) const
{
    const Value* value = Entries().Find(key);
    return value ? *value : NO_VALUE;
}

const Value& Value::operator[](size_t index) const
{
    const List& items = Items();
    return index < items.size() ? items[index] : NO_VALUE;
}

Value Value::Clone() const
{
    if (IsList()) {
        Value copy = NewList();
        List& items = copy.Items();
        items.reserve(Items().size());
        for (const Value& item : Items())
            items.push_back(item.Clone());
        return copy;
    }
    if (IsMap()) {
        Value copy = NewMap();
        Map& entries = copy.Entries();
        for (const auto& [key, value] : Entries())
            entries.Set(key, value.Clone());
        return copy;
    }
    return *this;
}

bool operator==(const Value& a, const Value& b)
{
    if (a.data == b.data)
        return true; // lists and maps are equal here only if they are the same object
    const int64_t* whole = std::get_if<int64_t>(&a.data);
    if (whole && b.GetKind() == Value::Kind::REAL)
        return EqualNumbers(*whole, b.Real());
    if (a.GetKind() == Value::Kind::REAL && b.GetKind() == Value::Kind::WHOLE)
        return b == a;
    if (a.IsList() && b.IsList())
        return a.Items() == b.Items();
    return a.IsMap() && b.IsMap() && SameEntries(a.Entries(), b.Entries());
}

bool Value::EqualAsText(const Value& a, const Value& b)
{
    if (a == b)
        return true;
    if (a.IsText() && b.IsNumber())
        return EqualAsText(b, a);
    if (!a.IsNumber() || !b.IsText() || b.Text().empty())
        return false;
    return a == Value(Numbers::WholeReal(b.Text())) || a.ToText() == b.Text();
}

std::string Value::ToText() const
{
    switch (GetKind()) {
    case Kind::FLAG:
        return Flag() ? "true" : "false";
    case Kind::WHOLE:
        return Numbers::ToText(Whole());
    case Kind::REAL:
        return Numbers::ToText(Real());
    case Kind::TEXT:
        return Text();
    default:
        return "";
    }
}

} // namespace Runtime
