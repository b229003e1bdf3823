// The small window without a title that shows a stored document beside the mouse pointer. Whoever makes it owns it.
#pragma once
#include "platform/ui/rich_edit.h"
#include "shell/base_window.h"

enum class ViewedDocument { Attachment = 1, UndeliveredMail = 2 };

struct TFViewDoc : TVanteroForm {
  UI(TPanel, Panel1)
  UI(TImage, OleContainer1)
  UI(TRichEdit, RichEdit1)
  int openID = -1;  // of the document shown
  TFViewDoc();
  void InitPos(int x, int y);              // of the pointer on the screen
  void Open(int id, ViewedDocument type);  // shows PDF, pictures and RTF; for anything else it stays away

 private:
  bool Load(const QByteArray& content, const QString& fileType);
};
