/*
 * Moves an annotation between four texts in memory and its two stored forms: one string joined by
 * a separator, or a marker in the column with the texts in rows of DIPL_ANOTACE. Loading goes by
 * the marker found in the column, while saving goes by the feature switch, so a thesis saved
 * joined still loads after the switch is turned on. A save needs both AnnotationColumn and
 * StoreAnnotationParts with the same parts, or the marker would point to rows that do not match.
 */
#include "domain/theses/thesis_annotation.h"

#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "shell/session_state.h"

static const QString kSeparator = "#@*@#";
static const QString kInParts = "ROZDELENO";
static const QStringList kTypes = { "ANO", "ZAS", "LIT", "ANO" };
static constexpr int kEnglishPart = 3;

static bool IsKeptInParts() { return IsFeatureOn(Feature::AnnotationParts); }

ThesisAnnotation LoadAnnotation(int thesis, const QString& column) {
  ThesisAnnotation parts;
  if (!column.startsWith(kInParts)) {
    const QStringList texts = column.split(kSeparator);
    // A missing text comes out empty, and whatever follows a fourth separator is kept as further
    // lines of the English part.
    return { texts.value(0), texts.value(1), texts.value(2), texts.mid(kEnglishPart).join("\r\n") };
  }
  for (Dataset& row : Rows("select DATYP, DAJAZYK, DATEXT from DIPL_ANOTACE where DID = :DID order by DATYP, DAJAZYK",
                           { { "DID", thesis } }, "Chyba při načítání anotace")) {
    const qsizetype type = kTypes.indexOf(row["DATYP"].Text());
    if (type < 0) continue;
    // indexOf finds the first ANO, so English is told only by the language: ANO with ENG gives 3,
    // LIT with ENG stays 2.
    QString& part = parts[size_t(type == 0 && row["DAJAZYK"].Text() != "CZE" ? kEnglishPart : type)];
    part += (part.isEmpty() ? "" : "\r\n") + row["DATEXT"].Text();
  }
  return parts;
}

QString AnnotationColumn(const ThesisAnnotation& parts) {
  if (IsKeptInParts()) return kInParts;
  return parts == ThesisAnnotation() ? QString() : QStringList(parts.begin(), parts.end()).join(kSeparator);
}

void StoreAnnotationParts(int thesis, const ThesisAnnotation& parts) {
  if (!IsKeptInParts()) return;
  Change("delete from DIPL_ANOTACE where DID = :DID", { { "DID", thesis } }, "Chyba při ukládání anotací (1)");
  for (int part = 0; part < int(parts.size()); ++part) {
    if (parts[size_t(part)].isEmpty()) continue;
    Change(R"(
        insert into DIPL_ANOTACE (DID, DATYP, DAJAZYK, DATEXT, DAKDO, DAKDY)
        values (:DID, :TYP, :JAZYK, :TEXT, :KDO, sysdate))",
           { { "DID", thesis },
             { "TYP", kTypes[part] },
             { "JAZYK", part == kEnglishPart ? "ENG" : "CZE" },
             { "TEXT", parts[size_t(part)] },
             { "KDO", CurrentLogin } },
           "Chyba při ukládání anotací (2)");
  }
}
