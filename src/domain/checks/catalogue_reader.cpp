/*
 * Answers questions about subjects, groups and plans from the database and keeps the answers in a
 * store that living readers share. Subjects and their rules are kept by code with the versions of
 * all years, and the year is applied when they are asked for; ReadAhead fetches them in blocks.
 * Groups, attributes and plans go through Once, which keeps a finished answer under its key, the
 * year included where it matters. Reading a group or a plan's layout also reads its subjects
 * ahead, so that walking through them afterwards needs no statement for each.
 */
#include "domain/checks/catalogue_reader.h"

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/checks/plan_contents.h"
#include "shell/message_window.h"

struct CatalogueReader::Versions {  // of one code, in all academic years
  std::vector<CatalogueSubject> Subjects;
  std::vector<RequisiteRule> Rules;
};

// The maps keep their values in place, so references to them stay good while more is read.
struct CatalogueReader::Shared {
  std::unordered_map<QString, Versions> Codes;
  std::unordered_map<QString, std::any> Answers;
  int OwnSubjectsStudy = 0;
  QHash<QString, std::vector<GroupMember>> OwnSubjects;  // of that study, by group
  QSet<QString> Said;
  QStringList* Notices = nullptr;
};

static bool IsNumber(QStringView text) {
  return !text.isEmpty() && std::ranges::all_of(text, [](QChar c) { return c >= '0' && c <= '9'; });
}

bool IsPlanGroupNumber(const QString& code) { return IsNumber(code); }
// Digits must follow the sign: "12" is a plan group, "-12" one of the state examination, and "-"
// alone is neither.
bool IsStateExamGroupNumber(const QString& code) { return code.startsWith('-') && IsNumber(QStringView(code).mid(1)); }

static int OrOpenEnd(int year) { return year > 0 ? year : 9999; }
static QString YearText(int year) { return QString::number(OrOpenEnd(year)); }
// Both bounds belong to the range. Year 0 is compared as 9999, so it matches 2018 to 9999 but not
// 2018 to 2020.
static bool IsValidIn(const auto& row, int year) { return row.From <= OrOpenEnd(year) && OrOpenEnd(year) <= row.To; }

void RequireNoFailureSince(int failuresBefore) {
  if (MainSession().Failures() != failuresBefore) throw Error("Některý z dotazů do databáze selhal.");
}

CatalogueReader::CatalogueReader(QStringList* notices) {
  static std::weak_ptr<Shared> living;
  shared_ = living.lock();
  if (!shared_) living = shared_ = std::make_shared<Shared>();
  // Remembered before it is replaced, because the destructor puts it back. Readers must therefore
  // end in the reverse order of their making, and a list passed in must outlive its reader. A
  // reader made without a list goes on with the one in force.
  outerNotices_ = shared_->Notices;
  if (notices) shared_->Notices = notices;
}

CatalogueReader::~CatalogueReader() { shared_->Notices = outerNotices_; }

void CatalogueReader::Notify(const QString& text) {
  if (shared_->Said.contains(text)) return;
  shared_->Said << text;
  TellOrCollect(text, shared_->Notices);
}

const std::any& CatalogueReader::Kept(const QStringList& key, const std::function<std::any()>& read) {
  // The parts are joined by a line break, so none may contain one, or two keys could become the
  // same name.
  const QString name = key.join('\n');
  if (const auto known = shared_->Answers.find(name); known != shared_->Answers.end()) return known->second;
  const int failures = MainSession().Failures();
  std::any answer = read();
  // Must stand before the storing line: a look-up that failed without throwing would otherwise
  // stay as an empty answer for as long as the store lives.
  RequireNoFailureSince(failures);
  return shared_->Answers[name] = std::move(answer);
}

// ---- subjects

