#include "content/sound/Score.h"

#include "runtime/base/Numbers.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <map>

namespace Content
{

namespace
{

/// One word of a line of notes.
struct Word
{
    std::string text;
    size_t place = 0; // in the element's text
    double start = 0; // steps
    double length = 1;
};

std::vector<Word> Words(const std::string& text)
{
    std::vector<Word> words;
    size_t place = 0;
    while ((place = text.find_first_not_of(" \t\r\n", place)) != std::string::npos) {
        const size_t end = std::min(text.find_first_of(" \t\r\n", place), text.size());
        words.push_back({text.substr(place, end - place), place});
        place = end;
    }
    return words;
}

/// Gives every word its time: one step each, those in brackets one step together. A "-" makes the word before
/// it longer. Bar lines are checked and left out.
std::vector<Word> Timed(const Element& line, double bar, double& steps)
{
    std::vector<Word> timed;
    std::vector<Word> words = Words(line.Content());
    double now = 0, last_bar = 0;
    for (size_t i = 0; i < words.size(); i++) {
        if (words[i].text == "|") {
            if (now - last_bar == 1) { // a single word lasts the whole bar
                if (!timed.empty() && timed.back().start == last_bar)
                    timed.back().length = bar;
                now = last_bar + bar;
            }
            if (now > last_bar && std::fabs(now - last_bar - bar) > 1e-6)
                line.Fail("this bar has " + Runtime::Numbers::ToText(now - last_bar) + " steps, not " +
                              Runtime::Numbers::ToText(bar),
                          words[i].place);
            last_bar = now;
            continue;
        }
        size_t last = i;
        if (words[i].text[0] == '[') {
            while (last < words.size() && words[last].text.back() != ']')
                last++;
            if (last == words.size())
                line.Fail("\"[\" without \"]\"", words[i].place);
            words[i].text.erase(0, 1);
            words[last].text.pop_back();
        }
        const double length = 1.0 / double(last - i + 1);
        for (; i < last + 1; i++, now += length) {
            words[i].start = now;
            words[i].length = length;
            if (words[i].text != "-")
                timed.push_back(words[i]);
            else if (!timed.empty())
                timed.back().length += length;
        }
        i--;
    }
    steps = now;
    return timed;
}

/// Reads "C", "F#" or "Bb" from a place on, as semitones above C.
bool ReadKey(const std::string& text, size_t& place, int& key)
{
    constexpr int KEYS[] = {9, 11, 0, 2, 4, 5, 7}; // A to G
    const int letter = place < text.size() ? std::toupper(text[place]) : 0;
    if (letter < 'A' || letter > 'G')
        return false;
    key = KEYS[letter - 'A'];
    for (place++; place < text.size() && (text[place] == '#' || text[place] == 'b'); place++)
        key += text[place] == '#' ? 1 : -1;
    return true;
}

/// Hz, from semitones above the lowest C.
double Pitch(double semitones)
{
    return 440 * std::pow(2, (semitones - 57) / 12);
}

/// The tones of the chord of each bar.
class Chords
{
public:
    Chords(const Element& sound, double bar)
    {
        for (const Element& line : sound.Children("chords")) {
            line.Expect({});
            for (const Word& word : Timed(line, 1, length))
                chords.push_back({word.start * bar, Tones(line, word)});
            length *= bar;
        }
    }

    double Length() const { return length; }
    bool IsEmpty() const { return chords.empty(); }

    /// Tones count from 1 and go on upwards: the 4th of a triad is its root an octave higher.
    int Tone(double step, int number) const
    {
        step = std::fmod(step + 1e-6, length);
        size_t i = 0;
        while (i + 1 < chords.size() && chords[i + 1].start <= step)
            i++;
        const std::vector<int>& tones = chords[i].tones;
        const int index = number - 1, size = int(tones.size());
        return tones[size_t(index % size)] + 12 * (index / size);
    }

private:
    struct Chord
    {
        double start;
        std::vector<int> tones;
    };

    static std::vector<int> Tones(const Element& line, const Word& word)
    {
        static const std::map<std::string, std::vector<int>> KINDS = {
            {"", {0, 4, 7}},     {"m", {0, 3, 7}},      {"7", {0, 4, 7, 10}}, {"maj7", {0, 4, 7, 11}},
            {"6", {0, 4, 7, 9}}, {"m7", {0, 3, 7, 10}}, {"sus", {0, 5, 7}},   {"dim", {0, 3, 6}},
            {"aug", {0, 4, 8}},  {"5", {0, 7}},
        };
        size_t place = 0;
        int root = 0;
        const bool is_key = ReadKey(word.text, place, root);
        const auto kind = KINDS.find(word.text.substr(place));
        if (!is_key || kind == KINDS.end())
            line.Fail("\"" + word.text + "\" is no chord", word.place);
        if (root > 4)
            root -= 12; // chords stay close to each other
        std::vector<int> tones = kind->second;
        for (int& tone : tones)
            tone += root;
        return tones;
    }

