/*
 * Plays out each study year by year and writes what it leaves behind. University loads subjects,
 * teachers and fields once; StudyMaker::Make then sets up a Study, and Live moves it through its
 * years until it ends, is interrupted or reaches the current year. Changes of state go through
 * Change, which files the state being left in HIST, while the state reached at the end goes to
 * STUDIUM through WriteStudy. A graduate may go on to a further study, for which Make calls
 * itself.
 */
#include "database/demo/studies.h"

#include <cstring>

University::University(TableWriter& writer) {
  std::map<QString, Subject> subjects;
  std::map<QString, std::vector<Subject>> optional;
  for (const QStringList& row : writer.Rows(
           R"(
            select POVINN, VTYP, PGARANT, ifnull(V1BODY, 0), ifnull(V2BODY, 0), PATRPRIDBODY, PFAKULTA
              from POVINN
             order by POVINN)")) {
    // Subjects are read before the fields, since each field takes copies of them for its plan and
    // its optional list.
    const Subject subject{ row[0], row[1], row[2], { row[3].toInt(), row[4].toInt() } };
    subjects[row[0]] = subject;
    if (row[5] == "3") optional[row[6]].push_back(subject);
  }
  for (const QStringList& row : writer.Rows("SELECT UUSTAV, UKOD FROM UCITNUM WHERE UAKTIVNI = 'T' ORDER BY UKOD"))
    Teachers[row[0]].push_back(row[1]);
  // The department is taken from the second to fourth characters of OBOR and stays empty if USTAV
  // has no such code. A field without a plan is still listed because of the left join.
  const QByteArray fields =
      R"(
      select f.FID, f.AFID, f.MAXROC, f.FAKULTA, f.DRUH, f.FST, f.OBOR, a.STUPR, a.OBOR1, f.FDSREF, p.KOD,
               (select KOD from USTAV where KOD = substr(f.OBOR, 2, 3))
        from FDOPARAM f
        join AKRFDOPARAM a on a.AFID = f.AFID
        left join PLANY p on p.OBOR = f.OBOR and p.FST = f.FST
       order by f.FID)";
  for (const QStringList& row : writer.Rows(fields)) {
    StudyField field{ row[0].toInt(), row[1].toInt(), row[2].toInt(), row[3], row[4],  row[5],
                      row[6],         row[7],         row[8],         row[9], row[10], row[11] };
    field.Optional = optional[field.Faculty];
    for (const QStringList& block : writer.Rows("SELECT BROC, BSEM, BMEMO FROM BLOK WHERE BBLOK = 'A' AND BPLAN = '" +
                                                field.Plan.toUtf8() + "'")) {
      // BMEMO is a row of codes, each padded to ten characters: the second begins at position 10,
      // and the padding is trimmed before the lookup.
      for (int i = 0; i < block[2].size(); i += 10)
        field.Subjects[{ block[0].toInt(), block[1].toInt() }].push_back(subjects[block[2].mid(i, 10).trimmed()]);
    }
    Fields.push_back(field);
  }
}

// Takes the first match in order of FID and looks only at department and kind, not at the form of
// study. The pointer leads into Fields, so it holds only while Fields does not change.
const StudyField* University::Follow(const StudyField& field, const QString& kind) const {
  const auto found = std::find_if(Fields.begin(), Fields.end(), [&](const StudyField& other) {
    return other.Department == field.Department && other.Kind == kind;
  });
  return found == Fields.end() ? nullptr : &*found;
}

