#pragma once

#include "framework/Scene/TemplatePlay.h"
#include "templates/Template32/Template32RewardPlay.h"

namespace Velm::Kivoro
{

/// The daily bonus: seven cards, one for each day in a row on which the child comes back. A missed day starts
/// the row again, and the seventh card is repeated. Days turn at midnight UTC.
class Template32Play : public TemplatePlay
{
public:
    static constexpr int DAYS = 7;

    explicit Template32Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    void Stop() override;
    void InitHint(const Runtime::Ref<Hint>& hint) override;
    void RefreshHintActions(const Runtime::Ref<Hint>& hint) override;

    const Runtime::Ref<PlayButton> btn_collect;
    std::vector<Runtime::Ref<Template32RewardPlay>> cards; // day 1 first
    int row = 0;                                           // the index of today's card

private:
    void FindTodaysCard();
    void InitCards(bool display_text);
    void PointOutTodaysCard();
    int RewardOf(int index) const;
    void CollectBonus();

    const int today; // the day on which the scene was created, counted from 1970
    int first_reward = 0;
    std::vector<Runtime::Xml> card_elements;
    Runtime::Ref<PlaySound> collect_sound;
    Runtime::Ref<SettingData> collect_effect;
};

} // namespace Velm::Kivoro
