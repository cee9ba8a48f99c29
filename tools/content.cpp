#include "content/Builder.h"

#include "runtime/base/Text.h"

#include <filesystem>
#include <iostream>

/// Makes the application folder, run in the project's folder:
///
///     content APPLICATION_FOLDER WORK_FOLDER [STAMP [SOURCE_FOLDER]]
///     content icons WORD...
///
/// The stamp is written when all went well, with a list of the inputs beside it for the build. The second
/// form prints the names of icons that contain all the words.
int main(int count, char** arguments)
{
    namespace Files = Runtime::Files;
    const std::vector<std::string> words(arguments + 1, arguments + count);
    try {
        if (words.size() > 1 && words[0] == "icons") {
            for (const std::string& name : Content::IconsLike({words.begin() + 1, words.end()}))
                std::cout << name << "\n";
            return 0;
        }
        if (words.size() < 2)
            throw Runtime::Error("usage: content APPLICATION_FOLDER WORK_FOLDER [STAMP [SOURCE_FOLDER]], or "
                                 "content icons WORD...");
        Content::Builder builder(words[0], words[1], words.size() > 3 ? words[3] : "content");
        if (!builder.Build())
            return 1;
        if (words.size() > 2) {
            const auto escaped = [](const std::string& path) {
                return Runtime::Text::Replace(path, " ", "\\ ");
            };
            std::string inputs = escaped(words[2]) + ":";
            for (const std::string& input : builder.Inputs())
                inputs += " \\\n " + escaped(std::filesystem::absolute(input));
            Files::WriteText(words[2] + ".d", inputs + "\n");
            Files::WriteText(words[2], "");
        }
        return 0;
    } catch (const std::exception& error) {
        std::cerr << "error: " << error.what() << "\n";
        return 1;
    }
}
