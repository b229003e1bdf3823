/*
 * Makes the letters that close an admission procedure, for one application or for a whole list,
 * and either stores them as documents or shows them in a watermarked preview.
 * MakeDecisionLetters() lets the user choose the options, asks the questions that could still stop
 * the run, and hands over to DecisionRun. There Take() settles the date, code, signatory and facts
 * of one application, drops those that must not get a letter, and passes the rest to
 * AddToPreview() or Store(), which draw through the same DrawCopy(). Faults and counts gather in
 * the run object and are told at its end. The order in Take() and Store() matters, since later
 * steps read what earlier ones loaded or wrote.
 */
#include "programs/applicant/admission/closing_letters.h"

#include "common/private_folder.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/appeals/decision_data_dialog.h"
#include "domain/applicants/admission_finality.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/exam_summary.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/delivery_files.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/signing/signing_token.h"
#include "domain/letters/admission/installation_b_decision.h"
#include "domain/letters/admission/installation_c_decision.h"
#include "domain/letters/admission/receipt_and_waiver.h"
#include "domain/letters/admission/result_notification.h"
#include "domain/letters/dispatcher/admission_conditions.h"
#include "domain/letters/engine/letter_wording.h"
#include "domain/letters/options/letter_signers.h"
#include "domain/letters/print_graphics.h"
#include "domain/letters/student/study_contract.h"
#include "domain/rules/accreditation.h"
#include "domain/rules/admission_parameters.h"
#include "domain/rules/admission_result_codes.h"
#include "domain/rules/application_result.h"
#include "domain/rules/dead_people.h"
#include "domain/services/data_boxes/data_box_checks.h"
#include "domain/services/data_boxes/data_box_register.h"
#include "domain/services/records_service/service_gate.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "programs/applicant/admission/decision_letter_storage.h"
#include "programs/applicant/admission/decision_obstacles.h"
#include "programs/applicant/admission/half_field_ranking.h"
#include "programs/applicant/admission/listed_applications.h"
#include "programs/applicant/admission/questions_about_documents.h"
#include "programs/applicant/admission/questions_about_points.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// The position is the meaning: SkipReason() returns it, skipped_ counts by it and Skipped() looks
// the text up again. A new reason belongs at the end, or the numbers in the code have to move with
// it.
static const QStringList kSkipReasons = {
  "je zrušené rozhodnutí děkana", "nejedná se o doplňovací říz.", "je podané odvolání",
  "nejedná se o odvolání",        "odvolání bez výsledku",        "k výsledku 90 zatím nelze tisknout rozhodnutí"
};
// SkipReason() does not return this one; Eligible() counts it itself.
constexpr int kWithoutResult = 5;

// The place in kSkipReasons; -1 = the application gets this kind of decision.
static int SkipReason(Dataset& application, DecisionKind kind) {
  // Only the first character of the review result counts, and "X" stands for none, so that the
  // tests below need no special case for an empty value.
  const QString review = DefaultIfEmpty(application["UVPRPREZKUM"].Text().left(1), "X");
  if (kind == DecisionKind::FirstInstance) return IsOneOf(review, "MPZ") ? 0 : -1;
  // No result of the supplementary round gives 1, and a review of D, P or R gives 2. A
  // supplementary result with no review gives -1, so the letter is made.
  if (kind == DecisionKind::Supplementary)
    return DefaultIfEmpty(application["UVPRDOPLNOVACI"].Text(), "X") == "X" ? 1 : IsOneOf(review, "DPR") ? 2 : -1;
  // A review at the university needs the result D; elsewhere any result will do. With P at the
  // university and the appeal marked, the code falls through to 4, which is why Skipped() adds "D"
  // to that text there.
  if (review != "X" && (review == "D" || !AtUniversity())) return -1;
  return application["UPREZKUM"].AsFlag() ? 4 : 3;
}

// The fifth term is that of the enrolment, unless an examination takes it.
static EnrolmentAppointment EnrolmentOf(Dataset& application, bool english) {
  const QString room = application["UMIS5"].Text(), building = application["UBUD5"].Text();
  // AdmissionParams must already belong to this application; Take() loads them before anything is
  // drawn. If one of the eight parts of the examination uses the fifth term, its time and room are
  // not those of the enrolment.
  for (int part = 1; part <= 8; ++part) {
    if (AdmissionParams.Terms[part] == 5) return {};
  }
  // A time without a room, or a room without a time, is no appointment. The building may be
  // missing.
  if (room.isEmpty() || application["UDAT5"].IsNull()) return {};
  const auto nameOf = english ? GetCodeNameEn : GetCodeName;
  const QDateTime when = application["UDAT5"].AsDate();
  // For 3 June 2024 at 14:30 the Czech letter gets "3.6.2024*14:30" and the English one
  // "03.06.2024*2.30#pm".
  return { QLocale::c().toString(when, english ? "dd.MM.yyyy*h.mm#ap" : "d.M.yyyy*H:mm"),
           Settings().FullPlaceNameFaculties.Contains(application["UFAK"].Text())
               ? nameOf("MISTN", room)
               : GetCodeListColumn("MISTN", room, "ZKRATKA"),
           building.isEmpty() ? building : nameOf("BUDOVA", building) };
}

