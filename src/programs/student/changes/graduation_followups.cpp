/*
 * Carries out what follows from a graduation, from taking it back, and from correcting its day or
 * field. CompleteGraduation is the main path: in one transaction it raises the person's education,
 * looks for an earlier graduation of the same study, gives the title, dates and finalises the
 * thesis and makes the rewards, each where it applies. FindGraduationTitle reads the study as it
 * stands, so its day and field must be set before. Titles live either as rows of STUDIUM.TITULY or
 * as the texts OTITUL and OTITULZA in OSOBA, and the steps choose between the two. Refusals gather
 * in notes.
 */
#include "programs/student/changes/graduation_followups.h"

#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/fees/money.h"
#include "domain/filters/filter_slots.h"
#include "domain/rules/accreditation.h"
#include "domain/rules/microcredentials.h"
#include "domain/rules/person_titles.h"
#include "domain/rules/study_codes.h"
#include "programs/student/record/study_notices.h"
#include "programs/student/theses/supervisor_rewards.h"
#include "programs/student/theses/thesis_archiving.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/saved_field_values.h"
#include "shell/session_state.h"

// Values of TITUL.KOD, which the registry uses as ID_TITUL. LowerAbbreviation looks them up in the
// first table and HideLowerTitle in the second, so both must number these titles alike.
constexpr int kBachelorTitle = 24, kMasterTitle = 21;

// A master is no longer addressed as a bachelor, nor a doctor as a master. 0 = the kind of study replaces none.
static int LowerTitle(QChar kind) { return kind == 'R' ? kMasterTitle : IsOneOf(kind, "MN") ? kBachelorTitle : 0; }

// A kind that replaces no title asks for code 0 here. With an empty result AddedTo takes no title
// away, since its list holds no empty parts.
static QString LowerAbbreviation(QChar kind) {
  return Value("select ZKRATKA from TITUL where KOD = :KOD", { { "KOD", LowerTitle(kind) } }).toString();
}

// The title has one of two sources: for kind R the column RIGOTITUL of the study's field,
// otherwise the accreditation for the programme, fields, form and language on the day SDSTAV. The
// same study can give another title once its day or field changes, so callers have to ask anew
// after such a change.
std::optional<GraduationTitle> FindGraduationTitle(Dataset& study, QStringList* notes) {
  const TitleQuestion asked{ .Faculty = study["SFAK"].Text(),
                             .Kind = study["SDRUH"].Text(),
                             .Form = study["SFST"].Text(),
                             .Programme = study["SSTUPR"].Text(),
                             .Programme2 = study["SSTUPR2"].Text(),
                             .Field1 = study["SNOBOR1"].Text(),
                             .Field2 = study["SNOBOR2"].Text(),
                             .Language = study["SVYJAZYK"].Text(),
                             .Date = study["SDSTAV"].AsDay() };
  const bool rigorous = asked.Kind == "R";
  const QString code =
      rigorous ? GetCodeListColumn("OBOR", study["SOBOR"].Text(), "RIGOTITUL") : GetAccreditedTitle(asked);
  // Accreditations and fields name their title by the code or by the abbreviation.
  QueryRows title = Rows("select KOD, ZKRATKA, DRUH from TITUL where :KOD in (to_char(KOD), ZKRATKA) order by KOD",
                         { { "KOD", code } });
  // If several rows match, the order by KOD makes the first one the same each time. DRUH Z marks a
  // title that stands after the name.
  if (!title.Empty())
    return GraduationTitle{ title["KOD"].Text(), title["ZKRATKA"].Text(), title["DRUH"].Text() == "Z",
                            LowerAbbreviation(study["SDRUH"].AsLetter()) };

  // The values that the accreditation was looked up by, in words where a code list has them, so
  // that the clerk can find the record to be corrected. A rigorous procedure names just its field,
  // since only that decided there.
  const QStringList keys{ GetCodeName("FAK", asked.Faculty),
                          GetCodeName("FST", asked.Form),
                          GetCodeName("DRUH", asked.Kind),
                          asked.Programme,
                          asked.Field1,
                          asked.Programme2,
                          asked.Field2,
                          study["SDSTAV"].Text(),
                          asked.Language };
  TellOrCollect(
      rigorous
          ? "V číselníku oborů není vyplněn nebo je chybný titul přidělovaný při absolvování rigorozního řízení oboru " +
                study["SOBOR"].Text()
          : "V akreditační databázi neexistuje záznam o akreditaci, nebo má akreditace chybně vyplněnou platnost (od - do):\r\n" +
                keys.join(", "),
      notes);
  return {};
}

