/*
 * Checks writing text in several code pages, the reporting of failed writes and regular
 * expressions. Expected files are given as bytes, so a mistake in the encoding cannot hide behind
 * the same mistake in reading.
 */
#include <doctest/doctest.h>

#include <QTemporaryDir>

#include "platform/files/code_page.h"
#include "platform/files/file_bytes.h"
#include "platform/files/regular_expression.h"
#include "platform/files/text_writer.h"

TEST_CASE("Text files carry their code page and line ends") {
  QTemporaryDir folder;
  const QString path = folder.filePath("a.txt");
  struct Case {
    TextForm Form;
    QByteArray Expected;
  };
  // Code page 1250 has the euro sign but no ж, and 852 has neither, so one or two question marks
  // appear. The literals are split because the a after a hexadecimal escape would count as another
  // digit.
  for (const Case& wanted : std::initializer_list<Case>{
           { {},
             "\xC8"
             "aj \x80 ?\r\nkonec" },
           { { .CodePage = 852, .LineEnd = "\n" },
             "\xAC"
             "aj ? ?\nkonec" },
           { { .CodePage = 65001, .ByteOrderMark = true },
             "\xEF\xBB\xBF\xC4\x8C"
             "aj \xE2\x82\xAC \xD0\xB6\r\nkonec" },
       }) {
    TextWriter writer(path, wanted.Form);
    CHECK(writer.WriteLine("Čaj € ж"));
    CHECK(writer.Write("konec"));
    CHECK(writer.Close());
    CHECK(LoadFile(path) == wanted.Expected);
  }
  // The temporary writer is destroyed at the end of the statement, which puts the line into the
  // file before it is read.
  TextWriter(path, { .CodePage = 65001, .ByteOrderMark = true, .Append = true }).WriteLine("!");
  CHECK(LoadFile(path).endsWith("konec!\r\n"));
  CHECK(FromCodePage("\xAC\xE7", 852) == "Čš");
  TextWriter(path).Write("Muñoz, João, Sørensen, Kjær, Nguyễn, Łucja, Žák, Жук");
  // Letters missing from the code page lose their accent where they have a plain relative, as ñ
  // becomes n. Ł and Žák exist in 1250 and stay; Cyrillic has no relative and turns into question
  // marks.
  CHECK(FromCodePage(LoadFile(path), 1250) == "Munoz, Joao, Sorensen, Kjar, Nguyen, Łucja, Žák, ???");
  CHECK_THROWS_AS(ToCodePage("a", 9999), Error);
}

TEST_CASE("A full disk is one failure, seen at the latest when the file is closed") {
  TextWriter writer("/dev/full");
  CHECK(writer.WriteLine("a"));  // still in memory
  // Once a write has failed the writer stays failed, so a caller may check only at the end.
  CHECK_FALSE(writer.Write("b"));
  CHECK(writer.Failed());
  CHECK_FALSE(writer.WriteLine("c"));
  TextWriter late("/dev/full");
  late.WriteLine("a");
  // Nothing was reported before, because the line was still in memory; Close() has to write it out
  // and tell of the failure.
  CHECK_FALSE(late.Close());
  QTemporaryDir folder;
  CHECK_THROWS_AS(SaveFile(folder.path(), "a"), Error);
  CHECK_THROWS_AS(TextWriter("/neni/a.txt"), Error);
}

TEST_CASE("Regular expressions know Czech letters, groups and their limits") {
  const RegularExpression field(R"(^(?<nazev>\w+)__(\w+):\s*(x)?(.*)$)", "m");
  const auto found = field.FindAll("ŠKOLA__obor:  Český\nKOD__cislo:");
  REQUIRE(found.size() == 2);
  CHECK(field.Group(found[0], "nazev") == "ŠKOLA");
  // A group that took no part is null, which keeps it apart from one that matched an empty text.
  CHECK(found[0].Groups[3].isNull());
  CHECK(found[0].Groups[4] == "Český");
  // The first line has 19 characters and the line break is one more, so the second match starts at
  // 20.
  CHECK(found[1].Start == 20);
  CHECK(RegularExpression("č", "i").Matches("Č"));
  // Each pair of digits is swapped by number and by name, and $$ gives one dollar sign: 12 becomes
  // 21$.
  CHECK(RegularExpression("(?<a>\\d)(\\d)").Replace("12-34", "$2${a}$$") == "21$-43$");
  // The pattern matches the empty text before each letter and at the end; the search must step on
  // after such a match or it would never finish.
  CHECK(RegularExpression("x*").Replace("abc", "-") == "-a-b-c-");
  CHECK_THROWS_AS(RegularExpression("(a"), Error);
  // The nested repetition can divide the 40 letters in an exponential number of ways before it
  // fails at the exclamation mark. The limit turns that into an Error and not into "no match".
  CHECK_THROWS_AS(RegularExpression("^(a+)+$").Matches(QString(40, 'a') + '!'), Error);  // would take ages
}
