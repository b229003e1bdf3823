/*
 * Builds, reads, joins, signs and writes PDF documents. Drawing is put off: AddPage, UpdatePage
 * and AddDrawing hand out a canvas that records, and PlaceDrawings later turns all recordings into
 * forms at once, before the document is written or joined. Bytes and SignedBytes both pass through
 * Prepare, which refuses a document that was read with a signature. Content holds all the state,
 * and Guarded turns failures of the library into errors for the user.
 */
#include "platform/pdf/pdf_document.h"

#include <QThread>

#include "platform/files/file_bytes.h"
#include "platform/pdf/archive_marking.h"
#include "platform/pdf/foreign_file.h"
#include "platform/pdf/page_forms.h"
#include "platform/pdf/pdf_signature.h"
#include "platform/security/certificates.h"

static constexpr double kPointsPerMm = 72 / 25.4;

struct PdfDocument::Content {
  struct Drawn {
    Drawing What;
    QPDFObjectHandle Page;  // none for the look of a signature
    QPDFObjectHandle Form = {};
  };
  QPDF File;
  // Held by pointer, so that canvases already handed out, Open and LastAdded stay valid while the
  // list grows. Entries are never taken out, because Looks refers to them by index.
  std::vector<std::unique_ptr<Drawn>> Drawings;
  std::vector<size_t> Looks;  // drawings that are no pages
  Drawn* Open = nullptr;
  const Canvas* LastAdded = nullptr;  // stamps in between do not change the font of letters
  // Archive starts true for a new document, is set by FitsArchive for one that was read, and can
  // only be lost by joining.
  bool Signed = false, Archive = true;
  PdfLabel Label = {};
  std::optional<QPDFAcroFormDocumentHelper> Fields;  // kept from one joined file to the next: making it reads all pages

  const std::vector<QPDFObjectHandle>& Pages() { return File.getAllPages(); }

  QPDFObjectHandle Page(int page) {
    if (page < 0 || page >= static_cast<int>(Pages().size())) throw Error("Stránka v dokumentu PDF není.");
    return Pages()[page];
  }

  Canvas& Draw(const QSizeF& points, const QSize& pixels, QPDFObjectHandle page) {
    // Paint divides by the size in pixels, so an empty one must not get through.
    if (pixels.isEmpty() || points.isEmpty()) throw Error("Stránka PDF nemá rozměry.");
    Open = Drawings.emplace_back(new Drawn{ { points, pixels }, page }).get();
    return Open->What.Surface;
  }

  void PlaceDrawings() {  // what is drawn on the same canvas afterwards comes on top the next time
    Open = nullptr;
    std::vector<Drawn*> placed;
    std::vector<const Drawing*> drawings;
    for (const std::unique_ptr<Drawn>& drawn : Drawings) {
      // An empty recording has nothing new. A look that was placed earlier keeps its form.
      if (drawn->What.Drawn.Empty()) continue;
      placed.push_back(drawn.get());
      drawings.push_back(&drawn->What);
    }
    const std::vector<QPDFObjectHandle> forms = MakeForms(File, drawings);
    for (size_t i = 0; i < forms.size(); ++i) {
      if (placed[i]->Page.isInitialized())
        PutOnPage(File, placed[i]->Page, forms[i]);
      else
        placed[i]->Form = forms[i];
      // Without this the next save would put the same drawing on the page once more.
      placed[i]->What.Drawn.Clear();
    }
  }

  void Prepare() {
    if (Signed) throw Error("Dokument PDF je elektronicky podepsaný, uložením by se podpis ztratil.");
    PlaceDrawings();
    if (Pages().empty()) throw Error("Dokument PDF nemá žádnou stránku.");
    Fields.reset();
    if (Archive)
      MarkAsArchive(File, Label);
    else
      RemoveArchiveMark(File);
  }
};

// Runs work on a document; what the library throws becomes an Error that a user can read.
template <class Work>
static auto Guarded(Work work) -> decltype(work()) {
  try {
    return work();
  } catch (const Error&) {
    // Our own errors keep their text. The library's exception is a std::exception too, so its
    // handler must stand before the general one.
    throw;
  } catch (const QPDFExc& failure) {
    if (failure.getErrorCode() == qpdf_e_password) throw Error("Dokument PDF je chráněný heslem.");
    throw Error("Soubor není platný dokument PDF.");
  } catch (const std::exception&) {
    throw Error("Dokument PDF je poškozený.");
  }
}

