#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

class Template27Play;

/// One card of the memory game. Its clip turns it over, and its two pictures are fitted into that clip.
class Template27PlayCard : public PlayObj
{
public:
    static constexpr const char* SYMBOL = "Velm.Kivoro.Template27.Template27PlayCard";
    static constexpr double FACE_DOWN_SCALE = 0.5;

    explicit Template27PlayCard(const Runtime::Weak<Template27Play>& scene);

    void Init(const Runtime::Xml& xml) override;
    void SetImage(const Runtime::Ref<Resource>& resource) override { AddImage(resource); }
    bool AddImage(const Runtime::Ref<Resource>& resource);     // the face
    bool AddBackcover(const Runtime::Ref<Resource>& resource); // the back
    void InitPlay();                                           // lays it face down at once

    void TurnUp();
    void TurnDown();
    bool IsClosed() const; // a card that is turning is neither closed nor open
    bool IsOpen() const;
    void SetImageScale(bool front = true);
    void Update(double dt) override;

    /// Whether `object` is the other card of its pair.
    bool IsTargetOf(const Runtime::Ref<PlayObj>& object) override;

    const double default_width;
    const double default_height;
    Runtime::Point start_scale; // face up
    Runtime::Ref<Resource> back_image;
    Runtime::Ref<PlaySound> correct_snd;
    Runtime::Ref<PlaySound> wrong_snd;
    Runtime::Ref<PlaySound> flip_snd;

private:
    void Fit(Resource& resource, Container& side) const;

    const Runtime::Weak<Template27Play> scene;
    const Runtime::Ref<Container> cardCover;
    const Runtime::Ref<Container> cardBack;
};

} // namespace Velm::Kivoro
