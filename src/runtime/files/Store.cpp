#include "runtime/files/Store.h"

#include "runtime/base/Error.h"
#include "runtime/data/Digest.h"
#include "runtime/files/StoreFile.h"
#include "runtime/loop/Background.h"

#include <map>
#include <mutex>
#include <optional>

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

/// Returns a file name that is unique for the store name, even on a case-insensitive file system.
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

/// The store's file and the newest bytes that are meant for it. Any thread may write them, and since there is
/// only one newest state, the file never goes back to an older one.
class Store::File
{
public:
    File(std::string path, size_t saved)
        : path(std::move(path))
        , saved(saved)
    {
    }

    /// Replaces the bytes that wait to be written. It does not wait for a write that is under way.
    void Offer(Bytes bytes)
    {
        const std::lock_guard lock(offering);
        offered = std::move(bytes);
    }

    /// Writes the offered bytes, unless another thread has taken them. Throws if the device refuses them.
    void WriteOffered()
    {
        const std::lock_guard lock(writing);
        if (const std::optional<Bytes> bytes = TakeOffered())
            WriteIfChanged(*bytes);
    }

    /// Writes these bytes in place of any offered ones. Throws if the device refuses them. They are never
    /// offered, because a background thread could take them, and the caller would not learn of its failure.
    void Write(const Bytes& bytes)
    {
        const std::lock_guard lock(writing);
        TakeOffered();
        WriteIfChanged(bytes);
    }

private:
    void WriteIfChanged(const Bytes& bytes)
    {
        const size_t hash = HashOf(bytes);
        if (hash == saved)
            return;
        Files::Write(path, bytes);
        saved = hash;
    }

    std::optional<Bytes> TakeOffered()
    {
        const std::lock_guard lock(offering);
        return std::exchange(offered, std::nullopt);
    }

    const std::string path;
    std::mutex writing; // guards the file and `saved`
    size_t saved;       // hash of what the file holds
    std::mutex offering;
    std::optional<Bytes> offered;
};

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
{
    const std::string path = FileOf(name);
    size_t saved = HashOf(StoreFile::Write({}));
    if (Files::Exists(path)) {
        const Bytes bytes = Files::Read(path);
        try {
            values = StoreFile::Read(bytes);
            saved = HashOf(bytes);
        } catch (const Error& error) {
            SetAside(path, error.Message());
        }
    }
    file = std::make_shared<File>(path, saved);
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
    if (file)
        file->Write(StoreFile::Write(values));
}

void Store::FlushLater()
{
    if (!file)
        return;
    file->Offer(StoreFile::Write(values));
    const auto fault = std::make_shared<std::string>();
    const auto write = [file = file, fault] {
        try {
            file->WriteOffered();
        } catch (const Error& error) {
            *fault = error.Message();
        }
    };
    Background::Run(write, [fault] {
        if (!fault->empty())
            Log("a store was not written: " + *fault);
    });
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
    for (const auto& entry : OpenStores())
        Guarded([&] { entry.second->file->WriteOffered(); });
    OpenStores().clear();
}

} // namespace Runtime
