// The document codes of the student program: what each offers in the dialog, and what lays it out.
#include "domain/letters/dispatcher/document_codes.h"
#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/ended_study.h"
#include "domain/letters/admission/admission_resolutions.h"
#include "domain/letters/admission/appeal_letters.h"
#include "domain/letters/admission/application_notices.h"
#include "domain/letters/admission/application_of_letter.h"
#include "domain/letters/calls/who_is_called.h"
#include "domain/letters/student/graduation_invitation.h"
#include "domain/letters/student/student_confirmations.h"
#include "domain/letters/student/withdrawal_notices.h"
#include "domain/rules/study_labels.h"
#include "domain/subjects/subject_names.h"
#include "platform/house.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

// Builds a table that maps a document code to its LetterCode: traits, wording and the hooks that
// make the letter. Prepare works on the run and fills in what the dialog offers, or throws to stop
// it. Check, Layout and Stored take a single letter: Check completes its options or refuses it
// with LetterRefused, Layout hands the options to a Generate function, Stored writes to the
// database. The hooks pass values on through Options of the run and of the letter. The variable
// below is shared by the whole program: RememberLetterValues writes it and OfferRemembered reads
// it for a later letter.
static LetterOptions RememberedLetterValues;

void RememberLetterValues(const QString& code, const LetterOptions& options) {
  LetterOptions& kept = RememberedLetterValues;
  // Whole codes are compared, so "USNEZ" would not match "USNEZR".
  const auto is = [&](const QString& codes) { return codes.split(' ').contains(code); };
  // One reason serves both codes: what was typed for VYZVOV is offered next time for USNEZR, and
  // the other way round. OfferDefectsOfCall may still replace it with the text of the person's
  // call.
  if (is("VYZVOV USNEZR")) kept.Reason = options.Reason;
  if (is("VYZVP1 VYZVP2")) kept.Days = options.Days;
  if (is("VYZVPR")) kept.Medical = options.Medical;
}

// Days that the letter states of its own person are never another's: they start empty.
void OfferRemembered(LetterRun& run) {
  const LetterOptions& kept = RememberedLetterValues;
  run.Options.Reason = kept.Reason;
  run.Options.Medical = kept.Medical;
  run.Options.Days = kept.Days;
  // Assigning a new Fee also puts Delivered and Posted back to their defaults. Setting Doctoral
  // alone would leave there whatever the run already held, and Resolution prints both days.
  run.Options.Fee = { .Doctoral = run.Person()["DRUH"] == "D" };
}

// The caller passes the result of its own test as `given`. The Prepare hooks call this, so a
// missing record stops the run with an Error rather than refusing a single letter.
void RequireCaller(const LetterRun& run, bool given, const QString& window) {
  if (!given)
    throw Error("Písemnost " + Quoted(GetCodeName("TPISEMNOSTI", run.Request.Code)) + " se generuje z okna " + window +
                ".");
}

// Where the program does not work on applications the answer is false and no query runs. Otherwise
// one row is enough: "select 1" gives a value that is not null if a decision was sent and neither
// cancelled nor given a STAV, and null if there is no such row.
bool HasDispatchedDecision(const LetterPerson& applicant) {
  return WorksOnApplications() &&
         !Value(
              "select 1 from DORUCOVANI where UIDENT = :ID and TYPSOUBORU = 'ROZH' and STAV is null and STORNO = 'N' "
              "and DATUMODESLANI is not null",
              { { "ID", applicant["IDENT"] } })
              .isNull();
}

// Gives a fresh entry for the resolutions that GenerateUSNE lays out. One Layout serves several
// codes, so it looks at letter.Code when it draws. AddAdmissionCodes then changes single fields of
// the copies for the codes that differ.
static LetterCode Resolution() {
  const auto draw = [](const Letter& letter, const LetterInputs& inputs) {
    const LetterOptions& options = letter.Options;
    // Both stay empty except for USNEZR, which refers to the delivered notice of defects by its
    // number and day.
    QString number, day;
    if (letter.Code == "USNEZR") {
      QueryRows notice = DeliveredDefectNotice(letter.Ident);
      number = notice["CJ"].Text();
      day = DateToText(notice["DATUMDORUCENI"].AsDay());
    }
    // Only copy number 1 counts as the original; MarkCopy is passed on as the user chose it,
    // whatever the copy.
    GenerateUSNE(inputs, { .Original = letter.Copy == 1,
                           .MarkCopy = options.CopyHeading,
                           .FitOnOnePage = options.FitOnOnePage,
                           .DeliveredToFaculty = options.Fee.Delivered,
                           .HandedToPost = options.Fee.Posted,
                           .Missing = options.Reason.Czech,
                           .MissingEn = options.Reason.English,
                           .NoticeReference = number,
                           .NoticeDelivered = day });
  };
  return { .Kind = LetterKind::FeeNotice,
           .Traits = kRegistered,
           .Handler = HandlerRule::WithoutUser,
           .Word = "Usnesení",
           .Prepare = OfferRemembered,
           .Layout = draw };
}

