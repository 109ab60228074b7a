// The one who comments on the ride.
#pragma once

#include "ui/core/GUIPiece.h"

namespace vantrel {

class GUIPiece_Commentator : public GUIPiece {
    COMPONENT(GUIPiece_Commentator, GUIPiece)
};

} // namespace vantrel
