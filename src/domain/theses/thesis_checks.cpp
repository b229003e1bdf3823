// The checks behind "&OK" of the thesis editor. The first one that fails leads to its field and ends them.
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/theses/thesis_window.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/study_record_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/house.h"
#include "shell/faculty_parameters.h"
#include "shell/icon_message_windows.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

static bool IsFilled(TControl& control) { return !EnteredText(control).isEmpty(); }

// Runs the checks in a chain that stops at the first refusal, or at the first question answered
// with no. The order matters: the faculty is checked before limits are read by DFAK, and
// CheckDates comes before the checks that compare days. CheckFields is more than a check, as it
// also sets DNOBOR and leaves diplomaField_ behind.
bool TDiplEdit::CheckThesis() {
  BindSupervisor();
  if (IsNew() && Study()) RefuseWhoHasLeft(Study());
  if (IsNew() && Study() && HasOtherFinalThesis(Study(), Q1Dipl) &&
      !Ask({ eDStudent },
           "Student má již přiřazenou závěrečnou nearchivovanou práci.\r\nChcete mu přesto přidělit další"))
    return false;
  // The year may lie up to ten years past the faculty's current one: with pmAktSkr 2024 the last
  // one accepted is 2034. The original's language, the extent and the field behind LDPocetN are
  // asked only of type M.
  return CheckCodeListBinding(cbDTyp, "typ práce") && CheckCodeListBinding(cbDFak, "fakulta") &&
         CheckAcademicYearRange({ .Control = eDSkR, .Label = LSkr.Caption(), .Required = true },
                                { .Min = 1900, .Max = GetFacultyParams(Now("DFAK")).pmAktSkr + 10 }) &&
         CheckTitle() && (!IsType("M") || CheckCodeListBinding(cbDJazykOrig, "jazyk originálu")) && CheckPersons() &&
         CheckFields() && CheckFormOfStudy() &&
         (!IsType("M") || (CheckFilled(eDRozsah, LDRozsah.Caption()) && CheckFilled(eDPocetN, LDPocetN.Caption()))) &&
         CheckDates() && CheckDefence() && CheckOrderOfDates() && CheckYearsOfDays() && CheckHandInDatesForDefence() &&
         CheckDefenceAfterAssignmentGap();
}

bool TDiplEdit::CheckTitle() {
  // The user is led to the field that he can type in.
  const bool english = Now("DJAZYK") == "ENG";
  TMemo& title = !eDNazev.ReadOnly() ? eDNazev : english ? eDANazev : eDCNazev;
  TMemo& topic = !eDTema.ReadOnly() ? eDTema : english ? eDATema : eDCTema;
  // Whichever memo the user is led to, the tests below read eDNazev and eDTema, so this call has
  // to come before them.
  FollowLanguage();
  // A thesis that uses a topic may stay without a title until it is assigned; one without a topic
  // needs its title at once.
  if (topicUsed_ && !IsFilled(eDTema)) return RefuseEmpty({ topic, LDTema.Caption() });
  if ((!topicUsed_ || IsAssigned()) && !IsFilled(eDNazev))
    return RefuseEmpty({ title, IsType("M") ? "název originálu" : "název práce" });
  return !MarkDuplicateTitle() || Ask({ title }, "Název práce je duplicitní.\r\nChcete práci přesto uložit");
}

bool TDiplEdit::CheckPersons() {
  const std::vector<Person> persons = Persons();
  // Both numbers rest on the order of Persons: the supervisors first, then the opponents, then
  // those without a limit. The loop below indexes without a test of the size, so the list must
  // hold at least six.
  constexpr size_t kSupervisors = 2, kLimited = 6;
  for (const Person& person : persons) {
    if (!CheckCodeListBinding(person.Picker, person.Item)) return false;
  }
  // Only a changed code is measured against the limit, so a person who was already over it does
  // not block the saving of other changes. The limit is taken for the faculty and year now in the
  // editor, not for the stored ones.
  for (size_t index = 0; IsAssigned() && index < kLimited; ++index) {
    const Person& person = persons[index];
    if (person.Code.BoundField()->Changed() && !CheckPersonThesisLimit({ .Thesis = Key(),
                                                                         .Code = EnteredText(person.Code),
                                                                         .Name = person.Name.Text(),
                                                                         .Faculty = Now("DFAK"),
                                                                         .Year = Now("DSKR"),
                                                                         .Supervisor = index < kSupervisors,
                                                                         .Edit = &person.Code }))
      return false;
  }
  // The loop does not stop at the first repeat: with codes A, B, A, B both the third and the
  // fourth person are reported. Empty codes are passed over, so several vacant places are no
  // duplicates.
  bool distinct = true;
  QStringList codes;
  for (const Person& person : persons) {
    const QString code = EnteredText(person.Code);
    if (!code.isEmpty() && codes.contains(code))
      distinct = Refuse({ person.Code },
                        "Osoba " + person.Name.Text() + " (" + code + ") je uvedena vícekrát, záznam nebude uložen.");
    codes << code;
  }
  return distinct;
}

