#pragma once

#include "core/UI/Button.h"

#include "runtime/display/TextField.h"

namespace Velm::Promo
{

/// The tab of one category, as wide as its title. Its origin is its top-left corner.
class Tab : public Button
{
public:
    explicit Tab(const Runtime::Symbol& art);

    void SetTitle(const std::string& title); // deaf to the pointer from then until its next `Reset`
    void Stretch(double width);              // draws it so wide; a title that does not fit shrinks
    void SetActive(bool selected);
    void MouseAction(Mouse event) override;
    void Reset() override;

    double btn_width = 0;
    bool cat_selected = false;

private:
    void SetState();

    const Runtime::Ref<Runtime::TextField> t_text;
    const Runtime::Ref<Runtime::DisplayObject> click_obj;
    const Runtime::Ref<Runtime::Clip> bg_left;
    const Runtime::Ref<Runtime::Clip> bg_center;
    const Runtime::Ref<Runtime::Clip> bg_right;
};

/// The drop-down list of the tabs that don't fit into the row.
class DropDown : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED = 0,
        STAT_ENABLED = 2,
        STAT_ANIM_OUT = 3
    };

    explicit DropDown(const Runtime::Symbol& art);

    void SetLength(double length); // stretches the background
    void Show();
    void Hide();  // with its animation
    void Close(); // at once
    /// Takes a touch on the open list. A touch anywhere else hides the list and is not taken.
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    void Update();

    int state = STAT_DISABLED;
    const Runtime::Ref<Runtime::Container> obj; // holds the tabs
};

/// The row of tabs in the header of a list of games. The subclass knows what the tabs stand for.
class TabRow : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_ENABLED,
        STAT_CLICKED // for one update
    };

    explicit TabRow(const Runtime::Symbol& art);

    void SetTabs(std::vector<Runtime::Ref<Tab>> tabs); // enables the row
    /// Shares the tabs between the row and the drop-down list, and centres the row.
    void Resize();
    void SetDefault(); // highlights the first tab
    bool CheckTouch(const Runtime::Ref<InputPoint>& point) { return more_list->CheckTouch(point); }
    void Update();

    int state = STAT_DISABLED;
    std::vector<Runtime::Ref<Tab>> buttons;
    const Runtime::Ref<Button> btn_more;
    const Runtime::Ref<DropDown> more_list;

protected:
    /// That tab, or none, is now the highlighted one.
    virtual void TabSelected(const Runtime::Ref<Tab>& tab) = 0;

private:
    double TotalWidth() const;
    void SetButton(const Runtime::Ref<Tab>& button);

    const Runtime::Ref<Runtime::Container> cont;
    const double more_width; // measured before the button can spring
};

} // namespace Velm::Promo
