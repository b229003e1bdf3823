// The buttons of the tabs "Škola", "Stav" and "Studium" that write a date into the study, compute something of it, or
// open a window about it.
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/documents/mail/templated_mail.h"
#include "domain/persons/change_date_dialog.h"
#include "domain/persons/study_links_window.h"
#include "domain/rules/diploma_number.h"
#include "domain/rules/identifiers.h"
#include "domain/rules/state_exam_result.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_length.h"
#include "domain/validation/study_record_checks.h"
#include "platform/house.h"
#include "programs/student/dialogs/enrolment_date_choice.h"
#include "programs/student/exams/exam_tab_rules.h"
#include "programs/student/record/fee_liability.h"
#include "programs/student/record/study_row_events.h"
#include "programs/student/tabs/study_ceremony.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_commands.h"
#include "programs/student/window/study_header.h"
#include "programs/student/window/study_tabs.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// Both requirements have to hold before the key is handed out. The commands that use it pass the
// key on to work that reads the study by its key and not from the controls.
static int StoredStudy(TFStudent& f) {
  RequireSavedStudy(f);
  return RequireStudy();
}

// During an edit the value waits for its save.
static void SetColumn(TFStudent& f, const QString& column, const QVariant& value, const QString& failure) {
  // Outside an edit the change goes through ChangeCurrentStudy at once, and the list is refreshed
  // only when that reports success. The failure text serves this second way alone.
  if (f.QStud1.Editing()) return f.QStud1[column].Set(value);
  if (ChangeCurrentStudy(failure, [&](Dataset& study) { study[column].Set(value); })) RefreshIfListed({ column });
}

// A graduate's diploma may be made with the former value.
static void TellIfDiplomaDataSent(int study) {
  // An empty text means that there is nothing to tell, so callers may call this after any change
  // of diploma data.
  if (const QString sent = DiplomaDataSent(study); !sent.isEmpty()) ShowMsg(sent);
}

// ---- "Škola"

static void ChangeInsuranceDate(TFStudent& f) {
  RequireStudy();
  const QDate stored = f.QStud1["SDPLUSCSSZ"].AsDay();
  const std::optional<QDate> date = AskChangeDate({ .Caption = "Datum změny pojištění pro ČSSZ", .Date = stored });
  // No value means that the dialog was cancelled. A null date is an answer too: it clears the
  // column. An unchanged date writes nothing.
  if (!date || *date == stored) return;
  SetColumn(f, "SDPLUSCSSZ", date->isNull() ? QVariant() : *date,
            "Nepodařilo se opravit datum změny pojištění pro ČSSZ");
}

static void ChooseSecondReferent(TFStudent& f) {
  RequireStudy();
  // The list is narrowed to the second faculty, SFAK2, not to the faculty of the study itself. The
  // pick comes back in choice.Code, which starts with the present code so that an unchanged pick
  // can be told apart.
  CodeChoice choice{ .Table = "REFERENT", .Faculty = f.QStud1["SFAK2"].Text(), .Code = f.QStud1["SREF2"].Text() };
  if (!PickCode(choice) || choice.Code == f.QStud1["SREF2"].Text()) return;
  SetColumn(f, "SREF2", choice.Code, "Nepodařilo se změnit referenta 2");
  ShowSecondFacultyLabels();
}

static void ChoosePartnerSchools(TFStudent& f) {
  const int study = StoredStudy(f);
  // The window of schools is opened by the code in SMUS, so a study without one is turned away
  // first.
  if (f.QStud1["SMUS"].IsNull()) RefuseCommand("Není zadán kód meziuniverzitního studia");
  ShowPartnerSchools(f.QStud1["SMUS"].Text(), study);
  ShowMusInfo();
}

