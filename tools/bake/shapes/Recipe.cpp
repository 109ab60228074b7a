#include "tools/bake/shapes/Recipe.h"

#include "engine/system/Files.h"
#include "tools/bake/shapes/Part.h"

namespace engine {

namespace {

// The same place always moves the same way, so that neighbours stay together.
Vec3 Shaken(Vec3 p, float by, int seed)
{
    auto noise = [&](float x, float y, float z) {
        float n = std::sin(std::round(x * 512) * 12.9898f + std::round(y * 512) * 78.233f +
                           std::round(z * 512) * 37.719f + float(seed) * 4.1414f) *
                  43758.5453f;
        return (n - std::floor(n) - 0.5f) * 2;
    };
    return p + Vec3{noise(p.x, p.y, p.z), noise(p.y, p.z, p.x), noise(p.z, p.x, p.y)} * by;
}

void Deform(std::vector<Vec3>& corners, const ShapePart& part)
{
    Bounds box = Bounds::Nothing();
    for (Vec3 corner : corners)
        box.Add(corner);
    float height = std::max(box.Size().y, 1e-5f);
    for (Vec3& p : corners) {
        float up = (p.y - box.min.y) / height;
        p.x *= Lerp(1, part.taper, up);
        p.z *= Lerp(1, part.taper, up);
        if (part.twist != 0)
            p = Quat::AngleAxis(part.twist * up, Vec3::Up) * p;
        if (part.bend != 0) {
            // The axis becomes part of a circle that leans to the right.
            float radius = height / (part.bend * DegToRad);
            float angle = part.bend * up;
            float x = radius - p.x;
            p = {radius - x * Cos(angle), box.min.y + x * Sin(angle), p.z};
        }
        if (part.jitter > 0)
            p = Shaken(p, part.jitter, part.seed);
    }
}

Color ColorOf(const ShapePart& part, Vec3 corner, Vec3 normal, const Bounds& box)
{
    Color shade = normal.x > 0.1f ? part.shade : Color();
    if (part.snow < 1 && normal.y > part.snow)
        return part.snowColor * shade;
    if (!part.topColor)
        return part.color * shade;
    return Lerp(part.color, *part.topColor, InverseLerp(box.min.y, box.max.y, corner.y)) * shade;
}

void AddTo(Mesh& mesh, const std::vector<Vec3>& corners, const ShapePart& part, const Mat4& pose)
{
    Bounds box = Bounds::Nothing();
    std::vector<Vec3> placed;
    for (Vec3 corner : corners) {
        placed.push_back(pose.Point(corner));
        box.Add(placed.back());
    }
    bool isMirrored = Dot(Cross(pose.Column(0), pose.Column(1)), pose.Column(2)) < 0;
    std::map<std::tuple<int, int, int>, Vec3> smoothed;
    auto keyOf = [](Vec3 p) {
        return std::tuple(int(std::lround(p.x * 4096)), int(std::lround(p.y * 4096)), int(std::lround(p.z * 4096)));
    };
    auto normalOf = [&](size_t i) {
        Vec3 normal = Cross(placed[i + 1] - placed[i], placed[i + 2] - placed[i]);
        return isMirrored ? -normal : normal;
    };
    if (part.smooth)
        for (size_t i = 0; i < placed.size(); i += 3)
            for (size_t corner = i; corner < i + 3; corner++)
                smoothed[keyOf(placed[corner])] += normalOf(i);
    for (size_t i = 0; i < placed.size(); i += 3) {
        Vec3 flat = normalOf(i).Normalized();
        if (flat == Vec3())
            continue;
        auto first = uint32_t(mesh.positions.size());
        for (size_t corner = i; corner < i + 3; corner++) {
            Vec3 normal = part.smooth ? smoothed[keyOf(placed[corner])].Normalized() : flat;
            mesh.positions.push_back(placed[corner]);
            mesh.colors.push_back(ColorOf(part, placed[corner], flat, box));
            mesh.normals.push_back(part.unlit ? Vec3() : normal);
        }
        uint32_t second = first + (isMirrored ? 2 : 1), third = first + (isMirrored ? 1 : 2);
        mesh.triangles.insert(mesh.triangles.end(), {first, second, third});
    }
}

class Builder {
public:
    Builder(std::string folder) : m_folder(std::move(folder)) {}

