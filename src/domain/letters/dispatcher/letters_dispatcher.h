// Makes an official letter: asks how it is to look, then lays it out, numbers, signs and stores it, for the
// current row of a list or for all its rows. It tells the user everything itself. README.md shows its parts.
//
//   HromadnePIS({ .Code = "VYZVP1", .Fee = { .Id = fee, .DueDate = due }, .ReferenceNumber = typed });
#pragma once

class Dataset;
struct LetterOptions;

struct WaitingAnswers {                     // about letters that wait, asked once for all
  std::optional<bool> ReplacesSigned = {};  // by unsigned ones
  std::optional<bool> RepeatsFiles = {};    // makes one also for whom one that came as a file waits
  std::optional<bool> ReplacesOthers = {};  // those that name another day or other defects
  std::optional<bool> ReplacesPosted = {};  // those of former days, which may have left on paper
};

struct LetterSeries {  // calls that follow each other: only the first one shows the dialog
  std::shared_ptr<LetterOptions> Answers = {};
  QStringList Faults = {};   // are collected here, a line each, and not shown
  bool Interrupted = false;  // the dialog was cancelled, or signing or the records service failed: the caller stops
  WaitingAnswers Waiting = {};
};

struct LetterRequest {
  QString Code = {};     // TPISEMNOSTI.KOD
  QString Caption = {};  // of the command; empty = the name of the document
  // Studies or applications; null = DocumentActionList, the main window's. For ROZP it holds fees with their payers.
  Dataset* List = nullptr;
  bool WholeList = false;  // ROZP, POZVPROM and template letters: the user has chosen that already

  struct {
    QString Id = {};
    QString Instalment = "SP1";
    QString DueDate = {};
    QString DecisionDelivered = {};  // as far as it is known
  } Fee = {};                        // VYZVP1, VYZVP2
  QString ReferenceNumber = {};      // for a letter that the records service does not number
  QString RequestId = {};            // that the letter answers: SPREZKUMY.ID of a study, UZADOSTI.ID of an application
  bool OfRectorate = false;          // the rector answers it
  // What a template letter is about: DP_ROZHODNUTI.ID, STIP.STIPID, or for PROT the number of the examination.
  QString RecordId = {};
  struct {
    QString Subject = {}, Name = {};  // its code and name
    QString Date = {}, Time = {};
    QString OtherRoom = {}, Room = {}, Building = {};  // a text, and two codes
  } Examination = {};                                  // PRSE, ZKPOTV
  QString ParenthoodNotified = {};                     // VYZVRL: the day

  LetterSeries* Series = nullptr;
  std::function<QString()> NextNumber = {};  // ReferenceNumber anew, when an earlier letter turns out to have left
};
// The template of a template letter is looked up here. Returns the number of letters that were stored.
int HromadnePIS(const LetterRequest& request);

// The request on which the window of incoming documents stands, when such a letter answers it: for a letter that the
// menu starts.
inline std::function<QString(const QString& code)> RequestOnScreen;

// The letter on the study's newest doctoral scholarship: a first decision or a change, since October 2026 by new rules.
LetterRequest DoctoralDecisionOf(const QString& study);
bool HasUndispatchedOtherDspDecision(const QString& study, const QString& decision);
bool HasDspDecisionWithoutLegalForce(const QString& study, const QString& decision);
