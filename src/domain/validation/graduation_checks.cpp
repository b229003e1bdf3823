// What a study must have before its state becomes "graduated", and the ceremony that goes with it.
#include "common/feature_switches.h"
#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/text/dates_and_holidays.h"
#include "domain/ceremonies/ceremony_state.h"
#include "domain/rules/state_exam_result.h"
#include "domain/rules/study_codes.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/study_state_checks.h"
#include "platform/house.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// Two checks below splice this fragment into a longer condition, one inside a case and one between
// "and"s, so it must not get a top-level "or" without parentheses. A change of the listed ZTYP
// values changes both checks at once.
static const QString stateExamParts = "ZTYP in ('1', 'P', 'R', 'D', 'I', 'M')";

// ---- the date

bool CheckGraduatedStateDate(const CheckedItem& date, const QString& newState, const QString& kind, int study) {
  if (newState != "A") return true;
  const bool degree = IsDegreeOrRigorous(kind);
  // Kinds accepted by IsDegreeOrRigorous may have today's date at the latest, the others one up to
  // 60 days ahead: on 1 March they pass up to 30 April and are refused from 1 May.
  if (EnteredDate(date.Control).date() > Clock().date().addDays(degree ? 0 : 60)) {
    return Refuse(date, "Datum studijního stavu \"Absolvoval\"\r\nnemůže být vyšší než dnešní datum" +
                            QString(degree ? "" : " + 60 dní"));
  }
  // Where IsDegreeStudy says no, the limit above is the whole check; the other kinds must also
  // match the last state examination part.
  return !IsDegreeStudy(kind) || CheckLastStateExamDate(date, study);
}

// The entered day must equal the day of the latest fulfilled part. Each step relies on the one
// before: an unfulfillable part, a failed query or a missing date ends the check before any dates
// are compared.
bool CheckLastStateExamDate(const CheckedItem& date, int study) {
  const QString cannot = "Student nemůže absolvovat.\r\n";
  if (QString result; !CheckExhaustedStateExamParts(study, result))
    return Refuse(date, cannot + "Nalezena nesplnitelná část SZ.");
  Query exams;
  // The case has no else, so rows that are not fulfilled parts give null, which Max skips; DATSZ
  // is therefore null when no part has 'S'. DATUM runs over all examinations of the study. Without
  // a "group by" there is one row even for a study with no examinations, so Empty() needs no test.
  exams.SetSql("select Max(case when " + stateExamParts +
               " and ZSPLCELK = 'S' then ZDATUM end) DATSZ, Max(ZDATUM) DATUM from ZKOUS where ZIDENT = :STUDY");
  exams.Params["STUDY"].Value = study;
  if (!ExecQuery(exams, { .Caption = "Chyba při kontrole data plnění poslední části SZ" })) return false;
  const QDate lastPart = exams["DATSZ"].AsDay(), lastExam = exams["DATUM"].AsDay();
  if (lastPart.isNull()) return Refuse(date, cannot + "Nenalezeno žádné datum plnění poslední části SZ.");
  if (lastPart != EnteredDate(date.Control).date())
    return Refuse(date, "Datum studijního stavu \"Absolvoval\"\r\nnení shodné s datem plnění poslední části SZ (" +
                            DateToText(lastPart) + ").");
  // DATUM includes the rows behind DATSZ and so is never the earlier one. With the last part on 10
  // June and some other examination on 12 June the user is asked; with both on 10 June it passes
  // silently.
  return lastPart >= lastExam ||
         Ask(date, "Ve zkouškách studenta je záznam s datem plnění (" + DateToText(lastExam) +
                       ") vyšším než je datum splnění poslední části SZ.\r\nChcete studenta přesto absolvovat");
}

// ---- examinations and theses

bool CheckStateExamsCompleted(const CheckedItem& state, const StateExamsCheck& study, int& thesis) {
  if (!study.Study) return true;
  // Only at this installation, and only for these kinds, are theses counted. A count that could
  // not be read blocks graduation just as two theses do; no thesis at all passes.
  if (AtInstallation(Settings().InstallationB) && IsDegreeOrRigorous(study.Kind)) {
    const std::optional<ActiveTheses> theses = CountActiveTheses(study.Study);
    if (!theses || theses->Count > 1) {
      return Refuse(
          state,
          state.Errors
              ? "Student má více jak jednu aktivní studentskou práci. Ověřte, která je ta správná a ostatní zaarchivujte."
              : "Nelze absolvovat.\r\nStudent má více jak jednu aktivní studentskou práci.\r\nOvěřte, která je ta správná, a ostatní zaarchivujte.");
    }
    // Written on this path only, with 0 when there is no thesis; otherwise the caller's value
    // stays as it was.
    thesis = theses->Thesis;
  }
  // Nvl makes an empty ZSPLCELK count as not fulfilled. A bare comparison of null with 'S' would
  // be unknown, and the row would drop out of the count.
  const std::optional<int> missing = CountRows(
      "ZKOUS",
      { "ZIDENT = :STUDY and " + stateExamParts + " and Nvl(ZSPLCELK, '-') <> 'S'", { { "STUDY", study.Study } } });
  if (!missing) return false;
  if (!*missing) return true;
  const QString fault = "Student nemá všechny zapsané předměty typu SZ";
  // When errors are being collected the missing parts are final; in direct work with the user they
  // are only a question, and his answer is the result.
  if (state.Errors)
    return Refuse(state,
                  fault + " ve stavu \"Splněno celkem\". Zkuste absolvovat přes volbu \"Student\" - \"Absolvování\"");
  return Ask(state, fault + "\r\nve stavu \"Splněno celkem\".\r\nChcete přesto absolvovat studium");
}

