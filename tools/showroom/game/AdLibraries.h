#pragma once

#include "ads/DebugAd/DebugAd.h"

#include "runtime/device/Extension.h"

namespace Showroom
{

/// Takes the place of the native libraries of both ad networks for as long as it lives. They show `DebugAd`
/// and send the status events that the real ones send.
class AdLibraries : public Runtime::Object
{
public:
    /// What becomes of the ads from now on.
    enum class Outcome
    {
        COMPLETED,           // closing the ad counts as having watched it
        CLOSED_EARLY,        // it doesn't
        FAILS_TO_LOAD,       // and one that was loaded before is refused
        FAILS_WHILE_SHOWING, // it breaks down half a second after it has opened
        NEVER_OPENS          // the library accepts it and is never heard from again
    };

    explicit AdLibraries(const Runtime::Ref<Runtime::Container>& stage);

    void SetOutcome(Outcome value);

    const Runtime::Ref<Velm::Kivoro::DebugAd> ad;

protected:
    ~AdLibraries() override;

private:
    class Library;
    class InHouseLibrary;
    class ChartboostLibrary;

    /// The status events of one ad.
    struct Script
    {
        std::vector<std::string> opened, completed, closed, failed;
    };

    bool Show(Library& library, const std::string& type, const std::string& key, Script events);
    void Update(double dt);
    void Closed(bool is_completed);
    void Send(const std::vector<std::string>& codes);

    const Runtime::Weak<Runtime::Container> stage;
    std::function<Runtime::Ref<Runtime::Extension>()> own_in_house, own_chartboost; // the device's
    Outcome outcome = Outcome::COMPLETED;

    // The ad on the screen
    Runtime::Weak<Library> sender;
    std::string key_shown;
    Script script;
    double seconds_shown = 0;
};

} // namespace Showroom
