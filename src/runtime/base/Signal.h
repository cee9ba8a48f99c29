#pragma once

#include "runtime/base/Ref.h"

#include <algorithm>
#include <cstring>
#include <vector>

namespace Runtime
{

/// What a listener may do to the event that it hears.
struct Event
{
    /// No later listener hears this event.
    void Stop() { stopped = true; }
    /// What the runtime or the system would do by itself does not happen.
    void PreventDefault() { default_prevented = true; }

    bool stopped = false;
    bool default_prevented = false;
};

/// An object and its member function, or a static function. The object is held weakly: a callback whose
/// object has gone does nothing. Whoever starts something that reports once keeps `Owner()` until it has
/// reported.
///
///     btn_close->on_click = {this, &PopUpBase::Close};
template <class... Args>
class Callback
{
public:
    Callback() = default;
    Callback(std::nullptr_t) {}
    Callback(void (*function)(Args...))
        : call(function ? &CallStatic : nullptr)
    {
        static_assert(sizeof(function) <= sizeof(code));
        std::memcpy(code, &function, sizeof(function));
    }
    template <class T, class Base>
    Callback(T* object, void (Base::*method)(Args...))
        : owner(object)
        , call(&CallMember<T, void (Base::*)(Args...)>)
    {
        static_assert(std::is_base_of_v<Base, T>);
        static_assert(sizeof(method) <= sizeof(code));
        std::memcpy(code, &method, sizeof(method));
    }
    template <class T, class Base>
    Callback(const Ref<T>& object, void (Base::*method)(Args...))
        : Callback(object.Get(), method)
    {
    }

    /// Calls the function; does nothing for none and for an object that has gone.
    void operator()(Args... args) const
    {
        if (!call)
            return;
        Ref<Object> held = owner.Lock();
        if (held || call == &CallStatic)
            call(held.Get(), code, args...);
    }

    explicit operator bool() const { return call && (call == &CallStatic || owner); }
    Ref<Object> Owner() const { return owner.Lock(); }

    friend bool operator==(const Callback& a, const Callback& b)
    {
        return a.call == b.call && a.owner.Peek() == b.owner.Peek() &&
               !std::memcmp(a.code, b.code, sizeof(code));
    }

private:
    static void CallStatic(Object*, const unsigned char* code, Args... args)
    {
        void (*function)(Args...);
        std::memcpy(&function, code, sizeof(function));
        function(args...);
    }
    template <class T, class Method>
    static void CallMember(Object* object, const unsigned char* code, Args... args)
    {
        Method method;
        std::memcpy(&method, code, sizeof(method));
        (static_cast<T*>(object)->*method)(args...);
    }

    Weak<Object> owner;
    void (*call)(Object*, const unsigned char*, Args...) = nullptr;
    alignas(void*) unsigned char code[2 * sizeof(void*)] = {};
};

/// A source of events. Adding the same listener twice does nothing; listeners are held weakly and run in the
/// order of their subscription, each under a guard of its own, over the list as it stood when the event came.
template <class... Args>
class Signal
{
public:
    using Listener = Callback<Args...>;

    void Add(const Listener& listener)
    {
        if (listener && std::find(listeners.begin(), listeners.end(), listener) == listeners.end())
            listeners.push_back(listener);
    }
    template <class T, class Base>
    void Add(T* object, void (Base::*method)(Args...))
    {
        Add(Listener(object, method));
    }
    void Remove(const Listener& listener)
    {
        listeners.erase(std::remove(listeners.begin(), listeners.end(), listener), listeners.end());
    }
    template <class T, class Base>
    void Remove(T* object, void (Base::*method)(Args...))
    {
        Remove(Listener(object, method));
    }
    void RemoveAll() { listeners.clear(); }
    bool IsEmpty() const { return listeners.empty(); }

    void operator()(Args... args)
    {
        if (listeners.empty())
            return;
        const std::vector<Listener> heard = listeners;
        bool gone = false;
        for (const Listener& listener : heard) {
            if (!listener) {
                gone = true;
                continue;
            }
            Guarded([&] { listener(args...); });
            if ((IsStopped(args) || ...))
                break;
        }
        if (gone)
            listeners.erase(std::remove_if(listeners.begin(), listeners.end(), [](auto& l) { return !l; }),
                            listeners.end());
    }

private:
    template <class T>
    static bool IsStopped(const T& argument)
    {
        if constexpr (std::is_base_of_v<Event, T>)
            return argument.stopped;
        return false;
    }

    std::vector<Listener> listeners;
};

} // namespace Runtime
