/*
 * Fills lanes with evenly spaced copies of a picture and keeps them going while the map scrolls.
 * Init builds the lanes, and UpdateScroll moves every object and adds up the distance. Once that
 * exceeds a limit, Manage looks for the outermost visible objects of each lane and puts their ring
 * neighbours next to them.
 */
#include "hub/MapTemplate/PlayForegroundObjects.h"

#include "core/Storage/Data.h"
#include "hub/AppData/MapValues.h"
#include "hub/MapTemplate/IconRow.h"
#include "hub/Resources/ResourceList.h"

#include <cmath>

namespace Velm::Bumbleglen
{

using namespace Runtime;
using Kind = PlayForegroundObject;
using Lane = PlayForegroundObjects::Lane;

namespace
{

constexpr int SPARE_OBJECTS = 3; // per lane, in addition to those that fill the design space

Lane NewLane(int sub_type, const Ref<MapPicture>& picture, Container& layer, double width, double overlap,
             double first_x)
{
    // Neighbours stand closer than their width by the overlap: a building 200 wide gets a spacing
    // of 200 - 30 = 170.
    Lane lane = {{}, width - overlap};
    const int count = int(std::ceil(Data::default_width / width)) + SPARE_OBJECTS;
    for (int i = 0; i < count; i++) {
        const auto object = lane.objects.emplace_back(Make<PlayForegroundObject>(sub_type, picture));
        object->MoveTo(first_x + i * lane.spacing);
        layer.Add(object);
    }
    return lane;
}

void Manage(Lane& lane)
{
    const auto& objects = lane.objects;
    const int count = int(objects.size());
    int first = -1, last = -1;
    for (int i = 0; i < count; i++) {
        if (!objects[i]->IsOnScreen(-Data::border_x, Data::default_width + Data::border_x))
            continue;
        // The ring's start can be anywhere on the screen, so the outermost objects are found by
        // position and not by index.
        if (first < 0 || objects[i]->X() < objects[first]->X())
            first = i;
        if (last < 0 || objects[i]->X() > objects[last]->X())
            last = i;
    }
    // With nothing on the screen there is no object to line up with, so the lane stays as it is.
    if (first < 0)
        return;
    // Only one neighbour per side is placed in a call, so filling a wider gap takes several calls.
    // A neighbour that is already there just gets the same place again.
    objects[(first + count - 1) % count]->MoveTo(objects[first]->X() - lane.spacing);
    objects[(last + 1) % count]->MoveTo(objects[last]->X() + lane.spacing);
}

} // namespace

void PlayForegroundObjects::Init(const Value& entries, Container& skylane, Container& ground)
{
    for (const Value& entry : entries.Items()) {
        const int type = ReadInteger(entry["type"]);
        const int sub_type = ReadInteger(entry["subtype"]);
        const Ref<MapPicture> picture = ResourceList::GetPicture(entry["res"].Text());
        if (type == Kind::TYPE_BUSHES) {
            constexpr double DISTANCE = IconRow::SLOT_DISTANCE;
            // Bushes are spaced like the icons and move at full speed, so they keep their place
            // between them. The first stands at 475 / 1.3, about 365.
            lanes.push_back(
                NewLane(Kind::SUB_TYPE_BUSH, picture, ground, DISTANCE, 0, DISTANCE / OFFSET_BUSH));
        } else if (type == Kind::TYPE_SKYLANE &&
                   (sub_type == Kind::SUB_TYPE_BUILDING || sub_type == Kind::SUB_TYPE_CLOUD)) {
            const double width = picture ? picture->width / 2.0 : 0;
            const double overlap = sub_type == Kind::SUB_TYPE_BUILDING ? OFFSET_BUILDING : OFFSET_CLOUD;
            // This keeps the spacing above zero, and also the width by which NewLane divides.
            if (width > overlap)
                lanes.push_back(NewLane(sub_type, picture, skylane, width, overlap, 0));
        }
    }
}

void PlayForegroundObjects::UpdateScroll(double scroll_x)
{
    for (const Lane& lane : lanes)
        for (const auto& object : lane.objects)
            object->UpdatePosition(scroll_x);
    scroll_diff += scroll_x;
    // Steps are added with their sign, so moves back and forth cancel out. Two steps of 60 make
    // 120, which triggers the check, and the count starts again from 0.
    if (std::abs(scroll_diff) > MANAGE_DISTANCE) {
        ManageObjects();
        scroll_diff = 0;
    }
}

void PlayForegroundObjects::ManageObjects()
{
    for (Lane& lane : lanes)
        Manage(lane);
}

} // namespace Velm::Bumbleglen
