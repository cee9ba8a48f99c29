#include "Textures.h"

#include "runtime/picture/Picture.h"
#include "runtime/picture/PictureReader.h"
#include "runtime/picture/Pixels.h"
#include "runtime/picture/ShownPicture.h"

#include <SDL_opengles2.h>
#include <algorithm>
#include <utility>

namespace Runtime
{

using Pixels::Halved;

namespace
{

constexpr int SHEET_SIDE = 1024; // a single picture keeps its whole sheet in memory
constexpr int MAX_SIDE_ON_SHEET = 512;
/// Larger pictures would waste much of a sheet, and an extra draw call is cheap compared with their pixels.
constexpr int MAX_PIXELS_ON_SHEET = 300 * 300;
/// A large picture is uploaded in strips, because touching newly allocated memory costs more than converting
/// it.
constexpr int PIXELS_IN_STRIP = 128 << 10;
/// How often a picture is halved at most to save memory. That leaves a sixteenth of its pixels.
constexpr int MOST_SAVING_HALVINGS = 2;

uint64_t BytesOf(int width, int height, int halvings = 0)
{
    return uint64_t(Halved(width, halvings)) * Halved(height, halvings) * sizeof(uint32_t);
}

/// Returns the picture's own pixels for a part that needs no conversion, as with most backdrops; else null.
const uint32_t* OpaqueRows(const Picture& picture, const Area& part, int halvings)
{
    if (halvings > 0 || part.width != picture.Width() || Texture::Format() == GL_RGBA)
        return nullptr;
    const uint32_t* rows = picture.Data() + size_t(part.y) * part.width;
    return Pixels::AreOpaque(rows, part.width * part.height) ? rows : nullptr;
}

void SendAsTheyAre(const Texture& texture, const Area& area, const uint32_t* pixels)
{
    glBindTexture(GL_TEXTURE_2D, texture.name);
    glTexSubImage2D(GL_TEXTURE_2D, 0, area.x, area.y, area.width, area.height, Texture::Format(),
                    GL_UNSIGNED_BYTE, pixels);
}

/// Returns null if there is no sheet.
const Texture* OldestSheet(const std::vector<std::unique_ptr<Texture>>& textures)
{
    const auto found =
        std::ranges::find_if(textures, [](const auto& each) { return each->room.has_value(); });
    return found == textures.end() ? nullptr : found->get();
}

Area WithBorder(const Area& area)
{
    return {area.x - 1, area.y - 1, area.width + 2, area.height + 2};
}

/// Adds a border of one pixel that repeats the outermost pixels.
std::vector<uint32_t> AddBorder(const std::vector<uint32_t>& pixels, int width, int height)
{
    std::vector<uint32_t> bordered;
    bordered.reserve(size_t(width + 2) * (height + 2));
    for (int y = -1; y <= height; y++) {
        const uint32_t* row = &pixels[size_t(std::clamp(y, 0, height - 1)) * width];
        bordered.push_back(row[0]);
        bordered.insert(bordered.end(), row, row + width);
        bordered.push_back(row[width - 1]);
    }
    return bordered;
}

} // namespace

struct Textures::Copy : Picture::Copies
{
    explicit Copy(const std::shared_ptr<Textures>& owner)
        : owner(owner)
    {
        owner->copies.insert(this);
    }
    ~Copy() override
    {
        Release();
        if (const std::shared_ptr<Textures> textures = owner.lock())
            textures->copies.erase(this);
    }

    void Release()
    {
        if (const std::shared_ptr<Textures> textures = owner.lock())
            textures->released.insert(textures->released.end(), placed.begin(), placed.end());
        placed.clear();
    }

    Placed* Find(int halvings)
    {
        for (Placed& each : placed)
            if (each.halvings == halvings)
                return &each;
        return nullptr;
    }

    std::weak_ptr<Textures> owner; // expired once the context is gone
    std::vector<Placed> placed;
    bool is_alone = false;  // never on a sheet
    bool has_pixels = true; // false for a `ShownPicture`, which must be decoded for each upload
};

Textures::Textures()
{
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &max_side);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
}

