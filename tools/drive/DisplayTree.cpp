/*
 * Turns a display tree into indented text, and searches one for a node by its name or its text.
 * Both walks are recursive: they handle the node itself and then the children if it is a
 * Container, and dynamic_cast finds out what else a node can tell. They treat hidden nodes
 * differently: the text lists them with a mark, while the search skips them with everything below
 * them.
 */
#include "drive/DisplayTree.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"
#include "runtime/display/Clip.h"
#include "runtime/display/TextField.h"

#include <cmath>
#include <cxxabi.h>
#include <ranges>

namespace Drive
{

using namespace Runtime;

namespace
{

std::string ClassName(const DisplayObject& object)
{
    int status = 0;
    char* readable = abi::__cxa_demangle(typeid(object).name(), nullptr, nullptr, &status);
    // A failed demangling gives a null pointer and a status other than 0, so the raw type name is
    // used and the free below does nothing. On success the buffer is from malloc and belongs to
    // this function.
    const std::string name = status == 0 ? readable : typeid(object).name();
    std::free(readable);
    // "Velm::Quibbo::Quibbo" becomes "Quibbo". Without a colon rfind returns npos, and npos + 1 is
    // 0, which keeps the whole name.
    return name.substr(name.rfind(':') + 1);
}

std::string Rounded(double value)
{
    return Numbers::ToText(std::round(value * 100) / 100);
}

void Describe(const DisplayObject& object, const std::string& indent, std::string& text)
{
    text += indent + ClassName(object);
    if (!object.name.empty())
        text += " " + object.name;
    text += "  at " + Rounded(object.X()) + "," + Rounded(object.Y());
    text += "  size " + Rounded(object.Width()) + "x" + Rounded(object.Height());
    if (const auto* clip = dynamic_cast<const Clip*>(&object)) {
        if (!clip->SymbolName().empty())
            text += "  symbol " + clip->SymbolName();
        if (!clip->CurrentLabel().empty())
            text += "  label " + clip->CurrentLabel();
        if (clip->TotalFrames() > 1)
            text += "  frame " + Numbers::ToText(clip->CurrentFrame());
    }
    if (!object.IsVisible())
        text += "  hidden";
    if (object.Alpha() != 1)
        text += "  alpha " + Rounded(object.Alpha());
    // Line breaks are written as \n, so that a node stays on one line of the output.
    if (const auto* field = dynamic_cast<const TextField*>(&object))
        text += "  text \"" + Text::Replace(field->Text(), "\n", "\\n") + "\"";
    text += "\n";
    if (const auto* container = dynamic_cast<const Container*>(&object))
        for (const Ref<DisplayObject>& child : container->Children())
            Describe(*child, indent + "    ", text);
}

} // namespace

std::string DescribeTree(const DisplayObject& root)
{
    std::string text;
    Describe(root, "", text);
    return text;
}

bool Shows(const DisplayObject& object, const std::string& wanted)
{
    return FindShown(object, wanted) != nullptr;
}

const DisplayObject* FindShown(const DisplayObject& object, const std::string& wanted)
{
    if (!object.IsVisible() || object.Alpha() <= 0)
        return nullptr;
    const auto* field = dynamic_cast<const TextField*>(&object);
    if (object.name == wanted || (field && field->Text() == wanted))
        return &object;
    // Later children lie above earlier ones, so going backwards finds the topmost match first. A
    // parent that matches has already won over its children.
    if (const auto* container = dynamic_cast<const Container*>(&object))
        for (const Ref<DisplayObject>& child : container->Children() | std::views::reverse)
            if (const DisplayObject* found = FindShown(*child, wanted))
                return found;
    return nullptr;
}

} // namespace Drive
