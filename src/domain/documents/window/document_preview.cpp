/*
 * Reads a stored document from the database and draws it in a borderless window, in one of two
 * controls that fill the same panel: one for pictures and PDF pages, one for RTF. Open fetches and
 * Load draws; openID keeps the number on show until closing resets it.
 */
#include "domain/documents/window/document_preview.h"

#include <QImage>

#include "common/forms/zoom_and_forms.h"
#include "common/sql/statements.h"
#include "platform/drawing/photograph.h"
#include "platform/pdf/pdf_picture.h"
#include "platform/ui/pictures.h"

static constexpr QSize kSize(413, 399);

TFViewDoc::TFViewDoc() : TVanteroForm("FViewDoc", "Náhled dokumentu") {
  Body({ Fill(In(Panel1, { Fill(OleContainer1), Fill(RichEdit1) })) }, kSize.width(), kSize.height());
  SetBorder(false);
  SetGround(clTeal);
  Panel1.SetGround(clWhite);
  OleContainer1.SetStretch(true);
  RichEdit1.SetReadOnly(true);
  RichEdit1.SetFieldLabel("Dokument");
  RichEdit1.SetVisible(false);
  // Without the reset of openID, opening the same document after closing would be taken for a
  // repeat and show nothing.
  OnClose = [this] {
    openID = -1;
    OleContainer1.SetPicture({});
    RichEdit1.Clear();
  };
}

void TFViewDoc::InitPos(int x, int y) { SetPosition(x + ZoomSize(10), y - ZoomSize(10)); }

// The content comes from anybody, so it is drawn here and never handed to another program.
bool TFViewDoc::Load(const QByteArray& content, const QString& fileType) {
  const bool text = fileType == "RTF";
  // Drawing is limited to twice the window's base size, 826 by 798, and the control stretches the
  // result to fit.
  const QSize largest = kSize * 2;
  try {
    if (text)
      RichEdit1.LoadRtf(content);
    else
      OleContainer1.SetPicture(fileType == "PDF" ? RenderPdfPage(content, 0, largest) : ReadPicture(content, largest));
  } catch (const Error&) {
    return false;
  }
  // The controls are switched only after loading has succeeded, so a failed load leaves their
  // visibility as it was.
  RichEdit1.SetVisible(text);
  OleContainer1.SetVisible(!text);
  return true;
}

void TFViewDoc::Open(int id, ViewedDocument type) {
  if (id == openID) return;
  QueryRows row =
      Rows(type == ViewedDocument::Attachment ? "select UPPSOUBOR, UPPTYPS from UPPRILOHA where UPPID = :ID"
                                              : "select DOCUMENT UPPSOUBOR, 'PDF' UPPTYPS from SULOZ where ID = :ID",
           { { "ID", id } });
  // The type is put in upper case because Load compares with "RTF" and "PDF"; other types are
  // tried as pictures.
  if (row.Empty() || !Load(row["UPPSOUBOR"].AsBytes(), row["UPPTYPS"].Text().toUpper())) {
    if (Visible()) Close();  // it would go on showing another document
    return;
  }
  openID = id;
  Show();
}

static const Picture picture("FViewDoc", [](const QString& key) {
  auto* window = new TFViewDoc;
  window->Open(key.toInt(), ViewedDocument::Attachment);
  return window;
});
