/*
 * Turns listed applications into invitation letters, which are printed, previewed or stored as
 * PDFs according to the chosen action. The entry point asks for the options and hands them to a
 * run object, whose step for one application goes through the refusals, fills in the invitation,
 * tries the layout and then draws it for good. A single letter tells its result at once, while a
 * bulk run gathers errors and missing terms in member lists for the closing report. Exam terms are
 * judged by the global AdmissionParams, which must hold the application's field by then.
 */
#include "programs/applicant/admission/exam_invitations.h"

#include "common/private_folder.h"
#include "common/sql/statements.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/exam_terms.h"
#include "domain/checks/error_lines_window.h"
#include "domain/documents/signing/signing_token.h"
#include "domain/letters/dispatcher/admission_conditions.h"
#include "domain/letters/engine/letter_output.h"
#include "domain/letters/invitations/invited_exams.h"
#include "domain/letters/options/template_letter_options.h"
#include "domain/letters/print_graphics.h"
#include "domain/requests/request_rules.h"
#include "domain/rules/admission_parameters.h"
#include "domain/rules/application_result.h"
#include "domain/rules/dead_people.h"
#include "domain/services/data_boxes/data_box_checks.h"
#include "domain/services/records_service/service_gate.h"
#include "platform/house.h"
#include "programs/applicant/admission/decision_letter_storage.h"
#include "programs/applicant/admission/invitation_print_parameters.h"
#include "programs/applicant/admission/listed_applications.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// Tries the layout on the open output, where nothing is drawn.
static bool HasAllTerms(const Invitation& invitation) {
  const auto at = [&](const QString& setting) { return SameCode(setting, invitation.Faculty); };
  // At these faculties a letter may go out although none of its exams has a slot, except that a
  // doctoral one under FacultyCodeC still needs it. Elsewhere one slot is enough to pass this
  // test, and the trial printing decides the rest.
  const bool fixedTerms = (at(Settings().FacultyCodeC) && !invitation.Doctoral()) || at(Settings().FacultyCodeG) ||
                          at(Settings().FacultyCodeR);
  if (!fixedTerms && std::ranges::none_of(invitation.Exams, &InvitedExam::Slot)) return false;
  bool complete = false;
  // PrintInvitation runs here for its return value, and the number of page breaks is dropped. Take
  // opens the output before it asks.
  CountPageBreaks([&] { complete = PrintInvitation(invitation); });
  return complete;
}

// Some letters name fixed terms, whatever is left for him to be examined in.
static bool IsExemptFromTerm(Dataset& application, int term) {
  // Stays false when no counted part is held on this term, so such a term is not blanked.
  bool exempt = false;
  for (int part = 1; part <= kExamParts; ++part) {
    if (!AdmissionParams.Counted[part] || AdmissionParams.Terms[part] != term) continue;
    // One part that he must still sit keeps the term. With parts 1 and 3 on term 2 and an
    // exemption from part 1 alone, part 3 returns false here and the term stays in the letter.
    if (!IsExemptFromPart(application, part)) return false;
    exempt = true;
  }
  return exempt;
}

// In a field whose parameters are loaded.
static bool TakesTalentExam(Dataset& application) {
  for (int part = 1; part <= kExamParts; ++part) {
    if (AdmissionParams.Types[part] == 'T' && !application[QString("UZK%1UZN").arg(part)].AsFlag()) return true;
  }
  return false;
}

namespace {

// One run over the list with fixed options. The counter and the collected lists are not reset, so
// an object serves for one call of Run, and it refers to the caller's options, which must outlive
// it.
class InvitationRun {
 public:
  InvitationRun(Dataset& list, const InvitationOptions& options) : list_(list), options_(options) {}

