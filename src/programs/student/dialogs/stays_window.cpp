// The window "Výjezd na stáž": the current study's requests for stays abroad. It stays open beside the main window,
// follows its list, and begins the edit that carries a stay into the study.
#include "common/feature_switches.h"
#include "common/forms/rows_window.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/agenda/beside_list.h"
#include "domain/filters/filtered_list.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_state.h"
#include "platform/house.h"
#include "platform/ui/pictures.h"
#include "programs/student/dialogs/stay_abroad_dialog.h"
#include "programs/student/record/new_year_preparation.h"
#include "programs/student/record/study_edit.h"
#include "programs/student/record/study_editability.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_commands.h"
#include "programs/student/window/study_tabs.h"
#include "shell/faculty_parameters.h"
#include "shell/form_edit_modes.h"
#include "shell/message_window.h"
#include "shell/rights.h"

namespace {

// The key of the shown study stays in study_, and each reload goes through ShowForStudy: after a
// request was saved or deleted, and when the main window's list moves on. OpenRequest runs the
// dialog and, where the saved stay begins or ends, passes it to EditStudy. That one opens the
// study for editing in the main window and fills the fields of its state there, so without a main
// window it does nothing.
struct TFVyjezdNaStaz : RowsWindow {
  UI(TButton, bNovy, bDetail, bSmazat, bOprava)

  TFVyjezdNaStaz();
  void ShowForStudy(int study, int request = 0);

 private:
  void OpenRequest(int id);
  void Delete();
  void EditStudy(const SavedStay& stay);

  int study_ = 0;
};

// Writing needs the right to the table and, while the main window exists, to its field SSTAZ as
// well. Without that window the right to the table decides alone.
bool MayEditStays() { return CurrentRights.MayWrite(tbSTUD) && (!FStudent || FStudent->MayWrite("SSTAZ")); }

// Null when no such window exists, so callers must test the result.
TFVyjezdNaStaz* OpenStaysWindow() { return dynamic_cast<TFVyjezdNaStaz*>(FindForm("FVyjezdNaStaz")); }

TFVyjezdNaStaz::TFVyjezdNaStaz() : RowsWindow("FVyjezdNaStaz", "Výjezd na stáž", "GStaze") {
  Body({ Fill(Grid),
         Buttons({ bNovy("No&vý"), bSmazat("&Smazat"), bOprava("O&prava") }, { bDetail("&Detail"), BZmiz("&Zmiz") }) },
       1000, 300);
  ClosesWithMainWindow = true;
  Grid.AddColumn("TYP", "Typ stáže", 120);
  Grid.AddColumn("STAT", "Stát", 100);
  Grid.AddColumn("SKOLA", "Škola", 190);
  Grid.AddColumn("DOD", "Plán od", 86);
  Grid.AddColumn("DDO", "Plán do", 86);
  Grid.AddColumn("DVYJEZD", "Výjezd", 86);
  Grid.AddColumn("DPRIJEZD", "Příjezd", 86);
  Grid.AddColumn("STAV", "Stav žádosti", 110);
  bOprava.SetHint("Oprava studijního stavu a údajů o stáži ve studiu");
  bNovy.OnClick = [this](TComponent*) { OpenRequest(0); };
  // A double click on the grid comes here too and does not depend on bDetail being enabled, so the
  // empty list is tested again.
  bDetail.OnClick = Grid.OnDblClick = [this](TComponent*) {
    if (!Shown.Empty()) OpenRequest(Shown["ID"].AsInt());
  };
  bSmazat.OnClick = [this](TComponent*) { Delete(); };
  bOprava.OnClick = [this](TComponent*) {
    // Neither Begins nor Ends is set, so EditStudy opens the study and notes the stay, but leaves
    // the state as it is. The actual departure goes before the planned one.
    EditStudy({ .Id = Shown["ID"].AsInt(),
                .Type = Shown["SSTAZ"].Text(),
                .Country = Shown["SSTAZSTAT"].Text(),
                .From = Shown[Shown["DVYJEZD"].IsNull() ? "DOD" : "DVYJEZD"].AsDay() });
  };
  KeepCommandsOnList(*this);
}

void TFVyjezdNaStaz::ShowForStudy(int study, int request) {
  study_ = study;
  // The place must be noted before Shown is closed, while there still is a current row.
  KeptPlace place(Shown, "ID");
  Shown.Close();
  OpenRows(R"(
    select s.ID, s.SSTAZ, s.SSTAZSTAT, s.ZADOST, s.DOD, s.DDO, s.DVYJEZD, s.DPRIJEZD,
           t.NAZEV TYP, z.NAZEV STAT, v.NAZEV SKOLA, a.NAZEV STAV
      from STAZ2STUD s
      left join STAZ t on t.KOD = s.SSTAZ
      left join ZEM z on z.KOD = s.SSTAZSTAT
      left join ZAHRVS v on v.KOD = s.ZAHRVS
      left join ZASTAZ a on a.KOD = s.ZADOST
     where s.SIDENT = :STUDY
     order by s.DOD desc, s.ID desc)",
           { { "STUDY", study } }, "Chyba otevírání stáže");
  // A given request becomes the current row. The default 0 is the number of a request not yet
  // saved, so it matches no row and the list returns to its former place.
  if (!Shown.Locate({ "ID" }, { QString::number(request) })) place.Return();
  // The name is read from the row of the main list, so there must be a study, a main window and a
  // current row.
  const bool named = study && FStudent && !FStudent->CurrentKey().isEmpty();
  SetCaption("Výjezd na stáž" + (named ? " - " + FStudent->QStudVyber["CJMENO"].Text() : ""));
  ::SetVisible({ bNovy, bSmazat, bOprava }, MayEditStays());
  // Study 0 means that none is chosen: a new request would have no owner. The other buttons need a
  // row instead.
  bNovy.SetEnabled(study != 0);
  SetEnabled({ bDetail, bSmazat, bOprava }, !Shown.Empty());
}