// The values are lines of the form name:value. A line with nothing after its first colon is
// dropped, and so is one without a colon: from "A:", "B:x" and "C:10:30" comes "B:x; C:10:30".
// Runs of white space, line breaks included, become one space, and the result is cut at 1000
// characters.
QString TypedInTemplate(const LetterOptions& options) {
  const TemplateValues& values = options.Template.Values;
  QStringList typed = values.Texts + values.Areas + values.Codes + values.Choices + values.MultiChoices;
  typed.removeIf([](const QString& line) { return line.section(':', 1).isEmpty(); });
  return typed.join("; ").simplified().left(1000);
}

// Only the Czech text counts, with white space collapsed and cut at 1000 characters. The two
// functions below compare this form with VADY, so a change here also changes which texts they hold
// to be the same.
static QString TypedDefects(const LetterOptions& options) { return options.Reason.Czech.simplified().left(1000); }

// Who has not mended his application is told the defects for which he was called, not those of the last one.
static void OfferDefectsOfCall(LetterRun& run) {
  // This has to come first: it sets the whole Reason, and would overwrite the text of the call if
  // it ran after it.
  OfferRemembered(run);
  const QString called = DeliveredDefectNotice(run.Person()["IDENT"])["VADY"].Text();
  // If the remembered text is the one of the call, it stays together with its English version.
  // Otherwise the Czech text of the call stands alone, because the remembered English would
  // describe other defects.
  if (!called.isEmpty() && called != TypedDefects(run.Options)) run.Options.Reason = { called };
}

// In a list the text of the first person's call stands for everybody's own, unless the user has written another.
static void TakeDefectsOfOwnCall(Letter& letter) {
  const QString typed = TypedDefects(letter.Options);
  // Dialog.Ident is the person whose text the dialog offered. If the first was called for "A" and
  // the box still says "A", the others get their own text below. If the user wrote "B", it differs
  // from the first call and "B" stays for everybody.
  if (!letter.Options.Bulk || typed != DeliveredDefectNotice(letter.Run.Dialog.Ident)["VADY"].Text()) return;
  const QString own = DeliveredDefectNotice(letter.Ident)["VADY"].Text();
  // Without this the letter would give this person the defects of somebody else.
  if (own.isEmpty()) throw LetterRefused{ "- z výzvy není známo, co mu chybělo, vygenerujte mu usnesení zvlášť" };
  // An equal text is left alone, which keeps its English version; a different one replaces the
  // pair by the Czech text only.
  if (own != typed) letter.Options.Reason = { own };
}

