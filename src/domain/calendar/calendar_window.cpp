/*
 * Shows the events of one faculty and academic year from HAR, with the filters of the selected
 * event below, and lets users with the right edit both. RecordEditor drives the editing and calls
 * back to fill a new row, check it, store it, remove it and reopen the list. Moving to another row
 * outside editing reloads the filters, and choosing another year reloads the events. The conflict
 * check runs twice, once for the user and once in Store under a table lock. Store also decides,
 * through keepsOrder_, whether the list is reopened afterwards.
 */
#include "domain/calendar/calendar_window.h"

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/calendar/calendar_rules.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/house.h"
#include "platform/ui/bound_controls.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/faculty_parameters.h"
#include "shell/grid_classes.h"
#include "shell/message_window.h"
#include "shell/record_editor.h"
#include "shell/rights.h"

namespace {

struct TFHarm : TVanteroForm {
  UI(TOraQuery, QHar, QHarFy)
  DataSource SHarFy{ &QHarFy };
  UI(TComboBox, cbRok, cbUdalost)
  UI(TDBGrid, GHar, GHarFy)
  UI(TPanel, pEdit)
  UI(TDBEdit, EditSKR, EditSEM, EditOD, EditDO)
  UI(TGroupBox, gbFiltry)
  UI(TButton, bNovy, bOprava, bSmazat, bOK, bNavrat, bZmiz, bNovyFiltr, bOpravaFiltru, bSmazatFiltr)

  explicit TFHarm(const QString& faculty);

 private:
  void LayOut();
  void SetUpGrids();
  void OpenEvents(const QString& key);
  void OpenFilters();
  void ShowMode(bool editing);
  void FillNewEvent();
  bool Check();
  void Store();
  void ChangeFilter(int filter);
  int Event() { return QHar["HARID"].AsInt(); }

