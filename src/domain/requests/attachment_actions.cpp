// The commands of the window of incoming documents that act on the current attachment.
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/text_character_filter.h"
#include "common/text/text_functions.h"
#include "domain/applicants/document_cancelling_and_checks.h"
#include "domain/applicants/file_commands.h"
#include "domain/applicants/file_registration.h"
#include "domain/applicants/filing_documents.h"
#include "domain/applicants/other_applications.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/attachments/attachment_note.h"
#include "domain/documents/attachments/attachments.h"
#include "domain/documents/attachments/photo_from_attachment.h"
#include "domain/documents/attachments/shared_attachments.h"
#include "domain/documents/delivery/stored_documents.h"
#include "domain/requests/filing_office_return.h"
#include "domain/requests/incoming_documents.h"
#include "domain/services/records_service/document_operations.h"
#include "platform/ui/second_click.h"
#include "shell/faculty_parameters.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/rights.h"

// Describes the row on which the list stands. Commands call it before they change or reopen
// anything, since the list may then stand elsewhere. NoFile needs both signs, no stored file and
// no file type.
static ListedAttachment Listed(TFDokumenty& f) {
  Dataset& row = f.qPriloha;
  return { .Id = row["UPPID"].AsInt(),
           .OwnerKind = kAttachmentOfApplication,
           .Name = row["UPPNAZEVS"].Text(),
           .Extension = row["UPPTYPS"].Text(),
           .Type = row["UPPAPLIKACE"].Text(),
           .NoFile = row["UPPSOUBORI"].AsInt() == 0 && row["UPPTYPS"].IsNull() };
}

// The person, the faculty and the kind of application: by these the shared attachments of his
// other applications are looked for.
static SharingApplications SharingOf(Dataset& application) {
  return { application["UOIDENT"].AsInt(), application["UFAK"].Text(), application["UDRUH"].Text() };
}

// ---- what follows a change

static bool IsCompulsoryByWebTemplate(Dataset& application, const QString& type) {
  if (!GetFacultyParams(application["UFAK"].Text()).uchReUpPriloha) return false;
  const QString failure = "Nepodařilo se zjistit, zda je příloha povinná dle konfigurace příloh v šabloně přihlášky ";
  // A '*' in the template fits every value and sorts behind the exact ones, so the closest form
  // comes first. The columns weigh in the order of the sort: a form with the exact CDRUH and '*'
  // in CFST comes before one with '*' in CDRUH and the exact CFST.
  const QVariant form = Value(R"(
    select C.CTID from WCONFIG_PRIJRIZ C join WTEMPLATE_PRIJRIZ T on T.CTID = C.CTID and T.TTYP = 'P'
     where C.CFAK = :FAK and C.CDRUH in (:DRUH, '*') and C.CFST in (:FST, '*') and C.CVYJAZYK in (:JAZYK, '*')
       and C.COBOR in (:OBOR, '*')
     order by C.CDRUH desc, C.CFST desc, C.CVYJAZYK desc, C.COBOR desc)",
                              { { "FAK", application["UFAK"].Text() },
                                { "DRUH", application["UDRUH"].Text() },
                                { "FST", application["UFST"].Text() },
                                { "JAZYK", application["UVYJAZYK"].Text() },
                                { "OBOR", application["UOBOR"].Text() } },
                              failure + "(1)");
  // The field of the form is named after the type, for DSS "prilohy_DSS". If the form has no such
  // field, the maximum is null and the attachment is not compulsory.
  return !form.isNull() && Value("select max(TPOVINNY) from WTEMPLATE_PRIJRIZ_F where CTID = :FORM and TOBJECT = :TYP",
                                 { { "FORM", form }, { "TYP", "prilohy_" + type } }, failure + "(2)") == 1;
}

// What is rejected supplies nothing, though a field may ask for no attachments: then "Dodal podklady" is ticked by
// hand.
static bool MayChangeSupplied(const ApprovalChange& change) {
  // An approval can always add something. Any other value matters only where the application has
  // "Dodal podklady" set or is waiting for its recount.
  return change.NewValue == "A" ||
         !Value("select 1 from PRIHLASKA where UIDENT = :ID and 'A' in (UPODKLADY, UPODKLADYPREPOCITAT)",
                { { "ID", change.Application } })
              .isNull();
}