bool TDiplEdit::CheckFields() {
  if (!CheckCodeListBinding(btUstav, LDUstav.Caption()) || !CheckCodeListBinding(btUstav2, LDUstav2.Caption()))
    return false;
  const TParamsF& faculty = GetFacultyParams(Now("DFAK"));
  // The field of study is required only when the faculty has the switch on and the invitation is
  // ticked.
  const CheckedItem field{ eDObor, LDObor.Caption(), faculty.pmDiplOborVerejne && chbPozvat.Checked() };
  if (Now("DOBHAJOBA") == "U" ? !CheckCodeListBinding(btObor, field.Label)
                              : !CheckFieldOfStudy(field, { .Faculty = Now("DFAK") }, UsedFor::Anything))
    return false;

  // Emptied first, because the returns below would otherwise leave the result of a former attempt
  // for the save to use.
  diplomaField_ = {};
  if (IsType("Z")) return true;  // a course has no field in the state register
  Field& registered = Q1Dipl["DNOBOR"];
  if (faculty.pmKDNObor) {
    const QString item = Quoted(LDNObor.Caption());
    // A study with a single field leaves no choice, so its field replaces whatever the thesis had.
    // This comes before the checks, which then see the new value.
    if (Study() && student_.Field2.isEmpty()) registered.Set(student_.Field1);
    if (Study() ? !CheckCodeEdit({ eDNobor, item, true }, { .Table = "NOBORFAK" }, &eDFak)
                : !CheckCodeListBinding(btNObor, item))
      return false;
    // This only informs of the change and does not stop the save. A field filled for the first
    // time is not reported.
    if (!registered.OldText().isEmpty() && registered.Changed())
      ShowMsg("Byla změněna položka " + item + "\r\n(z " + Quoted(registered.OldText()) + " na " +
              Quoted(registered.Text()) + ")");
  }
  if (!Study()) return true;
  // The user may be asked to choose here when the study has two fields and the thesis none.
  const std::optional<DiplomaField> found = CheckThesisDiplomaField(ThesisStep::Save, Study(), registered.Text());
  if (!found) {
    LeadTo(eDNobor);
    return false;
  }
  diplomaField_ = *found;
  // After a failure he may write another thesis, in the other field.
  if (Now("DOBHAJOBA") == "N" && HasOtherFinalThesis(Study(), Q1Dipl)) diplomaField_.SetStudy = false;
  // Takes over the code that was chosen or filled in by the check; where the faculty does not
  // watch the field, the same text returns.
  registered.Set(found->Code);
  return true;
}

bool TDiplEdit::CheckFormOfStudy() {
  const QString form = Now("DFST");
  if (!Study() || form.isEmpty()) return true;
  // A difference is only a question, and a yes counts as agreement. The second comparison, with
  // the form that belongs to DFINANCEDOK, comes only after the first has passed.
  const auto agrees = [&](const QString& other, const QString& whose) {
    return form == other || Ask({ eDFST }, "Upozornění:\r\nForma studia u práce (" + form + ") se neshoduje\r\n" +
                                               whose + " (" + other + ")\r\nJe to v pořádku");
  };
  return agrees(student_.Form, "s formou studia studenta") &&
         (Now("DFINANCEDOK").isEmpty() ||
          agrees(GetCodeListColumn("FINANCEDOK", Now("DFINANCEDOK"), "FST"), "s finacováním doktoranců"));
}

