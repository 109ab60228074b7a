// The window, or the picture in memory that stands in for one. For the picture room itself.
#pragma once

namespace engine {

// Without a window only those frames are, that pictures are saved of.
bool IsFrameSeen();
// How finely edges are smoothed; 0 where the processor has to do it.
int EdgeSamples();
// Where cameras without a target draw.
void BindScreen();
// Brings the frame to the window, and to a file when that was asked for.
void ShowScreen();

} // namespace engine
