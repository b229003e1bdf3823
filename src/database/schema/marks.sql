-- One row: what the database was made from. A table, so that it is read alike in a file and on a server.
CREATE TABLE DATABASE_MARKS (
  SCHEMA_MARK NUMBER,                        -- SchemaMark() of the programs that made or last upgraded it
  DEMO_MARK   NUMBER,                        -- DemoMark() of demonstration data; empty in every other database
  ADDED_CODES NUMBER                         -- how many added codes it has been offered (mended_texts)
);
