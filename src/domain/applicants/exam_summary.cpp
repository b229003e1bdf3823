/*
 * Turns one row of PRIHLASKA into what is said about its examination, and lists the attachments
 * that the application must have. SummariseExams first loads the parameters of the application's
 * field into the shared AdmissionParams. The helpers that mark missing parts read them from there,
 * so they work only after that load, and a later load for another field changes what they see. The
 * attachments need no such load and come from a query of their own.
 */
#include "domain/applicants/exam_summary.h"

#include "common/sql/statements.h"
#include "domain/applicants/exam_terms.h"
#include "domain/applicants/stored_result.h"
#include "domain/rules/admission_parameters.h"
#include "domain/rules/recognised_degrees.h"
#include "platform/one_of.h"
#include "shell/organisation_settings.h"

void LoadParamsOfApplication(Dataset& application) {
  if (!LoadAdmissionParams(QString::number(application["UFID"].AsInt()), application["UFAK"].Text())) throw Abort();
}

// Only kinds B, M, N and D with proof 25 or 60 are looked up; the rest give C. The query turns an
// empty result into B and S into X, then takes the smallest letter, so A beats B and B beats N. An
// S beside an empty result gives B, which is returned as X; a single S gives X as well; no row at
// all gives N.
static QChar RecognitionOf(Dataset& application) {
  const QString kind = application["UDRUH"].Text().left(1);
  if (!IsOneOf(kind, "BMND")) return 'C';
  const QString school = IsOneOf(kind, "BM") ? "UABSSS_ZAHR" : "UABSVS_ZAHR";
  const QString proof = application[school + "DOKLAD"].Text();
  if (proof != "25" && proof != "60") return 'C';
  // Of several assessments a positive one counts first, then (B) one that is still to come. One that was given up (S),
  // as after a refusal, does not say that he has not proved his education.
  const QString best = Value(R"(
    select min(decode(nvl(PVYSL, 'X'), 'X', 'B', 'S', 'X', PVYSL)) from VZDELANIPRED
     where PUOIDENT = :PERSON and PUSKR = :SKR and PUFAK = :FAK and PDOKLAD = :PROOF
       and )" + IsOfSchool(":SCHOOL") +
                                 " and " + IsDegreeFor(":KIND"),
                             { { "KIND", kind },
                               { "PERSON", application["UOIDENT"].Value() },
                               { "SKR", application["USKR"].Value() },
                               { "FAK", application["UFAK"].Value() },
                               { "SCHOOL", application[school].Value() },
                               { "PROOF", proof } },
                             "Nelze zjistit data o nostrifikacích")
                           .toString();
  return best == "B" ? 'X' : best.isEmpty() ? 'N' : best[0];
}

static QString AccreditationOf(Dataset& application) {
  QVariantMap values;
  for (const char* column : { "UFAK", "USKR", "UFST", "USTUPR", "UNOBOR1", "UNOBOR2", "UVYJAZYK" })
    values[column] = application[column].Text();
  // min makes one value of several matches and null of none, which ends as an empty text. The
  // second field goes through nvl on both sides, since null = null is not true in SQL, and an
  // empty language counts as CZE.
  return Value(R"(
    select min(o.ID)
      from IPR_PRG_OBORY o, IPR_FAKULTA f
     where f.ID = o.IPR_FAKULTA_ID and f.FAKULTA = :UFAK and f.SKR = :USKR and o.FST = :UFST and o.STUPR = :USTUPR
       and o.OBOR1 = :UNOBOR1 and nvl(o.OBOR2, '-') = nvl(:UNOBOR2, '-') and o.JAZYK = nvl(:UVYJAZYK, 'CZE'))",
               values, "Nelze zjistit ID záznamu o akreditaci")
      .toString();
}

// One of the field's entrance tests of languages (type I) is enough, and that of Czech (J) is for foreigners.
static bool NeedsNoLanguageTest(Dataset& application, QChar type) {
  if (!IsOneOf(type, "IJ")) return false;
  const EvaluatedApplication inputs = InputsOf(application);
  for (int part = 1; part <= kExamParts; ++part) {
    const bool taken = inputs.Points[part] || inputs.Recognised[part];
    if (taken && AdmissionParams.Counted[part] && AdmissionParams.Types[part] == type) return true;
  }
  return type == 'J' && !NeedsTestOfCzech(inputs.Citizenship);
}

// Explains a part without points. The first case that fits wins: a recognised part of type J, a
// language requirement that is already met, or a subject that the applicant did not choose all
// give a plus; a second round without an invitation gives an empty mark. Whatever remains is
// missing.
static QString MarkOfMissingPart(Dataset& application, int part, const QString& result) {
  const QString faculty = application["UFAK"].Text(), chosen = application["UREZTXT1"].Text().toUpper();
  if (application[QString("UZK%1UZN").arg(part)].AsFlag() && AdmissionParams.Types[part] == 'J') return "+";
  if (NeedsNoLanguageTest(application, AdmissionParams.Types[part])) return "+";
  if (SameCode(Settings().ChosenSubjectFaculty, faculty) && !chosen.isEmpty() && chosen != AdmissionParams.Codes[part])
    return "+";
  // Who failed the first round was not asked to the second.
  const bool notInvited =
      SameCode(Settings().TwoPartFaculty, faculty) && part == 2 && result == "20" && AdmissionParams.ByPoints;
  return notInvited ? "" : "*";
}

