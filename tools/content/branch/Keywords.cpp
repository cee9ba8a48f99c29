/*
 * Collects the quoted words of all .cpp and .h files below src, once, and tells whether a given
 * word is among them. A hit shows only that the word occurs, not that it is used as a keyword.
 */
#include "content/branch/Keywords.h"

#include "runtime/base/Text.h"
#include "runtime/files/Files.h"

#include <set>

namespace Content
{

namespace Files = Runtime::Files;
namespace Text = Runtime::Text;

namespace
{

using Words = std::set<std::string, std::less<>>;

constexpr const char* LETTERS = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_";

/// Adds every word that stands alone between two quotation marks.
void AddQuoted(std::string_view code, Words& words)
{
    // Continues from the next mark rather than after the word, so each mark is tried as an opening
    // one and they need not be paired. Text with a space or hyphen is skipped.
    for (size_t quote = code.find('"'); quote != std::string_view::npos; quote = code.find('"', quote + 1)) {
        const size_t end = code.find_first_not_of(LETTERS, quote + 1);
        if (end != std::string_view::npos && code[end] == '"')
            words.emplace(code.substr(quote + 1, end - quote - 1));
    }
}

void AddFolder(const std::string& folder, Words& words)
{
    for (const Files::Entry& entry : Files::List(folder)) {
        const std::string path = Files::Join(folder, entry.name);
        if (entry.is_folder)
            AddFolder(path, words);
        else if (path.ends_with(".cpp") || path.ends_with(".h"))
            AddQuoted(Files::ReadText(path), words);
    }
}

Words ReadWords()
{
    Words words;
    AddFolder("src", words);
    return words;
}

} // namespace

bool IsReadByCode(const std::string& word)
{
    // Filled by the first call; later changes in src go unnoticed until the next run.
    static const Words words = ReadWords();
    return words.contains(word);
}

} // namespace Content
