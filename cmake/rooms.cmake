# One library for each folder of src/. Includes are written "room/header.h"; a room's own include root holds nothing but
# itself, so a header of a room that was not named in USES is not found at all.

# Most rooms wait for taps: in whole builds the optimizer would work on them for minutes, and nobody would feel it.
if(CMAKE_UNITY_BUILD)
  set(LITTLE_OPTIMIZED $<$<CONFIG:Release>:-O1>)
endif()

# Headers are precompiled with the very options and definitions of those who use them, or the compiler refuses them.
# Every room stands on the engine.
function(precompile_common_headers name)
  add_library(${name} STATIC ${CMAKE_SOURCE_DIR}/cmake/common_headers.cpp)
  target_precompile_headers(${name} PRIVATE <common_headers.h>)
  target_link_libraries(${name} PRIVATE PkgConfig::SDL2 Threads::Threads)
  target_compile_options(${name} PRIVATE ${ARGN})
endfunction()
precompile_common_headers(common_headers)
if(LITTLE_OPTIMIZED)
  precompile_common_headers(common_headers_of_quiet_rooms ${LITTLE_OPTIMIZED})
endif()

# Rooms that see the kit have more in common. Their own header is precompiled after the kit is known.
function(precompile_view_headers)
  add_library(view_headers STATIC ${CMAKE_SOURCE_DIR}/cmake/view_headers.cpp)
  target_precompile_headers(view_headers PRIVATE <view_headers.h>)
  target_link_libraries(view_headers PRIVATE kit)
  target_compile_options(view_headers PRIVATE ${LITTLE_OPTIMIZED})
endfunction()

add_custom_target(joined)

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
    if(NOT name IN_LIST BUSY_ROOMS)
      if(LITTLE_OPTIMIZED)
        set(precompiled common_headers_of_quiet_rooms)
      endif()
      if(TARGET view_headers AND CMAKE_CXX_COMPILER_ID STREQUAL "Clang")
        set(precompiled view_headers)
      endif()
      target_compile_options(${name} PRIVATE ${LITTLE_OPTIMIZED})
    endif()
    target_precompile_headers(${name} REUSE_FROM ${precompiled})
  else()  # nothing lives there yet
    add_library(${name} INTERFACE)
    set(visibility INTERFACE)
  endif()
  target_include_directories(${name} ${visibility} ${root})
  target_link_libraries(${name} ${visibility} ${ROOM_USES} ${ROOM_LIBS})

  # Whole builds join files, and each new file joins others. `ninja joined` reads every room as one, so that no names
  # meet by and by.
  if(sources)
    add_library(joined_${name} OBJECT EXCLUDE_FROM_ALL ${sources})
    set_target_properties(joined_${name} PROPERTIES UNITY_BUILD ON UNITY_BUILD_BATCH_SIZE 0)
    target_compile_options(joined_${name} PRIVATE -fsyntax-only -w)
    target_include_directories(joined_${name} PRIVATE ${root})
    target_link_libraries(joined_${name} PRIVATE ${ROOM_USES} ${ROOM_LIBS})
    add_dependencies(joined joined_${name})
  endif()
endfunction()