// Compares whole titles, not parts of the text: "Ing., Bc." splits into "Ing.", an empty part and
// "Bc.", so "Bc." is found, but "Ing" without its full stop would not be.
bool GraduationTitle::IsAmong(const QString& titles) const {
  return QString(titles).replace(',', ' ').split(' ').contains(Abbreviation);
}

// "Bc. et Bc." and "Ing., Bc." leave nothing behind that joined them.
QString GraduationTitle::AddedTo(const QString& titles) const {
  QStringList held = titles.split(' ', Qt::SkipEmptyParts);
  // The lower title goes in both its forms, alone or with the comma that followed it. When Mgr.
  // replaces Bc., "Bc. et Bc." shrinks to "et", the loops below remove that too, and the result is
  // "Mgr.".
  held.removeIf([this](const QString& title) { return title == Lower || title == Lower + ','; });
  while (!held.isEmpty() && held.first() == "et") held.removeFirst();
  while (!held.isEmpty() && held.last() == "et") held.removeLast();
  // Taking away the last title can leave a comma at the end: "Ing., Bc." becomes "Ing.," and then
  // "Ing.", which gives "Mgr. Ing.". Commas between titles that stay are kept.
  if (!held.isEmpty() && held.last().endsWith(',')) held.last().chop(1);
  return (QStringList{ Abbreviation } + held).join(' ');
}

// Hides each row of the lower title that is still visible, since the person may hold more than
// one. A refusal is noted and the loop goes on; it does not undo the new title, which has been
// written by then.
static void HideLowerTitle(int person, QChar kind, QStringList& notes) {
  if (!LowerTitle(kind)) return;
  const QVariantMap values{ { "PERSON", person }, { "TITLE", LowerTitle(kind) } };
  for (Dataset& held : Rows(R"(
         select ID_OSOBA_TITUL from STUDIUM.TITULY
          where ID_OSOBA = :PERSON and ID_TITUL = :TITLE and VEREJNY = 1
          order by ID_OSOBA_TITUL)",
                            values, "Nelze ověřit přidělené tituly")) {
    QString error;
    if (const int result = SetPersonTitleVisibility(held["ID_OSOBA_TITUL"].AsInt(), false, error); result < 0) {
      notes << QString("Nepodařilo se automaticky zneviditelnit titul %1 (%2): %3")
                   .arg(kind == 'R' ? "Mgr." : "Bc.", QString::number(result), error);
    }
  }
}

// Without the registry a person's titles are only the two texts around the name.
static bool PrependTitle(const QVariant& person, const GraduationTitle& title, QStringList& notes) {
  // A column name cannot be a bound parameter, so it is joined into the statement. It is one of
  // these two literals, while the titles and the key are bound.
  const QString column = title.AfterName ? "OTITULZA" : "OTITUL";
  const QString held = Value("select " + column + " from OSOBA where OIDENT = :ID", { { "ID", person } }).toString();
  // Without this test AddedTo would put a title in a second time. Only the column that would
  // receive the title is searched.
  if (title.IsAmong(held)) {
    notes << "Student již dříve získal titul " + Quoted(title.Abbreviation);
    return false;
  }
  const QString titles = title.AddedTo(held);
  const QString sql = "update OSOBA set " + column + " = :TITLES where OIDENT = :ID";
  Change(sql, { { "TITLES", titles }, { "ID", person } }, "Nepodařilo se aktualizovat titul/y");
  notes << "Studentovi se zapsal titul " + Quoted(title.Abbreviation);
  return true;
}

// Also one that is no longer shown beside a higher one.
static bool IsRegisteredTitle(int person, const GraduationTitle& title) {
  return Value("select count(*) from STUDIUM.TITULY where ID_OSOBA = :PERSON and ID_TITUL = :TITLE",
               { { "PERSON", person }, { "TITLE", title.Code.toInt() } }, "Nelze ověřit přidělené tituly")
             .toInt() > 0;
}

