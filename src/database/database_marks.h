// Tells whether a database was made from the texts that these programs carry. The login and the tools ask.
#pragma once

class Connection;

// Digests that comments and layout do not change.
int SchemaMark();  // of schema/, the row triggers and the mended texts of the seed
int DemoMark();    // of seed/ and the scripts of demo/

struct DatabaseMarks {
  int Schema = 0;  // 0 in a database that is older than the marks
  int Demo = 0;    // 0 unless it holds the demonstration data
};
DatabaseMarks ReadMarks(Connection& database);