  int Run() {
    // This also fills unverified_, which WhyNotInvited consults, so it has to precede the walk.
    // When it fails, nothing has been made yet.
    if (stores_ && !CheckDataBoxesForDocument(
                       { .DocumentType = code_, .AllRows = letter_.Bulk, .List = &list_, .Unverified = &unverified_ }))
      return 0;
    // Take passes over these applications without a message. For a single letter the set stays
    // empty, so an invitation can be made again.
    if (stores_ && letter_.Bulk) invited_ = AskWhoWasInvited(list_, code_);
    // Both languages are loaded in advance, since each application picks its own. The bool serves
    // as the index: false is 0, Czech, and true is 1, English.
    for (const bool english : { false, true })
      logos_[english] =
          LoadReportPicture({ .Faculty = CurrentFaculty, .Type = "L", .Date = letter_.Date, .English = english });
    if (!options_.StandsIn)
      signature_ = LoadReportPicture({ .Faculty = CurrentFaculty, .Type = "PD", .Date = letter_.Date });
    const bool finished = ForListedApplications(list_, letter_.Bulk, errors_, [this](Dataset& application) {
      const QString whose = letter_.Bulk ? application["UIDENT"].Text() + " - " : QString();
      try {
        return Take(application);
      } catch (const NoReferenceNumber& refusal) {
        // A missing reference number ends the whole run. Other errors cost one application, and
        // the walk goes on while the session is connected.
        return Stop(whose + refusal.Text);
      } catch (const Error& error) {
        TellOrCollect(whose + error.Text, letter_.Bulk ? &errors_ : nullptr);
        return MainSession().Connected();
      }
    });
    if (letter_.Bulk) Report(finished);
    return stored_;
  }

 private:
  // Take answers false to end the walk and true to go on. Stop and Refuse return these answers, so
  // a caller can tell the reason and leave in one statement.
  static bool Stop(const QString& why) {
    ShowMsg(why);
    ShowMsg("Akce přerušena.");
    return false;
  }
  static bool HasSubstituteTerm(Dataset& application) {
    return std::ranges::any_of(std::array{ 1, 2, 3, 4, 5 },
                               [&](int term) { return IsSubstituteTerm(application, term); });
  }
  // Silent in a bulk run, so a reason that is to reach the report must be put into errors_ or
  // withoutTerms_ before the call.
  bool Refuse(const QString& why) const {
    if (!letter_.Bulk) ShowMsg(why);
    return true;
  }

  // An empty string means that he can be invited, and the first reason found wins. Several checks
  // hold for bulk runs alone, so a letter made singly passes them.
  QString WhyNotInvited(Dataset& application) const {
    if (letter_.Bulk && dead_.contains(application["UOIDENT"].Text())) return kPersonDied;
    if (letter_.Bulk && unverified_.contains(application["UIDENT"].Text())) return kDataBoxUnverified;
    // Who wants to sit it all the same is invited alone.
    if (letter_.Bulk && IsExaminationWaived(application["UIDENT"].Text())) return "přijímací zkouška byla prominuta";
    if (letter_.Bulk && !HasSubstituteTerm(application) && IsSubstituteTermGranted(application["UIDENT"].Text()))
      return "má povolený náhradní termín, zadejte ho s označením \"NT\"";
    // The letter tells him to keep the number, since nobody can fill in the answer sheet without it.
    const bool writesTest = SameCode(Settings().FacultyCodeE, application["UFAK"].Text()) &&
                            !application["UDRUH"].Text().startsWith('D') && !options_.Parts().Talent;
    // The number is not asked for where UDRUH begins with D or where the letter invites to the
    // talent part.
    if (writesTest && application["USTCISLO"].IsNull()) return "nemá číslo přihlášky pro zkoušky, vygenerujte ho";
    return WhyUntrue({ .Code = code_, .Application = application, .Parts = options_.Parts(), .Date = letter_.Date });
  }

  // ReadInvitation comes first because the assignments after it replace parts of what it returned
  // with the options of this run.
  Invitation InvitationOf(Dataset& application, bool english) const {
    Invitation invitation = ReadInvitation(application, code_, english);
    invitation.Exams = InvitedExams(application, options_.Parts(), english);
    for (int term = 1; term <= kExamTerms; ++term) {
      // Terms count from 1 and the array from 0, so an exemption from term 2 empties Terms[1].
      if (IsExemptFromTerm(application, term)) invitation.Terms[size_t(term - 1)] = {};
    }
    invitation.AlternativeDate = options_.SubstituteOnly;
    invitation.Talent = options_.Examinations != InvitationOptions::NoTalent;
    invitation.SecondRound = options_.Round == InvitedParts::SecondRound;
    invitation.Date = letter_.Date;
    invitation.Place = english ? letter_.Place.English : letter_.Place.Czech;
    invitation.SignatoryName = options_.Signatory.Jmeno;
    invitation.SignatoryFunction = english ? options_.Signatory.FceA : options_.Signatory.Fce;
    invitation.Logo = logos_[english];
    invitation.Signature = signature_;
    invitation.BodySize = options_.FontSize;
    return invitation;
  }