// Returns true when the person got the title.
static bool AssignGraduationTitle(Dataset& study, QStringList& notes) {
  // When there is no title, the search has already put the reason into notes.
  const std::optional<GraduationTitle> title = FindGraduationTitle(study, &notes);
  if (!title || !AtUniversity()) return false;
  const int person =
      Value("select OID_OSOBA from OSOBA where OIDENT = :ID", { { "ID", study["SOIDENT"].Value() } }).toInt();
  // OID_OSOBA ties the person to the registry. Without that tie, and where the registry is not in
  // use, the texts around the name take the title; otherwise the registry does.
  if (person <= 0 && !UsesPersonRegistry) return PrependTitle(study["SOIDENT"].Value(), *title, notes);
  if (IsRegisteredTitle(person, *title)) {
    notes << "Student již dříve získal titul " + Quoted(title->Abbreviation);
    return false;
  }
  QString error;
  if (const int result = AddPersonTitle(person, title->Code.toInt(), error); result < 0) {
    notes << QString("Nepodařilo se automaticky zapsat titul při absolvování (%1): %2").arg(result).arg(error);
    return false;
  }
  notes << "Studentovi se zapsal titul " + Quoted(title->Abbreviation);
  // Hidden only after the new title is in the registry. In the reverse order a refusal by
  // AddPersonTitle would leave the graduate with neither title shown.
  HideLowerTitle(person, study["SDRUH"].AsLetter(), notes);
  return true;
}

// Writes only the columns whose text differs from the one offered. If just the title before the
// name was changed, the statement sets OTITUL and leaves OTITULZA as the database has it, even
// when a colleague has altered it meanwhile. With both unchanged no statement is run, as its list
// of columns would be empty.
static bool WriteTypedTitles(const CompletedGraduation& graduation) {
  QStringList changes;
  QVariantMap values{ { "ID", graduation.Study["SOIDENT"].Value() } };
  const auto take = [&](const QString& column, const QString& typed, const QString& before) {
    if (typed.trimmed() == before) return;
    changes << column + " = :" + column;
    values[column] = typed.trimmed();
  };
  take("OTITUL", graduation.TitleBefore, graduation.OldTitleBefore);
  take("OTITULZA", graduation.TitleAfter, graduation.OldTitleAfter);
  if (changes.isEmpty()) return false;
  Change("update OSOBA set " + changes.join(", ") + " where OIDENT = :ID", values,
         "Nepodařilo se aktualizovat titul/y");
  return true;
}

// A defence day later than the success moves along with it: with DDOBHAJOBA on 20 June and success
// on 18 June, both become 18 June. A null OldDefenceDate sorts before any valid day, so a missing
// defence day is not filled in.
static void WriteSuccessDate(const CompletedGraduation& graduation) {
  Change(QString("update DIPL set DDUSPECH = :DAY, %1DDT = sysdate, DKDO = :LOGIN where DID = :ID")
             .arg(graduation.OldDefenceDate > graduation.SuccessDate ? "DDOBHAJOBA = :DAY, " : ""),
         { { "DAY", graduation.SuccessDate }, { "LOGIN", CurrentLogin }, { "ID", graduation.Thesis } },
         "Nepodařil se zápis obhájení práce");
}

// A graduation that was taken back leaves the person its title and its day. The title is none of those that he had at
// the end of the study.
static bool FollowFormerGraduation(Dataset& study, QStringList& notes) {
  // The innermost query finds the last entry in which the study was not graduated, the one around
  // it the last graduated entry before that. With states S, A, S, A under MASTER_ID 10 to 13 these
  // are 12 and 11, so 11 is the former graduation and 13, the present one, is passed over. Without
  // nvl an empty state would not count as ungraduated, because a comparison with null is never
  // true.
  QueryRows former = Rows(R"(
    select SDSTAV, SARCTITUL, SARCTITULZA
      from ZZZL_STUDIUM
     where SIDENT = :STUDY
       and MASTER_ID = (select max(MASTER_ID) from ZZZL_STUDIUM
                         where SIDENT = :STUDY and SSTAV = 'A'
                           and MASTER_ID < (select max(MASTER_ID) from ZZZL_STUDIUM
                                             where SIDENT = :STUDY and nvl(SSTAV, '-') <> 'A')))",
                          { { "STUDY", study["SIDENT"].Value() } }, "Nepodařilo se zjistit předchozí absolvování.");
  if (former.Empty()) return false;
  // A list of its own takes the reason for a missing title. With null it would be shown in the
  // middle of the save, and in notes it could stand twice, as AssignGraduationTitle searches
  // again.
  QStringList unread;
  const std::optional<GraduationTitle> title = FindGraduationTitle(study, &unread);
  const auto among = [&](Dataset& row) {
    return title && title->IsAmong(row["SARCTITUL"].Text() + ' ' + row["SARCTITULZA"].Text());
  };
  // A title that is listed now but was not at the former end came from the former graduation
  // itself. With "Bc." then and "Mgr." now, where Mgr. is the title of this study, the text goes
  // back to "Bc.". The statement bypasses the dataset, which still holds the newer texts.
  if (among(study) && !among(former)) {
    Change("update STUDIUM set SARCTITUL = :BEFORE, SARCTITULZA = :AFTER where SIDENT = :STUDY",
           { { "BEFORE", former["SARCTITUL"].Value() },
             { "AFTER", former["SARCTITULZA"].Value() },
             { "STUDY", study["SIDENT"].Value() } },
           "Nepodařilo se opravit tituly při ukončení studia.");
    notes << "Titul " + Quoted(title->Abbreviation) +
                 " zůstal z předchozího absolvování, mezi tituly při ukončení studia nepatří a není tam uveden.";
  }
  const QDate before = former["SDSTAV"].AsDay();
  // With the same day there is nothing to replace, and CompleteGraduation has already made the
  // plain call without InsteadOf.
  return before != study["SDSTAV"].AsDay() && RaiseHighestEducation({ .Kind = study["SDRUH"].AsLetter(),
                                                                      .Person = study["SOIDENT"].AsInt(),
                                                                      .Date = study["SDSTAV"].AsDay(),
                                                                      .InsteadOf = before,
                                                                      .Errors = &notes });
}

