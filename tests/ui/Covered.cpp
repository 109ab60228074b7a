#include "tests/ui/Covered.h"

#include "engine/gui/Label.h"
#include "engine/gui/Panel.h"
#include "engine/gui/Pictures.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Screen.h"
#include "engine/system/Text.h"
#include "scoring/comments/GUIPiece_Commentator.h"
#include "ui/core/GUIButton.h"
#include "ui/core/GUISelectionMark.h"
#include "ui/core/GUIWorldSpaceLabel.h"
#include "ui/net/GUINotice.h"
#include "ui/run/TrickShotPieces.h"

#include <map>

using namespace vantrel;

namespace {

// A widget, how many squares of it are seen, and how many lie under which other parts.
struct Part {
    const Widget* widget;
    int seen = 0;
    std::map<size_t, int> hidden;
};

// The interface in squares, each of which knows the part that is seen there. Widgets are added in the order in which
// the game draws them. Of texts only the room that they take is known, as letters aren't drawn without a window.
class Mosaic {
public:
    void Add(const Panel& panel, const Widget& widget);
    const std::vector<Part>& Parts() const { return m_parts; }

private:
    // In pixels.
    static constexpr int Size = 2;
    static constexpr size_t Nothing = SIZE_MAX;

    int m_width = Screen::Width() / Size, m_height = Screen::Height() / Size;
    std::vector<size_t> m_squares = std::vector<size_t>(size_t(m_width * m_height), Nothing);
    std::vector<Part> m_parts;
};

bool IsSolid(const SpriteArea& sprite, Vec2 share)
{
    int x = int(sprite.area.x + sprite.area.width * share.x), y = int(sprite.area.y + sprite.area.height * share.y);
    return sprite.texture->Pixels()[(y * sprite.texture->Width() + x) * 4 + 3] > 127;
}

// Passes by itself: the frame around what keys have selected, the commentator's words, notices, and what follows a body
// on the slope.
bool IsPassing(const Widget& widget)
{
    return widget.GetComponentInParents<GUISelectionMark>(true) ||
           widget.GetComponentInParents<GUIPiece_Commentator>(true) || widget.GetComponentInParents<GUINotice>(true) ||
           widget.GetComponentInParents<GUIWorldSpaceLabel>(true) ||
           widget.GetComponentInParents<GUIPiece_GameTrickShotTimer>(true);
}

void Mosaic::Add(const Panel& panel, const Widget& widget)
{
    Rect window{0, 0, float(Screen::Width()), float(Screen::Height())};
    Rect area = Interface::AreaOf(widget.GetObject()).value_or(Rect()), place = widget.LocalRect();
    const auto* label = widget.As<Label>();
    const auto* sprite = widget.As<Sprite>();
    const SpriteArea* picture = sprite ? Atlas::Main()->Find(sprite->SpriteName()) : nullptr;
    if ((!label && !picture && !widget.As<TextureWidget>()) || !area.Overlaps(window) ||
        widget.Alpha() * panel.WholeAlpha() < 0.4f || IsPassing(widget))
        return;
    if (label) {
        // Without the room above and below the letters.
        Vec2 corner = label->Origin(), size = label->PrintedSize();
        float margin = 0.2f * std::min(label->FontSize(), size.y);
        place = {corner.x, corner.y - size.y + margin, size.x, size.y - 2 * margin};
    } else if (area.x < 1 && area.y < 1 && area.Right() > window.width - 1 && area.Top() > window.height - 1) {
        // A shade, which covers all on purpose.
        std::fill(m_squares.begin(), m_squares.end(), Nothing);
        m_parts.clear();
        return;
    }
    size_t self = m_parts.size();
    m_parts.push_back({&widget});
    const Camera& camera = *Interface::GetCamera();
    Rect clip = panel.ClipOn(camera);
    Mat4 toWidget = widget.GetTransform().Matrix().Inverse();
    Vec3 corner = camera.ScreenToWorld({});
    float unit = Interface::PixelSizeAdjustment();
    for (int y = std::max(0, int(area.y) / Size); y < std::min(m_height, int(area.Top()) / Size); y++)
        for (int x = std::max(0, int(area.x) / Size); x < std::min(m_width, int(area.Right()) / Size); x++) {
            Vec2 pixel{(float(x) + 0.5f) * Size, (float(y) + 0.5f) * Size};
            Vec2 at = toWidget.Point(corner + Vec3(pixel) * unit).XY();
            if ((clip.width > 0 && !clip.Contains(pixel)) || !place.Contains(at) ||
                (picture && !IsSolid(*picture, {(at.x - place.x) / place.width, (at.y - place.y) / place.height})))
                continue;
            size_t before = std::exchange(m_squares[size_t(y * m_width + x)], self);
            m_parts[self].seen++;
            if (before != Nothing) {
                m_parts[before].seen--;
                m_parts[before].hidden[self]++;
            }
        }
}

bool IsIn(const Object& object, const Object* root)
{
    const Object* one = &object;
    while (one && one != root)
        one = one->Parent();
    return one;
}

// Whether both are layers of one thing: a button and its sign, or the count that stands beside it.
bool BelongTogether(const Widget& lower, const Widget& upper)
{
    if (lower.As<Label>())
        return false;
    const auto* button = lower.GetComponentInParents<GUIButton>(true);
    const auto* other = upper.GetComponentInParents<GUIButton>(true);
    const Object& thing = button ? button->GetObject() : lower.GetObject();
    return other ? other == button : IsIn(upper.GetObject(), thing.Parent());
}

// These cover things on purpose: what the player has just opened, and the next press closes; the goal that has come
// further, for two seconds; the lines through goals that are reached, and through old prices.
bool IsMeant(const Widget& upper)
{
    std::string path = upper.GetObject().Path();
    for (const char* name : {"/HubPhotos/DeletePopup", "/HubPhotos/Sharing", "/HubMainMissions/Settings/",
                             "/ChallengeList/Corner/Progress/", "/Text/Strike", "/Old/Line"})
        if (path.find(name) != path.npos)
            return true;
    return false;
}

} // namespace

std::string FindCovered()
{
    Mosaic mosaic;
    for (const Panel* panel : Panel::All())
        if (Interface::CameraOf(panel->GetObject()) == Interface::GetCamera())
            for (const Widget* widget : panel->Widgets())
                mosaic.Add(*panel, *widget);
    std::string found;
    for (const Part& part : mosaic.Parts()) {
        const auto* label = part.widget->As<Label>();
        const auto* sprite = part.widget->As<Sprite>();
        bool isGauge = sprite && sprite->FillAmount() < 1;
        if (!label && !isGauge && !part.widget->GetComponentInParents<GUIButton>(true))
            continue;
        int hidden = 0;
        std::string by;
        for (auto [number, count] : part.hidden) {
            const Widget& upper = *mosaic.Parts()[number].widget;
            if (BelongTogether(*part.widget, upper) || IsMeant(upper))
                continue;
            hidden += count;
            by = upper.GetObject().Path();
        }
        float share = float(hidden) / float(std::max(hidden + part.seen, 1));
        if (hidden > 8 && share > 0.06f && (label || share < 0.97f))
            found += Concat(part.widget->GetObject().Path(), label ? Concat(" \"", label->GetText(), "\"") : "",
                            " lies under ", by, ": ", int(share * 100), " %\n");
    }
    return found;
}
