/*
 * Computes when the standard length of a study runs out and asks the database for the longest one.
 * The standard end starts from a first day chosen by kind and year of admission, is pushed back by
 * days of interruption and parenthood leave, and then gets the years and half-years of the field's
 * length added. The lengths come from FDOPARAM unless the query brings its own. Messages of the
 * calculation and of the check go into the caller's error list if there is one, while the readers
 * of field parameters and the call for the longest length show theirs directly.
 */
#include "domain/rules/study_length.h"

#include "common/text/dates_and_holidays.h"
#include "domain/rules/state_exam_deadline.h"
#include "domain/rules/study_history.h"
#include "platform/house.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

static bool IsRegular(const QString& kind) { return kind == "B" || kind == "D" || kind == "M" || kind == "N"; }

// Ends are then moved to the end of a period.
static bool CountsByOldRule(const QString& kind, const QString& admitted) {
  // Elsewhere the old rule does not exist, whatever the kind or year.
  if (!AtUniversity() && !AtInstallation(Settings().InstallationB)) return false;
  // The year is compared as text, so an empty one counts as before 2017. Kinds outside B, D, M and
  // N, except R, stay with the old rule for good.
  return kind != "R" && (!IsRegular(kind) || admitted < "2017");
}

static QDate FirstDayOfStudy(Dataset& study, const QString& kind, bool oldRule) {
  const QDate enrolled = study["SDSTUPR"].AsDay();
  if (oldRule) return enrolled;
  // For this kind no day before 1 January 2017 is counted, even if the enrolment is older.
  if (kind == "R") return std::max(enrolled, QDate(2017, 1, 1));
  const std::optional<QDate> semester = GetCalendarDate({ .Column = "OD",
                                                          .Event = "AKADSEM",
                                                          .Year = study["SROKP"].AsInt(),
                                                          .Faculty = study["SFAK"].Text(),
                                                          .Condition = "SEM = '1'" });
  const QDate begin = semester.value_or(QDate());
  // A calendar that could not be read and one without the date end alike here: the day of
  // enrolment stands in.
  if (begin.isNull()) return enrolled;
  // Installation B counts from the start of the semester even for a later enrolment; the others
  // take the later of the two days.
  return AtInstallation(Settings().InstallationB) ? begin : std::max(enrolled, begin);
}

void AdjustStandardLengthEnd(const QString& kind, int& day, int& month) {
  if (!IsRegular(kind)) return;
  if (AtUniversity()) {
    // From June to September the end becomes 30 September: 15 June and 20 September both move
    // there, while 31 May stays.
    if (month >= 6 && month <= 9) day = 30, month = 9;
  } else if (AtInstallation(Settings().InstallationB)) {
    // Month and day in one number make the range a plain comparison: 15 June is 615 and 15
    // September 915. Ends between them, both included, move to 30 November.
    const int date = month * 100 + day;
    if (date >= 615 && date <= 915) day = 30, month = 11;
  }
}

StandardLength ComputeStandardLengthEnd(Dataset& study, const StandardLengthQuery& query) {
  const QString kind = study["SDRUH"].Text().left(1);
  const bool oldRule = CountsByOldRule(kind, study["SROKP"].Text());
  const QDate start = FirstDayOfStudy(study, kind, oldRule);
  StandardLength length{ .Known = !query.Length.isEmpty(), .Length = query.Length, .End = start };
  if (!length.Known) {
    if (const std::optional<FieldLengths> field = ReadFieldLengthParams(study["SFID"].AsInt())) {
      length.Length = field->Length;
      // The second digit must be 0 or 5, as only whole and half years can be added below: "30" and
      // "35" pass, "3" and "33" do not.
      length.Known = field->Length.size() > 1 && (field->Length[1] == '0' || field->Length[1] == '5');
    }
  }
  if (!length.Known) {
    const QStringList field = { study["SFAK"].Text(), kind, study["SFST"].Text(), study["SOBOR"].Text() };
    TellOrCollect("Nelze spočítat. Chybně vyplněná délka studia v Parametrech oborů (" + field.join(',') + ")",
                  query.Errors);
    // End still holds the first day here, which callers may use although Known is false.
    return length;
  }

  length.Known = start.isValid();
  if (!length.Known) return length;
  // The period runs from the first day to today, so the result depends on the day of the call. The
  // state columns are passed beside the row, and the old state and reason come from the query
  // because the row may be in the middle of an edit.
  InterruptionQuery passed{ .Study = study["SIDENT"].AsInt(), .From = start, .To = Clock().date(), .Row = &study };
  passed.State = study["SSTAV"].Text();
  passed.Reason = study["SPSTAV"].Text();
  passed.StateDate = study["SDSTAV"].AsDay();
  passed.StateEndDate = study["SDOSTAV"].AsDay();
  passed.OldState = query.OldState;
  passed.OldReason = query.OldReason;
  passed.Errors = query.Errors;
  const QDate end = start.addDays(CountInterruptionDaysInPeriod(passed) + CountParenthoodLeaveDays(passed));

  // With "35" and a shifted start of 20 September 2020, months is 9 + 6 = 15, so the year becomes
  // 2020 + 3 + 1 = 2024 and the month 3: the end is 20 March 2024.
  const int months = end.month() + (length.Length.mid(1, 1) == "5" ? 6 : 0);
  const int year = end.year() + length.Length.left(1).toInt() + (months > 12 ? 1 : 0) + (query.AddYear ? 1 : 0);
  // The day is taken over unchanged and may not exist in the new month. The loop below steps back
  // to one that does: 31 August plus half a year asks for 31 February and gets the 28th or 29th.
  int month = months > 12 ? months - 12 : months, day = end.day();
  if (oldRule) AdjustStandardLengthEnd(kind, day, month);
  while (!IsValidDateParts(year, month, day)) --day;
  length.End = QDate(year, month, day);
  return length;
}

