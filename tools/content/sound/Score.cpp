/*
 * Reads a sound description into notes with times in seconds and pitches in Hz. ReadScore checks
 * the names, then a Reader takes the tempo and the bar from the sound and splits the parts into
 * Lines. The longest of them, or the chords, sets the length of the score and how far the parts of
 * a loop repeat. ReadPart turns the words of a Line into notes through AddNotes and ReadPitch.
 * Times stay in steps until AddNotes divides them by `steps_a_second`.
 */
#include "content/sound/Score.h"

#include "content/sound/Chords.h"

#include "runtime/base/Text.h"

#include <algorithm>
#include <cctype>
#include <cmath>

namespace Content
{

namespace
{

constexpr double SOFT = 0.45, NORMAL = 0.75, LOUD = 1;
constexpr double STRUM = 0.012, UNEVEN_TIME = 0.006; // seconds
constexpr double UNEVEN_STRENGTH = 0.12, ACCENT = 1.12;
constexpr double MAX_SECONDS = 600;
constexpr double EXACT = 1e-6;

/// Returns the frequency in Hz for a number of semitones above the lowest C.
double PitchOf(int semitones)
{
    // Number 57 is 440 Hz, and 12 more double it: 69 gives 880 Hz.
    return 440 * std::pow(2, (semitones - 57) / 12.0);
}

class Reader
{
public:
    // The defaults give 120 / 60 * 2 = 4 steps a second and bars of 4 * 2 = 8 steps. `chords` is
    // built from `bar`, so `bar` must stay declared before it.
    explicit Reader(const Element& sound)
        : sound(sound)
        , steps_a_second(sound.Number("tempo", 120) / 60 * sound.Number("steps", 2))
        , bar(sound.Number("beats", 4) * sound.Number("steps", 2))
        , swing(sound.Number("swing", 0))
        , chords(sound, bar)
    {
        // The negated form also turns down a NaN, for which each of these comparisons is false.
        if (!(steps_a_second > 0 && bar > 0 && swing >= 0 && swing < 1))
            sound.Fail("tempo, steps and beats are above 0, and swing is below 1");
    }

    Score Read()
    {
        Score score;
        score.loop = sound.Flag("loop");
        score.room = sound.Number("room", score.room);
        score.volume = sound.Number("volume", score.volume);

        // Each Line keeps a reference to its element, so `elements` must outlive `lines`.
        const std::vector<Element> elements = sound.Children("part");
        std::vector<Line> lines;
        double longest = chords.Length();
        for (const Element& element : elements)
            longest = std::max(longest, lines.emplace_back(element, bar).Length());
        // At 4 steps a second, parts of 16 and 8 steps make 4 seconds. In a loop the shorter one
        // is then played twice.
        score.seconds = longest / steps_a_second;
        if (elements.empty() || score.seconds > MAX_SECONDS)
            sound.Fail("a sound needs a part and lasts ten minutes at most");
        for (size_t i = 0; i < lines.size(); i++)
            score.parts.push_back(ReadPart(elements[i], lines[i], score.loop ? longest : lines[i].Length()));
        return score;
    }

private:
    /// A part that ends before `until` is repeated.
    Part ReadPart(const Element& element, const Line& line, double until)
    {
        element.Expect({"play", "octave", "volume", "side", "says"});
        Part part;
        part.instrument = FindInstrument(element.Text("play"));
        if (!part.instrument)
            element.Fail("no instrument \"" + element.Text("play") + "\"; there are " + InstrumentNames());
        // A line of length 0 would keep the loop below from ever ending.
        if (line.Length() == 0)
            element.Fail("a part without a note");
        part.volume = element.Number("volume", part.volume);
        part.side = std::clamp(element.Number("side", 0), -1.0, 1.0);
        // NOLINTNEXTLINE(clang-analyzer-security.FloatLoopCounter): EXACT allows for the rounding
        for (double from = 0; from < until - EXACT; from += line.Length())
            for (Word word : line.Words()) {
                // If a loop has 32 steps, a line of 24 is played once in full and then again up to
                // the words that start before its step 8.
                word.start += from;
                if (word.text != "." && word.start < until - EXACT)
                    AddNotes(element, word, part);
            }
        for (const char letter : element.Text("says"))
            if (letter != ' ' && !IsSung(letter))
                element.Fail(std::string("no voice knows the letter \"") + letter + "\"");
        // This comes last because the notes must all be there to be given words.
        Distribute(element.Text("says"), part);
        return part;
    }

