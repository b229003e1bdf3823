/*
 * Compares an application with the same person's others, or with its deleted predecessor, and
 * words a notice about data that were put right in one place only. StatementsAt groups the columns
 * under names the user knows, and OthersOf selects the applications to compare. The functions
 * differ in which earlier state they hold the present values against: the caller's former values,
 * the journal at a given moment, or none. They change nothing, and an empty text means there is
 * nothing to say.
 */
#include "domain/applicants/other_applications.h"

#include "common/sql/journal_rows.h"
#include "common/text/text_functions.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/exam_terms.h"
#include "shell/faculty_parameters.h"

namespace {
// One item of the notice. A single column that meets the test is enough for the whole item to be
// named, and it is named once however many columns do.
struct Statement {
  QString Name;
  QStringList Columns;
};
}  // namespace

static QStringList AveragesAt(const QString& faculty) {
  QStringList averages{ "UPRS1", "UPRS2", "UPRS3", "UPRS4", "UPRS5", "UPRS6", "UCPRS" };
  // Whether UZK8 is compared as an average depends on the faculty's setting, so the list has to be
  // made for the faculty of the application in hand.
  if (GetFacultyParams(faculty).uchZk8 == 3) averages << "UZK8";  // that of the profile grades
  return averages;
}

static std::vector<Statement> StatementsAt(const QString& faculty) {
  return { { "průměr ze střední školy", AveragesAt(faculty) },
           { "stát školy", { "USTATSS", "UABSSTATVS" } },
           { "způsob prokázání zahraničního vzdělání", { "UABSSS_ZAHRDOKLAD", "UABSVS_ZAHRDOKLAD" } },
           { "doručovací adresa", { "UUJAKAADR", "UULICEP2", "UCPORIP2", "UBYTP2", "UMESTOP2", "UPSCP2", "USTATP2" } },
           { "e-mail", { "UMAIL" } },
           { "telefon", { "UMOBIL", "UTELEFON", "UTELEFON2" } } };
}

static QueryRows OthersOf(Dataset& application, const QString& condition = "1 = 1") {
  QVariantMap values;
  // UDRUH is not used by the select below; it is bound for the condition that AveragesElsewhere
  // adds.
  for (const char* column : { "UIDENT", "UOIDENT", "UFAK", "USKR", "UDRUH" })
    values[column] = application[column].Value();
  return Rows(
      "select * from PRIHLASKA where UOIDENT = :UOIDENT and UFAK = :UFAK and USKR = :USKR and UIDENT <> :UIDENT"
      " and nvl(UZASTAVENEPRIJRIZ, 'N') <> 'A' and " +
          condition + " order by UIDENT",
      values, "Nepodařilo se zjistit další přihlášky uchazeče");
}

static QString NameOf(Dataset& application) {
  return application["UIDENT"].Text() + " (" + application["UOBOR"].Text() + ")";
}

QString KeptElsewhere(Dataset& application, const FormerValue& before) {
  std::vector<Statement> corrected = StatementsAt(application["UFAK"].Text());
  for (Statement& statement : corrected) {
    // What remains are real corrections. A value filled in for the first time is none, nor is a
    // change of spaces: a telephone going from 777 123 to 777123 is dropped.
    statement.Columns.removeIf([&](const QString& column) {
      const QString former = RemoveSpaces(before(column));
      return former.isEmpty() || former == RemoveSpaces(application[column].Text());
    });
  }
  // Statements left without columns must go, since an empty list here ends the work before the
  // other applications are read.
  std::erase_if(corrected, [](const Statement& statement) { return statement.Columns.isEmpty(); });
  if (corrected.empty()) return {};
  QStringList others;
  for (Dataset& other : OthersOf(application, OpenFileCondition())) {
    QStringList kept;
    for (const auto& [name, columns] : corrected) {
      if (std::ranges::any_of(columns, [&](const QString& column) { return other[column].Text() == before(column); }))
        kept << name;
    }
    if (!kept.isEmpty()) others << NameOf(other) + ": " + kept.join(", ");
  }
  return others.isEmpty() ? QString()
                          : "Opravené údaje má uchazeč v dalších přihláškách jako dřív:\r\n\r\n" + others.join("\r\n") +
                                "\r\n\r\nPlatí-li oprava i tam, opravte je.";
}

