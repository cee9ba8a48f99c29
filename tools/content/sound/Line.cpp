/*
 * Turns the text of a line of notes into timed words. Split cuts the text at spaces, brackets and
 * bars. The constructor walks over the pieces and lets Take place each word at `now`, and at every
 * "|" EndBar compares `now` with `bar_start`. Steps after the last "|" are not measured.
 */
#include "content/sound/Line.h"

#include "runtime/base/Numbers.h"

#include <algorithm>
#include <cmath>

namespace Content
{

namespace
{

constexpr double EXACT = 1e-6;

/// Brackets are words of their own.
std::vector<Word> Split(const std::string& text)
{
    std::vector<Word> words;
    for (size_t place = 0; (place = text.find_first_not_of(" \t\r\n", place)) != std::string::npos;) {
        size_t end = std::min(text.find_first_of(" \t\r\n[]|", place), text.size());
        // At a bracket or "|" the search ends where it began. The max makes that one character a
        // word and keeps the loop moving.
        end = std::max(end, place + 1);
        words.push_back({text.substr(place, end - place), place});
        place = end;
    }
    return words;
}

} // namespace

Line::Line(const Element& element, double bar)
    : element(element)
    , bar(bar)
{
    const std::vector<Word> all = Split(element.Content());
    for (auto word = all.begin(); word != all.end(); ++word) {
        if (word->text == "|") {
            EndBar(*word);
        } else if (word->text == "[") {
            const auto end = std::find_if(word, all.end(), [](const Word& each) { return each.text == "]"; });
            if (end == all.end())
                element.Fail("\"[\" without \"]\"", word->place);
            const double count = double(end - word - 1);
            // In "[c d e]" each word gets 1/3 of a step. Empty brackets never reach the division.
            // `word` stops on the "]", which the outer loop then steps over.
            while (++word != end)
                Take(*word, 1 / count);
        } else {
            Take(*word, 1);
        }
    }
}

void Line::Take(const Word& word, double length)
{
    // A "-" before the first word only lets time pass.
    if (word.text != "-")
        words.push_back({word.text, word.place, now, length});
    else if (!words.empty())
        words.back().length += length;
    now += length;
}

void Line::EndBar(const Word& line)
{
    const double length = now - bar_start;
    if (length == 1 && !words.empty()) {
        // With 8 steps in a bar, "c |" gives c 1 + 7 steps.
        words.back().length += bar - 1;
        now = bar_start + bar;
    } else if (std::fabs(length - bar) > EXACT) {
        element.Fail("this bar has " + Runtime::Numbers::ToText(length) + " steps, not " +
                         Runtime::Numbers::ToText(bar),
                     line.place);
    }
    bar_start = now;
}

} // namespace Content
