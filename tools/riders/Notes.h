// Writes down what happens on a ride, a line for each thing, and takes pictures of it.
#pragma once

#include <deque>
#include <fstream>
#include <string>
#include <vector>

#include "engine/system/Maths.h"

namespace vantrel {

class Player;

struct NoteSettings {
    // Without an ending. Nothing is written when it is empty.
    std::string path;
    // Seconds of the ride at which a picture is taken; its file has them in its name.
    std::vector<double> pictures;
};

class Notes {
public:
    explicit Notes(const NoteSettings& settings);

    // In each frame of the ride.
    void Look(const Player& player, double seconds);
    void EnterPiece(float x, const std::string& piece);
    // Something has hurt or stopped the rider. Also writes how long its place had been in the picture by then, and how
    // long he had been in the air. If that was longer, he jumped before he could see where to.
    void WriteTrouble(const char* what, const Player& player, const std::string& cause);
    void Write(const std::string& line);
    // If a picture is due, runs the frame for it. If not, returns false, and the frame is still to be run.
    bool TakePicture();

private:
    struct View {
        // Two corners of the picture as places of the run: the lower left and the upper right. In a mirrored ride the
        // left one lies further ahead.
        engine::Vec2 corner, opposite;
    };

    NoteSettings m_settings;
    std::ofstream m_file;
    std::deque<View> m_views;
    std::string m_piece;
    double m_seconds = 0;
    double m_nextLine = 0;
    double m_lastOnGround = 0;
};

} // namespace vantrel