namespace {

// Adds what is known only on the way: Take() fills in the signatory, and Store() the reference
// number, just before the letter is drawn.
struct Decision : PlannedDecision {
  QString ReferenceNumber = {};
  TUdaje Signatory = {};
};

class DecisionRun {
 public:
  // The list and the options are kept as references and must outlive the run. An object serves for
  // one Run(), because its counts are not reset.
  DecisionRun(Dataset& list, const DecisionOptions& options) : list_(list), options_(options) {}

  int Run() {
    if (!preview_) IsSpslActive(CurrentFaculty, true);  // an announced outage ends the run before its first letter
    // The codes are picked by the number of the DecisionKind, as the columns in DateColumn() are,
    // so both arrays have to follow the order of that enumeration.
    if (!preview_ && letter_.Bulk && options_.InviteToEnrol)
      invited_ = AskWhoWasInvited(list_, std::array{ "POZVZAP", "POZVZAPD", "POZVZAP2" }[int(options_.Kind)]);
    // Loaded once for the run, in both languages. With a letterhead, or at installation B, the
    // loop ends at once and both pictures stay empty.
    for (const bool english : { false, true }) {
      if (AtInstallation(Settings().InstallationB) || options_.Letterhead) break;
      logos_[english] =
          LoadReportPicture({ .Faculty = CurrentFaculty, .Type = "L", .Date = letter_.Date, .English = english });
    }
    try {
      // Take() ends the walk by returning false. If it throws, finished_ keeps its false, and the
      // report then says that the run was interrupted.
      finished_ = ForListedApplications(list_, letter_.Bulk, errors_,
                                        [this](Dataset& application) { return Take(application); });
    } catch (const Abort&) {
      // The user knows why.
    } catch (const Error& error) {
      ShowMsg("Tisk rozhodnutí (chyba): " + error.Text);
      // A preview that failed is not shown. When letters are being stored the report still
      // follows, because those made before the error exist and have to be counted.
      if (preview_) return 0;
    }
    if (preview_)
      ShowPreview();
    else
      Report();
    return stored_;
  }

 private:
  const char* DateColumn() const {
    return std::array{ "UDROZH", "UDVPRDOPLNOVACI", "UDVPRPREZKUM" }[int(options_.Kind)];
  }
  bool Signed() const { return !letter_.KeyFile.isEmpty() || TokenSlot != kNoToken || SigningMode == kSeal; }

  bool Eligible(const Decision& decision) {
    Dataset& application = decision.Application;
    // Each refusal leaves its trace in one of three places: errors_ for a line of its own,
    // skipped_ for a count, whyNone_ for the end of the closing sentence. The last must be emptied
    // here, or it would speak of the application before.
    whyNone_.clear();
    if (IsApplicantFileElsewhere(application["USPIS"].Text())) return false;
    if (letter_.Bulk && dead_.contains(application["UOIDENT"].Text())) {
      errors_ << application["UIDENT"].Text() + " - " + kPersonDied;
      return false;
    }
    // A stopped procedure does not wait for a result, so this test passes over it.
    if (!application["UZASTAVENEPRIJRIZ"].AsFlag() && IsTooEarlyToDecide(application)) {
      const QString why =
          "K výsledku přijímacího řízení " + application["UVPR"].Text() + " nelze ZATÍM tisknout rozhodnutí";
      if (IsDebugAccount()) ShowMsg(why);
      whyNone_ = ". " + why;
      // For the list, too: a faculty that has entered no day for them would never refuse who did not come.
      const bool awaitsDay = application["UVPR"].Text() == "90" && options_.Kind == DecisionKind::FirstInstance &&
                             !AtInstallation(Settings().InstallationC);  // which refuses nobody here
      // Counted just for a list. For a single application whyNone_ says the same in words.
      if (letter_.Bulk && awaitsDay && !decision.IsInvitation()) ++skipped_[kWithoutResult];
      return false;
    }
    if (const int reason = SkipReason(application, options_.Kind); reason >= 0) {
      ++skipped_[reason];
      whyNone_ = ", pravděpodobně není správně nastaveno \"Rozhodnutí o odvolání\"";
      return false;
    }
    const QString why = WhyUntrue({ .Code = decision.Code, .Application = application, .Date = decision.Date });
    if (!why.isEmpty()) errors_ << application["UIDENT"].Text() + " - " + why;
    return why.isEmpty();
  }

