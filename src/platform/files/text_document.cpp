/*
 * Builds a .docx letter as strings of XML. Text, page breaks and placed objects are appended as
 * runs to Open; EndParagraph wraps them in a paragraph and moves it to Body. Pictures and the
 * footer wait in DocumentParts until SaveDocx packs everything into a ZIP archive and writes the
 * relations that join the parts. Saving changes nothing in the document, so writing can go on
 * afterwards.
 */
#include "platform/files/text_document.h"

#include <QBuffer>
#include <QImage>

#include "platform/files/file_bytes.h"
#include "platform/files/zip_archive.h"
#include "platform/web/xml_element.h"

static const QString kHead = "<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"yes\"?>\n";
static const QString kOffice = "http://schemas.openxmlformats.org/officeDocument/2006/relationships",
                     kPackage = "http://schemas.openxmlformats.org/package/2006/",
                     kWords = "http://schemas.openxmlformats.org/wordprocessingml/2006/main",
                     kDrawing = "http://schemas.openxmlformats.org/drawingml/2006/";

struct DocumentParts {  // declared in the header
  PageMargins Margins;
  QString Body, Open;  // finished paragraphs; what the open one holds
  ParagraphAlignment Alignment = ParagraphAlignment::Left;
  // A finished paragraph; while it is empty, the saved file has no footer.
  QString Footer;
  // PNG files in the order of placing; the one at index i is known in the document as "picture"
  // and i + 1.
  std::vector<QByteArray> Pictures;
  // Counts placed texts and pictures together, so that no two share an id.
  int Shapes = 0;
};

// A twip is 1/1440 of an inch of 25.4 mm: 25 mm give 1417.3, rounded to 1417.
static int Twips(double millimetres) { return qRound(millimetres * 1440 / 25.4); }
// Drawings measure in units of which 36,000 make a millimetre, so 25 mm give 900000.
static QString Emus(double millimetres) { return QString::number(qRound64(millimetres * 36000)); }

static QString Run(const QString& text, const TextFont& font) {
  const auto Mark = [](bool set, const char* name) { return set ? QString("<w:%1/>").arg(name) : QString(); };
  // Escaping must come before the breaks and tabs are put in, or their own tags would be escaped
  // with the text.
  QString written = XmlText(QString(text).remove('\r'));
  // Breaks and tabs are elements beside the text, not characters in it, so the text element is
  // closed before each and opened again after it. "a\nb" becomes a text a, a break and a text b in
  // the same run.
  written.replace("\n", "</w:t><w:br/><w:t xml:space=\"preserve\">")
      .replace("\t", "</w:t><w:tab/><w:t xml:space=\"preserve\">");
  // Sizes are written in half points, so 10 becomes 20, and the sign is dropped. The schema fixes
  // the order of these properties, with the underline after the size.
  return QString("<w:r><w:rPr><w:rFonts w:ascii=\"%1\" w:hAnsi=\"%1\" w:cs=\"%1\"/>").arg(XmlAttribute(font.Family)) +
         Mark(font.Bold, "b") + Mark(font.Italic, "i") + Mark(font.StrikeOut, "strike") +
         QString("<w:sz w:val=\"%1\"/><w:szCs w:val=\"%1\"/>").arg(2 * std::abs(font.Size)) +
         (font.Underline ? "<w:u w:val=\"single\"/>" : "") + "</w:rPr><w:t xml:space=\"preserve\">" + written +
         "</w:t></w:r>";
}

static QString Paragraph(const QString& runs, ParagraphAlignment alignment, double lineMillimetres = 0) {
  // In the order of ParagraphAlignment, whose value is the index; "both" is the file's word for
  // justified.
  static const char* const names[] = { "left", "center", "right", "both" };
  const int line = Twips(lineMillimetres);
  // A height of 5 mm gives 283 twips, which hold even when the font is taller. Zero, or a height
  // that rounds to it, leaves the element out and the font decides.
  const QString spacing = line > 0 ? QString("<w:spacing w:line=\"%1\" w:lineRule=\"exact\"/>").arg(line) : QString();
  // The runs are joined on after arg has done its work, so a "%2" in the user's text is not taken
  // for a place to fill.
  return QString("<w:p><w:pPr>%1<w:jc w:val=\"%2\"/></w:pPr>").arg(spacing, names[int(alignment)]) + runs + "</w:p>";
}