// Returns how many studies were written, further ones included. A bachelor who goes on twice gives
// 3.
int StudyMaker::Make(Dice& dice, const Person& person, const StudyField& field, int begun, char fate) {
  Study study{ field, person, dice };
  study.Id = next_++;
  study.Begun = study.Year = begun;
  // The better of two rolls less a handicap, from -29 to 100 and leaning upwards: 40 and 75 less
  // 12 give 63.
  study.Ability = std::max(dice.Below(101), dice.Below(101)) - dice.Below(30);
  study.Fate = fate;
  study.Since = study.Enters = QDate(begun, 9, 5).addDays(dice.Below(18));
  if (person.Foreign) dice.Chance(30);                                // keeps the others' luck as it is
  if (person.Foreign && field.Code == "NINF") study.Financing = "6";  // academic_year.sql lets him study in English
  // at() throws if the department has no active teacher.
  if (field.Kind == "D") study.Supervisor = dice.Of(university_.Teachers.at(field.Department));
  if (fate == 'T') {
    writer_.AddRow("HISTVS", {
      { "OIDENT", person.Id }, { "VSFAK", "90510" }, { "DZACATEK", QDate(begun - 1, 9, 15) },
      { "DKONEC", QDate(begun, 8, 31) }, { "POZNAMKA", "přestup" }, { "HKDO", "REFERENT" }, { "HDT", study.Since }
    });
  }
  // Live must come first: it settles the state, year and grades that WriteStudy puts into the row.
  Live(study);
  WriteStudy(study);
  if (study.YearOfStudy == field.Years && study.State != 'X') AddThesis(study);
  AddMoney(study);
  AddPapers(study);
  if (study.State != 'A' || field.Kind == "D") return 1;
  const StudyField* next = university_.Follow(field, field.Kind == "B" ? "N" : "D");
  // A graduate of June 2023 can begin again in 2023; one whose examinations ran into September
  // waits for the next year. Nothing is begun after the current year.
  const int nextYear = study.Since.month() >= 9 ? study.Since.year() + 1 : study.Since.year();
  if (!next || nextYear > time_.Year || !dice.Chance(field.Kind == "B" ? 60 : 15)) return 1;
  return 1 + Make(dice, person, *next, nextYear);
}

void StudyMaker::Live(Study& study) {
  if (study.Begun == time_.Year && (study.Fate == 'X' || study.Luck.Chance(2))) {  // admitted, has not come yet
    study.State = 'X';
    return;
  }
  // Each pass is one academic year. The current year always leaves the loop, unless an
  // interruption in it is already over.
  while (true) {
    const bool running = study.Year == time_.Year;
    const bool mustStop = running && study.Fate == 'P';
    const QDate event =
        mustStop ? QDate(study.Year, 9, 28) : study.Luck.Day(QDate(study.Year, 10, 20), QDate(study.Year + 1, 3, 20));
    // A leaving or an interruption counts only if its day has come. Fate 'P' rules out leaving and
    // forces an interruption on 28 September of the current year.
    const bool leaves = !mustStop && event <= time_.Today && study.Luck.Chance(study.YearOfStudy == 1 ? 8 : 2);
    const bool interrupts = !leaves && event <= time_.Today && (study.Luck.Chance(4) || mustStop);
    study.Breaks = leaves || interrupts ? event : QDate();
    const int enrolled = EnrolYear(study);
    if (leaves) {
      study.Reason = study.Luck.Chance(15) ? "4" : "3";
      return Change(study, 'Z', event);
    }
    if (interrupts) {
      Interrupt(study, event);
      // Still interrupted today, so the story ends here. Otherwise Interrupt has already moved on
      // to the next year.
      if (study.State == 'P') return;
      continue;
    }
    if (running) {
      const QDate from(study.Year, 9, 28);
      // strchr also finds the closing zero of its string, so an unset fate has to be ruled out
      // first. The state is set directly, without a row in HIST.
      if (study.Fate && strchr("ORDU", study.Fate)) study.State = study.Fate;
      if (study.Fate == 'V' && from <= time_.Today) {
        // The reason goes in before Change, which copies it to Result; Until goes in after,
        // because Change clears it.
        study.Reason = "E*276";
        Change(study, 'V', from);
        study.Until = QDate(study.Year + 1, 2, 10);
        writer_.AddRow("STAZ2STUD", {
          { "SIDENT", study.Id }, { "SSTAZ", "E" }, { "SSTAZSTAT", "276" }, { "ZAHRVS", "1" }, { "ZADOST", "U" },
          { "PREDSCHVAL", "A" }, { "DOD", from }, { "DDO", study.Until }, { "DVYJEZD", from.addDays(2) },
          { "KDY", from.addDays(-120) }
        });
      }
      return;
    }
    EndOfYear(study, enrolled);
    if (study.State == 'A' || study.State == 'Z') return;
  }
}

