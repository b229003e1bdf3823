/*
 * Lays out the attachments page of the student window and connects its buttons to the row on which
 * QPriloha stands. Handlers that need a row go through onAttachment, which does nothing while the
 * query is closed or empty, so Listed and the actions read the fields without checking again.
 * Listed turns the row into a plain value for the attachment functions; after a change, Reopen
 * reads the list again for the current study and names the attachment to stand on. Approval goes
 * further: it may also reach the student's application and moves on to the next row.
 */
#include "programs/student/tabs/attachments_tab.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/text_character_filter.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/documents/attachments/attachment_approval.h"
#include "domain/documents/attachments/attachments.h"
#include "domain/documents/attachments/photo_from_attachment.h"
#include "domain/documents/attachments/shared_attachments.h"
#include "domain/letters/dispatcher/letters_dispatcher.h"
#include "platform/ui/second_click.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "shell/message_window.h"
#include "shell/rights.h"
#include "shell/session_state.h"

AttachmentsTab::AttachmentsTab() {
  bSchval.SetHint("Schválit");
  bZamitni.SetHint("Zamítnout");
  bNevim.SetHint("Nerozhodnuto");
  gPriloha.SetDataSource(&dsPriloha);
  gPriloha.AddColumn("UPPNAZEVS", "Název souboru", 230);
  gPriloha.AddColumn("UPPTYPS", "Typ soub.", 70);
  gPriloha.AddColumn("NAZEV", "Typ přílohy", 190);
  gPriloha.AddColumn("UPSKR", "Ak. rok", 56, Align::Center);
  gPriloha.AddColumn("SCHVALENO", "Schvál.", 56, Align::Center);
  gPriloha.AddColumn("UPKDOSCHVALIL2", "Schválil", 120);
  gPriloha.AddColumn("OVERENO", "Ověř.", 56);
  gPriloha.AddColumn("UPKDOOVERIL2", "Ověřil", 120);
  gPriloha.AddColumn("UPPDVLOZENI", "Vloženo", 130, Align::Center);
  gPriloha.AddColumn("UPPKDOVLOZIL2", "Vložil", 110);
  gPriloha.AddColumn("UPSPSLCJ", "ČJ SPSL", 110);
  gPriloha.AddColumn("UPDPLATIDO", "Platnost př.", 90, Align::Center);
  QPriloha.ReadOnly = true;
  editUPOvereno.SetMaxLength(2);
  bTiskDolozilPril.SetHint("Vytiskne PDF potvrzení o doložení daného typu přílohy");
  // OnCellStyle reads its colours back from these two shapes, so a colour changed here changes the
  // grid as well.
  SetLegend({ { shLegPriloha01, clSilver, "Zrušená" }, { shLegPriloha02, Color::Rgb(166, 166, 210), "Vadná" } });
}

Item AttachmentsTab::AttachmentsPage() {
  return In(tsPriloha("Přílohy"), { In(sbPriloha, { Fill(In(pPrilohy, {
    In(PanelFTpriloha, { Row({ Label("Filtr:"), LPrilohaF, Label("Třídění:"), LPrilohaT, Spring }) }),
    Fill(gPriloha),
    In(pPrilohyDole, {
      Flow({ bNovaPril("Nová"), bZmenTyp("Změna typu"), bSouborDB("Stáhnout soubor"), bZrus("Zrušit / Obnovit"),
             bFoto("Načíst foto"), bTiskDolozilPril("Potvrzení") }),
      Row({ In(gbSchvaleni("Schválení přílohy"), { Row({ bSchval("Schválit"), bZamitni("Zamítnout"), bNevim("Neurčeno") }) }),
            In(gbOvereni("Ověření přílohy"),
               { Row({ LUPOvereno("Ověřeno"), Coded(editUPOvereno, cbUPOvereno), bOver("Nastavit ověření") }) }),
               Spring }) }),
    In(pLegPriloha, { Legend({ Label("Barvy:"), shLegPriloha01, shLegPriloha02 }) }) })) }) });
}

static bool HasAttachment(TFStudent& f) { return f.QPriloha.Active() && !f.QPriloha.Empty(); }

