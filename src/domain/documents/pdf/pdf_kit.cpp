/*
 * Holds at most one PDF document and passes requests on to it, converting page sizes between the
 * caller's unit and millimetres. A document has to be created or loaded first, since the accessor
 * throws when there is none. Both ways of signing settle the date before the document sees it.
 */
#include "domain/documents/pdf/pdf_kit.h"

PdfDocument& PdfKit::Document() const {
  if (!document_) throw Error("Dokument PDF není otevřený.");
  return *document_;
}

void PdfKit::CreateMemDocument() { document_.emplace(); }
// The assignment follows a finished load, so a file that cannot be read leaves the open document
// as it was.
void PdfKit::LoadFromFile(const QString& fileName) { document_ = PdfDocument::Load(fileName); }
void PdfKit::Close() { document_.reset(); }
bool PdfKit::IsSigned() const { return Document().Signed(); }

double PdfKit::MMToUnit(double millimetres) const {
  // With 1 this is the number of units in a millimetre, by which Millimetres() divides: 21000
  // hundredths become 210.
  return unit_ == PdfUnit::HundredthMm ? millimetres * 100 : millimetres;
}
int PdfKit::GetPageCount() const { return Document().PageCount(); }
QSizeF PdfKit::GetPageSize(int page) const { return Document().PageSizeMm(page) * MMToUnit(1); }

void PdfKit::AddPagesFrom(PdfKit& source, int first, int count) {
  Document().AppendPages(source.Document(), first, count);
}
void PdfKit::DeletePage(int page) { Document().DeletePage(page); }
Canvas& PdfKit::AddPage(const QSizeF& size, const QSize& pixels) {
  return Document().AddPage(Millimetres(size), pixels);
}
Canvas& PdfKit::UpdatePage(int page, const QSize& pixels) { return Document().UpdatePage(page, pixels); }

PageSurface PdfKit::UpdatePage(int page) {
  const QSizeF size = GetPageSize(page);
  const bool small = size.width() < 1000;
  // An A4 page 210 wide gets 2100 by 2970 pixels and a text factor of 1.5. Opened in hundredths it
  // is 21000 wide, gets one pixel for each unit and the factor 3.
  return { UpdatePage(page, (size * (small ? 10 : 1)).toSize()), small ? 1.5 : size.width() > 4000 ? 3.0 : 1.0 };
}

void PdfKit::FinishPage() { Document().FinishPage(); }
Canvas& PdfKit::AddResource(const QSizeF& size, const QSize& pixels) {
  return Document().AddDrawing(Millimetres(size), pixels);
}
int PdfKit::FinishResource() { return Document().FinishDrawing(); }

static PdfSigning Dated(PdfSigning signing) {
  // A date that was never set has the year 0 and is cleared here as well.
  if (signing.Date.date().year() <= 1970) signing.Date = {};
  return signing;
}

void PdfKit::SaveToFile(const QString& fileName) { Document().Save(fileName); }
void PdfKit::SaveToFileWithSign(const QString& fileName, const PdfSigning& signing) {
  Document().SaveSigned(fileName, Dated(signing));
}
QByteArray PdfKit::SaveToDataWithSign(const PdfSigning& signing) { return Document().SignedBytes(Dated(signing)); }
