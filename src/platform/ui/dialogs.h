// The common dialogs: files, folders, colour, font (the printer's is in platform/printing). Execute() answers whether
// the user confirmed; tests answer through AtDialog.
#pragma once
#include "platform/drawing/canvas.h"

struct CommonDialog {
  QString Title = {};
  virtual ~CommonDialog() = default;
  bool Execute();

 protected:
  virtual bool Ask() = 0;
};

inline std::function<bool(CommonDialog&)> AtDialog;  // tests: fills in the answer in place of the user

struct FileDialog : CommonDialog {
  QString FileName = {}, InitialDir = {};
  QString Filter = {};      // "Textové soubory|*.txt;*.csv|Všechny soubory|*.*"
  int FilterIndex = 1;      // from 1; afterwards the chosen one
  QString DefaultExt = {};  // put behind a name without extension
  QString ConfirmButton = {};
};

struct TOpenDialog : FileDialog {
  bool Several = false;
  QStringList Files = {};  // all chosen ones

 protected:
  bool Ask() override;
};

struct TSaveDialog : FileDialog {
  bool AskOverwrite = true;

 protected:
  bool Ask() override;
};

struct FolderDialog : CommonDialog {
  QString Folder = {};  // afterwards with a closing separator

 protected:
  bool Ask() override;
};

struct TColorDialog : CommonDialog {
  Color Chosen = clWhite;

 protected:
  bool Ask() override;
};

struct TFontDialog : CommonDialog {
  TextFont Chosen = {};

 protected:
  bool Ask() override;
};