  bool FetchMilitaryInvitation(const Invitation& invitation, const QString& file) const {
    // The signer and template are changed in a copy, so letter_ stays the same for the next
    // application.
    LetterOptions order = letter_;
    order.Signer = { SignerKind::Named, invitation.SignatoryName, invitation.SignatoryFunction, options_.Signatory.FceA,
                     JoinFilled({ invitation.Place, invitation.Date }, " ") };
    order.Template = { .Type = "2", .Language = invitation.English ? "ENG" : "CZE" };
    return RequestWebLetterPdf(order, { QString::number(invitation.Ident), TemplateCopy::Original, false, file });
  }

  // Returns whether the run goes on.
  bool Take(Dataset& application) {
    if (invited_.contains(application["UIDENT"].Text())) return true;
    if (IsApplicantFileElsewhere(application["USPIS"].Text()))
      return Refuse("Pozvánku nelze vytisknout.\r\nPřihláška je uzamčena pro úpravy.");
    if (options_.SubstituteOnly && !HasSubstituteTerm(application))
      return Refuse("Pozvánku nelze vytisknout.\r\nUchazeč nemá žádnou zkoušku v NT.");
    if (const QString why = WhyNotInvited(application); !why.isEmpty()) {
      if (letter_.Bulk) errors_ << application["UIDENT"].Text() + " - " + why;
      return Refuse("Pozvánku nelze vytisknout: " + why + ".");
    }
    Invitation invitation = InvitationOf(application, options_.InEnglish(application["UVYJAZYK"].Text()));
    if (options_.Parts().Talent && !TakesTalentExam(application))
      return Refuse("Pozvánku nelze vytisknout.\r\nUchazeč nemá žádnou talentovou zkoušku.");
    // The answers belong to the run and not to the storage, so what one application's storage puts
    // there is at hand for the next.
    LetterStorage storage({ application, letter_, code_, options_.Signatory }, answers_);
    if (options_.Examinations == InvitationOptions::MilitaryTalent) {  // its terms are the web application's
      const WorkFile fetched("TMP_" + application["UIDENT"].Text() + ".PDF");
      // A failed request ends the run before a document slot is opened, so nothing is stored for
      // this application.
      if (!FetchMilitaryInvitation(invitation, fetched.Path)) return false;
      storage.Open(DocumentSlot::Main, invitation.English);
      return Finish(storage, fetched.Path);
    }

    // Whatever is not printed goes through the storage, a preview included. Either way the output
    // must be open before the trial layout below.
    const bool printed = letter_.Action == LetterAction::Print;
    if (printed)
      CreateLetterPdf({ .Target = LetterTarget::Printer, .Watermark = IsSpslActiveApplicant() ? "N Á H L E D" : "" });
    else
      storage.Open(DocumentSlot::Main, invitation.English);
    // Tried before a reference number is taken, so a letter without its terms uses none up. The id
    // goes into a list of its own, which Report counts and shows.
    if (!HasAllTerms(invitation)) {
      withoutTerms_ << application["UIDENT"].Text();
      return Refuse("Pozvánku pro " + PersonNameOf(&application) +
                    " nelze vytisknout.\r\nNejsou vyplněny termíny konání.");
    }
    // Asked before a number is taken, so a letter already sent is neither numbered nor drawn
    // again.
    if (stores_ && storage.WasSent()) return true;
    // The number has to be in the invitation before the final drawing. Prints and previews are
    // drawn without taking one.
    if (stores_) invitation.ReferenceNumber = storage.TakeReferenceNumber();
    PrintInvitation(invitation);
    if (!printed) return Finish(storage, {});
    RequireWholeLetter();
    FinishLetterOutput();
    return true;
  }