bool TDiplEdit::CheckDates() {
  // Emptied after a failed defence, it lets the student hand in the reworked thesis.
  const bool handedIn = electronicEditable_ && Now("DOBHAJOBA") != "N";
  // Without a study these six days must be empty. The electronic hand-in and the invitation are
  // not in the list and are not tested for it.
  for (TEdit* date : { &eDDPrihlasen, &eDDZadano, &eDDTerminOdevzdani, &edDOdevzdaniTisk, &edDUspech, &edDObhajoba }) {
    if (!Study() && !CheckEmptyEdit(*date, "práce nemá zatím řešitele")) return false;
  }
  const DateRule anyDay{ .After = Future::Allowed };
  const bool published = chbPozvat.Checked();
  // What is required grows with the state of the thesis: the day of listing always, the day of
  // signing up once there is a study, the day of assignment once it is assigned. Only the days
  // given anyDay, and the defence, are expressly allowed to lie in the future.
  return CheckDateEdit({ eDDVypsano, "datum vypsání", true }) &&
         CheckDateEdit({ eDDPrihlasen, "datum přihlášení", Study() != 0 }) &&
         CheckDateEdit({ eDDZadano, "datum zadání", IsAssigned() }) &&
         CheckDateEdit({ eDDTerminOdevzdani, "datum, do kdy má student odevzdat" }, anyDay) &&
         CheckDateEdit({ edDOdevzdaniTisk, "datum odevzdání tištěné podoby" }, anyDay) &&
         CheckDateEdit({ edDOdevzdaniElektronicke, "datum odevzdání elektronické podoby", handedIn }, anyDay) &&
         CheckDateEdit({ edDUspech, "datum obhájení" }) && CheckDateEdit({ eDDPozvanka, "datum pozvánky" }, anyDay) &&
         CheckDateEdit({ edDObhajoba, "datum a čas konání obhajoby", published },
                       { .Parts = DateTimeModeFor(published), .After = Future::Allowed });
}

bool TDiplEdit::CheckDefence() {
  if (!CheckCodeListBinding(btPredseda, "předseda komise")) return false;
  if (!readOnly_ && IsType("G") && rgDZaver.ItemIndex() < 0)
    return Refuse({ rgDZaver }, "Zvolte \"Charakteristiku obhajoby\" rigorózní práce");
  const QDate today = Clock().date();
  const QDate defence = Q1Dipl["DDOBHAJOBA"].AsDay();
  const QDate former = Q1Dipl["DDOBHAJOBA"].OldValue().toDate();
  if (!IsType("I") || !former.isValid() || former >= today || defence <= today || defence >= former.addMonths(6))
    return true;
  const QString rule =
      "Opakování obhajoby disertační práce může být nejdříve za šest měsíců od první neúspěšné obhajoby.";
  // One that did not take place has no result of its day.
  const QDate result = Q1Dipl["DDUSPECH"].AsDay();
  // With DOBHAJOBA N and no result older than the former day, the defence counts as failed and the
  // new day is refused. Otherwise it may have been just put off, and the user decides: a result of
  // 5 January does not belong to a defence on 10 January.
  if (Now("DOBHAJOBA") != "N" || (result.isValid() && result < former))
    return Ask({ edDObhajoba }, rule + "\r\nByla obhajoba dne " + DateToText(former) + " jen odložena");
  LeadTo(edDObhajoba);
  ShowInformation(rule);
  return false;
}

