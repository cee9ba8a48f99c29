/*
 * Checks how the settings of older branches are rewritten, and how presets, which are names for a
 * kind of animation with ready values, turn into settings and animations. The converter works on a
 * setting in place: CheckAnimation decides whether there is something to do and Convert then
 * replaces the keyword and fills in values. Some preset directions depend on the animated object
 * and remain in shared state, so tests that rely on them call ResetValues.
 */
#include "animation/AnimationController/AnimationConverter.h"

#include "Toy.h"
#include "animation/AnimationController/AnimationPresets.h"
#include "animation/AnimationController/AnimationUtils.h"
#include "animation/Animations/AnimationKind.h"

#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

using Items = SettingData::Items;

// Pairs up the parallel lists of names and values and sorts them, so that a comparison does not
// depend on the order in which a conversion appends its items. The expected lists therefore have
// to be written in sorted order.
Items ItemsOf(const SettingData& setting)
{
    Items items;
    for (size_t i = 0; i < setting.names.size(); i++)
        items.push_back({setting.names[i], setting.values[i]});
    std::sort(items.begin(), items.end());
    return items;
}

} // namespace

TEST(AnimationConverter, RewritesWhatOlderBranchesHold)
{
    // A preset's name used as keyword gives way to its kind and moves to "preset", along with the
    // preset's values; these also replace a speed given before, as in swing, where 2 becomes 6.0.
    // Where elastic_in already stands as preset, just the keyword changes and the speed of 1.0
    // stays. With the keyword "none" the preset decides. A plain kind such as rotate, and a field
    // such as visual_effect, stay as they are.
    struct
    {
        const char* field;
        Items before, after; // the same when nothing is to be converted
    } const cases[] = {
        {"idle_ani",
         {{"keyword", "shake_idle"}},
         {{"amount", "0.2"},
          {"bounce", "1"},
          {"direction", "0.4,0.4"},
          {"keyword", "rotate"},
          {"preset", "shake_idle"},
          {"repeat", "0"},
          {"speed", "8.0"}}},
        {"appear_ani",
         {{"keyword", "slide_in_from_left"}},
         {{"amount", "50"},
          {"direction", "-500.0,0"},
          {"invert", "1"},
          {"keyword", "slide_curved"},
          {"preset", "slide_in_from_left"},
          {"speed", "7"}}},
        {"appear_ani",
         {{"keyword", "elastic_in"}, {"preset", "elastic_in"}, {"speed", "1.0"}},
         {{"keyword", "bounce"}, {"preset", "elastic_in"}, {"speed", "1.0"}}},
        {"appear_ani",
         {{"keyword", "elastic_in"}},
         {{"amount", "20"},
          {"invert", "0"},
          {"keyword", "bounce"},
          {"preset", "elastic_in"},
          {"scale", "-0.9999,-0.9999"},
          {"speed", "2.5"}}},
        {"click_ani",
         {{"keyword", "swing_around_axis"}, {"speed", "2.0"}},
         {{"amount", "100"},
          {"keyword", "swing_around_axis"},
          {"preset", "swing_around_axis"},
          {"speed", "6.0"}}},
        {"click_ani",
         {{"keyword", "swing"}, {"speed", "2"}},
         {{"amount", "3.0"}, {"bounce", "1"}, {"keyword", "rotate"}, {"preset", "swing"}, {"speed", "6.0"}}},
        {"click_ani", {{"keyword", "rotate"}, {"speed", "2"}}, {{"keyword", "rotate"}, {"speed", "2"}}},
        {"idle_ani",
         {{"keyword", "random_eyes"}, {"preset", "random_eyes"}, {"speed", "3"}},
         {{"amount", "50"},
          {"direction", "0,0"},
          {"keyword", "random_eyes"},
          {"preset", "random_eyes"},
          {"repeat", "0"},
          {"speed", "8.0"}}},
        {"idle_ani",
         {{"keyword", "blink"}, {"preset", "blink"}},
         {{"keyword", "blink"}, {"preset", "blink"}}},
        {"idle_ani",
         {{"keyword", "blink"}},
         {{"bounce", "1"},
          {"invert", "0"},
          {"keyword", "blink"},
          {"preset", "blink"},
          {"random_timeout", "1"},
          {"repeat", "0"},
          {"speed", "6.0"},
          {"start_timeout", "1"},
          {"timeout", "5"}}},
        {"idle_ani",
         {{"keyword", "none"}, {"preset", "fade_in"}},
         {{"amount", "100.0"}, {"invert", "1"}, {"keyword", "fade"}, {"preset", "fade_in"}, {"repeat", "0"}}},
        {"click_ani",
         {{"keyword", "jump_click"}},
         {{"keyword", "jump"}, {"preset", "jump_click"}, {"repeat", "1"}}},
        {"hide_ani",
         {{"keyword", "empty_ani"}},
         {{"invert", "1"}, {"keyword", "fill"}, {"preset", "empty_ani"}}},
        {"hide_ani", {{"keyword", "in_out"}}, {{"keyword", "in_out"}, {"preset", "in_out"}}},
        {"visual_effect", {{"keyword", "fade_in"}}, {{"keyword", "fade_in"}}},
    };
    // Makes the -500.0,0 expected of slide_in_from_left hold whichever tests ran before; an object
    // would have put its own distance there.
    AnimationConverter::ResetValues();
    for (const auto& test : cases) {
        const auto setting = Make<SettingData>(test.field, test.before);
        // Convert is given no object here, so directions keep their stock values.
        if (AnimationConverter::CheckAnimation(*setting))
            AnimationConverter::Convert(nullptr, *setting);
        EXPECT_EQ(ItemsOf(*setting), test.after) << test.field << " " << *test.before[0].second;
    }
}