// The library follows references by calling itself, one call for each object of a chain: a large document gets
// a stack that holds them all.
static void WithDeepStack(size_t objects, const std::function<void()>& work) {
  // Either way the work has ended when this returns, so it may refer to the caller's variables.
  if (objects < 5'000) return work();
  std::exception_ptr failure;
  const std::unique_ptr<QThread> thread(QThread::create([&] {
    try {
      work();
    } catch (...) {
      // An exception must not leave the thread's function. It is carried over and thrown again in
      // the calling thread, where Guarded can translate it.
      failure = std::current_exception();
    }
  }));
  thread->setStackSize(512 << 20);
  thread->start();
  thread->wait();
  if (failure) std::rethrow_exception(failure);
}

PdfDocument::PdfDocument() : content_(std::make_unique<Content>()) {
  content_->File.emptyPDF();
  content_->File.setSuppressWarnings(true);
}

// These stand here and not in the class because deleting the content needs its full definition.
PdfDocument::PdfDocument(PdfDocument&&) noexcept = default;
PdfDocument& PdfDocument::operator=(PdfDocument&&) noexcept = default;
PdfDocument::~PdfDocument() = default;

PdfDocument PdfDocument::Load(const QString& path) { return Read(LoadFile(path)); }

PdfDocument PdfDocument::Read(const QByteArray& bytes) {
  return Guarded([&] {
    PdfDocument document;
    // The constructor has already made its own content an empty PDF, so the file is read into a
    // fresh one. That takes its place only when everything has succeeded.
    auto content = std::make_unique<Content>();
    ReadForeignDocument(content->File, bytes);
    if (content->Pages().empty()) throw Error("Dokument PDF nemá žádnou stránku.");
    content->Signed = HasSignature(content->File);
    content->Archive = FitsArchive(content->File);
    document.content_ = std::move(content);
    return document;
  });
}

// Only kept here. Prepare writes it, and only while the document counts as an archive.
void PdfDocument::Describe(const QString& title, const QString& language) { content_->Label = { title, language }; }

int PdfDocument::PageCount() const { return static_cast<int>(content_->Pages().size()); }

// The size as the reader sees it: a page of 595 by 842 points turned by 90 is about 297 by 210 mm.
QSizeF PdfDocument::PageSizeMm(int page) const { return BoxOf(content_->Page(page)).Seen() / kPointsPerMm; }

bool PdfDocument::Signed() const { return content_->Signed; }

Canvas& PdfDocument::AddPage(const QSizeF& millimetres, const QSize& pixels) {
  return Guarded([&]() -> Canvas& {
    const QSizeF points = millimetres * kPointsPerMm;
    QPDFObjectHandle page = content_->File.makeIndirectObject(BlankPage(points));
    // Comes before the page is added, so that a size refused by Draw leaves the list of pages as
    // it was.
    Canvas& canvas = content_->Draw(points, pixels, page);
    if (const Canvas* before = std::exchange(content_->LastAdded, &canvas)) canvas.TakeStyle(*before);
    content_->File.addPage(page, false);
    return canvas;
  });
}

Canvas& PdfDocument::UpdatePage(int page, const QSize& pixels) {
  return Guarded([&]() -> Canvas& {
    QPDFObjectHandle object = content_->Page(page);
    return content_->Draw(BoxOf(object).Seen(), pixels, object);
  });
}

void PdfDocument::FinishPage() { content_->Open = nullptr; }

bool PdfDocument::PageOpen() const { return content_->Open != nullptr; }

Canvas& PdfDocument::AddDrawing(const QSizeF& millimetres, const QSize& pixels) {
  // The empty page handle makes PlaceDrawings keep the form for a signature instead of putting it
  // on a page.
  Canvas& canvas = content_->Draw(millimetres * kPointsPerMm, pixels, {});
  content_->Looks.push_back(content_->Drawings.size() - 1);
  return canvas;
}

int PdfDocument::FinishDrawing() {
  content_->Open = nullptr;
  // The number for PdfSigning's Appearance, counted from 0 among the looks alone. Without any look
  // it is -1, which SignedBytes takes as none.
  return static_cast<int>(content_->Looks.size()) - 1;
}

void PdfDocument::DeletePage(int page) {
  Guarded([&] {
    QPDFObjectHandle object = content_->Page(page);
    for (const std::unique_ptr<Content::Drawn>& drawn : content_->Drawings) {
      if (!drawn->Page.isInitialized() || !drawn->Page.isSameObjectAs(object)) continue;
      if (content_->Open == drawn.get()) content_->Open = nullptr;
      // The entry stays, emptied, so that the indices in Looks and the canvas behind LastAdded
      // remain valid.
      drawn->What.Drawn.Clear();
      drawn->Page = {};
    }
    content_->File.removePage(object);
    content_->File.replaceObject(object.getObjGen(), QPDFObjectHandle::newNull());  // a link would keep it in the file
    content_->Fields.reset();
  });
}

void PdfDocument::AppendPages(PdfDocument& source, int first, int count) {
  Guarded([&] {
    // Recordings are not copied with a page, so they must be part of it before. This changes the
    // source as well.
    source.content_->PlaceDrawings();
    content_->PlaceDrawings();
    WithDeepStack(source.content_->File.getObjectCount(), [&] {
      // Pages count from 0: of three pages, first 1 with count 2 is allowed and count 3 is not.
      if (first < 0 || count < 0 || first + count > source.PageCount()) throw Error("Stránka v dokumentu PDF není.");
      if (source.Signed()) DropSignatures(source.content_->File);
      QPDFAcroFormDocumentHelper from(source.content_->File);
      for (int i = first; i < first + count; ++i) {
        QPDFObjectHandle page = source.content_->Page(i), notes = page.getKey("/Annots");
        const bool annotated = notes.isArray() && notes.getArrayNItems() > 0;
        // Made at the first page with annotations, so that joining files without them does not pay
        // for it.
        if (annotated && !content_->Fields) content_->Fields.emplace(content_->File);
        content_->File.addPage(page, false);
        // Ties the copied annotations to form fields of this document. It needs the copy, which is
        // the last page only after addPage.
        if (annotated) content_->Fields->fixCopiedAnnotations(content_->Pages().back(), page, from);
      }
    });
    content_->Archive = content_->Archive && source.content_->Archive;
  });
}

void PdfDocument::PadToEven() {
  const int count = PageCount();
  if (count % 2 == 0) return;
  // Three pages get a fourth as large as the third is seen. Nothing is drawn on it, so one pixel
  // is enough to satisfy Draw.
  AddPage(PageSizeMm(count - 1), { 1, 1 });
  FinishPage();
}

QByteArray PdfDocument::Bytes() {
  return Guarded([&] {
    content_->Prepare();
    return WriteDocument(content_->File);
  });
}

void PdfDocument::Save(const QString& path) { SaveFile(path, Bytes()); }

QByteArray PdfDocument::SignedBytes(const PdfSigning& signing) {
  return Guarded([&] {
    content_->Prepare();
    const bool look = signing.Appearance >= 0 && signing.Appearance < static_cast<int>(content_->Looks.size());
    // Only Prepare makes the forms, so this must follow it. Looks leads from the number of the
    // look to the drawing: after two added pages, look 0 is drawing 2. A number out of range signs
    // without a form.
    QPDFObjectHandle form = look ? content_->Drawings[content_->Looks[signing.Appearance]]->Form : QPDFObjectHandle();
    return WriteSigned(content_->File, signing, form, [&] { return WriteDocument(content_->File); });
  });
}

void PdfDocument::SaveSigned(const QString& path, const PdfSigning& signing) { SaveFile(path, SignedBytes(signing)); }

PdfSigning SignedWith(const Certificate& certificate, const QString& reason) {
  // Append and Finish share this buffer, also in copies of the signing. Finish signs what was
  // gathered and leaves the buffer empty, so that a second signature does not cover the bytes of
  // the first.
  const auto covered = std::make_shared<QByteArray>();
  PdfSigning signing;
  signing.Reason = reason;
  signing.Room = certificate.SignatureRoom();
  signing.Append = [covered](const QByteArray& bytes) { *covered += bytes; };
  signing.Finish = [covered, certificate] { return certificate.Sign(std::exchange(*covered, {})); };
  return signing;
}
