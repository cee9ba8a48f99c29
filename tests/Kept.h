#pragma once

#include <utility>

/// Restores a global's value at the end of a test.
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