static void ChooseExternalInstitutions(TFStudent& f) {
  const int study = StoredStudy(f);
  // The window returns no result. The hint holds the names, so it is kept before the window opens
  // and compared after NastavExInstitut has filled the label again; only a difference leads to the
  // message about diploma data.
  const QString before = f.LExInstitut.Hint;  // their names
  ShowExternalInstitutions(study);
  NastavExInstitut(QString::number(study), f.LExInstitut);
  if (f.LExInstitut.Hint != before) TellIfDiplomaDataSent(study);
}

// ---- "Stav"

static void RefuseSecondEnrolment(Dataset& study, const QDate& date) {
  // The study's own key goes along with the person and programme, and the date is the one just
  // entered, not the one in the row.
  const bool duplicate = CheckDuplicateProgramme({ .Faculty = study["SFAK"].Text(),
                                                   .Programme = study["SSTUPR"].Text(),
                                                   .Kind = study["SDRUH"].Text(),
                                                   .Person = study["SOIDENT"].AsInt(),
                                                   .Study = study["SIDENT"].AsInt(),
                                                   .Enrolled = date,
                                                   .Purpose = DuplicateFor::EnrolmentChange });
  // Ends the whole command before anything is written; no text is added here.
  if (duplicate) throw Abort();
}

// Serves three columns. SDNZAPIS belongs to the next state (SNSTAV, SDNSTAV), SDZAPIS and SDZAPIS2
// to the present one (SSTAV, SDSTAV). Depending on the state, entering the date may also turn that
// state into "S".
static void EnterEnrolmentDate(TFStudent& f, const QString& column, const TLabel& label) {
  RequireStudy();
  Dataset& shown = f.QStud1;
  const bool next = column == "SDNZAPIS";
  const QString stateColumn = next ? "SNSTAV" : "SSTAV";
  const QString sinceColumn = next ? "SDNSTAV" : "SDSTAV";
  // Only the first letter of the state decides here, and the same letter is compared again just
  // before the write.
  const QString state = shown[stateColumn].Text().left(1);
  if (next && state.isEmpty()) RefuseCommand("Nelze zadat datum zápisu, nejsou vyplněny údaje NOVÉHO studijního stavu");
  // The present state can take a date only if it is filled and SSKR has reached pmAktSkr; a later
  // year passes as well.
  if (!next && (state.isEmpty() || shown["SSKR"].AsInt() < StudyFacultyParams.pmAktSkr))
    RefuseCommand("Nelze zadat datum zápisu, student nemá aktuální akademický rok");
  const std::optional<QDate> date = EditEnrolmentDate({ .ForNextState = next,
                                                        .State = state,
                                                        .Present = shown[column].AsDay(),
                                                        .StateDate = shown[sinceColumn].AsDay(),
                                                        .CaptionSuffix = label.Caption() });
  // Cancelled. An emptied date goes on and clears the column, but never touches the state.
  if (!date) return;

  // "X" is the state of an admitted applicant. The second enrolment date, SDZAPIS2, never starts
  // the study.
  const bool admitted = !date->isNull() && state == "X" && column != "SDZAPIS2";
  // With a last day "N" is a conditional enrolment that the dean has allowed, else the preparation's "undetermined".
  const bool undetermined = next && state == "N" && shown["SDONSTAV"].IsNull();
  // With state "X" and 1 September entered in SDZAPIS, SDSTUPR, SDSTAV and SDZAPIS all become 1
  // September and SSTAV becomes "S". With "N" and no SDONSTAV under SDNZAPIS, SNSTAV and SDNSTAV
  // change in the same way but SDSTUPR stays.
  const bool beginsToStudy = admitted || (!date->isNull() && undetermined);
  if (admitted) RefuseSecondEnrolment(shown, *date);
  const bool changed = ChangeCurrentStudy("Nepodařilo se zadat datum zápisu", [&](Dataset& study) {
    // The decisions above rest on the state shown before the dialog was opened. If the row has
    // another state by now they no longer hold, so the error comes before the first column is set.
    if (study[stateColumn].Text().left(1) != state) throw Error("Studijní stav mezitím změnil jiný uživatel.");
    if (admitted) study["SDSTUPR"].Set(*date);
    if (beginsToStudy) {
      study[stateColumn].Set("S");
      study[sinceColumn].Set(*date);
    }
    study[column].Set(date->isNull() ? QVariant() : *date);
  });
  // A new state shows in more places than the date, so the study and the list are both read again.
  // For a date alone the list matters only if it has that column.
  if (changed) beginsToStudy ? RefreshStudyAndList() : RefreshIfListed({ column });
}