// The papers of a stay often come when the student is on his next one. Only that one can be ended then.
static bool IsOnLaterStay(int request) {
  // The later stay must have been carried into the study (U) and have begun by today or by the
  // date of the present state, whichever is later. With a later stay from 1 September, the answer
  // on 20 June is yes only if SDSTAV is already 1 September or after it. Actual departures go
  // before planned ones on both sides.
  return Value(R"(
    select count(*)
      from STAZ2STUD former
      join STAZ2STUD later on later.SIDENT = former.SIDENT and later.ZADOST = 'U'
      join STUDIUM s on s.SIDENT = former.SIDENT
     where former.ID = :ID and nvl(later.DVYJEZD, later.DOD) > nvl(former.DVYJEZD, former.DOD)
       and nvl(later.DVYJEZD, later.DOD) <= greatest(s.SDSTAV, :TODAY))",
               { { "ID", request }, { "TODAY", Clock().date() } })
             .toInt() > 0;
}

void TFVyjezdNaStaz::OpenRequest(int id) {
  // STAV is V when either the present or the next state is V: SSTAV S with SNSTAV V gives V.
  // Without a next state the present one is taken.
  QueryRows study =
      Rows("select SOIDENT, SSTAV, decode(SSTAV, 'V', SSTAV, nvl(SNSTAV, SSTAV)) STAV from STUDIUM where SIDENT = :ID",
           { { "ID", study_ } });
  // For an earlier stay the state is passed empty, because the V then belongs to the later one.
  // The study also counts as being edited when there is no main window or its edit command is
  // disabled, as EditStudy could not go on in either case.
  const std::optional<SavedStay> stay = EditStayRequest({ .Id = id,
                                                          .Study = study_,
                                                          .Person = study["SOIDENT"].AsInt(),
                                                          .State = IsOnLaterStay(id) ? "" : study["STAV"].Text(),
                                                          .StudyRuns = IsStudying(study["SSTAV"].Text()),
                                                          .MayEdit = MayEditStays(),
                                                          .StudyIsEdited = !FStudent || !FStudent->MStEdit.Enabled() });
  if (!stay) return;
  // The list is reloaded before the study is touched, so the saved request is shown even if
  // EditStudy then refuses.
  ShowForStudy(study_, stay->Id);
  if (stay->Begins || stay->Ends) EditStudy(*stay);
}