  const QString faculty_;
  // The academic year on show, given by the year it starts in. The combo box changes it, and so
  // does Store when an event is saved under another year.
  int year_;
  bool keepsOrder_ = false;  // the saved event is in the list already
  // Declared after the query, the controls and keepsOrder_ because it is built from them and its
  // callbacks use them.
  RecordEditor editor_{ { .Rows = QHar,
                          .Key = "HARID",
                          .Ok = bOK,
                          .Cancel = bNavrat,
                          .New = &bNovy,
                          .Edit = &bOprava,
                          .Delete = &bSmazat,
                          .Grid = &GHar,
                          .Fields = &pEdit,
                          .FirstField = &cbUdalost,
                          .Added = [this] { FillNewEvent(); },
                          .Save = { .Check = [this] { return Check(); }, .Store = [this](QStringList&) { Store(); } },
                          .DeleteQuestion = "Zrušit vybranou událost i s jejími filtry",
                          .Remove =
                              [this] {
                                keepsOrder_ = false;  // of a save that failed
                                DeleteEvent(Event());
                              },
                          .Reopen =
                              [this](const QString& key) {
                                // The flag is read and cleared at once, so it spares the list one
                                // reopening. After that the list is read and sorted anew.
                                if (!std::exchange(keepsOrder_, false)) OpenEvents(key);
                              },
                          .ModeChanged = [this](bool editing) { ShowMode(editing); } } };
};

void TFHarm::LayOut() {
  const Item fields = Lines({
      { Label("Událost"), cbUdalost, Label("Od"), EditOD },
      { Label("Akad. rok"), Row({ EditSKR, Label("Semestr"), EditSEM, Spring }), Label("Do"), EditDO },
  });
  const Item filterButtons = Col(
      { bNovyFiltr("Přidat &filtr..."), bOpravaFiltru("&Upravit filtr..."), bSmazatFiltr("Od&ebrat filtr"), Spring });
  Body({ Row({ Label("Akademický &rok"), cbRok, Spring }), Fill(GHar), In(pEdit, { fields }),
         In(gbFiltry("Pro která studia událost platí"), { Row({ Fill(GHarFy), filterButtons }) }),
         Buttons({ bNovy("No&vá"), bOprava("O&prava"), bSmazat("&Smazat") }, { bOK("&OK"), bNavrat("&Návrat"), bZmiz("&Zmiz") }) },
       760, 600);
}

TFHarm::TFHarm(const QString& faculty)
    : TVanteroForm("FHarm", "Harmonogram akademického roku"),
      faculty_(faculty),
      year_(GetFacultyParams(faculty).pmAktSkr) {
  LayOut();
  if (IsMultiFaculty) SetCaption(Caption() + " - " + GetCodeName("FAK", faculty));
  AsksAtEscape = false;  // the editor asks
  // Filled in the order of EventKinds, as ShowMode and Check translate between the index and the
  // code.
  for (const EventKind& kind : EventKinds()) cbUdalost.Add(kind.Code + " - " + kind.Name);
  for (TDBEdit* moment : { &EditOD, &EditDO }) moment->SetWidth(140);
  EditDO.SetHint("Datum bez času platí do konce dne");
  SetUpGrids();
  cbRok.SetWidth(100);
  cbRok.OnClick = [this](TComponent*) {
    // Relies on each entry beginning with the four digits of the starting year.
    year_ = cbRok.Text().left(4).toInt();
    OpenEvents({});
  };
  editor_.Source.OnDataChange = [this](Field* changed) {
    // No field means that the row as a whole changed, for example by moving in the grid. A change
    // of a single value does not concern the filters.
    if (!changed && !QHar.Editing()) OpenFilters();
  };
  bNovyFiltr.OnClick = [this](TComponent*) { ChangeFilter(0); };
  bOpravaFiltru.OnClick = [this](TComponent*) { ChangeFilter(QHarFy["FILTRID"].AsInt()); };
  bSmazatFiltr.OnClick = [this](TComponent*) {
    if (!AskYesNo("Odebrat události vybraný filtr", true)) return;
    // The list is refreshed even if the deletion throws because a colleague changed the filter, so
    // the user sees the present state. Attempt wraps the refresh because it runs in a destructor,
    // where an escaping exception would end the program.
    const auto showNow = qScopeGuard([this] { Attempt([this] { OpenFilters(); }); });
    DeleteEventFilter(Event(), QHarFy["FILTRID"].AsInt());
  };
  OpenEvents({});
  editor_.Start(CurrentRights.akParams);
  // The filter buttons are outside the editor, so their visibility has to follow the right
  // separately.
  SetVisible({ bNovyFiltr, bOpravaFiltru, bSmazatFiltr }, CurrentRights.akParams);
}

void TFHarm::SetUpGrids() {
  QHar.AddCalculated("CNAZEV", DataType::Text, 60);
  // CNAZEV is not in the select; it is worked out for each row, and an unknown kind shows its
  // code.
  QHar.CalcFields = [this] { QHar["CNAZEV"].Set(EventName(QHar["ENUM"].Text())); };
  QHar.GuardedColumns = { "ENUM", "SKR", "SEM", "OD", "DO" };  // the checks compare them with each other
  GHar.AddColumn("ENUM", "Událost", 100);
  GHar.AddColumn("CNAZEV", "Název", 240);
  GHar.AddColumn("SEM", "Semestr", 60, Align::Center);
  GHar.AddColumn("OD", "Od", 130);
  GHar.AddColumn("DO", "Do", 130);
  GHar.OnCellStyle = [this](Field&, CellStyle& style) {
    // Marks the events that are running at this moment, both ends included.
    if (QHar["OD"].AsDate() <= Clock() && Clock() <= QHar["DO"].AsDate()) style.Ground = clMoneyGreen;
  };
  QHarFy.ReadOnly = true;
  GHarFy.SetHeight(96);
  GHarFy.AddColumn("POPIS", "Filtr", 520);
  GHarFy.SetDataSource(&SHarFy);
}

void TFHarm::OpenEvents(const QString& key) {
  const QVariantMap faculty{ { "FAK", faculty_ } };
  // The set sorts the years and drops duplicates. With year_ 2022, a current year of 2023 and
  // events in 2021 and 2023, the box offers 2021, 2022, 2023 and 2024. The next year is offered
  // even while it has no events, so that it can be prepared.
  std::set<int> years{ year_, GetFacultyParams(faculty_).pmAktSkr, GetFacultyParams(faculty_).pmAktSkr + 1 };
  for (Dataset& row : Rows("select distinct SKR from HAR where FAK = :FAK", faculty)) years.insert(row["SKR"].AsInt());
  QStringList names;
  for (const int year : years) names << FormatAcademicYear(QString::number(year), 4);
  cbRok.SetItems(names);
  // The lookup cannot fail, as year_ was put into the set above. In the example its index is 1.
  cbRok.SetItemIndex(int(std::distance(years.begin(), years.find(year_))));

  QHar.Close();
  QHar.SetSql(
      R"(select HARID, ENUM, SKR, SEM, FAK, OD, "DO" from HAR where FAK = :FAK and SKR = :SKR order by OD, ENUM, HARID)",
      faculty);
  QHar.Bind({ { "SKR", QString::number(year_) } });
  QHar.Open();
  QHar.Locate({ "HARID" }, { key });
}

void TFHarm::OpenFilters() {
  const bool any = QHar.Active() && !QHar.Empty();
  QHarFy.Close();
  // The text shown is the saved filter's description. Without one, a row that has no FILTRID shows
  // its raw condition, or "všechna studia" if that is empty too; a row that has a FILTRID shows
  // "všechna studia". Oracle's decode treats two nulls as equal, which makes the test for null
  // work. The key -1 stands for no selected event.
  QHarFy.SetSql(R"(
    select H.FILTRID, Nvl(F.POPIS, decode(H.FILTRID, null, Nvl(H.FILTR, :EVERY), :EVERY)) POPIS
      from HARFY H left join FILTRY F on F.FILTRID = H.FILTRID
     where H.HARID = :ID and H.TABULKA like 'STUD%' order by H.FILTRID)",
                { { "ID", any ? Event() : -1 }, { "EVERY", "všechna studia" } });
  QHarFy.Open();
  // An event without filter rows applies to every study, so the empty grid says so; without an
  // event it stays blank.
  GHarFy.SetText(any ? "všechna studia" : "");
  bNovyFiltr.SetEnabled(any);
  bOpravaFiltru.SetEnabled(!QHarFy.Empty());
  bSmazatFiltr.SetEnabled(!QHarFy.Empty());
}

