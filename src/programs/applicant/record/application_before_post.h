// The one way in which an application is written. Its row gets what follows from its values (school points, totals,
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
// False = nothing was written, because its file is elsewhere or it is gone.
bool ChangeApplication(int application, const std::function<void(Dataset& application)>& change = {});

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
};
PreparedPost PrepareApplicationPost(Dataset& application);                // completes the row; may ask, writes nothing
int PostApplication(Dataset& application, const PreparedPost& prepared);  // returns its key

void GuardResultInputs(Query& application);  // a colleague's change of what the result rests on refuses the post
// Whether the row counts as admitted; `documented` takes its education and documents for proved.
bool IsAdmitted(Dataset& application, bool documented = false);
