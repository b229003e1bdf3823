// "Stažení příloh k přihláškám": saves the attachments of the listed applications into a folder, or joined into one
// PDF.
#include <QDir>
#include <QFileInfo>

#include "common/program_kind.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_character_filter.h"
#include "domain/codelists/browsing_choice.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/attachments/attachments.h"
#include "domain/filters/batch_dialog.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "platform/pdf/pdf_document.h"
#include "platform/ui/pictures.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "shell/session_state.h"

namespace {

// Lets the user choose a folder, attachment types, a state and an interval of insertion, then
// walks the applications and stores each attachment that fits. CheckEntries reads the interval
// into since_ and until_, and Begin clears what an earlier run left. Step queries the attachments
// of one application, filters them through Wanted and passes them to SaveFileOf or to Join. A
// trouble with a single attachment becomes a line in lines_ and the walk goes on. End writes the
// joined PDF, if there is one, and shows the collected lines.
struct TFHromPriloha : BatchDialog {
  UI(TEdit, EAdresar, EOd, EDo)
  UI(TSpeedButton, BAdresar, BTyp)
  UI(TMemo, MTyp)
  UI(TRadioGroup, RGJak, RGInterval)
  UI(TComboBox, CBStav)
  UI(TLabel, LUchazec, LPocet)

  TFHromPriloha();

 private:
  // The values are the item positions of RGJak, so their order must match the texts set in the
  // constructor.
  enum How { Files, OnePdf, OneEvenPdf };
  // Wanted casts the item index of CBStav straight to this type, so a new state needs the same
  // position here and in the items of the combo box.
  enum State { Any, Approved, Rejected, Cancelled, Valid };

  void ChooseTypes();
  bool ReadInterval();
  bool CheckEntries() override;
  void Begin(ListWalk& walk) override;
  void Step(Dataset& application) override;
  void End(const WalkEnd& end) override;
  bool Wanted(Dataset& attachment) const;
  QString FolderOf(Dataset& application) const;
  bool SaveFileOf(Dataset& application, Dataset& attachment);
  bool Join(Dataset& attachment);

