/*
 * Chooses the ground and the hint of one cell in the list of studies from the values of its row.
 * The tests form a sequence in which the first match wins, so their order is the priority of the
 * marks. Those that also concern ended studies come first; then ended studies leave, and the rest
 * applies to the others. The result clWindow with an empty hint means no mark. The grid asks for
 * drawing and for hints alike, so the code only reads the row and changes nothing in it.
 */
#include "programs/student/window/study_list_colours.h"

#include "database/routines/birth_numbers.h"
#include "domain/rules/accreditation.h"
#include "domain/rules/study_codes.h"
#include "platform/data/dataset.h"
#include "platform/house.h"
#include "programs/student/window/main_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

static bool IsAccredited(Dataset& row, const QDate& today) {
  const auto text = [&](const char* column) { return row[column].Text(); };
  return CheckAccreditation({ .Fid = text("SFID"),
                              .Faculty = text("SFAK"),
                              .Kind = text("SDRUH"),
                              .Form = text("SFST"),
                              .Programme = text("SSTUPR"),
                              .Programme2 = text("SSTUPR2"),
                              .Field1 = text("SNOBOR1"),
                              .Field2 = text("SNOBOR2"),
                              .Date = today,
                              .Purpose = AccreditedFor::ListMark });
}

// Their data must be checked before the documents of the graduation are made.
static bool AwaitsGraduationCheck(Dataset& row, const QString& state) {
  // An invalid ParAbsDOdPovtrzovat switches the mark off. The day itself counts: with 1 September
  // there, a state from 1 September waits for the check and one from 31 August does not.
  return state == "A" && AtUniversity() && ParAbsDOdPovtrzovat.isValid() &&
         ParAbsDOdPovtrzovat <= row["SDSTAV"].AsDate() && IsDegreeOrRigorous(row["SDRUH"].Text());
}

Color GetStudyListCellColour(Dataset& row, const QString& column, QString& hint) {
  hint.clear();
  const QDate today = Clock().date();
  const QString state = row["SSTAV"].Text().left(1);
  const bool ended = IsEnded(state);
  const auto day = [&](const char* field) { return row[field].AsDay(); };
  // A missing date is never past, and neither is today.
  const auto past = [&](const char* field) { return day(field).isValid() && day(field) < today; };
  const auto mark = [&](Color color, const QString& text) {
    hint = text;
    return color;
  };
  if (column == "CREF" && !(row["SNOTES"].IsNull() && row["SUCITINFO"].IsNull()))
    return mark(Color(0xE2DFC2), "Má vyplněný údaj Informace pro učitele nebo Studentský notýsek");
  // The count leaves out ended studies, so here one is already another study. A running study
  // counts itself, hence the limit of 2 further down.
  if (column == "SPOC" && ended && row["SPOC"].AsInt() >= 1)
    return mark(Color(0xF4F0D7), "Na škole má další aktivní studium");
  if (column == "CARCJMENO" && AwaitsGraduationCheck(row, state)) {
    if (row["SDKONTRTISKDIPL"].IsNull())
      return mark(FStudent->shLeg02.Ground(), "Čeká na provedení kontroly údajů pro generování dokladů o absolvování");
    return mark(FStudent->shLeg07.Ground(), "Provedena kontrola údajů pro generování dokladů o absolvování");
  }
  // Marks meant for ended studies too must stand above this line.
  if (ended) return clWindow;

  if (column == "CDRUH" || column == "CFST") {
    // Unlike past(), this includes today.
    if (day("SDKCOD").isValid() && day("SDKCOD") <= today)
      return mark(Color(0xE0E0E0), "Datum \"Od kdy platit\" je menší nebo rovno dnešnímu datu");
  } else if (column == "CDATUMNAR") {
    // Recognised parenthood hides the mark for age, as a cell has one ground.
    if (row["RODIC"].AsInt() > 0) return mark(clMoneyGreen, "Má platný záznam uznané doby rodičovství");
    const QDate born = Rc2Dn(row["SRODC"].Text());
    // Someone born on 10 May 2000 is marked from 11 May 2026. A birth number that gives no valid
    // date brings no mark.
    if (born.isValid() && born.addYears(26) < today) return mark(Color(0xF4F0D7), "Student starší 26 let");
  } else if (column == "SPOC") {
    if (row["SPOC"].AsInt() >= 2) return mark(Color(0xF4F0D7), "Má další aktivní studium");
  } else if (column == "SFAK") {
    if (AtInstallation(Settings().InstallationD) && day("SDPOSPOP").isValid() && day("SDPOSPOP").daysTo(today) >= 150)
      return mark(Color(0x6AB5FF), "Poslední poplatek za studium generován >= 150 dny");
  } else if (column == "SOBOR") {
    // A study moved to a new accreditation gets this mark without its accreditation being checked.
    if (!row["SDNOVAAKR"].IsNull()) return mark(Color(0xFF7DBE), "Studium převedeno do nové akreditace");
    if (!IsAccredited(row, today)) return mark(clRed, "Studijní program není akreditován");
  } else if (column == "CJMENO") {
    // The exceeded limit goes first, so the next test meets only a limit that is today or later.
    // The dates of the state and of the ISP show only when neither applies.
    if (past("SDMAXDOBASTUD")) return mark(clRed, "Překročení maximální doby studia");
    if (day("SDMAXDOBASTUD").isValid() && today.daysTo(day("SDMAXDOBASTUD")) < 29)
      return mark(Color(0xCBC1FF), "Do překročení maximální doby studia zbývá méně než 30 dní");
    if (past("SDOSTAV")) return mark(clAqua, "Překročení data do kdy platí studijní stav");
    if (past("SDOISP")) return mark(Color(0xFF7DBE), "Překročení data do kdy platí ISP");
    // A study without a state is judged by its SNSTAV.
    if (IsOneOf(state.isEmpty() ? row["SNSTAV"].Text() : state, "NX")) return mark(clYellow, "Přijat ke studiu");
  }
  return clWindow;
}
