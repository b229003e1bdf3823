#include "programs/applicant/admission/common_exam_parts.h"

#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/exam_summary.h"
#include "domain/applicants/exam_terms.h"
#include "domain/rules/admission_parameters.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "programs/applicant/record/application_before_post.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// The person's other applications of the same year, each with the parameters of its field.
static QueryRows OthersOf(Dataset& application, const QString& condition, QVariantMap values, const QString& failure) {
  values.insert({ { "PERSON", application["UOIDENT"].Value() },
                  { "OWN", application["UIDENT"].AsInt() },
                  { "YEAR", application["USKR"].Value() } });
  return Rows(R"(
    select a.UIDENT, a.USPIS, a.UREZTXT1, f.*
      from PRIHLASKA a left join FDOPARAM f on f.FID = a.UFID
     where a.UOIDENT = :PERSON and a.UIDENT <> :OWN and a.USKR = :YEAR and )" +
                  condition + " order by a.UIDENT",
              values, failure);
}

static QString UsersFaculty() { return IsMultiFaculty && IsFacultyView ? CurrentFaculty : QString(); }

static QString PointsColumn(Dataset& field, int part) {
  return (field["PERCENTIL"].AsFlag() && part <= 4 ? "UBODY" : "UZK") + QString::number(part);
}

static QStringList ColumnsOfTerm(Dataset& field, int part) {
  const TermColumns term = GetTermColumns(field["TERM" + QString::number(part)].AsInt());
  if (term.Date.isEmpty()) return {};
  return { term.Building, term.Room, term.Date, term.DistanceNote, term.Committee, term.Substitute };
}

static QString CodeOfPart(Dataset& field, int part) { return field["UZKCAST" + QString::number(part)].Text(); }

void CommonPartsCopy::PlanCodedParts(Dataset& application, const QStringList& changed) {
  QueryRows others = OthersOf(
      application,
      "a.UFAK = :FAK and a.UFAK = nvl(:USERS, a.UFAK) and nvl(a.UVPR, '-') not in ('40', '50', '71', '79', '89')",
      { { "FAK", application["UFAK"].Value() }, { "USERS", UsersFaculty() } },
      "Nelze zjistit další přihlášky se společnou části přijímací zkoušky");
  if (others.Empty()) return;
  const QString failure = "Nelze zjistit společné části přijímací zkoušky";
  QueryRows field =
      Rows("select * from FDOPARAM where FID = :FID", { { "FID", application["UFID"].Value() } }, failure);
  QueryRows common = Rows("select KOD from UZKCASTI where SPOLECNA = 'A'", {}, failure);
  const bool bySubject = SameCode(Settings().ChosenSubjectFaculty, application["UFAK"].Text());
  std::optional<bool> copiesTerms;

  for (int part = 1; part <= kExamParts; ++part) {
    const QString code = CodeOfPart(field, part), points = PointsColumn(field, part);
    const auto takes = [&](Dataset& of) {
      return !bySubject || of["UREZTXT1"].IsNull() || of["UREZTXT1"].Text() == code;
    };
    if (code.isEmpty() || !common.Locate({ "KOD" }, { code }) || !takes(application)) continue;
    const QStringList term = ColumnsOfTerm(field, part);
    const bool termChanged = std::ranges::any_of(term, [&](const QString& column) { return changed.contains(column); });
    for (Dataset& other : others) {
      int place = 1;
      while (place <= kExamParts && CodeOfPart(other, place) != code) ++place;
      if (place > kExamParts || !takes(other)) continue;
      if (termChanged && !copiesTerms)
        copiesTerms =
            AskYesNo("Došlo ke změně údajů o termínu zkoušky, mají se změnit i u dalších přihášek uchazeče", true);
      QVariantMap values;
      if (changed.contains(points)) values[PointsColumn(other, place)] = application[points].Value();
      const QStringList otherTerm = termChanged && *copiesTerms ? ColumnsOfTerm(other, place) : QStringList();
      for (qsizetype i = 0; i < otherTerm.size(); ++i) values[otherTerm[i]] = application[term[i]].Value();
      Plan(other, values);
    }
  }
}

void CommonPartsCopy::PlanSharedExamination(Dataset& application, const QStringList& changed) {
  QStringList shared;
  for (int part = 1; part <= kExamParts; ++part) shared << "UZK" + QString::number(part);
  if (SameCode(Settings().FacultyCodeE, application["UFAK"].Text()))
    shared += { "UREZC1", "UREZC2", "UREZC3", "UREZC4" };
  QVariantMap values;
  for (const QString& column : shared) {
    if (changed.contains(column)) values[column] = application[column].Value();
  }
  if (values.isEmpty()) return;
  for (Dataset& other : OthersOf(
           application, "f.SPOLZPR = (select SPOLZPR from FDOPARAM where FID = :FID) and a.UFAK = nvl(:USERS, a.UFAK)",
           { { "FID", application["UFID"].Value() }, { "USERS", UsersFaculty() } },
           "Nepodařilo se zjištění parametru Společná přij. zk."))
    Plan(other, values);
}