    // Adds a note for each piece of a word between "+" signs. A ">" in a piece separates the
    // pitches of a glide. A "!" at its end makes it loud; otherwise a small first letter is soft
    // and anything else normal, so "C4+e4" is a normal and a soft note.
    void AddNotes(const Element& element, const Word& word, Part& part)
    {
        // Swing: every second step is delayed a little.
        const double late = std::fmod(word.start, 2) == 1 ? swing : 0;
        int string = 0; // of a chord, whose notes are strummed
        for (const std::string& text : Runtime::Text::Split(word.text, "+")) {
            Note note;
            // Counted through the whole sound, so that each note has its own seed and the same
            // text gives the same seeds again.
            note.seed = ++count;
            note.start = (word.start + late) / steps_a_second;
            // The delay is taken off the length: with a swing of 0.2, a step from 1 to 2 sounds
            // from 1.2 to 2. A shorter word loses only that share of itself, so its length stays
            // above 0.
            note.length = (word.length - late * std::min(word.length, 1.0)) / steps_a_second;
            const bool is_loud = text.ends_with("!");
            note.strength = is_loud ? LOUD : std::islower(text[0]) ? SOFT : NORMAL;
            note.pitches.clear();
            for (const std::string& pitch :
                 Runtime::Text::Split(text.substr(0, text.size() - size_t(is_loud)), ">"))
                note.pitches.push_back(ReadPitch(element, word, pitch, *part.instrument));
            if (note.pitches.size() > 1 && !part.instrument->glides)
                element.Fail("a " + element.Text("play") + " can't glide", word.place);
            // `string` counts within the word, so each further note of a chord is struck 0.012 s
            // later, apart from its random delay.
            if (sound.Flag("loop"))
                PlayByHand(note, string++, std::fmod(word.start, bar) == 0);
            part.notes.push_back(note);
        }
    }

    /// Players are never quite in time or equally loud, and they lean on the first beat of a bar.
    static void PlayByHand(Note& note, int string, bool is_first_beat)
    {
        Noise chance(note.seed);
        chance();
        note.start += STRUM * string + UNEVEN_TIME * (1 + chance());
        note.strength *= (1 + UNEVEN_STRENGTH * chance()) * (is_first_beat ? ACCENT : 1);
    }

    // Returns the pitch in Hz of an "x", of a chord's tone or of a key with its octave. `text` is
    // the piece to read; `word` is there for its time and for the place of an error.
    double ReadPitch(const Element& element, const Word& word, const std::string& text,
                     const Instrument& instrument) const
    {
        if (text == "x" || text == "X") {
            // An own pitch of 0 means that the instrument has none.
            if (instrument.own_pitch == 0)
                element.Fail("a " + element.Text("play") + " needs a note, not \"" + text + "\"", word.place);
            return instrument.own_pitch;
        }
        if (text.size() == 1 && text[0] >= '1' && text[0] <= '9') {
            if (chords.Length() == 0)
                element.Fail("\"" + text + "\" is a tone of a chord, and there are no <chords>", word.place);
            return PitchOf(12 * int(element.Number("octave", 4)) + chords.Tone(word.start, text[0] - '0'));
        }
        size_t place = 0;
        int key = 0;
        // Exactly one digit must follow the key. The size is compared first, so that text[place]
        // lies within the text.
        if (!ReadKey(text, place, key) || place + 1 != text.size() || !std::isdigit(text[place]))
            element.Fail("\"" + word.text + "\" is no note", word.place);
        // Key 9 with a "4" gives 9 + 48 = 57, which is 440 Hz.
        return PitchOf(key + 12 * (text[place] - '0'));
    }

    /// Gives the notes of a singer their words, one after the other.
    static void Distribute(const std::string& says, Part& part)
    {
        const std::vector<std::string> words = Runtime::Text::Split(says, " ");
        // Notes of one chord count singly, and after the last word the first follows again: "la
        // lu" over three notes is la, lu, la.
        for (size_t i = 0; i < part.notes.size(); i++)
            part.notes[i].says = words[i % words.size()];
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