// Only the applicant program keeps what rests on attachments. Returns whether applications have changed.
static bool Recount(TFDokumenty& f, const ApprovalChange& change, const QString& type) {
  // The messages about the applicant's other applications come first and in every program. What
  // follows the test of RunningProgram is for the applicant program alone.
  if (!change.ApprovedElsewhere.isEmpty()) {
    ShowMsg("Společná příloha zůstává schválená jako " + Quoted(GetCodeName("TYPYPRILOH", type)) +
            " u dalších přihlášek uchazeče: " + change.ApprovedElsewhere.join(", ") +
            ".\rZkontrolujte, zda tam byla schválena správně.");
  }
  if (!change.LostElsewhere.isEmpty()) {
    ShowMsg("Společná příloha " + Quoted(GetCodeName("TYPYPRILOH", type)) +
            " už není schválená ani u dalších přihlášek uchazeče: " + change.LostElsewhere.join(", ") + ".");
  }
  if (change.NewValue == "A" && change.OthersChanged && type == "DSS") {
    if (const QString averages = AveragesElsewhere(f.ApplicationId()); !averages.isEmpty()) ShowMsg(averages);
  }
  // Must stay above the return below, since the faculty's documents are marked in every program.
  Attempt([&] { MarkDocumentsForFaculty(f.ApplicationId(), type); });
  // While the main window is editing, nothing is recounted, as the recount would change a record
  // under the user's hands.
  if (RunningProgram != 'U' || !AfterAttachments.RecountSupplied || HostMainWindow->Editing()) return false;
  // Empty means that nothing was counted, which is not the same as a count that ended with false.
  // Only a real result is shown, and at the end it is its presence that counts as a change.
  std::optional<bool> supplied;
  Attempt([&] {
    if (MayChangeSupplied(change)) supplied = AfterAttachments.RecountSupplied(f.ApplicationId());
  });
  if (supplied) f.ShowDocumentsDropped(!*supplied);
  if (change.EducationChanged) AfterAttachments.RecountResults(change.Applications);
  // The other applications are not recounted here, only marked for it. A call that gives no number
  // is taken as none marked, and the message is left out.
  const bool marked =
      change.OthersChanged && MarkSharedAttachmentRecompute(change.Sharing, type, f.ApplicationId()).value_or(0) > 0;
  if (marked) {
    ShowMsg(
        "U ostatních přihlášek se spol. přílohou je třeba přepočítat \"Dodal podklady\" (příznak pro přepočet nastaven)");
  }
  return supplied || change.EducationChanged || marked;
}

// The long list of a main window is read again only when it shows something new.
static void Refresh(TFDokumenty& f, int attachment, bool applicationsChanged = false) {
  f.Reopen(attachment);
  if (applicationsChanged) f.RefreshHost();
}

// An appeal that was granted on condition of the documents rests on them.
static bool KeepsGrantedAppeal(TFDokumenty& f, const char* verb) {
  // Asked before an approval is lost, by a change of type, cancelling, return or rejection. The
  // attachment may go if any one of these holds: the appeal has another result, "Dodal podklady"
  // is not set, the type is not compulsory, or another attachment proves the same. Otherwise the
  // user gets the reason and the command must stop.
  Dataset& application = f.Application();
  if (application["UVPRPREZKUM"].Text() != "D" || !application["UPODKLADY"].AsFlag() ||
      !f.IsCompulsory(f.Column("UPPAPLIKACE")) ||
      IsProvenByAnother(f.Column("UPPID").toInt(), f.Column("UPPAPLIKACE"), f.ApplicationId()))
    return true;
  ShowMsg(
      QString(verb) +
      " této povinné přílohy\r\nse zruší příznak \"Dodal podklady\".\r\n\r\nZrušení příznaku \"Dodal podklady\" nelze "
      "provést, protože\r\nvýsledek odvolání uchazeče je\r\n" +
      Quoted(GetCodeName("VPRP", "D")) + ".");
  return false;
}