static CatalogueSubject ReadSubject(Dataset& row) {
  // An empty or unreadable number takes the default. For the years these are 10000 and 0, so a
  // version without a readable bound is valid in no year, the open end 9999 included.
  const auto number = [&](const char* column, int otherwise) {
    bool ok = false;
    const int value = row[column].Text().toInt(&ok);
    return ok ? value : otherwise;
  };
  const auto filled = [&](const char* column) { return !row[column].Text().trimmed().isEmpty(); };
  return { .Code = row["POVINN"].Text(),
           .OldCode = row["PCISPR"].Text(),
           .Faculty = row["PFAKULTA"].Text(),
           .From = number("VPLATIOD", 10000),
           .To = number("VPLATIDO", 0),
           .Name = { row["PNAZEV"].Text(), row["PANAZEV"].Text() },
           .Type = row["VTYP"].Text().trimmed(),
           .Group = row["PSKUPINA"].AsLetter(),
           .Limit = row["VSMINLIMIT"].AsInt(),
           .Credits = row["VBODY"].AsInt(),
           .EctsCredits = row["VEBODY"].AsInt(),
           .PartCredits = { row["V1BODY"].AsInt(), row["V2BODY"].AsInt() },
           .PartEctsCredits = { row["V1EBODY"].AsInt(), row["V2EBODY"].AsInt() },
           .FirstSemester = number("VSEMZAC", 1),
           .Semesters = number("VSEMPOC", 1),
           .UsualSemester = number("VSEMSMI", 3),
           .Taught = row["PVYUCOVAN"].AsLetter(),
           .PlanPart = row["PATRPRIDBODY"].AsLetter(),
           .Attribute5 = row["PATRRES5"].AsLetter(),
           .Repeatable = row["PLZEOPAKOVAT"].Text() == "T",
           .RepeatNeedsCredit = row["PZAPPROOPAK"].Text() == "T",
           .WithoutCredits = row["PATRBEZBODU"].Text() == "T",
           .NeedsCertificate = filled("PPAPIR"),
           .DoctoralOnly = filled("PJENPGS"),
           .LifelongOnly = filled("PJENCZV"),
           .TimedPrerequisite = row["PBZP"].Text().trimmed(),
           .TimedDays = number("PBZPDNY", 1),
           .Capacity = number("PPOCMAX", -1),
           .TeachingLanguage = row["PVYJAZYK"].Text() };
}

void CatalogueReader::ReadAhead(const QStringList& subjects) {
  QStringList codes = subjects;
  // Known codes must be left out, and not just to save a statement: storing one again would
  // overwrite its versions, and pointers given out by Subjects would lead nowhere.
  codes.removeIf([&](const QString& code) { return shared_->Codes.contains(code); });
  // Needed for the take below: a code that came twice within one block would be stored the second
  // time with nothing.
  codes.removeDuplicates();
  // Lists of only two lengths keep the number of different statements small.
  const int length = codes.size() == 1 ? 1 : 32;
  for (qsizetype first = 0; first < codes.size(); first += length) {
    const QStringList some = codes.mid(first, length);
    QStringList names;
    QVariantMap values;
    for (int i = 0; i < length; ++i) {
      names << ":C" + QString::number(i);
      // The last code fills the places left over. 40 codes make two statements of 32 names: the
      // second has 8 codes and the last of them 24 times more, which adds no rows.
      values[names.last().mid(1)] = some.value(i, some.last());
    }
    const QString list = "(" + names.join(", ") + ")";
    const QString rows = R"(
      select POVINN, PCISPR, PFAKULTA, VPLATIOD, VPLATIDO, PNAZEV, PANAZEV, VTYP, PSKUPINA, VSMINLIMIT, VBODY, VEBODY,
             V1BODY, V2BODY, V1EBODY, V2EBODY, VSEMZAC, VSEMPOC, VSEMSMI, PVYUCOVAN, PATRPRIDBODY, PATRRES5,
             PLZEOPAKOVAT, PZAPPROOPAK, PATRBEZBODU, PPAPIR, PJENPGS, PJENCZV, PBZP, PBZPDNY, PPOCMAX, PVYJAZYK
        from POVINN
       where POVINN in %1
       order by POVINN, VPLATIOD)";
    const QString rules = R"(
      select POVINN, REQPOVINN, REQTYP, REQPROCO, REQOD, REQDO, decode(REQPLAN, '*', null, REQPLAN) REQPLAN
        from PREQ
       where POVINN in %1 and REQOD is not null
       order by POVINN, REQTYP, REQPOVINN, REQPROCO)";
    QHash<QString, Versions> read;
    for (Dataset& row : Rows(rows.arg(list), values)) read[row["POVINN"].Text()].Subjects.push_back(ReadSubject(row));
    for (Dataset& row : Rows(rules.arg(list), values)) {
      read[row["POVINN"].Text()].Rules.push_back({ row["REQPOVINN"].Text().trimmed(), row["REQTYP"].AsLetter(),
                                                   row["REQPROCO"].AsLetter(), row["REQOD"].Text().toInt(),
                                                   row["REQDO"].Text().toInt(), row["REQPLAN"].Text() });
    }
    // A code without rows gets an empty entry too, so VersionsOf finds it afterwards and it is not
    // asked for again.
    for (const QString& code : some) shared_->Codes[code] = read.take(code);
  }
}

