/*
 * Turns a Sheet into the bytes of an .xlsx file: a ZIP archive of XML parts, each put together as
 * a string. XlsxOf writes the fixed parts that tie the package together and takes the other two
 * from StylesOf and CellsOf. Those two meet in the index of a look: StylesOf writes one xf for
 * each entry of sheet.Looks, in order, and CellsOf writes cell.Look as the position of that xf.
 * Reordering one side alone would give cells a wrong look.
 */
#include "platform/files/sheet.h"
#include "platform/files/zip_archive.h"
#include "platform/web/xml_element.h"

#include <QColor>

// The letters are digits to base 26 without a zero, so one is taken off before each remainder and
// division. Column 27 starts with rest 28: 27 % 26 = 1 gives B, then rest = 27 / 26 = 1 gives A in
// front of it, so "AB". Column 25 gives "Z".
static QByteArray ColumnLetters(size_t column) {  // from 0
  QByteArray letters;
  for (size_t rest = column + 1; rest; rest = (rest - 1) / 26) letters.prepend(char('A' + (rest - 1) % 26));
  return letters;
}

// Fonts and xfs grow in the same round, so look n has font n and xf n. Look 0 is also what a cell
// without an s attribute gets.
static QByteArray StylesOf(const Sheet& sheet) {
  QString formats, fonts, looks;
  int number = 0;
  for (const CellLook& look : sheet.Looks) {
    const bool plain = look.Format == "General";
    // Ids below 164 are kept for the built-in formats, of which 0 is General. Look 3 with a format
    // of its own gets 167; a plain look leaves a gap in the ids, which does no harm.
    const int format = plain ? 0 : 164 + number;
    if (!plain)
      formats += QString("<numFmt numFmtId=\"%1\" formatCode=\"%2\"/>").arg(format).arg(XmlAttribute(look.Format));
    const auto Mark = [](bool set, const char* name) { return set ? QString("<%1/>").arg(name) : QString(); };
    // The sign of the size is dropped. Ink with a negative Stored value becomes black; otherwise
    // the # of the colour's name is cut off, and FF in front makes it opaque.
    fonts += "<font>" + Mark(look.Font.Bold, "b") + Mark(look.Font.Italic, "i") + Mark(look.Font.StrikeOut, "strike") +
             Mark(look.Font.Underline, "u") +
             QString("<sz val=\"%1\"/><color rgb=\"FF%2\"/><name val=\"%3\"/></font>")
                 .arg(std::abs(look.Font.Size))
                 .arg(look.Ink.Stored < 0 ? "000000" : ScreenColor(look.Ink).name().mid(1).toUpper(),
                      XmlAttribute(look.Font.Family));
    // The value of CellAlignment is the index here, so the order must follow that enum.
    static const QString alignments[] = { "general", "left", "right", "center" };
    looks += QString(
                 "<xf numFmtId=\"%1\" fontId=\"%2\" fillId=\"0\" borderId=\"0\" xfId=\"0\" applyNumberFormat=\"1\""
                 " applyFont=\"1\" applyAlignment=\"1\">")
                 .arg(format)
                 .arg(number++);
    looks += QString("<alignment horizontal=\"%1\" wrapText=\"%2\"/></xf>")
                 .arg(alignments[int(look.Alignment)])
                 .arg(look.Lines);
  }
  const QString count = QString::number(number);
  // An empty numFmts is left out altogether. When there is one, it has to stand before the fonts.
  if (!formats.isEmpty())
    formats = QString("<numFmts count=\"%1\">").arg(formats.count("<numFmt ")) + formats + "</numFmts>";
  // Spreadsheet programs take the first two fills for none and gray125 whatever the file says, so
  // both are listed although the looks use only fill 0.
  return QString(
             "<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"yes\"?>\n<styleSheet"
             " xmlns=\"http://schemas.openxmlformats.org/spreadsheetml/2006/main\">" +
             formats + "<fonts count=\"" + count + "\">" + fonts +
             "</fonts><fills count=\"2\"><fill><patternFill patternType=\"none\"/></fill><fill>"
             "<patternFill patternType=\"gray125\"/></fill></fills>"
             "<borders count=\"1\"><border><left/><right/><top/><bottom/><diagonal/></border></borders>"
             "<cellStyleXfs count=\"1\"><xf numFmtId=\"0\" fontId=\"0\" fillId=\"0\" borderId=\"0\"/>"
             "</cellStyleXfs><cellXfs count=\"" +
             count + "\">" + looks +
             "</cellXfs><cellStyles count=\"1\"><cellStyle name=\"Normal\" xfId=\"0\" builtinId=\"0\"/>"
             "</cellStyles></styleSheet>")
      .toUtf8();
}