static void AddAdmissionCodes(LetterCodes& codes) {
  // Whole entries are assigned first and changed afterwards. The other way round, the assignment
  // would wipe out the added traits and hooks.
  codes["USNEPP"] = codes["USNEZP"] = Resolution();
  codes["USNEPP"].Traits |= kOwnPage;
  codes["USNEZP"].Traits |= kOwnPage;
  codes["USNEZR"] = Resolution();
  codes["USNEZR"].Typed = TypedDefects;
  codes["USNEZR"].Prepare = OfferDefectsOfCall;
  codes["USNEZR"].Check = TakeDefectsOfOwnCall;
  // The switch is read when the table is built, not when a letter is made. With it on, the entry
  // has no Layout of its own and takes its handler by another rule; with it off, it is an ordinary
  // resolution.
  codes["USNENP"] =
      IsFeatureOn(Feature::WebResolutions)
          ? LetterCode{ .Traits = kRegistered, .Handler = HandlerRule::RecordWithTitles, .Word = "Usnesení" }
          : Resolution();
  // The code stays in the table so that whoever starts it is told that it was cancelled.
  codes["VYZVPL"] = { .Prepare = [](LetterRun&) { throw Error("Generování dokumentu VYZVPL bylo zrušeno"); } };
  codes["VYZVOV"] = { .Kind = LetterKind::ReasonedCall,
                      .Traits = kRegistered,
                      .Handler = HandlerRule::Parameter,
                      .Word = "Výzva",
                      .Prepare = OfferRemembered,
                      .Layout =
                          [](const Letter& letter, const LetterInputs& inputs) {
                            GenerateVYZVOV(inputs, { letter.Options.Reason.Czech, letter.Options.Reason.English });
                          },
                      .Typed = TypedDefects };
  codes["VYZVPR"] = {
    .Kind = LetterKind::MedicalCall,
    .Traits = kRegistered,
    .Handler = HandlerRule::Parameter,
    .Word = "Výzva",
    .Prepare = OfferRemembered,
    .Layout =
        [](const Letter& letter, const LetterInputs& inputs) {
          GenerateVYZVPR(inputs, { letter.Options.Medical.Validity, letter.Options.Medical.Deadline });
        },
    // No refusal may come before that day, whenever the letter is signed or sent.
    .Typed = [](const LetterOptions& options) { return options.Medical.Deadline; }
  };
  codes["USNEZPO"] = {
    .Kind = LetterKind::AppealStop,
    .Traits = kRegistered | kWithoutPrintBand,
    .Handler = HandlerRule::Parameter,
    .Title = "Usnesení o zastavení řízení o odvolání - chybějící podpis",
    .Check =
        [](Letter& letter) {  // it names the day of the appeal, which may be corrected while it waits
          // The letter is tied here to the request of the delivered appeal call, found through the
          // application of its own person. Elsewhere RequestId stays as it was.
          if (WorksOnApplications())
            letter.RequestId = DeliveredAppealCall(ApplicationOf(letter.Person).Id)["ID_ZADOSTI"].Text();
        },
    .Layout =
        [](const Letter& letter, const LetterInputs& inputs) {
          const LetterOptions& options = letter.Options;
          GenerateUSNEZPO(inputs, { options.Text, options.Represented.Name, options.Represented.Function });
        }
  };
  codes["SDELPNR"] = {
    .Kind = LetterKind::AppealNotice,
    .Traits = kRegistered | kOncePerRequest,
    .Handler = HandlerRule::Parameter,
    .Title = "Sdělení k odvolání proti nevydanému rozhodnutí",
    .Prepare = [](LetterRun& run) { RequireCaller(run, !run.Request.RequestId.isEmpty(), "příchozích dokumentů"); },
    .Layout =
        [](const Letter& letter, const LetterInputs& inputs) {
          // Both days are read from the row of the request at the time of drawing, so the letter
          // shows what is recorded then and not something kept from the dialog.
          QueryRows appeal =
              Rows("select DZADOST, DVYSLEDEKZ from UZADOSTI where ID = :ID", { { "ID", letter.RequestId } });
          GenerateSDELPNR(inputs, { DateToText(appeal["DZADOST"].AsDay()), DateToText(appeal["DVYSLEDEKZ"].AsDay()) });
        }
  };
  // This entry and some below are filled by position: kind, traits, handler. A new member of
  // LetterCode placed before or between these three would shift the values.
  codes["ROZHUP"] = { LetterKind::RequestDecision, kRegistered | kTemplateIfAny | kOncePerRequest,
                      HandlerRule::Parameter };
  codes["ROZHMO"] = { LetterKind::Template, kRegistered | kOncePerRequest, HandlerRule::RecordWithTitles };
  codes["ROZHUP"].Word = codes["ROZHMO"].Word = "Rozhodnutí";
  codes["STUDPOTV"] = { LetterKind::Admission, kRegistered | kTemplateIfAny, HandlerRule::Record };
  codes["PROT"] = { .Traits = kRegistered, .Check = [](Letter& letter) { letter.Note = "UPROT" + letter.RecordId; } };
  codes["NABFOST"] = { .Traits = kRegistered | kGoesOn, .Handler = HandlerRule::Record, .Prepare = [](LetterRun& run) {
                        if (HasDispatchedDecision(run.Person())) throw Error("Osoba už má vypravené rozhodnutí");
                        run.Options.Template.Language = GetInstructionLanguage(run.List);
                      } };
}

