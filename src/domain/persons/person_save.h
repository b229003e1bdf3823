// Ends the edit of the person window: saves the person with the history of the tracked items, or gives the edit up.
// The window's buttons that change a single column save through here, too.
#pragma once
class Dataset;

void SaveEditedPerson();  // "OK". A refused or failed save leaves the window in edit with all that was typed
// A question on the way to "OK" swallows the click: it goes on by itself, unless the save has begun after all.
void SaveAfterQuestion();
void AbandonEditedPerson();  // "Návrat"
void CancelPersonEdit();     // the same without any question

struct PersonChange {
  std::function<void(Dataset& person)> Change;             // sets the columns
  QString Failure = {};                                    // heads the message
  std::function<void(QStringList& notes)> AlsoStore = {};  // in the same transaction
  bool Replicate = true;                                   // the registry is to learn of it
};
bool ChangeShownPerson(const PersonChange& change);  // saves at once and shows the person again

void SetBirthNumber(Dataset& person, const QString& number);  // with the date of birth that follows from it
// Inside the transaction of a save: offices that enter persons at the same moment take turns until its end. An empty
// number equals no other.
bool IsBirthNumberOfAnother(Dataset& person, const QString& number);
// Only of a person with studies; adds the item to written then. Throws when it fails.
void WriteBirthNumberHistory(int person, const QString& formerNumber, const QString& item, QStringList& written);
// It was wrong, and so it is on the diploma that is still to come. Returns whether there is one.
bool CorrectSexAtEnd(int person, const QString& sex, QStringList& notes);
// Whose diploma shows what was just changed, and is not handed over yet.
void NoteSentDiplomas(int person, QStringList& notes);

// Gives the person the titles of the application that were kept aside for the registry.
void DoplnTituly(int registryId);