// Something that stands at its place on the page, before the flowing text.
static QString Placed(const QRectF& millimetres, int number, const QString& graphic,
                      TextDocument::Anchor anchor = TextDocument::Anchor::Page) {
  // The number is both the id and the height in the stack, so a later object lies over an earlier
  // one. The anchor changes only the vertical reference; the horizontal one is the page in both
  // cases.
  return "<w:drawing><wp:anchor distT=\"0\" distB=\"0\" distL=\"0\" distR=\"0\" simplePos=\"0\" relativeHeight=\"" +
         QString::number(number) +
         "\" behindDoc=\"0\" locked=\"0\" layoutInCell=\"1\" allowOverlap=\"1\"><wp:simplePos x=\"0\" y=\"0\"/>"
         "<wp:positionH relativeFrom=\"page\"><wp:posOffset>" +
         Emus(millimetres.x()) + "</wp:posOffset></wp:positionH><wp:positionV relativeFrom=\"" +
         (anchor == TextDocument::Anchor::Page ? "page" : "paragraph") + "\"><wp:posOffset>" + Emus(millimetres.y()) +
         "</wp:posOffset></wp:positionV><wp:extent cx=\"" + Emus(millimetres.width()) + "\" cy=\"" +
         Emus(millimetres.height()) +
         "\"/><wp:effectExtent l=\"0\" t=\"0\" r=\"0\" b=\"0\"/><wp:wrapNone/><wp:docPr id=\"" +
         QString::number(number) + "\" name=\"Objekt " + QString::number(number) +
         "\"/><wp:cNvGraphicFramePr/><a:graphic>" + graphic + "</a:graphic></wp:anchor></w:drawing>";
}

// Position zero, because Placed already holds the place. The size must be given here again and
// comes from the same rectangle.
static QString Shape(const QRectF& millimetres) {
  return "<a:xfrm><a:off x=\"0\" y=\"0\"/><a:ext cx=\"" + Emus(millimetres.width()) + "\" cy=\"" +
         Emus(millimetres.height()) + "\"/></a:xfrm><a:prstGeom prst=\"rect\"><a:avLst/></a:prstGeom>";
}

TextDocument::TextDocument(const PageMargins& margins) : parts_(std::make_unique<DocumentParts>()) {
  parts_->Margins = margins;
}
// Defaulted here and not in the header, since deleting DocumentParts needs its full definition. A
// document that was moved from has no parts left and may only be destroyed.
TextDocument::TextDocument(TextDocument&&) noexcept = default;
TextDocument::~TextDocument() = default;

void TextDocument::Write(const QString& text, const TextFont& font) { parts_->Open += Run(text, font); }
// The alignment is read when the paragraph ends, so the last call before that holds for the whole
// paragraph, also for text written earlier.
void TextDocument::SetAlignment(ParagraphAlignment alignment) { parts_->Alignment = alignment; }

void TextDocument::EndParagraph(double lineMillimetres) {
  // The exchange leaves Open empty for the next paragraph. Ending a paragraph in which nothing was
  // written gives an empty line.
  parts_->Body += Paragraph(std::exchange(parts_->Open, {}), parts_->Alignment, lineMillimetres);
}

// The break is a run like any other: text written after it stays in the same paragraph and goes on
// at the top of the next page.
void TextDocument::BreakPage() { parts_->Open += "<w:r><w:br w:type=\"page\"/></w:r>"; }