// Serves NEZP01, NEZP02 and PREK01, and leaves in the options what DrawNonEnrolment prints. Except
// for PREK01, the substitute term must lie before today: with a term on the 10th the letter is
// refused on the 10th and possible from the 11th. The values of the call must be taken over before
// that test, as in a list each student may have another term.
static void CheckNonEnrolment(Letter& letter) {
  NonEnrolmentOptions& notice = letter.Options.NonEnrolment;
  // For a single letter, and for the other two codes, the values of the dialog hold as they are.
  if (letter.Options.Bulk && letter.Code == "NEZP02") {
    WithdrawalNotice own;
    // TakeNewestCall fills `own` and returns an empty text, or else returns the reason why the
    // student has no usable call, which becomes the refusal.
    if (const QString why = TakeNewestCall(letter.Ident, own); !why.isEmpty()) throw LetterRefused{ "- " + why };
    notice.CallId = own.CallId;
    notice.CallNumber = own.CallReference;
    notice.CallDate = own.CallDate;
    notice.SubstituteDate = own.SubstituteTerm;
    notice.OriginalDate = own.OriginalTerm;
    notice.DecisionType = { own.DecisionType, own.DecisionTypeEn };
  }
  // It says that he did not come to the substitute term either.
  if (const QDate term = DateOf(notice.SubstituteDate); letter.Code != "PREK01" && term >= Clock().date())
    throw LetterRefused{ "není možné vygenerovat - náhradní termín zápisu ještě neuplynul, je " + DateToText(term) };
  // The note keeps the link to the call that the letter follows from; PREK01 gets none.
  if (letter.Code != "PREK01") letter.Note = "IDVYZVY_" + notice.CallId;
  letter.ReferenceNumber = notice.ReferenceNumber;
  const QString shown = letter.Run.Dialog.Ident;
  // At this faculty the reference ends with the number of the study, and the dialog shows that of
  // one person. With 123 shown, "X-123" loses three characters and becomes "X-456" for study 456.
  // The dash in the test keeps "X-9123" from being taken for a match. Any other reference is used
  // unchanged.
  if (SameCode(Settings().StudyIdReferenceFacultyCode, CurrentFaculty) && notice.ReferenceNumber.endsWith("-" + shown))
    letter.ReferenceNumber = notice.ReferenceNumber.chopped(shown.size()) + letter.Ident;
}

// Reads the options after CheckNonEnrolment has put in the student's own call. The values go by
// position, so their order has to match what GenerateNEZP takes.
static void DrawNonEnrolment(const Letter& letter, const LetterInputs& inputs) {
  const NonEnrolmentOptions& notice = letter.Options.NonEnrolment;
  GenerateNEZP(inputs, { notice.Measure, notice.CallId, notice.CallNumber, notice.CallDate, notice.SubstituteDate,
                         notice.OriginalDate, notice.DecisionType.Czech, notice.DecisionType.English });
}

static void AddWithdrawalCodes(LetterCodes& codes) {
  codes["NEZP01"] = codes["NEZP02"] =
      codes["PREK01"] = { .Kind = LetterKind::NonEnrolment,
                          .Traits = kRegistered,
                          .Handler = HandlerRule::WithoutUser,
                          .Word = "Sdělení",
                          .Prepare =
                              [](LetterRun& run) {
                                // A whole new value is assigned, so nothing of an earlier call
                                // remains. The faculty's substitute term is a first offer: for
                                // NEZP02 in a list, CheckNonEnrolment replaces it with the one
                                // from each student's call.
                                run.Options.NonEnrolment = { .Measure = GetFacultyParams().pmOpatreniDekana,
                                                             .SubstituteDate = GetFacultyParams().pmNahrTermin };
                              },
                          .Check = CheckNonEnrolment,
                          .Layout = DrawNonEnrolment };
  codes["SDELZS"] = {
    .Kind = LetterKind::Withdrawal,
    .Traits = kRegistered | kGoesOn,
    .Handler = HandlerRule::WithoutUser,
    .Prepare =
        [](LetterRun& run) {
          const LetterPerson person = run.Person();
          // Decided once for the run, from the person that run.Person() gives, while Layout prints
          // the DSTAV of each letter's own person.
          run.Options.Withdrawal.Declared =
              HasStudyState({ person["IDENT"], "Z", kLeftByDeclaration, person["STAV"], person["ZSTAV"] });
        },
    .Layout = [](const Letter& letter,
                 const LetterInputs& inputs) { GenerateSDELZS(inputs, { DateToText(DateOf(letter.Person["DSTAV"])) }); }
  };
  codes["ROZUKS"] = { .Prepare =
                          [](LetterRun& run) {
                            const int study = run.Person()["IDENT"].toInt();
                            // A whole list is not judged here, since the study at hand is that of
                            // one person and says nothing about the others. For one student either
                            // kind of call is enough.
                            if (run.Request.WholeList || WasCalledToComment(study) || WasCalledByPost(study)) return;
                            throw Error("Nelze tisknout " + Quoted(GetCodeName("TPISEMNOSTI", "ROZUKS")) +
                                        ".\r\nNeexistuje písemnost " + Quoted(GetCodeName("TPISEMNOSTI", "VYZVY")) +
                                        " nebo ještě nebyla doručena.");
                          },
                      .Typed = TypedInTemplate };
}

