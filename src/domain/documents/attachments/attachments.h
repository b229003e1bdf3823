// Files attached to studies, applications and other records, for the windows that list them. Each operation asks the
// user what it needs, shows what went wrong, and answers whether it was done.
#pragma once

class Dataset;
struct ApprovalChange;

enum AttachmentOwner {
  kAttachmentOfNoKind = 0,  // UPPUPID holds the owner, and the type says what it is: "PRPOPL"
  kAttachmentOfPerson,
  kAttachmentOfStudy,
  kAttachmentOfApplication,
  kAttachmentOfWebApplication,
  kAttachmentOfParenthood,
  kAttachmentOfInternship,
  kAttachmentOfReview
};

enum class NoFileBox { Free, NeverTicked, AlwaysTicked };  // "příloha nemá soubor" in the choice of the type

struct NewAttachment {
  int OwnerKind = kAttachmentOfNoKind;
  int Owner = 0;
  QString Year = {};      // counts for applications and reviews
  QString Type = {};      // empty with AskType: the user chooses it
  QString FileName = {};  // empty: the user chooses it
  bool AskType = true;
  NoFileBox NoFile = NoFileBox::Free;
  QString Caption = {};  // of the choice; with AlwaysTicked also part of the name
  // Above 0 the application whose requests are offered, below 0 minus the request that is shown. Without AskType the
  // request itself.
  int RequestOrApplication = 0;
  bool ScanAttached = false;  // a type must be chosen, and "OBZ" stores nothing
  bool AllowCancel = true;
};
struct InsertedAttachment {
  bool Done = false;
  int Id = 0, Request = 0;
  QString Type = {};
  explicit operator bool() const { return Done; }
};
InsertedAttachment InsertAttachment(const NewAttachment& attachment);

struct ListedAttachment {
  int Id = 0, OwnerKind = 0;
  QString Name = {}, Extension = {}, Type = {};
  bool NoFile = false;
};
// Of an approved one, with what its approval means for the application.
bool ChangeAttachmentType(const ListedAttachment& attachment, int application = 0, ApprovalChange* approved = nullptr);
// One without a file is taken off its owner. With a rejection it is first marked so, in the same transaction.
bool CancelAttachment(const ListedAttachment& attachment, ApprovalChange* rejection = nullptr);
bool RestoreAttachment(const ListedAttachment& attachment);

struct AttachmentTarget {
  QString Folder = {};  // empty: the user chooses the file, and it is opened
  bool NumberedName = false;
  QStringList* Errors = nullptr;  // takes what went wrong in place of messages
};
// Suggests the attachment's Name. Returns the path; it is empty when nothing was saved.
QString SaveAttachmentAsFile(const ListedAttachment& attachment, const AttachmentTarget& target = {});
void ShowAttachment(int id);
QString AttachmentSizeHint(Dataset& rows);  // of the row with UPPID, MB and UPULOZISTEID under the mouse
// From the row or from the web application's storage. Throws Error, or Abort after a download that has told its
// failure.
QByteArray ReadAttachment(int id);
// Saves and opens the PDF of a request: the attachment when there is one, else the row of DOCY.
void SaveAttachmentFile(int document, const QString& fileName, int attachment = 0);

struct AttachmentsOf {
  int OwnerKind = kAttachmentOfNoKind;
  int Owner = 0;
  QString Year = {};
  QString Application = {};  // the type of attachments without a kind of owner
};
void ShowAttachments(const AttachmentsOf& owner);                                        // the window "Přílohy"
std::optional<int> CountAttachments(const AttachmentsOf& owner, bool showError = true);  // the cancelled ones too