static void TellLongestStudy(TFStudent& f) {
  const int study = StoredStudy(f);
  if (IsEnded(f.QStud1["SSTAV"].Text())) RefuseCommand("Student už skončil studium");
  const MaxStudyLength longest = GetMaxStudyLength(study);
  // Failed ends the command without a further message. It differs from an empty End, which means
  // that the length was looked for but cannot be set.
  if (longest.Failed) return;
  ShowMsg(longest.End.isNull() ? "Maximální dobu studia nelze stanovit."
                               : "Maximální doba studia do " + DateToText(longest.End) + ".");
}

// Supervisors are rewarded for a study that ends within its standard length and one year.
static void ShowLastDayOfRewards(TFStudent& f) {
  const int key = StoredStudy(f);
  Dataset& study = f.QStud1;
  if (study["SDRUH"].Text() != "D" || IsEnded(study["SSTAV"].Text()))
    RefuseCommand("Jen pro aktivní doktorandské studium.");
  // The length comes in tenths of a year; -1 stands for a length that was not found.
  const int tenths = GetFieldMaxLength(study["SFID"].AsInt()).value_or(-1);
  if (tenths < 0) RefuseCommand("Nenalezena SDS");
  // The remaining days of an interrupted study run from the end of the interruption, if that is
  // known, otherwise from today.
  const bool interrupted = study["SSTAV"].AsLetter() == 'P' && !study["SDOSTAV"].IsNull();
  const QDate from = interrupted ? study["SDOSTAV"].AsDay() : Clock().date();
  // Ten tenths are the additional year. A length of 30 gives (30 + 10) * 365 / 10 = 1460 days;
  // after 1000 days of study 460 remain. Multiplying before dividing keeps the tenths in whole
  // numbers.
  QDate last = from.addDays((tenths + 10) * 365 / 10 - CountStudyDays(study));
  const MaxStudyLength longest = GetMaxStudyLength(key);
  if (longest.Failed) return;
  // The reward can't outlast the longest study. The message comes before the assignment because it
  // names the day first computed.
  if (!longest.End.isNull() && last > longest.End) {
    ShowMsg("Kvůli max. době studia byl max. den pro odměny snížen z původně vypočteného (" + DateToText(last) +
            ") na " + DateToText(longest.End) + " (max. doba studia).");
    last = longest.End;
  }
  // The day is only shown; no column of the study is set.
  f.edOdmenaMaxDo.SetText(DateToText(last));
}

static void ComputeStateExamResult(TFStudent& f) {
  const int key = StoredStudy(f);
  Dataset& study = f.QStud1;
  const bool editing = study.Editing();
  // Text still in the controls is moved into the row, so that the comparison below starts from
  // what the user sees.
  if (editing) study.StoreTypedText();
  const QString before = study["SCVYSLSZ"].Text();
  // Outside an edit the computation is told to write its result itself. During an edit it must not
  // write: the result goes into the field and is stored or dropped with the rest.
  const StateExamTotal total = ComputeStateExamTotal({ .Study = key,
                                                       .Faculty = StudyFaculty,
                                                       .Result = before,
                                                       .CreditStudy = study["SKREDITNI"].AsFlag(),
                                                       .Write = !editing });
  if (total.Result != before) editing ? study["SCVYSLSZ"].Set(total.Result) : RefreshIfListed({ "SCVYSLSZ" });
  // During an edit nothing has been stored yet, so the message about the diploma is left out.
  if (total.Result != before && !editing) TellIfDiplomaDataSent(key);
  // A result that came from the exam terms must not be overtyped, so its field is closed during
  // the edit.
  if (!editing || !total.FromTerms) return;
  f.EditSCVyslSZ.SetReadOnly(true);
  f.EditSCVyslSZ.SetGround(clWindow);
}