// The day of the examination is each student's own. A subject of two semesters is passed with the second one.
static void CheckQualification(Letter& letter) {
  auto& exam = letter.Options.Examination;
  // A single letter keeps the name and day from the dialog as long as the subject is the one it
  // was started with. In a list, or after the subject was changed, both are looked up again,
  // because they would belong to another student or subject.
  if (!letter.Options.Bulk && exam.Subject == letter.Run.Request.Examination.Subject) return;
  // Only the first row is read. The order makes it the latest dated pass; one without a date is
  // used only if there is no dated one.
  QueryRows passed = Rows(R"(
    select ZDATUM, ZSKR from ZKOUS
     where ZIDENT = :ID and ZPOVINN = :SUBJECT and ZSPLCELK = 'S' order by ZDATUM desc nulls last)",
                          { { "ID", letter.Ident }, { "SUBJECT", exam.Subject } });
  if (passed.Empty()) throw LetterRefused{ "- nevygenerováno pro kód předmětu " + exam.Subject };
  exam.Date = DateToText(passed["ZDATUM"].AsDay());
  // The name depends on the year of the pass as well as on the code, so ZSKR of the row that was
  // found goes along.
  exam.Name = GetSubjectName(exam.Subject, "CZE", passed["ZSKR"].AsInt());
}

// Keeps one PRSE record per person: an existing one is updated and a new one inserted only if the
// update changed no row. A letter for another subject therefore overwrites the subject, while the
// study, the day of award and the proposer stay from the first time.
static void RecordQualification(const Letter& letter) {
  const QVariantMap values = { { "PERSON", letter.Person["OIDENT"] },
                               { "STUDY", letter.Ident },
                               { "SUBJECT", letter.Options.Examination.Subject },
                               { "WHO", CurrentUserId } };
  if (Change(
          "update KVALIFIKACE set QKDO = :WHO, QDT = sysdate, QPOVINN = :SUBJECT where QOIDENT = :PERSON and QTYP = 'PRSE'",
          values))
    return;
  Change(R"(insert into KVALIFIKACE (QID, QOIDENT, QSIDENT, QTYP, QDPRIZNANI, QPOVINN, QKDONAVRHL, QKDO, QDT)
            values (0, :PERSON, :STUDY, 'PRSE', sysdate, :SUBJECT, :WHO, :WHO, sysdate))",
         values);
}

// Copies the examination from the request into the options for PRSE and ZKPOTV. CheckQualification
// relies on the copied subject to notice that the user chose another one.
static void OfferExamination(LetterRun& run) {
  const auto& exam = run.Request.Examination;
  QString room = exam.OtherRoom;
  // A room written by hand takes precedence. Otherwise the code is looked up, and the room appears
  // under its abbreviation or, if it has none, its description.
  if (room.isEmpty() && !exam.Room.isEmpty())
    room = Value("select nvl(ZKRATKA, POPIS) from RN_MISTNOST where KOD = :KOD", { { "KOD", exam.Room } }).toString();
  const QString building = exam.Building.isEmpty() ? QString() : GetCodeName("BUDOVA", exam.Building);
  run.Options.Examination = { exam.Subject, exam.Name, exam.Date, exam.Time, JoinFilled({ building, room }) };
}

