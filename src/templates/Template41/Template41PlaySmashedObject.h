#pragma once

#include "templates/Template41/Template41PlaySmashObject.h"

namespace Velm::Kivoro
{

/// One half of a sliced object. It flies on, spins and falls out of the screen.
class Template41PlaySmashedObject : public Runtime::Shape
{
public:
    enum Piece
    {
        PIECE_LEFT,
        PIECE_RIGHT
    };

    /// Shows one half of `picture` just where the whole object shows it. `boost` is the finger's movement in
    /// this frame, which pushes the half along.
    Template41PlaySmashedObject(const Template41PlaySmashObject& whole,
                                const Runtime::Ref<Runtime::Picture>& picture, Piece piece,
                                Runtime::Point boost);

    void Update(double dt);
    bool HasFallenOut() const;

private:
    const Piece piece;
    Template41Flight flight;
};

} // namespace Velm::Kivoro
