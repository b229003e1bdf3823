/*
 * Loads the entrance examination rules of one field into the global AdmissionParams.
 * LoadAdmissionParams first makes sure of the names common to the faculty, unless the field has
 * its own, then reads the field in one query and passes it through TakeField, TakeParts and, for
 * coded parts, TakeCodedParts into a local set. DecideParts then says which of the eight parts
 * count and CountParts sums them by type, so the order of these steps matters. The faculty's names
 * stay in AdmissionParams between calls and are reused while NamesOf matches.
 */
#include "domain/rules/admission_parameters.h"

#include "common/feature_switches.h"
#include "common/sql/sql_execution.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "shell/organisation_settings.h"

static constexpr int Parts = 8;

static QString ForParts(const QString& column) {  // "UZK%1NAZ" → "UZK1NAZ, UZK2NAZ, …"
  QStringList columns;
  for (int part = 1; part <= Parts; ++part) columns << column.arg(part);
  return columns.join(", ");
}

static bool ReadNamesOfFaculty(const QString& faculty) {
  Query names;
  names.SetSql("select " + ForParts("PAUZK%1NAZ") + ", " + ForParts("PAUZK%1ANAZ") + " from PARAMS" +
               (IsMultiFaculty ? " where PATAG = :FAK" : ""));
  if (IsMultiFaculty) names.Params["FAK"].Value = faculty;
  if (!ExecQuery(names, { .Caption = "Nelze načíst společné parametry přij. řízení" })) return false;
  for (int part = 1; part <= Parts; ++part) {
    AdmissionParams.Names.Set(part, names.Empty() ? QString() : names[QString("PAUZK%1NAZ").arg(part)].Text());
    AdmissionParams.EnglishNames.Set(part, names.Empty() ? QString() : names[QString("PAUZK%1ANAZ").arg(part)].Text());
  }
  // Set last: NamesOf tells LoadAdmissionParams that the names can be reused, which must not
  // happen after a failed read.
  AdmissionParams.NamesOf = faculty;
  return true;
}

// What the code table of parts says of those that the field uses: a row of the field for each of them.
static void TakeCodedParts(Dataset& field, TAdmissionParams& params, bool ownNames) {
  for (int part = 1; part <= Parts; ++part) {
    const QString code = field["UZKCAST" + QString::number(part)].Text();
    // Locate moves among the joined rows, one for each code found. The field's own columns are the
    // same in all of them, so UZKCAST of the next part can be read wherever the cursor stands.
    const bool known = !code.isEmpty() && field.Locate({ "CAST_KOD" }, { code });
    const auto text = [&](const char* column) { return known ? field[column].Text() : QString(); };
    params.Codes.Set(part, text("CAST_KOD"));
    params.ShortNames.Set(part, text("CAST_ZKRATKA"));
    params.CommonFlags.Set(part, text("CAST_SPOLECNA") == "A");
    // Types and SCIO codes replace what TakeParts has taken from the field's own columns, so
    // TakeParts must run first.
    params.Types.Set(part, GetCharAt(text("CAST_TYP"), 1));
    params.ScioCodes.Set(part, text("CAST_SCIO").trimmed());
    if (!ownNames) continue;
    params.Names.Set(part, text("CAST_NAZEV"));
    params.EnglishNames.Set(part, text("CAST_ANAZEV"));
  }
}

static void TakeField(Dataset& field, TAdmissionParams& params) {
  const auto text = [&](const char* column) { return field[column].Text(); };
  params.ByPoints = text("PRIJUCHBODY") == "T";
  params.ByOrder = text("PRIJUCHPORADI") == "T";
  params.FirstRoundAlone = text("U1KOLOSAMO") == "A";
  params.Percentile = text("PERCENTIL") == "A";
  params.KfMaturita = field["KFMATURITA"].AsInt();
  params.MinTalent = field["MINTALENT"].AsNumber();
  params.MinAdmit = field["MINPRIJAT"].AsNumber();
  params.MinAdmit2 = field["MINPRIJAT2"].AsNumber();
  params.MinAdmitFirstRound = field["MINPRIJAT1KOLO"].AsNumber();
  params.MinPointsFirstRound = field["MINBODY1KOLO"].AsNumber();
  params.MaxApplicants = text("MAXUCH");
  params.MaxPointsFirstRound = text("MAXPP1KOLO");
  params.MaxPoints = text("MAXB");
  params.TwoFields = text("DVOUOBOR");
  params.Name = text("NAZEV");
  params.EnglishName = text("ANAZEV");
  params.Profiles = MakeStarList(text("UCHPROFIL")).toLower();
  params.Year = field["ROK"].AsInt();
  params.SecondRoundYear = field["ROK2"].AsInt();
}