static QByteArray CellsOf(const Sheet& sheet) {
  QByteArray text =
      "<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"yes\"?>\n<worksheet"
      " xmlns=\"http://schemas.openxmlformats.org/spreadsheetml/2006/main\">";
  // The cols element must come before sheetData and may not be empty, hence the check.
  if (!sheet.Widths.empty()) {
    text += "<cols>";
    for (const auto& [column, width] : sheet.Widths) {
      // With the edges of a cell.
      text += QString("<col min=\"%1\" max=\"%1\" width=\"%2\" customWidth=\"1\"/>")
                  .arg(column)
                  .arg(width + 0.7109375)
                  .toLatin1();
    }
    text += "</cols>";
  }
  text += "<sheetData>";
  // Filled as far as the widest column met so far, so that the letters of a column are worked out
  // once and not in each row.
  std::vector<QByteArray> letters;
  for (size_t row = 0; row < sheet.Rows.size(); ++row) {
    const QByteArray number = QByteArray::number(qulonglong(row + 1));
    text += "<row r=\"" + number + "\">";
    for (size_t column = 0; column < sheet.Rows[row].size(); ++column) {
      const SheetCell& cell = sheet.Rows[row][column];
      // A cell left out does not shift its neighbours, because each written cell names its own
      // place. An empty cell with a look is kept, or its look would be lost.
      if (cell.Empty() && !cell.Look) continue;
      while (letters.size() <= column) letters.push_back(ColumnLetters(letters.size()));
      text += "<c r=\"" + letters[column] + number + '"';
      if (cell.Look) text += " s=\"" + QByteArray::number(cell.Look) + '"';
      if (cell.Number) {
        // 17 significant digits bring any double back exactly: 0.1 is written as
        // 0.10000000000000001.
        text += "><v>" + QByteArray::number(*cell.Number, 'g', 17) + "</v></c>";
      } else if (cell.Text.isEmpty()) {
        text += "/>";
      } else {
        // The text stands in the cell itself, so the package needs no table of shared strings.
        // Without "preserve", spaces at the ends could be lost; \r goes, so that \r\n leaves one
        // line break.
        text += " t=\"inlineStr\"><is><t xml:space=\"preserve\">" + XmlText(QString(cell.Text).remove('\r')).toUtf8() +
                "</t></is></c>";
      }
    }
    text += "</row>";
  }
  return text + "</sheetData></worksheet>";
}

// The name of a part given to Add must agree with its Override and with the Target that leads to
// it; renaming a part means changing all of them.
QByteArray XlsxOf(const Sheet& sheet) {
  static const QByteArray head = "<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"yes\"?>\n",
                          types = "application/vnd.openxmlformats-officedocument.spreadsheetml.",
                          relation = "http://schemas.openxmlformats.org/officeDocument/2006/relationships",
                          package = "http://schemas.openxmlformats.org/package/2006/";
  ZipWriter archive;
  archive.Add("[Content_Types].xml",
              head + "<Types xmlns=\"" + package +
                  "content-types\"><Default Extension=\"rels\""
                  " ContentType=\"application/vnd.openxmlformats-package.relationships+xml\"/>"
                  "<Default Extension=\"xml\" ContentType=\"application/xml\"/>"
                  "<Override PartName=\"/xl/workbook.xml\" ContentType=\"" +
                  types + "sheet.main+xml\"/><Override PartName=\"/xl/worksheets/sheet1.xml\" ContentType=\"" + types +
                  "worksheet+xml\"/><Override PartName=\"/xl/styles.xml\" ContentType=\"" + types +
                  "styles+xml\"/></Types>");
  archive.Add("_rels/.rels", head + "<Relationships xmlns=\"" + package +
                                 "relationships\"><Relationship Id=\"rId1\" Type=\"" + relation +
                                 "/officeDocument\" Target=\"xl/workbook.xml\"/></Relationships>");
  // The rId1 here is looked up in xl/_rels/workbook.xml.rels. The rId1 in _rels/.rels is another
  // one, as ids count only within their own file.
  archive.Add("xl/workbook.xml",
              head + "<workbook xmlns=\"http://schemas.openxmlformats.org/spreadsheetml/2006/main\" xmlns:r=\"" +
                  relation + "\"><sheets><sheet name=\"" + XmlAttribute(sheet.Name).toUtf8() +
                  "\" sheetId=\"1\" r:id=\"rId1\"/></sheets></workbook>");
  archive.Add("xl/_rels/workbook.xml.rels",
              head + "<Relationships xmlns=\"" + package + "relationships\"><Relationship Id=\"rId1\" Type=\"" +
                  relation + "/worksheet\" Target=\"worksheets/sheet1.xml\"/><Relationship Id=\"rId2\" Type=\"" +
                  relation + "/styles\" Target=\"styles.xml\"/></Relationships>");
  archive.Add("xl/styles.xml", StylesOf(sheet));
  archive.Add("xl/worksheets/sheet1.xml", CellsOf(sheet));
  return archive.Finish();
}
