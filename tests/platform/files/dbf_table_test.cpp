#include "platform/files/dbf_table.h"

#include <doctest/doctest.h>

#include <QTemporaryDir>

#include "platform/files/file_bytes.h"

TEST_CASE("A table keeps its values, in the code page it says") {
  QTemporaryDir folder;
  const QString path = folder.filePath("body.dbf"),
                longText = QString("Odůvodnění: šťastný žák.\r\n").repeated(50).trimmed();
  DbfTable table(
      { { "PRIJMENI", 'C', 8 }, { "BODY", 'N', 6, 2 }, { "DATUM", 'D' }, { "PRIJAT", 'L' }, { "DUVOD", 'M' } });
  const QStringList first = { "Řeháčková", "12.50", "07.03.2026", "T", longText }, empty = { "", "", "", "", "" };
  for (const QStringList& values : { first, empty }) {
    const int record = table.Append();
    for (int i = 0; i < 5; ++i) table.SetText(record, i, values[i]);
  }
  for (const int codePage : { 852, 1250 }) {
    table.Save(path, codePage);
    const DbfTable read = DbfTable::Load(path);
    REQUIRE(read.Count() == 2);
    CHECK(read.Text(0, read.FieldIndex("prijmeni")) == "Řeháčkov");  // the field is 8 wide
    for (int i = 1; i < 5; ++i) CHECK(read.Text(0, i) == first[i]);
    CHECK(read.Date(0, 2) == QDate(2026, 3, 7));
    for (int i = 0; i < 5; ++i) CHECK(read.Text(1, i) == "");
  }

  QByteArray bytes = LoadFile(path);
  bytes[bytes.indexOf("\xD8"
                      "eh") -
        1] = '*';  // the first record is deleted
  SaveFile(path, bytes);
  CHECK(DbfTable::Load(path).Count() == 1);
  CHECK(DbfTable::Load(path).DeclaredCount() == 2);

  table.SetText(0, 1, "1234.56");
  CHECK_THROWS_AS(table.Save(path), Error);
  CHECK(LoadFile(path) == bytes);  // the old file stands
}

TEST_CASE("Damaged tables end with an error") {
  QTemporaryDir folder;
  const QString path = folder.filePath("a.dbf");
  DbfTable table({ { "A", 'C', 5 }, { "B", 'M' } });
  table.SetText(table.Append(), 0, "x");
  table.SetText(0, 1, "dlouhý");
  table.Save(path);
  const QByteArray whole = LoadFile(path);
  for (qsizetype i = 0; i < whole.size(); ++i) {
    SaveFile(path, whole.left(i));
    if (i < whole.size() - 1) CHECK_THROWS_AS(DbfTable::Load(path), Error);
    for (const char wrong : { '\0', '\x7F', '\xFF' }) {
      QByteArray bytes = whole;
      bytes[i] = wrong;
      SaveFile(path, bytes);
      try {
        DbfTable::Load(path);
      } catch (const Error&) {
      }
    }
  }
}
