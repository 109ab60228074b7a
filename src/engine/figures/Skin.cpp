#include "engine/figures/Skin.h"

#include "engine/content/Fields.h"
#include "engine/object/Object.h"

namespace engine {

FIELDS(Skin, mesh, bones, rootBone)

void Skin::OnStarted()
{
    if (m_holds.empty())
        Bind();
}

const Transform& Skin::BoneAt(size_t index) const
{
    if (index < bones.size() && bones[index])
        return *bones[index];
    return rootBone ? *rootBone : GetTransform();
}

float Skin::Line::DistanceTo(Vec3 point) const
{
    Vec3 along = end - start;
    float length = Dot(along, along);
    float t = length > 0 ? Clamp01(Dot(point - start, along) / length) : 0;
    return Distance(point, start + along * t);
}

Skin::Line Skin::LineOf(const Transform& bone) const
{
    auto find = [this](auto fits) -> const Transform* {
        for (const Ref<Transform>& one : bones)
            if (one && fits(*one))
                return one;
        return nullptr;
    };
    auto place = [this](const Transform& one) { return GetTransform().FromWorld(one.WorldPosition()); };
    const Object& object = bone.GetObject();
    Vec3 start = place(bone);
    if (auto* next = find([&](const Transform& other) { return other.GetObject().Parent() == &object; }))
        return {start, place(*next)};
    if (auto* before = find([&](const Transform& other) { return &other.GetObject() == object.Parent(); }))
        return {start, start + (start - place(*before))};
    return {start, start};
}

Skin::Hold Skin::HoldOf(Vec3 point, const std::vector<Line>& lines)
{
    Hold hold{{0, 0}, 1};
    float nearest = std::numeric_limits<float>::max(), second = nearest;
    for (size_t i = 0; i < lines.size(); i++) {
        float away = lines[i].DistanceTo(point);
        if (away < nearest) {
            hold.bones[1] = hold.bones[0];
            second = std::exchange(nearest, away);
            hold.bones[0] = uint16_t(i);
        } else if (away < second) {
            second = away;
            hold.bones[1] = uint16_t(i);
        }
    }
    // Halfway between two bones they pull alike; twice as near is nearly all.
    if (lines.size() > 1) {
        float near4 = std::pow(nearest, 4.0f), second4 = std::pow(second, 4.0f);
        hold.share = near4 + second4 > 0 ? second4 / (near4 + second4) : 0.5f;
    }
    return hold;
}

void Skin::Bind()
{
    m_holds.clear();
    m_toBones.clear();
    m_reach = 0;
    if (!mesh || bones.empty())
        return;
    std::vector<Line> lines;
    for (size_t i = 0; i < bones.size(); i++) {
        m_toBones.push_back(BoneAt(i).Matrix().Inverse() * GetTransform().Matrix());
        lines.push_back(LineOf(BoneAt(i)));
    }
    for (Vec3 point : mesh->positions) {
        m_holds.push_back(HoldOf(point, lines));
        m_reach = std::max(m_reach, Distance(point, lines[m_holds.back().bones[0]].start));
    }
}

void Skin::Bend(std::vector<Vertex>& vertices) const
{
    vertices.clear();
    if (!mesh || m_holds.size() != mesh->positions.size())
        return;
    static std::vector<Mat4> poses;
    poses.clear();
    for (size_t i = 0; i < m_toBones.size(); i++)
        poses.push_back(BoneAt(i).Matrix() * m_toBones[i]);
    for (size_t i = 0; i < m_holds.size(); i++) {
        const Hold& hold = m_holds[i];
        const Mat4& first = poses[hold.bones[0]];
        const Mat4& second = poses[hold.bones[1]];
        Vertex vertex{Lerp(second.Point(mesh->positions[i]), first.Point(mesh->positions[i]), hold.share), {}, {}, {}};
        if (i < mesh->normals.size())
            vertex.normal =
                Lerp(second.Direction(mesh->normals[i]), first.Direction(mesh->normals[i]), hold.share).Normalized();
        if (i < mesh->uvs.size())
            vertex.uv = mesh->uvs[i];
        Color32 tint = i < mesh->colors.size() ? mesh->colors[i] : Color32();
        vertex.color = Color(tint.r / 255.0f, tint.g / 255.0f, tint.b / 255.0f, tint.a / 255.0f) * color;
        vertices.push_back(vertex);
    }
}

Bounds Skin::GetBounds() const
{
    Bounds bounds = Bounds::Nothing();
    for (size_t i = 0; i < bones.size(); i++)
        bounds.Add(BoneAt(i).WorldPosition());
    if (bounds.IsNothing())
        bounds.Add(GetObject().WorldPosition());
    Vec3 reach = Vec3::One * (m_reach * GetTransform().WorldScale().x);
    return {bounds.min - reach, bounds.max + reach};
}

void Skin::Draw(DrawList& list, const Camera&) const
{
    const Material* material = SharedMaterial();
    static std::vector<Vertex> vertices;
    Bend(vertices);
    if (material && !vertices.empty())
        list.Add(vertices, mesh->triangles, *material, GetBounds().Center());
}

} // namespace engine
