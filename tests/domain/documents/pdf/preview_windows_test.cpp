/*
 * Checks three windows that show documents: the print preview, the document preview and the viewer
 * of stored files. The first is modal, so a key pressed from AtModal has to end it. The other two
 * return while still open, and the tests look at them afterwards.
 */
#include "domain/documents/pdf/preview_windows.h"

#include <QImage>

#include "domain/documents/stored_pdfs.h"
#include "domain/documents/window/document_preview.h"
#include "user_hand.h"

TEST_CASE("the print preview answers with the page that the user wants") {
  const auto back = qScopeGuard([] { AtModal = {}; });
  // Starting from page 3 of 5, the keys lead to the next, last and first page, and Esc answers -1.
  for (const auto& [key, page] : { std::pair("Alt+N", 4), { "Alt+S", 5 }, { "Alt+P", 1 }, { "Esc", -1 } }) {
    AtModal = [key = key](TForm&) { Press(key); };
    CHECK(ShowPrintPreviewPage(QImage(80, 110, QImage::Format_Mono), 3, 5) == page);
  }
}

TEST_CASE("the document preview deletes its file at the end only when it is told to") {
  for (const bool deletes : { false, true }) {
    const QString file = FileWith(PdfSaying("a"));
    ShowDocumentPreview(file, {}, deletes);
    REQUIRE(FindForm("FWebPreview")->Visible());
    FindForm("FWebPreview")->Close();
    CHECK(QFile::exists(file) != deletes);
  }
  // Closing leaves the form in existence, so it is deleted here.
  delete FindForm("FWebPreview");
}

TEST_CASE("the viewer draws a PDF itself, and stays away from what it cannot draw") {
  TestHouse house;
  for (const auto& [id, type, content] : { std::tuple(901, "pdf", PdfSaying("a")), { 902, "EXE", "MZ" } }) {
    Change("insert into UPPRILOHA (UPPID, UPPTYPS, UPPSOUBOR) values (:ID, :KIND, :CONTENT)",
           { { "ID", id }, { "KIND", type }, { "CONTENT", content } });
  }
  TFViewDoc viewer;
  viewer.Open(901, ViewedDocument::Attachment);
  CHECK((viewer.Visible() && !viewer.OleContainer1.Picture().isNull()));
  // The viewer still shows 901 at this point, so refusing 902 must also hide it and reset openID.
  viewer.Open(902, ViewedDocument::Attachment);
  CHECK((!viewer.Visible() && viewer.openID == -1));
}
