// Makes a study of one admitted application, and hands over to it what the application has: attachments, deliveries,
// contact data, the proposed thesis and the supervisors. The dialog "Převod uchazečů" calls it for each one it chose.
#pragma once
class Dataset;

enum class AdmittedSet { NotRefused, Enrolled, OutsideProcedure, ByLaw, PreparatoryCourse };

struct TransferChoices {
  AdmittedSet Who = AdmittedSet::NotRefused;
  bool AsNextState = false;
  QString InitialState = "X";  // X or S, and its date: for applications that have none
  QDate StateDate = {};
  QStringList Copied = {};  // the optional columns of PRIHLASKA that the study takes over
  QString Course = {};      // of the preparatory course
  bool MailNeedsConsent = false;
};

// What the applications of one run share.
struct TransferRun {
  TransferChoices Choices = {};
  QDateTime Started = {};
  QStringList Notes = {};  // for the file that the run leaves
  bool Financing6 = false, TownWarned = false;
};

// The row has the columns UIDENT, FID, KREDITNI and SOBOR, and those of the person. The application is transferred
// whole or not at all, in a transaction of its own. Returns false when a colleague holds it or has transferred it.
bool TransferApplicant(Dataset& selected, TransferRun& run);

QString ApplicantHeading(Dataset& selected);  // stands above his notes
