/*
 * Shows a credit box on the stage for up to seven seconds after a code is typed. OnKey collects
 * characters in `typed` and compares them with the code; Show builds the box, and Hide removes it
 * when the timer fires or a later key is typed. Init must supply the stage first, and Backspace
 * starts the input afresh.
 */
#include "core/Debugging/Watermark.h"

#include "core/Configuration/MakerSettings.h"

#include "runtime/display/TextField.h"
#include "runtime/input/Input.h"
#include "runtime/loop/Timer.h"
#include "runtime/picture/Drawing.h"

namespace Velm
{

using namespace Runtime;

namespace
{

constexpr double SHOWN_TIME = 7000; // milliseconds
constexpr Rect BOX = {0, 0, 210, 70};
constexpr double MARGIN = 10;

Weak<Stage> stage;
Weak<Container> box; // while it is shown
std::string typed;   // since the last Backspace

void Hide()
{
    if (const Ref<Container> shown = std::exchange(box, nullptr).Lock())
        shown->RemoveFromParent();
}

void Show()
{
    const auto text = Make<TextField>(TextFormat{.size = 14});
    text->SetWrap(true);
    text->SetBox(BOX.width - MARGIN, BOX.height - MARGIN);
    text->SetPosition(MARGIN, MARGIN);
    text->SetText(MakerSettings::credit_text);

    const auto shown = Make<Container>();
    shown->name = "watermark";
    shown->GetDrawing().BeginFill(0xFFFFFF, 0.9);
    shown->GetDrawing().Rectangle(BOX.x, BOX.y, BOX.width, BOX.height);
    shown->GetDrawing().EndFill();
    shown->SetPosition(MARGIN, MARGIN);
    shown->Add(text);
    stage.Lock()->Add(shown);
    box = shown;
    Timers::After(SHOWN_TIME, &Hide);
}

void OnKey(KeyEvent& event)
{
    if (event.code == Key::BACKSPACE)
        return typed.clear();
    // A code of four letters lets the input grow to five, after which it stays too long until
    // Backspace.
    if (typed.size() <= MakerSettings::credit_code.size()) // longer input can never match
        typed += event.character < 0x80 ? char(event.character) : '\0';
    if (typed == MakerSettings::credit_code && !box)
        Show();
    else
        Hide();
}

} // namespace

void Watermark::Init(const Ref<Stage>& new_stage)
{
    if (!new_stage)
        return;
    Hide();
    stage = new_stage;
    // The dash keeps the code from matching before the first Backspace, unless the code itself
    // begins with a dash.
    typed = "-";
    Runtime::Input::on_key_press.Add(&OnKey);
}

} // namespace Velm
