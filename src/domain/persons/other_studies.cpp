/*
 * Shows the studies of one person at other universities as a list with a detail panel, and lets
 * them be added, changed and deleted. The window supplies the query, the controls and the rules of
 * a valid row, while RecordEditor runs the editing and calls back. Check tests the row, Store
 * stamps and posts it, and Reopen reads the list again and finds the row. All of them work on the
 * current row of QHistVS.
 */
#include "domain/persons/other_studies.h"

#include "common/forms/form_entries.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/agenda/beside_list.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/validation/date_year_checks.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/record_editor.h"
#include "shell/session_state.h"

namespace {

struct TFHistVS : TVanteroForm {
  UI(TOraQuery, QHistVS)
  UI(TDBGrid, GHistVS)
  UI(TPanel, pDetail)
  UI(TDBEdit, EditVSFAK, EditSTUPR, EditOBOR, EditDZACATEK, EditDKONEC, EditTITUL, EditPOZNAMKA, EditZAHRVS)
  UI(TEdit, eVSFak, eStupr)
  UI(TBitBtn, btVSFak, btStupr)
  UI(TButton, bNove, bOprava, bZrusit, bOK, bNavrat, bZmiz)

  TFHistVS(int person, bool mayEdit);

 private:
  bool Check();
  void Store();
  void Reopen();

  const int person_;
  // Stands after the query, the controls and person_, since members are built in the order of
  // declaration and this one refers to them. Its callbacks hold the address of the window. The
  // Added callback gives a new row its person, without which the query, which selects by OIDENT,
  // would not find it again.
  RecordEditor editor_{ { .Rows = QHistVS,
                          .Key = "OIDENT",
                          .Ok = bOK,
                          .Cancel = bNavrat,
                          .New = &bNove,
                          .Edit = &bOprava,
                          .Delete = &bZrusit,
                          .Grid = &GHistVS,
                          .Fields = &pDetail,
                          .FirstField = &EditVSFAK,
                          .Added = [this] { QHistVS["OIDENT"].Set(person_); },
                          .Save = { .Check = [this] { return Check(); },
                                    .Store = [this](QStringList&) { Store(); },
                                    .Failure = "Záznam se nepodařilo uložit" },
                          .DeleteQuestion = "Zrušit vybraný záznam o studiu",
                          .Reopen = [this](const QString&) { Reopen(); } } };
};

TFHistVS::TFHistVS(int person, bool mayEdit) : TVanteroForm("FHistVS", "Jiná studia na vysoké škole"), person_(person) {
  const Item fields = Lines({
      { Label("VŠ+fakulta"), Coded(EditVSFAK, eVSFak, btVSFak) },
      { Label("Zahraniční VŠ"), EditZAHRVS },
      { Label("Stud.program"), Coded(EditSTUPR, eStupr, btStupr) },
      { Label("Obor"), EditOBOR, Label("Udělený titul"), Row({ EditTITUL, Spring }) },
      { Label("Zahájení studia"), Row({ EditDZACATEK, Spring }), Label("Ukončení studia"), Row({ EditDKONEC, Spring }) },
      { Label("Poznámka"), EditPOZNAMKA },
  });
  Body({ Fill(GHistVS), In(pDetail, { fields }),
         Buttons({ bNove("No&vé"), bOprava("Opr&ava"), bZrusit("Z&rušit") },
                 { bOK("&OK"), bNavrat("&Návrat"), bZmiz("&Zmiz") }) },
       760, 420);
  AsksAtEscape = false;
  for (TDBEdit* edit : { &EditDZACATEK, &EditDKONEC, &EditTITUL }) edit->SetWidth(86);
  const std::tuple<const char*, const char*, int> columns[] = {
    { "VSFAK", "Fakulta", 56 },         { "STUPR", "St.program", 76 },    { "OBOR", "Obor", 130 },
    { "DZACATEK", "Zahájení st.", 80 }, { "DKONEC", "Ukončení st.", 80 }, { "POZNAMKA", "Poznámka", 120 },
    { "ZAHRVS", "zahraniční VŠ", 130 },
  };
  for (const auto& [field, title, width] : columns) GHistVS.AddColumn(field, title, width);
  // The colour depends on DKONEC of the row and not on the cell that is drawn, so a study with an
  // end date is coloured across its whole line.
  GHistVS.OnCellStyle = [this](Field&, CellStyle& style) {
    if (!QHistVS["DKONEC"].IsNull()) style.Ground = clAqua;
  };
  QHistVS.SetSql("select * from HISTVS where OIDENT = :ID order by DZACATEK, VSFAK, STUPR, HDT", { { "ID", person } });
  RunQuery(QHistVS);
  BindFields(pDetail, editor_.Source);
  BindCodeList({ .Table = "VYSKOLA_EXE", .CodeEdit = &EditVSFAK, .NameEdit = &eVSFak, .Picker = &btVSFak });
  BindCodeList({ .Table = "STUPR", .CodeEdit = &EditSTUPR, .NameEdit = &eStupr, .Picker = &btStupr });
  // Comes last, when the rows are read and the fields and code lists are bound to their controls.
  editor_.Start(mayEdit);
}

bool TFHistVS::Check() {
  // Trimming comes first, so that the checks see the values as they will be stored.
  TrimDataSetFields(QHistVS);
  // The end may lie in the future, as a study that still runs can have a planned one; the start
  // gets no such allowance. The checks stop at the first that fails, so the user is told of one
  // mistake at a time.
  if (!CheckDateEdit({ EditDZACATEK, "Zahájení studia" }) ||
      !CheckDateEdit({ EditDKONEC, "Ukončení studia" }, { .After = Future::Allowed }) ||
      !CheckCodeListBinding(btVSFak, "VŠ+fakulta") || !CheckCodeListBinding(btStupr, "stud.program"))
    return false;
  // One of the two is enough: a university from the code list or a foreign one in words. Refuse is
  // reached only when both are null.
  return !QHistVS["VSFAK"].IsNull() || !QHistVS["ZAHRVS"].IsNull() ||
         Refuse({ EditVSFAK }, "Vyplňte VŠ+fakulta nebo Zahraniční VŠ");
}

// The stamps are set before Post so that they are written with the row. The time is the server's,
// which keeps HDT comparable between workstations; the list sorts by it where date, faculty and
// programme agree.
void TFHistVS::Store() {
  QHistVS["HKDO"].Set(CurrentLogin);
  QHistVS["HDT"].Set(GetServerDateTime());
  QHistVS.Post();
}

// The table has no key, so a row is found again by what it says.
void TFHistVS::Reopen() {
  const QStringList columns{ "VSFAK", "STUPR", "DZACATEK", "ZAHRVS" };
  QStringList values;
  // The values must be taken before Refresh, after which the query may stand on another row.
  for (const QString& column : columns) values << QHistVS[column].Text();
  QHistVS.Refresh();
  QHistVS.Locate(columns, values);
}

}  // namespace

void ShowOtherStudies(int person, bool mayEdit) {
  NameWhoStandsIn();
  TFHistVS(person, mayEdit).ShowModal();
}

// Without a person the picture takes the lowest OIDENT that has a row in HISTVS, so that the list
// has something to show.
static const Picture picture("FHistVS", [](const QString& person) {
  return new TFHistVS(person.isEmpty() ? Value("select min(OIDENT) from HISTVS").toInt() : person.toInt(), true);
});
