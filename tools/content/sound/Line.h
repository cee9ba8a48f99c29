#pragma once

#include "content/Element.h"

namespace Content
{

/// One word of a line of notes, with its time in steps.
struct Word
{
    std::string text;
    size_t place = 0; // its offset in the element's text
    double start = 0;
    double length = 1;
};

/// Splits an element's text into words and times them. Each takes one step, and words in brackets share one
/// step. A "-" lengthens the previous word, and a single word before a "|" lasts the whole bar. A bar of the
/// wrong length is an error.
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
