/*
 * Lets the user choose the new field, the day and the options of a transfer, and runs it for the
 * current study or for the listed ones. TransferToNewStudy turns away unsuitable studies and shows
 * the dialog. There Work collects the choices into one StudyTransfer, CheckChoice and
 * CheckProgramme test and complete it, and TransferCurrent or TransferListed hands it to
 * TransferOneStudy and reports the outcome. continues_ runs through all of this: it selects the
 * visible options, the fields on offer and whether mail is reported. The menu handlers refresh the
 * list only if the dialog reports a change.
 */
#include "programs/student/changes/transfer_dialog.h"

#include "common/sql/statements.h"
#include "domain/checks/error_lines_window.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_length.h"
#include "domain/validation/date_year_checks.h"
#include "platform/house.h"
#include "platform/ui/pictures.h"
#include "programs/student/bulk/listed_studies.h"
#include "programs/student/changes/field_change_dialog.h"
#include "programs/student/changes/transfer_of_one_study.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/role_reach.h"

namespace {

const QString kMailAbout = "e-mail o převodu\r\ndo nově akreditovaného studijního programu.";

struct TFObDat : FieldChangeDialog {
  UI(TLabel, LZStav, mHlaska)
  UI(TRadioGroup, rgZStav, rgZk, rgPoplatky)
  UI(TCheckBox, chbDipl, chbPublik, chbPriloh)

  explicit TFObDat(const TransferRequest& request);

 private:
  QString FindFollowUpProgramme(const QString& wanted);
  void UpdateTransferOptions();
  void btFidOborClick(TComponent*);
  bool CheckChoice(const ProgrammeKey& to);
  bool CheckProgramme(StudyTransfer& transfer);
  bool Work() override;
  bool TransferCurrent(const StudyTransfer& transfer);
  void TransferListed(const StudyTransfer& transfer);