void TFVyjezdNaStaz::Delete() {
  if (Shown["ZADOST"].Text() == "U") RefuseCommand("Stáž, která byla přenesena do studia, nelze smazat.");
  if (!AskYesNo("Zrušit vybraný záznam", true)) return;
  // The condition repeats the test above in the database, for a request that was carried into the
  // study since the list was read. The nvl is needed because a null ZADOST compared with U is not
  // true in SQL, and such a request could not be deleted.
  Change("delete from STAZ2STUD where ID = :ID and nvl(ZADOST, '-') <> 'U'", { { "ID", Shown["ID"].AsInt() } });
  ShowForStudy(study_);
}

// A stay of the next academic year is planned there also before the preparation, or the student would stand as abroad
// from now on. Who is abroad already keeps the country of that stay; who has advanced already is in that year.
static bool BelongsToNextState(Dataset& study, const SavedStay& stay) {
  // Once a next state is prepared, its first day decides: with SDNSTAV on 1 September, a stay from
  // that day belongs to it and one from 31 August to the present state.
  if (!study["SNSTAV"].IsNull()) return stay.From >= study["SDNSTAV"].AsDay();
  if (study["SSKR"].AsInt() > GetFacultyParams(study["SFAK"].Text()).pmAktSkr) return false;
  constexpr int kMonthsBefore = 2;  // foreign semesters begin sooner
  const QDate newYear = StartOfNextYear(study["SFAK"].Text());
  // If the new year starts on 1 September, a future stay from 1 July to 20 December is planned in
  // it. One from 30 June is not, nor one that ends on 1 September itself.
  return !StudyStateVExpired && study["SSTAV"].AsLetter() != 'V' && stay.From > Clock().date() &&
         stay.From >= newYear.addMonths(-kMonthsBefore) && stay.To > newYear;
}

static void BeginStay(Dataset& study, const SavedStay& stay, bool next) {
  // Where V can no longer be chosen, the next state would have to be V, too. It is prepared anew.
  if (StudyStateVExpired && !next) ClearNextStateFields(study);
  const GivenState abroad{ .State = "V", .Since = stay.From, .Until = stay.To };
  next ? SetNextState(study, abroad) : SetPresentState(study, abroad);
  // A stay that lasts into the prepared academic year goes on there.
  if (const QDate newYear = study["SDNSTAV"].AsDay(); !next && IsStudying(study["SNSTAV"].Text()) && stay.To > newYear)
    SetNextState(study, { .State = "V", .Since = newYear, .Until = stay.To });
  study["SSTAZ"].Set(stay.Type);
  study["SSTAZSTAT"].Set(stay.Country);
  study["SPOSTAZ"].Set(stay.Note);
}

// Who repeated the year, spread it or was enrolled conditionally when he left goes on with that in the same year.
static GivenState StateAfterStay(Dataset& study, const QDate& since) {
  // SDSTAV must still be the day on which V began, since the newest valid state before that day is
  // looked up. The higher HID decides between two entries of one day.
  QueryRows before = Rows(R"(
    select HPODTYP, HSKR, HINFO from PLATNA_HISTORIE
     where HIDENT = :STUDY and HTAB = 'S' and HTYP = 'S' and HPODTYP <> 'V' and HDATUM < :STAY
     order by HDATUM desc, HID desc)",
                          { { "STUDY", study["SIDENT"].Value() }, { "STAY", study["SDSTAV"].AsDay() } });
  GivenState state{ .State = "S", .Since = since };
  // Plain S is the answer when there is no earlier state, when it belongs to another academic
  // year, or when it is none of D, O and R.
  if (before.Empty() || before["HSKR"].Text() != study["SSKR"].Text() || !IsOneOf(before["HPODTYP"].Text(), "DOR"))
    return state;
  QDate until;  // often none
  // HINFO may hold the last day of the earlier state. If the student is back from 1 February, a
  // state until 1 February is over and S is used, while one until 2 February goes on with that
  // end.
  if (TryTextToDate(before["HINFO"].Text(), until) && until <= since) return state;
  state.State = before["HPODTYP"].Text();
  state.Until = until;
  return state;
}

