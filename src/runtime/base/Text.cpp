#include "runtime/base/Text.h"

#include <cstdint>

namespace Runtime::Text
{

namespace
{

constexpr std::string_view WHITE_SPACE = " \t\n\v\f\r";
constexpr char HEX_DIGITS[] = "0123456789ABCDEF";

bool IsLetterOrDigit(char c)
{
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9');
}

bool IsOneOf(char c, std::string_view set)
{
    return set.find(c) != std::string_view::npos;
}

void AppendEscaped(std::string& to, unsigned char byte)
{
    to += '%';
    to += HEX_DIGITS[byte >> 4];
    to += HEX_DIGITS[byte & 15];
}

bool IsEscape(std::string_view text, size_t at)
{
    return text[at] == '%' && at + 2 < text.size() && HexDigit(text[at + 1]) >= 0 &&
           HexDigit(text[at + 2]) >= 0;
}

/// Decodes the UTF-8 character at `at` and advances `at`. An invalid byte is returned as it is.
uint32_t NextCharacter(std::string_view text, size_t& at)
{
    const auto byte = [text](size_t index) { return static_cast<unsigned char>(text[index]); };
    const uint32_t first = byte(at++);
    const size_t more = first >= 0xF0 && first < 0xF8 ? 3 : first >= 0xE0 ? 2 : first >= 0xC2 ? 1 : 0;
    if (more == 0 || first >= 0xF8 || at + more > text.size())
        return first;
    uint32_t character = first & (0x3F >> more);
    for (size_t i = 0; i < more; i++) {
        if ((byte(at + i) & 0xC0) != 0x80)
            return first;
        character = character << 6 | (byte(at + i) & 0x3F);
    }
    at += more;
    return character;
}

void AppendUnit(std::string& to, uint32_t unit)
{
    if (unit < 256) {
        AppendEscaped(to, static_cast<unsigned char>(unit));
        return;
    }
    to += "%u";
    for (int shift = 12; shift >= 0; shift -= 4)
        to += HEX_DIGITS[unit >> shift & 15];
}

} // namespace

int HexDigit(char c)
{
    if (c >= '0' && c <= '9')
        return c - '0';
    const char lower = char(c | 0x20);
    return lower >= 'a' && lower <= 'f' ? lower - 'a' + 10 : -1;
}

std::vector<std::string> Split(std::string_view text, std::string_view separator)
{
    std::vector<std::string> parts;
    for (;;) {
        const size_t end = separator.empty() ? text.npos : text.find(separator);
        parts.emplace_back(text.substr(0, end));
        if (end == text.npos)
            return parts;
        text.remove_prefix(end + separator.size());
    }
}

std::string Join(const std::vector<std::string>& parts, std::string_view separator)
{
    std::string text;
    for (size_t i = 0; i < parts.size(); i++) {
        if (i > 0)
            text += separator;
        text += parts[i];
    }
    return text;
}

std::string Replace(std::string text, std::string_view what, std::string_view by)
{
    if (what.empty() || text.find(what) == text.npos)
        return text;
    return Join(Split(text, what), by);
}

std::string_view Trim(std::string_view text)
{
    const size_t start = text.find_first_not_of(WHITE_SPACE);
    if (start == text.npos)
        return {};
    return text.substr(start, text.find_last_not_of(WHITE_SPACE) - start + 1);
}

std::string Lower(std::string_view text)
{
    std::string lower(text);
    for (char& c : lower)
        if (c >= 'A' && c <= 'Z')
            c = char(c + ('a' - 'A'));
    return lower;
}

std::string Upper(std::string_view text)
{
    std::string upper(text);
    for (char& c : upper)
        if (c >= 'a' && c <= 'z')
            c = char(c - ('a' - 'A'));
    return upper;
}

std::string EncodeQuery(std::string_view text, std::string_view kept)
{
    std::string encoded;
    encoded.reserve(text.size());
    for (const char c : text) {
        if (IsLetterOrDigit(c) || IsOneOf(c, kept))
            encoded += c;
        else
            AppendEscaped(encoded, static_cast<unsigned char>(c));
    }
    return encoded;
}

std::string EncodePath(std::string_view path)
{
    return EncodeQuery(path, "/-_.!~*'()@:&=+$,;");
}

std::string Escape(std::string_view text)
{
    std::string escaped;
    for (size_t at = 0; at < text.size();) {
        const uint32_t character = NextCharacter(text, at);
        if (character < 128 && (IsLetterOrDigit(char(character)) || IsOneOf(char(character), "@*_+-./"))) {
            escaped += char(character);
        } else if (character >= 0x10000) {
            AppendUnit(escaped, 0xD800 + ((character - 0x10000) >> 10 & 0x3FF));
            AppendUnit(escaped, 0xDC00 + (character & 0x3FF));
        } else {
            AppendUnit(escaped, character);
        }
    }
    return escaped;
}

std::string Decode(std::string_view text)
{
    std::string decoded;
    decoded.reserve(text.size());
    for (size_t at = 0; at < text.size(); at++) {
        if (IsEscape(text, at)) {
            decoded += char(HexDigit(text[at + 1]) << 4 | HexDigit(text[at + 2]));
            at += 2;
        } else {
            decoded += text[at];
        }
    }
    return decoded;
}

std::string EncodeAddress(std::string_view address, std::string_view unsafe)
{
    std::string encoded;
    encoded.reserve(address.size());
    for (size_t at = 0; at < address.size(); at++) {
        const char c = address[at];
        const bool is_plain = c > ' ' && c < 127 && c != '%' && !IsOneOf(c, unsafe);
        if (is_plain || IsEscape(address, at))
            encoded += c;
        else
            AppendEscaped(encoded, static_cast<unsigned char>(c));
    }
    return encoded;
}

bool IsWebAddress(std::string_view address)
{
    const std::string start = Lower(address.substr(0, 8));
    return start.starts_with("http://") || start.starts_with("https://");
}

std::string EscapeXml(std::string_view text)
{
    std::string escaped;
    escaped.reserve(text.size());
    for (const char c : text) {
        switch (c) {
        case '&':
            escaped += "&amp;";
            break;
        case '<':
            escaped += "&lt;";
            break;
        case '>':
            escaped += "&gt;";
            break;
        case '"':
            escaped += "&quot;";
            break;
        // An XML parser would normalise these to spaces or line feeds.
        case '\t':
            escaped += "&#9;";
            break;
        case '\n':
            escaped += "&#10;";
            break;
        case '\r':
            escaped += "&#13;";
            break;
        default:
            escaped += c;
        }
    }
    return escaped;
}

} // namespace Runtime::Text
