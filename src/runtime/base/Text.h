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
std::string Lower(std::string_view text); // ASCII letters alone
std::string Upper(std::string_view text);
bool StartsWith(std::string_view text, std::string_view start);
bool EndsWith(std::string_view text, std::string_view end);

/// A part of an address's query: everything but letters, digits and -_.!~*'() as %XX of its UTF-8 bytes.
std::string EncodeQuery(std::string_view text);
/// The older form: letters, digits and @*_+-./ stay, up to 255 as %XX, others as %uXXXX.
std::string Escape(std::string_view text);
std::string Decode(std::string_view text); // %XX, malformed sequences stay as they are
/// A whole address made fit to send: blanks and non-ASCII letters encoded, "%xx" left as it is.
std::string EncodeAddress(std::string_view address);
/// A native path as it stands in an address: "/" stays, "%", "?", "#", blanks and non-ASCII letters are
/// encoded.
std::string EncodePath(std::string_view path);
bool IsWebAddress(std::string_view address);  // http or https
std::string EscapeXml(std::string_view text); // for text and for attributes in double quotes
int HexDigit(char c);                         // 0 to 15, or -1

} // namespace Runtime::Text