TEST(AnimationConverter, TakesDirectionsFromTheObject)
{
    // The distances come from the toy, which is why sliding in from the left starts at -621 here
    // and not at the stock -500. Each preset moves along one axis and leaves the other at 0. The
    // last two share a distance of 80 with opposite signs.
    const std::pair<const char*, Point> cases[] = {
        {"slide_in_from_left", {-621, 0}}, {"slide_in_from_right", {1166, 0}},
        {"slide_in_from_top", {0, -340}},  {"slide_in_from_bottom", {0, 768}},
        {"slide_in_from_mask", {0, 80}},   {"cup_start", {0, -80}},
    };
    for (const auto& [name, direction] : cases) {
        const auto toy = Make<Toy>();
        EXPECT_EQ(toy->Add({{"keyword", name}}, "appear_ani")->direction, direction) << name;
    }
    // Without this the toy's distances would stay in the presets for whichever test runs next.
    AnimationConverter::ResetValues();
}

TEST(AnimationPresets, AllMakeAnimations)
{
    // Types are bits, and 127 is the seven single ones together. It gives 62 names while the
    // single counts add up to 232, because a preset may belong to several types; asking for no
    // type gives none. Adding or removing a preset changes these numbers.
    const std::pair<int, size_t> counts[] = {{1, 28},  {2, 28},  {4, 29},   {8, 20}, {16, 17},
                                             {32, 55}, {64, 55}, {127, 62}, {0, 0}};
    for (const auto& [type, count] : counts)
        EXPECT_EQ(AnimationPresets::GetKeywordsFor(type).size(), count) << type;
    // Each name has to work in both forms a setting may have: as the keyword itself, and as the
    // preset beside a keyword of "none".
    for (const std::string& name : AnimationPresets::GetKeywordsFor(127)) {
        const auto toy = Make<Toy>();
        EXPECT_TRUE(toy->Add({{"keyword", name}}, "correct_ani")) << name;
        EXPECT_TRUE(toy->Add({{"keyword", "none"}, {"preset", name}}, "wrong_ani")) << name;
    }
}

TEST(AnimationPresets, BecomeSettingsOfTheBuilder)
{
    // Prepare lists all fourteen items and leaves those the preset does not set empty, whereas
    // Convert writes only the items that have a value. The filled ones match the converted
    // elastic_in above. The preset's values also become the defaults, as the speed of 2.5 shows.
    const auto setting = AnimationUtils::Prepare(AnimationUtils::SHOW, {}, "none", "elastic_in");
    EXPECT_EQ(ItemsOf(*setting), (Items{{"amount", "20"},
                                        {"anchor", ""},
                                        {"bounce", ""},
                                        {"direction", ""},
                                        {"invert", "0"},
                                        {"keyword", "bounce"},
                                        {"offset", ""},
                                        {"preset", "elastic_in"},
                                        {"random_timeout", ""},
                                        {"repeat", ""},
                                        {"scale", "-0.9999,-0.9999"},
                                        {"speed", "2.5"},
                                        {"start_timeout", ""},
                                        {"timeout", ""}}));
    EXPECT_EQ(setting->setting_type, SettingData::SETTING_TYPE_OPTIONAL_SINGLE_USE);
    EXPECT_EQ(setting->GetDefault("speed"), "2.5");

    // Without a preset the animation is "none", and the setting's own keyword is the name of the
    // field.
    const auto idle = AnimationUtils::Prepare(AnimationUtils::IDLE);
    EXPECT_EQ(idle->keyword, "idle_ani");
    EXPECT_EQ(idle->GetValue("keyword"), "none");
    EXPECT_EQ(idle->editor_data.Items().size(), 29u);
}

TEST(AnimationUtils, FillsInDefaults)
{
    // Two equal settings, since SetDefaults changes what it is given. Forced, it overwrites the
    // speed of 2 with the default 6.0 and adds a preset of "none"; otherwise it keeps the 2 and
    // just adds the missing amount.
    const auto forced = Make<SettingData>("field", Items{{"keyword", "rotate"}, {"speed", "2"}});
    const auto gentle = Make<SettingData>("field", Items{{"keyword", "rotate"}, {"speed", "2"}});
    AnimationUtils::SetDefaults(*forced);
    AnimationUtils::SetDefaults(*gentle, false);
    EXPECT_EQ(ItemsOf(*forced),
              (Items{{"amount", "100"}, {"keyword", "rotate"}, {"preset", "none"}, {"speed", "6.0"}}));
    EXPECT_EQ(ItemsOf(*gentle), (Items{{"amount", "100"}, {"keyword", "rotate"}, {"speed", "2"}}));
    // GetAnimObj knows kinds alone: a preset's name has to be converted first, and any other
    // unknown name gives null as well.
    EXPECT_FALSE(AnimationUtils::GetAnimObj("fade_in")); // a preset
    EXPECT_FALSE(AnimationUtils::GetAnimObj("pulsate"));
    EXPECT_EQ(AnimationKind::ALL.size(), 26u);
}