// Decides by the share of enrolled credits earned, in whole per cent; with nothing enrolled it
// counts as 100. Of 60 credits, 26 give 43 and end the study, 36 give 60 and repeat the year, 42
// give 70 and lead to 'D', 45 give 75 and lead to 'S'. In the last year all must be passed to
// graduate; otherwise the student stays in that year.
void StudyMaker::EndOfYear(Study& study, int enrolled) {
  const QDate september(study.Year + 1, 9, study.Luck.Between(5, 22));
  const int passed = enrolled ? study.Credits * 100 / enrolled : 100;
  const bool last = study.YearOfStudy == study.Field.Years;
  if (last && passed == 100 && study.Failed.empty() && (study.Field.Kind != "D" || study.Luck.Chance(40)))
    return Graduate(study);
  // Years are counted from the beginning, interruptions included: a study of three years begun in
  // 2018 ends at the latest with the year 2023.
  if (passed < 45 || study.Year - study.Begun >= study.Field.Years + 2) {
    study.Reason = passed < 45 ? "1" : "2";
    return Change(study, 'Z', september);
  }
  const bool repeats = !last && passed < 65;
  Change(study, repeats ? 'O' : passed < 75 && !last ? 'D' : 'S', september);
  ++study.Year;
  if (!last && !repeats) ++study.YearOfStudy;
}

// The row describes the state being left, from Since to the given date, so State, Since and Until
// must still be the old ones on the call. Result keeps the reason for 'P' and 'V' until that state
// is left in its turn, as Reason may have changed by then.
void StudyMaker::Change(Study& study, char state, const QDate& date) {
  const QString until = study.Until.toString("dd.MM.yyyy");
  writer_.AddRow("HIST", {
    { "HIDENT", study.Id }, { "HTAB", "S" }, { "HTYP", "S" }, { "HPODTYP", std::string(1, study.State) },
    { "HINFO", study.State == 'P' || study.State == 'V' ? study.Result : until },
    { "HPOZN", study.State == 'P' ? "do: " + until : QString() }, { "HDATUM", study.Since }, { "HTRIDA", "6" },
    { "HROC", study.YearOfStudy }, { "HSKR", QString::number(study.Year) }, { "HKDO", "REFERENT" }, { "HDT", date },
    { "HSIMS", "0" }
  });
  study.State = state;
  study.Since = date;
  study.Until = {};
  study.Result = state == 'P' || state == 'V' ? study.Reason : QString();
}

void StudyMaker::Interrupt(Study& study, const QDate& from) {
  static const char* const reasons[] = { "1", "3", "2" };  // the last is parenthood
  study.Reason = reasons[study.Luck.Between(0, study.Owner.Woman ? 2 : 1)];
  Change(study, 'P', from);
  // The end is the next 30 September: one begun in November 2022 or in February 2023 lasts until
  // 30 September 2023.
  study.Until = QDate(from.month() > 6 ? from.year() + 1 : from.year(), 9, 30);
  if (study.Reason == "2") {
    writer_.AddRow("OSOBA2RODIC", {
      { "ROIDENT", study.Owner.Id }, { "RODOD", from }, { "RODDO", from.addYears(3) }, { "PLATNY", "A" },
      { "DNAROZENI", from.addDays(20) }, { "POCET", 1 }, { "RODLIST", "A" }, { "RKDO", "REFERENT" }, { "RKDY", from }
    });
  }
  if (study.Until >= time_.Today) return;
  Change(study, 'S', study.Until.addDays(1));
  study.Reason.clear();
  // The calendar year moves on but YearOfStudy does not, so the interrupted year is studied again.
  ++study.Year;
}

void StudyMaker::Graduate(Study& study) {
  study.Graduates =
      std::max(study.Luck.Day(QDate(study.Year + 1, 6, 8), QDate(study.Year + 1, 6, 26)), study.LastExamination);
  for (const char* part : { "SZ", "OB" }) {
    if (study.Field.Kind == "D") break;
    AddExamination(study, { { part + study.Field.Department, *part == 'S' ? "1" : "D", study.Field.Department }, 2 });
  }
  Change(study, 'A', study.Graduates);
  // Set after Change, which has just cleared it. An average up to 1.5 gives "1", in whole numbers:
  // 20 grades with a sum of 30 pass, with 31 they do not. Without grades it is "2".
  study.Result = study.Grades && study.GradeSum * 10 <= study.Grades * 15 ? "1" : "2";
}