const CatalogueReader::Versions& CatalogueReader::VersionsOf(const QString& code) {
  if (const auto known = shared_->Codes.find(code); known != shared_->Codes.end()) return known->second;
  ReadAhead({ code });
  return shared_->Codes.at(code);
}

std::vector<const CatalogueSubject*> CatalogueReader::Subjects(const QString& code, int year) {
  std::vector<const CatalogueSubject*> valid;
  for (const CatalogueSubject& subject : VersionsOf(code).Subjects) {
    if (IsValidIn(subject, year)) valid.push_back(&subject);
  }
  return valid;
}

const CatalogueSubject* CatalogueReader::Subject(const QString& code, int year) {
  const std::vector<const CatalogueSubject*> valid = Subjects(code, year);
  return valid.empty() ? nullptr : valid.front();
}

Wording CatalogueReader::SubjectName(const QString& code, int year) {
  if (const CatalogueSubject* subject = Subject(code, year)) return subject->Name;
  const auto& versions = VersionsOf(code).Subjects;
  return versions.empty() ? Wording{ "??? " + code } : versions.back().Name;
}

const QStringList& CatalogueReader::PlansOf(int study) {
  return Once({ "plans of the study", QString::number(study) }, [&] {
    return SubPlanCodes(Value("select SPLAN from STUDIUM where SIDENT = :STUDY", { { "STUDY", study } }).toString());
  });
}

std::vector<RequisiteRule> CatalogueReader::Rules(const QString& code, int year, int study) {
  std::vector<RequisiteRule> valid = VersionsOf(code).Rules;
  std::erase_if(valid, [&](const RequisiteRule& rule) {
    // The study's plans are looked up only for a rule that is bound to a plan; study 0 keeps such
    // rules whatever the plan.
    const bool ofOtherPlan = study != 0 && !rule.Plan.isEmpty() && !PlansOf(study).contains(rule.Plan);
    return !IsValidIn(rule, year) || ofOtherPlan;
  });
  return valid;
}

const std::vector<SubjectAttribute>& CatalogueReader::Attributes(const QString& code, int year) {
  return Once({ "attributes", code, YearText(year) }, [&] {
    const QString sql = R"(
      select distinct p.FAKULTA, p.PATRTYP, nvl(a.POCETZAPISU, -1) MOST
        from PATRIB p left join ATRIB a on a.KOD = p.PATRTYP and a.FAKULTA = p.FAKULTA
       where p.POVINN = :SUBJECT and :YEAR between p.PATROD and p.PATRDO and p.PATRTYP is not null
       order by 1, 2, 3)";
    std::vector<SubjectAttribute> attributes;
    for (Dataset& row : Rows(sql, { { "SUBJECT", code }, { "YEAR", YearText(year) } }))
      attributes.push_back({ row["FAKULTA"].Text(), row["PATRTYP"].Text(), row["MOST"].AsInt() });
    return attributes;
  });
}

// ---- groups

bool SubjectGroup::LeavesChoice() const {
  int all = 0;
  std::vector<int> weights;
  for (const GroupMember& member : Members) {
    if (member.Limit < 0) continue;  // others cannot choose it
    weights.push_back(Limit < 0 ? 1 : member.Weight);
    all += weights.back();
  }
  // Some member must be dispensable: the rest has to reach the limit alone. Three members of 5
  // credits leave a choice at limit 10, as 15 - 5 = 10, but not at 11. For a limit of -2 each
  // counts 1, and 3 - 1 = 2 is enough.
  return Limit != 0 && std::ranges::any_of(weights, [&](int weight) { return all - weight >= std::abs(Limit); });
}

int SubjectGroup::Worth(const GroupMember& member) const {
  // A member that brings less than its own limit adds nothing: weight 4 with limit 6 gives 0.
  // Otherwise it counts 1 where the group asks for a number of subjects, and else its weight.
  return member.Weight < member.Limit ? 0 : Limit < 0 ? 1 : member.Weight;
}

static std::vector<GroupMember> ReadMembers(const QString& sql, const QVariant& group, int year) {
  std::vector<GroupMember> members;
  for (Dataset& row : Rows(sql, { { "GROUP_ID", group }, { "YEAR", YearText(year) } }))
    members.push_back({ row["MEMBER_CODE"].Text().trimmed(), row["WEIGHT"].AsInt(), row["LEAST_WEIGHT"].AsInt(),
                        row["ENDED"].AsInt() == 1 });
  return members;
}