// Used by both thesis queries, so each has to bind STUDY itself.
static const QString activeTheses = "DIDENT = :STUDY and DTYP in ('B', 'D', 'I', 'G', 'Z') and DZAMEK is not null";

std::optional<ActiveTheses> CountActiveTheses(int study) {
  Query theses;
  // A thesis with DUZAVRENO V, W or X drops out only if DEXPORT is 'N' as well: 'W' with an empty
  // DEXPORT still counts. An empty DOBHAJOBA counts too, only 'N' does not.
  theses.SetSql(
      "select count(*) POCET, Max(DID) DID from DIPL where " + activeTheses +
      " and not (Nvl(DUZAVRENO, '-') in ('V', 'W', 'X') and Nvl(DEXPORT, '-') = 'N') and Nvl(DOBHAJOBA, '-') <> 'N'");
  theses.Params["STUDY"].Value = study;
  if (!ExecQuery(theses, { .Caption = "Chyba při hledání závěrečné práce" })) return {};
  const int count = theses["POCET"].AsInt();
  // Max(DID) identifies the thesis only when there is exactly one; for several it would pick one
  // by chance, so 0 is returned.
  return ActiveTheses{ count, count == 1 ? theses["DID"].AsInt() : 0 };
}

// Gives one "DID*defence" text for each thesis of another faculty. The filter is stricter than in
// CountActiveTheses: V, W and X are left out whatever DEXPORT says. The list is also empty after a
// failed query.
QStringList ListActiveThesesOutside(int study, const QString& faculties) {
  Query theses;
  // The far date stands in for a missing defence date, so the second part of each result always
  // has a value.
  theses.SetSql("select DID, DFAK, Nvl(DDOBHAJOBA, DATE '2900-01-01') DEFENCE from DIPL where " + activeTheses +
                " and Nvl(DUZAVRENO, '-') not in ('V', 'W', 'X')");
  theses.Params["STUDY"].Value = study;
  if (!ExecQuery(theses, { .Caption = "Chyba při hledání závěrečné práce" })) return {};
  QStringList outside;
  for (; !theses.Eof(); theses.Next()) {
    // The caller's list has to look like "*11*12*". The asterisks on both sides keep a code "1"
    // from being found inside "11".
    if (!faculties.contains("*" + theses["DFAK"].Text() + "*"))
      outside << theses["DID"].Text() + "*" + theses["DEFENCE"].Text();
  }
  return outside;
}

// ---- the supervisor's reward

// Adds up what is there: 1 a supervisor, 8 all amounts, else 4 no row or 2 amounts missing. 9 = all is well.
static int RewardCode(const QString& supervisor, const QDate& date, QString& error) {
  const int code = supervisor.isEmpty() ? 0 : 1;
  Query rates;
  // Several rates may be valid on the same day; only the first row is read, so the descending
  // OKVER makes the highest version win.
  rates.SetSql(
      R"(
        select OKCASTKA1, OKCASTKA2, OKCASTKA3, OKCASTKA4, OKCASTKA5, OKCASTKA6, OKCASTKA7
          from ODMENAKOEF
         where OKPLATNA = 'A' and OKDATUMOD <= :DAY and (OKDATUMDO >= :DAY or OKDATUMDO is null)
         order by OKVER desc)");
  rates.Params["DAY"].Value = date;
  try {
    rates.Open();
  } catch (const Error& failure) {
    // The code stays 0 or 1 here, below all the codes that a successful read can give, and the
    // caller tells the two cases apart by that.
    error = "Chyba kontroly ODMENAKOEF: " + failure.Text;
    return code;
  }
  if (rates.Empty()) return code + 4;
  // The amounts are taken by position from the first column on, so the select list must keep
  // OKCASTKA1 first and at least seven columns.
  const int needed =
      FeatureState(Feature::NewerRewards) == "N" ? 7 : 1;  // newer rules have one amount for every year of study
  const std::vector<Field*> amounts = rates.Fields();
  // A supervisor and all amounts give 1 + 8 = 9. No supervisor and an empty OKCASTKA3 give 0 + 2 =
  // 2 when seven are needed, but 8 when only the first is.
  return code +
         (std::all_of(amounts.begin(), amounts.begin() + needed, [](const Field* amount) { return !amount->IsNull(); })
              ? 8
              : 2);
}

