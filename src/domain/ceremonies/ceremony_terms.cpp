/*
 * Reads the terms with their limits and occupancy, and decides whether a term still has a place.
 * One query in OpenCeremonyTerms serves the pickers, the search for the next free term and the
 * check inside a transaction, so they work with the same limit. Beside it a plain list of terms is
 * kept in memory; NactiPromoce must have filled it before FindListedTerm can find a term there.
 */
#include "domain/ceremonies/ceremony_terms.h"

#include "common/forms/form_texts.h"
#include "common/program_kind.h"
#include "common/sql/locked_row.h"
#include "common/sql/sql_execution.h"
#include "common/text/dates_and_holidays.h"
#include "platform/ui/forms.h"
#include "shell/faculty_parameters.h"
#include "shell/main_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// A graduate who does not come keeps his term, but no place.
static QString Occupancy(Ceremony ceremony, const QString& term) {
  // The term is pasted into the SQL, so callers pass a column name or a bind name, not a value.
  return ceremony == Ceremony::Matriculation
             ? "select count(*) from IMAT2USA where IDIMAT = " + term
             : "select count(*) from STUDIUM where nvl(SDIPLNE, 'N') <> 'A' and SIDDIPL = " + term;
}

// "Aula (2. patro)" becomes "Aula"; a name without a bracket is only trimmed.
static QString RoomWithoutNote(const QString& name) { return name.section('(', 0, 0).trimmed(); }

// Who works for all faculties is offered the terms of the one whose student or applicant he stands on.
static QString FacultyOfTerms() {
  if (!WorksForAllFaculties() || !HostMainWindow || HostMainWindow->CurrentKey().isEmpty()) return CurrentFaculty;
  return (*HostMainWindow->List())[AgendaLetter() + QString("FAK")].Text();
}

// A faculty that invites before the documents are in invites more people than its room holds, by the share of those who
// came in the last four years.
static double MatriculationOverbooking(const QString& code) {
  const TParamsF& faculty = GetFacultyParams(code);
  if (!faculty.pmImatBezPodklad) return 1;
  QueryRows admitted = Rows(R"(
    select count(*) PRIJATI, count(USIDENT) STUDUJI from AUCHA
     where UFAK = :FACULTY and UDRUH in ('B', 'M', 'N') and UPRIJAT = 'A' and USKR > :YEAR)",
                            { { "FACULTY", code }, { "YEAR", QString::number(faculty.uchSkR - 4) } });
  const int studying = admitted["STUDUJI"].AsInt();
  // Multiplying by 2.5 first keeps the fraction: 300 admitted and 250 studying give 3, so a room
  // for 100 counts as one for 300. With nobody studying the factor is 1, which avoids a division
  // by zero.
  return studying == 0 ? 1 : 2.5 * admitted["PRIJATI"].AsInt() / studying;
}

void OpenCeremonyTerms(Query& terms, const OfferedTerms& offered) {
  const bool matriculation = offered.Of == Ceremony::Matriculation;
  const QString faculty = FacultyOfTerms();
  terms.Close();
  // SKR is the year nine months before the term, so it turns on 1 October: 30 September 2024 gives
  // 2023, the next day gives 2024. A room without a capacity row for that year gets the limit 0. A
  // term without TTYP counts as a graduation, and one without TOD passes any starting time.
  // Without AllowFull, :FULL merely repeats O, so Y terms drop out.
  terms.SetSql(QString(R"(
    select TIDTERMIN, TOD, TSTAV, TUCEBNA, SKR, to_char(TOD, 'DD.MM.YYYY') TOD_DEN, to_char(TOD, 'HH24:MI') TOD_HOD,
           NAZEV_MISTNOSTI, MISTA "LIMIT", OBSAZENOST, MISTA || ' (' || OBSAZENOST || ')' LIM_OBSAZ
      from (select t.*, (%1) OBSAZENOST,
                   (select max(nvl(LVALUE_CS, LDEF_CS)) from WLANG
                     where LMODUL = 'promoce' and LFAK = :INSTALLATION
                       and LNAME = 'promocni_mistnost_' || t.TUCEBNA) NAZEV_MISTNOSTI,
                   round(:FACTOR * nvl((select KMAXSTUDENTU from PROMOCE_KAPACITY
                                         where KUCEBNA = t.TUCEBNA and KTYP = t.TTYP and KSKR = t.SKR), 0)) MISTA
              from (select TIDTERMIN, TOD, TSTAV, TUCEBNA, TTYP, to_char(add_months(TOD, -9), 'YYYY') SKR
                      from PROMOCE_TERMIN
                     where TIDTERMIN in (select FIDTERMIN from PROMOCE_FAKULTA where FFAK = :FACULTY)
                       and nvl(TTYP, '-') %2 'I' and TSTAV in ('O', :FULL) and nvl(TOD, :SINCE) >= :SINCE) t)
     order by TOD, TIDTERMIN)")
                   .arg(Occupancy(offered.Of, "t.TIDTERMIN"), matriculation ? "=" : "<>"),
               { { "INSTALLATION", InstallationCode },
                 { "FACULTY", faculty },
                 { "FACTOR", matriculation ? MatriculationOverbooking(faculty) : 1 },
                 { "FULL", offered.AllowFull ? "Y" : "O" },
                 { "SINCE", offered.From.isNull() ? QDate(1900, 1, 1).startOfDay() : offered.From } });
  RunQuery(terms, "Chyba při zjišťování termínů");
}

