#pragma once

#include "runtime/base/Signal.h"

#include <string>

namespace Runtime
{
class DisplayObject;
class Request;
} // namespace Runtime

namespace Velm
{
class ImageLoader;
class InputPoint;
class PictureAllowance;
} // namespace Velm

/// What the hub's game list and the in-game panel both need.
namespace Velm::Promo
{

/// A touch that has travelled this far or more is a scroll, not a tap on a tile or a banner.
constexpr double TAP_DISTANCE = 10;

constexpr size_t MOST_APPS = 500; // of a list from a server; the rest is left out

/// Returns a loader for a picture of one of the lists. All their pictures share `picture_allowance`.
Runtime::Ref<ImageLoader> NewPictureLoader();
/// The same for an icon. It keeps at least twice the pixels of its usual size on the page.
Runtime::Ref<ImageLoader> NewIconLoader();
extern PictureAllowance picture_allowance;

// Toasts
constexpr const char* TEXT_SLOW_LOAD = "Loading is taking a bit longer. Please wait.";
constexpr const char* TEXT_WENT_WRONG = "Sorry, something went wrong. Try again later.";

/// Scales a picture evenly, from its own size, so that it just fits into a box. Its place is left as it is.
void FitPicture(Runtime::DisplayObject& picture, double box_width, double box_height);

/// Returns an http or https address unchanged and "" for any other, which every loader reports as a failed
/// load. Addresses from downloaded lists pass here, since the loaders would also read local files.
std::string WebOnly(const std::string& address);

/// Starts a GET of an http or https address. Any other address fails in a later frame.
Runtime::Ref<Runtime::Request> Fetch(const std::string& address,
                                     const Runtime::Callback<Runtime::Request&>& on_complete,
                                     const Runtime::Callback<Runtime::Request&>& on_error);

/// Returns true if the game runs inside a web page, from where it can reach only the maker's own server.
bool RunsInWebPage();

/// Changes the address of a store's screenshot so that it names the size for this device, whose size class is
/// `size_name`. Inside a web page the result leads through the maker's API at `base_url`.
std::string StoreScreenshot(std::string address, const std::string& size_name, const std::string& base_url);

/// Returns how far a list scrolls vertically in this frame. It follows `touch`, and coasts on at `speed`
/// (units a second) afterwards. Side effects: updates `speed`, and sets `touch` to null once it has ended.
double ScrollStep(Runtime::Ref<InputPoint>& touch, double& speed, double dt);

void PlayClickSound(); // the buttons' own, when there is one

} // namespace Velm::Promo