// ---- the records service

static void FileIntoApplicantFile(TFDokumenty& f, int attachment, int request = 0) {
  Dataset& application = f.Application();
  // Both must hold, the records service running for applicants and the application having a file
  // there. Otherwise the attachment simply stays in the database.
  if (!IsSpslActiveApplicant(true) || !KeepsApplicantFile(application)) return;
  FileDocumentToApplicantFile({ .Application = application["UIDENT"].Text(),
                                .WebId = application["UWEBID"].Text(),
                                .Year = application["USKR"].Text(),
                                .Attachments = { QString::number(attachment) },
                                .RequestId = request ? QString::number(request) : QString(),
                                .AskOnFailure = true });
}

// The number and the request are passed in as they were before the cancelling, because the row may
// no longer give them.
static void TakeOutOfRecordsService(TFDokumenty& f, const ListedAttachment& attachment, const QString& number,
                                    const QString& requestOfRow) {
  if (RunningProgram != 'U' || number.isEmpty() || !IsSpslActiveApplicant(true) ||
      !IsSpslReference(QString::number(f.ApplicationId()), number))
    return;
  const SpslCase matter = ApplicantCase(f.Application());
  // Decides what is taken out. An attachment that came with a request is just one file of the
  // request's document, and the document has to stay. Without a request it is a document of its
  // own and is cancelled whole.
  QueryRows request = Rows("select ID, SPSLPODID, SPSLPODZDROJ from UZADOSTI where ID = :ID or CJZ = :CJ order by ID",
                           { { "ID", requestOfRow }, { "CJ", number } });
  SpslAnswer answer;
  // A document of type ZAPL may be filed under either word, so ZAPLIST is tried before PRILOHA.
  // For attachment 123 the second name is "PRILOHA-", the faculty and "-123", with "FILE" behind
  // it when a file is meant. The first success ends the search, and the message shows the error of
  // the last attempt.
  for (const QString& word :
       attachment.Type == "ZAPL" ? QStringList{ "ZAPLIST", "PRILOHA" } : QStringList{ "PRILOHA" }) {
    const QString id = word + '-' + CurrentFaculty + '-' + QString::number(attachment.Id);
    answer = request.Empty() ? CancelSpslDocument(matter, { id, GetZdrojTyp(kSourceAttachment) })
                             : RemoveFileFromSpslDocument({ matter.Ident, matter.Name },
                                                          { DocumentOfRequest(request, CurrentFaculty),
                                                            { id + "FILE", GetZdrojTyp(kSourceStoredFile) } });
    if (answer) return;
  }
  ShowMsg((request.Empty() ? "Nepodařilo se odstranit dokument ze spisovky.\r"
                           : "Nepodařilo se odstranit přílohu ze spisovky.\r") +
          answer.ErrorText);
}

// ---- the commands

static void AddAttachment(TFDokumenty& f) {
  Dataset& application = f.Application();
  const int id = f.ApplicationId();
  // Such a role may add attachments only to an applicant who has a request, so the test comes
  // before the dialog.
  if (HasPrivilegedAttachmentRole() &&
      Value("select count(*) from UZADOSTI where UIDENT = :ID", { { "ID", id } }).toInt() == 0)
    return void(ShowMsg("Akce bude přerušena, uchazeč nemá žádost typu \"R\"."));
  const InsertedAttachment added = InsertAttachment({ .OwnerKind = kAttachmentOfApplication,
                                                      .Owner = id,
                                                      .Year = application["USKR"].Text(),
                                                      .RequestOrApplication = id });
  if (!added) return;
  // The attachment is already stored here. Its filing comes second and stands in its own Attempt,
  // and the list is read again after it.
  Attempt([&] { FileIntoApplicantFile(f, added.Id, added.Request); });
  Refresh(f, added.Id);
}

