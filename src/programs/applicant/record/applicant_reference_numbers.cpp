/*
 * Makes the next reference number of a year by raising the highest one stored in PRIHLASKA and
 * AUCHA under the same prefix, which comes from the field and the form.
 */
#include "programs/applicant/record/applicant_reference_numbers.h"

#include "common/sql/statements.h"

QString GetFieldFileCode(const QString& field, const QString& form) {
  static const QHash<QString, std::pair<QString, QString>> codes{
    { "B10", { "0001", "0003" } }, { "B11", { "0004", "0004" } }, { "B21", { "**", "0004" } },
    { "B12", { "0006", "0007" } }, { "B22", { "0006", "0007" } }, { "N10", { "0002", "0005" } },
    { "N22", { "0008", "0009" } }, { "P10", { "0031", "0030" } },
  };
  // Only the first three characters of the field count, and an unlisted field gives "**".
  const auto [ofFormD, ofOthers] = codes.value(field.left(3), { "**", "**" });
  return form == "D" ? ofFormD : ofOthers;
}

QString NextInstallationReferenceNumber(const QString& year, const QString& form, const QString& field) {
  const QString prefix = "PA-" + GetFieldFileCode(field, form) + "-", failure = "Nelze určit číslo jednací";
  Change("lock table PRIHLASKA in share row exclusive mode", {}, failure);
  const QString highest = Value(R"(
    select max(UCJ)
      from (select UCJ from PRIHLASKA where USKR = :SKR and UCJ like :PREFIX
            union all
            select UCJ from AUCHA where USKR = :SKR and UCJ like :PREFIX))",
                                { { "SKR", year }, { "PREFIX", prefix + "%" } }, failure)
                              .toString();
  // From "PA-0001-0041/SO-2027" remains "0041/SO-2027", which gives 0042. With no number yet, "0/"
  // gives 0001. What cannot be read as a number gives "****".
  const QString rest = highest.isEmpty() ? "0/" : highest.mid(prefix.size());
  bool readable = false;
  const int last = rest.section('/', 0, 0).toInt(&readable);
  const QString sequence = readable && rest.contains('/') ? QString::number(last + 1) : "****";
  return prefix + sequence.rightJustified(4, '0') + "/SO-" + year;
}
