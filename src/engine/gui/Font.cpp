#include "engine/gui/Font.h"

#include "engine/content/Content.h"
#include "engine/content/Fields.h"
#include "engine/gui/DesktopFonts.h"
#include "engine/gui/LetterPicture.h"
#include "engine/object/Frame.h"
#include "engine/picture/Screen.h"

#include <bit>
#include <ft2build.h>
#include FT_FREETYPE_H
#include <hb-ft.h>
#include <hb.h>
#include <set>

namespace engine {

FIELDS(Font, files, lineHeight, raise, replacement)

namespace {

constexpr const char* Folder = "/usr/share/fonts/truetype/";
constexpr int PixelSize = 52;
constexpr int PictureWidth = 1024;
constexpr int HighestPicture = 4096;

struct Library {
    Library() { FT_Init_FreeType(&library); }
    ~Library() { FT_Done_FreeType(library); }
    FT_Library library;
};
FT_Library Library()
{
    static struct Library library;
    return library.library;
}

// Letters are put in rows from the bottom up.
struct GlyphPicture {
    Ref<Texture> texture;
    int x = 1, y = 1, rowHeight = 0;
    bool isFull = false;
    // Grows when the picture begins anew: glyphs from before that have lost their places.
    int edition = 0;
};
PerGame<GlyphPicture> s_picture;

Image EmptyPicture(int height)
{
    return {PictureWidth, height, std::vector<uint8_t>(size_t(PictureWidth * height) * 4)};
}

Rect PutIntoPicture(const LetterPicture& letter)
{
    GlyphPicture& picture = *s_picture;
    Texture& texture = Font::Picture();
    if (texture.Height() == 0)
        texture.SetImage(EmptyPicture(PictureWidth));
    int width = letter.width, height = letter.height;
    if (picture.x + width + 1 > PictureWidth) {
        picture.x = 1;
        picture.y += picture.rowHeight + 1;
        picture.rowHeight = 0;
    }
    if (picture.y + height + 1 > texture.Height()) {
        picture.isFull = true;
        return {};
    }
    Image image{width, height, std::vector<uint8_t>(letter.pixels.size() * 4, 255)};
    for (size_t i = 0; i < letter.pixels.size(); i++)
        image.pixels[i * 4 + 3] = letter.pixels[i];
    texture.SetPart(picture.x, picture.y, image);
    float across = 1.0f / PictureWidth, up = 1 / float(texture.Height());
    Rect uv{float(picture.x) * across, float(picture.y) * up, float(width) * across, float(height) * up};
    picture.x += width + 1;
    picture.rowHeight = std::max(picture.rowHeight, height);
    return uv;
}

// Empties a full picture, and makes it larger while it may grow. Only letters that are still in use come back.
void GrowPicture()
{
    GlyphPicture& picture = *s_picture;
    if (!picture.isFull)
        return;
    picture.texture->SetImage(EmptyPicture(std::min(picture.texture->Height() * 2, HighestPicture)));
    picture = {.texture = picture.texture, .edition = picture.edition + 1};
    Font::Changed.Raise();
}

const FrameJoin s_grow{Stage::End, 0, GrowPicture};

} // namespace

struct Font::Faces {
    ~Faces()
    {
        for (hb_font_t* shaper : shapers)
            hb_font_destroy(shaper);
        for (FT_Face face : faces)
            FT_Done_Face(face);
        hb_buffer_destroy(buffer);
    }
    bool Add(const std::string& file, int index)
    {
        FT_Face face;
        if (FT_New_Face(Library(), file.c_str(), index, &face) != 0)
            return false;
        FT_Set_Pixel_Sizes(face, 0, PixelSize);
        faces.push_back(face);
        shapers.push_back(hb_ft_font_create(face, nullptr));
        return true;
    }
    // Names of other players may have letters that none of the font's own files knows. A player with such friends most
    // likely has a font for them on his desktop. It goes behind the others.
    bool Borrow(uint32_t letter)
    {
        constexpr size_t MostFaces = 64;
        if (faces.size() >= MostFaces || !asked.insert(letter).second)
            return false;
        auto file = FindDesktopFont(letter);
        return file && Add(file->path, file->index);
    }
    std::vector<FT_Face> faces;
    std::vector<hb_font_t*> shapers;
    hb_buffer_t* buffer = hb_buffer_create();
    std::map<std::pair<int, uint32_t>, Glyph> glyphs;
    // Letters that none of the files had. The desktop is asked only once for each.
    std::set<uint32_t> asked;
    int edition = 0;
};

Font::~Font() = default;

const Font& Font::Effective() const { return replacement ? replacement->Effective() : *this; }

Texture& Font::Picture()
{
    GlyphPicture& picture = *s_picture;
    if (!picture.texture) {
        picture.texture = &Content::MakeAsset<Texture>();
        picture.texture->repeats = false;
    }
    return *picture.texture;
}

Font::Faces& Font::Load() const
{
    if (m_faces)
        return *m_faces;
    m_faces = std::make_unique<Faces>();
    for (const std::string& file : files)
        if (!m_faces->Add(Folder + file, 0))
            Content::Complain(Concat("The font ", Folder, file, " can't be read"));
    if (m_faces->faces.empty())
        throw std::runtime_error(Concat(Address(), " has no font that can be read"));
    return *m_faces;
}

namespace {

struct CodePoint {
    uint32_t value;
    size_t length;
};

CodePoint ReadCodePoint(std::string_view text, size_t at)
{
    auto byte = [&](size_t i) { return uint32_t(static_cast<unsigned char>(text[i])); };
    size_t length = byte(at) < 0xc0 ? 1 : byte(at) < 0xe0 ? 2 : byte(at) < 0xf0 ? 3 : 4;
    length = std::min(length, text.size() - at);
    uint32_t value = length == 1 ? byte(at) : byte(at) & (0xffu >> (length + 1));
    for (size_t i = 1; i < length; i++)
        value = value << 6 | (byte(at + i) & 0x3f);
    return {value, length};
}

} // namespace

// Letters that go together because one face knows them: the whole word where that is possible.
std::vector<Font::Run>& Font::SplitByFace(std::string_view word) const
{
    Faces& faces = Load();
    const std::vector<hb_font_t*>& shapers = faces.shapers;
    static std::vector<Run> runs;
    runs.clear();
    uint64_t knowAll = ~0ull;
    for (size_t at = 0; at < word.size();) {
        auto [letter, length] = ReadCodePoint(word, at);
        uint64_t know = 0;
        for (size_t face = 0; face < shapers.size(); face++) {
            hb_codepoint_t glyph;
            if (letter < 32 || hb_font_get_nominal_glyph(shapers[face], letter, &glyph))
                know |= 1ull << face;
        }
        // The borrowed font may know earlier letters of the word, too. Without a new start the word would look
        // different the next time.
        if (know == 0 && faces.Borrow(letter))
            return SplitByFace(word);
        knowAll &= know;
        // What nobody knows, and accents, stay with what they follow.
        bool goesOn = !runs.empty() && (know == 0 || know >> runs.back().face & 1);
        if (!goesOn)
            runs.push_back({at, 0, know ? std::countr_zero(know) : 0});
        runs.back().length += length;
        at += length;
    }
    if (knowAll && !runs.empty())
        runs.assign(1, {0, word.size(), std::countr_zero(knowAll)});
    return runs;
}

// The game's fonts have no digits of one width among their features.
static int AdvanceOfZero(hb_font_t* shaper)
{
    hb_codepoint_t glyph = 0;
    hb_font_get_nominal_glyph(shaper, '0', &glyph);
    return hb_font_get_glyph_h_advance(shaper, glyph);
}

float Font::Shape(std::string_view word, bool rightToLeft, std::vector<Placed>& placed, bool evenDigits) const
{
    Faces& faces = Load();
    std::vector<Run>& runs = SplitByFace(word);
    if (rightToLeft)
        std::reverse(runs.begin(), runs.end());
    constexpr float unit = 1.0f / 64 / PixelSize;
    Vec2 pen;
    for (const Run& run : runs) {
        hb_buffer_reset(faces.buffer);
        hb_buffer_add_utf8(faces.buffer, word.data(), int(word.size()), unsigned(run.start), int(run.length));
        hb_buffer_guess_segment_properties(faces.buffer);
        hb_buffer_set_direction(faces.buffer, rightToLeft ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
        hb_font_t* shaper = faces.shapers[size_t(run.face)];
        hb_shape(shaper, faces.buffer, nullptr, 0);
        unsigned count;
        const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(faces.buffer, &count);
        const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(faces.buffer, &count);
        for (unsigned i = 0; i < count; i++) {
            char letter = word[infos[i].cluster];
            int own = positions[i].x_advance;
            int advance = evenDigits && letter >= '0' && letter <= '9' ? AdvanceOfZero(shaper) : own;
            Vec2 offset{float(positions[i].x_offset) + float(advance - own) / 2, float(positions[i].y_offset)};
            placed.push_back({infos[i].codepoint, run.face, pen + offset * unit, infos[i].cluster});
            pen.x += float(advance) * unit;
        }
    }
    return pen.x;
}

const Glyph& Font::Find(const Placed& placed) const
{
    Faces& faces = Load();
    if (std::exchange(faces.edition, s_picture->edition) != s_picture->edition)
        faces.glyphs.clear();
    auto [glyph, isNew] = faces.glyphs.try_emplace({placed.face, placed.glyph});
    if (!isNew || !Screen::IsDrawn())
        return glyph->second;
    FT_Face face = faces.faces[size_t(placed.face)];
    if (FT_Load_Glyph(face, placed.glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0)
        return glyph->second;
    LetterPicture letter = DrawLetter(face->glyph->outline);
    if (letter.pixels.empty())
        return glyph->second;
    constexpr float unit = 1.0f / PixelSize;
    glyph->second.area = {float(letter.left) * unit, float(letter.bottom) * unit, float(letter.width) * unit,
                          float(letter.height) * unit};
    glyph->second.uv = PutIntoPicture(letter);
    return glyph->second;
}

} // namespace engine
