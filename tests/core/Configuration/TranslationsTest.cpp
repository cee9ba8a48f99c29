/*
 * Tests the lookup of texts by key and language with a small file of its own, then uses the real
 * translations to check that each listed template and animation field has a text. Both rest on one
 * rule: a missing key comes back between underscores, as "_d_" for "d".
 */
#include "core/Configuration/Translations.h"

#include "ProjectFile.h"
#include "animation/AnimationController/AnimationUtils.h"
#include "data/AppData/MechanicsData.h"

#include "runtime/TestApplication.h"

#include <gtest/gtest.h>

using namespace Runtime;
using Velm::Translations;
using Velm::Kivoro::MechanicsData;

TEST(TranslationsTest, FindsAndFillsTexts)
{
    TestApplication test;
    // English appears twice with different texts for "a", and the later block must win. The
    // comment inside it must not disturb the reading.
    Files::WriteText(test.folder + "/app/translations.xml",
                     "<translations><translation lang='en'><a>old</a></translation>"
                     "<translation lang='de'><a>ein</a></translation>"
                     "<translation lang='en'><!-- c --><a>one</a><b>%0s of %1s, %0s</b><c/></translation>"
                     "</translations>");
    Translations::Init();
    EXPECT_EQ(Translations::Get("a"), "one");
    EXPECT_EQ(Translations::Get("c"), "");
    EXPECT_EQ(Translations::Get("d"), "_d_");
    // The first item is the key and the rest fill %0s, %1s and so on, at every place they occur. A
    // placeholder without a value stays as it is.
    EXPECT_EQ(Translations::GetDynamic({"b", "2"}), "2 of %1s, 2");
    EXPECT_EQ(Translations::GetDynamic({"b", "2", "3"}), "2 of 3, 2");
    EXPECT_EQ(Translations::GetDynamic({"d", "2"}), "_d_");
    // An unknown language still gives the English text.
    Translations::SetLang("fr");
    EXPECT_EQ(Translations::Get("a"), "one");
    Translations::SetLang("de");
    EXPECT_EQ(Translations::Get("a"), "ein");
    // German has no "b", and the English text does not step in for it.
    EXPECT_EQ(Translations::Get("b"), "_b_");
}

TEST(TranslationsTest, NamesEveryTemplateAndAnimationField)
{
    TestApplication test;
    Files::Copy(ProjectFile("content/translations.xml"), test.folder + "/app/translations.xml");
    Translations::Init();
    // A first character of '_' reveals a missing key, so no text of these may begin with one.
    for (const int number : MechanicsData::template_list) {
        EXPECT_NE(MechanicsData::GetTitleById(number)[0], '_') << number;
        EXPECT_NE(MechanicsData::GetDescriptionById(number)[0], '_') << number;
    }
    using Utils = Velm::Kivoro::AnimationUtils;
    for (const Utils::FieldSetting& field :
         {Utils::APPEAR, Utils::DISAPPEAR, Utils::IDLE, Utils::ON_HOLD, Utils::CLICK, Utils::TOUCH_START,
          Utils::TOUCH_END, Utils::INTERACTIVE, Utils::SELECTED, Utils::CORRECT_ACTION, Utils::WRONG_ACTION,
          Utils::RESET, Utils::SHOW, Utils::FAIL, Utils::HIDE})
        EXPECT_NE(Translations::Get(field.title)[0], '_') << field.title;
}
