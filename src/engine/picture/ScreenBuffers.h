// Where a frame is drawn before it comes to the window. For the window itself.
#pragma once

#include <cstddef>
#include <iterator>

namespace engine {

// Binds a complete picture to copy it. Cards that draw tile by tile then needn't write its depth to memory.
void BindToCopy(unsigned framebuffer);

// Smooths edges, and leaves out the bars at the sides of the window: cameras know nothing of either.
class ScreenBuffers {
public:
    void Resize(int width, int height, int samples);
    void Bind() const;
    // Frees all while the window itself is drawn to: on a large screen it takes hundreds of megabytes.
    void Drop();
    // The frame begins this many pixels from the left.
    void CopyToWindow(int left) const;
    // Holds the frame with smoothed edges. 0, which is the window itself, where there are no buffers.
    unsigned PlainFramebuffer() const { return m_plainFramebuffer; }

private:
    // It is smoothed into the plain one first: windows may have colours in another form, into which only that can be
    // copied.
    unsigned m_framebuffer = 0, m_plainFramebuffer = 0;
    unsigned m_buffers[3] = {};
    int m_width = 0;
    int m_height = 0;
    int m_samples = 0;
};

// How well the world is drawn. Where pictures come late, a card first stops smoothing edges and then draws fewer
// pixels. A display hides how much room a card has, so the step before is tried again from time to time.
class PictureQuality {
public:
    // How many samples smooth the edges; 0 for none.
    explicit PictureQuality(int samples = 0) : m_samples(samples) {}

    int Samples() const { return m_step == 0 ? m_samples : 0; }
    int MostSamples() const { return m_samples; }
    // How many pixels the world has for each of the screen's, along an edge.
    float Scale() const { return Scales[m_step]; }
    // How long the last picture took, and how long it may take.
    void Measure(double seconds, double longest);

private:
    // The first two differ in their edges.
    static constexpr float Scales[] = {1, 1, 0.7f, 0.5f};
    // Seconds that pictures may come late together.
    static constexpr double MostLate = 0.5;
    // Seconds until a step is tried again. They triple with each trial that fails.
    static constexpr double FirstWait = 10, LongestWait = 270;
    // A step that has lasted for so many seconds hasn't failed.
    static constexpr double Lasting = 60;

    void Go(size_t step);

    int m_samples;
    size_t m_step = 0;
    bool m_isTrial = false;
    double m_late = 0;
    double m_lasted = 0;
    double m_waits[std::size(Scales)] = {FirstWait, FirstWait, FirstWait, FirstWait};
};

// Where the world is drawn while it has fewer pixels than the screen.
class CoarseWorld {
public:
    // What follows is drawn here.
    void Bind(int width, int height);
    // Stretches it over the framebuffer that is bound.
    void CopyTo(int screenWidth, int screenHeight) const;

private:
    unsigned m_framebuffer = 0;
    unsigned m_buffers[2] = {};
    int m_width = 0;
    int m_height = 0;
};

} // namespace engine
