#pragma once

#include "content/Element.h"

namespace Content
{

/// One word of a line of notes, with its time in steps.
struct Word
{
    std::string text;
    size_t place = 0; // in the element's text
    double start = 0;
    double length = 1;
};

/// Gives every word of an element its time: one step each, those in brackets one step together. A "-" makes
/// the word before it longer, and a single word before a "|" lasts the whole bar. Bars of another length are
/// refused.
class Line
{
public:
    Line(const Element& element, double bar);

    const std::vector<Word>& Words() const { return words; }
    double Length() const { return now; }

private:
    void Take(const Word& word, double length);
    void EndBar(const Word& line);

    const Element& element;
    const double bar;
    std::vector<Word> words;
    double now = 0;
    double bar_start = 0;
};

} // namespace Content
