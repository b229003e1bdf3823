#include "programs/applicant/tests/exam_sittings.h"

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/agenda/agenda_list.h"
#include "domain/applicants/applicant_records.h"
#include "domain/documents/delivery/code_list_texts.h"
#include "domain/letters/invitations/invitation.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

void Schedule::Advance() {
  if (Next.isNull() || Gap == 0) return;
  Next = Next.addSecs(Gap);
  if (!Break) return;
  const int starts = Next.time().msecsSinceStartOfDay() / 1000;
  if (starts < Break->second && starts + Gap > Break->first) Next.setTime(QTime(0, 0).addSecs(Break->second));
}

QString Examinee(Dataset& application) {
  return application["UOIDENT"].Text() + '/' + application["USKR"].Text() + '/' +
         DefaultIfEmpty(application["UBEH"].Text(), "1");
}

// In which of its terms each listed application takes the examination or the chosen part. Who has been admitted takes
// a part no more. A common part is taken once for all applications of a person, so one that comes later follows the one
// in which it is still ahead of him, also when that one is not listed.
QHash<QString, std::vector<Sitting>> ReadSittings(const SittingsToRead& which) {
  const bool byPart = which.Term == 0;
  QString terms, entered, examined, ahead, time, substitute;
  for (int part = 1; part <= kExamParts; ++part) {
    terms += QString(", UZKCAST%1, nvl(TERM%1, 0)").arg(part);
    examined += QString(" or f.TERM%1 = t.TERMIN and p.UZK%1 is not null").arg(part);
  }
  for (int term = 1; term <= kExamTerms; ++term) {
    entered += QString(" or t.TERMIN = %1 and (%2)").arg(QString::number(term), which.Entered[term]);
    ahead += QString(" or t.TERMIN = %1 and p.%2 > sysdate").arg(QString::number(term), GetTermColumns(term).Date);
    time += QString(", %1, p.%2").arg(QString::number(term), GetTermColumns(term).Date);
    substitute += QString(", %1, p.%2").arg(QString::number(term), GetTermColumns(term).Substitute);
  }
  QVariantMap values;
  QString taken = QString("select UIDENT, %1 TERMIN from PRIHLASKA where ").arg(which.Term), further;
  if (byPart) {
    taken = "select UIDENT, decode(:PART" + terms + R"() TERMIN
              from PRIHLASKA, FDOPARAM
             where UFAK = FAKULTA and UDRUH = DRUH and UFST = FST and UOBOR = OBOR
               and nvl(UVPR, '-') not in ('10', '40', '50', '71', '79', '89') and nvl(UVPRDOPLNOVACI, '-') <> 'A'
               and nvl(UVPRPREZKUM, '-') not in ('R', 'D', 'P') and )";
    values["PART"] = which.Part;
    if (SameCode(Settings().ChosenSubjectFaculty, CurrentFaculty)) further = " and nvl(UREZTXT1, :PART) = :PART";
    if (WorksForOneFaculty()) {
      further += " and UFAK = :FACULTY";
      values["FACULTY"] = CurrentFaculty;
    }
  }
  const QString listed = "p.UIDENT in (select UIDENT from NUCHA where " + ShownListCondition() + ")";
  QString reached = listed;
  if (ExamPartsAreCoded && byPart == which.OncePerPerson) {
    const QString examinee = "UOIDENT, UFAK, USKR, nvl(UBEH, '1')";
    reached += QString(
                   " or (%1) in (select %1 from NUCHA where %2) and (1 = 0%3) and (1 = 0%4)"
                   " and nvl(p.UZASTAVENEPRIJRIZ, 'N') <> 'A'")
                   .arg(examinee, ShownListCondition(), entered, ahead);
  }
  const QString sql = R"(
    select p.UIDENT, p.UOIDENT, p.USKR, p.UBEH, p.UFID, p.UOBOR, t.TERMIN, case when 1 = 0%1 then 1 else 0 end ZADANO,
           (select count(*) from FDOPARAM f where f.FID = p.UFID and (1 = 0%2)) VYSLEDEK,
           (select count(*) from DORUCOVANI d
             where d.UIDENT = p.UIDENT and d.TYPSOUBORU in (%7) and d.DATUMODESLANI is not null
               and nvl(d.STORNO, 'N') <> 'A' and nvl(d.STAV, '-') <> 'S') POZVANO,
           case when %8 then 1 else 0 end VYBRANA, %9
      from PRIHLASKA p,
           (%3%4%5) t
     where p.UIDENT = t.UIDENT and t.TERMIN is not null and (%6)
     order by p.UIDENT)";
  const QString present = "decode(t.TERMIN" + time + ") CAS, decode(t.TERMIN" + substitute + ") NAHRADNI";
  const QString letters = QuoteList((kExaminationInvitations + QStringList{ "ROZH" }).join(','));
  QHash<QString, std::vector<Sitting>> sittings;
  for (Dataset& row :
       Rows(sql.arg(entered, examined, taken, OpenFileCondition(), further, reached, letters, listed, present), values,
            "Nepodařilo se načíst data z databáze")) {
    const int term = row["TERMIN"].AsInt();
    sittings[Examinee(row)].push_back({ .Application = row["UIDENT"].AsInt(),
                                        .Term = term <= kExamTerms ? term : 0,
                                        .FieldKey = row["UFID"].AsInt(),
                                        .Field = row["UOBOR"].Text(),
                                        .Entered = row["ZADANO"].AsInt() > 0,
                                        .Examined = row["VYSLEDEK"].AsInt() > 0,
                                        .Invited = row["POZVANO"].AsInt() > 0,
                                        .Substitute = row["NAHRADNI"].AsFlag(),
                                        .Listed = row["VYBRANA"].AsInt() > 0,
                                        .Time = row["CAS"].AsDate() });
  }
  return sittings;
}

void CommonSittings::ReadParts(int term) {
  parts_.clear();
  if (term == 0 || !ExamPartsAreCoded) return;
  QSet<QString> codes;
  for (Dataset& part : Rows("select KOD from UZKCASTI where SPOLECNA = 'A'")) codes << part["KOD"].Text();
  for (Dataset& field : codes.isEmpty() ? Rows("select * from FDOPARAM where 1 = 0") : Rows("select * from FDOPARAM")) {
    for (int part = 1; part <= kExamParts; ++part) {
      const QString code = field[QString("UZKCAST%1").arg(part)].Text();
      if (field[QString("TERM%1").arg(part)].AsInt() == term && codes.contains(code))
        parts_[field["FID"].AsInt()] << code;
    }
  }
}

void CommonSittings::Note(const QString& examinee, const Sitting& sitting) {
  for (const QString& part : parts_.value(sitting.FieldKey)) {
    Sitting& sat = sat_[examinee][part];
    if (sat.Application == 0 || !sat.Listed) sat = sitting;
  }
}

Sitting CommonSittings::Elsewhere(const QString& examinee, const Sitting& sitting) const {
  const QHash<QString, Sitting> sat = sat_.value(examinee);
  for (const QString& part : parts_.value(sitting.FieldKey)) {
    if (const Sitting other = sat.value(part, sitting); other.Application != sitting.Application) return other;
  }
  return {};
}