static void TakeParts(Dataset& field, TAdmissionParams& params, bool ownNames) {
  int firstRound = 0;
  for (int part = 1; part <= Parts; ++part) {
    const auto of = [&](const char* column) -> Field& { return field[QString(column).arg(part)]; };
    // A null column keeps the default set by LoadAdmissionParams: weight 1 and minimum -999999,
    // which is no limit.
    if (!of("UZK%1VAHA").IsNull()) params.Weights.Set(part, of("UZK%1VAHA").AsNumber());
    if (!of("MINB%1").IsNull()) params.MinPoints.Set(part, of("MINB%1").AsNumber());
    params.Terms.Set(part, of("TERM%1").AsInt());
    params.MaxPartPoints.Set(part, of("MAXB%1").AsInt());
    params.InviteFlags.Set(part, of("TISKPOZV%1").AsFlag());
    params.FirstRoundFlags.Set(part, of("UZK%1JE1K").AsFlag());
    params.Types.Set(part, GetCharAt(of("TYP%1").Text(), 1));
    params.ScioCodes.Set(part, of("UZK%1SCIO").Text().trimmed());
    if (params.MinPoints[part] > 0) params.AnyMinimum = true;
    if (params.FirstRoundFlags[part]) firstRound += params.MaxPartPoints[part];
    if (!ownNames) continue;
    params.Names.Set(part, of("UZK%1NAZ").Text());
    params.EnglishNames.Set(part, of("UZK%1ANAZ").Text());
  }
  // Parts of 40 and 60 points in the first round give "100"; a sum of 0 leaves the text empty.
  // Parts are summed whether they count or not, as that is decided later.
  if (firstRound) params.FirstRoundMaxSum = QString::number(firstRound);
}

// Which parts count, and their short names. `defined`: FDOPARAM.UCHAZKOUS, a mask of "+" or names that end in "*".
static void DecideParts(TAdmissionParams& params, const TParamsF& rules, const QString& faculty,
                        const QString& defined) {
  QStringList names = defined.split('*');
  // Each name ends in a star, so split leaves an empty piece at the end: "A*-*C*" gives A, - and
  // C. An empty text gives a single empty piece and then no names.
  names.removeLast();
  const bool eighthFollowsMask = SameCode(Settings().OrgFac06, faculty) || rules.uchZk8 == 0;
  for (int part = 1; part <= Parts; ++part) {
    const QString unnamed = "Zk. " + QString::number(part);
    bool counts = false;
    if (rules.uchJakZk == 2) {
      // With the uncoded "A*-*C*" parts 1 and 3 count, and part 2 does not because of its dash.
      // Parts 4 to 8 have no name; they do not count and are called "Zk. 4" to "Zk. 8". An empty
      // name inside the list stays empty.
      const QString name = ExamPartsAreCoded ? params.ShortNames[part] : names.value(part - 1);
      counts = !name.isEmpty() && (ExamPartsAreCoded || name != "-") && (part < 8 || rules.uchZk8 < 4);
      params.ShortNames.Set(part, name.isEmpty() && (ExamPartsAreCoded || part > names.size()) ? unnamed : name);
    } else {
      // With uchJakZk 0 the first uchPocZkous parts count, so 3 means parts 1 to 3. Otherwise the
      // mask decides, and "++-+" means parts 1, 2 and 4; part 8 obeys it only if eighthFollowsMask
      // holds.
      counts = rules.uchJakZk == 0 ? rules.uchPocZkous >= part
                                   : GetCharAt(defined, part) == '+' && (part < 8 || eighthFollowsMask);
      if (!rules.uchNZk[part].isEmpty()) params.ShortNames.Set(part, rules.uchNZk[part]);
    }
    params.Counted.Set(part, counts);
  }
}

