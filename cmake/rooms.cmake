# Defines a library for each folder of src/, called a room here. Includes are written "room/header.h". Each room has its
# own include folder, which contains only that room. So the compiler doesn't find headers of rooms that aren't in USES.

# Most rooms only react to taps. In unity builds, full optimization of them takes minutes, and no player would notice it.
if(CMAKE_UNITY_BUILD)
  set(LITTLE_OPTIMIZED $<$<CONFIG:Release>:-O1>)
endif()

# The compiler accepts a precompiled header only with the same options and definitions. SDL2 and Threads are here because
# every room uses the engine.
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

# With Clang, the rooms after this call share more headers, except BUSY_ROOMS. Call it after room(kit).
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
  else()  # no source files yet
    add_library(${name} INTERFACE)
    set(visibility INTERFACE)
  endif()
  target_include_directories(${name} ${visibility} ${root})
  target_link_libraries(${name} ${visibility} ${ROOM_USES} ${ROOM_LIBS})

  # Unity builds join several files, and a new file changes which. `ninja joined` checks each room as one file, so it finds
  # names that clash in any combination.
  if(sources)
    add_library(joined_${name} OBJECT EXCLUDE_FROM_ALL ${sources})
    set_target_properties(joined_${name} PROPERTIES UNITY_BUILD ON UNITY_BUILD_BATCH_SIZE 0)
    target_compile_options(joined_${name} PRIVATE -fsyntax-only -w)
    target_include_directories(joined_${name} PRIVATE ${root})
    target_link_libraries(joined_${name} PRIVATE ${ROOM_USES} ${ROOM_LIBS})
    add_dependencies(joined joined_${name})
  endif()
endfunction()