bool TDiplEdit::CheckOrderOfDates() {
  // An empty day on either side passes, since required days were settled in CheckDates; only two
  // filled ones are compared.
  const auto notAfter = [](TEdit& first, TEdit& second, const char* fault) {
    return !IsFilled(first) || !IsFilled(second) || CheckDateNotAfter({ first, fault }, second);
  };
  // The dean may forgive a late hand-in, and the title is put right all the same.
  const bool entered =
      std::ranges::any_of(QStringList{ "DDODEVZDANI", "DDODEVZDANIELEKTRONICKE", "DDUSPECH", "DDOBHAJOBA" },
                          [this](const QString& day) { return Q1Dipl[day].Changed(); });
  // Zero turns off the distance checks below, so an edit that touches none of the four days is not
  // held up by an interval stored earlier.
  const int days = entered ? GetFacultyParams(Now("DFAK")).pmLhutaDoObhajoby : 0;
  const auto apart = [days, planned = Q1Dipl["DDOBHAJOBA"].Changed()](TEdit& handedIn, TEdit& defence,
                                                                      const char* item) {
    if (days <= 0 || !IsFilled(handedIn) || !IsFilled(defence)) return true;
    // One that stands before the hand-in was missed or failed, and the thesis awaits the next.
    const bool former = !planned && EnteredDate(defence).date() < EnteredDate(handedIn).date();
    return former || CheckDateDistance({ handedIn, item }, defence, days);
  };
  const auto defenceAfterAssignment = [this] {
    if (!IsFilled(eDDZadano) || !IsFilled(edDObhajoba)) return true;
    // The defence must not be past only at the moment the invitation becomes published; a thesis
    // published earlier can still be saved after its defence. Today's date passes.
    if (!wasPublished_ && chbPozvat.Checked() && Q1Dipl["DDOBHAJOBA"].AsDay() < Clock().date()) {
      LeadTo(edDObhajoba);
      ShowWarning("Zveřejnění pozvánky k obhajobě: datum obhajoby nemůže být menší než dnešní datum");
      return false;
    }
    return CompareDateEdits({ eDDZadano }, { edDObhajoba },
                            { .OrEqual = true, .Message = "Datum obhajoby nesmí být menší než datum zadání" });
  };
  // The chain given as the second argument has already run and shown its message when this is
  // entered. After a failure the focus goes to the edit named here, whichever field the inner
  // check led to.
  const auto orLeadTo = [](TEdit& edit, bool passed) {
    if (!passed) LeadTo(edit);
    return passed;
  };
  const bool failed = Now("DOBHAJOBA") == "N";  // then the student reworks the thesis and hands it in once more
  TEdit& printed = edDOdevzdaniTisk;
  TEdit& electronic = edDOdevzdaniElektronicke;
  // clang-format off
  return notAfter(eDDVypsano, eDDPrihlasen, "Datum vypsání nesmí být větší než datum přihlášení") &&
    notAfter(eDDVypsano, eDDZadano, "Datum vypsání nesmí být větší než datum zadání") &&
    notAfter(eDDPrihlasen, eDDZadano, "Datum přihlášení nesmí být větší než datum zadání") &&
    notAfter(eDDZadano, eDDPozvanka, "Datum zadání nesmí být větší než datum pozvánky") &&
    defenceAfterAssignment() &&
    notAfter(eDDPozvanka, edDObhajoba, "Datum pozvánky nesmí být větší než datum obhajoby") &&
    notAfter(eDDZadano, eDDTerminOdevzdani, "Datum zadání nesmí být větší než do kdy má student odevzdat") &&
    notAfter(eDDZadano, printed, "Datum zadání nesmí být větší než datum odevzdání tištěné podoby") &&
    notAfter(eDDZadano, electronic, "Datum zadání nesmí být větší než datum odevzdání elektronické podoby") &&
    (failed || orLeadTo(edDUspech,
      notAfter(printed, edDUspech, "Datum obhájení musí být větší / rovno než datum odevzdání tištěné podoby") &&
      apart(printed, edDUspech, "Nesouhlasí lhůta mezi datem odevzdání tištěné podoby a datem obhájení") &&
      notAfter(electronic, edDUspech, "Datum odevzdání elektronické podoby nesmí být větší než datum obhájení") &&
      apart(electronic, edDUspech, "Nesouhlasí lhůta mezi datem odevzdání elektronické podoby a datem obhájení"))) &&
    orLeadTo(edDObhajoba,
      apart(printed, edDObhajoba, "Nesouhlasí lhůta mezi datem odevzdání tištěné podoby a datem obhajoby") &&
      apart(electronic, edDObhajoba, "Nesouhlasí lhůta mezi datem odevzdání elektronické podoby a datem obhajoby"));
  // clang-format on
}

