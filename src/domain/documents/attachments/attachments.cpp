/*
 * Stores, retypes, cancels, restores, reads, saves and opens the attachments kept in UPPRILOHA.
 * Changes share one pattern: questions to the user come first, then Store runs the statements in
 * one transaction, and a thrown Error prevents the commit and becomes a message. ReadAttachment is
 * the common source of content, whether it lies in the row or in the web application's storage,
 * and the saving and showing functions build on it. An owner is a bare number whose meaning
 * depends on its OwnerKind, which AttachmentOwnerColumn turns into a column.
 */
#include "domain/documents/attachments/attachments.h"

#include <QDir>

#include "common/private_folder.h"
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/attachments/attachment_approval.h"
#include "domain/documents/attachments/attachment_rules.h"
#include "domain/documents/attachments/attachment_windows.h"
#include "domain/documents/delivery/stored_documents.h"
#include "domain/services/records_service/document_operations.h"
#include "domain/services/web_application/web_requests.h"
#include "platform/desktop/open_file.h"
#include "platform/files/file_bytes.h"
#include "shell/faculty_parameters.h"
#include "shell/icon_message_windows.h"
#include "shell/organisation_settings.h"
#include "shell/records_service_use.h"

// The position in the list is the value of AttachmentOwner, so kind 2, a study, gives UPSIDENT;
// the enum and the list must change together. The result is pasted into SQL as a column name,
// hence an unknown kind throws.
QString AttachmentOwnerColumn(int ownerKind) {
  static const QStringList columns = { "UPPUPID",  "UPOIDENT", "UPSIDENT", "UPUIDENT",
                                       "UPUWEBID", "UPRID",    "UPSTAZ",   "UPPREZKUM" };
  if (ownerKind < 0 || ownerKind >= columns.size()) throw Error("Neznámý druh vlastníka přílohy.");
  return columns[ownerKind];
}

// For these kinds an attachment belongs to its owner within one year: InsertRowOf stores the
// caller's year and CountAttachments filters by it.
static bool KeepsYear(int ownerKind) {
  return ownerKind == kAttachmentOfApplication || ownerKind == kAttachmentOfReview;
}

// Runs the statements as one transaction. A failure is shown behind the text.
static bool Store(const QString& failure, const std::function<void()>& write) {
  // Success is judged by exceptions alone. Whatever runs inside write has to throw Error when a
  // statement did not do its work, or the transaction is committed.
  try {
    DbTransaction together;
    write();
    together.Commit();
    return true;
  } catch (const Error& error) {
    ShowMsg(failure + ": " + error.Text);
    return false;
  }
}

// ---- a new one

static bool FitsRecordsService(const QString& fileName, const QString& type) {
  // In bytes, counted in decimal: a file of exactly 48,000,000 bytes passes, one byte more does
  // not. Both checks apply only in the applicant program with the records service active, and not
  // to the type PRIHL.
  constexpr qint64 kLargest = 48'000'000;
  if (!WorksOnApplications() || type == "PRIHL" || !IsSpslActive()) return true;
  if (!IsSpslAllowedFile(fileName)) return !ShowMsg("Nepovolený typ souboru, nahrávání bude přerušeno");
  return QFileInfo(fileName).size() <= kLargest || !ShowMsg("Příliš velký soubor, nahrávání bude přerušeno");
}

// Must run after the insertion, since it reads the new row. A parent is recognised by pointing at
// itself, UPPARENT = UPPID, and both subqueries below rely on that.
static void LinkToParent(int id, int request) {
  if (IsParentAttachmentType(id)) {
    Change("update UPPRILOHA set UPPARENT = UPPID where UPPID = :ID", { { "ID", id } });
    return;
  }
  // The parent of the same request wins, then one with the same UPSPSLCJ; among several the lowest
  // number is taken, so parents 120 and 135 give 120. Request 0 is bound as null, which matches no
  // row and leaves only the second way. When nothing is found, toInt makes 0, the default for no
  // parent.
  const QVariant parent = Value(R"(
      select coalesce((select min(UPPID) from UPPRILOHA where UPPARENT = UPPID and UPZADOST = :ZADOST),
                      (select min(P.UPPID) from UPPRILOHA P where P.UPPARENT = P.UPPID and P.UPSPSLCJ = N.UPSPSLCJ))
        from UPPRILOHA N
       where N.UPPID = :ID)",
                                { { "ID", id }, { "ZADOST", request ? QVariant(request) : QVariant() } });
  LinkApplicationAttachment(id, 0, parent.toInt());
}

