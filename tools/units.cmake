# Most of a file's time in the compiler goes to the headers and templates that its neighbours use too. So the
# files of a folder are compiled several to a unit, and names local to a file must be unique in its folder.
set(FILES_PER_UNIT 8 CACHE STRING "How many source files are compiled together; 1 is quickest after one change")

# Gives the units that hold all .cpp files below FOLDER but those named after it.
function(units_of result folder)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR} ${folder}/*.cpp)
  list(REMOVE_ITEM sources ${ARGN})
  if(FILES_PER_UNIT EQUAL 1)
    set(${result} ${sources} PARENT_SCOPE)
    return()
  endif()

  set(units)
  foreach(source IN LISTS sources)
    cmake_path(GET source PARENT_PATH room)
    list(LENGTH files_in_${room} place)
    list(APPEND files_in_${room} ${source})
    math(EXPR number "${place} / ${FILES_PER_UNIT}")
    set(unit ${CMAKE_BINARY_DIR}/units/${room}/${number}.cpp)
    string(APPEND text_of_${unit} "#include \"${source}\"\n")
    list(APPEND units ${unit})
  endforeach()
  list(REMOVE_DUPLICATES units)
  foreach(unit IN LISTS units)
    file(CONFIGURE OUTPUT ${unit} CONTENT "${text_of_${unit}}")
  endforeach()
  set(${result} ${units} PARENT_SCOPE)
endfunction()
