// Finds texts, buttons and gauges that something lies on.
#pragma once

#include <string>

// What lies on a text, a button or a gauge right now: a line for each, empty if all can be seen.
std::string FindCovered();