// An empty file name makes an attachment without a file.
static int InsertRowOf(const NewAttachment& attachment) {
  // Applications and reviews store the caller's year even when it is empty, an owner of no kind
  // only when it is filled. The remaining kinds ignore it and take the faculty's pmNoveZkSkr.
  const bool yearGiven =
      KeepsYear(attachment.OwnerKind) || (attachment.OwnerKind == kAttachmentOfNoKind && !attachment.Year.isEmpty());
  QVariantMap values = { { "UPPAPLIKACE", attachment.Type },
                         { "UPPKDOVLOZIL", CurrentUserId },
                         { "UPSKR", yearGiven ? attachment.Year : QString::number(GetFacultyParams().pmNoveZkSkr) } };
  if (attachment.OwnerKind == kAttachmentOfApplication) {  // its study may have been made from it already
    values["UPSIDENT"] = Value("select USIDENT from PRIHLASKA where UIDENT = :ID", { { "ID", attachment.Owner } });
  }
  values[AttachmentOwnerColumn(attachment.OwnerKind)] = attachment.Owner;
  // A row without a file gets neither UPPSOUBOR nor UPPTYPS; its name says so instead.
  if (attachment.FileName.isEmpty()) {
    values["UPPNAZEVS"] =
        attachment.NoFile == NoFileBox::AlwaysTicked ? "bez souboru - " + attachment.Caption : "bez souboru";
  } else {
    const QFileInfo file(attachment.FileName);
    const QByteArray content = LoadFile(attachment.FileName);
    if (content.isEmpty()) throw Error("Soubor " + file.fileName() + " je prázdný.");
    // The split is at the last dot: "posudek.final.PDF" is stored as the name "posudek.final" and
    // the type "pdf".
    values["UPPNAZEVS"] = file.completeBaseName();
    values["UPPTYPS"] = file.suffix().toLower();
    values["UPPSOUBOR"] = content;
  }
  Query insert;
  // Columns and placeholders come from the same keys, so they stay in step whichever values were
  // filled above. The time of insertion is taken from the database.
  insert.SetSql("insert into UPPRILOHA (UPPDVLOZENI, " + values.keys().join(", ") +
                    ") values (sysdate, :" + values.keys().join(", :") + ")",
                values);
  QStringList errors;
  const int id = ExecInsertReturning(insert, "UPPID", &errors);
  // Thrown so that Store shows the database's messages and LinkToParent does not run for a row
  // that does not exist.
  if (id <= 0) throw Error(errors.join("\r\n"));
  return id;
}

