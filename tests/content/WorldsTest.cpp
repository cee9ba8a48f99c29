// The five worlds of the shipped map, as `content/app_data.json` lists them.

#include "runtime/data/Json.h"
#include "runtime/device/Device.h"
#include "runtime/files/Files.h"

#include <gtest/gtest.h>
#include <set>

namespace Runtime
{
namespace
{

constexpr size_t OWN_ICONS = 4; // at the beginning of each world

Value Shipped(const std::string& name)
{
    return Json::Read(Files::ReadText(Files::Join(Device::ProgramFolder(), "app/" + name)));
}

TEST(Worlds, EachBeginsWithBranchesOfItsOwnAndNoTwoAreAlike)
{
    const Value map = Shipped("app_data.json");
    // Worlds are compared as sets of keywords, so two with the same branches in a different order
    // count as one, and the total at the end falls short.
    std::set<std::set<std::string>> worlds;
    std::set<std::string> beginnings;
    for (const Value& world : map["templates"].Items()) {
        // Entries without icons are not worlds and must not count towards the five.
        if (world["icons"].IsNone())
            continue;
        SCOPED_TRACE(world["character"].Text());
        std::set<std::string> keywords;
        for (const Value& icon : world["icons"].Items()) {
            const std::string keyword = icon["keyword"].Text();
            EXPECT_EQ(icon["res"].Text(), "icon_" + keyword);
            EXPECT_TRUE(keywords.insert(keyword).second) << keyword << " is there twice";
            // The keyword is already in the set here, so the sizes 1 to 4 belong to the first four
            // icons. Later icons may appear in several worlds.
            if (keywords.size() <= OWN_ICONS) {
                EXPECT_TRUE(beginnings.insert(keyword).second) << keyword << " begins another world too";
            }
        }
        worlds.insert(keywords);
    }
    EXPECT_EQ(worlds.size(), 5u);
}

} // namespace
} // namespace Runtime
