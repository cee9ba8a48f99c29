#pragma once

#include "runtime/base/Ref.h"
#include "runtime/base/Value.h"

#include <memory>
#include <string>
#include <vector>

namespace Runtime
{

/// A named set of typed values that is kept across runs. Opening the same name again returns the same data.
/// Changes, including those made in place in a stored list or map, stay in memory until `Flush`. That
/// replaces the file atomically, so a program that is killed at any moment leaves the old or the new state.
class Store : public Object
{
public:
    /// Returns the store with that name, which may contain "/". A damaged file is set aside and logged, and
    /// the store starts empty. Throws if the file can't be read.
    static Ref<Store> Open(const std::string& name);

    /// An empty store that lives in memory only: `Flush` writes nothing.
    static Ref<Store> Scratch();

    const Value& Get(const std::string& key) const; // a null value if the key is absent
    bool Has(const std::string& key) const;
    void Set(const std::string& key, Value value);
    void Remove(const std::string& key);
    void Clear();
    std::vector<std::string> Keys() const;

    /// Saves the store if it has changed. Throws if the write fails.
    void Flush();
    /// Writes the present state on a background thread, so that a slow device doesn't hold up the beat. A
    /// refused write is logged, and the next flush of either kind tries again.
    void FlushLater();

    /// Saves every open store that has changed, and logs errors. It is called when the program exits or goes
    /// to the background.
    static void FlushAll();
    /// Forgets all open stores, as if the program had restarted. It saves nothing, but finishes the writes
    /// that `FlushLater` began.
    static void Reset();

protected:
    ~Store() override;

private:
    class File;

    template <class T, class... Args>
    friend Ref<T> Make(Args&&... args);
    Store() = default;
    explicit Store(const std::string& name);

    Value::Map values;
    std::shared_ptr<File> file; // null for a scratch store
};

} // namespace Runtime
