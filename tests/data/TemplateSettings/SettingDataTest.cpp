/*
 * Checks how a setting takes values from XML items and what XML it writes back. The first two
 * tests mostly go through Filled, which declares a setting with default items and then lets it
 * read others, so that declared and given values can be told apart in the result. The last test
 * reads no XML and looks at the defaults that the name of an effect yields.
 */
#include "data/TemplateSettings/SettingData.h"

#include "data/Markup.h"

#include "runtime/display/Container.h"

#include <gtest/gtest.h>

using namespace Runtime;
using Velm::Kivoro::SettingData;

namespace
{

/// A declared setting that has read these items.
Ref<SettingData> Filled(int type, const SettingData::Items& declared,
                        const std::vector<std::pair<std::string, std::string>>& items)
{
    const auto setting = Make<SettingData>("k", declared, SettingData::GROUP_MAIN, type);
    setting->InitWithXML(Xml::Read(Markup::Items("k", items)));
    return setting;
}

} // namespace

TEST(SettingData, ReadsOnlyTheItemsThatItDeclares)
{
    // A fallback serves undeclared items alone: "other" gives "missing", but "none", declared
    // without a value, gives an empty text.
    const auto setting = Filled(0, {{"a", "1"}, {"b", "2"}, {"none", std::nullopt}},
                                {{"a", "first"}, {"other", "x"}, {"a", "second"}});
    // The item is given twice, and the later value wins.
    EXPECT_EQ(setting->GetValue("a"), "second");
    EXPECT_EQ(setting->GetValue("b"), "2");
    EXPECT_EQ(setting->GetValue("other", "missing"), "missing");
    EXPECT_EQ(setting->GetValue("none", "missing"), "");
    EXPECT_FALSE(setting->GetValue("none"));
    EXPECT_TRUE(setting->changed_by_user);
    EXPECT_FALSE(Filled(0, {{"a", "1"}}, {})->changed_by_user);

    setting->AddValue("b", "3", "9"); // keeps its default
    setting->ResetValues();
    EXPECT_EQ(setting->GetValue("b"), "2");
}

TEST(SettingData, WritesOnlyWhatHasAnEffect)
{
    const SettingData::Items sound = {{"sound_res", "-1"}, {"volume", "1"}},
                             animation = {{"keyword", "none"}, {"preset", "none"}}, plain = {{"value", "0"}};
    // The first setting has read nothing and writes nothing. A volume without a sound, or a preset
    // without a keyword, is not written either.
    const std::pair<Ref<SettingData>, std::string> cases[] = {
        {Make<SettingData>("k", plain), ""},
        {Filled(0, plain, {{"value", ""}}), ""},
        {Filled(0, plain, {}), Markup::Items("k", {{"value", "0"}}, "<type>0</type>")},
        {Filled(0, plain, {{"value", "&lt;&quot;"}}),
         Markup::Items("k", {{"value", "&lt;&quot;"}}, "<type>0</type>")},
        {Filled(SettingData::TYPE_SOUND, sound, {{"volume", "0.5"}}), ""},
        {Filled(SettingData::TYPE_ANIMATION, animation, {{"preset", "swing"}}), ""},
        {Filled(SettingData::TYPE_ANIMATION, animation, {{"keyword", "swing"}}),
         Markup::Items("k", {{"keyword", "swing"}}, "<type>5</type>")}};
    for (const auto& [setting, text] : cases)
        EXPECT_EQ(setting->GetXML(), text);
}

TEST(SettingData, AnEffectFliesAsItsPresetAndCoversItsObject)
{
    const auto fireworks = Make<SettingData>("k", SettingData::GetDefaultsForEffect("fireworks"));
    EXPECT_EQ(fireworks->GetValue("direction_y"), "-100");
    EXPECT_EQ(fireworks->GetValue("anchor_x"), "512");
    EXPECT_EQ(fireworks->GetValue("bound_width"), "200");

    // An empty container has no size to cover, so the anchor is 0 instead of 512.
    const auto on_nothing =
        Make<SettingData>("k", SettingData::GetDefaultsForEffect("none", Make<Container>().Get()));
    EXPECT_EQ(on_nothing->GetValue("direction_y"), "0");
    EXPECT_EQ(on_nothing->GetValue("anchor_x"), "0");
    EXPECT_EQ(on_nothing->GetValue("bound_width"), "100");
}
