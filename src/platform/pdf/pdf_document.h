// A PDF document in memory: pages drawn on a Canvas, files loaded, joined, stamped, signed and saved.
// Letters, imports and the signing of documents use it. Whatever fails throws Error.
#pragma once
#include "platform/drawing/canvas.h"

class Certificate;

struct PdfSigning {
  QString Reason = {};
  QDateTime Date = {};  // null: now
  int Appearance = -1;  // a drawing of this document
  int Page = 0;         // which carries the signature
  QRectF AreaMm = {};   // from the page's top-left corner; an empty one shows nothing
  std::function<void(const QByteArray& bytes)> Append = {};  // gets the signed bytes in pieces
  std::function<QByteArray()> Finish = {};                   // the detached PKCS#7; an empty one makes the save fail
  int Room = 8192;                                           // bytes kept for it in the file
};

PdfSigning SignedWith(const Certificate& certificate, const QString& reason);

class PdfDocument {  // pages count from 0
 public:
  PdfDocument();                                 // without pages
  static PdfDocument Load(const QString& path);  // the file may change or go afterwards
  static PdfDocument Read(const QByteArray& bytes);
  PdfDocument(PdfDocument&&) noexcept;
  PdfDocument& operator=(PdfDocument&&) noexcept;
  ~PdfDocument();

  // What lists of files and screen readers say about it. The language is "cs" or "en".
  void Describe(const QString& title, const QString& language);

  int PageCount() const;
  QSizeF PageSizeMm(int page) const;  // as seen, turned pages included
  bool Signed() const;                // the loaded file carries a signature

  // One page is open at a time; the next one, a save or FinishPage closes it. A canvas lives as long as its document.
  // A new page begins with the font of the one drawn before.
  Canvas& AddPage(const QSizeF& millimetres, const QSize& pixels);
  Canvas& UpdatePage(int page, const QSize& pixels);  // draws over what is there
  void FinishPage();
  bool PageOpen() const;
  Canvas& AddDrawing(const QSizeF& millimetres, const QSize& pixels);  // for signatures, not a page
  int FinishDrawing();                                                 // its number

  void DeletePage(int page);
  void AppendPages(PdfDocument& source, int first, int count);
  void AppendPages(PdfDocument& source) { AppendPages(source, 0, source.PageCount()); }
  void PadToEven();  // a blank page of the last one's size after an odd count

  // A signed file cannot be saved again, because its signature would break; its pages can be appended to another
  // document, and leave the signature behind. The file is marked PDF/A-3b while everything in it is.
  QByteArray Bytes();
  void Save(const QString& path);
  QByteArray SignedBytes(const PdfSigning& signing);
  void SaveSigned(const QString& path, const PdfSigning& signing);

 private:
  struct Content;
  std::unique_ptr<Content> content_;
};
