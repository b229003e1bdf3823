/*
 * Shows pages in a modal picture window and finished PDFs in a window that stays open. The picture
 * window turns pages in two ways: with a drawing function it fetches the next picture itself,
 * without one it closes and reports the chosen page to its caller. The PDF window is looked up by
 * name and used again, so its file name and its wish to delete the file belong to the latest
 * document loaded. The end of the file registers sample pictures of both windows.
 */
#include "domain/documents/pdf/preview_windows.h"

#include <QFile>
#include <QImage>

#include "platform/files/file_bytes.h"
#include "platform/pdf/pdf_document.h"
#include "platform/printing/page_preview.h"
#include "platform/ui/pdf_view.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"

static constexpr int kPageWidth = 800;

namespace {
struct TFTiskImg : TVanteroForm {
  UI(TScrollBox, sbImg)
  UI(TImage, ImgTmp)
  UI(TEdit, EPage)
  UI(TLabel, LMaxPage)
  UI(TButton, BPrvni, BPredchozi, BNasledujici, BPosledni, BZmiz)
  int Chosen = -1;
  std::function<QImage(int page)> Draw;  // set: pages are turned in the open window

  explicit TFTiskImg(int pageCount);
  void ShowPage(const QImage& picture, int page);

 private:
  void Turn(int page);
  int page_ = 1;
  const int count_;
};

struct TFWebPreview : TVanteroForm {
  UI(TPdfView, EdgeBrowser)
  UI(TButton, BZmiz)
  QString FFileName;
  bool FDeleteOnClose = false;
  TFWebPreview();
};
}  // namespace

TFTiskImg::TFTiskImg(int pageCount) : TVanteroForm("FTiskImg", "Tiskový náhled"), count_(pageCount) {
  Body({ Fill(In(sbImg, { Row({ Spring, ImgTmp, Spring }), Spring })),
         Buttons({ BPrvni("&První"), BPredchozi("Př&edchozí"), EPage, LMaxPage("/ " + QString::number(pageCount)),
                   BNasledujici("&Následující"), BPosledni("Po&slední") },
                 { BZmiz("&Zmiz") }) },
       kPageWidth + 80, 900);
  EPage.SetReadOnly(true);
  EPage.SetMaxLength(4);
  EPage.SetAlignment(Align::Right);
  EPage.SetTabStop(false);
  EPage.SetFieldLabel("Strana");
  BPrvni.OnClick = [this](TComponent*) { Turn(1); };
  BPredchozi.OnClick = [this](TComponent*) { Turn(page_ - 1); };
  BNasledujici.OnClick = [this](TComponent*) { Turn(page_ + 1); };
  BPosledni.OnClick = [this](TComponent*) { Turn(count_); };
  OnKeyDown = [this](TComponent*, KeyStroke& key) {
    static const std::map<int, int> steps{
      { keyUp, -100 }, { keyDown, 100 }, { keyPageUp, -500 }, { keyPageDown, 500 }
    };
    // The exchange gives the old code to the lookup and leaves 0 in the stroke, so the code has to
    // be tested before.
    if (steps.contains(key.Code)) sbImg.SetPosition(sbImg.Position() + steps.at(std::exchange(key.Code, 0)));
  };
}

void TFTiskImg::ShowPage(const QImage& picture, int page) {
  // Turn() reckons from this number, so it changes together with the picture and the buttons.
  page_ = page;
  ImgTmp.SetPicture(picture);
  ImgTmp.SetWidth(picture.width());
  ImgTmp.SetHeight(picture.height());
  // A new page starts at its top, wherever the last one had been scrolled to.
  sbImg.SetPosition(0);
  EPage.SetText(QString::number(page));
  SetEnabled({ BPrvni, BPredchozi }, page > 1);
  SetEnabled({ BNasledujici, BPosledni }, page < count_);
}

void TFTiskImg::Turn(int page) {
  // The buttons pass on page_ - 1 or page_ + 1 unchecked; a page out of range or already shown is
  // dropped here.
  if (page < 1 || page > count_ || page == page_) return;
  if (Draw) return ShowPage(Draw(page), page);
  // Ends ShowModal, and the caller has to draw this page and open a new window for it.
  Chosen = page;
  ModalResult = mrOk;
}

int ShowPrintPreviewPage(const QImage& picture, int page, int pageCount) {
  TFTiskImg window(pageCount);
  window.ShowPage(picture, page);
  window.ShowModal();
  // Still -1 unless a button has chosen a page.
  return window.Chosen;
}

void ShowPrintPreview(const PagePreview& pages) {
  if (pages.PageCount() == 0) return;
  TFTiskImg window(pages.PageCount());
  // The window counts pages from 1 and the preview from 0. The references stay valid because
  // ShowModal returns before this function ends.
  window.Draw = [&](int page) { return pages.Picture(page - 1, kPageWidth); };
  window.ShowPage(window.Draw(1), 1);
  window.ShowModal();
}

TFWebPreview::TFWebPreview() : TVanteroForm("FWebPreview", "Náhled dokumentu") {
  Body({ Fill(EdgeBrowser), Buttons({}, { BZmiz("&Zmiz") }) }, kPageWidth + 80, 900);
  EdgeBrowser.SetFieldLabel("Dokument");
  ClosesWithMainWindow = true;
  OnClose = [this] {
    EdgeBrowser.Clear();
    // The exchange clears the wish, so a further close of the same window does not remove the file
    // again.
    if (std::exchange(FDeleteOnClose, false)) QFile::remove(FFileName);
  };
}

void ShowDocumentPreview(const QString& fileName, const QString& caption, bool deleteOnClose) {
  auto* window = dynamic_cast<TFWebPreview*>(FindForm("FWebPreview"));
  if (!window) window = new TFWebPreview;
  try {
    // The names are set only after the load, so when it fails Close() still works with the file
    // shown before.
    window->EdgeBrowser.Load(LoadFile(fileName));
  } catch (const Error& error) {
    window->Close();
    ShowMsg("Chyba načtení PDF dokumentu: " + error.Text);
    return;
  }
  // An empty caption leaves the one that the window has, be it the first or that of an earlier
  // document.
  if (!caption.isEmpty()) window->SetCaption(caption);
  window->FFileName = fileName;
  window->FDeleteOnClose = deleteOnClose;
  window->Show();
}

static void DrawSample(Canvas& page) {
  page.SetFont({ .Family = "Times New Roman", .Size = 48, .Bold = true });
  page.DrawText(QPoint(240, 300), "Rozhodnutí o přerušení studia");
}

static const Picture printPicture("FTiskImg", [](const QString&) {
  PagePreview pages;
  DrawSample(pages.NewPage({ 2100, 2970 }));
  // Three pages are announced though only one is drawn, so that the sample shows the buttons for
  // the next and last page enabled.
  auto* window = new TFTiskImg(3);
  window->ShowPage(pages.Picture(0, kPageWidth), 1);
  return window;
});

static const Picture documentPicture("FWebPreview", [](const QString&) {
  PdfDocument document;
  // The size is given in millimetres and then in pixels, ten for each, so the sample text lands at
  // the same place as in the other picture.
  DrawSample(document.AddPage({ 210, 297 }, { 2100, 2970 }));
  auto* window = new TFWebPreview;
  window->EdgeBrowser.Load(document.Bytes());
  return window;
});