QString CorrectedElsewhere(Dataset& application) {
  // The value from before the present edit is needed: when the stop is just being lifted, the
  // current value may already be empty. If there was no stop, the time when the web application
  // was closed serves instead.
  const QVariant stopped = application["UDZASTAVENEPRIJRIZ"].OldValue();
  const QVariant since = stopped.isNull() ? Value("select UDUZAVRENO from WUCHA where UIDENT = :ID",
                                                  { { "ID", application["UWEBID"].Value() } })
                                          : stopped;
  if (since.isNull()) return {};
  QStringList others;
  for (Dataset& other : OthersOf(application)) {
    QueryRows then = RowAsOf(since, { "PRIHLASKA", "UIDENT" }, other["UIDENT"].Value());
    // Three conditions hold together: the other application had a value at that time, this one
    // still states it, and the other now differs. If the average was 1.50 then, is 1.50 here and
    // 1.35 there, it is reported; with 1.35 here too, it is not.
    const auto isOutdated = [&](const QString& column) {
      const QString former = RemoveSpaces(then[column].Text());
      return !former.isEmpty() && former == RemoveSpaces(application[column].Text()) &&
             former != RemoveSpaces(other[column].Text());
    };
    QStringList corrected;
    for (const auto& [name, columns] : StatementsAt(application["UFAK"].Text())) {
      if (std::ranges::any_of(columns, isOutdated)) corrected << name;
    }
    if (!corrected.isEmpty()) others << NameOf(other) + ": " + corrected.join(", ");
  }
  return others.isEmpty() ? QString()
                          : "Přihláška " + NameOf(application) + " uvádí údaje, které byly od jejího " +
                                (stopped.isNull() ? "odeslání" : "zastavení") +
                                " opraveny v dalších přihláškách uchazeče:"
                                "\r\n\r\n" +
                                others.join("\r\n") + "\r\n\r\nPlatí-li opravy i tady, opravte je.";
}

static QStringList Numbered(const QString& column, int count) {
  // Numbers start at 1, so UNT%1 with a count of 3 gives UNT1, UNT2 and UNT3.
  QStringList columns;
  for (int number = 1; number <= count; ++number) columns << column.arg(number);
  return columns;
}

QString CorrectedBeforeDeletion(Dataset& application) {
  // Looks in the journal for another application made of the same web application; of several, the
  // one with the highest number is taken.
  const QVariant deleted =
      Value("select max(UIDENT) from ZZZL_PRIHLASKA where UWEBID = :WEB and UIDENT <> :OWN",
            { { "WEB", application["UWEBID"].Value() }, { "OWN", application["UIDENT"].Value() } });
  if (deleted.isNull()) return {};
  const JournalOf journal{ "PRIHLASKA", "UIDENT" };
  // The two dates lie far outside real records, so the row is asked for as it was first entered
  // and as it was last before deletion.
  QueryRows first = RowAsOf(QDate(1900, 1, 1).startOfDay(), journal, deleted),
            last = RowAsOf(QDate(9999, 12, 31).startOfDay(), journal, deleted);
  std::vector<Statement> statements = StatementsAt(application["UFAK"].Text());
  statements.insert(statements.end(),
                    { { "obor studia", { "UFID", "UCZV", "USPEC" } },
                      { "o co žádá", { "UPRBEZPR", "UZVLASTNI", "UBONIFIKACE" } },
                      { "doložené předchozí vzdělání", { "UVZDELANI" } },
                      { "uznané části zkoušky", Numbered("UZK%1UZN", kExamParts) },
                      { "body ze zkoušky", Numbered("UZK%1", kExamParts - 1) },  // the last: of school
                      { "náhradní termín", Numbered("UNT%1", kExamTerms) },
                      { "téma práce a školitel", { "UDIPL", "UUCIT", "UUCIT2" } },
                      { "poznámka", { "UPOZN" } } });
  QStringList corrected;
  for (const auto& [name, columns] : statements) {
    if (std::ranges::any_of(columns, [&](const QString& column) {
          const QString entered = last[column].Text();
          // The value must have changed during the life of the deleted application and be
          // different here. Points entered as 40 and raised to 55 are told while this one has 40,
          // and no longer once it has 55.
          return entered != first[column].Text() && entered != application[column].Text();
        }))
      corrected << name;
  }
  return corrected.isEmpty()
             ? QString()
             : "Přihláška " + NameOf(application) + " už byla v evidenci pod ID " + deleted.toString() +
                   ". Před smazáním v ní byly opraveny nebo doplněny údaje, které se nepřevzaly:\r\n\r\n" +
                   corrected.join(", ") + "\r\n\r\nPlatí-li i teď, doplňte je.";
}

QString AveragesElsewhere(int application) {
  // Read from the database, so averages still being edited have to be saved before the call.
  QueryRows own = Rows("select * from PRIHLASKA where UIDENT = :ID", { { "ID", application } });
  if (own.Empty()) return {};
  const auto differs = [&](Dataset& other, const QString& column) {
    // An average missing on either side is no contradiction; only two stated values can differ.
    return !own[column].IsNull() && !other[column].IsNull() && own[column].Text() != other[column].Text();
  };
  // Narrows the others to the same UDRUH and to those with an approved DSS attachment of their own
  // year that is not cancelled.
  const QString certified = R"(UDRUH = :UDRUH
     and exists (select 1 from UPPRILOHA where UPUIDENT = UIDENT and UPSKR = USKR and UPPAPLIKACE = 'DSS'
                                           and UPSCHVALENO = 'A' and UPSTORNO is null))";
  QStringList others;
  for (Dataset& other : OthersOf(own, certified)) {
    if (std::ranges::any_of(AveragesAt(own["UFAK"].Text()),
                            [&](const QString& column) { return differs(other, column); }))
      others << NameOf(other);
  }
  return others.isEmpty()
             ? QString()
             : "Schválený doklad platí i pro další přihlášky uchazeče, kde je jiný průměr ze střední školy: " +
                   others.join(", ") + ".\r\nZkontrolujte, který je správný.";
}