static ListedAttachment Listed(TFStudent& f) {
  Dataset& row = f.QPriloha;
  // NoFile needs both conditions: a row with UPPSOUBORI 0 but a type such as "pdf" still counts as
  // having a file.
  return { .Id = row["UPPID"].AsInt(),
           .OwnerKind = kAttachmentOfStudy,
           .Name = row["UPPNAZEVS"].Text(),
           .Extension = row["UPPTYPS"].Text(),
           .Type = row["UPPAPLIKACE"].Text(),
           .NoFile = row["UPPSOUBORI"].AsInt() == 0 && row["UPPTYPS"].IsNull() };
}

static void Reopen(TFStudent& f, int attachment) { OpenAttachmentsQuery(f.CurrentKey().toInt(), attachment); }

static void Download(TFStudent& f) {
  ListedAttachment file = Listed(f);
  const QString student = FilterChars(f.QStudVyber["SPRIJMENI"].Text() + " " + f.QStudVyber["SJMENO"].Text(), 4, true);
  // Only this copy is renamed, the row keeps its name. For study 1234, attachment 56 and a file
  // called "scan", the name has 1234 as its second part and ends in "-56-scan".
  file.Name =
      QStringList{ AgendaLetter(), f.CurrentKey(), student, file.Type, QString::number(file.Id), file.Name }.join('-');
  SaveAttachmentAsFile(file);
}

static void CancelOrRestore(TFStudent& f) {
  const ListedAttachment attachment = Listed(f);
  const QString state = f.QPriloha["UPSTORNO"].Text();
  // "V" can be neither cancelled nor restored here. Of the other states, "T" is restored and the
  // rest are cancelled.
  if (state == "V") return;
  ApprovalChange rejection{ .Attachment = attachment.Id };
  const bool approved = f.QPriloha["UPSCHVALENO"].Text() == "A";
  // The approval change goes along only if the row was approved; otherwise null tells
  // CancelAttachment that there is none. The pointer is to a local, valid just for this call.
  if (state == "T" ? RestoreAttachment(attachment) : CancelAttachment(attachment, approved ? &rejection : nullptr))
    Reopen(f, attachment.Id);
}

// It may be what he still owes for his admission.
static ApprovalChange ApprovalOf(TFStudent& f, const QString& value) {
  ApprovalChange change{ .Attachment = Listed(f).Id, .NewValue = value };
  // Refused and undecided attachments leave Application unset, so the admission office is not told
  // about them.
  if (value != "A") return change;
  const Field& application = f.QPriloha["UPUIDENT"];
  const bool addedHere = application.IsNull();
  // An attachment without UPUIDENT was added to the study, so the application is sought by the
  // study's key; otherwise the attachment names its application itself. The nvl matters: a null
  // UPRIJAT compared with 'A' would be neither true nor false, and the undecided application would
  // drop out.
  QueryRows owing = Rows(QString("select UIDENT, UDRUH from PRIHLASKA where nvl(UPRIJAT, 'N') <> 'A' and %1 = :ID")
                             .arg(addedHere ? "USIDENT" : "UIDENT"),
                         { { "ID", addedHere ? QVariant(f.CurrentKey().toInt()) : application.Value() } });
  if (owing.Empty()) return change;
  change.Application = owing["UIDENT"].AsInt();
  change.Sharing.StudyKind = owing["UDRUH"].Text();
  return change;
}

// One that was added here goes to his application, too, where it is awaited.
static void TellAdmissionOffice(const ApprovalChange& approved, const QString& type) {
  if (approved.Application == 0 || !MarkDocumentsForFaculty(approved.Application, type)) return;
  // The condition on UPUIDENT keeps an attachment that already belongs to an application as it is.
  Change(R"(
    update UPPRILOHA set UPUIDENT = :APPLICATION, UPSKR = (select USKR from PRIHLASKA where UIDENT = :APPLICATION)
     where UPPID = :ID and UPUIDENT is null)",
         { { "APPLICATION", approved.Application }, { "ID", approved.Attachment } });
}

