/*
 * Takes a student off terms through two stored routines, which get their values by name together
 * with the current login. DeleteFutureExamTerms shows an error and returns false, while
 * MoveExamTerm lets it through to its caller.
 */
#include "domain/rules/exam_terms.h"

#include "platform/data/session.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

bool DeleteFutureExamTerms(const ComingTerms& terms) {
  ParamList params{
    { "PSIDENT", terms.Study },    { "PDATUM", terms.After },    { "PLOGIN", CurrentLogin },
    { "PPREDMET", terms.Subject }, { "ZSKR1", terms.FirstYear }, { "ZSKR2", terms.LastYear },
    { "PZSEM", terms.Semester },
  };
  try {
    MainSession().Call("STUD_VYMAZ_BUDOUCI_TERMINY", params);
    return true;
  } catch (const Error& error) {
    ShowMsg("Funkce pro výmaz z termínu zkoušek skončila s chybou.\r\n" + error.Text);
    return false;
  }
}

int MoveExamTerm(const TermSignUp& signUp) {
  ParamList params{
    { "TERM", signUp.Term },
    { "TYPTERM", signUp.Type },
    { "PREDM", signUp.Subject },
    { "SEM", signUp.Semester },
    { "SKR", signUp.Year },
    { "PSIDENT", signUp.Study },
    { "KDO", CurrentLogin },
    { "KAP", 0 },
    { "UCITEL", RunningProgram == 'K' ? "K" : "T" },
    { "CODELAT", "D" },
    { "OIDENT", CurrentUserId },
  };
  MainSession().Call("STUD_ZMEN_TERMIN", params);
  // VYSLEDOK is not among the values passed in, so it can be read only after the call. Something
  // that is no number becomes 0, which is none of the listed results.
  return params["VYSLEDOK"].Value.toInt();
}
