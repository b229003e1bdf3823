// Ask which document of a doctoral study the web application is to print: for one study, and for all listed ones.
#pragma once
#include "domain/services/web_application/web_prints.h"

// The numbers are those of the web application's documents.
inline constexpr int kAppointmentPrint = 3, kRecallPrint = 4, kPlanPrint = 5, kEvaluationPrint = 6, kDecreePrint = 21;

struct IspOffer {
  int Study = 0;           // 0 = the decrees of all listed studies
  QStringList Years = {};  // of the study's evaluations
};

struct IspDocument {
  int Kind = 0;
  QString Language = "CZE";
  QStringList Years = {};
  // Of appointments and recalls S, K or S+K. Of one decree the teacher's code, with the kind of his function.
  QString Function = {}, AppointmentType = {};
  bool ToWorkFolder = false;
  DecreeSigning Signing = {};
};
std::optional<IspDocument> ChooseIspDocument(const IspOffer& offer);

std::optional<QString> AskIspBulkPrintParams(int kind, const QStringList& years);  // the year
