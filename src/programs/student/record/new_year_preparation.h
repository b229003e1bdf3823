// One study on its way into the next academic year. It is first prepared, which fills the columns of its next state and
// may be repeated, and later advanced, which makes that state the present one.
//
// The functions take the main window's row, freshly read. A study that does not qualify is left as it is and they throw
// LeftOut with the reason; a failed write throws Error. The text that they return is a warning, mostly empty.
#pragma once

class Dataset;

enum class NextGroup { None, Copied, Renumbered };

struct NewYearSettings {  // as the user last set them; they hold until the program ends
  // Without a value these two follow the parameters of the study's faculty.
  std::optional<NextGroup> Group = {};
  std::optional<bool> ByFulfilment = {};  // the next state follows the second result of the checks of obligations
  bool Overwrite = false;
  QDate Start = {};  // only its day and month count; null = as the calendar says
  // These four count unless the preparation goes by fulfilment.
  QString NextState = "S";
  QDate StateEnd = {};
  QString Fulfilment2 = {};
  QDate Fulfilment2Date = {};
  bool ClearCheckRequest = true;
};
inline NewYearSettings NewYearPrepSettings;
bool PreparesByFulfilment();  // else whoever has failed goes up a year of study, too, and his fulfilment is replaced

QDate StartOfNextYear(const QString& faculty,
                      bool byCalendar = false);  // as the settings say, else as the calendar does

// An interruption or a stay abroad is planned months ahead, when nobody knows yet whether the student will pass the
// year, and whom the dean lets go on often gets no year of study, either. The preparation adds only that then.
bool LacksNextYearOfStudy(Dataset& study);
// Somebody entered another year of study than the one that goes with his next state.
bool HasNextYearOfItsOwn(Dataset& study);
// To him alone: an interruption, a stay abroad, a divided year, a year of study of his own, or a next state that his
// fulfilment does not give.
bool IsNextStateGranted(Dataset& study);
inline constexpr char kIsPrepared[] = "už je připraven";
QString WhyNotPrepared(Dataset& study);  // "" = the study can be prepared
QString PrepareStudyForNewYear(Dataset& study);
// Returns false for a study that is not prepared. An undetermined next state becomes a conditional enrolment.
bool AdvanceStudyToNewYear(Dataset& study);
// Doctoral studies that began in the summer semester get their next year of study in the middle of an academic year.
QString AdvanceDoctoralSecondRun(Dataset& study, const QDate& since);
