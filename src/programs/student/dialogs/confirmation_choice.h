// Asks which confirmation about a study is to be printed and how. It offers those that suit the study's kind and state.
#pragma once

// The numbers are those of the web application's documents.
inline constexpr int kStudyConfirmation = 11, kCourseConfirmation = 12, kInterruptionConfirmation = 13,
                     kGraduationConfirmation = 14, kVisaConfirmation = 17, kAttendanceConfirmation = 18;

struct ConfirmationOffer {
  QStringList Years = {};  // ascending
  QString Kind = {}, State = {};
  bool GraduationOnly = false;
  bool VisaTemplate = false;  // the confirmation for a visa is printed from a template
  bool NeedsVisa = false;
};

struct ChosenConfirmation {
  int Document = 0;
  QString Year = {}, Language = "CZE";
  bool Signed = false, Logo = false;
  bool ToWorkFolder = false, Open = false;
  QString ExtraText = {}, Place = {};
};
std::optional<ChosenConfirmation> AskConfirmationPrint(const ConfirmationOffer& offer);
