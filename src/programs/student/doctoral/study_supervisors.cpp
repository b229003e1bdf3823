#include "programs/student/doctoral/study_supervisors.h"

#include "common/sql/statements.h"

void TakeListedSupervisors(Dataset& study, const QDate& day, const QStringList& changed) {
  QHash<QString, QVariantList> listed;
  for (Dataset& row :
       Rows(R"(
         select TYP, ZAMKOD, DOD, UCTYP from ZAM2STUDIUM
          where SIDENT = :STUDY and TYP in ('S', 'K')
            and :DAY between nvl(trunc(DOD), :DAY) and nvl(DDO, :DAY)
          order by ID)",
            { { "STUDY", study["SIDENT"].AsInt() }, { "DAY", day } }, "Nepodařilo se načíst školitele a konzultanty"))
    listed[row["TYP"].Text()] = { row["ZAMKOD"].Value(), row["DOD"].Value(), row["UCTYP"].Value() };
  for (const auto& [function, suffix] : { std::pair<QString, QString>{ "S", "" }, { "K", "2" } }) {
    const QVariantList now = listed.value(function);
    const bool another = !now.isEmpty() && now[0].toString() != study["SUCIT" + suffix].Text();
    if (!another && !changed.contains(function)) continue;
    study["SUCIT" + suffix].Set(now.value(0));
    study["SDUCIT" + suffix].Set(now.value(1));
    study["SUCTYP" + suffix].Set(now.value(2));
  }
}