static void ChangeType(TFDokumenty& f) {
  const ListedAttachment attachment = Listed(f);
  // Only an approved attachment supports the appeal or the recount, so for others neither the
  // question nor the change record is needed.
  const bool approved = f.Column("UPSCHVALENO") == "A";
  if (approved && !KeepsGrantedAppeal(f, "Změnou typu")) return;
  // The request is looked for by the reference number or by the key in the row. If there is none,
  // min gives null and the request is 0, as it is without the records service.
  const int request = IsSpslActiveApplicant(true)
                          ? Value("select min(ID) from UZADOSTI where CJZ = :CJ or ID = :ID",
                                  { { "CJ", f.Column("UPSPSLCJ") }, { "ID", f.Column("UPZADOST") } })
                                .toInt()
                          : 0;
  ApprovalChange change{ .Attachment = attachment.Id,
                         .Application = f.ApplicationId(),
                         .Sharing = SharingOf(f.Application()) };
  if (!ChangeAttachmentType(attachment, -request, approved ? &change : nullptr)) return;
  // The type here is the one from before the change, as the attachment was read at the start: that
  // is the type which lost its approval.
  const bool changed = approved && Recount(f, change, attachment.Type);
  Refresh(f, attachment.Id, changed);
}

static void Download(TFDokumenty& f) {
  ListedAttachment file = Listed(f);
  Dataset& application = f.Application();
  const QString name = FilterChars(application["UPRIJMENI"].Text() + ' ' + application["UJMENO"].Text(), 4, true);
  // The parts are joined by hyphens: the letter of the agenda, application 12, the filtered name,
  // type DSS, attachment 345 and the original name give "…-12-…-DSS-345-…". The two keys keep
  // files of the same name apart.
  file.Name = QStringList{ AgendaLetter(), QString::number(f.ApplicationId()), name,
                           file.Type,      QString::number(file.Id),           file.Name }
                  .join('-');
  SaveAttachmentAsFile(file);
}

static void Cancel(TFDokumenty& f) {
  // Everything that later steps need from the row is read before CancelAttachment changes it.
  const ListedAttachment attachment = Listed(f);
  const QString number = f.Column("UPSPSLCJ"), request = f.Column("UPZADOST");
  if (!KeepsGrantedAppeal(f, "Smazáním")) return;
  ApprovalChange rejection{ attachment.Id, "Z", f.ApplicationId(), SharingOf(f.Application()) };
  const bool approved = f.Column("UPSCHVALENO") == "A";
  // The rejection goes along only when the attachment was approved, for otherwise there is no
  // approval to take back.
  if (!CancelAttachment(attachment, approved ? &rejection : nullptr)) return;
  // Removing the document and sending the mail follow the cancelling and stand in separate
  // attempts, as the attachment is cancelled whatever becomes of them.
  Attempt([&] { TakeOutOfRecordsService(f, attachment, number, request); });
  Attempt([&] {
    if (IsCompulsoryByWebTemplate(f.Application(), attachment.Type) &&
        !IsProvenByAnother(attachment.Id, attachment.Type, f.ApplicationId()))  // else there is nothing to send again
      SendAttachmentCancelledMail({ f.ApplicationId(), attachment.Type, attachment.Name, number });
  });
  // Also runs for an attachment that was not approved. MayChangeSupplied then decides whether
  // "Dodal podklady" can be affected at all.
  const bool changed = Recount(f, rejection, attachment.Type);
  Refresh(f, attachment.Id, changed);
}

// Its document in the records service is named by the attachment's key, and was cancelled for good. Under a new key it
// gets another one.
static int WithNewKey(int attachment) {
  // The steps belong together: between them the key is missing or the children point to a row that
  // is gone.
  DbTransaction together;
  // The row is inserted only to get a free key and is deleted at once. For attachment 50 and new
  // key 90, row 90 comes and goes, 50 becomes 90, and its children change UPPARENT from 50 to 90.
  const int key = InsertDocumentRow("insert into UPPRILOHA (UPSTORNO) values (:MARK)", { { "MARK", "T" } }, "UPPID");
  const QVariantMap keys{ { "KEY", key }, { "ID", attachment } };
  Change("delete from UPPRILOHA where UPPID = :KEY", keys);
  // The reference number belonged to the cancelled document, so it is cleared together with the
  // change of key.
  Change("update UPPRILOHA set UPPID = :KEY, UPSPSLCJ = null where UPPID = :ID", keys);
  Change("update UPPRILOHA set UPPARENT = :KEY where UPPARENT = :ID", keys);
  together.Commit();
  return key;
}

