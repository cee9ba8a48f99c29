/*
 * Turns the four columns of the collision settings into transparent shapes, one for each row that
 * has a usable size.
 */
#include "framework/ObjectKinds/PlayObjWithCollider.h"

#include "core/Configuration/Config.h"

#include "runtime/base/Numbers.h"
#include "runtime/picture/Drawing.h"

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

constexpr const char* ITEMS[] = {"area_x", "area_y", "area_w", "area_h"};
constexpr uint32_t AREA_COLOUR = 0xFFCC00;

} // namespace

void PlayObjWithCollider::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    for (size_t item = 0; item < collision_data.size(); item++)
        collision_data[item] = settings->GetValuesArray("collision_area", ITEMS[item]);

    for (size_t row = 0; row < collision_data[0].size(); row++) {
        const auto number = [&](size_t item) {
            // A missing or unreadable number counts as 0, so a row without a width or height is
            // skipped by the test below.
            return Numbers::Or(Numbers::LeadingReal(collision_data[item][row].value_or("")), 0);
        };
        if (number(2) < 1 || number(3) < 1)
            continue;
        const Point size = Point{number(2), number(3)} * Config::global_assets_scale;
        // The settings give the centre, but drawing needs the corner. At scale 1 a centre of (50,
        // 40) and a size of 20 x 10 give the corner (40, 35).
        const Point corner = Point{number(0), number(1)} * Config::global_assets_scale - size * 0.5;
        const auto area = Make<Shape>();
        area->GetDrawing().BeginFill(AREA_COLOUR);
        area->GetDrawing().Rectangle(corner.x, corner.y, size.x, size.y);
        area->GetDrawing().EndFill();
        area->SetAlpha(0);
        Add(area);
        collision_area.push_back(area);
    }
}

} // namespace Velm::Kivoro
