/*
 * Lists the open trainee requests of the current faculty and turns them into internships. A
 * request whose study goes on is stored at once and the list is read again. For the others the
 * window fills CurrentIntern and closes with mrOk, and ShowInternImport then calls
 * BeginInternStudy. After the study has been saved, ReturnToInternImport stores the internship
 * under the new study and shows the window again. CurrentIntern is the link between these two
 * halves, so it must still be set when the second one runs.
 */
#include "domain/persons/intern_import.h"

#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/filtered_list.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// Returns false when a colleague has closed the request already.
static bool CloseRequest(int request, const QString& state, const QString& failure = {}) {
  // The condition on STSTAV decides between two colleagues: the first update changes the row, the
  // second finds no row in state 1 and counts 0. The STDT written here is the moment that
  // StoreInternship copies afterwards.
  return Change("update WSTUD set STSTAV = :STAV, STDT = sysdate, STKDO = :LOGIN where STID = :ID and STSTAV = '1'",
                { { "STAV", state }, { "LOGIN", CurrentLogin }, { "ID", request } }, failure) > 0;
}

// Whoever stays longer would otherwise be ended with those whose stay is over. An interruption has its own end.
static void ProlongStay(int request, int study) {
  // An end is moved later, not earlier: with SDOSTAV 30 June and STDO 31 August the study gets 31
  // August, while a SDOSTAV of 30 September stays. Where SDOSTAV is null, SDSTAV is compared in
  // its place. A request without STDO changes nothing, because a comparison with null is not true.
  Change(R"(
    update STUDIUM set SDOSTAV = (select STDO from WSTUD where STID = :ID), SKDO = :LOGIN, SDT = sysdate
     where SIDENT = :STUDY and SFINANCE = '11' and SSTAV = 'S'
       and nvl(SDOSTAV, SDSTAV) < (select STDO from WSTUD where STID = :ID))",
         { { "ID", request }, { "STUDY", study }, { "LOGIN", CurrentLogin } }, "Chyba prodloužení stáže ve studiu");
}

// The type is P for a trainee who got a new study, and V for one whose study goes on. The moment is that of the
// request, by which the deletion of the study finds it.
static void StoreInternship(int request, int study, const QString& type) {
  // Closing comes first for two reasons. It shows whether somebody else was faster, and it sets
  // the STDT that the insert below reads as SIDT. The throw leaves before Commit, so no internship
  // is recorded for a request that a colleague has closed.
  DbTransaction together;
  if (!CloseRequest(request, "P", "Chyba označení stáže za převedenou"))
    throw Error("Žádost o stáž mezitím vyřídil někdo jiný.");
  Change(R"(
    insert into STAZINFO (SISIDENT, SISMLKOD, SIOD, SIDO, SITYP, SISTAV, SIKDO, SIDT)
    select :STUDY, STSMLOUVA, STOD, STDO, :TYP, '1', :LOGIN, STDT from WSTUD where STID = :ID)",
         { { "STUDY", study }, { "TYP", type }, { "LOGIN", CurrentLogin }, { "ID", request } },
         "Chyba insertu do STAZINFO");
  if (type == "V") ProlongStay(request, study);
  together.Commit();
}

// Without STRODC a substitute is built from the date of birth, with 50 added to the month when
// STPOHLAVI is 2, as Czech birth numbers do for women. Born on 5 March 2001, such a trainee gets
// 015305, then two characters of InstallationCode and X9, ten in all. Otherwise the month is
// padded to 03.
static QString BirthCode(Dataset& request) {
  if (!request["STRODC"].IsNull()) return request["STRODC"].Text();
  const QDate born = request["STDATNAR"].AsDay();
  if (born.isNull()) throw Error("Žádost nemá rodné číslo ani datum narození.");
  const int month = born.month() + (request["STPOHLAVI"].Text() == "2" ? 50 : 0);
  return born.toString("yy") + PadLeft(QString::number(month), 2, '0') + born.toString("dd") +
         InstallationCode.left(2) + "X9";
}

namespace {

QStringList lastPresets;  // the next trainee mostly gets the same referent, kind, form and field

struct TFImportWstud : TVanteroForm {
  UI(TOraQuery, QWstud)
  DataSource DSWstud{ &QWstud };
  UI(TDBGrid, gWStud)
  UI(TEdit, editRef, eRef, editDruh, editFst, editObor, eObor)
  UI(TComboBox, cbDruh, cbFst)
  UI(TBitBtn, btRef, btObor)
  UI(TLabel, LPocet)
  UI(TButton, bOdmitnout, bImport, BKonec)

  TFImportWstud();

