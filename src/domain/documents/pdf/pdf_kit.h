// The PDF kit of letters, imports and signing: one document at a time, with sizes in a unit of the caller's choice.
// Thin over platform/pdf; whatever fails throws Error, and callers put their own words before its text.
#pragma once
#include "platform/pdf/pdf_document.h"

enum class PdfUnit { Millimetre, HundredthMm };

struct PageSurface {  // an existing page, opened for drawing
  Canvas& Page;
  double Text = 1;  // by which sizes of texts and stamps are multiplied
};

class PdfKit {  // pages count from 0
 public:
  void CreateMemDocument();
  void LoadFromFile(const QString& fileName);
  void Describe(const QString& title, const QString& language) { Document().Describe(title, language); }
  void Close();
  bool IsOpen() const { return document_.has_value(); }
  bool IsSigned() const;

  void SetUnit(PdfUnit unit) { unit_ = unit; }
  double MMToUnit(double millimetres) const;
  int GetPageCount() const;
  QSizeF GetPageSize(int page) const;

  void AddPagesFrom(PdfKit& source, int first, int count);
  void AddPagesFrom(PdfKit& source) { AddPagesFrom(source, 0, source.GetPageCount()); }
  void DeletePage(int page);
  Canvas& AddPage(const QSizeF& size, const QSize& pixels);
  Canvas& UpdatePage(int page, const QSize& pixels);
  PageSurface UpdatePage(int page);  // in pixels that suit its size
  bool IsPageOpen() const { return document_ && document_->PageOpen(); }
  void FinishPage();
  Canvas& AddResource(const QSizeF& size, const QSize& pixels);
  int FinishResource();

  void SaveToFile(const QString& fileName);
  void SaveToFileWithSign(const QString& fileName, const PdfSigning& signing);  // a date of 1970 means now
  QByteArray SaveToDataWithSign(const PdfSigning& signing);

 private:
  PdfDocument& Document() const;
  QSizeF Millimetres(const QSizeF& size) const { return size / MMToUnit(1); }
  mutable std::optional<PdfDocument> document_;
  PdfUnit unit_ = PdfUnit::Millimetre;
};
