#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace Runtime
{

/// A dynamically typed value, as used by stores, JSON documents and native calls. Lists and maps are shared
/// by reference, so a copy of the value refers to the same list or map.
class Value
{
public:
    using List = std::vector<Value>;

    /// Keeps its keys in the order in which they were first set.
    class Map
    {
    public:
        const Value* Find(std::string_view key) const; // null when the key is absent
        void Set(std::string_view key, Value value);
        bool Remove(std::string_view key);
        size_t Size() const { return entries.size(); }
        auto begin() const { return entries.begin(); }
        auto end() const { return entries.end(); }

    private:
        size_t IndexOf(std::string_view key) const; // Size() when absent
        void Place(size_t index);
        void PlaceAll(size_t slot_count);

        std::vector<std::pair<std::string, Value>> entries;
        std::vector<uint32_t> slots; // a hash table of indexes + 1 once there are many entries
    };

    enum class Kind
    {
        NONE,
        FLAG,
        WHOLE,
        REAL,
        TEXT,
        LIST,
        MAP
    };

    Value() = default;
    Value(std::nullptr_t) {}
    Value(bool flag)
        : data(flag)
    {
    }
    Value(int whole)
        : data(int64_t(whole))
    {
    }
    Value(int64_t whole)
        : data(whole)
    {
    }
    Value(double real)
        : data(real)
    {
    }
    Value(const char* text)
        : data(std::string(text))
    {
    }
    Value(std::string text)
        : data(std::move(text))
    {
    }
    static Value NewList(List items = {});
    static Value NewMap();

    Kind GetKind() const { return Kind(data.index()); }
    bool IsNone() const { return GetKind() == Kind::NONE; }
    bool IsNumber() const { return GetKind() == Kind::WHOLE || GetKind() == Kind::REAL; }
    bool IsText() const { return GetKind() == Kind::TEXT; }
    bool IsList() const { return GetKind() == Kind::LIST; }
    bool IsMap() const { return GetKind() == Kind::MAP; }

    /// These return the value if it has that type, otherwise `fallback`. Integers and reals are converted to
    /// each other; nothing else is converted.
    bool Flag(bool fallback = false) const;
    int64_t Whole(int64_t fallback = 0) const;
    double Real(double fallback = 0) const;
    const std::string& Text() const; // "" for any other type

    /// Returns the items of a list, which may be changed in place, or an empty list for any other type.
    const List& Items() const;
    List& Items();
    /// Returns the entries of a map, or an empty map for any other type.
    const Map& Entries() const;
    Map& Entries();
    /// Returns the value for a key or at an index, or a null value (`IsNone`) if there isn't one.
    const Value& operator[](std::string_view key) const;
    const Value& operator[](size_t index) const;
    const Value& operator[](const char* key) const { return (*this)[std::string_view(key)]; }
    const Value& operator[](int index) const { return (*this)[size_t(index)]; }

    /// Returns a deep copy.
    Value Clone() const;

    /// Compares type and content. An integer and a real with the same value are equal.
    friend bool operator==(const Value& a, const Value& b);
    /// Like `==`, but a number also equals a string that spells it.
    static bool EqualAsText(const Value& a, const Value& b);
    /// Formats a number, flag or string as text. Returns "" for the other types.
    std::string ToText() const;

private:
    std::variant<std::monostate, bool, int64_t, double, std::string, std::shared_ptr<List>,
                 std::shared_ptr<Map>>
        data;
};

} // namespace Runtime