  // An empty importedFile goes with a letter drawn here, while the military invitation passes its
  // fetched PDF. A preview leaves right after Store, neither counted nor handed over.
  bool Finish(LetterStorage& storage, const QString& importedFile) {
    const LetterEnd end = storage.Store({ .PadToEven = letter_.Duplex, .ImportedFile = importedFile });
    if (!stores_) return true;
    if (!letter_.Bulk) ShowMsg(end.Saved ? "Ukládání PDF dokončeno." : "Ukládání PDF přerušeno.");
    stored_ += end.Saved;
    try {
      // An error in the handover ends the run, and a letter that was saved stays counted in
      // stored_.
      storage.HandOver();
    } catch (const Error& error) {
      return Stop(error.Text);
    }
    return end.GoOn;
  }

  void Report(bool finished) const {
    QString text = finished ? "Ukládání PDF dokončeno." : "Ukládání PDF přerušeno.";
    if (stored_ == 0) text += "\r\n\r\nNebylo uloženo žádné PDF.";
    // Added when nothing else explains the empty result: no missing term, no error and no
    // interruption. In a bulk run Take skips applicants without such an exam silently.
    if (stored_ == 0 && options_.SubstituteOnly && withoutTerms_.isEmpty() && errors_.isEmpty() && finished)
      text += "\r\nNikdo z uchazečů nemá zkoušku v NT";
    if (!withoutTerms_.isEmpty())
      text += "\r\nPočet neuložených PDF z důvodu\r\nchybějícího termínu zk.: " + QString::number(withoutTerms_.size());
    if (!errors_.isEmpty()) text += "\r\n\r\nNeuloženo pro chybu:\r\n" + errors_.join("\r\n");
    ShowMsg(text);
    if (withoutTerms_.isEmpty()) return;
    ShowErrorLines({ QStringList{ "ID přihlášek, u kterých chybí termín zkoušky:" } + withoutTerms_,
                     "Nevyplněný termín zkoušky" });
  }

  Dataset& list_;
  // Members are initialised in the order of declaration: letter_ needs options_, and code_,
  // stores_ and dead_ need one of the two. Moving them apart from that order would read an unbound
  // reference.
  const InvitationOptions& options_;
  const LetterOptions& letter_ = options_.Letter;
  const QString code_ = options_.DocumentCode();
  const bool stores_ = letter_.Action == LetterAction::Pdf;
  std::array<QImage, 2> logos_;  // Czech and English
  QImage signature_;
  LetterRunAnswers answers_;
  const QSet<QString> dead_ = letter_.Bulk ? DeadPeople() : QSet<QString>();
  QSet<QString> unverified_, invited_;
  QStringList withoutTerms_, errors_;
  int stored_ = 0;
};

}  // namespace

// True for a mix of Czech with anything else, where an empty language counts as Czech. Rows with
// an empty language and ENG give true, but two foreign languages without Czech give false.
static bool HasSeveralLanguages(Dataset& list) {
  bool czech = false, other = false;
  for (int row = 0; row < list.Count(); ++row) {
    const Dataset::RowScope scope(list, row);
    (DefaultIfEmpty(list["UVYJAZYK"].Text(), "CZE") == "CZE" ? czech : other) = true;
  }
  return czech && other;
}

int MakeExamInvitations(Dataset& list, bool bulk) {
  if (!HasApplicationToPrint(list)) return 0;
  QueryRows current = ApplicationRow(list["UIDENT"].Text());
  // Set up before the options are asked for, so the output, the pin thread and the pointer are put
  // right on every way out from here, including a cancelled dialog or an exception.
  const auto end = qScopeGuard([] {
    CloseLetterOutput();
    StopAutoPinThread();
    SetScreenPointer(Pointer::Default);
  });
  const std::optional<InvitationOptions> options =
      AskInvitationPrintParams(current, bulk, bulk && HasSeveralLanguages(list));
  if (!options) return 0;
  SetScreenPointer(Pointer::Wait);
  return InvitationRun(list, *options).Run();
}