  // Whoever has a data box must get a signed document.
  bool PassesDataBoxCheck(const QString& code) {
    // The check is handed the whole list, so once for each document code is enough. The code is
    // noted before the check, so the user does not meet the same question at the next application.
    if (!options_.CheckDataBoxes || !IsSpslActiveApplicant() || checkedCodes_.contains(code)) return true;
    checkedCodes_ << code;
    QString boxes;
    if (CheckDataBoxesForDocument({ code, letter_.Bulk, true, &list_ }, &boxes)) return true;
    if (boxes.isEmpty()) return false;
    // Data boxes that were found stand in the way only of an unsigned letter that is to be stored.
    // Otherwise the run stops with this message, and told_ keeps Report() from adding another.
    if (Signed() || preview_) return true;
    told_ = ShowMsg(
        "Generování bude přerušeno, byly nalezeny platné DS, nebo DS určené k verifikaci.\r\nJe nutné zaškrtnout volbu \"Elektronický podpis\", případně zkontrolovat token, pokud je volba nepřístupná.\r\n\r\n" +
        boxes);
    return false;
  }

  bool Accredited(const Decision& decision) {
    QStringList faults;
    // Judged on the day of the decision, or today if it has none.
    if (CheckAccreditation({ .Fid = decision["UFID"],
                             .Programme = decision["USTUPR"],
                             .Programme2 = decision["USTUPR2"],
                             .Field1 = decision["UNOBOR1"],
                             .Field2 = decision["UNOBOR2"],
                             .Date = decision.Date.isEmpty() ? Clock().date() : DateOf(decision.Date),
                             .Purpose = AccreditedFor::Decision,
                             .Errors = &faults }))
      return true;
    errors_ << decision["UIDENT"] + " - " + faults.join(' ');
    return false;
  }

  // The dialog names the dean of its own day, who need not be in office on that of the letter.
  TUdaje SignatoryOf(const Decision& decision) const {
    const TUdaje chosen = options_.Signatory.value_or(TUdaje());
    const QDate day = DateOf(decision.Date);
    // Suppose the dialog is dated 28 June, its dean holds office until 30 June, and one letter
    // bears 5 July. That letter gets whoever DeanOf() finds for 5 July, and the others keep the
    // chosen one. If no dean is found, the choice stands.
    const bool outOfOffice = chosen.FceKod == "2" && (day < DateOf(chosen.FOd) || day > DateOf(chosen.FDo));
    if (options_.Signatory && (!outOfOffice || decision.Date == letter_.Date)) return chosen;
    const TUdaje dean = DeanOf(decision["UFAK"], decision.Date);
    return dean.Jmeno.isEmpty() ? chosen : dean;
  }

  // Returns whether the run goes on.
  bool Take(Dataset& application) {
    ++examined_;
    Decision decision = { { .Application = application,
                            .Kind = options_.Kind,
                            .Code = DecisionDocumentCode(application, options_.Kind, options_.InviteToEnrol),
                            .Preview = preview_ } };
    // With the option set, the application's own day wins and that of the dialog fills in. In a
    // first-instance list run an own day that belongs to a former letter loses: with 10 May in the
    // application and 1 June in the dialog the letter gets 10 May, but 1 June if the 10th was that
    // of the former letter.
    const QDate day = application[DateColumn()].AsDay();
    const QString own = options_.DateOfApplication ? DateToText(day) : QString();
    const bool former = !own.isEmpty() && letter_.Bulk && options_.Kind == DecisionKind::FirstInstance &&
                        IsDayOfFormerLetter(day, application);
    decision.Date = former ? DefaultIfEmpty(letter_.Date, own) : DefaultIfEmpty(own, letter_.Date);
    // Tested before Eligible(), so that those already invited are not counted among the skipped.
    if (decision.IsInvitation() && invited_.contains(decision["UIDENT"])) return true;
    if (!Eligible(decision)) return true;
    // Unlike the tests around it, this one ends the whole run, not just this application.
    if (!PassesDataBoxCheck(decision.Code)) return false;
    // The parameters are global and must be those of this application before its facts are
    // computed and its letter drawn. EnrolmentOf() reads them, too.
    LoadParamsOfApplication(application);
    if (!Accredited(decision)) return true;
    decision.Signatory = SignatoryOf(decision);
    decision.Facts = DecisionFactsOf(application, LetterPerson(application).IsWoman());
    // Comes last because it judges the whole decision, with its date, signatory and facts.
    if (const QString why = WhyNotNow(decision); !why.isEmpty()) {
      errors_ << decision["UIDENT"] + " - " + why;
      return true;
    }
    if (preview_) {
      AddToPreview(decision);
      return true;
    }
    try {
      return Store(decision);
    } catch (const LetterLacks& lacks) {
      // Values missing from one letter concern that applicant alone, so they are noted and the run
      // goes on.
      errors_ << decision["UIDENT"] + " - chybí: " + lacks.Values.join(", ");
      return true;
    } catch (const NoReferenceNumber& refusal) {
      if (!letter_.Bulk) {
        told_ = ShowMsg(refusal.Text);
        return false;
      }
      errors_ << decision["UIDENT"] + " - " + refusal.Text;
      // The user is asked once at most. If the first application gets no number, the question
      // appears; after a "yes", or once some number has been taken, later refusals are only noted.
      return std::exchange(numbered_, true) ||
             AskYesNo("Pro uchazeče " + decision["UIDENT"] + " došlo k chybě zjišťování ČJ: " + refusal.Text +
                          "\r\nPřejete si pokračovat ve zpracování dalšího uchazeče",
                      true);
    }
  }

