/*
 * Edits the rows of STUD2JAZYKZK that belong to one study, in a modal window with a grid above the
 * entry fields. The form owns the query and hands it to a RecordEditor together with the buttons,
 * the fields and three steps of its own: Check judges the entries, Store writes the row and
 * OpenLevels reads the list again with the key to return to. Two controls of the main window open
 * the dialog for the current study, and the right to edit follows from whether TStEdit is enabled
 * there.
 */
#include "programs/student/dialogs/language_levels.h"

#include "common/sql/sql_execution.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "platform/house.h"
#include "platform/ui/pictures.h"
#include "programs/student/window/main_window.h"
#include "shell/message_window.h"
#include "shell/record_editor.h"
#include "shell/session_state.h"

namespace {

struct TFJazykZk : TVanteroForm {
  UI(TOraQuery, QJazykZk)
  UI(TDBGrid, GJazykZk)
  UI(TPanel, pEdit)
  UI(TDBEdit, EditJZK, EditUROVEN, EditDATUMS)
  UI(TComboBox, cbJZK)
  UI(TEdit, EUroven)
  UI(TBitBtn, btUroven)
  UI(TButton, bNova, bOprava, bSmazat, bOK, bNavrat, bZmiz)

  TFJazykZk(const QString& sident, bool mayEdit);
  void OpenLevels(const QString& id);

 private:
  bool Check();
  void Store();

  const QString sident_;
  // Members are built in the order of their declaration, so the query and the controls named here
  // must stay above the editor. A new row gets its SIDENT in Added; without it OpenLevels, which
  // selects by SIDENT, would not find the row again.
  RecordEditor editor_{ { .Rows = QJazykZk,
                          .Key = "ID",
                          .Ok = bOK,
                          .Cancel = bNavrat,
                          .New = &bNova,
                          .Edit = &bOprava,
                          .Delete = &bSmazat,
                          .Grid = &GJazykZk,
                          .Fields = &pEdit,
                          .FirstField = &cbJZK,
                          .Added = [this] { QJazykZk["SIDENT"].Set(sident_); },
                          .Save = { .Check = [this] { return Check(); },
                                    .Store = [this](QStringList&) { Store(); },
                                    .Failure = "Nepodařil se zápis do databáze: " },
                          .Reopen = [this](const QString& id) { OpenLevels(id); } } };
};

TFJazykZk::TFJazykZk(const QString& sident, bool mayEdit)
    : TVanteroForm("FJazykZk", "Dosažená jazyková úroveň"), sident_(sident) {
  const Item fields = Lines({
      { Label("Jazyková zkouška"), Coded(EditJZK, cbJZK) },
      { Label("Úroveň"), Coded(EditUROVEN, EUroven, btUroven) },
      { Label("Datum složení zkoušky"), EditDATUMS },
  });
  Body({ Fill(GJazykZk), In(pEdit, { fields }),
         Buttons({ bNova("Nov&á"), bOprava("O&prava"), bSmazat("&Smazat") },
                 { bOK("&OK"), bNavrat("&Návrat"), bZmiz("&Zmiz") }) },
       465, 340);
  AsksAtEscape = false;  // the editor asks
  EUroven.SetReadOnly(true);
  EditDATUMS.SetWidth(86);
  GJazykZk.AddColumn("CJZK", "Jazyková zkouška", 210);
  GJazykZk.AddColumn("UROVEN", "Úroveň", 70);
  GJazykZk.AddColumn("DATUMS", "Datum složení", 100, Align::Center);
  QJazykZk.AddCalculated("CJZK", DataType::Text, 200);
  // The row holds only the code in JZK, so the grid's first column is looked up in the code list
  // for each row.
  QJazykZk.CalcFields = [this] { QJazykZk["CJZK"].Set(GetCodeName("JAZYKZK", QJazykZk["JZK"].Text())); };
  // There is no row to return to yet, hence the empty key. The calculated column is set up before
  // this first opening.
  OpenLevels({});
  editor_.Start(mayEdit);
  BindCodeListEdit({ .Table = "JAZYKZK", .CodeEdit = &EditJZK, .Picker = &cbJZK, .Required = true });
  BindCodeListEdit(
      { .Table = "JAZYKUROVEN", .CodeEdit = &EditUROVEN, .NameEdit = &EUroven, .Picker = &btUroven, .Required = true });
}

// ID closes the sort order, so examinations with equal language, level and date still come in a
// fixed order. The row is looked for only when the query has succeeded.
void TFJazykZk::OpenLevels(const QString& id) {
  QJazykZk.Close();
  QJazykZk.SetSql("select * from STUD2JAZYKZK where SIDENT = :STUDY order by JZK, UROVEN, DATUMS, ID",
                  { { "STUDY", sident_.toInt() } });
  if (ExecQuery(QJazykZk, { .Caption = "Nelze otevřít tabulku STUD2JAZYKZK" })) QJazykZk.Locate({ "ID" }, { id });
}

bool TFJazykZk::Check() {
  // Today is still accepted: on 10 May the date 10 May passes and 11 May is refused.
  if (QJazykZk["DATUMS"].AsDay() > Clock().date()) {
    ShowMsgAndFocus(EditDATUMS, "Datum složení jazykové zkoušky nemůže být větší než aktuální datum.");
    return false;
  }
  // The bindings are found by their pickers, so these must be the controls given as Picker in the
  // constructor.
  return CheckCodeListBinding(cbJZK, "Jazyková zkouška") && CheckCodeListBinding(btUroven, "Úroveň");
}

void TFJazykZk::Store() {
  // Who and when are set before Post so that they go out in the same write as the entries.
  QJazykZk["KDO"].Set(CurrentLogin);
  QJazykZk["KDY"].Set(Clock());
  QJazykZk.Post();
}

}  // namespace

bool ShowLanguageLevels(const QString& sident, bool mayEdit) {
  // The result of the window is dropped, so the caller cannot learn here whether anything was
  // changed.
  TFJazykZk(sident, mayEdit).ShowModal();
  return true;
}

static const StudentCommands commands([](TFStudent& f) {
  f.MJazykUroven.OnClick = f.TJazykUroven.OnClick = [&f](TComponent*) {
    // Without a current study the click does nothing.
    if (!f.CurrentKey().isEmpty()) ShowLanguageLevels(f.CurrentKey(), f.TStEdit.Enabled());
  };
});

// The key of the picture is that of a study.
static const Picture picture("FJazykZk",
                             [](const QString& key) { return new TFJazykZk(key.isEmpty() ? "1" : key, true); });
