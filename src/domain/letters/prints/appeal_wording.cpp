/*
 * Turns a query row about an appeal into the sentences of the decision. The row becomes an
 * AppealCase, from which the gender of dean and rector and the contested decision are worked out,
 * and all of these fill the named values of one letter text. The justification needs just the
 * case, while statement and verdict also take the representative, the study and the applicant from
 * the row. Case and row must therefore belong to the same appeal.
 */
#include "domain/letters/prints/appeal_wording.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/places.h"
#include "domain/letters/czech_wording.h"
#include "domain/letters/engine/letter_frame.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "domain/persons/person_facts.h"
#include "domain/rules/letter_texts.h"
#include "shell/session_state.h"

// A column the query lacks reads as empty, so rows of different queries can be used here.
QString ColumnText(Dataset& row, const char* column) {
  const Field* field = row.FindField(column);
  return field ? field->Text().trimmed() : QString();
}

// The contested decision is the dean's or, in an appeal against the rector, the one whose number
// and day stand in CJ and DVYS. The dean's own is kept in both cases.
AppealCase AppealCaseOf(Dataset& appeal, bool againstRector) {
  const QString deanReference = CutAtSecondDash(ColumnText(appeal, "UCJ"));
  const QString deanDate = DateToText(appeal["UDROZH"].AsDay());
  return { .AgainstRector = againstRector,
           .Unauthorised = appeal["IRO"].AsFlag(),
           .Late = appeal["IRP"].AsFlag(),
           .NoGrounds = appeal["IRC"].AsFlag(),
           .Granted = appeal["VYS"].AsFlag(),
           .Woman = appeal["POHL"].AsLetter() == '2',
           .Faculty = appeal["UFAK"].Text(),
           .ContestedReference = againstRector ? CutAtSecondDash(ColumnText(appeal, "CJ")) : deanReference,
           .ContestedDate = againstRector ? DateToText(appeal["DVYS"].AsDay()) : deanDate,
           .DeanReference = deanReference,
           .DeanDate = deanDate,
           .OwnText = appeal["IOD"].Text() };
}

// The dean's gender is that of the dean in office on the contested day: for a decision of June, a
// dean who took over in September does not count. Without a readable day or a matching record,
// GetDeanGender decides.
DecisionSignatory GetDecisionSignatory(const AppealCase& appeal) {
  const QDate day = DateOf(appeal.ContestedDate);
  QString dean;
  if (day.isValid()) {
    dean =
        Value(
            "select POHLAVI from FUNKCE_DEKANI where FUNKCE_KOD = 2 and FAKULTA = :FACULTY and :DAY between DATUM_OD and DATUM_DO order by DATUM_OD desc",
            { { "FACULTY", appeal.Faculty }, { "DAY", day } })
            .toString();
  }
  const bool deanWoman = (dean.isEmpty() ? GetDeanGender(appeal.Faculty) : dean[0]) == '2';
  // The contested decision starts with a space, ready to follow a word directly. Missing grounds
  // alone do not take the case off the merits.
  return { .RectorWoman = GetDeanGender(InstallationCode) == '2',
           .DeanWoman = deanWoman,
           .DeanOfFaculty = DeclinePersonWord({ .Code = 92, .Gender = deanWoman ? '2' : '1' }) + " " +
                            GetFacultyNameInCase(appeal.Faculty, { .Case = 2 }),
           .Contested = " ze dne " + appeal.ContestedDate + ", č.j. " + appeal.ContestedReference,
           .OnMerits = !appeal.AgainstRector && !appeal.Unauthorised && !appeal.Late };
}

static LetterWording WordingOf(const AppealCase& appeal, const DecisionSignatory& forms) {
  const QString& marker = kAppealTextMarker;
  // Only in a granted appeal does the marker cut the official's text, at its first place: A,
  // marker, B, marker, C gives A and everything from B on. Otherwise the text goes whole into
  // ownText.
  const bool split = appeal.Granted && appeal.OwnText.contains(marker);
  LetterWording text("appeal_decision", false, NamesOfSchool(appeal.Faculty, false));
  text.Add({ { "woman", appeal.Woman },
             { "deanWoman", forms.DeanWoman },
             { "rectorWoman", forms.RectorWoman },
             { "againstRector", appeal.AgainstRector },
             { "unauthorised", appeal.Unauthorised },
             { "late", appeal.Late },
             { "noGrounds", appeal.NoGrounds },
             { "granted", appeal.Granted },
             { "onMerits", forms.OnMerits },
             { "deanOfFaculty", forms.DeanOfFaculty },
             { "contested", forms.Contested },
             { "deanDate", appeal.DeanDate },
             { "deanReference", appeal.DeanReference },
             { "ownText", (split ? appeal.OwnText.section(marker, 0, 0) : appeal.OwnText).trimmed() },
             { "ownTextRest", split ? appeal.OwnText.section(marker, 1).trimmed() : QString() } });
  return text;
}