  LetterInputs InputsOf(const Decision& decision, bool english) const {
    // Normally the name chosen in the dialog. kHandledByReferent stands for the referent of each
    // application, and without one the place stays empty.
    const QString& handler = letter_.Signer.AdministeredBy;
    const TUdaje& signatory = decision.Signatory;
    return { .Person = decision.Application,
             .Code = decision.Code,
             .English = english,
             .ReferenceNumber = decision.ReferenceNumber,
             .Signer = { SignerKind::Named, signatory.Jmeno, signatory.Fce, signatory.FceA,
                         handler != kHandledByReferent ? handler
                         : decision["UREF"].isEmpty()  ? QString()
                                                       : GetCodeName("REFERENT", decision["UREF"]) },
             .Logo = logos_[english],
             .Stamp = stamp_ };
  }

  bool Conformed(const Decision& decision, int copy) const {
    // Copy 2 is the counterpart. At the university an admitted applicant gets the electronic
    // wording on both copies, another one only on a signed counterpart for a verified data box;
    // the remaining cases get the wording for paper.
    const bool electronic = AtUniversity() && (decision["UPRIJAT"] == "A" ||
                                               (copy == 2 && Signed() && HasVerifiedDataBox(decision["UOIDENT"])));
    return electronic ? options_.ConformedElectronically : options_.ConformedOnPaper;
  }

  int DrawVersion(const Decision& decision, int copy, bool english) const {
    const LetterInputs inputs = InputsOf(decision, english);
    const DecisionPrint print = { .Kind = options_.Kind,
                                  .Copy = { copy, letter_.CopyHeading, Conformed(decision, copy) },
                                  .FitOnOnePage = letter_.FitOnOnePage,
                                  .Place = english ? letter_.Place.English : letter_.Place.Czech,
                                  .Date = decision.Date,
                                  .Attachments = options_.Attachments };
    // The two installations with decisions of their own come before the test for an invitation, so
    // there these functions print that as well.
    if (AtInstallation(Settings().InstallationC)) return PrintInstitutionCAdmissionDecision(inputs, print);
    if (AtInstallation(Settings().InstallationB)) {
      // The newest review of the application, whose reference number the decision of this
      // installation takes over.
      const QVariant review = Value("select CJREK from SPREZKUMY where IDENT = -1 and UIDENT = :ID order by ID desc",
                                    { { "ID", decision["UIDENT"] } }, "Chyba aktualizace stavu odvolání");
      return PrintInstitutionADecision(inputs, print, decision.Facts, review.toString()).Pages;
    }
    if (decision.IsInvitation())
      return PrintResultNotification(inputs, print, decision.Facts, EnrolmentOf(decision.Application, english));
    const PrintedDecision printed = PrintAdmissionDecision(inputs, print, decision.Facts);
    // The receipt goes with the original, not with the counterpart, and only to those whom the
    // printed letter admits. Its page is not in the count that is returned.
    if (copy == 1 && printed.Admitted && GetFacultyParams(decision["UFAK"]).uchPrevzal) {
      NewLetterPage();
      PrintReceiptAndWaiver(inputs);
    }
    return printed.Pages;
  }