static void ComputeStudyResult(TFStudent& f) {
  const int key = RequireStudy("Není co");
  if (f.QStud1["SSTAV"].AsLetter() != 'A') RefuseCommand("Není co");
  const QString result = ComputeOverallStudyResult(key, f.QStud1["SFAK"].Text(), f.QStud1["SDRUH"].Text());
  // "X" ends the command without a question. An empty result is a valid one: it means no honours.
  if (result == "X") return;
  const QString name = Quoted(result.isEmpty() ? "bez vyznamenání" : GetCodeName("CVYSL", result));
  const QString stored = f.QStud1["SCVYSL"].Text();
  // The box may differ from the stored column during an edit. With "1" stored and the box unticked
  // the present result is empty, so a computed "1" is still offered. Other stored codes have no
  // tick and are taken as they are.
  const QString present = f.chbCVysl.Checked() ? "1" : stored == "1" ? "" : stored;
  if (result == present) RefuseCommand("Spočten stejný celkový výsledek " + name);
  if (!AskYesNo("Spočten celkový výsledek " + name + ". Chcete ho uložit", true)) return;
  // The edit takes the result through the box, which is ticked only for "1".
  if (f.QStud1.Editing()) return f.chbCVysl.SetChecked(result == "1");
  SetColumn(f, "SCVYSL", result, "Chybka");
  TellIfDiplomaDataSent(key);
}

static void TellLastDayForHonours(TFStudent& f) {
  const int key = StoredStudy(f);
  Dataset& study = f.QStud1;
  // The credit flag is required at the university only; elsewhere the kind of study is enough.
  if (!IsBachelorOrMaster(study["SDRUH"].Text()) || (AtUniversity() && !study["SKREDITNI"].AsFlag()))
    RefuseCommand(
        "Nejzazší datum absolvování pro nárok na vyznamenání se stanovuje jen pro pregraduální a na VQ navíc jen kreditní studia.");
  const bool extraYear = Settings().HonoursExtraYearFaculties.Contains(study["SFAK"].Text());
  const StandardLength standard = ComputeStandardLengthEnd(study, { .AddYear = extraYear });
  if (!standard.Known) RefuseCommand("Nelze stanovit nejzazší datum absolvování pro nárok na vyznamenání.");
  const MaxStudyLength longest = GetMaxStudyLength(key);
  if (longest.Failed) return;
  // The earlier of the two ends counts; without a longest length the standard one stands alone.
  const QDate last = longest.End.isNull() ? standard.End : std::min(standard.End, longest.End);
  // The last digit of the length is the tenths: "30" is shown as "3,0", with the additional year
  // as "3,0 + 1 rok".
  const QString length = standard.Length.chopped(1) + "," + standard.Length.right(1) + (extraYear ? " + 1 rok" : "");
  // For the listed states the limit is compared with today, for others with the day the state
  // began. A study that ended in time thus brings no warning when it is looked at later.
  const QDate reached = IsOneOf(study["SSTAV"].AsLetter(), "DOPRSUVX") ? Clock().date() : study["SDSTAV"].AsDay();
  ShowMsg("Nejzazší datum absolvování pro nárok na vyznamenání je " + DateToText(last) + " (délka studia: " + length +
          ")." + (reached > last ? "\r\n\r\nToto datum bylo překročeno!" : ""));
}

// ---- "Studium"