// The fields of the state are locked while it is V, and open again afterwards.
static void EndStay(TFStudent& f, const QDate& returned) {
  Dataset& study = f.QStud1;
  if (study["SNSTAV"].AsLetter() == 'V') ClearNextStateFields(study);
  // StateAfterStay is worked out before SetPresentState replaces the V it reads from. The new
  // state starts the day after the return: back on 31 January, it holds from 1 February.
  if (study["SSTAV"].AsLetter() == 'V') SetPresentState(study, StateAfterStay(study, returned.addDays(1)));
  // The data of the stay are emptied even if neither state was V.
  for (const char* column : { "SSTAZ", "SSTAZSTAT", "SSTAZSML", "SPOSTAZ" }) study[column].Clear();
  SetStudyEditability(true, false);
  SetFormEditMode(f, true);
}

// The clerk saves the study himself.
void TFVyjezdNaStaz::EditStudy(const SavedStay& stay) {
  if (!FStudent) return;
  TFStudent& f = *FStudent;
  if (f.Editing()) RefuseCommand("Nejprve dokončete opravu studia.");
  if (!f.MStEdit.Enabled() || f.InputLocked()) RefuseCommand("Studium teď nelze opravovat.");
  // The request is noted before MStEditClick, so that it is there when the edit starts. Whether it
  // did start shows only in Editing().
  StudyEdit.InternshipEditRequested = true;
  MStEditClick(&bOprava);
  if (!f.Editing()) return;
  Dataset& study = f.QStud1;
  // This must be decided before BeginStay or EndStay, which change the very state fields it reads.
  const bool next = BelongsToNextState(study, stay);
  StudyEdit.InternshipEditActive = {
    .NextState = next, .Type = stay.Type, .Country = stay.Country, .Request = stay.Id
  };
  if (stay.Begins) BeginStay(study, stay, next);
  if (stay.Ends) EndStay(f, stay.To);
  f.BringToFront();
}

}  // namespace

static const StudentCommands commands([](TFStudent& f) {
  f.TStazNavrh.OnClick = [](TComponent*) {
    // The study is required first, so that no window is made without one. An open window is used
    // again, and a closed one frees itself, so the next click makes a new one.
    const int study = RequireStudy();
    TFVyjezdNaStaz* window = OpenStaysWindow();
    if (!window) {
      window = new TFVyjezdNaStaz;
      window->OnClose = [window] { window->FreeLater(); };
    }
    window->ShowForStudy(study);
    window->Show();
  };
});

// A change of tab leaves the list alone. An empty key becomes 0, which shows an empty list and
// disables bNovy. Hidden windows are not reloaded.
static const StudyFollower follower([](StudyEvent event) {
  TFVyjezdNaStaz* window = event == StudyEvent::Tab ? nullptr : OpenStaysWindow();
  if (window && window->Visible()) window->ShowForStudy(FStudent->CurrentKey().toInt());
});

static const Picture picture("FVyjezdNaStaz", [](const QString&) {
  auto* window = new TFVyjezdNaStaz;
  // Takes a study that has a stay, so that the picture shows rows.
  window->ShowForStudy(Value("select min(SIDENT) from STAZ2STUD").toInt());
  return window;
});
