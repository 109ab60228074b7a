/*
 * Names, type by type, the members handed to the FIELDS macro; Probe's onHook stays out.
 */
#include "Probe.h"

#include "engine/content/Fields.h"

FIELDS(Probe::Part, weight, prefab)
FIELDS(Probe, speed, count, text, mood, offset, color, range, parts, numbers, target, others, friendProbe, pivot, asset)
FIELDS(Quiet, value)
FIELDS(Keeper::Item, thing)
FIELDS(Keeper, kept, items)
FIELDS(Tune, volume)
