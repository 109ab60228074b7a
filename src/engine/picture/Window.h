// The window, or the picture in memory that stands in for one. For the picture room itself.
#pragma once

namespace engine {

// Without a window only those frames are, that pictures are saved of.
bool IsFrameSeen();
// How finely edges are smoothed; 0 where the processor has to do it.
int EdgeSamples();
// Where cameras without a target draw.
void BindScreen();
// The same for the world. Where a picture takes long it is drawn with fewer pixels: the result says how many there are
// for each of the screen's, along an edge. What follows is drawn on it, with all of them.
float BindWorld();
void FinishWorld();
// Brings the frame to the window, and to a file when that was asked for.
void ShowScreen();

} // namespace engine
