/*
 * Turns a store's map of values into the bytes of its file and back. Writer and Reader mirror each
 * other: a map is a count followed by keys and values, and a value is a kind byte followed by its
 * content, so a change on one side needs the same change on the other. Write builds the content
 * first, because the header in front of it holds its length and checksum. Read compares those
 * before it parses any value.
 */
#include "runtime/files/StoreFile.h"

#include <bit>
#include <zlib.h>

namespace Runtime::StoreFile
{

namespace
{

constexpr uint64_t MARK = 0x0145524f54534248; // "HBSTORE" and the version, 1
constexpr size_t HEADER_SIZE = 8 + 8 + 4;
constexpr int DEEPEST_LEVEL = 200;

uint32_t Checksum(const uint8_t* bytes, size_t size)
{
    return uint32_t(crc32_z(0, bytes, size));
}

class Writer
{
public:
    void Number(uint64_t number, size_t size)
    {
        // The lowest byte goes first on any machine: 300 in 4 bytes becomes 2c 01 00 00.
        for (size_t i = 0; i < size; i++)
            bytes.push_back(uint8_t(number >> 8 * i));
    }
    void Text(const std::string& text)
    {
        Number(text.size(), 4);
        bytes.insert(bytes.end(), text.begin(), text.end());
    }
    void Map(const Value::Map& map, int level)
    {
        Number(map.Size(), 4);
        for (const auto& [key, value] : map) {
            Text(key);
            Any(value, level);
        }
    }
    void List(const Value::List& items, int level)
    {
        Number(items.size(), 4);
        for (const Value& item : items)
            Any(item, level);
    }
    void Any(const Value& value, int level)
    {
        // The store's own values are at level 0 and each list or map around a value adds 1, so 200
        // still passes and 201 throws. Reader has the same limit.
        if (level > DEEPEST_LEVEL)
            throw Error("a value nested too deeply cannot be stored");
        // The numbers of Value::Kind are part of the file format, so renumbering them would make
        // existing files unreadable or wrong.
        Number(uint64_t(value.GetKind()), 1);
        switch (value.GetKind()) {
        case Value::Kind::NONE:
            break;
        case Value::Kind::FLAG:
            Number(value.Flag(), 1);
            break;
        case Value::Kind::WHOLE:
            Number(uint64_t(value.Whole()), 8);
            break;
        case Value::Kind::REAL:
            Number(std::bit_cast<uint64_t>(value.Real()), 8);
            break;
        case Value::Kind::TEXT:
            Text(value.Text());
            break;
        case Value::Kind::LIST:
            List(value.Items(), level + 1);
            break;
        case Value::Kind::MAP:
            Map(value.Entries(), level + 1);
            break;
        }
    }

    Bytes bytes;
};

class Reader
{
public:
    Reader(const uint8_t* bytes, size_t size)
        : at(bytes)
        , end(bytes + size)
    {
    }

    uint64_t Number(size_t size)
    {
        Need(size);
        uint64_t number = 0;
        for (size_t i = 0; i < size; i++)
            number |= uint64_t(*at++) << 8 * i;
        return number;
    }
    std::string Text()
    {
        const size_t size = Number(4);
        Need(size);
        const uint8_t* start = std::exchange(at, at + size);
        return {start, at};
    }
    Value::Map Map(int level)
    {
        Value::Map map;
        for (uint64_t count = Number(4); count > 0; count--) {
            // The key is read in its own statement, because two arguments of Set could be
            // evaluated in either order.
            const std::string key = Text();
            map.Set(key, Any(level));
        }
        return map;
    }
    Value Any(int level)
    {
        if (level > DEEPEST_LEVEL)
            throw Error("the store is nested too deeply");
        Value value;
        switch (Value::Kind(Number(1))) {
        case Value::Kind::NONE:
            return value;
        case Value::Kind::FLAG:
            return Number(1) != 0;
        case Value::Kind::WHOLE:
            return int64_t(Number(8));
        case Value::Kind::REAL:
            return std::bit_cast<double>(Number(8));
        case Value::Kind::TEXT:
            return Text();
        case Value::Kind::MAP:
            value = Value::NewMap();
            value.Entries() = Map(level + 1);
            return value;
        case Value::Kind::LIST:
            value = Value::NewList();
            // The count isn't used to reserve memory; one that is too large ends in Need once the
            // bytes run out.
            for (uint64_t count = Number(4); count > 0; count--)
                value.Items().push_back(Any(level + 1));
            return value;
        }
        throw Error("the store holds a value of an unknown kind");
    }
    void Need(size_t size) const
    {
        // Compares with the bytes that are left, because at + size could point past the buffer.
        if (size > size_t(end - at))
            throw Error("the store is cut off");
    }
    bool IsAtEnd() const { return at == end; }

private:
    const uint8_t* at;
    const uint8_t* end;
};

} // namespace

// An empty map gives 4 bytes of content, its count, and thus a file of 24 bytes. Store hashes the
// result to skip needless writes, so nothing that varies between calls, such as a time, belongs in
// it.
Bytes Write(const Value::Map& values)
{
    Writer content;
    content.Map(values, 0);
    Writer file;
    file.bytes.reserve(HEADER_SIZE + content.bytes.size());
    file.Number(MARK, 8);
    file.Number(content.bytes.size(), 8);
    file.Number(Checksum(content.bytes.data(), content.bytes.size()), 4);
    file.bytes.insert(file.bytes.end(), content.bytes.begin(), content.bytes.end());
    return std::move(file.bytes);
}

Value::Map Read(const Bytes& bytes)
{
    Reader file(bytes.data(), bytes.size());
    if (file.Number(8) != MARK)
        throw Error("the file is no store of a known version");
    const size_t size = bytes.size() - HEADER_SIZE;
    // The length has to be read before the checksum, since each Number moves the reader on. A file
    // of 30 bytes must state a length of 10.
    if (file.Number(8) != size || file.Number(4) != Checksum(bytes.data() + HEADER_SIZE, size))
        throw Error("the store is damaged");
    Value::Map values = file.Map(0);
    if (!file.IsAtEnd())
        throw Error("the store holds more than its values");
    return values;
}

} // namespace Runtime::StoreFile