// The object is a run of the open paragraph and so lands on the page where that paragraph falls.
// The box has no fill, border or inner margins and does not wrap, so the text starts right at the
// corner of the rectangle. A program that does not know wps skips the whole Choice.
void TextDocument::PlaceText(const QRectF& millimetres, const QString& text, const TextFont& font, Anchor anchor) {
  parts_->Open +=
      "<w:r><mc:AlternateContent><mc:Choice Requires=\"wps\">" +
      Placed(millimetres, ++parts_->Shapes,
             "<a:graphicData uri=\"http://schemas.microsoft.com/office/word/2010/wordprocessingShape\"><wps:wsp>"
             "<wps:cNvSpPr txBox=\"1\"/><wps:spPr>" +
                 Shape(millimetres) + "<a:noFill/><a:ln><a:noFill/></a:ln></wps:spPr><wps:txbx><w:txbxContent>" +
                 Paragraph(Run(text, font), ParagraphAlignment::Left) +
                 "</w:txbxContent></wps:txbx><wps:bodyPr wrap=\"none\" lIns=\"0\" tIns=\"0\" rIns=\"0\" bIns=\"0\">"
                 "<a:spAutoFit/></wps:bodyPr></wps:wsp></a:graphicData>",
             anchor) +
      "</mc:Choice></mc:AlternateContent></w:r>";
}

void TextDocument::PlacePicture(const QRectF& millimetres, const QImage& picture) {
  QByteArray png;
  QBuffer buffer(&png);
  // Comes before any change to the document, so a picture that cannot be saved, such as a null
  // one, leaves the document as it was.
  if (!picture.save(&buffer, "PNG")) throw Error("Obrázek nelze vložit do dokumentu.");
  // Must come before the relation id is built below: the id takes the new count, so the first
  // picture is "picture1", the name that SaveDocx gives it.
  parts_->Pictures.push_back(png);
  parts_->Open +=
      "<w:r>" +
      Placed(
          millimetres, ++parts_->Shapes,
          "<a:graphicData uri=\"" + kDrawing +
              "picture\"><pic:pic><pic:nvPicPr><pic:cNvPr id=\"0\" name=\"Obrázek\"/><pic:cNvPicPr/></pic:nvPicPr><pic:blipFill><a:blip r:embed=\"picture" +
              QString::number(parts_->Pictures.size()) +
              "\"/><a:stretch><a:fillRect/></a:stretch></pic:blipFill><pic:spPr>" + Shape(millimetres) +
              "</pic:spPr></pic:pic></a:graphicData>") +
      "</w:r>";
}

void TextDocument::SetPageFooter(const QString& words, const TextFont& font) {
  // The "1" only stands in until the word processor works out the PAGE field. No space is put
  // before the number, so the words must bring their own. A second call replaces the footer.
  parts_->Footer = Paragraph(Run(words, font) + "<w:fldSimple w:instr=\"PAGE\">" + Run("1", font) + "</w:fldSimple>",
                             ParagraphAlignment::Centre);
}

