// The current study of the main window passes into another programme or field. Either it goes on as the same study in
// a newly accredited programme, or it ends and a new study takes over its history, examinations, scholarships and fees.
#pragma once
#include "domain/rules/state_register_codes.h"
#include "domain/validation/study_record_checks.h"
#include "programs/student/record/study_notices.h"

// Set while a study that goes on is written: the former state goes into the history in any case.
inline bool ContinuesExistingStudy = false;

struct StudyTransfer {
  enum Exams { MoveExams, CopyPassedExams, LeaveExams, CopyPassedAndPresentExams };  // as the dialog lists them
  enum Fees { MoveFees, MoveOpenFees, LeaveFees };

  ProgrammeKey To = {};
  SimsCodes Codes = {};
  FieldParams Params = {};
  QDate Date = {};
  QDateTime Started = {};  // stamps the history of a whole run
  bool Continues = false;
  // Only for a study that ends:
  QString Reason = {};
  Exams OfExams = MoveExams;
  Fees OfFees = LeaveFees;
  bool CopyTheses = false, CopyPublications = false, MoveAttachments = false;
};

struct TransferOutcome {
  QStringList Notes = {};    // what else has changed
  NoticesSent Mail = {};     // to the student whose study goes on
  QString CopyAddress = {};  // of the officer at his new faculty
};

bool HasNumericKind(Dataset& study);  // one installation transfers its kinds 5 and 9, too, and into any kind

// May ask the user, naming the student so. It throws LeftOut when the study cannot be transferred, and Error when a
// write fails; nothing has changed then. Never call it inside a transaction.
TransferOutcome TransferOneStudy(const StudyTransfer& transfer, const QString& name);