  // The Czech letter follows the English one, where there is one. Returns the pages of both.
  int DrawCopy(const Decision& decision, int copy) const {
    // A review at installation B is drawn in Czech even if English was chosen. Otherwise the
    // counts are added: two English pages and two Czech ones make four.
    const bool onlyCzech = options_.Kind == DecisionKind::Review && AtInstallation(Settings().InstallationB);
    if (!letter_.English || onlyCzech) return DrawVersion(decision, copy, false);
    const int pages = DrawVersion(decision, copy, true);
    NewLetterPage();
    return pages + DrawVersion(decision, copy, false);
  }

  bool GetsContract(const Decision& decision) const { return options_.Contract && decision["UPRIJAT"] == "A"; }
  bool DrawContract(Dataset& application) const {
    const auto& contract = letter_.Contract;
    // Drawn once with the logos and attachments of both languages, while a decision is drawn once
    // for each language.
    return GenerateSMLOUVA(
        { .Person = application, .Code = "SMLOUVA", .English = letter_.English, .Logo = logos_[0], .Stamp = stamp_ },
        { .Attachment = contract.Files.Czech,
          .AttachmentEn = contract.Files.English,
          .LifelongForm = contract.Form,
          .LogoEn = logos_[1] });
  }

  void AddToPreview(const Decision& decision) {
    // The whole preview is one PDF: the first application opens it and the next ones begin a new
    // page. If it cannot be opened, Abort ends the run without a second message.
    if (previewed_++ > 0)
      NewLetterPage();
    else if (!CreateLetterPdf({ .Fine = true, .Watermark = "N Á H L E D" }))
      throw Abort();
    DrawCopy(decision, 1);
    // The contract is shown only if the day of the decision is already saved, because a preview
    // does not write it. Store() saves the day first and makes the contract after it.
    if (!GetsContract(decision) || decision["UDROZH"].isEmpty()) return;
    NewLetterPage();
    DrawContract(decision.Application);
  }

  void ShowPreview() {
    if (!errors_.isEmpty()) ShowMsg(errors_.join("\r\n"));
    if (previewed_ == 0) {
      // Said only if the user has heard nothing else, neither an error nor a message that stopped
      // the run.
      if (errors_.isEmpty() && !told_)
        ShowMsg("Není co tisknout" + (letter_.Bulk ? QString() : whyNone_) + "." + Skipped());
      return;
    }
    // The random part keeps a new preview from meeting the file of an earlier one that may still
    // be open.
    const QString file = PrivateFileName("TMP" + list_["UIDENT"].Text() + "_" + RandomString(15) + ".PDF");
    FinishLetterOutput(file);
    ViewPdfFile(file);
  }

  ApplicantLetter LetterOf(const Decision& decision) const {
    // An invitation keeps the word given here and the defaults of the other fields. The fields set
    // below concern decisions.
    ApplicantLetter letter = { decision.Application, letter_, decision.Code, decision.Signatory, "POZVKZAPISU" };
    if (decision.IsInvitation()) return letter;
    const AdmissionResult result = { decision["UFAK"],        decision["UVPR"],    decision["UVPRDOPLNOVACI"],
                                     decision["UVPRPREZKUM"], decision["UPRIJAT"], decision["UIDENT"] };
    letter.Word = "ROZHODNUTI";
    letter.ServiceKind = IsAdmissionFinal(result, decision.Code) ? 3 : 4;
    // Who was admitted later, in the supplementary round, was refused in the first instance.
    const bool first = options_.Kind == DecisionKind::FirstInstance;
    const bool admitted = decision["UPRIJAT"] == "A" && (!first || IsAdmittingResult(decision["UVPR"]));
    letter.ByMail = admitted || AtInstallation(Settings().InstallationB);
    // Before their deadline the letter also admits who still owes documents. It says so of itself, so that it waits.
    letter.Positive = first && AtUniversity() ? decision.Facts.Admits() : admitted;
    return letter;
  }

