#pragma once

#include "runtime/base/Ref.h"
#include "runtime/base/Value.h"

#include <memory>
#include <string>
#include <vector>

namespace Runtime
{

/// A named set of typed values that is kept across runs. Opening a name again gives the same live data.
/// Changes, also those made in place in a stored list or map, are in memory until `Flush`, which replaces the
/// file in one step: a program killed at any moment leaves the old or the new state.
class Store : public Object
{
public:
    /// The store of that name ("/" may stand in it). A damaged file is set aside and logged, and the store
    /// starts empty; throws when the device refuses to read it.
    static Ref<Store> Open(const std::string& name);

    /// An empty store that lives in memory only: `Flush` writes nothing.
    static Ref<Store> Scratch();

    const Value& Get(const std::string& key) const; // none when absent
    bool Has(const std::string& key) const;
    void Set(const std::string& key, Value value);
    void Remove(const std::string& key);
    void Clear();
    std::vector<std::string> Keys() const;

    /// Throws when the device refuses the write. Costs no write when nothing has changed.
    void Flush();
    /// Writes the present state on a background thread, so that a slow device doesn't hold up the beat. A
    /// refused write is logged, and the next flush of either kind tries again.
    void FlushLater();

    /// Writes every open store that holds changes; errors are logged. For the program's end and the
    /// background.
    static void FlushAll();
    /// Forgets all open stores, as a new start would. It only finishes the writes that `FlushLater` began.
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
