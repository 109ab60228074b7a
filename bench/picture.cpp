#include "bench/Bench.h"

#include "engine/content/Content.h"
#include "engine/gui/Panel.h"
#include "engine/object/Object.h"
#include "engine/picture/Camera.h"
#include "engine/picture/DrawList.h"
#include "engine/picture/ParticleSystem.h"

using namespace engine;

namespace {

struct Scene {
    Scene()
    {
        for (int i = 0; i < 40; i++)
            materials.push_back(&Content::MakeAsset<Material>());
        Mesh& mesh = Content::MakeAsset<Mesh>();
        mesh.positions = {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}};
        mesh.triangles = {0, 1, 2};
        mesh.RecalculateBounds();
        for (int i = 0; i < 300; i++) {
            auto& renderer = Object::Create("mesh").AddComponent<MeshRenderer>();
            renderer.GetTransform().SetPosition({float(i % 20) - 10, float(i / 20) - 7, 20});
            renderer.mesh = &mesh;
            renderer.SetSharedMaterial(materials[size_t(i) % materials.size()]);
        }
        auto& particles = Object::Create("particles").AddComponent<ParticleSystem>();
        particles.GetTransform().SetPosition({0, 0, 20});
        particles.SetSharedMaterial(materials[0]);
        particles.maxCount = 2000;
        particles.Emit(2000);
        camera = &Object::Create("camera").AddComponent<Camera>();
    }
    std::vector<Material*> materials;
    Camera* camera;
};

// The same triangles and matrices written down one after the other, without choosing, sorting or sharing.
void WalkPlainly(const Scene& scene, std::vector<Vertex>& vertices, std::vector<Mat4>& matrices)
{
    vertices.clear();
    matrices.clear();
    for (const Renderer* renderer : Renderer::All()) {
        if (auto* particles = dynamic_cast<const ParticleSystem*>(renderer)) {
            for (const Particle& particle : const_cast<ParticleSystem*>(particles)->Particles())
                for (Vec3 corner : {Vec3{-1, -1}, Vec3{-1, 1}, Vec3{1, 1}, Vec3{1, -1}})
                    vertices.push_back(
                        {particle.position + Quat::AngleAxis(particle.rotation, Vec3::Forward) * corner * particle.size,
                         {},
                         {},
                         particle.color});
        } else {
            matrices.push_back(renderer->GetTransform().Matrix());
        }
    }
    Use(scene);
    Use(vertices);
}

const Bench s_list{"listing a full scene for drawing : walking over it", [] {
                       BeginBenchGame();
                       Scene scene;
                       DrawList list;
                       std::vector<Vertex> vertices;
                       std::vector<Mat4> matrices;
                       BenchRatio result{Fastest([&] { scene.camera->Collect(list); }, 300),
                                         Fastest([&] { WalkPlainly(scene, vertices, matrices); }, 300), 3};
                       EndBenchGame();
                       return result;
                   }};

const Bench s_listAllocations{"allocations in listing a scene", [] {
                                  BeginBenchGame();
                                  Scene scene;
                                  DrawList list;
                                  for (int i = 0; i < 5; i++)
                                      scene.camera->Collect(list);
                                  uint64_t before = AllocationCount();
                                  scene.camera->Collect(list);
                                  BenchRatio result{double(AllocationCount() - before), 0, 0};
                                  EndBenchGame();
                                  return result;
                              }};

double TimeWidgets(int count)
{
    BeginBenchGame();
    Instantiate(Content::Load<Object>("interface/Interface"));
    Object& panel = Object::Create("panel");
    panel.AddComponent<Panel>();
    std::vector<Transform*> moving;
    Object* sprite = Content::Load<Object>("demo/BenchSprite");
    for (int i = 0; i < count; i++) {
        Object* one = Instantiate(sprite, &panel);
        if (i % (count / 20) == 0)
            moving.push_back(&one->GetTransform());
    }
    float x = 0;
    double time = Fastest(
        [&] {
            x += 1;
            for (Transform* one : moving)
                one->SetPosition({x, 0, 0});
            RunBenchFrame();
        },
        300);
    EndBenchGame();
    return time;
}

const Bench s_widgets{"a frame of 500 widgets, 20 of them moving : those 20 alone", [] {
                          return BenchRatio{TimeWidgets(500), TimeWidgets(20), 2};
                      }};

} // namespace