  // Of a pair the counterpart is the document that is signed and sent, and the original the second one.
  bool Store(Decision& decision) {
    // A sent letter that says the opposite has to be cancelled first, or the applicant would hold
    // two that contradict each other.
    if (const QString sent = ContradictingDecision(decision); !sent.isEmpty()) {
      errors_ << decision["UIDENT"] + " - " + sent + " už bylo odesláno a není stornované";
      return true;
    }
    LetterStorage storage(LetterOf(decision), answers_);
    // A letter that has left is not made again, but its contract may still be missing.
    if (storage.WasSent()) return StoreMissingContract(decision);
    // The number is taken before the drawing because it is printed in the letter. If it is
    // refused, the exception reaches Take() before anything has been stored.
    decision.ReferenceNumber = storage.TakeReferenceNumber();
    numbered_ = true;
    const auto store = [&](DocumentSlot slot, int copy) {
      // Pages are counted and padded for duplex on copy 1 alone; the counterpart passes 0 and no
      // padding.
      storage.Open(slot, letter_.English);
      const int pages = DrawCopy(decision, copy);
      return storage.Store({ slot, copy == 1 ? pages : 0, letter_.Duplex && copy == 1 });
    };
    // With a counterpart the main slot gets copy 2 and the second slot, further down, copy 1.
    // Without it the original itself goes into the main slot.
    LetterEnd end = store(DocumentSlot::Main, letter_.Counterpart ? 2 : 1);
    if (!end.Saved) {  // the user keeps the former letters, which may have left on paper
      const int kept = FindUnsentStoredDocument(decision.Code, decision["UIDENT"]);
      // The letter that was kept is compared with the present result. If it no longer agrees, no
      // contract may be added to it, and the user is told to make the decision again.
      if (decision.Code == "ROZH" && (SaysOpposite(kept) || IsTurnedByDocuments(decision)))
        errors_ << decision["UIDENT"] + " - uložené rozhodnutí už neodpovídá výsledku, vygenerujte ho znovu";
      else if (end.GoOn)
        return StoreMissingContract(decision);
      return end.GoOn;
    }
    ++stored_;
    // The comparison yields 0 or 1, so this counts the letters whose day differs from that of the
    // dialog.
    ofOtherDay_ += letter_.Bulk && DateOf(decision.Date) != DateOf(letter_.Date);
    withoutNumber_ += !decision.IsInvitation() && decision.ReferenceNumber.trimmed().isEmpty();
    // A study number beside a letter that does not admit means the person already studies, and the
    // report has to name him.
    if (!decision.IsInvitation() && !decision["USIDENT"].isEmpty() && !LetterOf(decision).Positive)
      refusedStudents_ << decision["UPRIJMENI"] + " " + decision["UJMENO"] + " (ID studia " + decision["USIDENT"] + ")";
    if (!decision.IsInvitation()) {
      ++results_[ResultInLetter(decision)];
      Attempt([&] { KeepFigures(decision, end.RowId); });  // first: without the day below it does not leave
      Attempt([&] { WriteDecisionDate(decision); });
    }
    if (letter_.Counterpart) end = store(DocumentSlot::Second, 1);
    // "end" holds the outcome of the last document stored, so a user who stopped at the
    // counterpart is not led on to the contract.
    if (end.GoOn && GetsContract(decision)) end = StoreContract(decision);
    try {
      storage.HandOver();
    } catch (const Error& error) {
      // The documents are already stored when handing over fails, so the letter stays counted and
      // the error is only noted.
      errors_ << error.Text;
    }
    return end.GoOn;
  }

  LetterEnd StoreContract(const Decision& decision) {
    // Read again, because WriteDecisionDate() may just have changed the row, and the list still
    // holds the former day.
    QueryRows decided = ApplicationRow(decision["UIDENT"]);
    LetterStorage storage(
        { .Application = decided, .Options = letter_, .Code = "SMLOUVA", .ByMail = false, .Unsigned = true }, answers_);
    storage.Open(DocumentSlot::Main, letter_.English);
    return DrawContract(decided) ? storage.Store({ .PadToEven = letter_.Duplex }) : LetterEnd();
  }

  // On paper it admits him though his documents never came, or refuses him for those that have come since. One
  // installation refuses nobody for them.
  static bool IsTurnedByDocuments(const Decision& decision) {
    // Equal values mean a contradiction: the facts admit him now while a refusal is on paper, or
    // they refuse him and the paper is no refusal.
    return !AtUniversity() && !AtInstallation(Settings().InstallationC) && IsAdmittingResult(decision["UVPR"]) &&
           decision.Facts.Admits() == IsRefusalMade(decision["UIDENT"]);
  }

  // His letter left before his documents came. Last year's admitted are listed, too, and the study office may have made
  // the contract. Returns whether the run goes on.
  bool StoreMissingContract(const Decision& decision) {
    if (!letter_.Bulk || !GetsContract(decision)) return true;
    // A contract counts under the application or under the study. A letter posted in a former year
    // counts too, but only under the application itself, since "and" binds more closely than "or".
    // Cancelled documents do not count, so a contract that was cancelled is made again.
    const QVariant made = Value(R"(
      select 1 from DORUCOVANI d
       where (UIDENT = :ID or SIDENT = :STUDY)
         and (TYPSOUBORU = 'SMLOUVA' or UIDENT = :ID and )" +
                                    PostedInFormerYear("d") + ") and " + NotCancelled("d"),
                                { { "ID", decision["UIDENT"] }, { "STUDY", decision.Application["USIDENT"].Value() } });
    if (!made.isNull()) return true;
    const LetterEnd end = StoreContract(decision);
    stored_ += end.Saved;
    return end.GoOn;
  }

