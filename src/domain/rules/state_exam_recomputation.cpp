/*
 * Runs the check of the state examination's conditions for one study and gathers verdicts,
 * messages and errors into one answer. It reads the study, checks the conditions, at one faculty
 * also a second set, and then brings the stored days of fulfilment up to date. Errors do not stop
 * the later steps; they are joined into the message and rule out a positive answer.
 */
#include "domain/rules/state_exam_recomputation.h"

#include "domain/checks/catalogue_reader.h"
#include "domain/checks/state_exam_condition_check.h"
#include "domain/rules/state_exam_result.h"
#include "platform/data/query.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

StateExamRecalculation RecalcStateExamConditions(int study, bool showMessages) {
  StateExamRecalculation result;
  // Without a study nothing is read or written; the message is returned even when it is not shown.
  if (study == 0) {
    result.Message = "PřepočetSZ: Nevyplněný SIDENT!";
    if (showMessages) ShowMsg(result.Message);
    return result;
  }
  Query row;
  row.SetSql("select * from STUDIUM where SIDENT = :ID");
  row.Params["ID"].Value = study;
  row.Open();
  const QString faculty = row["SFAK"].Text();
  StateExamConditionsQuery query{ .Study = study,
                                  .Faculty = faculty,
                                  .State = row["SSTAV"].Text(),
                                  .Plan = row["SPLAN"].Text(),
                                  .Kind = row["SDRUH"].Text().left(1) };
  query.DiplomaField = row["SDIPLOBOR"].Text();
  query.CreditFlag = row["SKREDITNI"].Text();
  query.AcademicYear = GetFacultyParams(faculty).pmAktSkr;
  query.YearOfStudy = row["SROC"].AsInt();

  // In a list, a subject that the catalogue no longer has would stop the work at each student who lacks it.
  const CatalogueReader catalogue(showMessages ? nullptr : &result.Log);
  StateExamConditions check = RecomputeStateExamConditions(query);
  QStringList errors = { check.Error };
  bool ok = check.Ok;
  result.Log << check.Messages << "Výsledek kontroly splnění podmínek SZ: " + QString(check.Verdict);
  if (SameCode(Settings().OrgFac08, faculty) && query.CreditFlag == "N") {
    result.Log << "------------------------------------------------";
    // The second check replaces the first one's verdict, so the final test for K sees this one;
    // what the first found is carried on in `ok` and `errors`.
    check = CheckKlpConditions(query);
    errors << check.Error;
    ok = ok && check.Ok;
    result.Log << check.Messages << "Výsledek kontroly lhůty KLP: " + QString(check.Verdict);
  }
  QString error;
  // The return value is not needed, because a failure always leaves its text in `error`.
  UpdateStateExamFulfilment({ .Study = study, .AcademicYear = query.AcademicYear }, error);
  errors << error;
  // Steps without a fault leave empty texts, which would otherwise make the list look like errors.
  errors.removeAll(QString());
  errors.removeDuplicates();
  result.Message = errors.join('\n');
  result.Fulfilled = ok && errors.isEmpty() && check.Verdict == 'K';
  return result;
}