bool CheckRewardCoefficients(const QString& supervisor, const QDate& date, QStringList* errors) {
  // Indexed by the result of RewardCode, so the order is fixed. The sums 6 and 7 cannot arise and
  // have empty texts; 9 returns before the list is used.
  static const QStringList faults = {
    "Student nemá zadaného školitele - nemůže být autom. generován návrh na odměny!",
    "Problém s tabulkou ODMENAKOEF (nemůže být autom. generován návrh na odměny), informujte VESK.",
    "Student nemá zadaného školitele + chybí výše odměny pro některý rok studia - (nemůže být autom. generován návrh na odměny), informujte VESK.",
    "Chybí výše odměna pro některý rok studia (nemůže být autom. generován návrh na odměny), informujte VESK.",
    "Student nemá zadaného školitele + Chybí záznam v tabulce ODMENAKOEF (nemůže být autom. generován návrh na odměny), informujte VESK.",
    "Chybí záznam v tabulce ODMENAKOEF (nemůže být autom. generován návrh na odměny), informujte VESK.",
    "",
    "",
    "Student nemá zadaného školitele (nemůže být autom. generován návrh na odměny).",
  };
  QString error;
  const int code = RewardCode(supervisor, date, error);
  if (code == 9) return true;
  if (!error.isEmpty() && errors) *errors << error;
  if (!error.isEmpty() && !errors) ShowMsg(error);
  // Codes 0 and 1 mean that the rates could not be read, and then there is no question. From 2 up
  // the user may go on in spite of the fault, even when errors are being collected, and nothing is
  // added to the list.
  if (code >= 2 && AskYesNo(faults[code] + "\r\nChcete studenta přesto absolvovat", true)) return true;
  if (errors) *errors << faults[code];
  return false;
}

// ---- the ceremony

bool CheckCeremonyDate(const CheckedItem& date, const CeremonyOfGraduate& ceremony) {
  static const QDateTime latest(QDate(2009, 9, 30), QTime(23, 59));  // later ones are terms of their own
  // The limit concerns only dates typed without a term, and only where the present or the next
  // state is "A".
  if (!ceremony.Term.isEmpty() || EnteredText(date.Control).isEmpty() ||
      (ceremony.State != "A" && ceremony.NextState != "A"))
    return true;
  const CheckedItem item{ .Control = date.Control, .Label = "datum a čas promoce", .Errors = date.Errors };
  if (!CheckDateEdit(item, { .Parts = DateParts::DateTime, .After = Future::Allowed, .Focus = !date.Errors }))
    return false;
  // 30 September 2009 at 23:59 still passes, a minute later is refused.
  return EnteredDate(date.Control) <= latest ||
         Refuse(date, "Nejpozdější termín promoce\r\nmůže být " + latest.toString("dd.MM.yyyy HH:mm"));
}

bool ConfirmCeremonyRemoval(const CeremonyRemoval& removal) {
  // Only a step away from "A" counts, in either the present or the next state; "A" kept or newly
  // set removes nobody from a ceremony.
  const auto leaves = [](const QString& before, const QString& now) { return before == "A" && now != "A"; };
  const QString term = EnteredText(removal.Term);
  if (term.isEmpty() ||
      !(leaves(removal.StateBefore, removal.StateNow) || leaves(removal.NextStateBefore, removal.NextStateNow)))
    return true;

  const bool closed = IsCeremonyTermStateU(term.toInt()), registered = HasDiplomaRecordWithoutCover(removal.Study);
  QString text = "Pokud změníte u absolventa studijní stav na jiný ";
  if (closed || registered) {
    text += "než \"absolvoval\", dojde zároveň k odebrání absolventa z" + QString(closed ? " již uzavřeného" : "") +
            " termínu promoce.";
    if (registered)
      text += "\r\nStudent je" + QString(closed ? " navíc" : "") + " v matrice diplomů a již by neměl být upravován.";
    text +=
        "\r\n\r\nPOZOR !\r\nAbsolventovi je při uzavírání promočního termínu standardně odesílána emailová zpráva o závazném termínu konání promoce. "
        "Odebrání absolventa může mít za následek též nenaplnění minimální kapacity pro daný promoční termín.\r\n"
        "V případě, že změnu provedete, informujte o tom prosím \r\nOrganizační odbor VESK a také daného studenta.";
  } else {
    text +=
        "\r\nnež \"absolvoval\", dojde zároveň k odebrání absolventa \r\nz termínu promoce.\r\n"
        "Jelikož byl student při přiřazení k termínu promoce o svém \r\npřiřazení informován emailovou zprávou, doporučujeme \r\nstudenta o nyní provedené změně opět informovat.";
  }
  if (!AskYesNoLarge(text + "\r\n\r\nChcete pokračovat")) {
    LeadTo(removal.StateCombo);
    return false;
  }
  // Cleared only after consent, and all three together, so that no date is left behind without its
  // term. After a refusal the entries stay and the focus goes to the state.
  for (TControl* control : { &removal.Term, &removal.Date, &removal.Third }) ClearEntry(*control);
  return true;
}
