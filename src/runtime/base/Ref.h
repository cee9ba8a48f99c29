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

/// The control block through which a `Weak` learns whether its object still exists. `links` counts the weak
/// pointers, plus one for the object itself.
struct WeakAnchor
{
    explicit WeakAnchor(Object* object) noexcept
        : object(object)
    {
    }

    Object* object;
    uint32_t links = 1;
};

/// The base class of all reference-counted objects. The count is stored in the object and is 1 while the
/// constructors run, so a constructor may take a `Ref` or `Weak` of `this`. Create objects only with `Make`,
/// and use them only on the main thread.
class Object
{
public:
    Object() = default;
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    /// Called by `Make` after all constructors have run. A base class can call virtual methods here, and the
    /// overrides in subclasses will run.
    virtual void Created() {}

    void Retain() noexcept { ++count; }
    void Release() noexcept
    {
        if (--count == 0)
            Released();
    }

    /// Returns false once the last `Ref` is gone. The object may still exist until the end of the beat.
    bool IsHeld() const noexcept { return count > 0; }

    WeakAnchor* Anchor() noexcept;

protected:
    virtual ~Object();

    /// Called when the last `Ref` is gone. Frees the object at once; display objects override it to wait for
    /// the end of the beat.
    virtual void Released() noexcept { Free(); }
    /// Deletes the object. Weak pointers to it are null from here on, and a destructor may safely take a
    /// `Ref` of it.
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

/// A reference-counting pointer. `->` and `*` throw an `Error` if it is null, so that a missing child aborts
/// one handler and not the program.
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

    /// Takes ownership of an existing reference without increasing the count.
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

    /// A dynamic cast: returns null if the object is not a `U`.
    template <class U>
    Ref<U> As() const noexcept
    {
        return Ref<U>(dynamic_cast<U*>(object));
    }

    friend bool operator==(const Ref& a, const Ref& b) noexcept { return a.object == b.object; }
    friend bool operator==(const Ref& a, const T* b) noexcept { return a.object == b; }
    friend bool operator==(const Ref& a, std::nullptr_t) noexcept { return a.object == nullptr; }

private:
    // Lets a header keep a `Ref` to a class that is only forward-declared there.
    static Object* Counted(T* object) noexcept
    {
        return const_cast<Object*>(static_cast<const Object*>(object));
    }

    T* object = nullptr;
};

/// A weak pointer, which doesn't keep its object alive. Use it to refer to a parent or a sibling.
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

    /// Returns the object, or null once its last `Ref` is gone.
    Ref<T> Lock() const noexcept { return Ref<T>(Peek()); }
    T* Peek() const noexcept
    {
        return anchor && anchor->object && anchor->object->IsHeld() ? object : nullptr;
    }
    explicit operator bool() const noexcept { return Peek() != nullptr; }

    friend bool operator==(const Weak& a, const T* b) noexcept { return a.Peek() == b; }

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
        anchor = new WeakAnchor(this);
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