bool IsWithinStandardLength(Dataset& study, const QDate& date, const StandardLengthQuery& query) {
  const StandardLength length = ComputeStandardLengthEnd(study, query);
  // An end on the very day asked about is no longer within the length.
  return length.Known && length.End > date;
}

bool IsWithinStandardLength(int study, const QDate& date, const StandardLengthQuery& query) {
  if (study == 0) return false;
  Query row;
  row.SetSql("select * from STUDIUM where SIDENT = :ID");
  row.Params["ID"].Value = study;
  try {
    row.Open();
  } catch (const DbError& error) {
    TellOrCollect("Nelze vyhledat data o studiu: " + error.Text, query.Errors);
    return false;
  }
  return !row.Empty() && IsWithinStandardLength(row, date, query);
}

static std::optional<FieldLengths> LengthsOf(Query& field) {
  field.Open();
  if (field.Empty()) return {};
  return FieldLengths{ field["MAXROC"].Text(), field["DELKA"].Text(), field["MAXDELKA"].Text() };
}

std::optional<FieldLengths> ReadFieldLengthParams(int fieldParams) {
  if (fieldParams == 0) {
    ShowMsg("Neznámý FID!");
    return {};
  }
  Query field;
  field.SetSql("select MAXROC, DELKA, MAXDELKA from FDOPARAM where FID = :FID");
  field.Params["FID"].Value = fieldParams;
  try {
    return LengthsOf(field);
  } catch (const DbError&) {
    return {};
  }
}

std::optional<FieldLengths> ReadFieldLengthParamsByKeys(const FieldKeys& keys) {
  Query field;
  field.SetSql(
      R"(
        select MAXROC, DELKA, MAXDELKA
          from FDOPARAM
         where FAKULTA = :FAKULTA and DRUH = :DRUH and FST = :FST and OBOR = :OBOR)");
  field.Params["FAKULTA"].Value = keys.Faculty;
  field.Params["DRUH"].Value = keys.Kind;
  field.Params["FST"].Value = keys.Form;
  field.Params["OBOR"].Value = keys.Field;
  return LengthsOf(field);
}

// None means that there is no such field or it could not be read; -1 means a row whose length is
// not a number. "35" gives 35.
std::optional<int> GetFieldMaxLength(int fieldParams) {
  const std::optional<FieldLengths> field = ReadFieldLengthParams(fieldParams);
  if (!field) return {};
  bool number = false;
  const int length = field->Length.toInt(&number);
  return number ? length : -1;
}

MaxStudyLength GetMaxStudyLength(int study) {
  // The same list takes the study in and brings the result and the two maxima back.
  ParamList params{ { "P_SIDENT", QString::number(study) } };
  try {
    MainSession().Call("FUN_MAX_DELKA_STUDIA", params);
  } catch (const DbError& error) {
    ShowMsg("Nepodařilo se zavolat funkci pro výpočet max. doby studia.\n" + error.Text);
    return { .Failed = true };
  }
  return { .End = params["RESULT"].Value.toDate(),
           .MaxYear = params["P_MAX_ROCNIK"].Value.toString(),
           .Length = QLocale().toString(params["P_MAX_DELKA"].Value.toDouble()) };
}

QDate GetMaxStudyDate(int study) { return GetMaxStudyLength(study).End; }

bool CheckMaxStudyLength(const MaxLengthCheck& check) {
  const MaxStudyLength longest = GetMaxStudyLength(check.Study);
  // A null end means no limit only when the call succeeded, so Failed has to be tested with it.
  if (longest.End.isNull() && !longest.Failed) return true;  // nothing to exceed
  const QDate date = check.AtDate.isNull() ? Clock().date() : check.AtDate;
  const QString study = "Studium SIDENT = " + QString::number(check.Study);
  if (date > longest.End || longest.Failed) {
    TellOrCollect(study + " má k " + (check.AtDate.isNull() ? "dnešnímu dni" : DateToText(date)) +
                      " překročenou maximální dobu studia. Ověřte prosím správnost dat o aktuálním studijním stavu.",
                  check.Errors);
    return false;
  }
  // A state without an end has a null StateEnd, which compares lower than a valid date and passes.
  if (check.StateEnd > longest.End) {
    TellOrCollect(
        study + " má mít k " + DateToText(check.StateEnd) +
            " překročenou maximální dobu studia. Ověřte prosím správnost dat o konci aktuálního studijního stavu.",
        check.Errors);
    return false;
  }
  return true;
}