void TFHarm::ChangeFilter(int filter) {
  // Runs after the dialog whether the filter was stored, left alone or failed with an exception.
  const auto showNow = qScopeGuard([this] { Attempt([this] { OpenFilters(); }); });
  EditEventFilter(Event(), filter);
}

void TFHarm::ShowMode(bool editing) {
  pEdit.SetVisible(editing);
  gbFiltry.SetVisible(!editing);
  // Choosing another year would close and reopen QHar in the middle of an edit.
  cbRok.SetEnabled(!editing);
  if (!editing) return OpenFilters();
  const auto kind = std::ranges::find(EventKinds(), QHar["ENUM"].Text(), &EventKind::Code);
  // A kind missing from the list leaves the box without a choice, and Check then keeps the stored
  // code.
  cbUdalost.SetItemIndex(kind == EventKinds().end() ? -1 : int(kind - EventKinds().begin()));
}

void TFHarm::FillNewEvent() {
  // With 0 the conflict check finds no row of the event's own to leave out.
  QHar["HARID"].Set(0);
  QHar["FAK"].Set(faculty_);
  QHar["SKR"].Set(year_);
  QHar["SEM"].Set("1");
}

bool TFHarm::Check() {
  // An event of a kind that only other programs know keeps it.
  if (QHar["ENUM"].IsNull() && !CheckComboSelected(cbUdalost, "Událost")) return false;
  // The box is not bound to the column, so its choice is written here, before the conflict check
  // reads ENUM.
  if (cbUdalost.ItemIndex() >= 0) QHar["ENUM"].Set(EventKinds()[size_t(cbUdalost.ItemIndex())].Code);
  const DateRule moment{ .Parts = DateParts::DateTime, .After = Future::Allowed };
  if (!CheckAcademicYear({ EditSKR, "Akad. rok", true }) || !CheckIntRange({ EditSEM, "Semestr", true }, 1, 2) ||
      !CheckDateEdit({ EditOD, "Od", true }, moment) || !CheckDateEdit({ EditDO, "Do", true }, moment))
    return false;
  // An end typed without a time covers its whole day: 31.1.2024 00:00 becomes 31.1.2024 23:59:59.
  // This must come before the conflict check, which would otherwise refuse an event that begins
  // and ends on the same day.
  if (const QDateTime end = QHar["DO"].AsDate(); end.time() == QTime(0, 0))
    QHar["DO"].Set(QDateTime(end.date(), QTime(23, 59, 59)));
  const QString conflict = FindEventConflict(QHar);
  if (!conflict.isEmpty()) return Refuse({ EditOD }, conflict);
  return AcceptsPeriod("Událost", EditOD, EditDO);
}

void TFHarm::Store() {
  // Until the transaction ends others can read HAR but not change it, so nothing can slip in
  // between the repeated check and the Post.
  Change("lock table HAR in share row exclusive mode");  // a colleague may have entered the semester since the check
  if (const QString conflict = FindEventConflict(QHar); !conflict.isEmpty()) throw Error(conflict);
  // The list is sorted by the days. Who types those of all events from paper goes on to the event that followed.
  keepsOrder_ = QHar.State() == DatasetState::Edit && !QHar["SKR"].Changed();
  QHar.Post();
  // The list follows the event, so reopening shows the year it was saved under.
  year_ = QHar["SKR"].AsInt();
}

}  // namespace

void ShowCalendar(const QString& faculty) { TFHarm(faculty).ShowModal(); }

static const Picture picture("FHarm", [](const QString&) { return new TFHarm(CurrentFaculty); });
