/*
 * Turns chord names into lists of semitones on a time line in steps, and answers which tone
 * belongs to a given step. The constructor reads each name through Tones, which takes the root
 * from ReadKey and the intervals from KINDS; Tone then searches the result and repeats it when the
 * step runs past its end.
 */
#include "content/sound/Chords.h"

#include <cctype>
#include <cmath>
#include <map>

namespace Content
{

namespace
{

const std::map<std::string, std::vector<int>> KINDS = {
    {"", {0, 4, 7}},     {"m", {0, 3, 7}},      {"7", {0, 4, 7, 10}}, {"maj7", {0, 4, 7, 11}},
    {"6", {0, 4, 7, 9}}, {"m7", {0, 3, 7, 10}}, {"sus", {0, 5, 7}},   {"dim", {0, 3, 6}},
    {"aug", {0, 4, 8}},  {"5", {0, 7}},
};

constexpr int HIGHEST_ROOT = 4; // E; higher roots drop an octave, to keep chords close together

std::vector<int> Tones(const Element& element, const Word& word)
{
    size_t place = 0;
    int root = 0;
    const bool is_key = ReadKey(word.text, place, root);
    const auto kind = KINDS.find(word.text.substr(place));
    if (!is_key || kind == KINDS.end())
        element.Fail("\"" + word.text + "\" is no chord", word.place);
    std::vector<int> tones = kind->second;
    // G is 7, above the limit, so its triad becomes -5, -1, 2 instead of 7, 11, 14.
    for (int& tone : tones)
        tone += root > HIGHEST_ROOT ? root - 12 : root;
    return tones;
}

} // namespace

bool ReadKey(const std::string& text, size_t& place, int& key)
{
    constexpr int KEYS[] = {9, 11, 0, 2, 4, 5, 7}; // A to G
    const int letter = place < text.size() ? std::toupper(text[place]) : 0;
    if (letter < 'A' || letter > 'G')
        return false;
    key = KEYS[letter - 'A'];
    // The key isn't wrapped into an octave: "Cb" gives -1 and "B#" gives 12.
    for (place++; place < text.size() && (text[place] == '#' || text[place] == 'b'); place++)
        key += text[place] == '#' ? 1 : -1;
    return true;
}

Chords::Chords(const Element& sound, double bar)
{
    for (const Element& element : sound.Children("chords")) {
        element.Expect({});
        const Line line(element, 1);
        for (const Word& word : line.Words())
            chords.push_back({length + word.start * bar, Tones(element, word)});
        length += line.Length() * bar;
    }
}

int Chords::Tone(double step, int number) const
{
    // Needs at least one chord and a length above 0. The tiny addition lets a step that rounding
    // left just below a chord's start count as that chord.
    step = std::fmod(step + 1e-6, length);
    size_t i = 0;
    while (i + 1 < chords.size() && chords[i + 1].start <= step)
        i++;
    const std::vector<int>& tones = chords[i].tones;
    const int index = number - 1, size = int(tones.size());
    return tones[size_t(index % size)] + 12 * (index / size);
}

} // namespace Content
