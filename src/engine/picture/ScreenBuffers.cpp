#include "engine/picture/ScreenBuffers.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <iterator>

namespace engine {

// Gives the framebuffer that is bound a place to keep its colours or its depth.
static void Attach(GLenum place, unsigned buffer, GLenum format, int width, int height, int samples = 0)
{
    glBindRenderbuffer(GL_RENDERBUFFER, buffer);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, width, height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, buffer);
}

void BindToCopy(unsigned framebuffer)
{
    constexpr GLenum depth = GL_DEPTH_ATTACHMENT;
    glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer);
    glInvalidateFramebuffer(GL_READ_FRAMEBUFFER, 1, &depth);
}

void ScreenBuffers::Resize(int width, int height, int samples)
{
    if (m_width == width && m_height == height && m_samples == samples)
        return;
    if (!m_framebuffer) {
        glGenFramebuffers(1, &m_framebuffer);
        glGenFramebuffers(1, &m_plainFramebuffer);
        glGenRenderbuffers(3, m_buffers);
    }
    m_width = width;
    m_height = height;
    m_samples = samples;
    glBindFramebuffer(GL_FRAMEBUFFER, m_plainFramebuffer);
    Attach(GL_COLOR_ATTACHMENT0, m_buffers[2], GL_RGBA8, width, height);
    glBindFramebuffer(GL_FRAMEBUFFER, m_framebuffer);
    Attach(GL_COLOR_ATTACHMENT0, m_buffers[0], GL_RGBA8, width, height, samples);
    Attach(GL_DEPTH_ATTACHMENT, m_buffers[1], GL_DEPTH_COMPONENT24, width, height, samples);
}

void ScreenBuffers::Bind() const { glBindFramebuffer(GL_FRAMEBUFFER, m_framebuffer); }

void ScreenBuffers::Drop()
{
    if (!m_framebuffer)
        return;
    glDeleteFramebuffers(1, &m_framebuffer);
    glDeleteFramebuffers(1, &m_plainFramebuffer);
    glDeleteRenderbuffers(3, m_buffers);
    *this = {};
}

void ScreenBuffers::CopyToWindow(int left) const
{
    auto copy = [this](unsigned from, unsigned to, int x) {
        BindToCopy(from);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to);
        glBlitFramebuffer(0, 0, m_width, m_height, x, 0, x + m_width, m_height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    };
    copy(m_framebuffer, m_plainFramebuffer, 0);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    if (left > 0) {
        glClearColor(0, 0, 0, 1);
        glClear(GL_COLOR_BUFFER_BIT);
    }
    copy(m_plainFramebuffer, 0, left);
}

void PictureQuality::Measure(double seconds, double longest)
{
    // Where a card misses the pace of the display some pictures still come in time. One that stands still counts as a
    // slow one, no more.
    m_late = std::max(0.0, m_late + std::min(seconds, 2 * longest) - longest);
    m_lasted += seconds;
    if (m_late >= MostLate && m_step + 1 < std::size(Scales)) {
        if (m_isTrial)
            m_waits[m_step] = m_lasted > Lasting ? FirstWait : std::min(3 * m_waits[m_step], LongestWait);
        Go(m_step + 1);
    } else if (m_step > 0 && m_lasted > m_waits[m_step - 1]) {
        Go(m_step - 1);
    }
}

void PictureQuality::Go(size_t step)
{
    m_isTrial = step < m_step;
    m_step = step;
    m_late = 0;
    m_lasted = 0;
}

void CoarseWorld::Bind(int width, int height)
{
    if (!m_framebuffer) {
        glGenFramebuffers(1, &m_framebuffer);
        glGenRenderbuffers(2, m_buffers);
    }
    glBindFramebuffer(GL_FRAMEBUFFER, m_framebuffer);
    if (m_width == width && m_height == height)
        return;
    m_width = width;
    m_height = height;
    Attach(GL_COLOR_ATTACHMENT0, m_buffers[0], GL_RGBA8, width, height);
    Attach(GL_DEPTH_ATTACHMENT, m_buffers[1], GL_DEPTH_COMPONENT24, width, height);
}

void CoarseWorld::CopyTo(int screenWidth, int screenHeight) const
{
    BindToCopy(m_framebuffer);
    glBlitFramebuffer(0, 0, m_width, m_height, 0, 0, screenWidth, screenHeight, GL_COLOR_BUFFER_BIT, GL_LINEAR);
}

} // namespace engine
