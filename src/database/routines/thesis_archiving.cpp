// DIPLARCHFIN closes a thesis or opens it again: A archives it as unfinished, F finalises it, B and G take these back.
// Its errors and warnings are rows of KOA_DEFINICE, see seed/09_thesis_archiving.sql.
#include "database/routines/answers.h"

namespace {

// The number decides the weight of a finding: Add takes codes below kHandedIn (711) as errors and
// the rest as warnings. A new code must therefore go into the right run.
enum Code {
  kClosed = 701,
  kNoStudent,
  kDefended,
  kNotArchived,
  kNotFinalised,
  kHandedIn = 711,
  kNoResult,
  kOpenRequest,
  kOtherThesis
};

struct Findings {
  QStringList Errors, Warnings;
  void Add(Code code, bool found) {
    if (found) (code < kHandedIn ? Errors : Warnings) << QString::number(code);
  }
};

// None means that there is no such thesis. Its row stays locked.
std::optional<Findings> Examine(Connection& database, const QVariant& thesis, const QString& action) {
  // The same bind serves the select here and the counts made through exists.
  const ParamList key{ { "DID", thesis } };
  const QVariantList row = FirstRow(database, R"(
      select DIDENT, DUZAVRENO, DEXPORT, DOBHAJOBA, Nvl(DDODEVZDANI, DDODEVZDANIELEKTRONICKE)
        from DIPL where DID = :DID for update)",
                                    key);
  if (row.isEmpty()) return {};
  const bool closed = QStringList{ "V", "W", "X" }.contains(row[1].toString());
  // Both closings set DUZAVRENO, so DEXPORT tells them apart: A writes 'N' there and F writes
  // null.
  const bool archived = closed && row[2].toString() == "N";
  const QString result = row[3].toString();
  const auto exists = [&](const char* sql) { return OneValue(database, sql, key).toInt() > 0; };

  Findings found;
  if (action == "A" || action == "F") {
    found.Add(kClosed, closed);
    found.Add(kNoStudent, row[0].isNull());
  }
  if (action == "A") {
    found.Add(kDefended, result == "O" || result == "U");
    found.Add(kHandedIn, !row[4].isNull());
  } else if (action == "F") {
    // A missing result and an open request are warnings, so F can still go through when the caller
    // insists.
    found.Add(kNoResult, result.isEmpty());
    found.Add(kOpenRequest, exists("select count(*) from DIPLZADOSTI where DID = :DID and DDPOSOUZENI is null"));
  } else if (action == "B") {
    found.Add(kNotArchived, !archived);
    // Counts other theses of the same student, of the listed types, whose result is not 'N' and
    // which are not archived. Nvl matters here: with a null DEXPORT the bracket could become
    // unknown, and the row would drop out of the count. Another thesis with 'W' and 'N' is not
    // counted, one with 'V' and null is.
    found.Add(kOtherThesis, exists(R"(
        select count(*)
          from DIPL T join DIPL O on O.DIDENT = T.DIDENT and O.DID <> T.DID
         where T.DID = :DID and O.DTYP in ('B', 'D', 'I', 'G', 'Z') and Nvl(O.DOBHAJOBA, '-') <> 'N'
           and not (Nvl(O.DUZAVRENO, '-') in ('V', 'W', 'X') and Nvl(O.DEXPORT, '-') = 'N'))"));
  } else {
    // This branch is G, since the caller turns away actions other than the four before it calls
    // Examine.
    found.Add(kNotFinalised, !closed || archived);
  }
  return found;
}

// Checks the action, then locks and examines the thesis, and updates it only if nothing stands in
// the way. Each way out goes through answer, which sets RESULT to 1 for code 0 and to 0 otherwise.
void ArchiveOrFinalise(Connection& database, ParamList& params) {
  // A reopened thesis gets the state 'P' if it has an electronic hand-in date, else none.
  static const QString reopened = "DUZAVRENO = Nvl2(DDODEVZDANIELEKTRONICKE, 'P', null), DEXPORT = null";
  // The keys are also the list of known actions, and the values are the SET part of the update. An
  // action that is added here needs its own branch in Examine, or it is examined as G.
  static const QMap<QString, QString> changes = {
    { "A", "DUZAVRENO = 'W', DEXPORT = 'N', DNEDOKONCENIDUVOD = :DUVOD, DDNEDOKONCENIDUVOD = Trunc(:DATUM)" },
    { "B", reopened + ", DNEDOKONCENIDUVOD = null, DDNEDOKONCENIDUVOD = null" },
    { "F", "DUZAVRENO = 'V', DEXPORT = null" },
    { "G", reopened + ", DDODFINALIZACE = :DATUM" },
  };
  const auto answer = [&](int code, const QString& text = {}) {
    params["RESULT"].Value = code == 0 ? 1 : 0;
    params["ERRCODE"].Value = code;
    params["ERRTEXT"].Value = text;
  };
  const QString action = params["PAKCE"].Value.toString();
  const QVariant thesis = params["PID"].Value;
  if (!changes.contains(action)) return answer(1, "Neznámá akce.");
  const std::optional<Findings> found = Examine(database, thesis, action);
  if (!found) return answer(2, "Práce neexistuje.");
  // Both lists are filled before any refusal, so the caller sees the warnings along with the
  // errors, and also after a success. Archiving a closed thesis with the result 'O' gives
  // "701,703".
  params["ERRKODY"].Value = found->Errors.join(',');
  params["WARNKODY"].Value = found->Warnings.join(',');
  if (!found->Errors.isEmpty()) return answer(100);
  // PPROTLACIT = 1 overrides warnings but not errors, which have already returned with 100.
  if (!found->Warnings.isEmpty() && params["PPROTLACIT"].Value.toInt() != 1) return answer(101);
  Ask(database, "update DIPL set " + changes[action] + ", DKDO = :KDO, DDT = sysdate where DID = :DID",
      { { "DID", thesis },
        { "KDO", params["PKDO"].Value },
        { "DUVOD", params["PDUVOD"].Value },
        { "DATUM", params["PDATUM"].Value } });
  answer(0);
}

}  // namespace

static const StoredProcedure archiving("DIPLARCHFIN",
                                       { ResultOf(DataType::Number),
                                         NumberIn("PID"),
                                         TextIn("PAKCE"),
                                         TextIn("PDUVOD"),
                                         { "PDATUM", DataType::Date },
                                         NumberIn("PPROTLACIT"),
                                         TextIn("PKDO"),
                                         TextOut("INFOKODY"),
                                         TextOut("WARNKODY"),
                                         TextOut("ERRKODY"),
                                         TextOut("ERRTEXT"),
                                         NumberOut("ERRCODE") },
                                       ArchiveOrFinalise);
