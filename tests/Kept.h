#pragma once

#include <utility>

/// Gives a global its value back at the end of a test.
template <class T>
struct Kept
{
    explicit Kept(T& global)
        : global(global)
        , value(global)
    {
    }
    Kept(const Kept&) = delete;
    ~Kept() { global = std::move(value); }

    T& global;
    T value;
};
