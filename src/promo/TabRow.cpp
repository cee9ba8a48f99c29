/*
 * Lays out a row of category tabs and moves those that don't fit into a drop-down list. The tabs
 * given to `SetTabs` must have their titles already, because the measured widths decide the split.
 * It highlights the first tab and then calls `Resize`, which can run again whenever the borders
 * change. In `Update`, a click on a tab goes through `SetButton` to the subclass's `TabSelected`.
 */
#include "promo/TabRow.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"

namespace Velm::Promo
{

using namespace Runtime;

namespace
{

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

Tab::Tab(const Symbol& art)
    : Button(art)
    , t_text(RequiredChild<TextField>("t_text"))
    , click_obj(RequiredChild("click_obj"))
    , bg_left(RequiredChild<Clip>("bg_left"))
    , bg_center(RequiredChild<Clip>("bg_center"))
    , bg_right(RequiredChild<Clip>("bg_right"))
{
}

void Tab::SetTitle(const std::string& title)
{
    active = false;
    SetState(); // sets the font, by which the title is measured
    t_text->SetText(title);
    // A title 80 wide makes a tab of 80 + 2 * 12 = 104.
    btn_width = t_text->TextWidth() + 2 * TEXT_SPACING;
    Stretch(btn_width);
}

// Leaves `btn_width` as it is, so `Resize` can narrow a tab for the list and later give it its
// full width again.
void Tab::Stretch(double width)
{
    t_text->SetWidth(width - 2 * FIELD_MARGIN);
    t_text->SetX(FIELD_MARGIN);
    click_obj->SetScaleX(width / DRAWN_WIDTH);
    bg_left->SetX(0);
    bg_center->SetX(BG_SIDE_WIDTH);
    // The centre fills what the two ends leave: at a width of 124 that is 124 - 24 = 100, a scale
    // of 1.
    bg_center->SetScaleX((width - 2 * BG_SIDE_WIDTH) / DRAWN_WIDTH);
    bg_right->SetX(width);
}

void Tab::SetActive(bool selected)
{
    cat_selected = selected;
    SetState();
}

void Tab::MouseAction(Mouse event)
{
    Button::MouseAction(event);
    SetState();
}

void Tab::Reset()
{
    Button::Reset();
    SetState();
}

void Tab::SetState()
{
    const bool highlighted = over || cat_selected;
    t_text->SetFormat({.font = "Open Sans Light",
                       .size = FONT_SIZE,
                       .colour = highlighted ? HIGHLIGHTED_COLOUR : NORMAL_COLOUR,
                       .align = TextFormat::Align::CENTER});
    for (const Ref<Clip>& part : {bg_left, bg_center, bg_right})
        part->GoToAndStop(highlighted ? 2 : 1);
}

DropDown::DropDown(const Symbol& art)
    : Clip(art)
    , obj(RequiredChild<Container>("obj"))
{
    Close();
}

void DropDown::SetLength(double length)
{
    // Only the first child is scaled; the bottom is moved, so it keeps its shape. Three tabs give
    // a length of 3 * 52 = 156 and a scale of 0.416.
    const Ref<Clip> bg = RequiredChild<Clip>("bg");
    bg->At(0)->SetScaleY(length / DRAWN_LENGTH);
    bg->RequiredChild("bottom")->SetY(length);
}

void DropDown::Show()
{
    state = STAT_ENABLED;
    GoToAndPlay("anim_in");
    SetVisible(true);
}

void DropDown::Hide()
{
    // `CheckTouch` calls this for each touch it does not take, so a list that is closed or already
    // closing must be left alone, or its animation would start over.
    if (state != STAT_ENABLED)
        return;
    state = STAT_ANIM_OUT;
    GoToAndPlay("anim_out");
}

void DropDown::Close()
{
    state = STAT_DISABLED;
    Stop();
    SetVisible(false);
}

bool DropDown::CheckTouch(const Ref<InputPoint>& point)
{
    if (state == STAT_ENABLED && HitsBox(point->Position()))
        return true;
    Hide();
    return false;
}

void DropDown::Update()
{
    // The list becomes invisible only when the animation reaches the label "out", so the art must
    // have that label.
    if (state == STAT_ANIM_OUT && CurrentLabel() == "out")
        Close();
}

TabRow::TabRow(const Symbol& art)
    : Clip(art)
    , btn_more(RequiredChild<Button>("btn_more"))
    , more_list(RequiredChild<DropDown>("more_list"))
    , cont(RequiredChild<Container>("cont"))
    , more_width(btn_more->Width())
{
}

void TabRow::SetTabs(std::vector<Ref<Tab>> tabs)
{
    // Must come first, because `SetDefault` and `Resize` both return early while the row is
    // disabled.
    state = STAT_ENABLED;
    buttons = std::move(tabs);
    SetDefault();
    Resize();
}

double TabRow::TotalWidth() const
{
    // Starts one gap below zero, since there is one gap fewer than tabs: two tabs of 100 give -47
    // + 147 + 147 = 247.
    double width = -BTN_SPACING;
    for (const Ref<Tab>& button : buttons)
        width += button->btn_width + BTN_SPACING;
    return width;
}

void TabRow::Resize()
{
    if (state == STAT_DISABLED)
        return;
    // The borders widen the row on both sides: with a border of 30 it runs from 200 to 960.
    double x = START_X - Data::border_x;
    const double end = START_X + BTN_AREA + Data::border_x;
    const bool overflows = TotalWidth() > end - x;
    cont->RemoveAll();
    more_list->obj->RemoveAll();

    bool is_full = false;
    for (const Ref<Tab>& button : buttons) {
        button->Reset();
        // Once one tab does not fit, all later ones go to the list too, even narrower ones, which
        // keeps their order. Room for the "more" button is held back only on overflow: with an end
        // of 960 and a button 60 wide, a tab of 100 at 800 reaches 900 and goes to the list.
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
    // Shifts the whole row by half of the room left over: with an end of 960, `x` at 760 and no
    // "more" button, it moves by 100.
    SetX((end - x - (overflows ? more_width : 0)) / 2);
}

void TabRow::SetDefault()
{
    if (state == STAT_DISABLED)
        return ErrorLog::Trace("CategoryList.SetDefault: buttons is null");
    SetButton(buttons.empty() ? nullptr : buttons.front());
}

void TabRow::SetButton(const Ref<Tab>& button)
{
    // A null button matches no tab, so nothing is highlighted, and the subclass still hears of it.
    for (const Ref<Tab>& tab : buttons)
        tab->SetActive(tab == button);
    TabSelected(button);
}

void TabRow::Update()
{
    // The update after a click only clears the state, so an owner can read the click between the
    // two updates.
    if (state == STAT_CLICKED) {
        state = STAT_ENABLED;
        return;
    }
    if (state != STAT_ENABLED)
        return;
    more_list->Update();
    for (const Ref<Tab>& button : buttons)
        if (button->Clicked()) {
            state = STAT_CLICKED;
            SetButton(button);
            more_list->Hide();
            break;
        }
    if (btn_more->Clicked())
        more_list->Show();
}

} // namespace Velm::Promo