static void RestoreCancelled(TFDokumenty& f) {
  const ListedAttachment attachment = Listed(f);
  // Read before the restoring, while the list still shows the cancelled row.
  const bool fromOffice = !f.Column("SPSLPODIDP").isEmpty();  // its document stays in the file all the time
  if (!RestoreAttachment(attachment)) return;
  // Stays the old key unless a new one is given, so that the list finds the attachment in either
  // case.
  int id = attachment.Id;
  Attempt([&] {
    if (fromOffice || !IsSpslActiveApplicant(true) || !KeepsApplicantFile(f.Application())) return;
    // The new key has to come before the filing, since the document takes its name from it.
    id = WithNewKey(id);
    FileIntoApplicantFile(f, id);
  });
  Refresh(f, id);
}

static void ReturnToOffice(TFDokumenty& f) {
  // An attachment without approval can't take anything from the appeal, so the question is left
  // out.
  if (f.Column("UPSCHVALENO") == "A" && !KeepsGrantedAppeal(f, "Vrácením")) return;
  const auto rejected = ReturnToFilingOffice(f.qPriloha, f.Application());
  // No result means that nothing was returned, and then nothing is read again. An empty list of
  // rejections is something else: the return took place, but no approval was lost.
  if (!rejected) return;
  // A return may touch attachments of several types, and each needs its own recount and messages.
  for (const auto& [type, change] : *rejected) Recount(f, change, type);
  Refresh(f, 0, true);
}

// The list then stands on the next attachment, so that the user can go through all.
static void Approve(TFDokumenty& f, const QString& value) {
  if (IsSecondClick()) return;
  const ListedAttachment attachment = Listed(f);
  const QString before = f.Column("UPSCHVALENO");
  // Only the step away from approved can harm the appeal; between "N" and "Z" nothing is asked.
  if (before == "A" && value != "A" && !KeepsGrantedAppeal(f, "Odschválením")) return;
  ApprovalChange change{ attachment.Id, value, f.ApplicationId(), SharingOf(f.Application()) };
  bool changed = false;
  // Pressing the button for the value the attachment already has stores nothing and sends no mail;
  // the list just moves on.
  if (value != before) {
    if (!SetAttachmentApproved(change)) return;
    if (value == "Z" && attachment.Type == "ZAPL") SendAttachmentRejectedMail(f.Application(), attachment.Type);
    changed = Recount(f, change, attachment.Type);
  }
  // The move must come before Listed is called again, as its key tells Refresh where the list is
  // to stand. The attachment just handled is in the constant read at the start.
  f.qPriloha.Next();
  Refresh(f, Listed(f).Id, changed);
}

static void EditNote(TFDokumenty& f) {
  if (EditAttachmentNote(f.qPriloha)) f.Reopen();
}

static void Verify(TFDokumenty& f) {
  const QString code = f.editUPOvereno.Text().trimmed();
  // Nothing is written when the code is not in the code list or equals the stored one.
  if (!CheckCodeListBinding(f.cbUPOvereno, "Ověření přílohy") || code == f.Column("UPOVERENO")) return;
  if (SetAttachmentVerified(Listed(f).Id, code, SharingOf(f.Application()))) f.Reopen();
}

static void Preview(TFDokumenty& f) {
  const TPrava& rights = CurrentRights;
  // Any one of three rights is enough; the last is limited to requests whose type begins with R. A
  // row without a file type has nothing to show.
  const bool allowed = rights.akPrichoziDok || rights.akUchPrezk >= 2 ||
                       (rights.akUchZaplatil && f.Column("TYPZADOSTI").startsWith('R'));
  if (allowed && !f.Column("UPPTYPS").isEmpty()) ShowAttachment(Listed(f).Id);
}