const Placed& Textures::Get(Picture& picture, int halvings)
{
    auto* copy = static_cast<Copy*>(picture.texture.get());
    if (!copy || copy->owner.lock().get() != this) {
        picture.texture = std::make_unique<Copy>(shared_from_this());
        copy = static_cast<Copy*>(picture.texture.get());
        picture.changed = {};
    }
    if (!picture.changed.IsEmpty())
        Update(picture, *copy);
    halvings = Fitting(picture.Width(), picture.Height(), halvings, *copy);
    if (Placed* placed = copy->Find(halvings))
        return Use(*placed);
    MakeRoom(BytesOf(picture.Width(), picture.Height(), halvings));
    copy->placed.push_back(Place(picture, halvings, copy->is_alone));
    return Use(copy->placed.back());
}

const Placed& Textures::Get(ShownPicture& picture, int halvings)
{
    auto* copy = static_cast<Copy*>(picture.texture.get());
    if (copy && copy->owner.lock().get() == this)
        if (Placed* placed = copy->Find(Fitting(picture.Width(), picture.Height(), halvings, *copy)))
            return Use(*placed);
    // Lend the copy to the temporary pixels, just long enough to add to it.
    const Ref<Picture> pixels = picture.Pixels();
    picture.LetGoOfPixels();
    pixels->texture.swap(picture.texture);
    const Placed& placed = Get(*pixels, halvings);
    pixels->texture.swap(picture.texture);
    static_cast<Copy&>(*picture.texture).has_pixels = false;
    return placed;
}

int Textures::Fitting(int width, int height, int halvings, Copy& copy) const
{
    while (Halved(std::max(width, height), halvings) > max_side)
        halvings++;
    for (const int most = halvings + MOST_SAVING_HALVINGS; halvings < most; halvings++) {
        const Placed* placed = copy.Find(halvings);
        const bool is_counted = placed && placed->frame == frame;
        if (is_counted || frame_bytes + BytesOf(width, height, halvings) <= frame_limit)
            break;
    }
    return halvings;
}

const Placed& Textures::Use(Placed& placed)
{
    if (std::exchange(placed.frame, frame) != frame)
        frame_bytes += BytesOf(placed.area.width, placed.area.height);
    return placed;
}

void Textures::MakeRoom(uint64_t bytes)
{
    if (all_bytes + bytes <= limit)
        return;
    for (Copy* copy : copies)
        std::erase_if(copy->placed, [this](const Placed& placed) {
            if (placed.frame == frame)
                return false;
            Free(placed);
            return true;
        });
}

void Textures::Update(Picture& picture, Copy& copy)
{
    const Area changed = Area::Around(picture.changed);
    picture.changed = {};
    // A picture that changes once may change in every frame. Many GPUs then copy its whole texture, so move
    // it off its sheet.
    if (std::any_of(copy.placed.begin(), copy.placed.end(),
                    [](const Placed& placed) { return placed.texture->room; }))
        copy.Release();
    copy.is_alone = true;
    for (Placed& placed : copy.placed) {
        const int times = placed.halvings, left = changed.x >> times, top = changed.y >> times;
        const Area part = {left, top, Halved(changed.Right(), times) - left,
                           Halved(changed.Bottom(), times) - top};
        const bool is_whole = part.width == placed.area.width && part.height == placed.area.height;
        const bool opaque = Upload(picture, placed, part);
        placed.opaque = opaque && (placed.opaque || is_whole);
    }
}

Placed Textures::Place(const Picture& picture, int halvings, bool is_alone)
{
    Placed placed;
    placed.halvings = halvings;
    placed.area = {0, 0, Halved(picture.Width(), halvings), Halved(picture.Height(), halvings)};
    if (!is_alone && std::max(placed.area.width, placed.area.height) <= MAX_SIDE_ON_SHEET &&
        placed.area.width * placed.area.height <= MAX_PIXELS_ON_SHEET)
        PlaceOnSheet(placed);
    else
        placed.texture = &NewTexture(placed.area.width, placed.area.height);
    all_bytes += BytesOf(placed.area.width, placed.area.height);
    placed.opaque = Upload(picture, placed, {0, 0, placed.area.width, placed.area.height});
    return placed;
}

