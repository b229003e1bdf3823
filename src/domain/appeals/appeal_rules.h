// Rules for an appeal that is being edited. The window of one appeal and the grid of bulk processing share them; both
// pass the edited row of UPREZKUM, which also tells its values before the edit.
#pragma once

class Dataset;

// What the save of the row means for the application's result.
struct AppealPublication {
  bool Published = false, Withdrawn = false;  // by this edit
  bool Changed = false;                       // it was and stays published, with another result or day
  QString Result = {};                        // code of VPRP; "X" = withdrawn
  QDate Decided = {};
  QString Request = {};         // code of VYSLZADOSTI for the appellant's request; empty = it stays as it is
  bool RestatesLetter = false;  // the decision would read otherwise now
  bool Transfers() const { return Published || Withdrawn || Changed; }
};
AppealPublication PublicationOf(Dataset& appeal);  // once CheckAppealDecision has passed it

// The result that the row's ticks give, a code of VPRP, and the same as SQL over a row `p` of UPREZKUM. Without a
// published result it is "X" there.
QString ResultOfAppeal(Dataset& appeal);
inline const QString kPublishedResultOfAppeal = R"(
    case when nvl(p.UPZVEREJNIT, 'N') <> 'A' then 'X' when p.UPMAVADY = 'A' or p.UPZPETVZETI = 'A' then 'S'
         when p.UPVYSLEDEK = 'A' then 'R' when p.UPVYRAZEN = 'A' then 'I' when p.UPZRUSENOVPR = 'A' then 'Z'
         else 'N' end)";

// The rector's decision grants the appeal or rejects it. Why this one gets none, from a row of UPREZKUM; empty = it
// does.
QString WhyNoAppealDecision(Dataset& appeal);

// The rectorate has found the appeal late, and the faculty has put the day on which it came right since. Empty once the
// appeal was saved again, unless it came in time by the day on which the dean's decision was delivered.
QString WhyPerhapsNotLate(const QString& application);

// The dean may have granted it himself, and who has withdrawn his appeal may have told the faculty alone. Empty = the
// faculty has not ended the appeal, or the rectorate has stopped it, too.
QString WhyAppealHasEnded(Dataset& appeal);

// The faculty has cancelled the decision that the appeal contests, and has made none since that he has got before he
// appealed. Whoever makes the refusal of the appeal after that, `made`, knows it. Empty = there is something to uphold.
QString WhyNothingIsContested(Dataset& appeal, const QDateTime& made = {});

// Asks before an appeal goes back to the faculty, and says whether its decision has not left yet.
bool ConfirmReturn(Dataset& appeal);

struct AppealFault {
  QString Column = {};
  QString Text = {};  // empty: the user has just answered "Ne"
};
// Results that exclude each other, excluded appeals, an appeal that is returned before its result is published, and the
// day of the decision: only users who decide are asked for it, unless everybody is. Another result than the one that
// has been dispatched is asked for, and refused while a common value is set.
std::optional<AppealFault> CheckAppealDecision(Dataset& appeal, bool everybodyGivesDay = false);
std::optional<AppealFault> CheckAppealReferent(Dataset& appeal);
inline const QString kReturnedByColleague = "Odvolání mezitím vrátil na fakultu jiný uživatel, změny nelze uložit.";

// In the transaction of the save: the results of the application and of the appellant's request, the end of a letter
// that says something else by now and, where the publication annulled the dean's decision, of his. Throws what fails,
// and when somebody has closed the file meanwhile.
void StorePublication(Dataset& appeal, const AppealPublication& publication, bool cancelsDeanDecision = true);

// After the commit. Nothing happens where the records service is not in use or does not know the referent.
void HandAppealToReferent(const QString& application, const QString& referent, QStringList* errors = nullptr);
