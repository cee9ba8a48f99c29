/*
 * Turns the text of a script into steps that are ready to run. ReadScript splits it into lines,
 * Words splits a line into arguments, and ReadCommand finds the command and compares the arguments
 * with the letters in its `takes`. Each step holds its own copy of the command. Reading and
 * running both go through AtLine, so an error names its line in either case.
 */
#include "drive/Script.h"

#include "drive/Keys.h"

#include "runtime/base/Error.h"
#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"
#include "runtime/files/Files.h"

#include <algorithm>
#include <cmath>

namespace Drive
{

using namespace Runtime;

namespace
{

constexpr double LONGEST_WAIT = 1e6, LONGEST_SKIP = 1e9; // seconds

// Accepts the letter in either case, as a capital only says that the argument may be missing. A
// letter without a case here, such as t, lets any text pass.
void Check(char kind, const std::string& argument)
{
    const double number = argument.empty() ? Numbers::NONE : Numbers::WholeReal(argument);
    switch (std::tolower(kind)) {
    case 'n':
        if (!std::isfinite(number))
            throw Error("\"" + argument + "\" is no number");
        return;
    case 's':
    case 'd':
        // The whole range is negated, rather than each side tested, so that a NaN is refused too.
        // The limit is 1e6 s for s and 1e9 s for d.
        if (!(number >= 0 && number <= (std::tolower(kind) == 's' ? LONGEST_WAIT : LONGEST_SKIP)))
            throw Error("\"" + argument + "\" is no number of seconds");
        return;
    case 'f':
        if (!(number >= 0 && number <= 100 && number == std::floor(number)))
            throw Error("\"" + argument + "\" is no finger's number");
        return;
    case 'k':
        if (argument.empty() || !FindKey(argument).code)
            throw Error("there is no key \"" + argument + "\"");
        return;
    case 'p':
        if (argument.empty() || !Files::IsInside(argument))
            throw Error("\"" + argument + "\" is no name for a file");
        return;
    }
}

/// Splits a line at blanks. Text in quotes is one word.
std::vector<std::string> Words(const std::string& line)
{
    std::vector<std::string> words;
    // A # begins a comment only where a word could start. Within a word or in quotes it is
    // ordinary text, so a#b stays one word.
    for (size_t i = 0; i < line.size() && line[i] != '#';) {
        if (std::isspace(uint8_t(line[i]))) {
            i++;
            continue;
        }
        const bool quoted = line[i] == '"';
        // Adding `quoted` steps over the quote marks. For "big nests" in quotes at index 0, start
        // is 1, end is 10, the word has 9 characters and i becomes 11. Empty quotes give an empty
        // word.
        const size_t start = i + quoted;
        const size_t end = line.find_first_of(quoted ? "\"" : " \t\r", start);
        if (quoted && end == std::string::npos)
            throw Error("a quote is not closed");
        words.push_back(line.substr(start, end - start));
        // The last word of a line may have no blank after it. Then end is npos, substr has taken
        // the rest, and i = npos ends the loop.
        i = end == std::string::npos ? end : end + quoted;
    }
    return words;
}

void ReadCommand(const std::vector<std::string>& words, const Commands& commands, Step& step)
{
    const auto found = std::ranges::find(commands, words[0], &Command::name);
    if (found == commands.end())
        throw Error("there is no command \"" + words[0] + "\"");
    step.command = *found;
    step.arguments.assign(words.begin() + 1, words.end());
    const std::string& takes = step.command.takes;
    // Small letters count as required: "ssNT" takes 2 to 4 arguments. Arguments are matched to
    // letters by position, so capitals have to come last.
    const auto needed =
        size_t(std::count_if(takes.begin(), takes.end(), [](char c) { return std::islower(c); }));
    if (step.arguments.size() < needed || step.arguments.size() > takes.size())
        throw Error("it needs " + Numbers::ToText(int(needed)) + " arguments");
    for (size_t i = 0; i < step.arguments.size(); i++)
        Check(takes[i], step.arguments[i]);
}

/// Runs `action` and adds the script's line to any error that it throws.
template <class Action>
void AtLine(const Step& step, Action&& action)
{
    try {
        // Errors of any standard type come out as Error, with the earlier message kept at the end.
        action();
    } catch (const std::exception& error) {
        throw Error("line " + Numbers::ToText(step.line) + ": " + step.text + ": " + error.what());
    }
}

} // namespace

double Number(const Arguments& arguments, size_t index, double fallback)
{
    return index < arguments.size() ? Numbers::WholeReal(arguments[index]) : fallback;
}

void Step::Run(Session& session) const
{
    AtLine(*this, [&] { command.run(session, arguments); });
}

std::vector<Step> ReadScript(const std::string& text, const Commands& commands)
{
    std::vector<Step> steps;
    int number = 0;
    for (const std::string& line : Text::Split(text, "\n")) {
        // The number goes up for blank lines and comments too, so that it matches the line in the
        // file.
        Step step{++number, std::string(Text::Trim(line)), {}, {}};
        AtLine(step, [&] {
            const std::vector<std::string> words = Words(line);
            // Leaves only the lambda; the loop goes on with the next line and no step is added.
            if (words.empty())
                return;
            ReadCommand(words, commands, step);
            steps.push_back(step);
        });
    }
    return steps;
}

} // namespace Drive
