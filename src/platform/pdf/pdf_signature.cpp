/*
 * Finds, removes and writes the signature fields of a PDF. WriteSigned hangs a signature field
 * with placeholders on a page, lets the caller's function write the file, and then fills the
 * written bytes in place without changing their length. The order is strict: the byte range is
 * filled in first, because it is itself signed, then the covered bytes go to Append, and only then
 * does Finish deliver the signature. The document gets its field only for the time of the writing.
 */
#include "platform/pdf/pdf_signature.h"

#include <QRandomGenerator>

#include "platform/house.h"
#include "platform/pdf/page_forms.h"

// An empty signature field, still waiting to be signed, has no dictionary as its value and does
// not count. The value may also be inherited from a parent field.
static bool IsSigned(QPDFFormFieldObjectHelper field) {
  return field.getFieldType() == "/Sig" && field.getInheritableFieldValue("/V").isDictionary();
}

bool HasSignature(QPDF& document) {
  QPDFAcroFormDocumentHelper form(document);
  if (!form.hasAcroForm()) return false;
  for (QPDFFormFieldObjectHelper field : form.getFormFields()) {
    if (IsSigned(field)) return true;
  }
  return false;
}

// The signed fields are gathered first, while their values can still be read. The widgets on the
// pages are tested by themselves, so one that the form does not list goes as well; that is why the
// early return comes only after the pages.
void DropSignatures(QPDF& document) {
  QPDFAcroFormDocumentHelper form(document);
  std::set<QPDFObjGen> dropped;
  if (form.hasAcroForm()) {
    for (QPDFFormFieldObjectHelper field : form.getFormFields()) {
      if (IsSigned(field)) dropped.insert(field.getObjectHandle().getObjGen());
    }
  }
  for (QPDFPageObjectHelper& page : QPDFPageDocumentHelper(document).getAllPages()) {
    QPDFObjectHandle notes = page.getObjectHandle().getKey("/Annots");
    if (!notes.isArray()) continue;
    std::vector<QPDFObjectHandle> kept = notes.getArrayAsVector();
    const size_t before = kept.size();
    std::erase_if(kept, [](QPDFObjectHandle& note) {
      return note.isDictionary() && note.getKey("/Subtype").isNameAndEquals("/Widget") &&
             IsSigned(QPDFFormFieldObjectHelper(note));
    });
    // A page that loses nothing keeps its own array object.
    if (kept.size() != before) page.getObjectHandle().replaceKey("/Annots", QPDFObjectHandle::newArray(kept));
  }
  if (dropped.empty()) return;
  form.removeFormFields(dropped);
  // These entries speak of signatures only and would refer to what is gone.
  document.getRoot().getKey("/AcroForm").removeKey("/SigFlags");
  document.getRoot().removeKey("/Perms");
  document.getRoot().removeKey("/DSS");
}

static std::string PdfTime(const QDateTime& time) {
  // The sign is taken apart from the digits: 120 minutes give +02'00', and -90 give -01'30'.
  const int minutes = time.offsetFromUtc() / 60;
  return QString("D:%1%2%3'%4'")
      .arg(time.toString("yyyyMMddHHmmss"), minutes < 0 ? "-" : "+")
      .arg(std::abs(minutes) / 60, 2, 10, QChar('0'))
      .arg(std::abs(minutes) % 60, 2, 10, QChar('0'))
      .toStdString();
}

// From the corner of the page as seen to the page's own coordinates.
static QPDFObjectHandle Placed(const PageBox& box, const QRectF& areaMm) {
  if (areaMm.isEmpty()) return QPDFObjectHandle::parse("[0 0 0 0]");
  const double unit = 72 / 25.4;
  const QRectF& r = box.Points;
  const double left = areaMm.left() * unit, width = areaMm.width() * unit, height = areaMm.height() * unit;
  // PDF counts upwards from the bottom. On a page 297 mm high, an area 30 mm high and 20 mm from
  // the top has its bottom at 247 mm, about 700 points.
  const double bottom = box.Seen().height() - areaMm.top() * unit - height;
  QRectF placed(r.left() + left, r.top() + bottom, width, height);
  // A page turned by 90 shows its own right edge at the bottom, so the distance from the bottom
  // counts back from the right, and width and height change places.
  if (box.Turned == 90) placed = { r.right() - bottom - height, r.top() + left, height, width };
  if (box.Turned == 180) placed = { r.right() - left - width, r.bottom() - bottom - height, width, height };
  if (box.Turned == 270) placed = { r.left() + bottom, r.bottom() - left - width, height, width };
  return QPDFObjectHandle::newFromRectangle({ placed.left(), placed.top(), placed.right(), placed.bottom() });
}

