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

// Edges are smoothed until a card has turned out to be too weak for it. It may have been another program that held it
// up: so it gets another chance where little moves, but not for ever.
class EdgeSmoothing {
public:
    // Seconds for a picture: beyond them a ride jerks, which is worse than rough edges.
    static constexpr double Longest = 0.018;

    explicit EdgeSmoothing(int samples = 0) : m_samples(samples) {}

    // 0 for none.
    int Samples() const { return m_isOff ? 0 : m_samples; }
    // How long the last picture took, and how long it may take.
    void Measure(double seconds, double longest);
    void TryAgain() { m_isOff = m_isOff && m_chancesLeft == 0; }

private:
    // Seconds that pictures may come late together.
    static constexpr double MostLate = 1;

    int m_samples;
    double m_late = 0;
    int m_chancesLeft = 3;
    bool m_isOff = false;
};

// The world with fewer pixels, where 30 pictures a second would be too many for the processor, if that has to draw
// them, or for a weak card.
class CoarseWorld {
public:
    // Seconds for a picture: beyond them there are fewer pixels.
    static constexpr double Longest = 0.03;

    // How many pixels it has for each of the screen's, along an edge.
    float Scale() const { return Scales[m_level]; }
    // What follows is drawn here, with as many pixels as Scale() gives for a screen of that size.
    void Bind(int screenWidth, int screenHeight);
    // Stretches it over the framebuffer that is bound.
    void CopyTo(int screenWidth, int screenHeight) const;
    // How long the last picture took, and how long it may take.
    void Measure(double seconds, double longest);

private:
    static constexpr float Scales[] = {1, 0.8f, 0.65f, 0.5f};
    // Seconds for a picture: there are more pixels again as soon as they, too, would take no longer.
    static constexpr double Comfortable = 0.022;
    static constexpr int PicturesBetweenChanges = 20;
    static constexpr int PicturesUntilTrial = 300;

    size_t m_level = 0;
    bool m_isTrial = false;
    int m_failedTrials[std::size(Scales)] = {};
    double m_average = 0;
    int m_pictures = 0;
    unsigned m_framebuffer = 0;
    unsigned m_buffers[2] = {};
    int m_width = 0;
    int m_height = 0;
};

} // namespace engine
