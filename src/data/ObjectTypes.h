/*
 * Holds the keywords by which scene objects name their type, and turns a keyword into a title to
 * show. The constants are plain character pointers, so compare them with a std::string or by
 * content: `==` between two pointers compares addresses.
 */
#pragma once

#include <string>

namespace Velm::Kivoro
{

/// The kinds of scene objects: the keyword in an object's `type` element.
class ObjectTypes
{
public:
    static constexpr const char* TYPE_IMAGE = "image";
    static constexpr const char* TYPE_GAMEPLAY_OBJECT = "gameplay_obj";
    static constexpr const char* TYPE_CORRECT_OBJECT = "correct_obj";
    static constexpr const char* TYPE_WRONG_OBJECT = "wrong_obj";
    static constexpr const char* TYPE_MOVING_IMAGE = "moving_image";
    static constexpr const char* TYPE_LAYER = "layer";
    static constexpr const char* TYPE_TOOL = "tool";
    static constexpr const char* TYPE_PLAYER = "player";
    static constexpr const char* TYPE_LIVE = "live";
    static constexpr const char* TYPE_BULLET = "bullet";
    static constexpr const char* TYPE_FOREGROUND = "foreground";
    static constexpr const char* TYPE_BUTTON = "button";
    static constexpr const char* TYPE_TARGET = "target";
    static constexpr const char* TYPE_TOOL_PART = "tool_part";
    static constexpr const char* TYPE_MEMORY_CARD = "memory_card";
    static constexpr const char* TYPE_MARKER = "marker";
    static constexpr const char* TYPE_PALETTE = "palette";
    static constexpr const char* TYPE_SMART_OBJECT = "smart_obj";
    static constexpr const char* TYPE_PHOTO_FRAME = "photo_frame";
    static constexpr const char* TYPE_PROGRESS_BAR = "progress_bar";
    // Spelled with "object", unlike "smart_obj" above, so neither keyword is a prefix of the
    // other.
    static constexpr const char* TYPE_SMART_OBJ_WITHOUT_RES = "smart_object_without_new_resource";
    static constexpr const char* TYPE_PREVIEW_OBJECT = "preview_object";
    static constexpr const char* TYPE_GIFT = "gift";
    static constexpr const char* TYPE_STATUS_BAR = "status_bar";
    // The same text as TYPE_PLAYER. Code that tells types apart by keyword can't distinguish the
    // two, and a chain of comparisons reaches only the first of them.
    static constexpr const char* TYPE_PLAYER_OBJ = "player";
    static constexpr const char* TYPE_COLOR_SLIDER = "color_slider";
    static constexpr const char* TYPE_TIMER = "timer";
    static constexpr const char* TYPE_BACKGROUND = "background";
    static constexpr const char* TYPE_COUNTER = "counter";

    // For "image" this looks up the translation key "type_image". A new keyword therefore needs a
    // translation under its prefixed key.
    static std::string GetTitle(const std::string& keyword);
};

} // namespace Velm::Kivoro
