/*
 * Writes a short letter and opens the result as an archive of XML parts to see where everything
 * ended up. Placed pictures and texts do not form paragraphs of their own but hang on the first
 * one.
 */
#include "platform/files/text_document.h"

#include <doctest/doctest.h>

#include <QImage>
#include <QTemporaryDir>

#include "platform/files/zip_archive.h"
#include "platform/web/xml_element.h"

TEST_CASE("A letter for the word processor holds what was written, in its order and place") {
  QTemporaryDir folder;
  TextDocument letter({ .Left = 25.4 });
  QImage logo(2, 2, QImage::Format_RGB32);
  letter.PlacePicture({ 10, 10, 20, 20 }, logo);
  letter.PlaceText({ 25, 50, 40, 5 }, "V Brně & \"okolí\"", { .Bold = true });
  letter.SetAlignment(ParagraphAlignment::Justified);
  letter.Write("První\nřádek", { .Size = 12 });
  letter.EndParagraph();
  letter.SetPageFooter("stránka č. ", {});
  letter.Write("konec", {});
  letter.SaveDocx(folder.filePath("a.docx"));

  const ZipReader archive = ZipReader::Open(folder.filePath("a.docx"));
  for (const QString& name : archive.Names()) {
    // Parsing is the check here: a part that is not well-formed XML throws and fails the test.
    if (!name.endsWith(".png")) XmlDocument::Parse(archive.Read(name));
  }
  const XmlDocument document = XmlDocument::Parse(archive.Read("word/document.xml"));
  const auto parts = document.Root().Child("body")->Children();
  // Two paragraphs and the page settings. The last paragraph was never ended explicitly, so saving
  // has to finish it.
  REQUIRE(parts.size() == 3);
  const QString first = parts[0]->ToText();
  CHECK(parts[0]->At({ "pPr", "jc" })->Attribute("w:val") == "both");
  // Positions are in millimetres, at 36,000 units each: 25 becomes 900000. The left margin of 25.4
  // is one inch, or 1440 twentieths of a point.
  CHECK(first.contains("<wp:posOffset>900000</wp:posOffset>"));
  CHECK(first.contains("V Brně &amp; \"okolí\""));
  CHECK(first.indexOf("picture1") < first.indexOf("První</w:t><w:br/>"));
  CHECK(parts[1]->ToText().contains(">konec<"));
  CHECK(parts[2]->Child("pgMar")->Attribute("w:left") == "1440");
  CHECK(archive.Read("word/footer.xml").contains("PAGE"));
  CHECK(archive.Contains("word/media/picture1.png"));
}