// Settles owner kind, type, request and file in this order, and only then touches the database.
// Going back in the choice of the type gives an empty result. A cancelled file dialog or a refused
// file gives Done = false too, but with Type and Request already filled.
InsertedAttachment InsertAttachment(const NewAttachment& wanted) {
  NewAttachment attachment = wanted;
  InsertedAttachment result;
  // Holds when the type is not asked for; an answer from the choice below replaces it.
  bool noFile = wanted.FileName.isEmpty() && wanted.NoFile == NoFileBox::AlwaysTicked;
  if (!wanted.AskType) {
    // Here the sign has no meaning: 35 and -35 both stand for request 35.
    result.Request = std::abs(wanted.RequestOrApplication);
  } else {
    const bool mayLackFile = wanted.OwnerKind == kAttachmentOfStudy || wanted.OwnerKind == kAttachmentOfApplication;
    // In the applicant program an owner without a kind is taken for an application, so Owner is
    // then stored as its UIDENT. The box for a missing file was decided above from the caller's
    // own kind.
    if (wanted.OwnerKind == kAttachmentOfNoKind && WorksOnApplications())
      attachment.OwnerKind = kAttachmentOfApplication;
    if (wanted.Type.isEmpty()) {
      const auto chosen = ChooseAttachmentType({ .OwnerKind = attachment.OwnerKind,
                                                 .OffersNoFile = mayLackFile,
                                                 .NoFile = wanted.NoFile,
                                                 .Caption = wanted.Caption,
                                                 .RequestOrApplication = wanted.RequestOrApplication,
                                                 .MayCancel = wanted.AllowCancel && !wanted.ScanAttached });
      if (!chosen) return {};
      attachment.Type = chosen->Type;
      result.Request = chosen->Request;
      noFile = chosen->NoFile;
      // Nothing is stored here although Done is true: Id stays 0, so callers cannot take Done as
      // proof that a row exists.
      if (wanted.ScanAttached && chosen->Type == "OBZ")
        return { .Done = true, .Request = chosen->Request, .Type = "OBZ" };
    }
  }
  result.Type = attachment.Type;

  // Drops even a file name given by the caller, because InsertRowOf takes an empty name as the
  // sign of an attachment without a file.
  if (noFile) {
    attachment.FileName.clear();
  } else if (attachment.FileName.isEmpty()) {
    TOpenDialog dialog;
    dialog.InitialDir = DocumentsDir;
    if (!dialog.Execute()) return result;
    attachment.FileName = dialog.FileName;
  }
  if (!noFile && !FitsRecordsService(attachment.FileName, attachment.Type)) return result;
  int id = 0;
  result.Done = Store("Přílohu se nepodařilo uložit do databáze", [&] {
    id = InsertRowOf(attachment);
    LinkToParent(id, result.Request);
  });
  // Copied only after the commit, so a failed link does not hand out the number of a row that was
  // not kept.
  if (result.Done) result.Id = id;
  return result;
}

// ---- changes

bool ChangeAttachmentType(const ListedAttachment& attachment, int application, ApprovalChange* approved) {
  // Both questions are asked before Store opens the transaction, so it does not stay open while a
  // window waits for the user.
  const auto chosen = ChooseAttachmentType(
      { .CurrentType = attachment.Type, .OwnerKind = attachment.OwnerKind, .RequestOrApplication = application });
  if (!chosen || !AskYesNo("Opravdu změnit typ přílohy " + attachment.Name, true)) return false;
  const bool parent = GetCodeListColumn("TYPYPRILOH", chosen->Type, "PARENT") == "T";
  return Store("Typ přílohy se nepodařilo změnit", [&] {
    const auto retype = [&] {
      // No changed row means the attachment has been deleted meanwhile; throwing keeps the parent
      // links below from being changed and committed.
      if (!Change("update UPPRILOHA set UPPAPLIKACE = :TYP where UPPID = :ID",
                  { { "TYP", chosen->Type }, { "ID", attachment.Id } }))
        throw Error("Příloha již neexistuje.");
    };
    // The update is passed on as a function, so both ways run the same statement with the same
    // check.
    approved ? RetypeApproved(*approved, retype) : retype();
    // "and" binds before "or": the attachment itself is always set, and with it those of the same
    // UPSPSLCJ that have no parent yet. If 50 and 51 share a UPSPSLCJ and 50 gets a parent type,
    // both point to 50. When 50 later gets an ordinary type, the other statement clears both.
    Change(parent ? R"(update UPPRILOHA set UPPARENT = :ID
                        where UPPID = :ID
                           or UPPARENT is null and UPSPSLCJ = (select UPSPSLCJ from UPPRILOHA where UPPID = :ID))"
                  : "update UPPRILOHA set UPPARENT = null where UPPARENT = :ID",
           { { "ID", attachment.Id } });
  });
}

static QString Named(const ListedAttachment& attachment) {
  if (attachment.NoFile) return "bez souboru";
  return '"' + attachment.Name + (attachment.Extension.isEmpty() ? "" : "." + attachment.Extension) + '"';
}

// "T" cancels, and an empty mark takes the cancellation off again. It throws on a missing row, so
// the transaction around it is not committed.
static void MarkCancelled(int id, const QString& mark) {
  if (!Change("update UPPRILOHA set UPSTORNO = :STORNO where UPPID = :ID", { { "STORNO", mark }, { "ID", id } }))
    throw Error("Příloha již neexistuje.");
}

