# The extension that a PostgreSQL server loads, vantero.so: the dialect's functions and all stored code, on QtCore and
# PCRE2 alone. It is linked from the library's own objects, so nothing is compiled twice.

# Program and extension must be built from the same sources; each carries their digest.
file(GLOB_RECURSE SERVER_CODE CONFIGURE_DEPENDS src/platform/sql/*.cpp src/platform/sql/*.h src/database/routines/*
  src/database/server/* src/database/*triggers.cpp)
list(JOIN SERVER_CODE "\n" SERVER_CODE_LINES)
file(CONFIGURE OUTPUT server_code.txt CONTENT "${SERVER_CODE_LINES}\n")
add_custom_command(OUTPUT server_code_version.cpp DEPENDS ${SERVER_CODE} ${CMAKE_BINARY_DIR}/server_code.txt
  COMMAND ${CMAKE_COMMAND} -P ${CMAKE_CURRENT_LIST_DIR}/version.cmake)
target_sources(agendas PRIVATE ${CMAKE_BINARY_DIR}/server_code_version.cpp)

# Routines register themselves, so all go in; of the rest the linker takes what they need.
set(ROUTINE_OBJECTS "$<FILTER:$<TARGET_OBJECTS:agendas>,INCLUDE,/src/database/routines/|/local_time>")
add_library(sql_front_end STATIC "$<FILTER:$<TARGET_OBJECTS:agendas>,INCLUDE,/src/platform/sql/|/server_code_version>")
set_target_properties(sql_front_end PROPERTIES LINKER_LANGUAGE CXX)
target_link_libraries(sql_front_end INTERFACE Qt6::Core PkgConfig::PCRE2)

# Every build links the routines by themselves, also where the server's headers are missing. An undefined symbol here
# means that a routine uses something beyond QtCore and platform/sql, which the server does not have.
add_library(routines_alone MODULE ${ROUTINE_OBJECTS})
set_target_properties(routines_alone PROPERTIES LINKER_LANGUAGE CXX)
target_link_libraries(routines_alone PRIVATE sql_front_end)
target_link_options(routines_alone PRIVATE LINKER:-z,defs)

file(GLOB EXTENSION_SOURCES CONFIGURE_DEPENDS src/platform/sql/extension/*.cpp)
set(SERVER_HEADERS /usr/include/postgresql/15/server)
add_library(extension MODULE ${EXTENSION_SOURCES} ${ROUTINE_OBJECTS})
if(NOT EXISTS ${SERVER_HEADERS}/postgres.h)
  set_target_properties(extension PROPERTIES EXCLUDE_FROM_ALL ON)
endif()
set_target_properties(extension PROPERTIES OUTPUT_NAME vantero PREFIX "")
target_include_directories(extension PRIVATE src)
target_include_directories(extension SYSTEM PRIVATE ${SERVER_HEADERS})
target_compile_definitions(extension PRIVATE QT_NO_KEYWORDS QT_NO_CAST_TO_ASCII)
target_compile_options(extension PRIVATE -include platform/base.h)
target_link_libraries(extension PRIVATE sql_front_end)
