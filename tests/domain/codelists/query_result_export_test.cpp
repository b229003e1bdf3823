/*
 * Checks the writers of a query result against one small table with a text, a number, a day and a
 * memo: two forms of text file and an Excel sheet. The text files are read back whole, the sheet
 * through the XML inside it. Much turns on which cells may become numbers.
 */
#include "domain/codelists/query_result_export.h"

#include <doctest/doctest.h>

#include <QTemporaryDir>

#include "domain/reports/dbase_viewer.h"
#include "platform/data/memory_table.h"
#include "platform/files/code_page.h"
#include "platform/files/file_bytes.h"
#include "platform/files/text_writer.h"
#include "platform/files/zip_archive.h"
#include "test_house.h"

namespace {
struct Result {
  const QTemporaryDir Folder;
  MemoryTable Rows;
  Result() {
    Rows.AddField("JMENO", DataType::Text, 20);
    Rows.AddField("CISLO", DataType::Number);
    Rows.AddField("DEN", DataType::Date);
    Rows.AddField("TEXT", DataType::Memo);
    Rows.Append({ "C:\\Dvořák", 7, QDate(2026, 1, 2).startOfDay(), "první\r\ndruhý\r\ntřetí" });
    // A text with leading zeros, and three empty cells that must come out empty.
    Rows.Append({ "0071", {}, {}, {} });
  }
  QString Written(const std::function<void(TextWriter&)>& write) {
    const QString path = Folder.filePath("x.txt");
    TextWriter file(path);
    write(file);
    // The file must be closed before it is read back.
    CHECK(file.Close());
    return FromCodePage(LoadFile(path), 1250);
  }
};
}  // namespace

TEST_CASE("result of a query: text files") {
  Result result;
  CHECK(result.Written([&](TextWriter& file) { WriteSeparatedRows(result.Rows, ';', file); }) ==
        "JMENO;CISLO;DEN;TEXT\r\nC:\\Dvořák;7;02.01.2026;první druhý třetí\r\n0071;;;\r\n");
  CHECK(result.Written([&](TextWriter& file) { WriteSeparatedRows(result.Rows, ':', file); })
            .startsWith("JMENO:CISLO:DEN:TEXT\r\n\"C:\\Dvořák\":7:"));
  // Backslashes are doubled and line ends are spelled out as \r\n, so a value keeps to one line.
  CHECK(
      result.Written([&](TextWriter& file) { WriteTaggedRows(result.Rows, file); }) ==
      "JMENO:C:\\\\Dvořák\\r\\n\r\nCISLO:7\r\nDEN:02.01.2026\r\nTEXT:první\\r\\ndruhý\\r\\ntřetí\\r\\n\r\n\r\nJMENO:0071\\r\\n\r\nCISLO:\r\nDEN:\r\nTEXT:\r\n");
  result.Rows.Append({ "\"U Lva\" s.r.o.", {}, {}, {} });
  CHECK(result.Written([&](TextWriter& file) { WriteSeparatedRows(result.Rows, ';', file); })
            .endsWith("\r\n\"\"\"U Lva\"\" s.r.o.\";;;\r\n"));
}

TEST_CASE("result of a query: a sheet keeps numbers, days and leading zeros") {
  Result result;
  const auto sheet = [&](ExcelExport options) {
    options.FileName = result.Folder.filePath("x.xlsx");
    CHECK(ExportDatasetToExcel(result.Rows, options));
    return QString::fromUtf8(ZipReader::Open(options.FileName).Read("xl/worksheets/sheet1.xml"));
  };
  const QString plain = sheet({});
  CHECK(plain.contains("<v>7</v>"));
  // The serial number of 2 January 2026.
  CHECK(plain.contains("<v>46024</v>"));
  CHECK_FALSE(plain.contains("<v>71</v>"));
  // With its decimal comma this is text until NumbersFromText is set; 0071 stays text even then.
  result.Rows.Append({ "71,5", {}, {}, {} });
  CHECK_FALSE(sheet({}).contains("<v>71.5</v>"));
  const QString numbers = sheet({ .NumbersFromText = true });
  CHECK(numbers.contains("<v>71.5</v>"));
  CHECK_FALSE(numbers.contains("<v>71</v>"));
  CHECK_FALSE(sheet({ .AllText = true }).contains("<v>46024</v>"));
}