  const bool bulk_;
  // Settled in the constructor and not changed afterwards: picking another field later does not
  // switch between a continued and a new study.
  bool continues_ = AtUniversity();  // the study goes on in a newly accredited programme
};

TFObDat::TFObDat(const TransferRequest& request)
    : FieldChangeDialog("FObDat", "Nové studium - převod"), bulk_(request.Bulk) {
  const Item copies =
      Col({ chbDipl("Zkopírovat do nového studia studentské práce"), chbPublik("Zkopírovat do nového studia publikace"),
            chbPriloh("Přesunout do nového studia přílohy") });
  Body({ LJmeno, FieldLines("Nový obor (nové studium)"), LZStav("Pokračování v rámci původního studia"),
         Row({ Fill(rgZStav("Důvod ukončení")), Fill(rgPoplatky("Přesun poplatků novému studiu")) }), rgZk("Jak zkoušky"), copies,
         mHlaska("POZOR!!!  Je-li datum změny před posledním termínem matriky,\r\nje třeba na SIMS poslat celou historii přestoupených studentů"),
         Row({ Fill(Prubeh), LPrubeh }), RunButtons() },
       520);
  LJmeno.SetText(bulk_ ? "Hromadná změna" : FStudent->LidCJmeno.Caption());
  mHlaska.SetInk(clRed);
  mHlaska.SetVisible(!AtUniversity());
  btFidObor.SetHint(btFidObor.Hint + "\r\nSoučasně s oborem se dosadí i fakulta, druh a forma studia.");
  // A follow-up given by the caller is fixed, so the user cannot pick another field.
  btFidObor.SetEnabled(request.FollowUpId.isEmpty());
  ON(btFidObor, Click);
  rgZStav.SetItems({ "Přestup dle § 54b VŠ zákona", "Přestup ze zákona = 10" });
  // Work turns index 1 into reason "K" and index 0 into "L"; reordering the two items would swap
  // the reasons.
  rgZStav.SetItemIndex(bulk_ ? 1 : 0);
  // Work casts the chosen index straight to StudyTransfer::Exams, so the items must keep the order
  // of that enumeration. The fee items below depend on StudyTransfer::Fees in the same way.
  rgZk.SetItems({ "Všechny zkoušky přesunout novému studiu", "Zkopírovat jen splněné zkoušky jako uznané",
                  "Zkoušky nechat v původním studiu", "Zkopírovat splněné jako uznané +  všechny letošní" });
  rgZk.SetItemIndex(StudyTransfer::MoveExams);
  rgPoplatky.SetItems({ "Všechny poplatky", "Jen nevyřízené", "Nechat v původním studiu" });
  // Also the value used where the group is hidden, since Work reads the index without looking at
  // visibility.
  rgPoplatky.SetItemIndex(StudyTransfer::LeaveFees);

  // A batch starts with the old field, which CheckChoice refuses, so the user has to pick one. A
  // single study gets its successor if there is one.
  const QString offered = bulk_ ? first_.Fid : FindFollowUpProgramme(request.FollowUpId);
  // A successor other than the old field makes this a continued study even where AtUniversity() is
  // false. UpdateTransferOptions must follow, because it reads the flag.
  continues_ = continues_ || offered != first_.Fid;
  eFidKod.SetText(offered);
  UpdateTransferOptions();
}

QString TFObDat::FindFollowUpProgramme(const QString& wanted) {
  // min returns one row in any case: the lowest of several successors, for example 398 out of 398
  // and 412, or null if none fits. Null becomes the old field, which the constructor understands
  // as no successor.
  const QVariant next = Value(
      "select min(FIDNASLEDNY) from ZMENASP where FIDUKONCENY = :FID and (:WANTED is null or FIDNASLEDNY = :WANTED)",
      { { "FID", first_.Fid }, { "WANTED", wanted } }, "Nelze zjistit následný SP");
  return next.isNull() ? first_.Fid : next.toString();
}

void TFObDat::UpdateTransferOptions() {
  LZStav.SetVisible(continues_);
  // These choices concern only what a new study takes over, so a continued one does not show them.
  SetVisible({ rgZStav, rgZk, chbDipl, chbPublik, chbPriloh }, !continues_);
  rgPoplatky.SetVisible(!continues_ && Settings().FeeTransferInstallations.Contains(InstallationCode));
}

void TFObDat::btFidOborClick(TComponent*) {
  // A continued study may only go to fields that ZMENASP names as successors of the old one.
  // Otherwise the list keeps doctoral kinds apart from B, M and N, the same border that
  // CheckChoice guards.
  const Where successors("KOD in (select FIDNASLEDNY from ZMENASP where FIDUKONCENY = :ENDED)",
                         { { "ENDED", first_.Fid } });
  PickField(continues_ ? successors : Where(first_.Kind.startsWith('D') ? "DRUH = 'D'" : "DRUH in ('B', 'M', 'N')"),
            !bulk_);
}

bool TFObDat::CheckChoice(const ProgrammeKey& to) {
  const auto refuse = [this](const QString& text) { return Refuse({ eObor }, text); };
  const QString kind = first_.Kind.left(1);
  // With the button disabled the user cannot enter another field, so the text then says that the
  // transfer is impossible instead of asking for one.
  if (to.Fid.isEmpty() || to.Fid == first_.Fid)
    return refuse(btFidObor.Enabled() ? "Zadejte nový obor studia" : "Nesprávný obor studia - převod nelze provést");
  if (IsBachelorOrMaster(kind) && to.Kind == "D") return refuse("Druh studia B, M, N nelze měnit na doktoranda.");
  if (kind == "D" && to.Kind != "D") return refuse("Nelze měnit druh studia z doktoranda.");
  if (to.Faculty != first_.Faculty) {
    // A batch never gets as far as the faculty question; a change of form, by contrast, is put to
    // the user in both cases.
    if (bulk_) return refuse("Nelze měnit fakultu hromadně.");
    if (!AskYesNo("V rámci změny studijního programu změníte i fakultu studia. Souhlasíte", true)) return false;
  }
  if (to.Form != first_.Form &&
      !AskYesNo("Při převodu na zvolený studijní program se změní i forma studia. Souhlasíte", true))
    return false;
  // The date is tested last but must pass here, because Work reads it from eDatum right
  // afterwards.
  return CheckFieldOfStudy({ eObor, "OBOR", true }, to, UsedFor::Students) &&
         CheckDateEdit({ eDatum, "Datum změny", true });
}

// Fills what follows from the new field.
bool TFObDat::CheckProgramme(StudyTransfer& transfer) {
  const ProgrammeKey& to = transfer.To;
  // -1 stands for an unknown length, so that the two tests below can refuse it before the lengths
  // are compared.
  const int length = GetFieldMaxLength(first_.Fid.toInt()).value_or(-1),
            newLength = GetFieldMaxLength(to.Fid.toInt()).value_or(-1);
  if (length < 0) return Refuse({ eObor }, "Nezjištěna stand. doba studia původního oboru");
  if (newLength < 0) return Refuse({ eObor }, "Nezjištěna stand. doba studia nového oboru");
  // Has to run before the comparison below, which needs the programme codes in transfer.Codes.
  if (!CheckSimsCodes(to.Fid, GetFacultyParams().pmAktSkr, AccreditedFor::Existence, transfer.Codes)) return false;
  // With the same faculty and programme codes only the length can justify a new study: 3 against 3
  // is refused, 3 against 4 is put to the user.
  if (to.Faculty == first_.Faculty && transfer.Codes.Programme == firstProgramme_ &&
      transfer.Codes.Programme2 == firstProgramme2_) {
    if (length == newLength)
      return Refuse({ eObor }, "Nemění se studijní program ani fakulta ani doba studia. Nic nedělám.");
    if (!AskYesNo("Chcete založit nové studium kvůli změně stand. doby studia", true)) return false;
  }
  const std::optional<FieldParams> params = FindFieldParams(to, UsedFor::Students, &eDatum);
  if (params) transfer.Params = *params;
  return params.has_value();
}

bool TFObDat::TransferCurrent(const StudyTransfer& transfer) {
  Dataset& listed = FStudent->QStudVyber;
  const QString name = listed["SPRIJMENI"].Text() + " " + listed["SJMENO"].Text();
  TransferOutcome outcome;
  try {
    // The choices were checked against first_ when the dialog's data was read. The row is loaded
    // again, since a change by another user in the meantime would make those checks worthless.
    if (!IsOfFirstField(ReloadListedStudy()))
      throw LeftOut{ "obor, druh, formu nebo fakultu studia mezitím změnil jiný uživatel. Otevřete převod znovu." };
    outcome = TransferOneStudy(transfer, name);
  } catch (const LeftOut& left) {
    // Both kinds of failure leave by a refusal at the date, before Changed is set, so the caller
    // does not refresh for a transfer that failed.
    return Refuse({ eDatum }, name + " - " + left.Why);
  } catch (const Error& error) {
    return Refuse({ eDatum }, name + " - " + error.Text);
  }
  QStringList said{ "Převod dokončen." };
  if (!outcome.Notes.isEmpty()) said << outcome.Notes.join("\r\n");
  if (continues_)
    said << (outcome.Mail.Sent ? "Studentovi byl odeslán " : "Studentovi se nepodařilo odeslat ") + kMailAbout;
  // The copy is mentioned only if the mail itself went out and a copy address is known.
  if (outcome.Mail.Sent && !outcome.CopyAddress.isEmpty()) {
    said << (outcome.Mail.CopySent ? "Kopie e-mailu byla odeslána" : "Kopii e-mailu se nepodařilo odeslat") +
                (" na adresu " + outcome.CopyAddress + ".");
  }
  Changed = true;
  ShowMsg(said.join("\r\n\r\n"));
  return true;
}

void TFObDat::TransferListed(const StudyTransfer& transfer) {
  QStringList notMailed, notes;
  const WalkEnd end = WalkStudies([&](Dataset& study) {
    // The checks in Work saw only first_, so their result holds for a listed study only if it has
    // the same kind, form, field and faculty.
    if (!IsOfFirstField(study)) throw Error("Končím. Student má jiný druh, FST, obor studia nebo fakultu.");
    const QString key = study["SIDENT"].Text();
    // The label's text is passed as the student's name and used again in the notes, so it must
    // show the current student by now; the constructor puts only a general caption there.
    const TransferOutcome outcome = TransferOneStudy(transfer, LJmeno.Text());
    if (!outcome.Mail.Sent && continues_) notMailed << key;
    for (const QString& note : outcome.Notes) notes << LJmeno.Text() + " (ID studia " + key + "): " + note;
  });
  QString text = end.Why == WalkEnd::Finished ? "Převod dokončen." : "Převod přerušen.";
  // Without a single finished study there is nobody to have been mailed, so the sentence is left
  // out.
  if (continues_ && end.Done > 0) {
    text += (notMailed.isEmpty() ? "\r\n\r\nPřestoupeným studentům byl odeslán "
                                 : "\r\n\r\nNěkterým přestoupeným studentům se nepodařilo odeslat ") +
            kMailAbout;
  }
  ShowBatchEnd(text, end);
  ShowErrorLines({ .Lines = notes, .Caption = "Nové studium - převod: co se ještě změnilo" });
  if (notMailed.isEmpty()) return;
  // Added only after the test for emptiness; with the heading in it the list would never be empty.
  notMailed.prepend(
      "Odeslání e-mailu o převodu do nově akreditovaného stud. programu se nepodařilo u studentů (ID studia):");
  ShowErrorLines(
      { .Lines = notMailed + QStringList{ "", "", "Vytvořeno: " + Clock().toString("dd.MM.yyyy hh:mm:ss") } });
}

bool TFObDat::Work() {
  // Taken before the checks query the database, so that WasReadSince can compare afterwards and a
  // failed read does not pass for a good answer.
  const int failures = MainSession().Failures();
  StudyTransfer transfer{ .To = Chosen(),
                          .Continues = continues_,
                          .Reason = rgZStav.ItemIndex() == 1 ? "K" : "L",
                          .OfExams = StudyTransfer::Exams(rgZk.ItemIndex()),
                          .OfFees = StudyTransfer::Fees(rgPoplatky.ItemIndex()),
                          .CopyTheses = chbDipl.Checked(),
                          .CopyPublications = chbPublik.Checked(),
                          .MoveAttachments = chbPriloh.Checked() };
  // The order counts: CheckProgramme looks up the length of the new field, which CheckChoice has
  // first made sure is filled in.
  if (!CheckChoice(transfer.To) || !CheckProgramme(transfer) || !WasReadSince(failures)) return false;
  transfer.Date = EnteredDate(eDatum).date();
  // Read once from the server, so all studies of a batch carry the same starting time.
  transfer.Started = GetServerDateTime();
  FStudent->ShowListTab();
  if (!bulk_) return TransferCurrent(transfer);
  TransferListed(transfer);
  return Changed;
}

}  // namespace