// An appeal both late and by somebody not entitled gets the inadmissible paragraphs, since
// lateness is what remains last. Granted counts only on the merits.
QStringList BuildCompleteJustification(const AppealCase& appeal) {
  const DecisionSignatory forms = GetDecisionSignatory(appeal);
  const LetterWording text = WordingOf(appeal, forms);
  const QStringList opening = text.Paragraphs(appeal.AgainstRector ? "openingAgainstRector" : "opening");
  if (forms.OnMerits)
    return opening + text.Paragraphs("review") + text.Paragraphs(appeal.Granted ? "granted" : "rejected");
  return opening + text.Paragraphs(appeal.AgainstRector || appeal.Unauthorised ? "inadmissible" : "late");
}

// The address for delivery is the representative's when there is one, and then it is not the applicant's.
static QString ApplicantsAddress(Dataset& row, bool represented) {
  const auto line = [&](const std::array<const char*, 5>& columns) {
    const auto part = [&](size_t index) { return ColumnText(row, columns[index]); };
    return JoinFilled({ part(0), part(1), JoinFilled({ FormatPostalCode(part(2), part(4)), part(3) }, "  "),
                        GetForeignCountryName(part(4)) });
  };
  const QString permanent = line({ "ULICET", "BYTT", "PSCT", "MESTOT", "STATT" });
  // The town tells whether there is a delivery address at all.
  if (represented || ColumnText(row, "MES").isEmpty()) return permanent;
  const QString delivery = line({ "ADR", "BYT", "PSC", "MES", "ZEM" });
  // Both addresses are given only when ADRTRV is N and there is a permanent one; otherwise the
  // delivery address stands alone.
  const bool both = ColumnText(row, "ADRTRV") == "N" && !permanent.isEmpty();
  return both ? permanent + ", s doručovací adresou " + delivery : delivery;
}

static QVariantMap Representative(Dataset& row) {
  // For ULICE this reads UPMULICE when the query has that column, else UPULICE.
  const auto part = [&](const QByteArray& column) {
    return ColumnText(row, (row.FindField("UPM" + column) ? "UPM" : "UP") + column);
  };
  // An empty or unreadable kind becomes 0, which means no representative.
  const int kind = ColumnText(row, "UPMTYPOSOBY").toInt();
  const QString address =
      JoinFilled({ part("ULICE"), JoinFilled({ FormatPostalCode(part("PSC"), part("STAT")), part("MESTO") }, " ") });
  // An attorney without a town gets no address, even when a street is filled in.
  return { { "represented", kind > 0 },
           { "byProxy", kind == 1 },
           { "byAttorney", kind == 2 },
           { "proxy", ColumnText(row, "UPMJMENOZAST") },
           { "proxyDetail", ColumnText(row, "UPMDATNAREVIDC") },
           { "proxyAddress", kind == 2 && part("MESTO").isEmpty() ? QString() : address },
           { "proxyCountry", GetCodeName("ZEM", part("STAT")) } };
}

// Cases 2 and 6 are the Czech genitive and locative. Teaching in Czech leaves the language empty,
// the same as an unknown one. A year such as 2026 is written as an academic year, while text that
// is no plain number counts as 0 and stays as it is.
static QVariantMap Study(Dataset& row) {
  const ProgrammeFieldNames names = GetProgrammeFieldNames({ .Fid = ColumnText(row, "UFID"),
                                                             .Programme = ColumnText(row, "USTUPR"),
                                                             .Field = ColumnText(row, "UNOBOR1"),
                                                             .Case = 2 });
  const QString language = ColumnText(row, "JAZ");
  const QString year = ColumnText(row, "SKR");
  return { { "type2", GetStudyTypeText(ColumnText(row, "DRU"), { .Case = 2 }) },
           { "programmeWord", names.ProgrammeWord.toLower() },
           { "programme", names.Programme },
           { "fieldWord", names.FieldWord.toLower() },
           { "field", names.Field },
           { "language", language.isEmpty() || language == "CZE" ? QString() : GetTeachingLanguageText(language) },
           { "form6", GetStudyFormText(ColumnText(row, "FST"), { .Case = 6 }) },
           { "atFaculty", ColumnText(row, "FAK6") },
           { "year", year.toInt() > 2000 ? FormatAcademicYear(year, 2) : year } };
}

// Both texts are made last, once all values are added. The day of birth comes from the birth
// number, or else from UDATNAR cut at the first space: 12.03.2005 00:00:00 gives 12.03.2005.
AppealVerdict BuildAppealVerdict(const AppealCase& appeal, Dataset& row) {
  const QVariantMap representative = Representative(row);
  LetterWording text = WordingOf(appeal, GetDecisionSignatory(appeal));
  text.Add(representative);
  text.Add(Study(row));
  text.Add(
      { { "applicant", WorksOnApplications() ? GetPersonNameWithTitles(row, "---").Name
                                             : JoinFilled({ ColumnText(row, "TIT"), ColumnText(row, "JM") }, " ") },
        { "born", DefaultIfEmpty(BirthNumberToDateText(ColumnText(row, "URODC")),
                                 ColumnText(row, "UDATNAR").section(' ', 0, 0)) },
        { "address", ApplicantsAddress(row, representative["represented"].toBool()) } });
  return { text("statement"), text("verdict") };
}
