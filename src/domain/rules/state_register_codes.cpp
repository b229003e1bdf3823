/*
 * Turns the key of a field of study and a year into the register's codes. DeriveSimsCodes looks up
 * the parts of the key and passes them to DeriveSimsCodesByKeys, which settles the kind of study,
 * lets DeriveCodes build programmes and fields from the code list OBOR, and adds the course. A
 * code is stored just when the register's code list knows it; failures are kept in the Ok flags
 * and summed up in one error text. CheckSimsCodes also asks for the accreditation as of today.
 */
#include "domain/rules/state_register_codes.h"

#include "common/sql/row_helpers.h"
#include "common/sql/sql_dialect.h"
#include "common/text/text_functions.h"
#include "domain/rules/offered_courses.h"
#include "domain/rules/study_codes.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

namespace {
struct KindLetters {
  QChar Programme = 'F', Field = {};  // before the programme's code; fifth character of the field's
};
}  // namespace

// A kind that is not in the table gets the programme letter F and no field letter, which makes
// DeriveCodes stop after the programmes.
static KindLetters LettersOfKind(QChar kind) {
  static const std::map<QChar, KindLetters> letters = {
    { 'B', { 'B', 'R' } }, { 'D', { 'P', 'V' } }, { 'M', { 'M', 'T' } }, { 'N', { 'N', 'T' } }
  };
  const auto found = letters.find(kind);
  return found == letters.end() ? KindLetters() : found->second;
}

static QString OfField(const QString& field, const char* column) {
  return GetCodeListColumn("OBOR", field, column).trimmed();
}

// Leaves `taken` as it was when the code is unknown, so a failed code stays empty in the result.
static bool TakeIfKnown(const char* table, const QString& code, QString& taken) {
  if (!CodeExists({ .Table = table, .Code = code, .Required = true })) return false;
  taken = code;
  return true;
}

static void DeriveCodes(const ProgrammeKey& study, int year, KindLetters letters, bool emptyFieldFails,
                        SimsCodes& codes) {
  QString programme, second;
  // For this faculty the first four characters of NOVY_SP take precedence from 2011 on, and there
  // is no second programme then. If they are empty, the usual columns apply.
  if (SameCode(Settings().OrgFac07, study.Faculty) && year >= 2011)
    programme = OfField(study.Field, "NOVY_SP").left(4).trimmed();
  if (programme.isEmpty()) {
    programme = OfField(study.Field, "STUPR");
    second = OfField(study.Field, "STUPR2");
  }
  // The first programme is obligatory. Its letter goes in front: kind B with programme 1234 is
  // looked up as B1234.
  codes.ProgrammeOk = !programme.isEmpty() && TakeIfKnown("STUPR", letters.Programme + programme, codes.Programme);
  // A missing second programme is fine, but one that is filled and unknown spoils the result even
  // if the first was found.
  if (!second.isEmpty() && !TakeIfKnown("STUPR", letters.Programme + second, codes.Programme2))
    codes.ProgrammeOk = false;

  // The flags of the fields are true from the start, so kinds without a field letter do not fail
  // here.
  if (letters.Field.isNull()) return;
  // Programmes of the new accreditation have longer codes, and fields that already hold the letter of the kind.
  const bool isNew = programme.size() > 4;
  // Changes just this function's copy of the letters; the caller still chooses the course by the
  // capital T.
  if (isNew && letters.Programme == 'M') letters.Field = 't';
  // An older code gets the letter of the kind as its fifth character: 1234X567 with R becomes
  // 1234R567. A new one is taken unchanged, but fails if its fifth character is another letter.
  const auto takeField = [&](QString code, bool mayBeEmpty, QString& taken) {
    if (code.isEmpty()) return mayBeEmpty;
    if (isNew && GetCharAt(code, 5) != letters.Field) return false;
    return TakeIfKnown("NOBOR", isNew ? code : code.left(4) + letters.Field + code.mid(5), taken);
  };
  const QString first = OfField(study.Field, "NOBOR1");
  // A first field that starts with --- is accepted without a code. An empty one is judged by the
  // caller's option, while the second may always be empty.
  codes.Field1Ok = first.startsWith("---") || takeField(first, !emptyFieldFails, codes.Field1);
  codes.Field2Ok = takeField(OfField(study.Field, "NOBOR2"), true, codes.Field2);
}

SimsCodes DeriveSimsCodesByKeys(const ProgrammeKey& study, int year, const SimsOptions& options) {
  SimsCodes codes;
  const bool everyKind = SameCode(Settings().OrgFac18, study.Faculty);
  QChar kind = GetCharAt(study.Kind, 1);
  if (kind == 'R') {  // reported as another kind
    const QString reported = GetFdoparamColumn("RIGODRUHS", study);
    if (!reported.isEmpty()) kind = reported[0];
  }
  // A missing kind has to become an empty text; a null character would otherwise get into the
  // query and the message.
  const QString kindText = kind.isNull() ? QString() : QString(kind);
  QChar courseOf = kind;
  // Other kinds skip the derivation: their codes stay empty and still count as Ok.
  if (everyKind || IsDegreeStudy(kind)) {
    const KindLetters letters = LettersOfKind(kind);
    DeriveCodes(study, year, letters, options.EmptyFieldFails, codes);
    courseOf = letters.Field;  // so that master's and doctoral studies get their course, too
  }
  // The field letter decides whether a course is looked for, but the search itself uses the real
  // kind. A missing course does not make the codes fail.
  if (!HasNoCourse(courseOf))
    codes.Course =
        CountCzvCourses({ .Faculty = study.Faculty, .Kind = kindText, .Field = study.Field, .Year = year }).OnlyCourse;
  if (codes.Ok()) return codes;
  const auto literal = [](const QString& text) { return FormatSqlString(text, true); };
  // The kind named here is the one used for the derivation, so for R it is the reported one. The
  // text is filled even when it is not shown.
  codes.Error = "Nevyplněn nebo chybný st. program nebo obor SIMS v číselníku oborů (pro obor=" + literal(study.Field) +
                ", druh=" + literal(kindText) + ", akad. rok=" + literal(QString::number(year)) +
                ", fakultu=" + literal(study.Faculty) + ")";
  if (options.ShowErrors) ShowMsg(codes.Error);
  return codes;
}

SimsCodes DeriveSimsCodes(const QString& fid, int year, const SimsOptions& options) {
  const auto column = [&](const char* name) { return GetCodeListColumn("FDOP", fid, name); };
  return DeriveSimsCodesByKeys({ .Fid = fid,
                                 .Faculty = column("FAKULTA"),
                                 .Kind = column("DRUH"),
                                 .Form = column("FST"),
                                 .Field = column("OBOR") },
                               year, options);
}

bool CheckSimsCodes(const QString& fid, int year, AccreditedFor purpose, SimsCodes& codes, const SimsOptions& options) {
  // The codes are handed over even if the answer is false. The accreditation is not asked for when
  // the derivation failed.
  codes = DeriveSimsCodes(fid, year, options);
  return codes.Ok() && CheckAccreditation({ .Fid = fid,
                                            .Programme = codes.Programme,
                                            .Programme2 = codes.Programme2,
                                            .Field1 = codes.Field1,
                                            .Field2 = codes.Field2,
                                            .Date = GetServerDateTime().date(),
                                            .Purpose = purpose });
}