static void AddConfirmationCodes(LetterCodes& codes) {
  // The subject comes from the request or the dialog, CheckQualification adds the name and day
  // that belong to it, Layout prints these two, and RecordQualification saves the subject.
  codes["PRSE"] = { .Kind = LetterKind::PassedExamination,
                    .Traits = kRegistered,
                    .Handler = HandlerRule::Parameter,
                    .Prepare = OfferExamination,
                    .Check = CheckQualification,
                    .Layout =
                        [](const Letter& letter, const LetterInputs& inputs) {
                          const LetterOptions& options = letter.Options;
                          GeneratePRSE(inputs, { options.Place.Czech, options.Date, options.Examination.Name,
                                                 options.Examination.Date });
                        },
                    .Stored = RecordQualification };
  codes["ZKPOTV"] = { .Kind = LetterKind::Examination,
                      .Traits = kRegistered,
                      .Handler = HandlerRule::Parameter,
                      .Title = "Potvrzení o prezentační zkoušce pro účely překročení hranic",
                      .Word = "Potvrzení",
                      .Prepare = OfferExamination,
                      .Check =
                          [](Letter& letter) {
                            const auto& exam = letter.Options.Examination;
                            // The place is not part of the note, so the same examination moved to
                            // another room gives the same note.
                            letter.Note = JoinFilled({ letter.Ident, exam.Name, exam.Date, exam.Time }, " ");
                          },
                      .Layout =
                          [](const Letter& letter, const LetterInputs& inputs) {
                            const LetterOptions& options = letter.Options;
                            const auto& exam = options.Examination;
                            GenerateZKPOTV(inputs, { options.Place.Czech + " " + options.Date, exam.Name, exam.Date,
                                                     exam.Time, exam.Place, options.Signer.AdministeredBy });
                          } };
  codes["INFOS"] = { .Kind = LetterKind::StudyPeriod,
                     .Traits = kRegistered | kUnsigned | kRecord,
                     .Layout = [](const Letter& letter, const LetterInputs& inputs) {
                       const LetterOptions& options = letter.Options;
                       // The text is copied because remove changes it in place and the options are
                       // const. Carriage returns go first: "a\r\nb" gives the lines "a" and "b",
                       // where a split alone would leave "a\r".
                       GenerateINFOS(inputs, { options.Place.Czech, options.Signer.Name, options.Signer.Function,
                                               QString(options.Text).remove('\r').split('\n') });
                     } };
  codes["VYZVRL"] = { .Kind = LetterKind::BirthCertificate,
                      .Traits = kRegistered,
                      .Handler = HandlerRule::Parameter,
                      .Title = "Výzva k doložení kopie rodného listu",
                      .Prepare =
                          [](LetterRun& run) {
                            // The same day is printed by Layout, so the letter cannot start
                            // without it.
                            RequireCaller(run, !run.Request.ParenthoodNotified.isEmpty(),
                                          "uznané doby rodičovství, kde je vyplněno datum doručení oznámení");
                          },
                      .Layout =
                          [](const Letter& letter, const LetterInputs& inputs) {
                            GenerateVYZVRL(inputs, { letter.Run.Request.ParenthoodNotified, letter.Options.Days });
                          } };
  codes["POZVPROM"] = { .Kind = LetterKind::Plain,
                        .Traits = kRegistered | kUnsigned | kWithoutPdfBand | kWithoutPrintBand,
                        .Title = "Tisk pozvánky na promoci",
                        .Prepare =
                            [](LetterRun& run) {
                              // Somebody picked out of a list gets the single kind; the whole
                              // list, and a start from outside a list, keep Plain.
                              if (run.Request.List && !run.Request.WholeList) run.Code.Kind = LetterKind::PlainSingle;
                            },
                        .Check = [](Letter& letter) { letter.Options.English = letter.Person["VYJAZYK"] != "CZE"; },
                        .Layout = [](const Letter&, const LetterInputs& inputs) { GeneratePOZVPROM(inputs); } };
  codes["2_SLPO"] = { .Title = "Tisk potvrzení o doložení přílohy" };
  codes["PRODLVIZ"] = { .Traits = kRegistered | kRecord };  // he takes it along, each year a new one
}

// Starts from an empty table, and a later assignment to the same code replaces the entry.
// AppealLetterCodes takes the result and alters it: it adds a trait to VYZVOV and VYZVPR through
// codes[code], which would quietly create a bare entry if a code were no longer added here.
LetterCodes StudentLetterCodes() {
  LetterCodes codes;
  AddAdmissionCodes(codes);
  AddWithdrawalCodes(codes);
  AddConfirmationCodes(codes);
  AddFeeAndScholarshipCodes(codes);
  // These letters answer a request, so they cannot be started without its id. The loop gives its
  // codes no kRegistered; the two codes after it have it.
  const auto answersRequest = [](LetterRun& run) { RequireCaller(run, !run.Request.RequestId.isEmpty(), "žádostí"); };
  for (const char* code : { "ROZS", "ROZSP", "ROZPUP", "ROZOPR", "ROZUP", "SDELSZ", "SDELZZ" })
    codes[code] = { .Traits = kOncePerReview, .Prepare = answersRequest };
  codes["ROZPOP"] = codes["USNEIS"] = { .Traits = kRegistered | kOncePerReview, .Prepare = answersRequest };
  codes["STANDEKOD"] = { .Traits = kRegistered | kOncePerRequest };
  return codes;
}
