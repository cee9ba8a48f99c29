#include "core/Input/InputPoint.h"

#include "runtime/picture/Drawing.h"

namespace Velm
{

using namespace Runtime;

namespace
{

Ref<Shape> NewMark()
{
    auto mark = Make<Shape>();
    Drawing& drawing = mark->GetDrawing();
    drawing.LineStyle(0.5, 0xE6E6E6);
    drawing.BeginFill(0xFFFFFF, 0.4);
    drawing.Circle(0, 0, InputPoint::radius);
    drawing.EndFill();
    drawing.MoveTo(-InputPoint::crossSize, 0);
    drawing.LineTo(InputPoint::crossSize, 0);
    drawing.MoveTo(0, -InputPoint::crossSize);
    drawing.LineTo(0, InputPoint::crossSize);
    mark->SetTouchable(false);
    return mark;
}

} // namespace

InputPoint::InputPoint(Point position, int id)
    : id(id)
    , x(position.x)
    , y(position.y)
    , last_x(x)
    , last_y(y)
    , shape(debug ? NewMark() : nullptr)
{
    SetPosition(position);
}

void InputPoint::EndManually()
{
    if (!manually_ended && (IsUp() || IsDeleted())) // its release has already arrived
        up_event = true;
    state = STATE_FORCE_END;
    manually_ended = true;
}

void InputPoint::SetPosition(double new_x, double new_y)
{
    x = new_x;
    y = new_y;
    if (shape)
        shape->SetPosition(x, y);
}

void InputPoint::Prepare()
{
    dx = x - last_x;
    dy = y - last_y;
    delta_distance = Point{dx, dy}.Length();
    distance += delta_distance;
}

} // namespace Velm