    // What stands below a node goes into the mesh; names with a slash begin meshes of their own.
    void Build(const Node& node, const Mat4& pose, const std::string& name, std::map<std::string, Mesh>& meshes)
    {
        for (const Node& child : node.children) {
            if (child.key.starts_with('/')) {
                std::string below = Concat(name, name.empty() ? "" : "/", std::string_view(child.key).substr(1));
                meshes[below];
                Build(child, Mat4(), below, meshes);
            } else if (child.key[0] >= 'A' && child.key[0] <= 'Z') {
                BuildPart(child, pose, name, meshes);
            } else if (node.key != "Group") {
                throw ContentError(Concat(child.Where(), ": \"", child.key,
                                          "\" belongs to no part; is this line indented too little?"));
            }
        }
    }

private:
    void BuildPart(const Node& node, const Mat4& pose, const std::string& name, std::map<std::string, Mesh>& meshes)
    {
        // Groups and other recipes have no shape of their own: the place given here applies to all their parts.
        bool isGroup = node.key == "Group";
        bool isRecipe = node.key == "Shape";
        MakeSoup make = FindKind(node.key);
        if (!make && !isGroup && !isRecipe)
            throw ContentError(Concat(node.Where(), ": there is no kind of part called \"", node.key, "\""));
        Node settings = node;
        std::erase_if(settings.children, [&](const Node& n) {
            return isGroup ? n.key[0] >= 'A' && n.key[0] <= 'Z' : isRecipe && n.key == "from";
        });
        ShapePart part;
        ReadingContext context;
        ReadFields(&part, ShapePart::StaticType(), settings, context);
        if (context.problems > 0)
            throw ContentError(Concat(node.Where(), ": this part can't be built"));

        std::vector<Vec3> corners;
        if (make) {
            corners = make(part).corners;
            Deform(corners, part);
        }
        Mat4 step = Mat4::Pose(part.step, Quat::Euler(part.stepRotation), Vec3::One * part.stepScale);
        Mat4 place = Mat4::Pose(part.position, Quat::Euler(part.rotation), part.scale);
        Mat4 steps;
        for (int i = 0; i < part.repeat; i++) {
            for (int side = 0; side < (part.mirror == Axis::None ? 1 : 2); side++) {
                Vec3 flip = Vec3::One;
                if (side == 1)
                    (part.mirror == Axis::X ? flip.x : part.mirror == Axis::Y ? flip.y : flip.z) = -1;
                Mat4 whole = pose * Mat4::Pose({}, {}, flip) * steps * place;
                if (make)
                    AddTo(meshes[name], corners, part, whole);
                else if (isGroup)
                    Build(node, whole, name, meshes);
                else
                    Build(Read(node), whole, name, meshes);
            }
            steps = steps * step;
        }
    }

    Node Read(const Node& node)
    {
        const Node* from = node.Find("from");
        std::string path = Concat(m_folder, "/", from ? from->value : "", ".shape");
        auto text = Files::Read(path);
        if (!text)
            throw ContentError(Concat(node.Where(), ": there is no recipe at ", path));
        return ParseNode(*text, path);
    }

    std::string m_folder;
};

} // namespace

std::map<std::string, Mesh> BuildShapes(const Node& recipe, const std::string& folder)
{
    std::map<std::string, Mesh> meshes;
    Builder(folder).Build(recipe, Mat4(), "", meshes);
    std::erase_if(meshes, [](const auto& one) { return one.second.triangles.empty(); });
    for (auto& [name, mesh] : meshes)
        mesh.RecalculateBounds();
    return meshes;
}

} // namespace engine