bool CancelAttachment(const ListedAttachment& attachment, ApprovalChange* rejection) {
  const QString verb = attachment.NoFile ? "vymazat" : "stornovat";
  if (!AskYesNo("Opravdu " + verb + " přílohu " + Named(attachment), true)) return false;
  return Store("Přílohu " + Named(attachment) + " se nepodařilo " + verb, [&] {
    if (rejection) WriteAttachmentRejected(*rejection);
    // A cancelled file keeps its owner and can be restored. One without a file loses the link in
    // the column of its OwnerKind, while the row stays in the table.
    if (!attachment.NoFile) return MarkCancelled(attachment.Id, "T");
    Change("update UPPRILOHA set " + AttachmentOwnerColumn(attachment.OwnerKind) + " = null where UPPID = :ID",
           { { "ID", attachment.Id } });
  });
}

bool RestoreAttachment(const ListedAttachment& attachment) {
  return AskYesNo("Opravdu obnovit přílohu " + Named(attachment), true) &&
         Store("Přílohu " + Named(attachment) + " se nepodařilo obnovit", [&] { MarkCancelled(attachment.Id, {}); });
}

// ---- the file

// Names and endings come from web users: they must not lead into another folder.
static QString PlainName(QString name) {
  // Control characters are replaced as well as those with a meaning in paths: "a/b:c" becomes
  // "a_b_c".
  for (QChar& character : name) {
    if (character < ' ' || QStringView(u"/\\:*?\"<>|").contains(character)) character = '_';
  }
  return name;
}

// Brings its own dot, or nothing at all, so callers can append it without a test.
static QString Ending(const QString& extension) { return extension.isEmpty() ? QString() : "." + PlainName(extension); }

QByteArray ReadAttachment(int id) {
  QueryRows row = Rows("select UPPSOUBOR, UPPTYPS, UPULOZISTEID from UPPRILOHA where UPPID = :ID", { { "ID", id } });
  if (row.Empty()) throw Error("Příloha již neexistuje.");
  // Content in the row goes before the storage, so no download is made when both are there.
  if (!row["UPPSOUBOR"].IsNull()) return row["UPPSOUBOR"].AsBytes();
  if (row["UPULOZISTEID"].IsNull()) throw Error("Příloha nemá soubor.");
  const WorkFile file("priloha" + Ending(row["UPPTYPS"].Text()));
  if (!DownloadViaWeb({ "Stazeni_uppriloha", "stahni_uppriloha", QString::number(id), file.Path })) throw Abort();
  return LoadFile(file.Path);
}

// An empty result means the user left the dialog, and SaveAttachmentAsFile ends without a message.
static QString PathFor(const ListedAttachment& attachment, const AttachmentTarget& target) {
  const QString name = PlainName(attachment.Name);
  const QString ending = Ending(attachment.Extension);
  if (target.Folder.isEmpty()) {
    return ChooseSaveFile({ .DefaultExt = ending.mid(1),
                            .Filter = QString("Soubor *%1|*%1|Libovolný (*.*)|*.*").arg(ending),
                            .Title = "Výběr souboru pro přílohu",
                            .FileName = name + ending })
        .value_or(QString());
  }
  const QDir folder(target.Folder);
  LastSaveFolder = folder.path() + '/';
  const QString plain = folder.filePath(name + ending);
  // A plain name is returned even when such a file exists, unless NumberedName is set. With it,
  // posudek.pdf and posudek_1.pdf in the folder lead to posudek_2.pdf. Installations listed in
  // NumberedAttachmentNames start at _1 even in an empty folder.
  const bool free = !Settings().NumberedAttachmentNames.Contains(InstallationCode) && !QFile::exists(plain);
  if (!target.NumberedName || free) return plain;
  for (int number = 1;; ++number) {
    const QString path = folder.filePath(name + '_' + QString::number(number) + ending);
    if (!QFile::exists(path)) return path;
  }
}

