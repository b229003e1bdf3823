/*
 * Runs the checks that an edited application must pass in its decision part before it is saved.
 * CheckDecisions builds one EditedApplication and hands it by reference through a chain of
 * conditions, and the first that fails ends the chain, so the user deals with one problem at a
 * time. Within a check the conditions that make it hold come first and the message last, so Refuse
 * or Ask is reached only when they have all failed. Refuse states a rule that must be met, whereas
 * Ask leaves the decision to the user and its answer becomes the result of the check.
 */
#include "programs/applicant/admission/decision_checks.h"

#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/rules/admission_result_codes.h"
#include "domain/rules/application_result.h"
#include "domain/validation/applicant_input_checks.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "programs/applicant/admission/appeal_result_checks.h"
#include "programs/applicant/record/edited_application.h"

// Who was admitted by hand stays undecided when the reason turns out to be a mistake and is taken back.
static bool ConfirmRefusalOfAdmitted(const EditedApplication& a) {
  const QString result = a.Now("UVPR");
  // Each condition before Ask is a reason not to ask. The question remains for a stored
  // application where this edit changed UNELZEPR but left a result given by hand as it was.
  // Whoever changes UVPR in the same edit has dealt with the contradiction already.
  return a.IsNew || !a.Changed("UNELZEPR") || a.Changed("UVPR") || !IsGivenByHand(result) ||
         !WhyResultStands(a.Row).isEmpty() ||
         Ask({ a.Window.chbUNelzePr }, "Uchazeč je přijat s výsledkem\r\n" + Quoted(GetCodeName("VPR", result)) +
                                           ".\r\n\r\nOpravdu nemá být přijat");
}

// With the tick set the Czech reason is obligatory and the English one is not looked at; without
// it both must be empty. If both are filled, the message points to the Czech one, and the English
// one is named at the next attempt.
static bool CheckReasonOfRefusal(const EditedApplication& a) {
  TFUchazec& f = a.Window;
  if (a.Flag("UNELZEPR")) return CheckFilled(f.MemoUDuvodNelzePr, "\"Důvod nepřijetí\"") && ConfirmRefusalOfAdmitted(a);
  const bool czech = !a.Now("UDUVODNELZEPR").isEmpty();
  return (!czech && a.Now("UDUVODNELZEPRA").isEmpty()) ||
         Refuse(
             { czech ? f.MemoUDuvodNelzePr : f.MemoUDuvodNelzePrA },
             QString("Důvod nepřijetí:") + (czech ? "" : " - \"anglicky\"") +
                 "\r\npoložka může být vyplněna jen v případě zaškrtnutí položky \"Uchazeč nebyl přijat, protože nesplnil podmínku\"");
}

// What was decided for the former field by hand is not computed anew. He may well have applied for another one because
// of it.
static bool ConfirmForOtherField(const EditedApplication& a) {
  if (a.IsNew || !a.Changed("UFID") || a.IsCourse()) return true;
  const QString result = a.Now("UVPR"), reason = a.Now("UDUVODNELZEPR");
  // The tick must have been there before the edit and still be there with the same reason. The
  // answer is returned at once, so the question about the result below is not put as well.
  if (a.Flag("UNELZEPR") && a.Before("UNELZEPR") == "A" && !a.Changed("UDUVODNELZEPR"))
    return Ask({ a.Window.MemoUDuvodNelzePr }, "Uchazeč nemohl být přijat do předchozího oboru, důvod:\r\n" + reason +
                                                   "\r\n\r\nPlatí to i pro nový obor");
  return !IsGivenByHand(result) || a.Changed("UVPR") ||
         Ask({ a.Window.cbUVPR }, "Uchazeč byl do předchozího oboru přijat s výsledkem\r\n" +
                                      Quoted(GetCodeName("VPR", result)) + ".\r\n\r\nPlatí to i pro nový obor");
}

bool KontrolaDoplnovacihoRizeni(const EditedApplication& a) {
  TFUchazec& f = a.Window;
  // An empty column counts as "X", so that an application where nothing was ever chosen passes the
  // same branches as one with "X" stored.
  const QString result = DefaultIfEmpty(a.Now("UVPRDOPLNOVACI"), "X");
  const QString dateLabel = Quoted(f.LUDVPRDoplnovaci.Caption()), resultLabel = Quoted(f.LUVPRDoplnovaci.Caption());
  const auto name = [](const char* code) { return Quoted(GetCodeName("VDR", code)); };
  const bool dated = !a.Now("UDVPRDOPLNOVACI").isEmpty();
  if (IsAdmittingResult(a.Now("UVPR"))) {
    return (!dated && result == "X") ||
           Refuse(
               { dated ? static_cast<TControl&>(f.EditUDVPRDoplnovaci) : f.cbUVPRDoplnovaci },
               "V případě kladného rozhodnutí děkana nemůže být nastaveno doplňovací řízení.\r\n\r\n1. vymažte položku " +
                   dateLabel + "\r\n2. položku " + resultLabel + " nastavte na " + name("X"));
  }
  // "X" must have no date. Any other code but "A" passes here with or without one.
  if (result != "A") {
    return result != "X" || !dated ||
           Refuse({ f.EditUDVPRDoplnovaci }, "Položka " + dateLabel + " musí být prázdná, je-li položka " +
                                                 resultLabel + " ve stavu " + name("X"));
  }
  // An appeal has ended only when it has both a date and one of these results. With "S" and no
  // date it still counts as open, and "A" is then refused if UPREZKUMPREDAN is set, unless
  // StoodBesideAppeal says otherwise.
  const bool appealEnded = !a.Now("UDVPRPREZKUM").isEmpty() && IsOneOf(a.Now("UVPRPREZKUM"), "IMNSZ");
  if (a.Flag("UPREZKUMPREDAN") && !appealEnded && !a.StoodBesideAppeal()) {
    return Refuse({ f.cbUVPRDoplnovaci },
                  "Nelze nastavit stav " + name("A") +
                      ", pokud existuje nezamítnuté odvolání, které již bylo předáno na VESK (položka " +
                      Quoted(f.chbUPrezkumPredan.Caption()) + " nemůže být zaškrtnutá)");
  }
  return CheckFilled(f.EditUDVPRDoplnovaci, dateLabel);
}

