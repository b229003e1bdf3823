// What the batches over the listed applications share: how they open, how their messages name an applicant, and the
// writing of columns from which no result is computed (groups, terms, places).
#pragma once
#include "shell/list_walk.h"

// For the command of a batch window that stays open beside the main one: brings it to the front, or starts it.
Event OpeningBatch(const std::function<TForm&()>& window, const std::function<void()>& start, const QString& refusal);

QString NameOfListedApplicant(Dataset& listed);

// Sets columns ("UKOM = :GROUP") with the stamps of the change. Throws LeftOut when the file was closed meanwhile or
// the application is gone.
void WriteListedApplication(Dataset& listed, const QString& columns, const QVariantMap& values);
// The same for columns from which the result is computed; see ChangeApplication.
void ChangeListedApplication(Dataset& listed, const std::function<void(Dataset& application)>& change);

// Points that came from a file are in the total only after "Přepočet kódu nepřijetí". Who decides by the order of the
// list is asked whether to go on while listed applications wait for it.
bool ConfirmOutdatedResults();
bool ConfirmOutdatedResultsOfYear();  // of all that the statistics of this admission count
// Those of the admission for which the faculty's parameters hold now; its second round has a year of its own. A
// condition on PRIHLASKA, `table`: "a." before the columns.
QString OfPresentAdmission(const QString& table = {});
// The same for places that letters print: an application loses its place when its total changes.
bool ConfirmOutdatedPlaces();
// Nobody is told yet that he did not come, as long as the faculty enters results. One installation sends no refusals.
bool IsTooEarlyToDecide(Dataset& application);
// Before decisions: an examination that has been held, and of which nobody of the field has points yet, would be
// told as missed. So would be a forgotten average of the school as too few points, and one to which the applicant
// was never invited. `selects`: before those are chosen who go on to the next round.
bool ConfirmMissingPoints(Dataset& list, bool selects = false);
// Likewise a part that was recognised and has got no points, for want of which the applicant would be refused.
bool ConfirmRecognisedParts(Dataset& list);
// The same for compulsory documents and requests to recognise foreign education that came before the deadline, and on
// which nobody has decided. `invites`: who has passed and lacks them is invited to enrol, and not refused.
bool ConfirmUnjudgedDocuments(Dataset& list, bool invites);
// Before the list gets one reason of non-admission: those of whom nobody knows yet whether they lack documents.
bool ConfirmReasonWithUnjudged(Dataset& list);
// Likewise where places decide: after the bulk admission somebody has sat a substitute term, or a test was corrected;
// or that admission was forgotten.
bool ConfirmPassedOver(Dataset& list);
// Before invitations of the given type, when the run is repeated for latecomers: those of the list who have got one
// already, and shall not get it again with the same terms. An invitation after an appeal is none from before it.
QSet<QString> AskWhoWasInvited(Dataset& list, const QString& type);

// How many applicants of the list one "&Pracuj" takes. After an interruption or a failure the next run with the same
// entries takes only the rest, and begins with the applicant on whom it failed. Else he would be passed over, and more
// would be admitted or invited than there are places.
class ListShare {
 public:
  int Taken = 0;

  bool Begin(const ListWalk& walk, Dataset& list, const QStringList& entries);  // true: goes on with the run before
  void Reach(Dataset& listed);                                                  // from ListWalk::Before
  // `finished`: the run took all that it wanted. True: its last applicant is still to be done.
  bool End(const WalkEnd& end, Dataset& list, bool finished);

 private:
  QStringList GroupOf(Dataset& listed) const;

  QStringList entries_, watched_, group_;
  QString reached_;  // key of the last row
  bool open_ = false;
};
