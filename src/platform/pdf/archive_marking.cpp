/*
 * Puts the PDF/A-3b claim into a document and takes it out again. The claim is the level written
 * in the metadata stream of the root, and Declared is the one test for it, on which FitsArchive
 * and RemoveArchiveMark both rest. The PDF document asks FitsArchive after reading a file, keeps
 * the answer, and before writing calls MarkAsArchive or RemoveArchiveMark by it.
 */
#include "platform/pdf/archive_marking.h"

#include <QColorSpace>

#include "platform/pdf/pdfa_conversion.h"

static constexpr const char* kMetadata = R"(<?xpacket begin="" id="W5M0MpCehiHzreSzNTczkc9d"?>
<x:xmpmeta xmlns:x="adobe:ns:meta/">
 <rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#">
  <rdf:Description rdf:about="" xmlns:pdfaid="http://www.aiim.org/pdfa/ns/id/">
   <pdfaid:part>3</pdfaid:part>
   <pdfaid:conformance>B</pdfaid:conformance>
  </rdf:Description>
%1 </rdf:RDF>
</x:xmpmeta>
<?xpacket end="w"?>
)";
static constexpr const char* kTitle =
    R"(  <rdf:Description rdf:about="" xmlns:dc="http://purl.org/dc/elements/1.1/">
   <dc:title><rdf:Alt><rdf:li xml:lang="x-default">%1</rdf:li></rdf:Alt></dc:title>
  </rdf:Description>
)";

// The title is escaped because a "&" or "<" in it would break the XML. An empty title leaves out
// the whole description, not just its text.
static std::string MetadataOf(const PdfLabel& label) {
  const QString title = label.Title.isEmpty() ? QString() : QString(kTitle).arg(label.Title.toHtmlEscaped());
  return QString(kMetadata).arg(title).toStdString();
}

static bool Declared(QPDF& document) {
  QPDFObjectHandle metadata = document.getRoot().getKey("/Metadata");
  if (!metadata.isStream()) return false;
  const std::shared_ptr<Buffer> text = metadata.getRawStreamData();  // such metadata must not be compressed
  // The array only borrows the buffer's memory, so text must live until the level has been read.
  return PdfALevel(QByteArray::fromRawData(reinterpret_cast<const char*>(text->getBuffer()),
                                           static_cast<qsizetype>(text->getSize())))
      .startsWith("PDF/A");
}

bool FitsArchive(QPDF& document) {
  if (!Declared(document)) return false;
  QPDFObjectHandle intents = document.getRoot().getKey("/OutputIntents");
  for (int i = 0; intents.isArray() && i < intents.getArrayNItems(); ++i) {
    QPDFObjectHandle profile = intents.getArrayItem(i).isDictionary()
                                   ? intents.getArrayItem(i).getKey("/DestOutputProfile")
                                   : QPDFObjectHandle();
    // MarkAsArchive puts one sRGB intent in place of all others. Colours meant for a profile with
    // 4 components would then be misread, so such a document does not fit; an intent without a
    // profile stream is no obstacle.
    if (profile.isStream() &&
        !(profile.getDict().getKey("/N").isInteger() && profile.getDict().getKey("/N").getIntValue() == 3))
      return false;
  }
  return true;
}

void MarkAsArchive(QPDF& document, const PdfLabel& label) {
  static const std::string profile = QColorSpace(QColorSpace::SRgb).iccProfile().toStdString();
  QPDFObjectHandle root = document.getRoot();
  QPDFObjectHandle metadata = QPDFObjectHandle::newStream(&document, MetadataOf(label));
  metadata.getDict().replaceKey("/Type", QPDFObjectHandle::newName("/Metadata"));
  metadata.getDict().replaceKey("/Subtype", QPDFObjectHandle::newName("/XML"));
  root.replaceKey("/Metadata", metadata);
  if (!label.Language.isEmpty())
    root.replaceKey("/Lang", QPDFObjectHandle::newUnicodeString(label.Language.toStdString()));
  QPDFObjectHandle colours = QPDFObjectHandle::newStream(&document, profile);
  // sRGB has three components. FitsArchive looks for the same 3, so this intent passes when the
  // file is read back.
  colours.getDict().replaceKey("/N", QPDFObjectHandle::newInteger(3));
  QPDFObjectHandle intent =
      QPDFObjectHandle::parse("<< /Type /OutputIntent /S /GTS_PDFA1 /OutputConditionIdentifier (sRGB) /Info (sRGB) >>");
  intent.replaceKey("/DestOutputProfile", colours);
  root.replaceKey("/OutputIntents", QPDFObjectHandle::newArray({ document.makeIndirectObject(intent) }));
  document.getTrailer().removeKey("/Info");  // it would have to say the same as the metadata
}

void RemoveArchiveMark(QPDF& document) {
  // Metadata without the claim stays; otherwise the whole stream goes, title included.
  if (Declared(document)) document.getRoot().removeKey("/Metadata");
}