ExamSummary SummariseExams(Dataset& application, const QString& result) {
  LoadParamsOfApplication(application);
  const TAdmissionParams& params = AdmissionParams;
  ExamSummary summary{ .Recognition = RecognitionOf(application),
                       .SchoolAverage = application["UCPRS"].DisplayText(),
                       .Total = application["UZK"].DisplayText(),
                       .FirstRound = application["UZK1KOLO"].DisplayText(),
                       .AccreditationId = AccreditationOf(application) };
  for (int part = 1; part <= kExamParts; ++part) {
    // A part of type N ends here, so it is never below the minimum and its recognition does not
    // enter the count.
    if (params.Types[part] == 'N') {
      summary.Points.Set(part, "+");
      continue;
    }
    const Field& points = application["UZK" + QString::number(part)];
    summary.Recognised.Set(part, application[QString("UZK%1UZN").arg(part)].AsFlag());
    // This reads Recognised, which therefore has to be set first: a recognised part is not below
    // the minimum, whatever its points.
    summary.BelowMinimum.Set(
        part, params.Counted[part] && !summary.Recognised[part] && points.AsNumber() < params.MinPoints[part]);
    summary.RecognisedCount += summary.Recognised[part];
    // Zero is shown as points; only null asks for a mark.
    summary.Points.Set(
        part, !points.IsNull()
                  ? points.DisplayText()
                  : MarkOfMissingPart(application, part, result.isEmpty() ? application["UVPR"].Text() : result));
    if (params.Percentile && part <= 4)
      summary.RawPoints.Set(part, application["UBODY" + QString::number(part)].DisplayText());
  }
  // Enough recognised parts lift the minimum from all parts. With KfMaturita 2, two recognised
  // parts clear every flag and one clears none; 0 turns the rule off.
  if (SameCode(Settings().RecognisedCountFaculty, application["UFAK"].Text()) && params.KfMaturita > 0 &&
      summary.RecognisedCount >= params.KfMaturita)
    summary.BelowMinimum = {};
  return summary;
}

std::vector<CompulsoryAttachment> CompulsoryAttachments(Dataset& application) {
  QVariantMap values{ { "UIDENT", application["UIDENT"].AsInt() } };
  for (const char* column : { "UFID", "UOIDENT", "USKR", "USTATSS", "UABSSTATVS" })
    values[column] = application[column].Value();
  std::vector<CompulsoryAttachment> attachments;
  // FPPOVINNA 1 applies to everybody, 2 depends on the person's OOBC, 3 on USTATSS and 4 on
  // UABSSTATVS. An empty country becomes 999, which is neither 203 nor 703, so the attachment is
  // required. JUDGED does not look at UPSTORNO: a cancelled attachment can still make its type
  // judged, but never approved.
  for (Dataset& type : Rows(R"(
    select FPTYP, nvl(t.NAZEV, '??? ' || FPTYP) NAZEV, t.ANAZEV,
           (select count(*) from UPPRILOHA
             where UPUIDENT = :UIDENT and UPSKR = :USKR and UPPAPLIKACE = FPTYP and UPSCHVALENO = 'A'
               and UPSTORNO is null) APPROVED,
           (select count(*) from UPPRILOHA
             where UPUIDENT = :UIDENT and UPSKR = :USKR and UPPAPLIKACE = FPTYP
               and (UPSCHVALENO = 'Z' or UPKDOSCHVALIL is not null)) JUDGED
      from FDOP2PRILOHY left join TYPYPRILOH t on t.KOD = FPTYP
     where FPID = :UFID
       and (FPPOVINNA = '1'
            or FPPOVINNA = '2' and (select OOBC from OSOBA where OIDENT = :UOIDENT) <> '203'
            or FPPOVINNA = '3' and nvl(:USTATSS, '999') not in ('203', '703')
            or FPPOVINNA = '4' and nvl(:UABSSTATVS, '999') not in ('203', '703'))
     order by FPTYP)",
                            values, "Kontrola povinných příloh")) {
    attachments.push_back({ .Type = type["FPTYP"].Text(),
                            .Name = type["NAZEV"].Text(),
                            .EnglishName = type[type["ANAZEV"].IsNull() ? "NAZEV" : "ANAZEV"].Text(),
                            .Approved = type["APPROVED"].AsInt() > 0,
                            .Judged = type["JUDGED"].AsInt() > 0 });
  }
  return attachments;
}

std::vector<CompulsoryAttachment> PovinnePrilohy(int application) {
  QueryRows row = Rows("select UIDENT, UFID, UOIDENT, USKR, USTATSS, UABSSTATVS from PRIHLASKA where UIDENT = :ID",
                       { { "ID", application } }, "Chyba selectu přílohy přihlášky");
  std::vector<CompulsoryAttachment> attachments = CompulsoryAttachments(row);
  // Taking the smaller size means that this only cuts: three attachments stay three, eleven become
  // eight.
  attachments.resize(std::min<size_t>(attachments.size(), 8));
  return attachments;
}
