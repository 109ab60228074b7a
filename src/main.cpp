#include "engine/object/Game.h"

int main(int argumentCount, char** arguments) { return engine::Game::Play(argumentCount, arguments); }
