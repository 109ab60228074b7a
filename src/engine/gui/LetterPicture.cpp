#include "engine/gui/LetterPicture.h"

#include "engine/system/Maths.h"

namespace engine {

namespace {

struct Edge {
    Vec2 from, to;
};

// Curves become short straight lines.
struct Tracer {
    std::vector<Edge> edges;
    Vec2 pen;

    static Vec2 Read(const FT_Vector* point) { return Vec2{float(point->x), float(point->y)} / 64; }
    void LineTo(Vec2 to)
    {
        if (to != pen)
            edges.push_back({pen, to});
        pen = to;
    }
    void CurveTo(Vec2 a, Vec2 b, Vec2 end)
    {
        Vec2 start = pen;
        float length = Distance(start, a) + Distance(a, b) + Distance(b, end);
        int steps = Clamp(int(length / 3), 3, 12);
        for (int i = 1; i <= steps; i++) {
            float t = float(i) / float(steps), s = 1 - t;
            LineTo(start * (s * s * s) + a * (3 * s * s * t) + b * (3 * s * t * t) + end * (t * t * t));
        }
    }

    static int OnMove(const FT_Vector* to, void* tracer)
    {
        static_cast<Tracer*>(tracer)->pen = Read(to);
        return 0;
    }
    static int OnLine(const FT_Vector* to, void* tracer)
    {
        static_cast<Tracer*>(tracer)->LineTo(Read(to));
        return 0;
    }
    static int OnConic(const FT_Vector* control, const FT_Vector* to, void* tracer)
    {
        auto& self = *static_cast<Tracer*>(tracer);
        Vec2 middle = Read(control), end = Read(to);
        self.CurveTo(Lerp(self.pen, middle, 2.0f / 3), Lerp(end, middle, 2.0f / 3), end);
        return 0;
    }
    static int OnCubic(const FT_Vector* a, const FT_Vector* b, const FT_Vector* to, void* tracer)
    {
        static_cast<Tracer*>(tracer)->CurveTo(Read(a), Read(b), Read(to));
        return 0;
    }
};

float SqrDistance(Vec2 p, const Edge& edge)
{
    Vec2 along = edge.to - edge.from;
    float t = Clamp01(Dot(p - edge.from, along) / along.SqrLength());
    return (p - edge.from - along * t).SqrLength();
}

} // namespace

LetterPicture DrawLetter(FT_Outline& outline)
{
    Tracer tracer;
    const FT_Outline_Funcs functions{Tracer::OnMove, Tracer::OnLine, Tracer::OnConic, Tracer::OnCubic, 0, 0};
    LetterPicture picture;
    if (FT_Outline_Decompose(&outline, &functions, &tracer) != 0 || tracer.edges.empty())
        return picture;
    Vec2 low{Infinity, Infinity}, high = low * -1;
    for (const Edge& edge : tracer.edges) {
        low = {std::min(low.x, edge.to.x), std::min(low.y, edge.to.y)};
        high = {std::max(high.x, edge.to.x), std::max(high.y, edge.to.y)};
    }
    constexpr int reach = LetterPicture::Reach;
    picture.left = int(std::floor(low.x)) - reach;
    picture.bottom = int(std::floor(low.y)) - reach;
    picture.width = int(std::ceil(high.x)) + reach - picture.left;
    picture.height = int(std::ceil(high.y)) + reach - picture.bottom;

    size_t count = size_t(picture.width * picture.height);
    std::vector<float> distances(count, float(reach * reach));
    // How often the outline runs around a pixel: each edge counts for all that lies to the right of it.
    std::vector<int> windings(count, 0);
    Vec2 corner{float(picture.left) + 0.5f, float(picture.bottom) + 0.5f};
    for (Edge edge : tracer.edges) {
        edge = {edge.from - corner, edge.to - corner};
        auto [left, right] = std::minmax(edge.from.x, edge.to.x);
        auto [bottom, top] = std::minmax(edge.from.y, edge.to.y);
        // Beyond its reach an edge changes nothing.
        int firstX = std::max(int(left) - reach, 0), lastX = std::min(int(right) + reach + 1, picture.width - 1);
        int firstY = std::max(int(bottom) - reach, 0), lastY = std::min(int(top) + reach + 1, picture.height - 1);
        for (int y = firstY; y <= lastY; y++) {
            size_t row = size_t(y * picture.width);
            for (int x = firstX; x <= lastX; x++) {
                float& distance = distances[row + size_t(x)];
                distance = std::min(distance, SqrDistance({float(x), float(y)}, edge));
            }
            if ((edge.from.y <= float(y)) != (edge.to.y <= float(y))) {
                float share = (float(y) - edge.from.y) / (edge.to.y - edge.from.y);
                int x = int(std::ceil(Lerp(edge.from.x, edge.to.x, share)));
                windings[row + size_t(x)] += edge.to.y > edge.from.y ? 1 : -1;
            }
        }
    }
    picture.pixels.resize(count);
    for (size_t i = 0, winding = 0; i < count; i++) {
        winding = (i % size_t(picture.width) == 0 ? 0 : winding) + size_t(windings[i]);
        float distance = std::sqrt(distances[i]) * (winding != 0 ? 1 : -1);
        picture.pixels[i] = uint8_t(Clamp(127.5f + distance * (127.5f / reach), 0.0f, 255.0f));
    }
    return picture;
}

} // namespace engine
