#include "runtime/display/Clip.h"

#include <gtest/gtest.h>

using namespace Runtime;

namespace
{

Bytes File(const std::string& clips)
{
    const std::string text = "<clips>" + clips + "</clips>";
    return Bytes(text.begin(), text.end());
}

std::string ErrorOf(const std::string& clips)
{
    try {
        ClipLibrary::Read(File(clips));
    } catch (const Error& error) {
        return error.Message();
    }
    return "";
}

std::string InClip(const std::string& contents)
{
    return "<clip name='Hat'>" + contents + "</clip>";
}

} // namespace

TEST(ClipReader, ErrorsNameTheClip)
{
    std::string deep, wide;
    for (int i = 0; i < 100; i++)
        deep += "<clip>";
    for (int i = 0; i < 100; i++)
        deep += "</clip>";
    for (int i = 0; i < 12; i++) {
        const std::string inner = "<use clip='W" + std::to_string(i) + "'/>";
        std::string ten;
        for (int j = 0; j < 10; j++)
            ten += inner;
        wide += "<clip name='W" + std::to_string(i + 1) + "'>" + ten + "</clip>";
    }

    const std::pair<std::string, std::string> CASES[] = {
        {"<clip name='A'><use clip='B'/></clip><clip name='B'><clip><use clip='A'/></clip></clip>",
         "the clip A contains itself"},
        {"<clip name='W0'/>" + wide, "W5: has more than 20000 objects"},
        {InClip("") + InClip(""), "there are two clips Hat"},
        {InClip("<frame at='1000000'/>"), "Hat: there is no frame 1000000"},
        {InClip("<frame at='0'/>"), "Hat: there is no frame 0"},
        {InClip("<frame at='3'/><frame at='3'/>"), "Hat: frame 3 stands after frame 3"},
        {InClip("<frame go='2'/><frame go='1'/>"), "Hat: frame 1 sends the clip round in a circle"},
        {InClip("<frame do='dance'/>"), "Hat: no frame can do \"dance\""},
        {InClip("<clip name='a'><key/><key at='5' ease='wobble'/></clip>"), "Hat: there is no ease wobble"},
        {InClip("<clip><key at='5'/></clip>"), "Hat: one key alone moves nothing"},
        {InClip("<clip><key at='5'/><key at='4'/></clip>"), "Hat: the key at frame 4 stands too late"},
        {InClip("<clip><key/><key at='inn'/></clip>"), "Hat: there is no label inn"},
        {InClip("<clip name='a'/><clip name='a'/>"), "Hat: has two elements named a"},
        {InClip("<clip mask='a'/>"), "Hat: there is no a for a mask"},
        {InClip("<clip name='a' x='left'/>"), "Hat: x=\"left\" is no number"},
        {InClip("<clip name='a' colour='red'/>"), "Hat: <clip> knows no colour"},
        {InClip("<clip name='a'><clip scale='1 2 3'/></clip>"),
         "Hat/a: scale=\"1 2 3\" is neither one number nor two"},
        {InClip("<use clip='Shoe'/>"), "Hat: there is no clip Shoe"},
        {InClip("<use picture='0'/>"), "Hat: the picture 0 is there only when the file is packed"},
        {InClip("<button/>"), "Hat: there is no element <button>"},
        {InClip("<clip motion='pop'/>"), "Hat: there is no motion pop"},
    };
    for (const auto& [clips, message] : CASES)
        EXPECT_EQ(ErrorOf(clips), message);
    EXPECT_NE(ErrorOf(InClip(deep)).find("clips are nested too deeply"), std::string::npos);
    EXPECT_THROW(ClipLibrary::Read({}), Error);
    EXPECT_THROW(ClipLibrary::Read(Bytes{'c', 'l', 'i', 'p', 's', ' ', '1', '\n', 7}), Error);
}
