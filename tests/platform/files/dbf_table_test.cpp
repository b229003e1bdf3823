/*
 * Checks DBF tables with their long texts by writing them, reading them back and damaging the
 * bytes in between. A table is filled by Append and SetText, and nothing reaches the disk before
 * Save. Most of the checks on damage ask that Load ends with an Error instead of trusting lengths,
 * counts and pointers in the file.
 */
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
  // The values are written in the form in which Text() returns them, so they can be compared
  // directly. The second record checks that each type of field can be empty.
  const QStringList first = { "Řeháčková", "12.50", "07.03.2026", "T", longText }, empty = { "", "", "", "", "" };
  for (const QStringList& values : { first, empty }) {
    const int record = table.Append();
    for (int i = 0; i < 5; ++i) table.SetText(record, i, values[i]);
  }
  // Load is not told the code page and has to take it from the file. The last pass leaves a file
  // in 1250, on which the search for bytes below depends.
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
  // In 1250 the byte D8 is Ř, so this finds the first name; the byte before it is the record's
  // deletion mark. The literal is split because the e would otherwise be read as another
  // hexadecimal digit.
  bytes[bytes.indexOf("\xD8"
                      "eh") -
        1] = '*';  // the first record is deleted
  SaveFile(path, bytes);
  CHECK(DbfTable::Load(path).Count() == 1);
  // The declared count comes from the head of the file and still includes the deleted record.
  CHECK(DbfTable::Load(path).DeclaredCount() == 2);

  // The text has 7 characters and the field 6, so Save must refuse. Cutting a number short would
  // change its value, unlike the name above.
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
    // Each shorter file must be refused, except the one that lacks just the last byte, where
    // either outcome is accepted.
    if (i < whole.size() - 1) CHECK_THROWS_AS(DbfTable::Load(path), Error);
    // Every byte is replaced by three extreme values in turn. Loading may succeed or end with an
    // Error; any other exception fails the test.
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

TEST_CASE("Long names of fields stay apart, and numbers take the decimals of their field") {
  QTemporaryDir folder;
  const QString path = folder.filePath("export[1].dbf");
  DbfTable table({ { "DATUM_ZAPISU_OD", 'N', 8, 2 }, { "DATUM_ZAPISU_DO", 'M' } });
  table.Append();
  table.SetText(0, 0, "1234.567");
  // The code page has no separate accent, so the letter and the accent must be joined into ě
  // before saving.
  table.SetText(0, 1, "Bene\u030Cs");  // the accent as a character of its own
  table.Save(path);
  const DbfTable read = DbfTable::Load(path);
  CHECK(read.Fields()[0].Name == "DATUM_ZAPI");
  // Both names share their first ten characters, the most that fits. The second is cut to eight
  // and gets _2, which makes ten again.
  CHECK(read.Fields()[1].Name == "DATUM_ZA_2");
  CHECK(read.Text(0, 0) == "1234.57");
  CHECK(read.Text(0, 1) == "Beněs");
}

TEST_CASE("What the head of a table says is not believed") {
  QTemporaryDir folder;
  const QString path = folder.filePath("t.dbf"), longTexts = folder.filePath("t.dbt");
  // The first record follows 32 bytes of head, two field descriptions of 32 and one end mark: 97.
  // A record is a deletion mark, 8 characters and a pointer of 10: 19.
  constexpr int kRecords = 50, kFirstRecord = 97, kRecord = 19, kFirstField = 32;
  DbfTable table({ { "CASTKA", 'C', 8 }, { "TEXT", 'M' } });
  for (int i = 0; i < kRecords; ++i) table.SetText(table.Append(), 1, i ? "a" : QString(100'000, 'x'));
  table.Save(path);
  QByteArray bytes = LoadFile(path);
  // Only the table itself is written again, so a change to the file of long texts stays. Each
  // SUBCASE runs the test from its start and therefore begins with undamaged files.
  const auto load = [&] {
    SaveFile(path, bytes);
    return DbfTable::Load(path);
  };

  SUBCASE("a field without width") {
    bytes[kFirstField + 16] = 0;
    CHECK_THROWS_AS(load(), Error);
  }
  SUBCASE("all records point at one long text") {
    // Offset 9 skips the mark and the first field. Fifty records sharing one text of 100,000
    // characters would unfold to five million, which must be refused.
    for (int i = 1; i < kRecords; ++i) bytes.replace(kFirstRecord + i * kRecord + 9, 10, "         1");
    CHECK_THROWS_AS(load(), Error);
  }
  SUBCASE("the long texts are cut short") {
    SaveFile(longTexts, LoadFile(longTexts).left(2000));
    CHECK_THROWS_AS(load(), Error);
  }
  SUBCASE("more records follow than it counts") {
    // The count in the head drops from 50 to 2, and the records beyond it are ignored.
    bytes[4] = 2;
    CHECK(load().Count() == 2);
  }
  SUBCASE("money and moments are binary") {
    // Read from the lowest byte, this is the integer -12345; money has four decimals, hence
    // -1.2345.
    bytes.replace(kFirstRecord + 1, 8, QByteArray::fromHex("c7cfffffffffffff"));
    bytes[kFirstField + 11] = 'Y';
    CHECK(load().Text(0, 0) == "-1.2345");
    // The first four bytes are the day number 2461017, the last four 3,600,000 milliseconds, which
    // is one hour after midnight.
    bytes.replace(kFirstRecord + 1, 8, QByteArray::fromHex("598d250080ee3600"));
    bytes[kFirstField + 11] = 'T';
    CHECK(load().Text(0, 0) == "07.12.2025 01:00:00");
  }
}
