#pragma once

#include "runtime/base/Error.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <type_traits>
#include <utility>

namespace Runtime
{

class Object;

/// Where weak links find out whether their object is still there. The object itself counts as a link.
struct WeakAnchor
{
    Object* object = nullptr;
    uint32_t links = 1;
};

/// Base of everything that is shared. The count lives in the object and stands at one while the constructors
/// run, so `Ref` and `Weak` of `this` work in every one of them. Objects are made by `Make` alone and belong
/// to the main thread.
class Object
{
public:
    Object() = default;
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    /// Called by `Make` once the whole object stands: the place where a base class calls what derived classes
    /// override.
    virtual void Created() {}

    void Retain() noexcept { ++count; }
    void Release() noexcept
    {
        if (--count == 0)
            Released();
    }

    /// False once the last `Ref` has gone; the object may live on until the end of the beat.
    bool IsHeld() const noexcept { return count > 0; }

    WeakAnchor* Anchor() noexcept;

protected:
    virtual ~Object();

    /// The last `Ref` has gone. Frees the object at once; display objects wait for the end of the beat.
    virtual void Released() noexcept { Free(); }
    /// Deletes the object. Weak links read none from here on, and a `Ref` taken by a destructor does no harm.
    void Free() noexcept
    {
        if (anchor)
            anchor->object = nullptr;
        count = 1u << 30;
        delete this;
    }

private:
    uint32_t count = 1;
    WeakAnchor* anchor = nullptr;
};

/// A counted pointer. `->` and `*` on none throw an `Error`, so that a missing child ends one handler and not
/// the program.
template <class T>
class Ref
{
public:
    Ref() noexcept = default;
    Ref(std::nullptr_t) noexcept {}
    Ref(T* object) noexcept
        : object(object)
    {
        if (object)
            Counted(object)->Retain();
    }
    Ref(const Ref& other) noexcept
        : Ref(other.object)
    {
    }
    Ref(Ref&& other) noexcept
        : object(std::exchange(other.object, nullptr))
    {
    }
    template <class U, class = std::enable_if_t<std::is_convertible_v<U*, T*>>>
    Ref(const Ref<U>& other) noexcept
        : Ref(static_cast<T*>(other.Get()))
    {
    }
    ~Ref()
    {
        if (object)
            Counted(object)->Release();
    }

    Ref& operator=(Ref other) noexcept
    {
        std::swap(object, other.object);
        return *this;
    }

    /// Takes over a count that is already held.
    static Ref Adopt(T* object) noexcept
    {
        Ref ref;
        ref.object = object;
        return ref;
    }

    T* Get() const noexcept { return object; }
    T* operator->() const
    {
        if (!object)
            ThrowNone(typeid(T));
        return object;
    }
    T& operator*() const { return *operator->(); }
    explicit operator bool() const noexcept { return object != nullptr; }

    /// The same object as another class, or none when it isn't one.
    template <class U>
    Ref<U> As() const noexcept
    {
        return Ref<U>(dynamic_cast<U*>(object));
    }

    friend bool operator==(const Ref& a, const Ref& b) noexcept { return a.object == b.object; }
    friend bool operator!=(const Ref& a, const Ref& b) noexcept { return a.object != b.object; }
    friend bool operator==(const Ref& a, const T* b) noexcept { return a.object == b; }
    friend bool operator!=(const Ref& a, const T* b) noexcept { return a.object != b; }
    friend bool operator==(const Ref& a, std::nullptr_t) noexcept { return a.object == nullptr; }
    friend bool operator!=(const Ref& a, std::nullptr_t) noexcept { return a.object != nullptr; }

private:
    // Lets a header keep a `Ref` of a class that is only declared there.
    static Object* Counted(T* object) noexcept
    {
        return const_cast<Object*>(static_cast<const Object*>(object));
    }

    T* object = nullptr;
};

/// A link that keeps nothing alive: back to a parent, sideways to a neighbour.
template <class T>
class Weak
{
public:
    Weak() noexcept = default;
    Weak(std::nullptr_t) noexcept {}
    Weak(T* object) noexcept
        : anchor(object ? const_cast<std::remove_const_t<T>*>(object)->Anchor() : nullptr)
        , object(object)
    {
        if (anchor)
            ++anchor->links;
    }
    template <class U, class = std::enable_if_t<std::is_convertible_v<U*, T*>>>
    Weak(const Ref<U>& ref) noexcept
        : Weak(static_cast<T*>(ref.Get()))
    {
    }
    Weak(const Weak& other) noexcept
        : anchor(other.anchor)
        , object(other.object)
    {
        if (anchor)
            ++anchor->links;
    }
    Weak(Weak&& other) noexcept
        : anchor(std::exchange(other.anchor, nullptr))
        , object(std::exchange(other.object, nullptr))
    {
    }
    ~Weak()
    {
        if (anchor && --anchor->links == 0)
            delete anchor;
    }

    Weak& operator=(Weak other) noexcept
    {
        std::swap(anchor, other.anchor);
        std::swap(object, other.object);
        return *this;
    }

    /// The object, or none once its last `Ref` has gone.
    Ref<T> Lock() const noexcept { return Ref<T>(Peek()); }
    T* Peek() const noexcept
    {
        return anchor && anchor->object && anchor->object->IsHeld() ? object : nullptr;
    }
    explicit operator bool() const noexcept { return Peek() != nullptr; }

    friend bool operator==(const Weak& a, const T* b) noexcept { return a.Peek() == b; }
    friend bool operator!=(const Weak& a, const T* b) noexcept { return a.Peek() != b; }

private:
    WeakAnchor* anchor = nullptr;
    T* object = nullptr;
};

/// Builds an object and then calls its `Created`.
template <class T, class... Args>
Ref<T> Make(Args&&... args)
{
    Ref<T> object = Ref<T>::Adopt(new T(std::forward<Args>(args)...));
    object->Created();
    return object;
}

inline WeakAnchor* Object::Anchor() noexcept
{
    if (!anchor)
        anchor = new WeakAnchor{this};
    return anchor;
}

inline Object::~Object()
{
    if (!anchor)
        return;
    anchor->object = nullptr;
    if (--anchor->links == 0)
        delete anchor;
}

} // namespace Runtime

template <class T>
struct std::hash<Runtime::Ref<T>>
{
    size_t operator()(const Runtime::Ref<T>& ref) const noexcept { return std::hash<T*>()(ref.Get()); }
};