    std::vector<Chord> chords;
    double length = 0; // steps
};

class Reader
{
public:
    explicit Reader(const Element& sound)
        : sound(sound)
        , steps_a_second(sound.Number("tempo", 120) / 60 * sound.Number("steps", 2))
        , bar(sound.Number("beats", 4) * sound.Number("steps", 2))
        , swing(sound.Number("swing", 0))
        , chords(sound, bar)
    {
        if (steps_a_second <= 0 || bar <= 0)
            sound.Fail("tempo, steps and beats are above 0");
    }

    Score Read()
    {
        Score score;
        score.loop = sound.Flag("loop");
        score.room = sound.Number("room", score.room);
        score.volume = sound.Number("volume", 1);
        std::vector<double> lengths;
        double longest = chords.Length();
        const std::vector<Element> lines = sound.Children("part");
        if (lines.empty())
            sound.Fail("a sound without a part");
        for (const Element& line : lines) {
            score.parts.push_back(ReadPart(line, lengths.emplace_back()));
            longest = std::max(longest, lengths.back());
        }
        for (size_t i = 0; score.loop && i < lines.size(); i++)
            Repeat(score.parts[i], lines[i], lengths[i], longest);
        score.seconds = longest / steps_a_second;
        return score;
    }

private:
    Part ReadPart(const Element& line, double& steps, double from = 0)
    {
        line.Expect({"play", "octave", "volume", "side", "says"});
        Part part;
        part.instrument = FindInstrument(line.Text("play"));
        if (!part.instrument)
            line.Fail("no instrument \"" + line.Text("play") + "\"; there are " + InstrumentNames());
        part.volume = line.Number("volume", 1);
        part.side = std::clamp(line.Number("side", 0), -1.0, 1.0);
        const std::vector<Word> syllables = Words(line.Text("says"));
        size_t sung = 0;
        for (Word& word : Timed(line, bar, steps)) {
            word.start += from;
            if (word.text == ".")
                continue;
            const std::string says = syllables.empty() ? "" : syllables[sung++ % syllables.size()].text;
            for (Note& note : Chord(line, word)) {
                note.says = says;
                part.notes.push_back(note);
            }
        }
        if (steps == 0)
            line.Fail("a part without a note");
        return part;
    }

    /// "C4+E4" are two notes at once.
    std::vector<Note> Chord(const Element& line, const Word& word)
    {
        std::vector<Note> notes;
        for (size_t begin = 0; begin <= word.text.size();) {
            const size_t end = std::min(word.text.find('+', begin), word.text.size());
            notes.push_back(ReadNote(line, word, word.text.substr(begin, end - begin)));
            begin = end + 1;
        }
        return notes;
    }

    Note ReadNote(const Element& line, const Word& word, const std::string& text)
    {
        Note note;
        note.seed = ++count;
        // The second of two steps may come a little late.
        const double late = std::fmod(word.start, 2) == 1 ? swing : 0;
        note.start = (word.start + late) / steps_a_second;
        note.length = (word.length - late) / steps_a_second;
        note.strength = std::islower(text[0]) ? 0.45 : 0.75;
        if (text.back() == '!')
            note.strength = 1;

        const size_t end = text.find_last_not_of('!') + 1;
        const size_t glide = std::min(text.find('>'), end);
        note.pitch = ReadPitch(line, word, text.substr(0, glide));
        if (glide < end)
            note.end_pitch = ReadPitch(line, word, text.substr(glide + 1, end - glide - 1));
        return note;
    }

    double ReadPitch(const Element& line, const Word& word, const std::string& text)
    {
        if (text == "x" || text == "X")
            return 0;
        if (text.size() == 1 && text[0] >= '1' && text[0] <= '9') {
            if (chords.IsEmpty())
                line.Fail("\"" + text + "\" is a tone of a chord, and there are no <chords>", word.place);
            return Pitch(12 * line.Number("octave", 4) + chords.Tone(word.start, text[0] - '0'));
        }
        size_t place = 0;
        int key = 0;
        if (!ReadKey(text, place, key) || place + 1 != text.size() || text[place] < '0' || text[place] > '9')
            line.Fail("\"" + word.text + "\" is no note", word.place);
        return Pitch(key + 12 * (text[place] - '0'));
    }

    /// In a loop a short part starts over until the longest has ended.
    void Repeat(Part& part, const Element& line, double length, double longest)
    {
        for (double from = length; from < longest - 1e-6; from += length) {
            double steps = 0;
            for (Note& note : ReadPart(line, steps, from).notes)
                if (note.start * steps_a_second < longest - 1e-6)
                    part.notes.push_back(note);
        }
    }

    const Element& sound;
    const double steps_a_second;
    const double bar;
    const double swing;
    const Chords chords;
    unsigned count = 0;
};

} // namespace

Score ReadScore(const Element& sound)
{
    sound.Expect({"name", "tempo", "steps", "beats", "swing", "loop", "room", "volume"});
    sound.ExpectChildren({"chords", "part"});
    return Reader(sound).Read();
}

} // namespace Content