QByteArray WriteSigned(QPDF& document, const PdfSigning& signing, QPDFObjectHandle appearance,
                       const std::function<QByteArray()>& write) {
  const std::vector<QPDFPageObjectHelper> pages = QPDFPageDocumentHelper(document).getAllPages();
  if (signing.Page < 0 || signing.Page >= static_cast<int>(pages.size()))
    throw Error("Stránka pro podpis v dokumentu není.");
  QPDFObjectHandle page = pages[signing.Page].getObjectHandle();

  // Ten digits hold the place of every number; the first number is drawn at random, so that no text of the document
  // equals it.
  const std::string mark = std::to_string(QRandomGenerator::global()->bounded(1000000000, 2000000000));
  QPDFObjectHandle value =
      QPDFObjectHandle::parse("<< /Type /Sig /Filter /Adobe.PPKLite /SubFilter /ETSI.CAdES.detached /ByteRange [ 0 " +
                              mark + " " + mark + " " + mark + " ] >>");
  // The writer puts these zero bytes down as hex digits, two for each byte.
  value.replaceKey("/Contents", QPDFObjectHandle::newString(std::string(size_t(signing.Room), '\0')));
  value.replaceKey("/M", QPDFObjectHandle::newString(PdfTime(signing.Date.isNull() ? Clock() : signing.Date)));
  if (!signing.Reason.isEmpty())
    value.replaceKey("/Reason", QPDFObjectHandle::newUnicodeString(signing.Reason.toStdString()));

  QPDFObjectHandle field = document.makeIndirectObject(
      QPDFObjectHandle::parse("<< /Type /Annot /Subtype /Widget /FT /Sig /F 132 /T (Podpis) >>"));
  field.replaceKey("/V", document.makeIndirectObject(value));
  field.replaceKey("/P", page);
  field.replaceKey("/Rect", Placed(BoxOf(page), signing.AreaMm));
  if (!appearance.isStream()) {  // archives ask for a look even where nothing is shown
    appearance = QPDFObjectHandle::newStream(&document, " ");
    appearance.replaceDict(QPDFObjectHandle::parse("<< /Type /XObject /Subtype /Form /BBox [0 0 0 0] >>"));
  }
  QPDFObjectHandle look = QPDFObjectHandle::newDictionary();
  look.replaceKey("/N", appearance);
  field.replaceKey("/AP", look);
  QPDFAcroFormDocumentHelper form(document);
  // This also creates the form when the document has none, and renames the field if its name is
  // taken, so it must come before the flags are set.
  form.addAndRenameFormFields({ field });
  document.getRoot().getKey("/AcroForm").replaceKey("/SigFlags", QPDFObjectHandle::newInteger(3));
  QPDFObjectHandle notes = page.getKey("/Annots");
  // The notes are copied into a new array, so that the old one can be put back untouched. Where
  // the page had none, a null is put back, which removes the key.
  std::vector<QPDFObjectHandle> more = notes.isArray() ? notes.getArrayAsVector() : std::vector<QPDFObjectHandle>();
  more.push_back(field);
  page.replaceKey("/Annots", QPDFObjectHandle::newArray(more));
  // Runs on every way out, also when the writing or Finish throws.
  const auto restore = qScopeGuard([&] {  // the document itself stays unsigned
    page.replaceKey("/Annots", notes);
    form.removeFormFields({ field.getObjGen() });
    document.getRoot().getKey("/AcroForm").removeKey("/SigFlags");
  });

  QByteArray file = write();
  const QByteArray number = QByteArray::fromStdString(mark), numbers = number + ' ' + number + ' ' + number;
  // The signature's place is the first <...> after the numbers. With a Room of 8192 it must be
  // 16386 characters long, brackets included; any other length means that something else was
  // found.
  const qsizetype range = file.indexOf(numbers), begin = file.indexOf('<', range), end = file.indexOf('>', begin) + 1;
  if (range < 0 || end - begin != 2 * signing.Room + 2) throw Error("Podpis se nepodařilo vložit do dokumentu.");
  // With begin at 5000, end at 21386 and a file of 30000 bytes this is "5000 21386 8614". Spaces
  // fill it up to the 32 characters of the placeholders, so nothing behind it moves.
  const QByteArray covered =
      QByteArray::number(begin) + ' ' + QByteArray::number(end) + ' ' + QByteArray::number(file.size() - end);
  file.replace(range, numbers.size(), covered.leftJustified(numbers.size(), ' '));

  if (signing.Append) {
    signing.Append(file.left(begin));
    signing.Append(file.mid(end));
  }
  const QByteArray signature = signing.Finish ? signing.Finish() : QByteArray();
  if (signature.isEmpty()) throw Error("Dokument nebyl podepsán.");
  if (signature.size() > signing.Room) throw Error("Podpis je příliš dlouhý.");
  // The unused rest of the place stays zeros: 3000 bytes fill 6000 of 16384 digits. The range
  // leaves this place out, so filling it does not change what was signed.
  file.replace(begin + 1, 2 * signature.size(), signature.toHex());
  return file;
}
