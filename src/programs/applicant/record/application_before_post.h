// The one way in which an application is posted. Its row gets what follows from its values (school points, totals,
// result, the mark of admission), and its deposit, decision mail and appeal follow in the same transaction.
//
//   ChangeApplication(id, [&](Dataset& application) { application["UZK1"].Set(points); });
//
// Only the save of the application that is being typed (record/application_save) posts its row itself. All of it throws
// what fails, and is a part of the caller's transaction when there is one.
#pragma once
#include "domain/fees/money.h"
class Dataset;
class Query;

// Reads the application, lets `change` set its columns, stamps and posts it. Without a change it is only recomputed.
// False = nothing was written, because its file is elsewhere or it is gone. Whose result should have changed and stands
// (domain/rules/application_result) is named to the user when the running command has ended.
bool ChangeApplication(int application, const std::function<void(Dataset& application)>& change = {});

// What the application (a whole row) would have if it were given this result now: the rules of its field may turn it
// down.
QString ResultIfGiven(Dataset& application, const QString& result);
// He was admitted by the order of the applicants, not by a limit, and the points now in the row are fewer than those
// that had given him his place.
bool StaysAdmittedByOrder(Dataset& application);
// He was refused by that order, in a decision that has left or is contested, and the points now in the row are more
// than those that had given him his place: as many as somebody has who was admitted by it.
bool ReachesAdmittedByOrder(Dataset& application);
// He was admitted to the field that he leaves. In the new one his points admit nobody without a place in its order.
bool HasPlaceOfFormerField(Dataset& application);

void StampApplication(Dataset& application);

// The two halves of a post, for a save that asks everything before it writes.
struct PreparedPost {
  struct Deposit {
    Money Amount = 0;
    QString Currency = {};
  };
  std::optional<Deposit> NewDeposit = {};
  bool CancelDeposit = false;
  bool AskLater = false;  // a question about the deposit had to wait for the end of the caller's transaction

  struct StandingResult {  // it was not computed anew
    QString Why = {};
    QString Computed = {};       // what the points would give; empty = that cannot be said any more
    bool PointsChanged = false;  // now or since it was computed; else only the limits did
  };
  std::optional<StandingResult> Standing = {};
};
// Completes the row; may ask, writes nothing. `evenDecided`: the user wants another result than the dispatched one.
PreparedPost PrepareApplicationPost(Dataset& application, bool evenDecided = false);
// In the transaction: throws when the limits have changed since, while the user was answering questions.
void RequireSameResult(Dataset& application, const PreparedPost& prepared);
int PostApplication(Dataset& application, const PreparedPost& prepared);  // returns its key

void GuardResultInputs(Query& application);  // a colleague's change of what the result rests on refuses the post
// Whether the row counts as admitted; `documented` takes its education and documents for proved.
bool IsAdmitted(Dataset& application, bool documented = false);
// Who has passed and was refused for his documents is not admitted by bringing them later, but by a granted appeal.
bool StaysRefused(Dataset& application);