// The steps are joined by |=, which runs its right side even when personChanged is already true;
// with || a raised education would skip the title. The study must have been posted before, because
// FollowFormerGraduation reads its history and updates STUDIUM directly.
bool CompleteGraduation(const CompletedGraduation& graduation, QStringList& notes) {
  DbTransaction together;
  Dataset& study = graduation.Study;
  const QChar kind = study["SDRUH"].AsLetter();
  bool personChanged = RaiseHighestEducation(
      { .Kind = kind, .Person = study["SOIDENT"].AsInt(), .Date = study["SDSTAV"].AsDay(), .Errors = &notes });
  if (IsDegreeOrRigorous(kind)) personChanged |= FollowFormerGraduation(study, notes);
  if (graduation.AssignTitle) personChanged |= AssignGraduationTitle(study, notes);

  // The finalisation looks at the defence, so its date is written first.
  if (graduation.Thesis && !graduation.SuccessDate.isNull()) WriteSuccessDate(graduation);
  if (graduation.Thesis && AtInstallation(Settings().InstallationB) && IsDegreeOrRigorous(kind)) {
    if (!RunThesisAction({ .Thesis = graduation.Thesis, .Action = 'F', .Notes = &notes }))
      notes << QString("Finalizace studentské práce (ID %1) se nezdařila.").arg(graduation.Thesis);
    CurrentFilters[tbDIPL].Zmeneno = true;
  }
  if (AtUniversity()) {
    // Lives to the end of this block, so it covers the rewards alone and is gone before
    // together.Failed() is asked.
    const MayFail reward;  // the office can make it later in its own window
    OdmenySkolitelum(study["SIDENT"].AsInt(), &notes);
  } else {
    personChanged |= WriteTypedTitles(graduation);
  }
  if (kind == 'C') ProcessMicrocredentialRequest(Microcredential::Submit, study);
  // A failure can be recorded without an exception, so the transaction is asked before the commit.
  // The error carries all notes gathered so far, which may hold the reasons.
  if (together.Failed()) throw Error(notes.join("\r\n"));
  together.Commit();
  return personChanged;
}

// The study must already carry the corrected day; before is the wrong one, handed on as InsteadOf
// just as FollowFormerGraduation does with the former day.
bool CorrectGraduationDay(Dataset& study, const QDate& before, QStringList& notes) {
  if (AtUniversity()) CorrectRewardedLength(study["SIDENT"].AsInt(), notes);
  return RaiseHighestEducation({ .Kind = study["SDRUH"].AsLetter(),
                                 .Person = study["SOIDENT"].AsInt(),
                                 .Date = study["SDSTAV"].AsDay(),
                                 .InsteadOf = before,
                                 .Errors = &notes });
}