// Nobody begins to study before the decision that admits him.
static bool CheckDecidedBeforeStudy(const EditedApplication& a) {
  TFUchazec& f = a.Window;
  const auto named = [](TControl& date, const QString& name) {
    return CheckedItem{ date, Quoted(name) + " (" + EnteredText(date) + ")" };
  };
  // Compares only where this decision admits and both dates are there; a missing one is no fault
  // here. The same day is allowed: a decision of 1 September goes with a study from 1 September,
  // one of 2 September does not.
  const auto inOrder = [&](bool admits, TControl& decided, const QString& name) {
    return !admits || EnteredText(decided).isEmpty() || a.Now("UDSTAV").isEmpty() ||
           CompareDateEdits(named(decided, name), named(f.EditUDStav, "Datum budoucího studijního stavu OD"),
                            { .OrEqual = true });
  };
  return inOrder(IsAdmittingResult(a.Now("UVPR")), f.EditUDRozh, "Datum rozhodnutí děkana v 1. stupni") &&
         inOrder(a.Flag("UVPRDOPLNOVACI"), f.EditUDVPRDoplnovaci, "Datum rozhodnutí v doplňovacím řízení") &&
         inOrder(IsOneOf(a.Now("UVPRPREZKUM"), "DPR"), f.EditUDVPRPrezkum, "Datum rozhodnutí v odvolacím řízení");
}

static bool ConfirmDaysToCome(const EditedApplication& a) {
  TFUchazec& f = a.Window;
  const std::tuple<const char*, TDBEdit&, TLabel&> days[] = {
    { "UDROZH", f.EditUDRozh, f.LUDRozh },
    { "UDVPRDOPLNOVACI", f.EditUDVPRDoplnovaci, f.LUDVPRDoplnovaci },
    { "UDVPRPREZKUM", f.EditUDVPRPrezkum, f.LUDVPRPrezkum },
    { "UPDPRIJETI", f.EditUPDPrijeti, f.LUPDPrijeti },
  };
  // Stops at the first date that the user does not confirm. Only dates changed in this edit are
  // asked about, so a later save of the same application does not repeat the question.
  return std::ranges::all_of(days, [&](const auto& one) {
    const auto& [column, edit, label] = one;
    const QDate day = a.Row[column].AsDay();
    return !a.Changed(column) || !IsFarAhead(day) ||
           Ask({ edit }, label.Caption() + ": zadali jste budoucí datum " + DateToText(day) + ". Je to v pořádku");
  });
}

bool CheckDecisions() {
  const EditedApplication a;
  TFUchazec& f = a.Window;
  constexpr DateRule anyDay{ .After = Future::Allowed };
  // The order matters: the entry of a supplementary date is checked before the rules that use it,
  // and the comparison with the start of study comes last, when all three decision dates have
  // passed CheckDateEdit. Since anyDay lets future dates through, ConfirmDaysToCome has to ask
  // about them.
  return CheckDateEdit({ f.EditUDRozh, f.LUDRozh.Caption() }, anyDay) &&
         CheckAdmissionResultCode(f.EditUVPR, f.cbUVPR, a.Kind()) && CheckReasonOfRefusal(a) &&
         ConfirmForOtherField(a) &&
         (a.Now("UVPRPREZKUM") != "S" || !a.Now("UDVPRPREZKUM").isEmpty() ||
          Refuse({ f.EditUDVPRPrezkum }, "Pro vybraný výsledek rozhodnutí je nutné vyplnit datum rozhodnutí")) &&
         CheckDateEdit({ f.EditUDVPRDoplnovaci, f.LUDVPRDoplnovaci.Caption() }, anyDay) &&
         KontrolaDoplnovacihoRizeni(a) &&
         CheckDateEdit({ f.EditUDVPRPrezkum, f.LUDVPRPrezkum.Caption() + "(" + f.LPrezkumRizeni.Caption() + ")" },
                       anyDay) &&
         ConfirmDaysToCome(a) && KontrolaOdvolani() && CheckDecidedBeforeStudy(a);
}