// Members whose subject has no version for the year come with its last one.
static std::vector<GroupMember> ReadSubjectMembers(const QString& sql, const QVariant& group, int year) {
  // Takes the newest version begun by the year, whether or not it still runs. With versions 2015
  // to 2017 and 2020 onwards, 2018 gives the first one, marked as ended; a subject that begins
  // only later is left out.
  const QString version =
      "p.VPLATIOD = (select max(v.VPLATIOD) from POVINN v where v.POVINN = p.POVINN and v.VPLATIOD <= :YEAR)";
  return ReadMembers(sql.arg("case when p.VPLATIDO < :YEAR then 1 else 0 end ENDED", version), group, year);
}

static std::optional<SubjectGroup> ReadPlanGroup(qint64 id, int year) {
  QueryRows row = Rows("select * from MV_SKUPINA where ID = :GROUP_ID", { { "GROUP_ID", id } });
  if (row.Empty()) return {};
  SubjectGroup group{ .Name = { row["NAZEV"].Text(), row["ANAZEV"].Text() }, .LimitKind = 'P' };
  // WEIGHT and LEAST_WEIGHT can differ when PLBODY is empty, KREDITY is filled and the code has no
  // # in second place. With KREDITY 6 and VEBODY 4 the member has weight 4 and limit 6, so Worth
  // gives 0.
  group.Members = ReadSubjectMembers(R"(
    select s.POVINN MEMBER_CODE, nvl(s.PLBODY, decode(substr(s.POVINN, 2, 1), '#', s.KREDITY, p.VEBODY)) WEIGHT,
           coalesce(s.PLBODY, s.KREDITY, p.VEBODY) LEAST_WEIGHT, %1
      from MV_POVINN s join POVINN p on p.POVINN = s.POVINN
     where s.SKUPINA_CISLO = :GROUP_ID and s.SKRYT is null and %2
     order by s.PORADI, s.POVINN)",
                                     id, year);
  if (row["TYP"].Text() == "P") {  // all that can still be asked for
    // Must go before the limit is taken from the size: of 5 members with one ended, 4 stay and the
    // limit is -4.
    std::erase_if(group.Members, &GroupMember::Ended);
    group.Limit = -int(group.Members.size());
  } else if (!row["LIMITPLBODY"].IsNull()) {
    // Points win over credits when both are entered, and a number of subjects comes last.
    group.Limit = row["LIMITPLBODY"].AsInt();
    group.LimitKind = 'B';
  } else if (!row["LIMIT"].IsNull()) {
    group.Limit = row["LIMIT"].AsInt();
    group.LimitKind = 'K';
  } else {
    group.Limit = -row["LIMITPREDMETY"].AsInt();
  }
  return group;
}

static std::optional<SubjectGroup> ReadStateExamGroup(qint64 id, int year) {
  QueryRows row = Rows("select * from SZSKUP where ID = :GROUP_ID", { { "GROUP_ID", id } });
  if (row.Empty()) return {};
  const QString members = R"(
    select s.POVINN MEMBER_CODE, p.VEBODY WEIGHT, p.VEBODY LEAST_WEIGHT, %1
      from SZPSKUP s join POVINN p on p.POVINN = s.POVINN
     where s.OBALKA = :GROUP_ID and %2
     order by s.POVINN)";
  // The negative limit asks for a number of subjects. Both weights are VEBODY, so Worth then gives
  // 1 for each member.
  return SubjectGroup{ .Name = { row["NAZEV"].Text(), row["ANAZEV"].Text() },
                       .Limit = -row["MIN"].AsInt(),
                       .LimitKind = 'P',
                       .Members = ReadSubjectMembers(members, id, year) };
}

static SubjectGroup ReadSmallGroup(const CatalogueSubject& group, int year) {
  // The inner select gives one row in either case: -1 when the subject is from another school,
  // else null, which nvl turns into PSBODY. LeavesChoice passes over members with -1.
  const QString members = R"(
    select PSPOVINN MEMBER_CODE, PSBODY WEIGHT, 0 ENDED,
           nvl((select max(-1) from POVINN p where p.POVINN = PSPOVINN and p.PSKUPINA = 'C'), PSBODY) LEAST_WEIGHT
      from PSKUP
     where POVINN = :GROUP_ID and :YEAR between PSOD and PSDO
     order by PSMARX, PSPOVINN)";
  return { .Name = group.Name, .Limit = group.Limit, .Members = ReadMembers(members, group.Code, year) };
}