static void CountParts(TAdmissionParams& params) {
  for (int part = 1; part <= Parts; ++part) {
    if (!params.Counted[part]) continue;
    const bool firstRound = params.FirstRoundFlags[part];
    switch (params.Types[part].unicode()) {
      case 'A':
      case 'M':
      case 'X':
        ++params.CountAMX;
        params.CountAMXFirstRound += firstRound;
        break;
      case 'F':
        ++params.CountF;
        break;
      case 'I':
        ++params.CountI;
        break;
      case 'J':
        ++params.CountJ;
        break;
      // A part of type N stays out of all these sums, though it remains marked as counted.
      case 'N':
        break;
      default:
        ++params.CountedExams;
        params.CountOtherFirstRound += firstRound;
    }
  }
}

// One statement for all: every result that is computed asks it.
static QString SelectField() {
  const QString year = "(select max(%1) from PARAMS" + QString(IsMultiFaculty ? " where PATAG = f.FAKULTA" : "") + ")";
  const QString years = year.arg("PAUCHSKR") + " ROK, " + year.arg("PAUCHSKR2") + " ROK2";
  if (!ExamPartsAreCoded) return "select f.*, " + years + " from FDOPARAM f where f.FID = :FID";
  // The left join keeps the field's row even when none of its codes is in UZKCASTI; otherwise such
  // a field would look like a missing one.
  return "select f.*, " + years + R"(,
           c.KOD CAST_KOD, c.NAZEV CAST_NAZEV, c.ANAZEV CAST_ANAZEV, c.ZKRATKA CAST_ZKRATKA, c.TYP CAST_TYP,
           c.SCIO CAST_SCIO, c.SPOLECNA CAST_SPOLECNA
      from FDOPARAM f
      left join UZKCASTI c on c.KOD in ()" +
         ForParts("f.UZKCAST%1") + R"()
     where f.FID = :FID)";
}

bool LoadAdmissionParams(const QString& fid, const QString& faculty) {
  const TParamsF& rules = GetFacultyParams(faculty);
  const bool ownNames = rules.uchJakZk == 2;
  // After a field with its own names NamesOf is empty, so the faculty's common names are read
  // again.
  if (!ownNames && AdmissionParams.NamesOf != faculty && !ReadNamesOfFaculty(faculty)) return false;

  Query field;
  field.SetSql(SelectField());
  field.Params["FID"].Value = fid;
  if (!ExecQuery(field, { .Caption = "Nelze načíst parametry přij. řízení" })) return false;
  TAdmissionParams params;
  params.Weights = NumberedValues<double, 1, Parts>(1);
  params.MinPoints = NumberedValues<double, 1, Parts>(-999999);
  if (!ownNames) {
    params.Names = AdmissionParams.Names;
    params.EnglishNames = AdmissionParams.EnglishNames;
    params.NamesOf = faculty;
  }
  if (!field.Empty()) {
    TakeField(field, params);
    TakeParts(field, params, ownNames);
    if (ExamPartsAreCoded) TakeCodedParts(field, params, ownNames);
  }
  DecideParts(params, rules, faculty, field.Empty() || ExamPartsAreCoded ? QString() : field["UCHAZKOUS"].Text());
  if (rules.uchJakZk == 0) {
    // CountParts is skipped here, so the sums by type stay 0.
    params.CountedExams = rules.uchPocZkous;
  } else {
    CountParts(params);
  }
  // For these two faculties uchPocZkous is an upper limit: with 5 counted exams and a limit of 3
  // CountedExams becomes 3.
  if (SameCode(Settings().OrgFac14, faculty) || SameCode(Settings().OrgFac15, faculty))
    params.CountedExams = std::min(params.CountedExams, rules.uchPocZkous);
  params.LoadedFid = fid;
  // The global set is replaced as a whole, so no limit of the previous field survives in the new
  // one, and a field without a row gets the defaults.
  AdmissionParams = params;
  return true;
}
