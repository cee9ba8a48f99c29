/*
 * Builds multipart form bodies around one boundary, which is made at the first call of
 * `GetBoundary` and then shared by the parts of the form and the request header that `DataLoader`
 * sends.
 */
#include "core/Loading/URLRequestHelper.h"

#include "runtime/base/Random.h"

#include <algorithm>

namespace Velm::URLRequestHelper
{

namespace
{

constexpr int BOUNDARY_LENGTH = 32;
// A draw below 1 gives an offset of 0 to 24, so "a" to "y"; a draw of exactly 1 would give "z",
// which is still a letter.
constexpr int LETTERS = 25; // from "a" on

std::string NewBoundary()
{
    std::string boundary;
    for (int i = 0; i < BOUNDARY_LENGTH; i++)
        boundary += char('a' + int(Runtime::Random::Next() * LETTERS));
    return boundary;
}

/// Returns the header of one part of the form.
std::string Part(const std::string& name)
{
    return "--" + GetBoundary() + "\r\nContent-Disposition: form-data; name=\"" + name + "\"";
}

} // namespace

const std::string& GetBoundary()
{
    static const std::string boundary = NewBoundary();
    return boundary;
}

Runtime::Bytes GetPostData(const std::string& file_name, const Runtime::Bytes& bytes, Parameters parameters)
{
    const auto named = std::find_if(parameters.begin(), parameters.end(),
                                    [](const auto& parameter) { return parameter.first == "Filename"; });
    // A "Filename" that the caller passed is overwritten rather than added again, so it agrees
    // with the name in the file part.
    if (named == parameters.end())
        parameters.emplace_back("Filename", file_name);
    else
        named->second = file_name;

    std::string head;
    for (const auto& [name, value] : parameters)
        head += Part(name) + "\r\n\r\n" + value + "\r\n";
    head += Part("filedata") + "; filename=\"" + file_name +
            "\"\r\nContent-Type: application/octet-stream\r\n\r\n";
    const std::string tail =
        "\r\n\r\n" + Part("Upload") + "\r\n\r\nSubmit Query\r\n--" + GetBoundary() + "--";

    // The file goes in as raw bytes between the two texts, so zeros and line ends in it stay as
    // they are.
    Runtime::Bytes data(head.begin(), head.end());
    data.insert(data.end(), bytes.begin(), bytes.end());
    data.insert(data.end(), tail.begin(), tail.end());
    return data;
}

} // namespace Velm::URLRequestHelper
