# Makes one source file of all schema, seed and demonstration texts, so that the programs carry their database with them.
file(GLOB DATABASE_TEXTS CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/database/schema/* ${CMAKE_SOURCE_DIR}/src/database/seed/*
  ${CMAKE_SOURCE_DIR}/src/database/demo/*.sql ${CMAKE_SOURCE_DIR}/src/database/server/*.sql
  ${CMAKE_SOURCE_DIR}/src/database/consistency.sql)
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${DATABASE_TEXTS})
set(content "#include \"database/embedded_texts.h\"\n\nconst std::vector<EmbeddedText>& EmbeddedTexts() {\n  static const std::vector<EmbeddedText> texts = {\n")
foreach(path ${DATABASE_TEXTS})
  file(RELATIVE_PATH name ${CMAKE_SOURCE_DIR}/src/database ${path})
  file(READ ${path} text)
  string(APPEND content "{ \"${name}\", R\"~~~~(${text})~~~~\" },\n")
endforeach()
string(APPEND content "  };\n  return texts;\n}\n")
set(EMBEDDED_SOURCES ${CMAKE_BINARY_DIR}/embedded_texts.cpp)
file(WRITE ${EMBEDDED_SOURCES}.new "${content}")
file(COPY_FILE ${EMBEDDED_SOURCES}.new ${EMBEDDED_SOURCES} ONLY_IF_DIFFERENT)