// In autumn a day of the coming spring is typed without its year, and in January one of December. What was assigned a
// year ago may have that of last spring, and what has been handed in is often entered only before its defence.
bool TDiplEdit::CheckYearsOfDays() {
  const bool failed = Now("DOBHAJOBA") == "N";  // then it is reworked, by a new deadline
  const bool handedIn = !failed && (IsFilled(edDOdevzdaniTisk) || IsFilled(edDOdevzdaniElektronicke));
  // An unchanged day passes untested, so an unusual one that is already stored does not block
  // later edits.
  const auto accepts = [this](bool (*isRight)(const CheckedItem&, const QDate&), TEdit& edit, const char* column,
                              const char* label) {
    return !Q1Dipl[column].Changed() || isRight({ edit, label }, Q1Dipl[column].AsDay());
  };
  // The deadline no longer matters once the thesis is handed in, nor the planned defence once a
  // day of the result is filled. The two hand-in days have no such exception.
  return (handedIn || accepts(AcceptsDeadline, eDDTerminOdevzdani, "DDTERMINODEVZDANI", "Odevzdat do")) &&
         (IsFilled(edDUspech) || accepts(AcceptsDeadline, edDObhajoba, "DDOBHAJOBA", "Obhajoba")) &&
         accepts(AcceptsComingDay, edDOdevzdaniTisk, "DDODEVZDANI", "Datum odevzdání tištěné podoby") &&
         accepts(AcceptsComingDay, edDOdevzdaniElektronicke, "DDODEVZDANIELEKTRONICKE",
                 "Datum odevzdání elektronické podoby");
}

bool TDiplEdit::CheckHandInDatesForDefence() {
  // A missing printed copy counts only where one is required, while a missing electronic day
  // always does.
  const bool noPrinted = printedCopyRequired_ && !IsFilled(edDOdevzdaniTisk);
  const bool noElectronic = !IsFilled(edDOdevzdaniElektronicke);
  if (!noPrinted && !noElectronic) return true;
  // An empty day asks for nothing, and neither does one before ParMezniDobHajoby; that day itself
  // already does. This spares older theses the hand-in dates.
  const auto needsThem = [this](const char* column) {
    return !Q1Dipl[column].IsNull() && Q1Dipl[column].AsDay() >= ParMezniDobHajoby.date();
  };
  TEdit& missing = noPrinted ? edDOdevzdaniTisk : edDOdevzdaniElektronicke;
  // After a failure the day is that of the failure, and the reworked thesis is still to come.
  if (Now("DOBHAJOBA") != "N" && needsThem("DDUSPECH")) {
    LeadTo(missing);
    if (noPrinted) {
      ShowInformation("Vyplňte datum odevzdání tištěné podoby");
    } else if (electronicEditable_) {
      ShowInformation("Vyplňte datum odevzdání elektronické podoby");
    } else {
      ShowError(
          "Záznam nelze uložit.\r\nJe třeba mít vyplněné datum odevzdání elektronické podoby,\r\nale není povolena editace této položky");
    }
    return false;
  }
  // A thesis with DOBHAJOBA N also gets here, so after a failure the missing dates can still raise
  // the question, though not the refusal.
  if (!needsThem("DDOBHAJOBA")) return true;
  QStringList names;
  if (noPrinted) names << "Datum odevzdání tištěné podoby";
  if (noElectronic) names << "Datum odevzdání elektronické podoby";
  return Ask({ missing },
             "UPOZORNĚNÍ!\r\n\r\n" + names.join("\r\na ") + "\r\n by mělo být vyplněno a není.\r\nChcete pokračovat");
}

bool TDiplEdit::CheckDefenceAfterAssignmentGap() {
  const int days = GetFacultyParams(Now("DFAK")).pmLhutaObhajoba;
  if (days <= 0 || !IsFilled(eDDZadano) || !IsFilled(edDObhajoba)) return true;
  // The gap must be longer than the limit, not equal to it: with 30 days and an assignment on 1
  // March, a defence on 31 March still raises the question and 1 April passes. A yes lets the
  // shorter gap be saved.
  return Q1Dipl["DDZADANO"].AsDay().daysTo(Q1Dipl["DDOBHAJOBA"].AsDay()) > days ||
         Ask({ edDObhajoba },
             "UPOZORNĚNÍ!\r\n\r\nMezi datem zadání práce a předpokládaným datem obhajoby dosud neuplynula požadovaná lhůta " +
                 QString::number(days) + " dní.\r\nChcete opravdu zadat toto datum obhajoby");
}
