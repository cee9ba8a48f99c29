/*
 * Builds the files that resource tests load, in memory, so that sizes and colours are known
 * exactly. Small helpers turn text and plain pictures into bytes; the clip and skeleton builders
 * use them, and SampleContent gathers the results under the names that the fixture document lists.
 * Tests check numbers that follow from these contents, such as widths, the order of files and the
 * set of broken entries, so a change here has to be carried over to them.
 */
#pragma once

#include "runtime/files/Archive.h"
#include "runtime/picture/Picture.h"
#include "runtime/sound/SoundWriter.h"

#include <map>
#include <string>
#include <string_view>

namespace Velm::Kivoro
{

// Copies the characters and adds no terminator. A literal passed in ends at its first zero byte,
// as with any string_view made from a C string.
inline Runtime::Bytes ToBytes(std::string_view text)
{
    return {text.begin(), text.end()};
}

// The colour has its alpha in the top byte, so the default is opaque, while 0x80FFFFFF makes a
// half transparent white.
inline Runtime::Bytes Png(int width, int height, uint32_t argb = 0xFF3060C0)
{
    return Runtime::Make<Runtime::Picture>(width, height, argb)->EncodePng();
}

/// A clip of five frames, which show rectangles 10 to 50 wide and 8 high.
inline Runtime::Bytes FiveFrames()
{
    std::string frames;
    for (int width = 10; width <= 50; width += 10)
        frames += "<frame><rect width='" + std::to_string(width) + "' height='8' fill='red'/></frame>";
    // The clip is named like a class of the program on purpose for the tests: ResourceTest checks
    // that loading it doesn't create that class.
    return ToBytes("<clips><clip name='Velm.Kivoro.GuiPause'>" + frames + "</clip></clips>");
}

/// A skeleton that stands on its origin: a head of 20 x 20 over a body of 20 x 30, which show the left and
/// the right half of a sheet of 40 x 30. The slot "eyes" has the displays "hunger0" to "hunger2", the slot
/// "bag" an armature with a slot "badge".
using PackageFiles = std::vector<std::pair<std::string, Runtime::Bytes>>;
// The skeleton must stay the first file: SampleContent drops it by position to make a broken
// archive, and ResourceTest enlarges it through files[0] and front().
inline PackageFiles DogFiles()
{
    // Parts are placed by their centres: the body at y -15 with height 30 spans -30 to 0, and the
    // head at -40 with height 20 spans -50 to -30, together 50 high and 20 wide. The slot "shut"
    // starts with display -1 and so shows nothing. The sound frames of "hop" last 2 + 4 + 4 = 10,
    // its full duration, and its eyes change from display 0 to 2 halfway.
    const std::string skeleton = R"({"frameRate": 10, "armature": [{
        "name": "dog",
        "bone": [{"name": "root"}, {"name": "top", "parent": "root", "transform": {"y": -40}}],
        "slot": [{"name": "body", "parent": "root"}, {"name": "head", "parent": "top"},
                 {"name": "eyes", "parent": "top"}, {"name": "bag", "parent": "root"},
                 {"name": "shut", "parent": "root", "displayIndex": -1}],
        "skin": [{"slot": [
            {"name": "body", "display": [{"name": "body", "transform": {"y": -15}}]},
            {"name": "head", "display": [{"name": "head"}]},
            {"name": "eyes", "display": [{"name": "hunger0"}, {"name": "hunger1"}, {"name": "hunger2"}]},
            {"name": "shut", "display": [{"name": "hunger0"}, {"name": "hunger1"}]},
            {"name": "bag", "display": [{"name": "bag", "type": "armature"}]}]}],
        "animation": [
            {"name": "idle", "duration": 10, "playTimes": 0},
            {"name": "hop", "duration": 10, "playTimes": 1, "frame": [
                {"duration": 2, "sound": "boing"}, {"duration": 4, "sound": "boing"},
                {"duration": 4, "sound": "land"}],
             "slot": [{"name": "eyes", "displayFrame": [{"duration": 5, "value": 0}, {"duration": 5, "value": 2}]}]}],
        "defaultActions": [{"gotoAndPlay": "idle"}]
    }, {
        "name": "bag",
        "bone": [{"name": "root"}],
        "slot": [{"name": "badge", "parent": "root"}],
        "skin": [{"slot": [{"name": "badge", "display": [{"name": "badge"}]}]}]
    }]})";
    // Head and body lie side by side, 20 + 20 = 40 wide, so the picture below must be 40 x 30 to
    // cover them. The displays "hunger0" to "hunger2" and "badge" have no region here.
    const std::string atlas = R"({"name": "dog", "imagePath": "dog_tex.png", "width": 40, "height": 30,
        "SubTexture": [{"name": "head", "x": 0, "y": 0, "width": 20, "height": 20},
                       {"name": "body", "x": 20, "y": 0, "width": 20, "height": 30}]})";
    return {{"Dog_SKE.json", ToBytes(skeleton)},
            {"dog_tex.json", ToBytes(atlas)},
            {"dog_tex.png", Png(40, 30, 0xFF902040)}};
}

/// The files in the content folder of tests/fixtures/branch/app_data.xml, by their names. "105_missing.png"
/// is not there.
inline std::map<std::string, Runtime::Bytes> SampleContent()
{
    const Runtime::Bytes gif = {0x47, 0x49, 0x46, 0x38, 0x39, 0x61, 0x05, 0x00, 0x04, 0x00, 0xF0,
                                0x00, 0x00, 0x00, 0x00, 0xFF, 0x00, 0x00, 0x00, 0x21, 0xF9, 0x04,
                                0x01, 0x00, 0x00, 0x01, 0x00, 0x2C, 0x01, 0x00, 0x01, 0x00, 0x03,
                                0x00, 0x02, 0x00, 0x00, 0x02, 0x03, 0x0C, 0x82, 0x51, 0x00, 0x3B};
    PackageFiles no_skeleton = DogFiles();
    // Removes the skeleton by position and leaves the atlas and its picture, an archive that
    // unpacks well but can't be shown.
    no_skeleton.erase(no_skeleton.begin());
    // These 12 files and the absent 105 make up the 13 resources that ResourceListTest counts. It
    // also expects exactly 104, 105 and 110 to fail, so an entry added or repaired here changes
    // that test.
    return {
        {"101_rabbit.png", Png(30, 20, 0x80FFFFFF)},
        {"102_meadow.jpg", Runtime::Make<Runtime::Picture>(64, 48, 0xFF40A040)->EncodeJpeg()},
        {"103_carrot.gif", gif},
        {"104_broken.png", ToBytes("no picture")},
        {"106_tune.mp3", Runtime::EncodeSound(std::vector<float>(44100, 0.1f), Runtime::SoundKind::MP3)},
        {"107_flower.swf", FiveFrames()},
        {"108_cloud.swf", ToBytes("<clips><clip name='Cloud'><circle r='6' fill='white'/></clip></clips>")},
        {"109_dog.zip", Runtime::MakeArchive(DogFiles())},
        {"110_no_skeleton.zip", Runtime::MakeArchive(no_skeleton)},
        {"111_egg.png", Png(12, 16)},
        {"112 bemaltes H\xC3\xA4schen.png", Png(24, 32)},
        {"113_coin.png", Png(16, 16)}};
}

} // namespace Velm::Kivoro