// Foreign education that the faculty assesses (ways 25 and 60) is proved for each application by itself.
void CommonPartsCopy::PlanEducation(Dataset& application) {
  const QString kind = application["UDRUH"].Text().left(1);
  QString alike;
  if (IsOneOf(kind, "BM") && application["UABSSS_ZAHRDOKLAD"].Text() != "25")
    alike = "a.UDRUH in ('B', 'M') and nvl(a.UABSSS_ZAHRDOKLAD, '-') <> '25'";
  if (IsOneOf(kind, "DN") && application["UABSVS_ZAHRDOKLAD"].Text() != "60")
    alike = "a.UDRUH = '" + kind + "' and nvl(a.UABSVS_ZAHRDOKLAD, '-') <> '60'";
  if (alike.isEmpty()) return;
  // Another faculty looks at the documents itself.
  for (Dataset& other :
       OthersOf(application, alike + " and a.UFAK = :FAK and " + OpenFileCondition("a."),
                { { "FAK", application["UFAK"].Value() } }, "Nepodařila se aktualizace Vzdělání doloženo"))
    values_[other["UIDENT"].AsInt()]["UVZDELANI"] = application["UVZDELANI"].Value();
}

void CommonPartsCopy::Plan(Dataset& other, const QVariantMap& values) {
  if (values.isEmpty()) return;
  const int key = other["UIDENT"].AsInt();
  IsApplicantFileElsewhere(other["USPIS"].Text()) ? void(closed_.insert(key)) : values_[key].insert(values);
}

CommonPartsCopy::CommonPartsCopy(Dataset& application, const QStringList& changed) {
  if (changed.isEmpty()) return;
  ExamPartsAreCoded ? PlanCodedParts(application, changed) : PlanSharedExamination(application, changed);
  if (changed.contains("UVZDELANI") && GetFacultyParams(application["UFAK"].Text()).uchVzdSpol)
    PlanEducation(application);
}

void CommonPartsCopy::Store(QStringList& notes) const {
  DbTransaction together;
  for (const auto& [key, values] : values_) {
    try {
      ChangeApplication(key, [&values](Dataset& other) {
        for (auto value = values.begin(); value != values.end(); ++value) other[value.key()].Set(value.value());
      });
    } catch (const Error& error) {
      throw Error("Nepodařila se aktualizace výsledků společené části přijímací zkoušky\r\n" + error.Text);
    }
  }
  together.Commit();
  for (const int key : closed_) {
    notes
        << QString(
               "ID přihlášky %1: přihláška je uzamčena pro úpravy, nelze zapsat výsledek společné části přijímací zkoušky")
               .arg(key);
  }
}

void UlozSpolPrij(int application, const QStringList& changedColumns) {
  QueryRows row = Rows("select * from PRIHLASKA where UIDENT = :ID", { { "ID", application } });
  QStringList notes;
  if (!row.Empty()) CommonPartsCopy(row, changedColumns).Store(notes);
  if (!notes.isEmpty()) ShowMsg(notes.join("\r\n"));
}

// ---- another field of study

static QString NameOfPart(const TAdmissionParams& field, int part) {
  return field.Counted[part] ? DefaultIfEmpty(field.Names[part], field.ShortNames[part]) : QString();
}

static QStringList NamesInTerm(const TAdmissionParams& field, int term) {
  QStringList names;
  for (int part = 1; part <= kExamParts; ++part) {
    if (field.Terms[part] == term && field.Counted[part]) names << NameOfPart(field, part);
  }
  return names;
}

QStringList PartsOfFormerField(Dataset& application) {
  if (!LoadAdmissionParams(application["UFID"].OldText(), application["UFAK"].OldText())) throw Abort();
  const TAdmissionParams before = AdmissionParams;
  LoadParamsOfApplication(application);
  const TAdmissionParams& now = AdmissionParams;
  const auto stays = [&](const QString& column) {
    return !application[column].IsNull() && !application[column].Changed();
  };
  QStringList kept;
  const auto keep = [&](const QString& what, const QString& was, const QString& is) {
    kept << what + " - " + DefaultIfEmpty(was, "?") + ", nyní " + is;
  };
  for (int part = 1; part <= kExamParts; ++part) {
    const QString exam = "UZK" + QString::number(part), was = NameOfPart(before, part), is = NameOfPart(now, part);
    if (is.isEmpty() || is == was) continue;
    if (stays(exam)) keep(QString("Zk. %1: %2").arg(part).arg(application[exam].Text()), was, is);
    if (stays(exam + "UZN") && application[exam + "UZN"].AsFlag()) keep(QString("Zk. %1 uznaná").arg(part), was, is);
  }
  for (int term = 1; term <= kExamTerms; ++term) {
    const QString column = GetTermColumns(term).Date;
    const QStringList was = NamesInTerm(before, term), is = NamesInTerm(now, term);
    const bool same = std::ranges::any_of(is, [&](const QString& name) { return was.contains(name); });
    if (!is.isEmpty() && !same && stays(column) && application[column].AsDate() > Clock())
      keep("Termín " + DateToText(application[column].AsDay()), was.join(", "), is.join(", "));
  }
  return kept;
}