  // Codes picked in ChooseTypes; an empty list means no limit. MTyp merely displays them.
  QStringList types_;
  QDateTime since_, until_;  // null: all
  // Created by Join with the first PDF that can be read, so a run that finds none leaves no file
  // behind.
  std::optional<PdfDocument> joined_;
  QString person_;  // "801 - Černá Eva: "
  // Messages for the user from the whole run, each opened by person_, shown together in End.
  QStringList lines_;
};

TFHromPriloha::TFHromPriloha() : BatchDialog("FHromPriloha", "Hromadné stažení příloh") {
  Body({ Lines({ { Label("&Do adresáře:"), Row({ Fill(EAdresar), BAdresar }) },
                 { Label("Omezit na typ přílohy"), Row({ Fill(MTyp), BTyp }) },
                 { Label("Stav přílohy"), Row({ CBStav, Spring }) } }),
         Row({ Fill(RGod(" Ukládání začít ")), Fill(RGJak(" Jak stáhnout ")) }),
         Row({ RGInterval(" Interval pro stahování "), Col({ Spring, Row({ EOd, Label("do"), EDo }) }), Spring }),
         Row({ Label("Naposled zpracovaný uchazeč:"), Fill(LUchazec), Label("Počet příloh:"), LPocet }), Spring,
         Progress(), BatchButtons() },
       600);
  BAdresar.SetSymbol(Symbol::Open);
  BAdresar.SetHint("Výběr adresáře");
  BAdresar.OnClick = [this](TComponent*) {
    FolderDialog dialog;
    dialog.Folder = EAdresar.Text();
    if (dialog.Execute()) EAdresar.SetText(dialog.Folder);
  };
  BTyp.SetSymbol(Symbol::Pick);
  BTyp.SetHint("Výběr typu přílohy (multivýběr)");
  BTyp.OnClick = [this](TComponent*) { ChooseTypes(); };
  MTyp.SetReadOnly(true);
  MTyp.SetHeight(44);
  MTyp.SetText("- bez omezení -");
  MTyp.SetFieldLabel("Omezit na typ přílohy");
  RGJak.SetItems({ "Po souborech", "Do jednoho PDF", " Do jednoho PDF (sudý počet strán)" });
  RGJak.SetItemIndex(Files);
  RGInterval.SetItems({ "Stáhnout vše", "Vložené od:" });
  RGInterval.OnClick = [this](TComponent*) { SetEnabled({ EOd, EDo }, RGInterval.ItemIndex() == 1); };
  RGInterval.SetItemIndex(0);
  // Goes with item 0, "Stáhnout vše", for which ReadInterval does not look at the two dates.
  SetEnabled({ EOd, EDo }, false);
  CBStav.SetItems({ "Všechny", "Schválené", "Zamítnuté", "Zrušené", "Platné" });
  CBStav.SetItemIndex(Valid);
  CBStav.SetFieldLabel("Stav přílohy");
  for (TEdit* edit : { &EOd, &EDo }) edit->SetWidth(130);
  EOd.SetFieldLabel("Vložené od");
  EDo.SetFieldLabel("Vložené do");
  EAdresar.SetText(DocumentsDir);
  // The offered interval covers the last week and the whole of today: on 15.03.2024 it runs from
  // 08.03.2024 00:00:01 to 15.03.2024 23:59:59.
  EOd.SetText(Clock().addDays(-7).toString("dd.MM.yyyy") + " 00:00:01");
  EDo.SetText(Clock().toString("dd.MM.yyyy") + " 23:59:59");
  for (TLabel* label : { &LUchazec, &LPocet }) label->SetAccelerator(false);
}

void TFHromPriloha::ChooseTypes() {
  BrowseChoice choice{ .Table = "TYPYPRILOH", .Codes = types_ };
  // A cancelled choice leaves the former types in force.
  if (!PickCodeBrowsing(choice)) return;
  types_ = choice.Codes;
  MTyp.SetText(types_.isEmpty() ? "- bez omezení -" : types_.join(", "));
}

// ---- what is wanted

bool TFHromPriloha::ReadInterval() {
  // Cleared first, because null dates are what Wanted takes for "no interval" when everything is
  // to be downloaded.
  since_ = until_ = {};
  if (RGInterval.ItemIndex() == 0) return true;
  const auto read = [](const TEdit& edit, const char* time) {
    const QString text = edit.Text().trimmed();
    // A day typed without a time gets the default one, so "05.03.2024" in both fields means that
    // whole day, from 00:00:01 to 23:59:59. A text that cannot be parsed gives an invalid date,
    // and the check below refuses it.
    return ParseDateTime(text.contains(':') ? text : text + time).value_or(QDateTime());
  };
  since_ = read(EOd, " 00:00:01");
  until_ = read(EDo, " 23:59:59");
  return since_.isValid() && until_.isValid();
}

bool TFHromPriloha::CheckEntries() {
  const QString folder = EAdresar.Text().trimmed();
  if (folder.isEmpty())
    return !ShowMsgAndFocus(EAdresar, "Požadované soubory nelze uložit, není zadaná cesta pro uložení");
  // The chosen folder itself must exist already; only the subfolders of applicants are created, in
  // FolderOf.
  if (!QFileInfo(folder).isDir()) return !ShowMsgAndFocus(EAdresar, "Zadaný adresář neexistuje.");
  // ReadInterval does more than check: it fills since_ and until_, on which Wanted depends during
  // the walk.
  return ReadInterval() || !ShowMsgAndFocus(EOd, "Špatně nastavený interval od/do pro stahování");
}

bool TFHromPriloha::Wanted(Dataset& attachment) const {
  if (!types_.isEmpty() && !types_.contains(attachment["UPPAPLIKACE"].Text())) return false;
  const QDateTime inserted = attachment["UPPDVLOZENI"].AsDate();
  // Testing since_ is enough, as ReadInterval accepts both dates or neither. Both bounds belong to
  // the interval, and an attachment without a date of insertion never fits one.
  if (since_.isValid() && (!inserted.isValid() || inserted < since_ || inserted > until_)) return false;
  const QString approval = attachment["UPSCHVALENO"].Text(), cancelled = attachment["UPSTORNO"].Text();
  // The query in Step turns a missing UPSCHVALENO into "N", so such an attachment passes as Valid
  // as long as UPSTORNO is empty.
  switch (State(CBStav.ItemIndex())) {
    case Approved:
      return approval == "A";
    case Rejected:
      return approval == "Z" && cancelled != "T";
    case Cancelled:
      return cancelled == "T";
    case Valid:
      return cancelled.isEmpty() && IsOneOf(approval, "AN");
    case Any:
      break;
  }
  return true;
}

// ---- the work

static QString NameOf(Dataset& application) {
  return (application["UPRIJMENI"].Text() + ' ' + application["UJMENO"].Text()).trimmed();
}

// For names of files and folders; messages and labels keep the unfiltered NameOf.
static QString PlainNameOf(Dataset& application) { return FilterChars(NameOf(application), 4, true).trimmed(); }

QString TFHromPriloha::FolderOf(Dataset& application) const {
  const QDir folder(EAdresar.Text().trimmed());
  // Only the faculty named in the settings gets a subfolder for each applicant, such as "801_"
  // followed by the filtered name. For the others all files land side by side in the chosen
  // folder.
  if (!SameCode(Settings().AttachmentFolderFaculty, CurrentFaculty)) return folder.path();
  const QString name = application["UIDENT"].Text() + "_" + PlainNameOf(application);
  // mkpath also succeeds when the folder is there, so further attachments and repeated runs reuse
  // it.
  if (!folder.mkpath(name)) throw Error("Nepodařilo se vytvořit adresář " + folder.filePath(name));
  return folder.filePath(name);
}

bool TFHromPriloha::SaveFileOf(Dataset& application, Dataset& attachment) {
  const bool byBirthNumber = AtInstallation(Settings().BirthNumberFileInstallation);
  const QString id = application["UIDENT"].Text();
  // With the birth number, all attachments of one application get the same name, hence
  // NumberedName below. The other form contains UPPID, which tells apart two attachments of the
  // same type and caption.
  const QString name = byBirthNumber ? application["URODC"].Text() + "_" + id
                                     : QStringList{ QString(AgendaLetter()),    id,
                                                    PlainNameOf(application),   attachment["UPPAPLIKACE"].Text(),
                                                    attachment["UPPID"].Text(), attachment["UPPNAZEVS"].Text() }
                                           .join('-');
  QStringList errors;
  SaveAttachmentAsFile({ .Id = attachment["UPPID"].AsInt(),
                         .OwnerKind = kAttachmentOfApplication,
                         .Name = name,
                         .Extension = attachment["UPPTYPS"].Text(),
                         .Type = attachment["UPPAPLIKACE"].Text() },
                       { .Folder = FolderOf(application), .NumberedName = byBirthNumber, .Errors = &errors });
  for (const QString& error : errors) lines_ << person_ + error;
  return true;
}

bool TFHromPriloha::Join(Dataset& attachment) {
  const QString type = attachment["UPPTYPS"].Text().toUpper(), kind = attachment["UPPAPLIKACE"].Text();
  if (type != "PDF") {
    lines_ << person_ + "nepovolený typ souboru " + type;
    return false;
  }
  try {
    PdfDocument document = PdfDocument::Read(ReadAttachment(attachment["UPPID"].AsInt()));
    // Comes after the reading, so that an unreadable first file does not create an empty PDF.
    if (!joined_) joined_.emplace();
    const int before = joined_->PageCount();
    joined_->AppendPages(document);
    // Each document is padded by itself, so the next one starts on an odd page. With 4 pages
    // before and 3 added, 7 - 4 is odd and the total is padded to 8.
    if (RGJak.ItemIndex() == OneEvenPdf && (joined_->PageCount() - before) % 2) joined_->PadToEven();
    // A signature does not survive the copying of pages into another PDF. The document is still
    // joined and counted; the user is just told.
    if (document.Signed()) lines_ << person_ + "ztráta podpisu pro soubor " + kind;
    return true;
  } catch (const Error& error) {
    // One unreadable file costs a line in the final message, not the rest of the walk.
    lines_ << person_ + "nepodařilo se načíst soubor " + kind + ": " + error.Text;
  } catch (const Abort&) {
    lines_ << person_ + "nepodařilo se načíst soubor " + kind;
  }
  return false;
}

void TFHromPriloha::Begin(ListWalk& walk) {
  walk.InTransaction = false;
  walk.Name = NameOf;
  // The window can start another run; lines or pages of the former one must not get into it.
  lines_.clear();
  joined_.reset();
  for (TLabel* label : { &LUchazec, &LPocet }) label->SetText({});
}

void TFHromPriloha::Step(Dataset& application) {
  person_ = application["UIDENT"].Text() + " - " + NameOf(application) + ": ";
  int taken = 0;
  const QString ofRole = CurrentRights.UFiltr[tbUPPRILOHA];  // as in the list of incoming documents
  // Takes only attachments with content, in the row or in the storage. The filter of the role
  // stands in brackets, so that an "or" in it cannot widen the other conditions. The order by
  // UPPID is also the order of the documents in the joined PDF.
  for (Dataset& attachment :
       Rows(R"(
        select UPPID, UPPAPLIKACE, UPPNAZEVS, UPPTYPS, UPPDVLOZENI, nvl(UPSCHVALENO, 'N') UPSCHVALENO, UPSTORNO
          from UPPRILOHA
         where UPUIDENT = :ID and UPSKR = :SKR and (UPPSOUBOR is not null or UPULOZISTEID is not null))" +
                (ofRole.isEmpty() ? QString() : " and (" + PrepareSql(ofRole) + ")") + " order by UPPID",
            { { "ID", application["UIDENT"].Value() }, { "SKR", application["USKR"].Value() } })) {
    if (Wanted(attachment))
      taken += RGJak.ItemIndex() == Files ? SaveFileOf(application, attachment) : Join(attachment);
  }
  LUchazec.SetText(NameOf(application));
  LPocet.SetText(QString::number(taken));
}

