// "Přepočet duplicit": stores into each application how many of them its person has, so that lists and letters can
// tell. At the faculty with written tests it also tells two master's applications of one person of each other.
#include "common/program_kind.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/agenda/agenda_list.h"
#include "domain/applicants/applicant_records.h"
#include "domain/filters/batch_dialog.h"
#include "domain/validation/checked_item.h"
#include "programs/applicant/window/applicant_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

namespace {

// CheckEntries selects the persons with one query and may ask before overwriting, Begin resets the
// counter, and Step then stores for one row of Q at a time, by the chosen task.
struct TFUchDupl : BatchDialog {
  UI(TRadioGroup, rgKomu)
  UI(TPanel, PPoc)
  UI(TLabel, Ltext)
  UI(TOraQuery, Q)  // a row for each person and year
  TRadioGroup RGkam{ "RGzmena" };

  TFUchDupl();

 private:
  // The values are the positions of the items in rgKomu, so the two orders must agree. The last
  // task is offered at one faculty only and has to stay last, or the others would shift.
  enum Task { OfAll, OfFilter, ReserveOfMasters };
  QString TargetColumn() const {
    // In the order of the items of RGkam: "Číslo 2" at 0 is UREZC2, "Body 2" at 4 is UBODY2. With
    // nothing selected the name is empty and would break the SQL, which is why CheckEntries
    // refuses that first.
    return QStringList{ "UREZC2", "UREZC3", "UREZC4", "UBODY1", "UBODY2" }.value(RGkam.ItemIndex());
  }
  void OpenPersons();
  bool ConfirmOverwriting();
  bool CheckEntries() override;
  void Begin(ListWalk& walk) override;
  void StoreCount(Dataset& person);
  void StoreReserves(Dataset& person);
  void Step(Dataset& person) override;

