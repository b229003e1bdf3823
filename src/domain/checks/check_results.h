// The check of obligations as the user has set it up: which term and plan it takes, its caption, and the last result,
// which is kept with the study. The student window calls it for one study and for all of its list.
#pragma once
#include "domain/checks/check_settings.h"
#include "domain/checks/error_lines_window.h"
#include "domain/checks/obligations_run.h"

struct RelativeTerm {
  QString Code = {};  // empty when the study has no such term
  QString Text = {};  // "ročník - 1"
};
RelativeTerm DescribeCheckTerm(const CheckedStudy& study,
                               bool previous);  // by semesters at the faculties that count so

struct StudyCheck {
  CheckProtocol Protocol = {};
  QString Term = {};
  std::optional<QChar> Verdict = {};
  QString Failure = {};  // why there is no verdict; the protocol ends with it
};
// Shows and stores nothing. Throws Error when the study has no such term as the settings ask for.
StudyCheck RunStudyCheck(const CheckedStudy& study, const QString& studentName, const TZkouskaKAM& settings);
// By ExamCheckSettings. A verdict by the study's own plan becomes its last result; when that cannot be stored,
// CatalogueReader::Notify says so. Give the protocol to ShowCheckProtocol, or collect its lines.
StudyCheck CheckStudyObligations(const CheckedStudy& study, const QString& studentName);

struct LastCheckResult {
  int Study = 0;
  QString Term = {}, Plan = {};
  QStringList Lines = {};
};
bool StoreLastCheckResult(
    const LastCheckResult& result);  // false where the installation or the role keeps none; throws DbError