void TFHromPriloha::End(const WalkEnd& end) {
  QStringList lines = lines_ + end.Faults;
  // Runs after a stopped walk as well, so the PDF then holds what was joined until that moment. On
  // 15.03.2024 it is called prilohy_20240315.PDF.
  if (joined_) {
    const QString path = QDir(EAdresar.Text().trimmed()).filePath("prilohy_" + Clock().toString("yyyyMMdd") + ".PDF");
    joined_->Save(path);
    joined_.reset();
    // The path goes before the messages, where a long list of them cannot hide it.
    lines = QStringList{ "Byl vytvořen souhrny soubor", path, "" } + lines;
  }
  if (end.Why == WalkEnd::Stopped) lines << "Akce přerušena užívatelem";
  lines.isEmpty() ? ShowMsg("Akce stahování ukončena")
                  : ShowMsg(lines.join("\r\n"), { .Alignment = Align::Left, .AsMemo = true });
}

}  // namespace

static const ApplicantCommands commands([](TFUchazec& f) {
  f.MHromPriloha.OnClick = WithApplication(
      [](TFUchazec&) {
        TFHromPriloha window;
        window.Prepare();
        window.ShowModal();
      },
      "Není vybrán žádný uchazeč pro uložení příloh");
});

static const ApplicantPicture picture("FHromPriloha", [](TFUchazec&) {
  // Created on the heap because the window is handed to the caller and must outlive this function,
  // unlike the modal one above.
  auto* window = new TFHromPriloha;
  window->Prepare();
  return window;
});
