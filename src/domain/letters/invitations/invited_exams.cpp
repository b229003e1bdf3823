/*
 * Chooses the parts of the entrance examination for a letter. The letter's code is turned into
 * InvitedParts, and InvitedExams then loads the parameters of the applicant's field into the
 * shared AdmissionParams and tests each part against them and against the application's row.
 * IsExemptFromPart reads the same AdmissionParams, so they must already be those of the right
 * field when it is called.
 */
#include "domain/letters/invitations/invited_exams.h"

#include "common/text/wording.h"
#include "domain/applicants/admission_evaluation.h"
#include "domain/applicants/exam_terms.h"
#include "domain/rules/admission_parameters.h"
#include "platform/house.h"

InvitedParts InvitedParts::OfCode(const QString& code) {
  return { .Talent = code.startsWith("POT"),
           .SubstituteOnly = code.endsWith("NT"),
           .Round = code.startsWith("POZ2") ? SecondRound : AllRounds };
}

bool IsSubstituteTerm(Dataset& application, int term) {
  const QString column = GetTermColumns(term).Substitute;
  return !column.isEmpty() && application[column].AsFlag();
}

// For another application of his, or on an earlier day. Nobody is called to it again unless it gets a new term.
static bool HasSat(Dataset& application, int part, int term) {
  const QString column = GetTermColumns(term).Date;
  // A result without a date, or with one before today, counts as sat. On the day of the
  // examination itself the part is still open.
  if (column.isEmpty() || application["UZK" + QString::number(part)].IsNull()) return false;
  return application[column].IsNull() || application[column].AsDay() < Clock().date();
}

bool IsExemptFromPart(Dataset& application, int part) {
  return application[QString("UZK%1UZN").arg(part)].AsFlag() ||
         (AdmissionParams.Types[part] == 'J' && !NeedsTestOfCzech(application["UOBC"].Text()));
}

std::vector<InvitedExam> InvitedExams(Dataset& application, const InvitedParts& parts, bool english) {
  if (!LoadAdmissionParams(application["UFID"].Text(), application["UFAK"].Text())) throw Abort();
  const TAdmissionParams& field = AdmissionParams;
  const Language language = english ? Language::English : Language::Czech;
  std::vector<InvitedExam> exams, sat;
  for (int part = 1; part <= kExamParts; ++part) {
    // A part that is not counted gets term 0 but can still be invited; DatedExams later leaves it
    // out.
    const int term = field.Counted[part] ? field.Terms[part] : 0;
    const bool inRound = parts.Round == InvitedParts::AllRounds ||
                         field.FirstRoundFlags[part] == (parts.Round == InvitedParts::FirstRound);
    if (!field.InviteFlags[part] || IsExemptFromPart(application, part) || !inRound ||
        (field.Types[part] == 'T') != parts.Talent || (parts.SubstituteOnly && !IsSubstituteTerm(application, term)))
      continue;
    (HasSat(application, part, term) ? sat : exams)
        .push_back({ .Name = Wording{ field.Names[part], field.EnglishNames[part] }.In(language), .ShortName = field.ShortNames[part], .Code = field.Codes[part],
                         .Type = field.Types[part], .Slot = term, .FirstRound = field.FirstRoundFlags[part] });
  }
  // Parts already sat are returned only if no other is left, so a letter for someone who has sat
  // them all still lists them.
  return exams.empty() ? sat : exams;
}
