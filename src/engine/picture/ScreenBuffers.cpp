#include "engine/picture/ScreenBuffers.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cmath>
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

void EdgeSmoothing::Measure(double seconds, double longest)
{
    if (m_isOff)
        return;
    // Where a card misses the pace of the display some pictures still come in time. One that stands still counts as a
    // slow one, no more.
    m_late = std::max(0.0, m_late + std::min(seconds, 2 * longest) - longest);
    if (m_late < MostLate)
        return;
    m_isOff = true;
    m_chancesLeft--;
    m_late = 0;
}

void CoarseWorld::Bind(int screenWidth, int screenHeight)
{
    int width = int(float(screenWidth) * Scale()), height = int(float(screenHeight) * Scale());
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

void CoarseWorld::Measure(double seconds, double longest)
{
    // A single picture that stands still tells little.
    double counted = std::min(seconds, 2 * longest);
    m_average = m_pictures == 0 ? counted : m_average + (counted - m_average) / 8;
    if (++m_pictures < PicturesBetweenChanges)
        return;
    // A trial that lasts shows that others failed only because of what came in view just then.
    if (m_isTrial && m_pictures == PicturesUntilTrial) {
        m_isTrial = false;
        m_failedTrials[m_level] = 0;
    }
    size_t next = m_level;
    bool isTrial = false;
    if (m_average > longest && m_level + 1 < std::size(Scales)) {
        next++;
        if (m_isTrial)
            m_failedTrials[m_level]++;
    } else if (m_level > 0 && m_average < Comfortable) {
        // While the card waits for the display nobody sees how much room it has. So more pixels are tried, and where
        // they were too many ever more seldom.
        bool hasRoom = m_average * std::pow(Scales[m_level - 1] / Scales[m_level], 2) < Comfortable;
        isTrial = !hasRoom && m_pictures >= PicturesUntilTrial << m_failedTrials[m_level - 1];
        if (hasRoom || isTrial)
            next--;
    }
    if (next == m_level)
        return;
    m_level = next;
    m_isTrial = isTrial;
    m_pictures = 0;
}

} // namespace engine
