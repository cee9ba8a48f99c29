/*
 * Equal markup passed to `VectorArt::FromSvg` shares one object while it exists, and parsing waits
 * until bounds or a picture are needed.
 */
#pragma once

#include "runtime/picture/VectorArt.h"

#include <memory>
#include <string>
#include <unordered_map>

typedef struct _RsvgHandle RsvgHandle;

namespace Runtime
{

/// Vector art from SVG markup.
class SvgArt : public VectorArt
{
public:
    explicit SvgArt(std::string_view markup);

    Rect Bounds() const override;

protected:
    ~SvgArt() override;
    void Render(cairo_t* context, bool coverage) override;
    bool IsFlat() const override;

private:
    friend class VectorArt;
    class Document;

    static std::unordered_map<std::string_view, SvgArt*>& Shared();

    const Document& Parsed() const;

    // Must not change, because the key in `Shared` points into it.
    std::string markup;
    mutable std::unique_ptr<Document> document;
};

} // namespace Runtime
