// The window, or the picture in memory that stands in for one. For the picture room itself.
#pragma once

namespace engine {

// Without a window nobody sees a frame but those of which a picture is saved.
bool IsFrameSeen();
// How finely edges are smoothed at best; 0 where the processor has to do it.
int EdgeSamples();
// Where cameras without a target draw.
void BindScreen();
// The same for the world, which has fewer pixels where pictures take too long. Gives how many it has for each of the
// screen's, along an edge. What is drawn after FinishWorld, as the interface, has all of them.
float BindWorld();
void FinishWorld();
// Brings the frame to the window, and to a file when that was asked for.
void ShowScreen();

} // namespace engine