// The list then stands on the next attachment, so that the user can go through all.
static void Decide(TFStudent& f, const QString& value) {
  // Each decision moves the list on, so the second half of a double click would otherwise decide
  // the next attachment too.
  if (IsSecondClick()) return;
  const ListedAttachment attachment = Listed(f);
  // Pressing the button for the value already set writes nothing and sends no second mail; it just
  // moves on.
  if (value != f.QPriloha["UPSCHVALENO"].Text()) {
    ApprovalChange change = ApprovalOf(f, value);
    // When the approval is not stored, the list stays on this attachment and nobody is notified.
    if (!SetAttachmentApproved(change)) return;
    // Runs after the approval has been stored, because it passes on a decision that must already
    // hold.
    Attempt([&] { TellAdmissionOffice(change, attachment.Type); });
    if (value == "Z") SendAttachmentRejectedMail(f.QStud1, attachment.Type);
  }
  // The move must come before Reopen, which needs the id of the row to stand on afterwards.
  f.QPriloha.Next();
  Reopen(f, Listed(f).Id);
}

static void Verify(TFStudent& f) {
  const QString code = f.editUPOvereno.Text().trimmed();
  // The code must pass the check of the code list first; one equal to the stored code is then not
  // written again.
  if (!CheckCodeListBinding(f.cbUPOvereno, "Ověřeno") || code == f.QPriloha["UPOVERENO"].Text()) return;
  if (SetAttachmentVerified(Listed(f).Id, code)) Reopen(f, Listed(f).Id);
}

static void LoadPhoto(TFStudent& f) {
  if (!AskYesNo("Skutečně si přejete načíst vybranou fotografii do karty studenta", true)) return;
  // The picture comes from the attachment row, while the person's identifiers come from the row of
  // QStudVyber.
  SavePhotoFromAttachment({ .Attachment = Listed(f).Id,
                            .Ident = f.CurrentKey().toInt(),
                            .Person = f.QStudVyber["SOIDENT"].AsInt(),
                            .BirthNumber = f.QStudVyber["SRODC"].Text() });
}

// The parameter is unused and serves only to fit the signature that onAttachment expects.
static void PrintAttachmentConfirmation(TFStudent&) { HromadnePIS({ .Code = "2_SLPO" }); }

static const StudentCommands commands([](TFStudent& f) {
  // The action is captured by copy because the handler outlives this call. The row is checked at
  // each click, not when the handler is connected.
  const auto onAttachment = [&f](const std::function<void(TFStudent&)>& action) -> Event {
    return [&f, action](TComponent*) {
      if (HasAttachment(f)) action(f);
    };
  };
  // Not wrapped in onAttachment, since the first attachment has to be added while the list is
  // still empty.
  f.bNovaPril.OnClick = [&f](TComponent*) {
    if (f.CurrentKey().isEmpty()) return;
    const InsertedAttachment added =
        InsertAttachment({ .OwnerKind = kAttachmentOfStudy, .Owner = f.CurrentKey().toInt() });
    if (added) Reopen(f, added.Id);
  };
  f.bZmenTyp.OnClick = onAttachment([](TFStudent& window) {
    if (ChangeAttachmentType(Listed(window))) Reopen(window, Listed(window).Id);
  });
  f.bSouborDB.OnClick = onAttachment(Download);
  f.bZrus.OnClick = onAttachment(CancelOrRestore);
  f.bSchval.OnClick = onAttachment([](TFStudent& window) { Decide(window, "A"); });
  f.bZamitni.OnClick = onAttachment([](TFStudent& window) { Decide(window, "Z"); });
  f.bNevim.OnClick = onAttachment([](TFStudent& window) { Decide(window, "N"); });
  f.bOver.OnClick = onAttachment(Verify);
  f.bFoto.OnClick = onAttachment(LoadPhoto);
  f.bTiskDolozilPril.OnClick = onAttachment(PrintAttachmentConfirmation);
  // Without the right to write to tbSTUD, or on a row without a file type, the double click does
  // nothing.
  f.gPriloha.OnDblClick = onAttachment([](TFStudent& window) {
    if (CurrentRights.MayWrite(tbSTUD) && !window.QPriloha["UPPTYPS"].IsNull()) ShowAttachment(Listed(window).Id);
  });
  // The field is ignored, so the colour applies across the whole row; other states keep the grid's
  // own ground.
  f.gPriloha.OnCellStyle = [&f](Field&, CellStyle& style) {
    const QString state = f.QPriloha["UPSTORNO"].Text();
    if (state == "T") style.Ground = f.shLegPriloha01.Ground();
    if (state == "V") style.Ground = f.shLegPriloha02.Ground();
  };
  f.gPriloha.OnCellHint = [&f](Field& field) {
    return field.Name == "UPPNAZEVS" ? AttachmentSizeHint(f.QPriloha) : QString();
  };
});
