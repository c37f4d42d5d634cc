# One library for each folder of src/. Includes are written "room/header.h"; a room's own include root holds nothing but
# itself, so a header of a room that was not named in USES is not found at all.

add_library(common_headers STATIC ${CMAKE_SOURCE_DIR}/cmake/common_headers.cpp)
target_precompile_headers(common_headers PRIVATE <common_headers.h>)
# Every room stands on the engine; the same definitions must be in force when the headers are precompiled.
target_link_libraries(common_headers PRIVATE PkgConfig::SDL2 Threads::Threads)

# Rooms that see the kit have more in common. Their own header is precompiled after the kit is known.
function(precompile_view_headers)
  add_library(view_headers STATIC ${CMAKE_SOURCE_DIR}/cmake/view_headers.cpp)
  target_precompile_headers(view_headers PRIVATE <view_headers.h>)
  target_link_libraries(view_headers PRIVATE kit)
endfunction()

function(room name)
  cmake_parse_arguments(ROOM "" "" "USES;LIBS" ${ARGN})
  set(folder ${CMAKE_SOURCE_DIR}/src/${name})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.cpp)
  list(FILTER sources EXCLUDE REGEX "/app/main\\.cpp$")

  set(root ${CMAKE_BINARY_DIR}/rooms/${name})
  file(MAKE_DIRECTORY ${root})
  file(CREATE_LINK ${folder} ${root}/${name} SYMBOLIC)

  if(sources)
    add_library(${name} STATIC ${sources})
    set(visibility PUBLIC)
    set(precompiled common_headers)
    if(TARGET view_headers AND CMAKE_CXX_COMPILER_ID STREQUAL "Clang")
      set(precompiled view_headers)
    endif()
    target_precompile_headers(${name} REUSE_FROM ${precompiled})
    # Most rooms wait for taps: the optimizer works on them for minutes, and nobody feels it.
    if(CMAKE_UNITY_BUILD AND NOT name IN_LIST BUSY_ROOMS)
      target_compile_options(${name} PRIVATE $<$<CONFIG:Release>:-O1>)
    endif()
  else()  # nothing lives there yet
    add_library(${name} INTERFACE)
    set(visibility INTERFACE)
  endif()
  target_include_directories(${name} ${visibility} ${root})
  target_link_libraries(${name} ${visibility} ${ROOM_USES} ${ROOM_LIBS})
endfunction()