  // By its day and figures the dispatch sees whether it is still true. Later decisions name no figures.
  void KeepFigures(const Decision& decision, int letter) const {
    const QString day = DefaultIfEmpty(DateToText(DateOf(decision.Date)), "-");
    const bool first = options_.Kind == DecisionKind::FirstInstance;
    Change("update DORUCOVANI set POZNAMKA = :FIGURES where ID = :ID",
           { { "FIGURES", first ? day + ' ' + FiguresOfDecision(decision.Facts) : day }, { "ID", letter } });
  }

  void WriteDecisionDate(const Decision& decision) const {
    const QDate date = DateOf(decision.Date);
    const bool first = options_.Kind == DecisionKind::FirstInstance;
    // The change is put together from what really differs; if nothing does, no update is sent.
    // Without a valid day nothing is written, not even the result.
    const bool moved = date != decision.Application[DateColumn()].AsDay();
    if (!date.isValid()) return;
    QStringList changes;
    QVariantMap values = { { "ID", decision["UIDENT"] } };
    if (moved) {
      changes << QString(DateColumn()) + " = :DAY";
      values["DAY"] = date;
    }
    // The signatory belongs to the day: he is saved only when the day of a first-instance decision
    // moves.
    if (moved && first && !decision.Signatory.Oident.isEmpty()) {
      changes << "UROZHPODPIS = :SIGNATORY";
      values["SIGNATORY"] = decision.Signatory.Oident.toInt();
    }
    // The result is tested again in the statement, since another user may have changed it after
    // the list was loaded. A value other than 90 then stays as it is.
    if (first && decision["UVPR"] == "90") changes << "UVPR = case UVPR when '90' then '91' else UVPR end";
    if (changes.isEmpty()) return;
    Change("update PRIHLASKA set " + changes.join(", ") + " where UIDENT = :ID", values,
           "Nelze uložit datum rozhodnutí u tisknutých přihlášek");
  }

  // Serves both as the text in the report and as the key by which Results() finds that such a
  // letter was made, so both must use this constant.
  inline static const QString kUndocumented = "nepřijat(a) - nedoložil(a) podklady";
  static QString ResultInLetter(const Decision& decision) {
    const QString result = decision["UVPR"];
    // These results would let the reader expect something other than a refusal for documents. For
    // them the missing documents are named instead of the code.
    const bool awaited = IsAdmittingResult(result) || (result.startsWith('9') && !decision.Facts.HasExamination);
    const bool refused = decision.Facts.LacksDocuments() && !decision.Facts.Admits();
    if (awaited && refused && !AtInstallation(Settings().InstallationC)) return kUndocumented;
    // 90 is counted as 91, the code that WriteDecisionDate() saves for it, so both fall on one
    // line.
    return GetCodeName("VPR", result == "90" ? "91" : result);
  }

  // Whoever was forgotten in a step before is refused by what the program computes. Here it shows before the letters
  // leave. Of a single one the user knows the result, but not that his missing documents turn it.
  QString Results() const {
    // For a single application the list of results appears only if missing documents turned the
    // decision.
    if (!letter_.Bulk && !results_.contains(kUndocumented)) return {};
    QString lines;
    for (const auto& [result, count] : results_) lines += QString("\r\n%1 - %2").arg(count).arg(result);
    return "\r\n\r\nVytvořená rozhodnutí podle výsledku:" + lines;
  }

  QString Skipped() const {
    QString lines;
    for (const auto& [reason, count] : skipped_)
      lines +=
          QString("\r\n%1 - %2").arg(count).arg(kSkipReasons[reason]) + (reason == 4 && AtUniversity() ? " \"D\"" : "");
    return lines.isEmpty() ? lines : "\r\n\r\nPřeskočeno přihlášek:" + lines;
  }

