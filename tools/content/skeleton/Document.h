#pragma once

#include "content/skeleton/Puppet.h"
#include "content/skeleton/Sheet.h"

namespace Content::Skeleton
{

/// Writes a rig and its animations as a skeleton's document.
class Document
{
public:
    /// Parts that have no picture on the sheet are left out.
    Document(const std::string& name, const Rig& rig, const Puppet& puppet, const Sheet& sheet);

    struct Film
    {
        std::string name;
        std::vector<Frame> frames;
        bool loops = false;
        double fade = 0; // seconds to fade in from the previous animation
    };
    void Add(const Film& film);
    /// Returns the mirror image of an animation: the left arm does what the right one did.
    static std::vector<Frame> Mirror(const std::vector<Frame>& frames, const Rig& rig);

    Runtime::Value Write() const;

private:
    void AddBones();
    void AddSlots();
    Runtime::Value Bending(const Part& part, const std::string& picture) const;
    Runtime::Value Order(const Film& film) const;

    const std::string name;
    const Rig& rig;
    const Puppet& puppet;
    const Sheet& sheet;
    const Frame rest;
    Runtime::Value bones, slots, displays, animations;
    std::vector<int> slot_parts; // the part of each slot
};

} // namespace Content::Skeleton
