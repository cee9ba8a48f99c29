#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Runtime::Text
{

std::vector<std::string> Split(std::string_view text, std::string_view separator); // "" gives one empty part
std::string Join(const std::vector<std::string>& parts, std::string_view separator);
std::string Replace(std::string text, std::string_view what, std::string_view by);
std::string_view Trim(std::string_view text);
std::string Lower(std::string_view text); // changes only ASCII letters
std::string Upper(std::string_view text);

/// Encodes a value for a URL's query: all but letters, digits and the characters in `kept` become %XX of
/// their UTF-8 bytes.
std::string EncodeQuery(std::string_view text, std::string_view kept = "-_.!~*'()");
/// The older encoding: letters, digits and @*_+-./ stay, other code points up to 255 become %XX, and the rest
/// become %uXXXX.
std::string Escape(std::string_view text);
std::string Decode(std::string_view text); // decodes %XX; malformed sequences stay as they are
/// Encodes the spaces and non-ASCII characters of a whole URL, and those in `unsafe`. Existing "%xx"
/// sequences stay as they are.
std::string EncodeAddress(std::string_view address, std::string_view unsafe = "\"<>\\^`{|}");
/// Encodes a file path for use in a URL: "/" stays; "%", "?", "#", spaces and non-ASCII characters are
/// encoded.
std::string EncodePath(std::string_view path);
bool IsWebAddress(std::string_view address);  // http or https
std::string EscapeXml(std::string_view text); // for text and for attributes in double quotes
int HexDigit(char c);                         // 0 to 15, or -1

} // namespace Runtime::Text