static void LoadPhoto(TFDokumenty& f) {
  if (!AskYesNo("Skutečně si přejete načíst vybranou fotografii do karty uchazeče", true)) return;
  Dataset& application = f.Application();
  // The main window is read again only when the photo was really stored.
  if (SavePhotoFromAttachment({ .Attachment = Listed(f).Id,
                                .Ident = f.ApplicationId(),
                                .Person = application["UOIDENT"].AsInt(),
                                .BirthNumber = application["URODC"].Text() }))
    f.RefreshHost();
}

// ---- another parent, by dragging

static bool MayBecomeParent(Dataset& rows, int dragged, int target) {
  // A negative target means that the mouse is over no row. A row that is itself a parent can't be
  // dragged, which keeps the tree at one level.
  if (target < 0 || dragged == target) return false;
  const Dataset::RowScope scope(rows, dragged);
  return rows["RODIC"].Text() != "T";
}

static void ChangeParentDocument(TFDokumenty& f, int dragged, int target) {
  // Reads a value from another row than the current one, as the dragged and the target row are
  // both needed.
  const auto read = [&](int row, const char* column) {
    const Dataset::RowScope scope(f.qPriloha, row);
    return f.qPriloha[column].Text();
  };
  const int child = read(dragged, "UPPID").toInt(), own = read(target, "UPPID").toInt();
  // Dropping on a child means its parent: if 12 lies under 10, then 7 dropped on 12 goes under 10.
  // A target without a parent is taken only if it is a parent itself; otherwise the key stays 0
  // and nothing happens.
  int parent = read(target, "UPPARENT").toInt();
  if (parent == 0 && read(target, "RODIC") == "T") parent = own;
  if (parent == 0 || parent == child || read(dragged, "UPPARENT").toInt() == parent) return;
  const QString parentName =
      Value("select UPPNAZEVS from UPPRILOHA where UPPID = :ID", { { "ID", parent } }).toString();
  if (!AskYesNo("Skutečně si přejete pro přílohu\r" + Quoted(read(dragged, "UPPNAZEVS")) +
                "\rzměnit nadřazený dokument na\r" + Quoted(parentName)))
    return;
  // Whatever lies under the moved attachment goes with it to the same parent, so no second level
  // arises.
  Change("update UPPRILOHA set UPPARENT = :PARENT where UPPID = :ID or UPPARENT = :ID",
         { { "PARENT", parent }, { "ID", child } });
  f.Reopen(child);
}

void TFDokumenty::ConnectAttachments() {
  // Wraps a command so that it does nothing on an empty list. Adding an attachment is connected
  // without it, since it must work when there is none yet.
  const auto onRow = [this](void (*action)(TFDokumenty&)) {
    return Command([this, action] {
      if (HasRow()) action(*this);
    });
  };
  bNovaPril.OnClick = Command([this] { AddAttachment(*this); });
  bZmenTyp.OnClick = onRow(ChangeType);
  bSouborDB.OnClick = onRow(Download);
  // One button does both, depending on whether the row is already cancelled.
  bZrus.OnClick = onRow([](TFDokumenty& f) { f.Column("UPSTORNO") == "T" ? RestoreCancelled(f) : Cancel(f); });
  bEditPriloha.OnClick = onRow(EditNote);
  btnFoto.OnClick = onRow(LoadPhoto);
  btnVratitNaPodat.OnClick = onRow(ReturnToOffice);
  bSchval.OnClick = onRow([](TFDokumenty& f) { Approve(f, "A"); });
  bZamitni.OnClick = onRow([](TFDokumenty& f) { Approve(f, "Z"); });
  bNevim.OnClick = onRow([](TFDokumenty& f) { Approve(f, "N"); });
  bOver.OnClick = onRow(Verify);
  gUPPriloha.OnDblClick = onRow(Preview);
  gUPPriloha.SetRowDragging(true);
  gUPPriloha.OnDragOver = [this](int from, int to) {
    return (CurrentRights.akPrichoziDok || HasPrivilegedAttachmentRole()) && MayBecomeParent(qPriloha, from, to);
  };
  // Command gives a handler for a click, so it is called here at once with no sender; dropping a
  // row thus runs in the same way as the buttons.
  gUPPriloha.OnDrop = [this](int from, int to) { Command([&] { ChangeParentDocument(*this, from, to); })(nullptr); };
}
