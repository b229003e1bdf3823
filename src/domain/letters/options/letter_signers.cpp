/*
 * Works out the names and titles a letter prints for its signer and its handler. They come from
 * code lists, from the signatory table where the installation uses one, from an open appeal or
 * from the current user. TakeOwnSigners combines these lookups for one person: it renews the
 * handler's name first, then the referent's or the dean's signature. With the signatory table,
 * DeanOf returns the shared SignatoryData, which it has just had loaded for the given faculty and
 * date.
 */
#include "domain/letters/options/letter_signers.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/czech_wording.h"
#include "domain/letters/options/letter_options.h"
#include "domain/letters/options/print_dialog.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

TUdaje DeanOf(const QString& faculty, const QString& printDate) {
  if (UsesSignatoryTable) {
    LoadSignatory({ .Faculty = faculty, .PrintDate = printDate });
    return SignatoryData;
  }
  const auto column = [&](const char* name) { return GetCodeListColumn("FAK", faculty, name); };
  const auto dean = [&](bool english) {
    return DeclinePersonWord({ .Code = 91, .Gender = GetDeanGender(faculty), .English = english });
  };
  // An empty title falls back to the word for the office in the dean's gender; the Czech one gets
  // "fakulty" after it, the English one nothing. Oident is not filled on this path.
  return { .Jmeno = column("DEKAN"),
           .Fce = DefaultIfEmpty(column("DEKANTITUL"), dean(false) + " fakulty"),
           .FceA = DefaultIfEmpty(column("ADEKANTITUL"), dean(true)) };
}

TUdaje ViceRector(const QString& printDate) {
  if (UsesSignatoryTable) return OnlyDeputy(InstallationCode, printDate);
  const auto column = [](const char* name) { return GetCodeListColumn("FAK", InstallationCode, name); };
  return { .Jmeno = column("PRODEKAN"),
           .Fce = column("PRODEKANTITUL"),
           .FceA = column("APRODEKANTITUL"),
           .Oident = column("IDPRODEKAN") };
}

// An appeal counts when a row is open and its UPREFERENT is not null; that code is then looked up
// in ZAM instead of REFERENT. The user's own name can stand in for the record's referent on
// templates, but not for an appeal's.
ReferentSigner ReferentWhoSigns(const ReferentQuestion& question) {
  Dataset* appeal = OpenAppeal ? OpenAppeal() : nullptr;
  const bool ofAppeal = appeal && !(*appeal)["UPREFERENT"].IsNull();
  ReferentSigner referent{ .Code = ofAppeal ? (*appeal)["UPREFERENT"].Text() : question.Code };
  const QString table = ofAppeal ? "ZAM" : "REFERENT";
  QString& name = referent.Who.Jmeno;
  if (!ofAppeal && question.OfTemplate && SameCode(Settings().UserAsReferentFacultyCode, CurrentFaculty))
    name = CurrentUserName;
  else
    name = question.English ? GetCodeNameEn(table, referent.Code) : GetCodeName(table, referent.Code);
  // A name that already contains "ref" in any letter case, such as "Referentka", gets no title
  // beside it.
  if (!name.contains("REF", Qt::CaseInsensitive)) {
    referent.Who.Fce = "referent/ka";
    referent.Who.FceA = "Ref.";
  }
  return referent;
}

QString ReferentPersonId(const QString& code) {
  return Value("select OIDENT from OSOBA where OIDOS in (select SPISOIDOS from REFERENT where KOD = :KOD)",
               { { "KOD", code } })
      .toString();
}

// With an empty parameter, Parameter and WithoutUser end at the faculty's text, while Record gives
// the referent. With U, WithoutUser falls through to the text.
QString HandlerByParameter(const QString& referentName, HandlerRule rule) {
  const TParamsF& faculty = GetFacultyParams();
  const QString choice = faculty.uchPozvSpr;
  if (rule == HandlerRule::Referent || choice == "R") return referentName;
  if (choice == "U" && rule != HandlerRule::WithoutUser)
    return rule == HandlerRule::RecordWithTitles ? CurrentUserNameTitled : CurrentUserName;
  const bool ofRecord = rule == HandlerRule::Record || rule == HandlerRule::RecordWithTitles;
  return ofRecord && choice != "T" ? referentName : faculty.uchPozvSprTxt;
}

void TakeOwnSigners(LetterOptions& options, const LetterPerson& person, const OwnSigners& rule) {
  const QString code = person["REF"], referent = GetCodeName("REFERENT", code);
  // A choice other than these two keeps the name that the options brought.
  for (const auto& [choice, name] : { std::pair(options.Handler, &options.Signer.AdministeredBy),
                                      std::pair(options.ResponsibleChoice, &options.Responsible) }) {
    if (choice == HandlerChoice::Referent) *name = referent;
    if (choice == HandlerChoice::ByParameter) *name = HandlerByParameter(referent, rule.Handler);
  }
  if (rule.Unsigned) return;
  const auto sign = [&](const TUdaje& who) {
    // Rebuilds the signer but carries over Kind and AdministeredBy, which the loop above may have
    // just renewed for this person.
    options.Signer = { options.Signer.Kind, who.Jmeno, who.Fce, who.FceA, options.Signer.AdministeredBy };
  };
  if (options.Signature.Kind == SignatureChoice::Referent) {
    const ReferentSigner signer = ReferentWhoSigns({ code, options.English, rule.OfTemplate });
    sign(signer.Who);
    options.Signature.RefPersonId = ReferentPersonId(signer.Code);
  } else if (options.Signature.Kind == SignatureChoice::Dean && WorksForAllFaculties() && RunningProgram != 'O') {
    const TUdaje dean = DeanOf(rule.OfRectorate ? InstallationCode : person["FAK"], options.Date);
    sign(dean);
    options.Signature.DeanCode = dean.Oident;
  }
}
