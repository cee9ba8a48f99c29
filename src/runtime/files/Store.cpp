#include "runtime/files/Store.h"

#include "runtime/base/Error.h"
#include "runtime/data/Digest.h"
#include "runtime/files/StoreFile.h"

#include <map>

namespace Runtime
{

namespace
{

constexpr size_t LONGEST_NAME = 200; // file systems take 255 bytes

std::map<std::string, Ref<Store>>& OpenStores()
{
    static std::map<std::string, Ref<Store>> stores;
    return stores;
}

/// One file name for each store name, on systems that tell capital letters apart and on those that don't.
std::string FileOf(const std::string& name)
{
    std::string file;
    for (const unsigned char c : name) {
        if ((c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '_' || c == '-' || c == '.')
            file += char(c);
        else
            file += {'%', "0123456789abcdef"[c >> 4], "0123456789abcdef"[c & 15]};
    }
    if (file.size() > LONGEST_NAME)
        file = file.substr(0, LONGEST_NAME - 33) + "~" + Md5(name);
    return Files::Join(Files::StorageFolder(), "stores/" + file + ".store");
}

size_t HashOf(const Bytes& bytes)
{
    return std::hash<std::string_view>()({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

void SetAside(const std::string& path, const std::string& fault)
{
    const std::string aside = path + ".damaged";
    Log(path + ": " + fault + "; it starts empty, the file is kept as " + aside);
    Files::Move(path, aside);
}

} // namespace

Ref<Store> Store::Open(const std::string& name)
{
    Ref<Store>& store = OpenStores()[name];
    if (!store) {
        try {
            store = Make<Store>(name);
        } catch (const Error&) {
            OpenStores().erase(name);
            throw;
        }
    }
    return store;
}

Ref<Store> Store::Scratch()
{
    return Make<Store>();
}

Store::Store(const std::string& name)
    : path(FileOf(name))
    , saved(HashOf(StoreFile::Write({})))
{
    if (!Files::Exists(path))
        return;
    const Bytes bytes = Files::Read(path);
    try {
        values = StoreFile::Read(bytes);
        saved = HashOf(bytes);
    } catch (const Error& error) {
        SetAside(path, error.Message());
    }
}

Store::~Store() = default;

const Value& Store::Get(const std::string& key) const
{
    static const Value ABSENT;
    const Value* value = values.Find(key);
    return value ? *value : ABSENT;
}

bool Store::Has(const std::string& key) const
{
    return values.Find(key) != nullptr;
}

void Store::Set(const std::string& key, Value value)
{
    values.Set(key, std::move(value));
}

void Store::Remove(const std::string& key)
{
    values.Remove(key);
}

void Store::Clear()
{
    values = {};
}

std::vector<std::string> Store::Keys() const
{
    std::vector<std::string> keys;
    for (const auto& [key, value] : values)
        keys.push_back(key);
    return keys;
}

void Store::Flush()
{
    if (path.empty())
        return;
    const Bytes bytes = StoreFile::Write(values);
    const size_t hash = HashOf(bytes);
    if (hash == saved)
        return;
    Files::Write(path, bytes);
    saved = hash;
}

void Store::FlushAll()
{
    for (const auto& [name, store] : OpenStores()) {
        try {
            store->Flush();
        } catch (const Error& error) {
            Log("the store \"" + name + "\" was not written: " + error.Message());
        }
    }
}

void Store::Reset()
{
    OpenStores().clear();
}

} // namespace Runtime
