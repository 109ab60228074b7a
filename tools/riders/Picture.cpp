#include "tools/riders/Picture.h"

#include "core/Common.h"
#include "engine/object/Frame.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Screen.h"
#include "engine/picture/Texture.h"

#include <vector>

namespace vantrel {

static bool s_isWanted;
static std::vector<Ref<Camera>> s_cameras;

static Texture& Picture()
{
    // The game owns it, and each process here has only one game.
    static Texture& picture = Texture::MakeTarget(Screen::Width(), Screen::Height());
    return picture;
}

// The cameras have this target only while they draw: the interface is laid out for the one that has none.
static const FrameJoin s_begin{Stage::Draw, -20, [] {
                                   if (!s_isWanted)
                                       return;
                                   for (Camera* camera : Camera::All())
                                       if (!camera->target && !camera->onDemand) {
                                           camera->target = &Picture();
                                           s_cameras.push_back(camera);
                                       }
                               }};

static const FrameJoin s_end{Stage::Draw, 20, [] {
                                 for (const Ref<Camera>& camera : s_cameras)
                                     if (camera)
                                         camera->target = nullptr;
                                 s_cameras.clear();
                             }};

Image RunFrameForPicture()
{
    s_isWanted = true;
    Frame::Run();
    s_isWanted = false;
    return Picture().ReadPixels();
}

} // namespace vantrel
