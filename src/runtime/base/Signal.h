#pragma once

#include "runtime/base/Ref.h"

#include <algorithm>
#include <cstring>
#include <vector>

namespace Runtime
{

/// The base of all events. A listener can stop the event or cancel its default action.
struct Event
{
    /// Keeps the event from reaching any later listener.
    void Stop() { stopped = true; }
    /// Cancels the default action of the runtime or the system.
    void PreventDefault() { default_prevented = true; }

    bool stopped = false;
    bool default_prevented = false;
};

/// An object with one of its member functions, or a static function. The object is held weakly, so the
/// callback does nothing once it is gone. Code that starts a one-time asynchronous operation holds `Owner()`
/// until it has called back.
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

    /// Calls the function. Does nothing if the callback is null or its object is gone.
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

/// A source of events. Listeners are held weakly and are called in the order in which they were added; adding
/// one twice does nothing. Each call is `Guarded`, so a listener that throws doesn't stop the others. Adding
/// or removing a listener during an event only affects later events.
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
    void Remove(const Listener& listener) { std::erase(listeners, listener); }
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
            std::erase_if(listeners, [](auto& listener) { return !listener; });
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