QString SaveAttachmentAsFile(const ListedAttachment& attachment, const AttachmentTarget& target) {
  const QString path = PathFor(attachment, target);
  if (path.isEmpty()) return {};
  try {
    SaveFile(path, ReadAttachment(attachment.Id));
  } catch (const Abort&) {
    return {};
  } catch (const Error& error) {
    TellOrCollect("Přílohu se nepodařilo uložit jako soubor: " + error.Text, target.Errors);
    return {};
  }
  // Kept apart from the saving: the file is already written, so a failure to open it is told but
  // the path is still returned.
  try {
    if (target.Folder.isEmpty() && IsHarmlessKind(path)) OpenDocument(path);
  } catch (const Error& error) {
    ShowMsg("Přílohu se nepodařilo zobrazit: " + error.Text);
  }
  return path;
}

void ShowAttachment(int id) {
  QueryRows row = Rows("select UPPNAZEVS, UPPTYPS from UPPRILOHA where UPPID = :ID", { { "ID", id } });
  if (row.Empty()) return;
  // Only the name is cut, and the ending is added afterwards: 80 characters with the type pdf give
  // the first 60 and ".pdf", so the file keeps its kind.
  const QString path = PrivateFileName(PlainName(row["UPPNAZEVS"].Text()).left(60) + Ending(row["UPPTYPS"].Text()));
  ShowWaitAndRun("Načítám uloženou přílohu", [&] { SaveFile(path, ReadAttachment(id)); });
  OpenDocument(path);
}

// The web application is asked only about the current attachment, and only once.
QString AttachmentSizeHint(Dataset& rows) {
  // Shared by all calls: the last attachment asked about and its size in bytes.
  static std::pair<int, qint64> asked;
  if (!rows["MB"].IsNull()) return "Velikost " + rows["MB"].DisplayText() + " MB";
  const int id = rows["UPPID"].AsInt();
  const bool stored = !rows["UPULOZISTEID"].IsNull() && !WebAppUrl.isEmpty();
  // The id and the storage flag were read before this, from the row under the mouse. From here on
  // the fields are those of the current row, which is what the comparison needs.
  const Dataset::RowScope current(rows, rows.Row());
  if (!stored || id != rows["UPPID"].AsInt()) return {};
  if (asked.first != id) {
    // Remembered before the request, so if that throws, the same attachment is not asked about
    // again with each move of the mouse.
    asked = { id, 0 };
    asked.second = SizeViaWeb({ "Stazeni_uppriloha", "stahni_uppriloha", QString::number(id) });
  }
  // The integer division cuts to hundredths of a million bytes: 3,456,789 gives 345 and then 3.45,
  // written with the locale's decimal mark.
  return "Velikost " + QLocale().toString(double(asked.second / 10000) / 100, 'f', 2) + " MB";
}

// Attachment 0 means the stored document. Empty content is refused before SaveFile, so no empty
// file is left behind, and since each failure returns, the file is opened only after it was
// written.
void SaveAttachmentFile(int document, const QString& fileName, int attachment) {
  try {
    const QByteArray content = attachment ? ReadAttachment(attachment) : ReadStoredDocument(document);
    if (content.isEmpty()) throw Error("Žádost nemá uložený dokument.");
    SaveFile(fileName, content);
  } catch (const Abort&) {
    ShowMsg("Nepodařilo se uložit soubor");
    return;
  } catch (const DbError& error) {
    ShowMsg("Žádost se nepodařilo najít: " + error.Text);
    return;
  } catch (const Error& error) {
    ShowMsg((attachment ? "Nepodařilo uložit jako soubor: " : "Žádost se nepodařilo uložit jako soubor: ") +
            error.Text);
    return;
  }
  OpenDocument(fileName);
}

// An empty optional means the count failed, which differs from 0. Rows without a file are counted
// too, although the window "Přílohy" leaves them out.
std::optional<int> CountAttachments(const AttachmentsOf& owner, bool showError) {
  QString sql = "select count(*) POCET from UPPRILOHA where " + AttachmentOwnerColumn(owner.OwnerKind) + " = :ID";
  QVariantMap values = { { "ID", owner.Owner } };
  if (KeepsYear(owner.OwnerKind)) {
    sql += " and UPSKR = :SKR";
    values["SKR"] = owner.Year;
  }
  try {
    return Value(sql, values, "Nepodařil se zjistit počet příloh").toInt();
  } catch (const DbError& error) {
    if (showError) ShowMsg(error.Text);
    return {};
  }
}
