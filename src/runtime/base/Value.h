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

/// One value of any kind, as stores, JSON documents and native calls pass them. Lists and maps are shared by
/// reference: a copy of the value is the same list. Maps keep the order of insertion.
class Value
{
public:
    using List = std::vector<Value>;

    /// Keys in the order in which they were first set.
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

    /// The value when it is of that kind, else the fallback. Whole and real numbers serve for each other;
    /// nothing else is converted.
    bool Flag(bool fallback = false) const;
    int64_t Whole(int64_t fallback = 0) const;
    double Real(double fallback = 0) const;
    const std::string& Text() const; // "" for any other kind

    /// Items of a list; an empty list for any other kind. `Items` of a list may be changed in place.
    const List& Items() const;
    List& Items();
    /// Entries of a map; an empty map for any other kind.
    const Map& Entries() const;
    Map& Entries();
    /// The value under a key or at an index; none when there is none.
    const Value& operator[](std::string_view key) const;
    const Value& operator[](size_t index) const;
    const Value& operator[](const char* key) const { return (*this)[std::string_view(key)]; }
    const Value& operator[](int index) const { return (*this)[size_t(index)]; }

    /// A copy that shares no list or map with this one.
    Value Clone() const;

    /// Same kind and same content; a whole and a real number of the same size are equal.
    friend bool operator==(const Value& a, const Value& b);
    friend bool operator!=(const Value& a, const Value& b) { return !(a == b); }
    /// As `==`, and a number equals a text that spells it.
    static bool EqualAsText(const Value& a, const Value& b);
    /// Numbers, flags and texts as text; "" for the others.
    std::string ToText() const;

private:
    std::variant<std::monostate, bool, int64_t, double, std::string, std::shared_ptr<List>,
                 std::shared_ptr<Map>>
        data;
};

} // namespace Runtime
