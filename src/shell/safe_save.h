// The one order of every save: first all that may ask the user, then one transaction, then what is only shown or sent.
// Windows with a list and an edit mode get it through RecordEditor, batches through WalkList.
//
//   SaveRecord(QOsoba, { .Check = [&] { return CheckEntries(); },
//                        .Store = [&](QStringList& notes) { QOsoba.Post(); WriteHistory(notes); },
//                        .Afterwards = [&] { MailChanges(); } });
#pragma once
#include "platform/data/dataset.h"

struct SaveSteps {
  // May ask the user and fill columns of the row, but writes nothing. False refuses the save; it has shown why.
  // A statement that fails meanwhile refuses the save, too: a failed look-up is never an empty answer.
  std::function<bool()> Check = {};
  // Runs in one transaction, posts the row and throws what fails. Its notes are shown once everything is stored.
  // Unset, it only posts the row.
  std::function<void(QStringList& notes)> Store = {};
  // Messages, mails and services. What fails here is shown, and the record stays saved.
  std::function<void()> Afterwards = {};
  QString Failure = "Nepodařil se zápis do databáze.";  // stands above the cause in the message
};

// False means that nothing is stored, the user knows why, and the row is still edited with all that was typed.
bool SaveRecord(Dataset& row, const SaveSteps& steps);

// For the message windows. Once a statement has failed in the checks of a save, what they go on to say or ask may
// rest on an answer that never came: it is not shown, and the refusal of the save gives the cause.
bool WithholdMessage();
