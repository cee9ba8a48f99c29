#pragma once

#include "hub/Document.h"
#include "showroom/Room.h"

namespace Showroom
{

/// The showroom's document: it has the services and the frame loop of the hub's, and shows one room.
class RoomDocument : public Velm::Document
{
public:
    explicit RoomDocument(const Runtime::Ref<Room>& room);

private:
    void UpdateWindows(double dt) override;
    void ActivateWindows() override { room->Activate(); }
    void DeactivateWindows() override { room->Deactivate(); }
    void ResizeWindows() override { room->Resized(); }
    std::string DescribeState() const override { return "Showroom: an error has ended a frame step"; }

    const Runtime::Ref<Room> room;
    bool is_open = false;
};

} // namespace Showroom