void Textures::PlaceOnSheet(Placed& placed)
{
    const int width = placed.area.width + 2, height = placed.area.height + 2;
    Area area;
    for (const std::unique_ptr<Texture>& texture : textures) {
        if (!texture->room)
            continue;
        placed.texture = texture.get();
        area = texture->room->Take(width, height);
        if (!area.IsEmpty())
            break;
    }
    if (area.IsEmpty()) {
        const int side = std::min(SHEET_SIDE, max_side);
        placed.texture = &NewTexture(side, side);
        placed.texture->room.emplace(side, side);
        area = placed.texture->room->Take(width, height);
    }
    placed.area.x = area.x + 1;
    placed.area.y = area.y + 1;
}

bool Textures::Upload(const Picture& picture, const Placed& placed, const Area& part)
{
    bool opaque = true;
    if (placed.texture->room) {
        // Filtering reads one pixel beyond the picture.
        auto pixels = AddBorder(ReadHalved(picture, part, placed.halvings, opaque), part.width, part.height);
        Send(*placed.texture, WithBorder(placed.area), pixels);
        return opaque;
    }
    const int rows =
        std::max(1, (PIXELS_IN_STRIP >> 2 * std::min(placed.halvings, 8)) / std::max(1, part.width));
    for (int y = part.y; y < part.Bottom(); y += rows) {
        const Area strip = {part.x, y, part.width, std::min(rows, part.Bottom() - y)};
        if (const uint32_t* rows_as_they_are = OpaqueRows(picture, strip, placed.halvings)) {
            SendAsTheyAre(*placed.texture, strip, rows_as_they_are);
            continue;
        }
        auto pixels = ReadHalved(picture, strip, placed.halvings, opaque);
        Send(*placed.texture, strip, pixels);
    }
    return opaque;
}

void Textures::Send(const Texture& texture, const Area& area, std::vector<uint32_t>& pixels) const
{
    if (Texture::Format() == GL_RGBA)
        for (uint32_t& pixel : pixels)
            pixel = (pixel & 0xFF00FF00) | (pixel >> 16 & 0xFF) | (pixel & 0xFF) << 16;
    SendAsTheyAre(texture, area, pixels.data());
}

Texture& Textures::NewTexture(int width, int height)
{
    return *textures.emplace_back(std::make_unique<Texture>(Texture::Make(width, height)));
}

void Textures::BeginFrame()
{
    for (const Placed& placed : released)
        Free(placed);
    released.clear();
    frame++;
    frame_bytes = 0;
}

void Textures::MergeSheets()
{
    constexpr int MOST_PIXELS = SHEET_SIDE * SHEET_SIDE / 2; // so many fit on one sheet, gaps included
    int64_t pixels = 0;
    for (const Copy* copy : copies)
        for (const Placed& placed : copy->placed)
            pixels += placed.texture->room ? placed.area.width * placed.area.height : 0;
    if (pixels > MOST_PIXELS)
        return;
    const Texture* const kept = OldestSheet(textures);
    const auto drop = [this](Copy& copy, const auto& goes) {
        std::erase_if(copy.placed, [&](const Placed& placed) {
            if (!goes(*placed.texture))
                return false;
            Free(placed);
            return true;
        });
    };
    for (Copy* copy : copies)
        drop(*copy, [&](const Texture& texture) { return texture.room && &texture != kept; });
    // What is left lies scattered over the sheet and leaves no room for larger pictures. So whatever is quick
    // to upload again is packed anew.
    for (Copy* copy : copies)
        if (copy->has_pixels)
            drop(*copy, [&](const Texture& texture) { return &texture == kept; });
}

void Textures::Free(const Placed& placed)
{
    all_bytes -= BytesOf(placed.area.width, placed.area.height);
    Texture& texture = *placed.texture;
    if (texture.room) {
        texture.room->Give(WithBorder(placed.area));
        if (!texture.room->IsEmpty() || &texture == OldestSheet(textures))
            return; // the oldest sheet is filled first, so it is needed again at once
    }
    glDeleteTextures(1, &texture.name);
    textures.erase(std::find_if(textures.begin(), textures.end(),
                                [&](const auto& other) { return other.get() == &texture; }));
}

} // namespace Runtime
