// "Jazykové a mezinárodní testy": the certificates and standardised tests that an applicant presents with an
// application.
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/applicants/applicant_records.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/validation/date_year_checks.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/record_editor.h"
#include "shell/rights.h"

namespace {

// Window over the tests of one application in one year. The editor drives the buttons and calls
// back: Check before saving, Store to write, OpenQuery to show the result. The query is read by
// application_ and year_, which don't change while the window lives.
struct TFTestyJM : TVanteroForm {
  UI(TOraQuery, qTestJM)
  UI(TDBGrid, gTestJM)
  UI(TPanel, pOprava)
  UI(TDBEdit, EditTTEST, EditTDATUM, EditTBODY)
  UI(TEdit, eTTEST)
  UI(TBitBtn, btTTEST)
  UI(TButton, BNova, bOprava, BZrusit, bOK, bCancel, BZmiz)

  TFTestyJM(int application, const QString& year, bool mayEdit);
  // The binding made in the constructor refers to controls of this window, so it has to go with
  // them.
  ~TFTestyJM() override { UnbindCodeList(btTTEST); }
  // False when the query failed; OpenLanguageTests then doesn't show the window.
  bool Opened() const { return qTestJM.Active(); }

 private:
  void OpenQuery(const QString& test);
  bool Check();
  bool IsTaken();
  void Store();

  const int application_;
  const QString year_;
  // Declared last, so it is destroyed before the controls and the query that it refers to.
  RecordEditor editor_{ { .Rows = qTestJM,
                          .Key = "TTEST",
                          .Ok = bOK,
                          .Cancel = bCancel,
                          .New = &BNova,
                          .Edit = &bOprava,
                          .Delete = &BZrusit,
                          .Grid = &gTestJM,
                          .Fields = &pOprava,
                          .FirstField = &EditTTEST,
                          .Added =
                              [this] {
                                // The form has no edits for the application and the year. Without
                                // them the new row would be found neither by OpenQuery nor by
                                // IsTaken.
                                qTestJM["TIDENT"].Set(application_);
                                qTestJM["TSKR"].Set(year_);
                              },
                          .Save = { .Check = [this] { return Check(); }, .Store = [this](QStringList&) { Store(); } },
                          .DeleteQuestion = "Opravdu zrušit vybraný test",
                          .Reopen = [this](const QString& test) { OpenQuery(test); } } };
};

TFTestyJM::TFTestyJM(int application, const QString& year, bool mayEdit)
    : TVanteroForm("FTestyJM", "Jazykové a mezinárodní testy"), application_(application), year_(year) {
  Body({ Fill(gTestJM), In(pOprava, { Lines({ { Label("Typ testu"), Coded(EditTTEST, eTTEST, btTTEST) },
                                              { Label("Datum"), EditTDATUM, Row({ Label("Body"), EditTBODY, Spring }) } }) }),
         Buttons({ BNova("No&vý test"), bOprava("&Oprava"), BZrusit("Z&rušit test") },
                 { bOK("&OK"), bCancel("&Návrat"), BZmiz("&Zmiz") }) },
       620, 380);
  AsksAtEscape = false;  // the editor asks
  EditTDATUM.SetWidth(86);
  gTestJM.AddColumn("TTEST", "Kód", 70);
  gTestJM.AddColumn("NAZEV", "Test", 240);
  gTestJM.AddColumn("DRUHTEST", "Druh", 60);
  gTestJM.AddColumn("TDATUM", "Datum", 86, Align::Center);
  gTestJM.AddColumn("TBODY", "Body", 90);
  // Deleting doesn't pass through Store, so it needs its own check of the applicant's file.
  qTestJM.BeforeDelete = [this] { RequireOpenFile(application_); };
  OpenQuery({});
  BindCodeListEdit(
      { .Table = "TESTTYP", .CodeEdit = &EditTTEST, .NameEdit = &eTTEST, .Picker = &btTTEST, .Required = true });
  editor_.Start(mayEdit);
}

void TFTestyJM::OpenQuery(const QString& test) {
  // Runs at the start and again when the editor asks for it, then with the code of a test, to put
  // the cursor back on that row.
  qTestJM.Close();
  // The left join keeps a test whose code is missing in TESTTYP; it is listed without a name and a
  // kind.
  qTestJM.SetSql(R"(
    select t.*, c.NAZEV, c.DRUHTEST
      from NUCHA_TESTY t left join TESTTYP c on c.KOD = t.TTEST
     where t.TIDENT = :ID and t.TSKR = :SKR
     order by c.PORADI, t.TTEST)",
                 { { "ID", application_ }, { "SKR", year_ } });
  if (ExecQuery(qTestJM, { .Caption = "Nelze otevřít tabulku NUCHA_TESTY\r\n" })) qTestJM.Locate({ "TTEST" }, { test });
}

// Each type may be there once a year.
bool TFTestyJM::IsTaken() {
  // A row being edited is itself in the table. With its type unchanged the count would find that
  // very row, so it must not be asked. A changed or new type is counted against the stored rows.
  if (qTestJM.State() == DatasetState::Edit && qTestJM["TTEST"].OldText() == qTestJM["TTEST"].Text()) return false;
  return Value("select count(*) from NUCHA_TESTY where TIDENT = :ID and TSKR = :SKR and TTEST = :TEST",
               { { "ID", application_ }, { "SKR", year_ }, { "TEST", qTestJM["TTEST"].Text() } })
             .toInt() > 0;
}

static const QString kTaken = "Zadaný typ testu má uchazeč již zadán. Vyberte jiný";

// The database is asked last, only when the type and the date have passed.
bool TFTestyJM::Check() {
  return CheckCodeListBinding(btTTEST, "Typ testu") && CheckDateEdit({ EditTDATUM, "Datum" }) &&
         (!IsTaken() || Refuse({ EditTTEST }, kTaken));
}

void TFTestyJM::Store() {
  // Asked again at the moment of writing, because mayEdit tells only how things stood when the
  // window was opened.
  RequireOpenFile(application_);
  // A colleague may have saved one since the check.
  Change("lock table NUCHA_TESTY in share row exclusive mode");
  // The check counts only after the lock. Two people adding the same type could both pass Check;
  // with the lock the second one waits until the first transaction ends, then finds the row and
  // gets the error instead of a duplicate.
  if (IsTaken()) throw Error(kTaken);
  qTestJM.Post();
}

// The window is opened for reading as well; mayEdit decides only whether the editor allows
// changes.
void OpenLanguageTests(int application, const QString& year, bool mayEdit) {
  TFTestyJM window(application, year, mayEdit);
  if (window.Opened()) window.ShowModal();
}

}  // namespace

static const ApplicantCommands commands([](TFUchazec& f) {
  f.TTestyJM.OnClick = WithApplication([](TFUchazec& window) {
    Dataset& application = window.QUcha1;
    // Changes need both the right to write and an applicant's file that isn't elsewhere.
    OpenLanguageTests(application["UIDENT"].AsInt(), application["USKR"].Text(),
                      CurrentRights.MayWrite(tbNUCHA) && !IsApplicantFileElsewhere(application["USPIS"].Text()));
  });
});

static const ApplicantPicture picture("FTestyJM", [](TFUchazec& f) {
  return new TFTestyJM(f.QUcha1["UIDENT"].AsInt(), f.QUcha1["USKR"].Text(), true);
});
