#pragma once

#include "ads/Ads/AdService.h"

namespace Velm::Kivoro
{

class AirKivoro;
struct AirKivoroEvent;

/// The maker's own ad network, Dravik. Its library loads ads by type, not by key, and its panel ad is the
/// promotion panel of the game window.
class KivoroWrapper : public AdService
{
public:
    /// Throws on a device without the library.
    KivoroWrapper();

    void SetData(const Runtime::Xml& network) override;
    void Init() override;
    bool ShowAd() override;
    void HidePanelAd() override;

    std::string app_id = "default";
    std::string security_token = "default"; // never logged

protected:
    ~KivoroWrapper() override;

private:
    void AddedLocation(AdLocation& location) override;
    bool LoadAd(AdData& ad) override;

    void SetUpCaching();
    void SetUpCapping();
    bool ShowFullScreen(const std::string& type, bool (AirKivoro::*show)());

    void OnEvent(AirKivoroEvent& event);
    void Loaded(const std::string& type);
    void Opened(const std::string& type);
    void Ended(const std::string& type);

    const Runtime::Ref<AirKivoro> dravik;
    std::string type_showing;  // of the full-screen ad on the screen; empty while there is none
    bool is_completed = false; // that ad has earned its reward
};

} // namespace Velm::Kivoro
