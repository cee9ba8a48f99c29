#pragma once

#include "framework/ObjectKinds/EndlessRow.h"

#include "runtime/data/Xml.h"
#include "runtime/display/Container.h"

namespace Velm::Kivoro
{

class Resource;

/// Tiles of one picture that cover the screen and scroll endlessly. This is the base class of `ScrollImage`
/// and `ScrollVertical`.
class ScrollStrip : public Runtime::Object
{
public:
    bool created = false; // the tiles have been created
    std::vector<Runtime::Ref<Runtime::DisplayObject>> images;
    double pos_x = 0; // position of the first tile
    double pos_y = 0;
    int img_size = 0;       // distance from one tile to the next
    bool z_index_0 = false; // add the tiles behind the container's other children

protected:
    explicit ScrollStrip(bool horizontal) { row.horizontal = horizontal; }

    /// Creates tiles that are scaled like a scene's background.
    void CreateBackground(const Runtime::Ref<Resource>& resource, Runtime::Container& container);
    /// Creates tiles from the image and transform of an `object` element.
    void CreateFromXML(const Runtime::Xml& xml, Runtime::Container& container);
    void Move(double distance, bool backwards);

private:
    struct Look
    {
        Runtime::Point scale;
        double rotation = 0;
        double opacity = 1;
        bool centred = false; // centred vertically
    };
    void CreateTiles(Resource& resource, const Runtime::Ref<Runtime::DisplayObject>& first, const Look& look,
                     Runtime::Container& container);
    double& Lead() { return row.horizontal ? pos_x : pos_y; }
    double Border() const;
    double Screen() const;

    EndlessRow row;
};

/// A strip from left to right: the background or the ground of a runner.
class ScrollImage : public ScrollStrip
{
public:
    ScrollImage()
        : ScrollStrip(true)
    {
    }

    void InitWithBackground(const Runtime::Ref<Resource>& resource,
                            const Runtime::Ref<Runtime::Container>& container)
    {
        CreateBackground(resource, *container);
    }
    void InitWithXML(const Runtime::Xml& xml, const Runtime::Ref<Runtime::Container>& container)
    {
        CreateFromXML(xml, *container);
    }
    void Update(double dx) { Move(dx, dx >= 0); }
};

/// A strip from top to bottom.
class ScrollVertical : public ScrollStrip
{
public:
    ScrollVertical()
        : ScrollStrip(false)
    {
    }

    void InitWithBackground(const Runtime::Ref<Resource>& resource,
                            const Runtime::Ref<Runtime::Container>& container, double x)
    {
        pos_x = x;
        CreateBackground(resource, *container);
    }
    void InitWithXML(const Runtime::Xml& xml, const Runtime::Ref<Runtime::Container>& container)
    {
        CreateFromXML(xml, *container);
    }
    void Update(double dy) { Move(dy, dy > 0); }
};

/// Returns the scale at which a picture covers the whole design area.
double CoverScale(const Runtime::DisplayObject& picture);

} // namespace Velm::Kivoro