static void MailAboutAdvance(TFStudent& f) {
  const int key = StoredStudy(f);
  if (!AskYesNo("Má se studentovi odeslat e-mail o provedení kontroly pro postup do dalšího roku studia", true)) return;
  QStringList errors;
  TemplatedMail mail{ .Application = "student",
                      .Template = "stud_sstav_postup",
                      .Faculty = CurrentFaculty,
                      .Tags = { { "<obor_kod>", f.QStud1["SOBOR"].Text() } },
                      .Persons = { f.QStud1["SOIDENT"].Text() },
                      .Studies = { QString::number(key) },
                      .Errors = &errors };
  // Each pair yields two tags from one column: "fakulta" with "FAK" takes the code in SFAK and
  // fills <fakulta> with the Czech name and <fakulta_en> with the English one.
  for (const auto& [tag, table] : { std::pair<QString, QString>{ "fakulta", "FAK" },
                                    { "druh", "DRUH" },
                                    { "fst", "FST" },
                                    { "obor_nazev", "OBOR" } }) {
    const QString code = f.QStud1["S" + table].Text();
    mail.Tags.push_back({ "<" + tag + ">", GetCodeName(table, code) });
    mail.Tags.push_back({ "<" + tag + "_en>", GetCodeNameEn(table, code) });
  }
  const bool sent = SendMailNG(mail);
  // The sending adds its messages to the list that the mail points to. The outcome is put in
  // front, so remarks are shown even after a mail that was sent.
  errors.prepend(sent ? "E-mail byl odeslán." : "Odeslání e-mailu se nezdařilo.");
  ShowMsg(errors.join("\r\n"));
}

static void FillStudentNumber(TFStudent& f) {
  const int key = RequireStudy();
  // A number already given is never replaced. The row must not be in an edit either, because the
  // generator works by the key and not on the open row.
  if (!f.QStud1["SSTCISLO"].IsNull()) RefuseCommand("Číslo indexu je již vyplněno.");
  if (f.Editing()) RefuseCommand("Studium je třeba nejprve uložit.");
  GenerateRandomStudentNumbers(CurrentFaculty, key);
  RefreshIfListed({ "SSTCISLO" });
}

// Ties the commands to their buttons. The handlers hold the window by reference and look up the
// study at each click, so they follow the user from study to study.
static const StudentCommands commands([](TFStudent& f) {
  f.LSTevorJazykEng.OnClick = [&f](TComponent*) {
    if (f.QStud1.Editing() && f.chbSTevorJazykEng.Enabled())
      f.chbSTevorJazykEng.SetChecked(!f.chbSTevorJazykEng.Checked());
  };
  const std::pair<TControl*, void (*)(TFStudent&)> buttons[] = {
    { &f.TDPlusCSSZ, ChangeInsuranceDate },      { &f.TRef2, ChooseSecondReferent },
    { &f.TMusSkol, ChoosePartnerSchools },       { &f.TDExInstitut, ChooseExternalInstitutions },
    { &f.TMaxDoKdy, TellLongestStudy },          { &f.btnOdmenaMaxDo, ShowLastDayOfRewards },
    { &f.TSCvyslSZ, ComputeStateExamResult },    { &f.TSCVysl, ComputeStudyResult },
    { &f.TSVyznDo, TellLastDayForHonours },      { &f.bMailSStav, MailAboutAdvance },
    { &f.btnDopoctiCIndexu, FillStudentNumber },
  };
  // The function pointer is copied into each handler, since the array is gone when this function
  // returns.
  for (const auto& [button, work] : buttons) button->OnClick = [&f, work = work](TComponent*) { work(f); };
  f.TSmlouva.OnClick = [&f](TComponent*) {
    OpenAgreementChooser({ .Study = StoredStudy(f), .Editable = f.TStEdit.Enabled() });
  };
  f.TSDZapis.OnClick = [&f](TComponent*) { EnterEnrolmentDate(f, "SDZAPIS", f.LSDZapis); };
  f.TSDZapis2.OnClick = [&f](TComponent*) { EnterEnrolmentDate(f, "SDZAPIS2", f.LSDZapis2); };
  f.TSDNZapis.OnClick = [&f](TComponent*) { EnterEnrolmentDate(f, "SDNZAPIS", f.LSDNZapis); };
});