bool TransferToNewStudy(const TransferRequest& request) {
  if (const QString why = WhyOutOfReach(FStudent->CurrentKey()); !why.isEmpty()) {
    ShowMsg(why);
    return false;
  }
  // The tests below read QStud1, so the study is loaded afresh first; otherwise they could judge
  // an outdated state or kind.
  ReloadCurrentStudy();
  Dataset& study = FStudent->QStud1;
  // Only the current study is looked at here. In a batch it need not speak for the others, so the
  // state is left to the checks of each transfer.
  if (!request.Bulk && study["SSTAV"].Text() == "A") {
    ShowMsg("Převod nelze provést. Student absolvoval.");
    return false;
  }
  if (!HasNumericKind(study) && !IsDegreeOrRigorous(study["SDRUH"].AsLetter())) {
    ShowMsg("Změnu oboru zadejte v opravě studia");
    return false;
  }
  TFObDat dialog(request);
  dialog.ShowModal();
  return dialog.Changed;
}

static void MStNStuprClick(TComponent*) {
  if (HasListedStudies("Není výbrán žádný student") && TransferToNewStudy()) RefreshIfListed({ "SOBOR" });
}

static void MHromNStuprClick(TComponent*) {
  if (!HasListedStudies("Není komu měnit studijní program")) return;
  const bool faculties = Settings().TeachingPlaceQuestionInstallations.Contains(InstallationCode);
  const QString question =
      "Všichni ve filtru musí mít stejný obor, druh studia%1 + studijní stav S,O,D,R,P.\r\nOpravdu chcete změnit všem studentům ve filtru studijní program";
  if (AskYesNo(question.arg(faculties ? " a fakultu" : ""), true) && TransferToNewStudy({ .Bulk = true }))
    RefreshIfListed({ "SOBOR" });
}

static const StudentCommands commands([](TFStudent& f) {
  f.MStNStupr.OnClick = MStNStuprClick;
  f.MHromNStupr.OnClick = MHromNStuprClick;
});

// The key of the picture is that of a study.
static const Picture picture("FObDat", [](const QString& key) {
  // TFObDat reads FStudent in its constructor, so the main window's picture has to be set up
  // first; without a key it is made for study "1".
  Picture::All().at("FStudent")(key.isEmpty() ? "1" : key);
  return new TFObDat({});
});
