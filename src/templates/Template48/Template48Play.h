#pragma once

#include "framework/Scene/Lives.h"
#include "framework/Scene/TemplatePlay.h"
#include "framework/Scene/TimeLimit.h"
#include "templates/Template48/Template48Bin.h"
#include "templates/Template48/Template48Menu.h"
#include "templates/Template48/Template48Order.h"
#include "templates/Template48/Template48Service.h"
#include "templates/Template48/Template48Stack.h"

namespace Velm::Kivoro
{

/// The settings of a restaurant.
struct Template48Options
{
    bool use_links = false;         // an order is one item, and taking it opens that item's scene
    bool decorate_template = false; // an order is one base with up to two decorations
    bool autocomplete = false;      // a stack is judged once it is as large as the order
    bool allow_wrong_order = false;
    bool disable_dragging = false;
    bool disappear_menu_items = false;
    bool play_sound_instantly = false;
    bool show_popup_to_continue = false;
    int clients_amount = 0;
    int min_ingredients = 1;
    int max_ingredients = 1;
    int max_dec_items = 0;
    int coin_value = 0; // these three are the pay for a perfect order
    int exp_value = 0;
    int status_original_amount = 0;
};

/// The restaurant. Clients come one by one, and each shows an order on a card. The child builds it from the
/// items of the menu and is paid by how well it matches. Wrong orders cost lives, and a clock may run out.
///
/// The scene reads the document, routes touches and ends the game. Its five companions play it.
class Template48Play : public TemplatePlay
{
public:
    explicit Template48Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    void RefreshHintActions(const Runtime::Ref<Hint>& hand) override;

    /// Takes a life for a wrong order, and loses the game if it was the last.
    void DecrementLives();
    void RecordCompletion() override;
    void FreezeEnded() override;
    double* GameTime() override { return &time_limit.game_time; }
    void ContinueGame(bool go_on) override;
    void Stop() override;

    Template48Options options;
    Template48Menu menu;
    Template48Order order;
    Template48Stack stack;
    Template48Bin bin;
    Template48Service service;

    Lives lives;
    TimeLimit time_limit;
    const Runtime::Ref<Template48PlayCounter> counter;
    Runtime::Ref<InputPoint> touch; // the finger that has taken food, or null

private:
    void InitGameObject(const Runtime::Xml& xml);
    void ReadSettings();
    void ReadOrderSize();
    bool IsPlayable() const;
    void EndGame();
};

} // namespace Velm::Kivoro