void StudyMaker::WriteStudy(const Study& study) {
  const StudyField& field = study.Field;
  const Person& person = study.Owner;
  const QDate begun = study.Enters;
  const bool graduated = study.State == 'A', ended = graduated || study.State == 'Z', waiting = study.State == 'X';
  // Taken from the id rather than the dice: id 40 leaves 4 and gives 9 September.
  const QDate enrolled = QDate(study.Year, 9, 5).addDays(study.Id % 18);
  const QString number = QString::number(study.Id);
  const bool individual = !ended && study.Luck.Chance(3);  // plan
  // Reason and Result are written only for the states they belong to, so a leftover from an
  // earlier year does no harm. Name and sex are copied into the row once the study has ended.
  // Study 42 begun in 2023 gets SSTCISLO 23000042.
  writer_.AddRow("STUDIUM", {
    { "SIDENT", study.Id }, { "SOIDENT", person.Id }, { "SFAK", field.Faculty }, { "SDRUH", field.Kind },
    { "SFST", field.Form }, { "SOBOR", field.Code }, { "SFID", field.Id }, { "SAFID", field.Accreditation },
    { "SSTUPR", field.Programme }, { "SNOBOR1", field.Register }, { "SPLAN", field.Plan }, { "SREF", field.Officer },
    { "SUSTAV", field.Kind == "D" ? field.Department : QString() }, { "SSTAV", std::string(1, study.State) },
    { "SDSTAV", study.Since }, { "SDOSTAV", study.Until }, { "SPSTAV", study.State == 'P' ? study.Reason : QString() },
    { "SZSTAV", study.State == 'Z' ? study.Reason : QString() }, { "SSTAZ", study.State == 'V' ? "E" : "" },
    { "SSTAZSTAT", study.State == 'V' ? "276" : "" }, { "SCVYSL", graduated ? study.Result : QString() },
    { "SCVYSLSZ", graduated && field.Kind != "D" ? study.Result : QString() },
    { "SDIPL", graduated ? QString("%1/%2").arg(study.Since.year()).arg(study.Id, 5, 10, QChar('0')) : QString() },
    { "STYPDIPL", graduated ? (field.Kind == "B" ? "B" : "M") : "" },
    { "SARCPRIJMENI", ended ? person.Surname : QString() }, { "SARCJMENO", ended ? person.Name : QString() },
    { "SARCPOHL", ended ? (person.Woman ? "2" : "1") : "" },
    { "SROC", QString::number(study.YearOfStudy) }, { "SSKR", QString::number(study.Year) },
    { "SROKP", QString::number(study.Begun) }, { "SBEH", "1" }, { "SDSTUPR", begun },
    { "SDZAPIS", waiting ? QDate() : enrolled }, { "STERMOK", waiting ? "" : "A" }, { "SFINANCE", study.Financing },
    { "SDFINANCE", begun }, { "SVYJAZYK", "CZE" }, { "SVYOBEC", "900001" }, { "SKREDITNI", "A" },
    { "SSTCISLO", QString("%1%2").arg(study.Begun % 100).arg(study.Id, 6, 10, QChar('0')) },
    { "SCJ", "UZ/" + number + '/' + QString::number(study.Begun) }, { "SUCIT", study.Supervisor },
    { "SDUCIT", study.Supervisor.isEmpty() ? QDate() : begun }, { "SPOPRVE", field.Kind == "B" ? "A" : "N" },
    { "SVZDPREDCH", field.Kind == "B" ? "K" : field.Kind == "N" ? "R" : "T" }, { "SSTATVZDPR", person.SchoolCountry },
    { "SVPR", study.Fate == 'T' ? "89" : "10" }, { "SISP", individual ? "B" : "" },
    { "SDISP", individual ? begun : QDate() }, { "SPRUMFSV", study.Grades ? study.GradeSum * 100 / study.Grades : 0 },
    { "SKDO", "REFERENT" }, { "SDT", std::min(time_.Today, std::max(study.Since, enrolled)) }
  });
  if (!study.Supervisor.isEmpty())
    writer_.AddRow("ZAM2STUDIUM", {
    { "SIDENT", study.Id }, { "ZAMKOD", study.Supervisor }, { "TYP", "S" }, { "DOD", begun }, { "KDO", "REFERENT" },
    { "KDY", begun }
  });
  // Only for those who began in the current year and have come; a study still waiting in 'X' gets
  // no row.
  if (study.Begun == time_.Year && !waiting)
    writer_.AddRow("IMAT2USA", {
    { "SIDENT", study.Id }, { "SKR", QString::number(study.Begun) }, { "IDIMAT", 0 },
    { "DATIMAT", QDate(study.Begun, 10, 21) }, { "KDO", 2 }
  });
}
