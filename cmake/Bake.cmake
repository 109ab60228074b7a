# Recipes in content/ become meshes, sounds and atlases while the game is built. Each folder tools/bake/NAME is a program
# that reads content/ and writes build/release/baked/NAME, where the game finds the results as if they stood in content/.

file(GLOB bakers LIST_DIRECTORIES true RELATIVE ${CMAKE_SOURCE_DIR}/tools/bake CONFIGURE_DEPENDS tools/bake/*)
list(FILTER bakers EXCLUDE REGEX "[.]")
file(GLOB_RECURSE content CONFIGURE_DEPENDS content/*)

set(folders "    engine::Content::AddFolder(\"${CMAKE_SOURCE_DIR}/content\");\n")
foreach(baker ${bakers})
  string(APPEND folders "    engine::Content::AddFolder(\"${CMAKE_SOURCE_DIR}/build/release/baked/${baker}\");\n")
endforeach()

# The only source that knows where the clone is, so that the objects of all others can be shared between clones.
set(where_content_is ${CMAKE_BINARY_DIR}/WhereContentIs.cpp)
file(CONFIGURE OUTPUT ${where_content_is} CONTENT [[
#include "engine/content/Content.h"

static const bool s_added = [] {
@folders@    return true;
}();
]] @ONLY)

# The release build bakes for all the others: they would take minutes for it.
if(NOT CMAKE_BUILD_TYPE STREQUAL Release)
  add_custom_target(baked COMMAND ${CMAKE_SOURCE_DIR}/tools/setup build release baked VERBATIM)
  return()
endif()

set(stamps)
foreach(baker ${bakers})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS tools/bake/${baker}/*.cpp tools/bake/${baker}/*.h)
  list(APPEND sources ${CMAKE_SOURCE_DIR}/tools/bake/Baker.cpp)
  add_executable(bake_${baker} ${sources})
  target_link_libraries(bake_${baker} PRIVATE engine)
  target_precompile_headers(bake_${baker} REUSE_FROM engine)
  set(baked ${CMAKE_BINARY_DIR}/baked/${baker})
  # tools/bake/NAME/inputs lists the endings of the recipes that a baker reads, so that others don't set it off.
  set(recipes ${content})
  if(EXISTS ${CMAKE_SOURCE_DIR}/tools/bake/${baker}/inputs)
    file(STRINGS tools/bake/${baker}/inputs endings)
    list(JOIN endings "|" endings)
    list(FILTER recipes INCLUDE REGEX "(${endings})$")
  endif()
  add_custom_command(
    # Within the folder, so that it is baked again after the folder was deleted.
    OUTPUT ${baked}/.stamp
    COMMAND bake_${baker} ${CMAKE_SOURCE_DIR} ${baked}
    COMMAND ${CMAKE_COMMAND} -E touch ${baked}/.stamp
    # The baker's sources, not its program: that is linked anew with every change of the engine.
    DEPENDS ${sources} ${recipes}
    COMMENT "Baking ${baker}"
    VERBATIM)
  list(APPEND stamps ${baked}/.stamp)
endforeach()
add_custom_target(baked DEPENDS ${stamps})
