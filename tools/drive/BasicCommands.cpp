/*
 * Carries out script commands on a session: touches, keys, waiting, pictures and checks.
 * BasicCommands ties each name to a function, which reads its arguments from text. Those that send
 * input then let the session beat, so that the application can respond. Actions such as a press
 * call ForgetLog before their input, so that a later `until` finds what they caused and nothing
 * older. A failed check throws an Error.
 */
#include "drive/BasicCommands.h"

#include "drive/DisplayTree.h"
#include "drive/Keys.h"
#include "drive/Session.h"
#include "drive/Toddler.h"

#include "runtime/base/Numbers.h"
#include "runtime/display/Stage.h"
#include "runtime/files/Files.h"
#include "runtime/input/Input.h"
#include "runtime/picture/Picture.h"
#include "runtime/screen/Screen.h"

#include <cmath>

namespace Drive
{

using namespace Runtime;

namespace
{

constexpr double TAP = 0.1; // seconds that a finger stays down

Point Place(const Arguments& arguments)
{
    return {Number(arguments, 0), Number(arguments, 1)};
}

// The finger is the third argument, after the coordinates, and 1 if it is left out.
int64_t Finger(const Arguments& arguments)
{
    return int64_t(Number(arguments, 2, 1));
}

void Wait(Session& session, const Arguments& arguments)
{
    session.Pass(Number(arguments, 0));
}

// Lets the session run until the line turns up in the log, and throws if the given seconds pass
// without it.
void Until(Session& session, const Arguments& arguments)
{
    if (!session.Await([&] { return session.ReadLogUpTo(arguments[0]); }, Number(arguments, 1)))
        throw Error("no such line in " + arguments[1] + " s");
}

// The log is cleared before the jump, so that lines caused by the new date can still be found.
void Skip(Session& session, const Arguments& arguments)
{
    session.ForgetLog();
    Session::SkipDate(Number(arguments, 0));
    session.Beat();
}

void Press(Session& session, const Arguments& arguments)
{
    session.ForgetLog();
    Input::TouchBegin(Finger(arguments), Place(arguments));
    session.Beat();
}

// Leaves the log alone, so `until` still finds lines written since the press.
void Move(Session& session, const Arguments& arguments)
{
    Input::TouchMove(Finger(arguments), Place(arguments));
    session.Beat();
}

void Release(Session& session, const Arguments& arguments)
{
    session.ForgetLog();
    Input::TouchEnd(Finger(arguments), Place(arguments));
    session.Beat();
}

// Press and Release get the same arguments and so the same finger. Release clears the log once
// more, so a later `until` sees only what is logged from then on.
void Tap(Session& session, const Arguments& arguments)
{
    Press(session, arguments);
    session.Pass(TAP);
    Release(session, arguments);
}

// Uses finger 1, because the third and fourth arguments are the target here.
void Drag(Session& session, const Arguments& arguments)
{
    const Point from = Place(arguments), to{Number(arguments, 2), Number(arguments, 3)};
    // One step for each beat, and at least one, so that a drag of 0 seconds still moves. With
    // beats of 1/60 s, 0.4 s make 24 steps.
    const int steps = std::max(1, int(std::lround(Number(arguments, 4) / Session::BEAT)));
    session.ForgetLog();
    Input::TouchBegin(1, from);
    for (int step = 1; step <= steps; step++) {
        session.Beat();
        Input::TouchMove(1, from + (to - from) * (double(step) / steps));
    }
    // The last move gets a beat of its own before the finger is lifted.
    session.Beat();
    Input::TouchEnd(1, to);
    session.Beat();
}

void PushKey(Session& session, const Arguments& arguments)
{
    // The key is looked up before anything is cleared or sent.
    const KeyStroke key = FindKey(arguments[0]);
    session.ForgetLog();
    Input::KeyPress(key.code, key.character);
    session.Beat();
    Input::KeyRelease(key.code, key.character);
    // A key such as back may close the application, and then there is nothing left to beat.
    if (!session.application->IsExiting())
        session.Beat();
}

void Type(Session& session, const Arguments& arguments)
{
    session.ForgetLog();
    Input::TypeText(arguments[0]);
    session.Beat();
}

void LeaveForeground(Session& session, const Arguments& arguments)
{
    session.ForgetLog();
    session.application->SetForeground(false);
    const double seconds = Number(arguments, 0);
    // Time passes in beats of a second at most: 2.5 seconds are beats of 1, 1 and 0.5.
    for (int second = 0; second < seconds; second++)
        session.Beat(std::min(seconds - second, 1.0));
    session.application->SetForeground(true);
    session.Beat();
}

// Draws the stage first, because a beat doesn't always draw, and the picture has to show the
// present state.
void Shoot(Session& session, const Arguments& arguments)
{
    Screen& screen = session.application->GetScreen();
    screen.Draw(*session.application->GetStage());
    Files::Write(Files::Join(session.out, arguments[0] + ".png"), screen.Capture()->EncodePng());
}

// Without a seed it is 1, so the same command starts from the same seed each time.
void PlayAtRandom(Session& session, const Arguments& arguments)
{
    session.ForgetLog();
    Toddler toddler(*session.application, unsigned(Numbers::ToInt(Number(arguments, 1, 1))));
    // The random play passes time through the session's own beat, as the other commands do.
    toddler.beat = [&] { session.Beat(); };
    toddler.presses_back = false;
    toddler.Play(Number(arguments, 0));
    toddler.LetGo();
}

void WriteTree(Session& session, const Arguments& arguments)
{
    Files::WriteText(Files::Join(session.out, arguments[0] + ".txt"),
                     DescribeTree(*session.application->GetStage()));
}

void Expect(Session& session, const Arguments& arguments)
{
    if (!Shows(*session.application->GetStage(), arguments[0]))
        throw Error("nothing of that name or text is to be seen");
}

void ExpectAbsent(Session& session, const Arguments& arguments)
{
    if (Shows(*session.application->GetStage(), arguments[0]))
        throw Error("something of that name or text is to be seen");
}

// Expect throws if nothing is found, so the result of FindShown can be used without another check.
void TapOn(Session& session, const Arguments& arguments)
{
    Expect(session, arguments);
    const Point middle =
        FindShown(*session.application->GetStage(), arguments[0])->BoundsIn(nullptr).Centre();
    // Tap reads its arguments from text, so the numbers are turned back into it. With no third
    // argument it uses finger 1.
    Tap(session, {Numbers::ToText(middle.x), Numbers::ToText(middle.y)});
}

} // namespace

// Each entry has a name, the kinds of its arguments, an example, a help text and its function. The
// capitals F and N stand for arguments that may be left out, for which the functions have a
// default. The functions read the others without checking that they are there, so the kinds and
// the function must be changed together. "restart" has no function, so whoever runs the commands
// must handle it without a call.
Commands BasicCommands()
{
    return {
        {"wait", "s", "2.5", "seconds of the hub's own time", Wait},
        {"until", "ts", "\"text of a log line\" 20", "a line since the last action; 20 seconds at most",
         Until},
        {"skip", "d", "86400", "moves the date on by a day, at once", Skip},
        {"tap", "nnF", "512 300", "design coordinates", Tap},
        {"tap_on", "t", "btn_close", "the topmost visible node of that name or text", TapOn},
        {"press", "nnF", "512 300 2", "finger 2; without a number finger 1", Press},
        {"move", "nnF", "600 300 2", "", Move},
        {"release", "nnF", "600 300 2", "", Release},
        {"drag", "nnnns", "700 400 200 400 0.4", "from, to and seconds", Drag},
        {"fingers", "sN", "30 7", "random fingers for 30 seconds; the seed may be left out", PlayAtRandom},
        {"key", "k", "back", "also enter, left, f1, a, 7 ...", PushKey},
        {"type", "t", "\"show commands\"", "into the text field that has the focus", Type},
        {"background", "s", "3", "leaves the foreground for 3 seconds", LeaveForeground},
        {"restart", "", "", "closes the hub and starts it again; files and date stay", nullptr},
        {"shot", "p", "map", "DIR/map.png", Shoot},
        {"tree", "p", "map", "DIR/map.txt: the display list", WriteTree},
        {"expect", "t", "btn_next_slot", "a visible node of that name or text is on the stage", Expect},
        {"absent", "t", "btn_next_slot", "no such node is visible", ExpectAbsent},
    };
}

} // namespace Drive