const SubjectGroup* CatalogueReader::Group(const QString& code, int year) {
  const bool numbered = IsPlanGroupNumber(code) || IsStateExamGroupNumber(code);
  const CatalogueSubject* subject = numbered ? nullptr : Subject(code, year);
  if (!numbered && (!subject || subject->Group != 'M')) return nullptr;
  // The lambda must return exactly the type named here. The reference then leads into the store,
  // as does the pointer returned below; a converted copy would not outlive this call. A number
  // without a row is kept as well, as an empty optional.
  const std::optional<SubjectGroup>& group = Once({ "group", code, YearText(year) }, [&] {
    std::optional<SubjectGroup> read;
    if (subject) {
      read = ReadSmallGroup(*subject, year);
    } else {
      read = code[0] == '-' ? ReadStateExamGroup(-code.toLongLong(), year) : ReadPlanGroup(code.toLongLong(), year);
    }
    QStringList members;
    for (size_t i = 0; read && i < read->Members.size(); ++i) members << read->Members[i].Code;
    ReadAhead(members);
    return read;
  });
  return group ? &*group : nullptr;
}

std::vector<GroupMember> CatalogueReader::Members(const QString& code, int year, int study) {
  const SubjectGroup* group = Group(code, year);
  if (!group) return {};
  std::vector<GroupMember> members = group->Members;
  // The copy is extended, never the stored group, which other studies share.
  if (study > 0 && IsPlanGroupNumber(code)) std::ranges::copy(OwnSubjects(study, code), std::back_inserter(members));
  return members;
}

std::vector<GroupMember> CatalogueReader::OwnSubjects(int study, const QString& group) {
  if (shared_->OwnSubjectsStudy != study) {
    const QString sql = R"(
      select FS, XPOVINN, SKBODY
        from XPOVINN
       where SIDENT = :STUDY and FS is not null and XPOVINN is not null
       order by ID)";
    QHash<QString, std::vector<GroupMember>> own;
    for (Dataset& row : Rows(sql, { { "STUDY", study } }))
      own[row["FS"].Text()].push_back({ row["XPOVINN"].Text(), row["SKBODY"].AsInt(), -1 });
    // Stored after the reading loop, so a read that throws leaves the former study and its
    // subjects together.
    shared_->OwnSubjects = own;
    shared_->OwnSubjectsStudy = study;
  }
  return shared_->OwnSubjects.value(group);
}

// ---- plans

const StudyPlan& CatalogueReader::Plan(const QString& code) {
  return Once({ "plan", code }, [&] {
    QueryRows row =
        Rows("select BEZZAMENN, MORVIK, PROCKREDVP, SKR_VYUC_OD from PLANY where KOD = :PLAN", { { "PLAN", code } });
    return StudyPlan{ .AllowsInterchange = row["BEZZAMENN"].IsNull(),
                      .Sibling = !row["MORVIK"].IsNull(),
                      .OptionalShare = row["PROCKREDVP"].AsNumber(),
                      .FirstTaught = row["SKR_VYUC_OD"].Text().toInt() };
  });
}

const std::vector<PlanSubject>& CatalogueReader::PlanSubjects(const QString& plan, int year) {
  return Once({ "plan subjects", plan, YearText(year) }, [&] {
    const QString sql = R"(
      select P_POVINN, P_VTYP, B_TYP_BLOKU, B_ROCNIK, P_ZAMENNOST, B_POVINN
        from table(pckg_stud_plan.stud_plan(:PLAN, :YEAR))
       order by P_POVINN, B_TYP_BLOKU, B_ROCNIK, P_ZAMENNOST)";
    QueryRows rows = Rows(sql, { { "PLAN", plan }, { "YEAR", YearText(year) } }, "Chyba dotazu do STUD_PLAN");
    QStringList codes;
    // The rows are walked twice: first for the codes, so that their subjects are read in blocks,
    // then for the result. Both trim alike, so the codes of the result are the ones that were read
    // ahead.
    for (Dataset& row : rows) codes << row["P_POVINN"].Text().trimmed() << row["B_POVINN"].Text().trimmed();
    ReadAhead(codes);
    std::vector<PlanSubject> subjects;
    for (Dataset& row : rows)
      subjects.push_back({ row["P_POVINN"].Text().trimmed(), row["P_VTYP"].Text(), row["B_TYP_BLOKU"].AsLetter(),
                           row["B_ROCNIK"].Text(), !row["P_ZAMENNOST"].IsNull(), row["B_POVINN"].Text().trimmed() });
    return subjects;
  });
}