 private:
  void OpenRequests();
  void bImportClick(TComponent*);
  // lastPresets is written and read by position in this order. It is empty until a first import,
  // and the constructor then fills in nothing.
  std::array<TEdit*, 4> Presets() { return { &editRef, &editDruh, &editFst, &editObor }; }
};

TFImportWstud::TFImportWstud() : TVanteroForm("FImportWstud", "Import stážistů") {
  const Item presets = Lines({
      { Label("Referent"), Coded(editRef, eRef, btRef), Label("Druh studia"), Coded(editDruh, cbDruh) },
      { Label("Obor"), Coded(editObor, eObor, btObor), Label("Forma studia"), Coded(editFst, cbFst) },
  });
  Body({ presets, Fill(gWStud), LPocet,
         Buttons({ bOdmitnout("O&dmítnout stáž") }, { bImport("&IMPORT"), BKonec("&Zmiz") }) },
       880, 500);
  AsksAtEscape = false;
  BindCodeList({ .Table = "REFERENT", .CodeEdit = &editRef, .NameEdit = &eRef, .Picker = &btRef });
  BindCodeList({ .Table = "OBOR", .CodeEdit = &editObor, .NameEdit = &eObor, .Picker = &btObor });
  BindCodeList({ .Table = "DRUH", .CodeEdit = &editDruh, .Picker = &cbDruh });
  BindCodeList({ .Table = "FST", .CodeEdit = &editFst, .Picker = &cbFst });
  for (int i = 0; i < lastPresets.size(); ++i) Presets()[size_t(i)]->SetText(lastPresets[i]);
  const std::tuple<const char*, const char*, int> columns[] = {
    { "TYP", "Typ", 32 },
    { "STSKR", "Šk.rok", 46 },
    { "NAZEV", "Smlouva", 160 },
    { "STJMENO", "Jméno", 70 },
    { "STPRIJMENI", "Příjmení", 100 },
    { "STRODC", "Rod.č.", 80 },
    { "STDATNAR", "Dat.nar.", 76 },
    { "STOD", "Od", 76 },
    { "STDO", "Do", 76 },
  };
  for (const auto& [field, title, width] : columns) gWStud.AddColumn(field, title, width);
  gWStud.SetRowSelect(true);
  gWStud.SetDataSource(&DSWstud);
  SetVisible({ bOdmitnout, bImport }, AtUniversity());
  QWstud.ReadOnly = true;
  // TYP is V when STSIDENT leads to a study whose state is neither A nor Z; a null state is read
  // as a dash and counts as going on. With no such study, or no STSIDENT, it is P.
  QWstud.SetSql(R"(
    select w.*, (select NAZEV from SMLOUVY where KOD = STSMLOUVA) NAZEV,
           nvl((select 'V' from STUDIUM where SIDENT = STSIDENT and nvl(SSTAV, '-') not in ('A', 'Z')), 'P') TYP
      from WSTUD w
     where STSTAV = '1' and STFAKULTA = :FACULTY
     order by STID)",
                { { "FACULTY", CurrentFaculty } });
  OpenRequests();

  ON(bImport, Click);
  bOdmitnout.OnClick = [this](TComponent*) {
    if (!AskYesNo("Opravdu chcete odmítnout vybranou stáž", true)) return;
    // The result is not needed: whether this call or a colleague closed the request, it is gone
    // from the list that is read next.
    CloseRequest(QWstud["STID"].AsInt(), "O");
    OpenRequests();
  };
}

void TFImportWstud::OpenRequests() {
  // The place has to be noted before Close, while the query still stands on a row, and is returned
  // to once the new rows are there.
  KeptPlace place(QWstud, "STID");
  QWstud.Close();
  RunQuery(QWstud);
  place.Return();
  LPocet.SetText("Počet vybraných záznamů: " + QString::number(QWstud.Count()));
  // Both handlers read the current row, so their buttons are off while the list is empty.
  SetEnabled({ bOdmitnout, bImport }, !QWstud.Empty());
}

// For type V the database is changed here. Otherwise nothing is written yet: the values go to
// CurrentIntern, and the request stays open until the study is saved, so a study that is given up
// leaves it in the list.
void TFImportWstud::bImportClick(TComponent*) {
  const int request = QWstud["STID"].AsInt();
  if (QWstud["TYP"].Text() == "V") {
    Attempt([&] { StoreInternship(request, QWstud["STSIDENT"].AsInt(), "V"); });
    return OpenRequests();
  }
  const auto of = [this](const char* column) { return QWstud[column].Text(); };
  const std::pair<const char*, QString> values[] = {
    { "SREF", editRef.Text() },
    { "SDRUH", editDruh.Text() },
    { "SFST", editFst.Text() },
    { "SOBOR", editObor.Text() },
    { "SSMLOUVA", of("STSMLOUVA") },
    { "SSTAZ", GetCodeListColumn("SMLOUVY", of("STSMLOUVA"), "TYPSTAZE") },
    { "SDSTUPR", of("STOD") },
    { "SDSTAV", of("STOD") },
    { "SDOSTAV", of("STDO") },
    { "SSKR", of("STSKR") },
    { "SROKP", of("STSKR") },
    { "SMAIL", of("STEMAIL") },
    { "SPREDTELEFON", of("STPREDTELEFON") },
    { "STELEFON", of("STTELEFON") },
  };
  // The birth code is brought to exactly ten characters, so the request number begins at the
  // eleventh even after a birth number of nine.
  InternTransfer intern{ .Request = request, .Key = PadOrCut(BirthCode(QWstud), 10) + QString::number(request) };
  // In each line the value begins after 30 characters, whatever the length of the column name.
  for (const auto& [column, value] : values) intern.Lines << PadOrCut(column, 30) + value;
  CurrentIntern = intern;
  lastPresets.clear();
  for (TEdit* preset : Presets()) lastPresets << preset->Text();
  ModalResult = mrOk;
}

}  // namespace

void ShowInternImport() {
  // Emptied first, so that leaving the window without an import keeps no trainee from an earlier
  // one.
  CurrentIntern.reset();
  if (TFImportWstud().ShowModal() == mrOk) BeginInternStudy();
}

void ReturnToInternImport(int study) {
  // CurrentIntern must hold a value here. The exchange empties it before anything is stored, so
  // the same transfer cannot be taken twice.
  const int request = std::exchange(CurrentIntern, {})->Request;
  Attempt([&] { StoreInternship(request, study, "P"); });
  ShowInternImport();
}

static const Picture picture("FImportWstud", [](const QString&) { return new TFImportWstud; });
