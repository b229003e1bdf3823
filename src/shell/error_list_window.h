// What a routine of the database answered as numbers of the table KOA_DEFINICE: errors, information, or warnings
// that the user may ignore.
#pragma once
#include "shell/base_window.h"

struct TSeznamChyb : TVanteroForm {
  UI(TImage, imgInfo, ImgWarning, imgError)
  UI(TLabel, LAkce)
  UI(TStringGrid, sgSeznam)
  UI(TLabel, lIgnorovat)
  UI(TButton, btnAno, btnNe, btnZmiz)
  TSeznamChyb();
  // These fill the window; ids read "12,15". ShowModal then answers mrYes when the user wants to go on.
  void OtevriInfo(const QString& ids, bool czech = true);
  void OtevriVarovani(const QString& ids, const QString& operation, bool czech = true);
  void OtevriChyby(const QString& ids, const QString& operation, bool czech = true);

 private:
  void Load(const QString& ids, bool czech);
};