ChosenTerm TermOfRow(Query& terms) {
  return { terms["TIDTERMIN"].Text(), terms["TOD"].AsDate(), RoomWithoutNote(terms["NAZEV_MISTNOSTI"].Text()),
           terms["LIMIT"].AsInt() };
}

int CountCeremonyOccupancy(Ceremony ceremony, const QString& term) {
  return Value(Occupancy(ceremony, ":TERM"), { { "TERM", term.toInt() } }, "Chyba při zjišťování obsazenosti termínu")
      .toInt();
}

void RequireCeremonyPlace(Ceremony ceremony, const QString& term) {
  // The lock must come before the count, or two transactions could both find the last place free.
  LockedRow held("PROMOCE_TERMIN", term);
  if (held["TSTAV"].Text() == "U")
    throw Error("Termín " + held["TOD"].Text() + " mezitím někdo uzavřel. Vyberte jiný termín.");
  Query terms;
  // AllowFull stays false, so a Y term is not in this list, Locate fails and the term passes
  // whatever its occupancy. For an O term with a limit of 30, a count of 30 throws.
  OpenCeremonyTerms(terms, { .Of = ceremony });
  if (terms.Locate({ "TIDTERMIN" }, { term }) && terms["OBSAZENOST"].AsInt() >= terms["LIMIT"].AsInt())
    throw Error("Termín " + terms["TOD"].Text() + " mezitím obsadil někdo jiný. Vyberte jiný termín.");
}

std::optional<ChosenTerm> FindNextCeremonyTerm(Ceremony ceremony, const QDateTime& after) {
  Query terms;
  try {
    // The query includes its starting time, so one second is added to leave out a term at that
    // very time.
    OpenCeremonyTerms(terms, { .Of = ceremony, .From = after.addSecs(1) });
  } catch (const Error& error) {
    throw Error("Chyba při zjišťování dalšího volného termínu\r\n" + error.Text);
  }
  for (; !terms.Eof(); terms.Next()) {
    if (terms["OBSAZENOST"].AsInt() < terms["LIMIT"].AsInt()) return TermOfRow(terms);
  }
  return {};
}

void NactiPromoce() {
  // Cleared first, so that the early return and a failed query leave an empty list and not an old
  // one.
  CeremonyTermList.clear();
  if (AtInstallation(Settings().InstallationF)) return;
  Query terms;
  // The prefix promocni_mistnost_ has 18 characters, so the room code starts at the 19th. Outside
  // the faculty view :FAKULTA is null and does not narrow the terms.
  terms.SetSql(R"(
    select TIDTERMIN, TOD, nvl(LVALUE_CS, LDEF_CS) as NAZEV_MISTNOSTI
      from PROMOCE_TERMIN, PROMOCE_FAKULTA, WLANG
     where FIDTERMIN = TIDTERMIN and TUCEBNA = substr(LNAME, 19) and LFAK = :INSTALACE and LMODUL = 'promoce'
       and (:FAKULTA is null or FFAK = :FAKULTA)
     order by TOD, TIDTERMIN)",
               { { "INSTALACE", InstallationCode }, { "FAKULTA", IsFacultyView ? CurrentFaculty : QString() } });
  if (!OpenQuery(terms)) return;
  for (; !terms.Eof(); terms.Next()) {
    CeremonyTermList << terms["TIDTERMIN"].Text() + ";" + terms["TOD"].Text() + ";" +
                            RoomWithoutNote(terms["NAZEV_MISTNOSTI"].Text());
  }
}

ChosenTerm FindListedTerm(const QString& id) {
  if (id.isEmpty()) return {};
  for (const QString& line : CeremonyTermList) {
    if (line.section(';', 0, 0) == id)
      return { id, ParseDateTime(line.section(';', 1, 1)).value_or(QDateTime()), line.section(';', 2) };
  }
  // An unlisted term keeps its Id, so it is not mistaken for no term, but it has no time.
  return { .Id = id, .Room = "??? název místnosti" };
}

QString RoomOfCeremony(const QString& term, bool english) {
  // The max gives one row even when nothing matches. A missing English name falls back to the name
  // that is used otherwise.
  const QString sql = R"(
    select max(nvl(%1, nvl(LVALUE_CS, LDEF_CS)))
      from PROMOCE_TERMIN join WLANG on LNAME = 'promocni_mistnost_' || TUCEBNA
     where TIDTERMIN = :TERM and LMODUL = 'promoce' and LFAK = :INSTALLATION)";
  return Value(sql.arg(english ? "LDEF_EN" : "null"),
               { { "TERM", term.toInt() }, { "INSTALLATION", InstallationCode } }, "Chyba při zjišťování místa promoce")
      .toString();
}

void ShowCeremonyTerm(const ChosenTerm& term, TLabel* place, TLabel* time) {
  if (place) {
    // The hint holds the whole name, because the caption may be shortened to fit.
    place->SetHint(term.Room);
    place->SetText(FitCaptionWithEllipsis(*place, term.Room));
  }
  if (time) time->SetText(term.Time.toString("dd.MM.yyyy HH:mm"));
}
