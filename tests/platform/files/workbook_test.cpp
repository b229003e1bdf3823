/*
 * Fills workbooks cell by cell and checks them in two ways: through the getters while the sheet is
 * in memory, and by taking the saved file apart. The ending of the path picks the format, in
 * capitals too, so one Workbook is saved first as a zip of XML parts and then as the old binary
 * kind.
 */
#include "platform/files/workbook.h"

#include <doctest/doctest.h>

#include <QTemporaryDir>
#include <QtEndian>

#include "platform/files/file_bytes.h"
#include "platform/files/zip_archive.h"
#include "platform/web/xml_element.h"

TEST_CASE("Cells are read back while a sheet is written") {
  Workbook book;
  book.SetText(2, 1, "007");
  book.SetNumber(3, 2, 12.5);
  // A cell emptied again and a colour alone do not count as used, so the sheet still ends at row
  // 3, column 2.
  book.SetText(5, 4, "x");
  book.SetText(5, 4, "");
  book.SetInk(9, 9, clRed);
  CHECK(book.Text(2, 1) == "007");
  CHECK_FALSE(book.Number(2, 1));
  CHECK(book.Text(3, 2) == "12.5");
  CHECK(book.Text(100, 100) == "");
  CHECK(book.RowCount() == 3);
  CHECK(book.ColumnCount() == 2);
  book.SetSheetName("'Platby [2026/27]: všechny, které zbývají'");
  // Quotes, brackets, slash and colon drop out, then the rest is cut to 31 characters.
  CHECK(book.SheetName() == "Platby 202627 všechny, které zb");
  CHECK_THROWS_AS(book.SetText(0, 1, "x"), Error);
}

TEST_CASE("Both kinds of file hold texts, numbers and looks") {
  QTemporaryDir folder;
  Workbook book;
  book.SetText(1, 28, "<Č>\r\n\x02&");
  book.SetNumber(2, 1, 0.1);
  book.SetFormat(2, 1, "0.00");
  book.SetFont(2, 1, { .Family = "Arial", .Size = 12, .Bold = true });
  book.SetColumnWidth(1, 20);
  book.Save(folder.filePath("a.XLSX"));
  const ZipReader archive = ZipReader::Open(folder.filePath("a.XLSX"));
  for (const QString& name : archive.Names()) XmlDocument::Parse(archive.Read(name));
  const XmlDocument sheet = XmlDocument::Parse(archive.Read("xl/worksheets/sheet1.xml")),
                    styles = XmlDocument::Parse(archive.Read("xl/styles.xml"));
  const auto rows = sheet.Root().Child("sheetData")->Children();
  // Column 28 is 26 + 2, hence AB.
  CHECK(rows[0]->Child("c")->Attribute("r") == "AB1");
  CHECK(rows[0]->At({ "c", "is", "t" })->Text() == "<Č>\n&");
  CHECK(rows[1]->At({ "c", "v" })->Text().toDouble() == 0.1);
  // The cell holds an index into cellXfs, whose entry holds an index into fonts; both count from
  // 0.
  const int look = rows[1]->Child("c")->Attribute("s").toInt();
  const XmlElement& format = *styles.Root().Child("cellXfs")->Children()[size_t(look)];
  CHECK(styles.Root().Child("fonts")->Children()[size_t(format.Attribute("fontId").toInt())]->Child("b"));

  book.Save(folder.filePath("a.XLS"));
  const QByteArray old = LoadFile(folder.filePath("a.XLS"));
  CHECK(old.startsWith("\xD0\xCF\x11\xE0"));
  const qsizetype name = old.indexOf(QByteArray::fromHex("85001200"));  // the sheet's name, with the place of its cells
  REQUIRE(name > 0);
  CHECK(old.mid(512 + qFromLittleEndian<qint32>(old.constData() + name + 4), 8).toHex() == "0908100000061000");
  // The old format ends at column 256. SetText takes the cell, and the error comes only when the
  // format is known.
  book.SetText(1, 257, "x");
  CHECK_THROWS_AS(book.Save(folder.filePath("a.XLS")), Error);
}
