/*
 * Registers an extension under a name, opens it by that name, and follows a status from the call
 * to a listener. The status waits until Background::Update passes it on.
 */
#include "runtime/device/Extension.h"

#include "runtime/loop/Background.h"

#include <gtest/gtest.h>

using namespace Runtime;

namespace
{

struct Downloads : Extension
{
    Value Call(const std::string& function, const std::vector<Value>& arguments) override
    {
        if (function != "DownloadApp")
            return {};
        SendStatus("DOWNLOADED", arguments.at(0).Text());
        return true;
    }
};

// Constructed along with the file's other globals, so the name is known before a test asks for it.
const Extension::Library REGISTERED("com.example.downloads", [] { return Make<Downloads>(); });

struct Caller : Object
{
    void Hear(const std::string& code, const std::string& level) { heard += code + " " + level; }
    std::string heard;
};

} // namespace

TEST(Extension, AnswersByNameAndReportsBetweenFrames)
{
    EXPECT_FALSE(Extension::Open("com.example.other"));
    // Held for the whole test, because a signal keeps only a weak link to its listener.
    const Ref<Caller> caller = Make<Caller>();
    {
        const Ref<Extension> downloads = Extension::Open("com.example.downloads");
        downloads->on_status.Add(caller.Get(), &Caller::Hear);
        EXPECT_TRUE(downloads->Call("NoSuchFunction").IsNone());
        EXPECT_TRUE(downloads->Call("DownloadApp", {"map"}).Flag());
    }
    // The Ref to the extension is gone by now, yet its status still arrives with the update.
    EXPECT_EQ(caller->heard, "");
    Background::Update();
    EXPECT_EQ(caller->heard, "DOWNLOADED map");
}
