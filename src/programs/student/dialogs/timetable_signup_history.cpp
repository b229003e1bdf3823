/*
 * Shows the journal of ROZVST for one student, subject, academic year and semester, all read from
 * a row of an examination. The constructor builds the window and opens its rows at once;
 * ShowRlSignupHistory then shows them or says that there are none. The row is used only during
 * construction and not kept, so it need not outlive the window.
 */
#include "programs/student/dialogs/timetable_signup_history.h"

#include "common/forms/rows_window.h"
#include "common/sql/statements.h"
#include "domain/subjects/subject_names.h"
#include "platform/ui/pictures.h"
#include "programs/student/exams/journal_authors.h"

namespace {

struct TFRLHist : RowsWindow {
  UI(TLabel, LPredmet)

  explicit TFRLHist(Dataset& exam)
      : RowsWindow("FRLHist", "Historie přihlašování/odhlašování na RL: " + exam["ZPOVINN"].Text(), "GRLHist") {
    const QString subject = exam["ZPOVINN"].Text();
    Body({ LPredmet, Fill(Grid), Buttons({}, { BZmiz("&Zmiz") }) }, 1000, 340);
    // The name of a subject may contain an ampersand, which would otherwise be taken for the mark
    // of an access key.
    LPredmet.SetAccelerator(false);
    LPredmet.SetWordWrap(true);
    LPredmet.SetText(subject + " - " + GetSubjectName(subject, {}, exam["ZSKR"].Text().toInt()));
    const std::pair<const char*, const char*> columns[] = { { "KDY", "Datum" },
                                                            { "AKCE", "Událost" },
                                                            { "RSSKR", "Ak. rok" },
                                                            { "RSSEM", "Sem." },
                                                            { "RSUDALOST", "Kód RL" },
                                                            { "KDO", "Kdo - login" },
                                                            { "JMENOPRIJMENI", "Kdo - jméno, příjmení" },
                                                            { "MAIL", "Kdo - email" },
                                                            { "IPADR", "Odkud (IP)" },
                                                            { "RSKDO", "RS Kdo" } };
    for (const auto& [field, title] : columns) Grid.AddColumn(field, title, 40);
    // The alias j here and the alias c in the order below are names inside the SQL that
    // JournalWithAuthors builds. If they change there, they must change here.
    const QString entry = "j.RSSTUDENT = :STUDY and j.RSZPOVINN = :SUBJECT and j.RSSKR = :SKR and j.RSSEM = :SEM";
    // Newest first; MASTER_ID settles the order of entries with the same time.
    OpenRows(JournalWithAuthors("ZZZL_ROZVST", entry) + " order by c.KDY desc, c.MASTER_ID desc",
             { { "STUDY", exam["ZIDENT"].Value() },
               { "SUBJECT", subject },
               { "SKR", exam["ZSKR"].Value() },
               { "SEM", exam["ZSEM"].Value() } });
  }
};

}  // namespace

void ShowRlSignupHistory(Dataset& exam) {
  // The temporary window lives until the end of this statement, thus for the whole time it is
  // shown.
  TFRLHist(exam).ShowRowsOrSay("Tato zkouška nemá žádné přihlašování/odhlašování na RL");
}

static const Picture picture("FRLHist", [](const QString&) {
  // The columns of ROZVST are renamed to those of an examination, because the constructor reads
  // them by these names.
  QueryRows exam = Rows("select RSSTUDENT ZIDENT, RSZPOVINN ZPOVINN, RSSKR ZSKR, RSSEM ZSEM from ROZVST order by 1, 2");
  return new TFRLHist(exam);
});