// Else he has none when the higher one is gone, and the next diploma names him without it.
static QString NameHiddenTitle(Dataset& study) {
  const QChar kind = study["SDRUH"].AsLetter();
  if (!LowerTitle(kind)) return {};
  const QVariantMap values{ { "PERSON", study["SOIDENT"].Value() }, { "TITLE", LowerTitle(kind) } };
  // In the registry a replaced title is a row with VEREJNY = 0. Without such a row max gives null,
  // the text is empty, and the titles around the name decide below.
  const QString hidden = !AtUniversity() ? QString()
                                         : Value(R"(
    select max(HODNOTA) from STUDIUM.TITULY join OSOBA on OID_OSOBA = ID_OSOBA
     where OIDENT = :PERSON and ID_TITUL = :TITLE and VEREJNY = 0)",
                                                 values, "Nelze ověřit přidělené tituly")
                                               .toString();
  if (!hidden.isEmpty())
    return "Titul " + Quoted(hidden) + " je od absolvování neveřejný. Po odstranění vyššího titulu jej zveřejněte.";
  const QString lower = LowerAbbreviation(kind);
  const QString held = Value("select OTITUL from OSOBA where OIDENT = :PERSON", values).toString();
  // Speaks up only when the lower title was held at the end of the study and is missing from
  // OTITUL now. "Bc." then and "Mgr." now asks for Bc. to be returned; if "Bc." still stands
  // there, nothing is said.
  return !GetSavedFieldValue("SARCTITUL").split(' ').contains(lower) || held.split(' ').contains(lower)
             ? QString()
             : "Titul " + Quoted(lower) + " při absolvování nahradil vyšší. Po jeho odstranění jej vraťte.";
}

// Undoes by itself only the microcredential and the supervisors' rewards. Education, titles and
// the diploma number stay as they are and are named in the messages for the clerk to decide on.
QStringList TakeBackGraduation(Dataset& study) {
  const QString kind = study["SDRUH"].Text().left(1);
  QStringList messages;
  QString message =
      "Došlo ke změně stavu studia z absolvoval na jiný, měli byste proto\r\nzkontrolovat jeho nejvyšší dosažené vzdělání";
  if (kind == "C") ProcessMicrocredentialRequest(Microcredential::Revoke, study);
  if (AtUniversity() || IsDegreeOrRigorous(kind)) message += "\r\na odstranit titul získaný absolvováním!";
  if (AtUniversity()) {
    // Read before the rewards are deleted below, or the message would have no sum to name.
    const Money reward =
        MoneyOf(Value("select OSUMA from ODMENA where ID = :STUDY", { { "STUDY", study["SIDENT"].AsInt() } }));
    if (reward > 0)
      messages << "Odměna školitelů " + MoneyText(reward) + " Kč byla smazána. Po novém absolvování ji zadejte znovu.";
    SmazOdmenySkolitelum(study["SIDENT"].AsInt());
  }
  messages << message;
  if (const QString hidden = NameHiddenTitle(study); !hidden.isEmpty()) messages << hidden;
  if (!study["SDIPL"].Text().isEmpty())
    messages << "U studia zůstalo číslo diplomu " + study["SDIPL"].Text() + ". Smažte je, pokud diplom nebyl vydán.";
  if (const QString checked = GetSavedFieldValue("SDKONTRTISKDIPL"); !checked.isEmpty()) {
    messages << "Kontrola údajů pro doklady o absolvování (" + checked +
                    ") už neplatí. Po novém absolvování ji proveďte znovu.";
  }
  return messages;
}

void CompareTitleWithField(Dataset& study, QStringList& notes) {
  const std::optional<GraduationTitle> title = FindGraduationTitle(study, &notes);
  if (!title) return;
  // The space between the two columns keeps the last title before the name apart from the first
  // one after it, as IsAmong splits at spaces.
  QueryRows person = Rows("select OID_OSOBA, OTITUL || ' ' || OTITULZA HELD from OSOBA where OIDENT = :ID",
                          { { "ID", study["SOIDENT"].Value() } });
  // Zero keeps the registry out of the test below. At the university either place is enough: the
  // texts around the name or a registry row, even a hidden one.
  const int registered = AtUniversity() ? person["OID_OSOBA"].AsInt() : 0;
  if (title->IsAmong(person["HELD"].Text()) || (registered > 0 && IsRegisteredTitle(registered, *title))) return;
  notes << "Podle opraveného oboru náleží absolventovi titul " + Quoted(title->Abbreviation) +
               ", osoba jej nemá. Opravte její tituly.";
}

void MailGraduate(Dataset& study, QStringList& notes) {
  if (IsGraduationMailEnabled(study["SFAK"].Text(), study["SDRUH"].Text(), &notes)) SendGraduationMail(study, &notes);
}
