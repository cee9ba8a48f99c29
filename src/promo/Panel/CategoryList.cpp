#include "promo/Panel/CategoryList.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"

namespace Velm::Kivoro::MoreApps
{

using namespace Runtime;

namespace
{

const ClipClass<BtnCategory> REGISTERED_TAB("Velm.Kivoro.MoreApps.BtnCategory");
const ClipClass<MoreList> REGISTERED_MORE("Velm.Kivoro.MoreApps.MoreList");
const ClipClass<CategoryList> REGISTERED("Velm.Kivoro.MoreApps.CategoryList");

// A tab
constexpr double TEXT_SPACING = 12; // on each side of the title
constexpr double FIELD_MARGIN = 7;
constexpr double BG_SIDE_WIDTH = 12;
constexpr double DRAWN_WIDTH = 100; // of the parts that are stretched
constexpr double FONT_SIZE = 22;
constexpr uint32_t HIGHLIGHTED_COLOUR = 0xFFFFFF;
constexpr uint32_t NORMAL_COLOUR = 0x333333;

// The row, on a screen without side borders
constexpr double START_X = 230;
constexpr double START_Y = 12;
constexpr double BTN_AREA = 700;
constexpr double BTN_SPACING = 47;

// The drop-down list
constexpr double BTN_MORE_SPACING = 52;
constexpr double DRAWN_LENGTH = 375;
constexpr double WIDEST_IN_LIST = 230; // a wider tab would stick out of it
constexpr double MORE_LIST_SHIFT = -5;

} // namespace

BtnCategory::BtnCategory(const Symbol& art)
    : Button(art)
    , t_text(RequiredChild<TextField>("t_text"))
    , click_obj(RequiredChild("click_obj"))
    , bg_left(RequiredChild<Clip>("bg_left"))
    , bg_center(RequiredChild<Clip>("bg_center"))
    , bg_right(RequiredChild<Clip>("bg_right"))
{
}

void BtnCategory::Init(const Ref<CategoryData>& category)
{
    if (!category)
        return;
    data = category;
    active = false;
    SetState(); // sets the font, by which the title is measured
    t_text->SetText(category->title.empty() ? "-" : category->title);
    btn_width = t_text->TextWidth() + 2 * TEXT_SPACING;
    Stretch(btn_width);
}

void BtnCategory::Stretch(double width)
{
    t_text->SetWidth(width - 2 * FIELD_MARGIN);
    t_text->SetX(FIELD_MARGIN);
    click_obj->SetScaleX(width / DRAWN_WIDTH);
    bg_left->SetX(0);
    bg_center->SetX(BG_SIDE_WIDTH);
    bg_center->SetScaleX((width - 2 * BG_SIDE_WIDTH) / DRAWN_WIDTH);
    bg_right->SetX(width);
}

void BtnCategory::SetActive(bool selected)
{
    cat_selected = selected;
    SetState();
}

void BtnCategory::MouseAction(Mouse event)
{
    Button::MouseAction(event);
    SetState();
}

void BtnCategory::Reset()
{
    Button::Reset();
    SetState();
}

void BtnCategory::SetState()
{
    const bool highlighted = over || cat_selected;
    t_text->SetFormat({.font = "Open Sans Light",
                       .size = FONT_SIZE,
                       .colour = highlighted ? HIGHLIGHTED_COLOUR : NORMAL_COLOUR,
                       .align = TextFormat::Align::CENTER});
    for (const Ref<Clip>& part : {bg_left, bg_center, bg_right})
        part->GoToAndStop(highlighted ? 2 : 1);
}

MoreList::MoreList(const Symbol& art)
    : Clip(art)
    , obj(RequiredChild<Container>("obj"))
{
    Close();
}

void MoreList::SetLength(double length)
{
    const Ref<Clip> bg = RequiredChild<Clip>("bg");
    bg->At(0)->SetScaleY(length / DRAWN_LENGTH);
    bg->RequiredChild("bottom")->SetY(length);
}

void MoreList::Show()
{
    state = STAT_ENABLED;
    GoToAndPlay("anim_in");
    SetVisible(true);
}

void MoreList::Hide()
{
    if (state != STAT_ENABLED)
        return;
    state = STAT_ANIM_OUT;
    GoToAndPlay("anim_out");
}

void MoreList::Close()
{
    state = STAT_DISABLED;
    Stop();
    SetVisible(false);
}

bool MoreList::CheckTouch(const Ref<InputPoint>& point)
{
    if (state == STAT_ENABLED && HitsBox(point->Position()))
        return true;
    Hide();
    return false;
}

void MoreList::Update()
{
    if (state == STAT_ANIM_OUT && CurrentLabel() == "out")
        Close();
}

CategoryList::CategoryList(const Symbol& art)
    : Clip(art)
    , btn_more(RequiredChild<Button>("btn_more"))
    , more_list(RequiredChild<MoreList>("more_list"))
    , cont(RequiredChild<Container>("cont"))
    , more_width(btn_more->Width())
{
}

void CategoryList::Init(const AppsData::Categories& categories)
{
    state = STAT_ENABLED;
    buttons.clear();
    const Symbol tab = Symbol::Named("Velm.Kivoro.MoreApps.BtnCategory");
    for (const Ref<CategoryData>& category : categories)
        buttons.emplace_back(tab.New<BtnCategory>())->Init(category);
    SetDefault();
    Resize();
}

double CategoryList::TotalWidth() const
{
    double width = -BTN_SPACING;
    for (const Ref<BtnCategory>& button : buttons)
        width += button->btn_width + BTN_SPACING;
    return width;
}

void CategoryList::Resize()
{
    if (state == STAT_DISABLED)
        return;
    double x = START_X - Data::border_x;
    const double end = START_X + BTN_AREA + Data::border_x;
    const bool overflows = TotalWidth() > end - x;
    cont->RemoveAll();
    more_list->obj->RemoveAll();

    bool is_full = false;
    for (const Ref<BtnCategory>& button : buttons) {
        button->Reset();
        is_full = is_full || (overflows && x + button->btn_width >= end - more_width);
        button->Stretch(is_full ? std::min(button->btn_width, WIDEST_IN_LIST) : button->btn_width);
        if (is_full) {
            button->SetPosition(0, more_list->obj->Count() * BTN_MORE_SPACING);
            more_list->obj->Add(button);
        } else {
            button->SetPosition(x, START_Y);
            cont->Add(button);
            x += button->btn_width + BTN_SPACING;
        }
    }
    btn_more->SetVisible(overflows);
    btn_more->SetX(x);
    more_list->SetLength(more_list->obj->Count() * BTN_MORE_SPACING);
    more_list->SetX(x + MORE_LIST_SHIFT);
    more_list->Close();
    SetX((end - x - (overflows ? more_width : 0)) / 2);
}

void CategoryList::SetDefault()
{
    if (state == STAT_DISABLED)
        return ErrorLog::Trace("CategoryList.SetDefault: buttons is null");
    SetButton(buttons.empty() ? nullptr : buttons.front());
}

void CategoryList::SetButton(const Ref<BtnCategory>& button)
{
    for (const Ref<BtnCategory>& tab : buttons)
        tab->SetActive(tab == button);
    clicked_category = button ? button->data : nullptr;
}

void CategoryList::Update()
{
    if (state == STAT_CLICKED) {
        state = STAT_ENABLED;
        return;
    }
    if (state != STAT_ENABLED)
        return;
    more_list->Update();
    for (const Ref<BtnCategory>& button : buttons)
        if (button->Clicked()) {
            state = STAT_CLICKED;
            SetButton(button);
            more_list->Hide();
            break;
        }
    if (btn_more->Clicked())
        more_list->Show();
}

} // namespace Velm::Kivoro::MoreApps