  int several_ = 0;
};

TFUchDupl::TFUchDupl() : BatchDialog("FUchDupl", "Přepočet duplicit", { .Stop = "RGprerusit" }) {
  Verb = "&Přepočítat";
  Body({ RGkam(" Výsledky uložit do položky "), rgKomu(" Přepočítat duplicity "),
         In(PPoc, { Row({ Label("Uchazeči s více přihláškami:"), Ltext, Spring }) }), Spring, Progress(), BatchButtons() },
       420);
  SetVisible({ RGod, RGzmena }, false);
  RGkam.SetItems({ "Číslo 2", "Číslo 3", "Číslo 4", "Body 1", "Body 2" });
  RGkam.SetColumns(3);
  RGkam.SetItemIndex(0);
  QStringList tasks{ "Všem uchazečům", "Uchazečům v aktuálním filtru" };
  if (SameCode(Settings().FacultyCodeE, CurrentFaculty)) tasks << "Doplnit magistrům Rezervu 2";
  rgKomu.SetItems(tasks);
  rgKomu.SetItemIndex(OfAll);
  // The reserves go to a column of their own, so the choice of a target means nothing for that
  // task.
  rgKomu.OnClick = [this](TComponent*) { RGkam.SetEnabled(rgKomu.ItemIndex() != ReserveOfMasters); };
  PPoc.SetVisible(false);
  Q.ReadOnly = true;
  Prepare(&Q);
}

// LOW and HIGH: what the applications hold now, where they do not agree.
void TFUchDupl::OpenPersons() {
  const bool masters = rgKomu.ItemIndex() == ReserveOfMasters;
  // The neutral condition lets the faculty be appended with "and" in either case. For the current
  // filter the list's own condition replaces it, and no faculty is added.
  QString condition = masters ? "UDRUH = 'M' and nvl(UVYJAZYK, 'CZE') = 'CZE'" : "1 = 1";
  if (rgKomu.ItemIndex() == OfFilter) {
    condition = ShownListCondition();
  } else if (!WorksForWholeInstallation()) {
    condition += " and UFAK = " + SqlLiteral(CurrentFaculty);
  }
  // An empty column counts as 0. The task for reserves does not use LOW and HIGH, so it gets a
  // constant.
  const QString held = masters ? "0" : "nvl(" + TargetColumn() + ", 0)";
  Q.Close();
  // Three applications of one person in one year, holding 2, 2 and nothing, give one row with
  // POCET 3, LOW 0 and HIGH 2. PRVNI and POSLEDNI are the lowest and the highest UIDENT, and are
  // equal for a single application.
  Q.SetSql(QString(R"(
    select UOIDENT || '/' || USKR KLIC, UOIDENT, USKR, max(UPRIJMENI) PRIJMENI, count(*) POCET, min(UIDENT) PRVNI, max(UIDENT) POSLEDNI, min(%1) LOW, max(%1) HIGH
      from NUCHA
     where %2
     group by UOIDENT, USKR
     order by UOIDENT, USKR)")
               .arg(held, condition));
  RunQuery(Q);
}

// The columns also hold points of examinations.
bool TFUchDupl::ConfirmOverwriting() {
  if (rgKomu.ItemIndex() == ReserveOfMasters) return true;
  constexpr double kMostApplications = 9;
  int others = 0;
  for (int row = 0; row < Q.Count(); ++row) {
    const Dataset::RowScope scope(Q, row);
    // A whole number from 0 to 9 passes for an earlier count, while 4.5, -1 or 12 must be
    // something else. Each row adds one at most, even if both its values are odd ones.
    others += std::ranges::any_of(std::array{ "LOW", "HIGH" }, [&](const char* column) {
      const double value = Q[column].AsNumber();
      return value != std::floor(value) || value < 0 || value > kMostApplications;
    });
  }
  return others == 0 || AskYesNo("Položka " + Quoted(RGkam.SelectedItem()) +
                                     " obsahuje jiné hodnoty než počty přihlášek, například body (počet uchazečů: " +
                                     QString::number(others) + "). Opravdu je chcete přepsat",
                                 true);
}

bool TFUchDupl::CheckEntries() {
  if (rgKomu.ItemIndex() != ReserveOfMasters && RGkam.ItemIndex() < 0)
    return Refuse({ RGkam }, "Vyberte položku pro uložení počtu přihlášek");
  RGod.SetItemIndex(0);  // every run takes all
  // Runs anew at each start, so the counts and the question about overwriting rest on current
  // data, and only after the target column is known to be chosen.
  OpenPersons();
  return ConfirmOverwriting();
}

void TFUchDupl::Begin(ListWalk& walk) {
  several_ = 0;
  Ltext.SetText("0");
  PPoc.SetVisible(true);
  walk.Name = [](Dataset& person) { return "Uchazeč: " + person["PRIJMENI"].Text(); };
  // Counts only rows that have been stored, so the number on the panel grows with the run and does
  // not include those that failed.
  walk.Stored = [this](Dataset& person) {
    if (person["POCET"].AsInt() > 1) Ltext.SetText(QString::number(++several_));
  };
}

void TFUchDupl::StoreCount(Dataset& person) {
  const int count = person["POCET"].AsInt();
  // When the lowest and the highest value both equal the count, every counted application holds it
  // already and no update is sent. With a count of 2, LOW 0 and HIGH 2, at least one differs and
  // all are written.
  if (person["LOW"].AsNumber() == count && person["HIGH"].AsNumber() == count) return;
  QString condition = "UOIDENT = :PERSON and USKR = :YEAR and " + OpenFileCondition();
  // The update must reach the same applications that were counted. A filter showing two of a
  // person's three gives the count 2, and the third keeps its value. The filter's condition is
  // written for NUCHA, hence the subselect.
  if (rgKomu.ItemIndex() == OfFilter) {
    condition += " and UIDENT in (select UIDENT from NUCHA where UOIDENT = :PERSON and " + ShownListCondition() + ")";
  } else if (WorksForOneFaculty()) {
    condition += " and UFAK = " + SqlLiteral(CurrentFaculty);
  }
  Change("update PRIHLASKA set " + TargetColumn() + " = :POCET where " + condition,
         { { "POCET", count }, { "PERSON", person["UOIDENT"].Value() }, { "YEAR", person["USKR"].Value() } },
         "Nepodařil se zápis do databáze");
}

// The first and the last application each get what the other holds; a single one gets nothing.
void TFUchDupl::StoreReserves(Dataset& person) {
  // A null for a single application later clears its reserve, whereas one of several without a
  // code of its own passes on the default code.
  const auto reserveOf = [&](const char* which) -> QVariant {
    if (person["POCET"].AsInt() < 2) return {};
    const QString code =
        Value("select UUREZ1 from PRIHLASKA where UIDENT = :ID", { { "ID", person[which].Value() } }).toString();
    return code.isEmpty() ? Settings().DefaultReserveCode : code;
  };
  // Codes are read from UUREZ1 and written to UUREZ2, so storing one cannot change what the other
  // gets. If the first holds X and the last nothing, the first gets the default code and the last
  // gets X. Of three applications the middle one is not touched.
  const QVariant ofFirst = reserveOf("PRVNI"), ofLast = reserveOf("POSLEDNI");
  const auto store = [&](const char* which, const QVariant& code) {
    // Comparing through '-' makes two empty values equal, which plain SQL would not, so a row that
    // already has the right code, or rightly none, is not written again.
    Change("update PRIHLASKA set UUREZ2 = :CODE where UIDENT = :ID and nvl(UUREZ2, '-') <> nvl(:CODE, '-') and " +
               OpenFileCondition(),
           { { "CODE", code }, { "ID", person[which].Value() } }, "Nepodařil se zápis do databáze");
  };
  store("PRVNI", ofLast);
  // For a single application both keys name the same row, and one write is enough.
  if (person["POCET"].AsInt() > 1) store("POSLEDNI", ofFirst);
}

void TFUchDupl::Step(Dataset& person) {
  rgKomu.ItemIndex() == ReserveOfMasters ? StoreReserves(person) : StoreCount(person);
}

}  // namespace

static const ApplicantCommands commands([](TFUchazec& f) {
  f.MDupl.OnClick = [&f](TComponent*) {
    f.ShowListTab();
    TFUchDupl().ShowModal();
  };
});

// Building the dialog reads no applications: the query waits for CheckEntries, so a picture of it
// can be made without a run.
static const ApplicantPicture picture("FUchDupl", [](TFUchazec&) { return new TFUchDupl; });