void TextDocument::SaveDocx(const QString& path) const {
  // Runs and drawings use these prefixes without declaring them, so the root element of the
  // document and of the footer must do it.
  const QString spaces = " xmlns:w=\"" + kWords + "\" xmlns:r=\"" + kOffice + "\" xmlns:wp=\"" + kDrawing +
                         "wordprocessingDrawing\" xmlns:a=\"" + kDrawing + "main\" xmlns:pic=\"" + kDrawing +
                         "picture\" xmlns:wps=\"http://schemas.microsoft.com/office/word/2010/wordprocessingShape\""
                         " xmlns:mc=\"http://schemas.openxmlformats.org/markup-compatibility/2006\"";
  const QString types = "application/vnd.openxmlformats-officedocument.wordprocessingml.";
  const auto Relation = [](const QString& id, const QString& kind, const QString& target) {
    return "<Relationship Id=\"" + id + "\" Type=\"" + kOffice + '/' + kind + "\" Target=\"" + target + "\"/>";
  };
  const PageMargins& margins = parts_->Margins;
  // Decides four things that must agree: the content type, the relation, the part itself and the
  // reference in the section.
  const bool footer = !parts_->Footer.isEmpty();

  ZipWriter archive;
  archive.Add(
      "[Content_Types].xml",
      (kHead + "<Types xmlns=\"" + kPackage +
       "content-types\"><Default Extension=\"rels\""
       " ContentType=\"application/vnd.openxmlformats-package.relationships+xml\"/>"
       "<Default Extension=\"png\" ContentType=\"image/png\"/>"
       "<Override PartName=\"/word/document.xml\" ContentType=\"" +
       types + "document.main+xml\"/><Override PartName=\"/word/styles.xml\" ContentType=\"" + types +
       "styles+xml\"/>" +
       (footer ? "<Override PartName=\"/word/footer.xml\" ContentType=\"" + types + "footer+xml\"/>" : QString()) +
       "</Types>")
          .toUtf8());
  // This target counts from the root of the package; those in document.xml.rels count from the
  // word folder.
  archive.Add("_rels/.rels", (kHead + "<Relationships xmlns=\"" + kPackage + "relationships\">" +
                              Relation("document", "officeDocument", "word/document.xml") + "</Relationships>")
                                 .toUtf8());
  archive.Add(
      "word/styles.xml",
      (kHead + "<w:styles" + spaces +
       "><w:docDefaults><w:rPrDefault><w:rPr><w:rFonts w:ascii=\"Arial\" w:hAnsi=\"Arial\" w:cs=\"Arial\"/>"
       "<w:sz w:val=\"20\"/><w:lang w:val=\"cs-CZ\"/></w:rPr></w:rPrDefault><w:pPrDefault/></w:docDefaults></w:styles>")
          .toUtf8());

  // Collected while the parts are added and written after the last of them.
  QString relations = Relation("styles", "styles", "styles.xml");
  for (size_t i = 0; i < parts_->Pictures.size(); ++i) {
    const QString name = "picture" + QString::number(i + 1);
    relations += Relation(name, "image", "media/" + name + ".png");
    archive.Add("word/media/" + name + ".png", parts_->Pictures[i]);
  }
  if (footer) {
    relations += Relation("footer", "footer", "footer.xml");
    archive.Add("word/footer.xml", (kHead + "<w:ftr" + spaces + '>' + parts_->Footer + "</w:ftr>").toUtf8());
  }
  archive.Add(
      "word/_rels/document.xml.rels",
      (kHead + "<Relationships xmlns=\"" + kPackage + "relationships\">" + relations + "</Relationships>").toUtf8());
  // Text after the last EndParagraph is saved too, as a paragraph of its own, but stays open in
  // the document.
  const QString last = parts_->Open.isEmpty() ? QString() : Paragraph(parts_->Open, parts_->Alignment);
  // The section's properties must be the last thing in the body. The page is A4 in twips, 210 mm
  // giving 11906. The footer stands half the bottom margin above the edge: with 15 mm that is 7.5
  // mm, or 425 twips.
  archive.Add(
      "word/document.xml",
      (kHead + "<w:document" + spaces + "><w:body>" + parts_->Body + last + "<w:sectPr>" +
       (footer ? "<w:footerReference w:type=\"default\" r:id=\"footer\"/>" : "") +
       QString("<w:pgSz w:w=\"11906\" w:h=\"16838\"/><w:pgMar w:top=\"%1\" w:right=\"%2\" w:bottom=\"%3\""
               " w:left=\"%4\" w:header=\"0\" w:footer=\"%5\" w:gutter=\"0\"/></w:sectPr></w:body></w:document>")
           .arg(Twips(margins.Top))
           .arg(Twips(margins.Right))
           .arg(Twips(margins.Bottom))
           .arg(Twips(margins.Left))
           .arg(Twips(margins.Bottom / 2)))
          .toUtf8());
  SaveFile(path, archive.Finish());
}