  void Report() const {
    if (told_) return;
    // A run counts as complete if the walk came to its end and at least one letter was stored.
    const bool whole = finished_ && stored_ > 0;
    QString counts;
    // If ten applications were examined and ten stored, the counts are left out. With eight stored
    // both numbers appear, followed by the reasons for skipping.
    if (!skipped_.empty() || (stored_ > 0 && (stored_ < examined_ || !finished_))) {
      counts = QString("\r\nZpracováno přihlášek: %1.").arg(examined_) +
               (stored_ > 0 ? QString("\r\nz toho k tisku odešlo přihlášek: %1").arg(stored_) : QString()) + Skipped();
    }
    if (ofOtherDay_ > 0) {  // as after a run with a wrong day
      counts +=
          QString("\r\nPočet písemností s jiným datem, které už je na záložce \"Rozhodnutí\": %1").arg(ofOtherDay_);
    }
    if (withoutNumber_ > 0) {  // where no records service gives one, somebody has to
      counts +=
          QString("\r\nPočet rozhodnutí bez čísla jednacího, které u přihlášky není vyplněné: %1").arg(withoutNumber_);
    }
    if (options_.Kind == DecisionKind::FirstInstance && !results_.empty()) counts += Results();
    // They were transferred without their documents, and would study on.
    if (!refusedStudents_.isEmpty()) {
      counts += "\r\n\r\nNepřijatí, kteří už byli převedeni do studia. Dejte o nich vědět studijnímu oddělení:\r\n" +
                refusedStudents_.join("\r\n");
    }
    // Errors take the place of the closing sentence, and the counts follow in either case.
    ShowMsg((!errors_.isEmpty() ? errors_.join("\r\n")
             : whole            ? "Ukládání PDF dokončeno."
                                : "Ukládání PDF přerušeno" + (letter_.Bulk ? QString() : whyNone_) + ".") +
            counts);
  }

  Dataset& list_;
  const DecisionOptions& options_;
  // Members are initialised in the order of their declaration, and preview_ and dead_ read
  // letter_, so it has to stay before them and after options_.
  const LetterOptions& letter_ = options_.Letter;
  const bool preview_ = letter_.Action == LetterAction::Preview;
  // Taken once, so all letters of a run bear the same time.
  const QString stamp_ = GenerationTime();
  std::array<QImage, 2> logos_;  // Czech and English
  const QSet<QString> dead_ = letter_.Bulk ? DeadPeople() : QSet<QString>();
  QSet<QString> invited_;
  // One object is passed to every LetterStorage of the run, for the decisions as well as the
  // contracts.
  LetterRunAnswers answers_;
  QStringList checkedCodes_, errors_, refusedStudents_;
  std::map<int, int> skipped_;
  std::map<QString, int> results_;  // of the letters made
  QString whyNone_;                 // of the last application, as a sentence goes on
  int examined_ = 0, stored_ = 0, previewed_ = 0, ofOtherDay_ = 0, withoutNumber_ = 0;
  bool numbered_ = false;  // a number was taken, or the user has been asked about one that was not
  bool finished_ = false, told_ = false;
};

}  // namespace

int MakeDecisionLetters(Dataset& list, bool bulk) {
  if (!HasApplicationToPrint(list)) return 0;
  FollowFacultyParams();
  QueryRows current = ApplicationRow(list["UIDENT"].Text());
  // Set up before the dialog, so output, PIN thread and pointer are put in order on every way out
  // from here on, also when the user cancels or something throws.
  const auto end = qScopeGuard([] {
    CloseLetterOutput();
    StopAutoPinThread();
    SetScreenPointer(Pointer::Default);
  });
  // For a list the dialog gets no application, since the options have to suit all of them.
  const std::optional<DecisionOptions> options = ShowDecisionDataDialog(bulk ? nullptr : &current);
  if (!options) return 0;
  if (options->Kind == DecisionKind::Supplementary && AtInstallation(Settings().InstallationB)) {  // it would be empty
    ShowMsg("Rozhodnutí v doplňovacím řízení tu nemá žádný text. Napište ho sami a nahrajte ze souboru.");
    return 0;
  }
  const bool refuses = !AtInstallation(Settings().InstallationC);  // which sends only admissions
  // A list is asked about even if it is only previewed; the preview of a single application goes
  // without the questions.
  const bool stores = bulk || options->Letter.Action != LetterAction::Preview;
  Dataset& decided = bulk ? list : current;
  const auto confirmRefusals = [&] {
    // The first "no" ends the chain, and the questions after it are not asked. Unsent invitations
    // matter only if this run does not itself invite.
    return ConfirmPassedOver(decided) && ConfirmPassedPairs(decided) && ConfirmMissingPoints(decided) &&
           ConfirmRecognisedParts(decided) && ConfirmUnjudgedDocuments(decided, options->InviteToEnrol) &&
           (options->InviteToEnrol || ConfirmUnsentInvitations(decided));
  };
  // The questions concern first-instance decisions and come before the first letter, so that a
  // "no" leaves nothing half done. The ranking is checked only for a list, and only where the
  // faculty uses it.
  if (stores && options->Kind == DecisionKind::FirstInstance &&
      !((!bulk || !GetFacultyParams().uchPoradi || ConfirmOutdatedPlaces()) && ConfirmLoneHalves(decided) &&
        ConfirmLoweredPoints(decided) && (!refuses || confirmRefusals())))
    return 0;
  SetScreenPointer(Pointer::Wait);
  return DecisionRun(list, *options).Run();
}
