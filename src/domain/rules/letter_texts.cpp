/*
 * Turns codes and record numbers into names, descriptions and states for letters, by queries and
 * code list lookups. The functions keep nothing between calls; the chairs of a board get their
 * titles through FormatNameWithTitles. A query that fails ends in a neutral answer, such as an
 * empty text, false or -1, so an empty text alone does not tell a caller whether there was nothing
 * or the reading failed. OpenStudyTransferHistory leaves its rows in the caller's query instead of
 * returning them.
 */
#include "domain/rules/letter_texts.h"

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/sql_execution.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/czech_wording.h"
#include "domain/rules/recognised_degrees.h"
#include "shell/records_service_use.h"

// A record finds its board through RADY4AKR by faculty, form, field and language; without one,
// field and faculty lead to it directly. Both ways end in the aliases K and O, on which the common
// rest of the statement relies.
QString GetBoardChairName(const BoardQuestion& question) {
  const bool study = question.Kind == 'S';
  const QString l = study ? "L.S" : "L.U";
  QString boards;
  if (question.Record) {
    // The prefix carries the table's column letter: a study joins on L.SOBOR and L.SFAK, an
    // application on L.UOBOR and L.UFAK. A field with a MATKA is looked up under that code, and
    // SUBKOMISE_OR goes before KOMISE_OR.
    boards = " from " + QString(study ? "STUDIUM" : "PRIHLASKA") + " L join OBOR O on O.KOD = " + l +
             "OBOR join RADY4AKR R on R.FAKULTA = " + l + "FAK and R.FORMA = " + l +
             "FST and R.OBOR = Nvl(O.MATKA, O.KOD) and R.JAZYK = " + l +
             "VYJAZYK join KOMISE K on K.KOD = To_char(Nvl(R.SUBKOMISE_OR, R.KOMISE_OR))";
  } else {
    boards =
        " from OBOR O join KOMISE K on K.OBOR = Nvl(O.MATKA, O.KOD) and K.FAKULTA = :FAK"
        " join TKOMISE T on T.KOD = K.TYP and T.OBLAST = 'O'";
  }
  Query chairs;
  // An open end of the validity is replaced by a day that keeps today inside. Today is cut to
  // midnight, so a chair whose PLATNOSTDO is today still counts.
  chairs.SetSql("select Z.TITULPRED, Z.JMENO, Z.PRIJMENI, Z.TITULZA" + boards +
                " join KOMISE_UCIT X on X.KOMISE = K.KOD and X.FUNKCE = 'P'"
                " and trunc(SYSDATE) between Nvl(X.PLATNOSTOD, SYSDATE - 1) and Nvl(X.PLATNOSTDO, SYSDATE)"
                " join ZAM Z on Z.KOD = X.UCIT where " +
                (question.Record ? l + "IDENT = :ID" : "O.KOD = :OBOR") +
                " order by X.UPORADI nulls last, Z.PRIJMENI, Z.JMENO");
  // The statement names either ID or the pair FAK and OBOR, so the values must follow the same
  // choice as the text above.
  if (question.Record) {
    chairs.Params["ID"].Value = question.Record;
  } else {
    chairs.Params["FAK"].Value = question.Faculty;
    chairs.Params["OBOR"].Value = question.Field;
  }
  QStringList names;
  if (!ExecQuery(chairs, { .Caption = "Nepodařilo se načíst předsedu oborové rady" })) return {};
  for (; !chairs.Eof(); chairs.Next())
    names << FormatNameWithTitles(chairs["JMENO"].Text() + " " + chairs["PRIJMENI"].Text(), chairs["TITULPRED"].Text(),
                                  chairs["TITULZA"].Text());
  return names.join(", ");
}

// There are three ways out: a programme without fields, names taken from the field's parameters,
// and names put together from the code lists. The word for the field is set late, so that the
// early exits leave it empty.
ProgrammeFieldNames GetProgrammeFieldNames(const ProgrammeNameQuestion& question) {
  const WordForm words{ .Case = question.Case, .English = question.English, .KeepCapital = true };
  const auto nameOf = [&](const QString& table, const QString& code) {
    return question.English ? GetCodeNameEn(table, code) : GetCodeName(table, code);
  };
  const QString given = question.English ? question.EnglishName : question.Name;
  // A name that the caller knows wins; the parameters are read when it is blank and there is a Fid
  // to read them by.
  const auto ownName = [&] {
    if (!given.trimmed().isEmpty() || question.Fid.isEmpty()) return given.trimmed();
    return GetFdoparamColumnById(question.English ? "ANAZEV" : "NAZEV", question.Fid).trimmed();
  };
  ProgrammeFieldNames names{ .ProgrammeWord = GetStudyProgrammeWord(words) };
  if (question.Programme.size() >= 8) {  // a programme of the new accreditation has no fields
    names.Programme = DefaultIfEmpty(ownName(), nameOf("STUPR", question.Programme).trimmed());
    return names;
  }
  names.Programme = nameOf("STUPR", question.Programme).trimmed();
  if (CopyFrom(question.Field, 6) == "000") return names;
  names.FieldWord = GetFieldOfStudyWord("obor", words);
  if (IsFeatureOn(Feature::FieldNamesOfYear)) {
    names.Field = ownName();
    // Without a name the word goes too, or the letter would show a label with nothing behind it.
    if (names.Field.isEmpty()) names.FieldWord.clear();
    return names;
  }
  // The name comes from the field stored under Fid, the additions from the field in the question.
  const QString field = GetFdoparamColumnById("OBOR", question.Fid);
  QStringList further{ GetCodeListColumn("OBOR", question.Field, "APRO1"),
                       GetCodeListColumn("OBOR", question.Field, "APRO2") };
  // Empty additions would leave a loose dash: "A" and "B" give "A - B", "A" alone gives "A". The
  // trim below takes the blank that remains when there are none.
  further.removeAll(QString());
  names.Field = ((question.English ? GetCodeNameEn("OBOR", field) : GetCodeListColumn("OBOR", field, "OBOR")) + " " +
                 further.join(" - "))
                    .trimmed();
  return names;
}

// The database function fun_popis_studia writes the text; here the question is only translated
// into its letters and codes.
QString GetStudyDescription(const DescriptionQuestion& question) {
  Query description;
  description.SetSql("select fun_popis_studia(:ID, :CO, :VARIANTA, :FAKULTA, :JAZYK, :TEXT) POPIS from dual");
  description.Params = {
    { "ID", question.Record },
    { "CO", question.OfApplication ? "U" : "S" },
    { "VARIANTA", question.Variant },
    { "FAKULTA", question.WithFaculty ? "A" : "N" },
    { "JAZYK", question.English ? "ENG" : "CZE" },
    { "TEXT", question.Extra },
  };
  if (!ExecQuery(description, { .Caption = "Chyba při zjišťování \"popisu studia\"" })) return {};
  QString text = description["POPIS"].Text();
  // One comma goes, and just when it is the very last character.
  if (question.StripComma && text.endsWith(',')) text.chop(1);
  return text;
}

// Blank titles bring neither a space nor a comma: "Jan Novák" with "Ing." and "Ph.D." gives "Ing.
// Jan Novák, Ph.D.", without titles the name comes back as it was.
QString FormatNameWithTitles(const QString& name, const QString& titlesBefore, const QString& titlesAfter) {
  const QString before = titlesBefore.trimmed(), after = titlesAfter.trimmed();
  return (before.isEmpty() ? QString() : before + " ") + name + (after.isEmpty() ? QString() : ", " + after);
}

QString LoadReviewComment(int application) {
  Query review;
  review.SetSql("select POZNAMKAF from SPREZKUMY where UIDENT = :ID");
  review.Params["ID"].Value = application;
  return ExecQuery(review, { .Caption = "Nepodařilo se načíst komentář" }) && !review.Empty()
             ? review["POZNAMKAF"].Text()
             : QString();
}

// The brackets let a caller join the condition with "and" even when it holds an "or". A caller
// must leave out the "and" when the answer is empty.
QString GetReferentFilterCondition() {
  const QString condition =
      RoleReferent.isEmpty() ? QString() : GetCodeListColumn("REFERENT", RoleReferent, "FILTR_WUCHA");
  return condition.isEmpty() ? QString() : "(" + condition + ")";
}

// The inner select folds the K and P entries of one day into one row, taking the highest HID of
// each. The left joins keep a day on which just one of them changed; the columns of the other are
// then null.
int OpenStudyTransferHistory(Query& query, int study) {
  query.SetSql(
      R"(
        select hz.HDATUM DODNE, hf.HINFO FAKULTA, hp.HINFO STUPR, hp.HPOZN OBORY
          from (select HDATUM, max(decode(HPODTYP, 'K', HID)) HIDFAK, max(decode(HPODTYP, 'P', HID)) HIDSTUPR
                  from PLATNA_HISTORIE
                 where HTAB = 'S' and HTYP = 'M' and HPODTYP in ('K', 'P') and HIDENT = :ID group by HDATUM) hz
          left join HIST hf on hz.HIDFAK = hf.HID
          left join HIST hp on hz.HIDSTUPR = hp.HID
         order by hz.HDATUM desc)");
  // The query belongs to the caller and may still hold values of an earlier statement. After the
  // call it stands open on the rows.
  query.Params = {};
  query.Params["ID"].Value = study;
  return ExecQuery(query, { .Caption = "Nelze zjstit převod" }) ? query.Count() : -1;
}

ForeignDocument GetForeignDocumentState(int application) {
  // Of a university or a secondary school, as the applicant has it, and the decision on just this one.
  Query document;
  // The university document is tested first, so an applicant with both gets 2. The left join keeps
  // an application without a fitting decision, which then reads as N. Sorting by the second column
  // puts A before N, so one recognising decision outweighs the others.
  document.SetSql(
      R"(
        select decode(UABSVS_ZAHRDOKLAD, '60', 2, decode(UABSSS_ZAHRDOKLAD, '25', 1, 0)) DRUH,
               decode(PVYSL, 'A', 'A', 'N') UZNANO
          from PRIHLASKA
          left join VZDELANIPRED on UOIDENT = PUOIDENT and UFAK = PUFAK and USKR = PUSKR and PVYSL <> 'S'
           and (UABSSS_ZAHRDOKLAD = '25' and PDOKLAD = '25' and )" +
      IsOfSchool("UABSSS_ZAHR") + " and " + kCountsSecondarySchool + R"(
                or UABSVS_ZAHRDOKLAD = '60' and PDOKLAD = '60' and )" +
      IsOfSchool("UABSVS_ZAHR") + " and " + IsDegreeFor("UDRUH") + R"()
         where UIDENT = :ID
         order by 2)");
  document.Params["ID"].Value = application;
  if (!ExecQuery(document, { .ShowError = false }) || document.Empty()) return { 3, ' ' };
  return { document["DRUH"].AsInt(), document["UZNANO"].AsLetter() };
}

// Cancelled documents and those in state S are left out, while an empty STORNO or STAV passes.
// With the records service active DATUMVYPRAVENI must be filled; otherwise either date will do.
// The comparison with the given day prefers DATUMODESLANI in both cases.
bool HasDispatchedDocument(const QString& type, int record, const QDate& since) {
  Query documents;
  // Only the records service tells when a document has left its office.
  documents.SetSql("select count(*) POCET from DORUCOVANI where " + QString(AgendaLetter()) +
                   "IDENT = :ID and TYPSOUBORU = :TYPE and Nvl(STORNO, 'N') <> 'A' and Nvl(STAV, 'N') <> 'S'"
                   " and nvl(DATUMODESLANI, DATUMVYPRAVENI) >= :SINCE and " +
                   QString(IsSpslActive() ? "DATUMVYPRAVENI" : "nvl(DATUMVYPRAVENI, DATUMODESLANI)") + " is not null");
  documents.Params = { { "ID", record }, { "TYPE", type }, { "SINCE", since } };
  if (IsDebugAccount()) SaveDebugSql(documents, "NabyloPravniMoc", "txt");
  return ExecQuery(documents, { .Caption = "Chyba při zjišťování stavu písemnosti " + type }) &&
         documents["POCET"].AsInt() > 0;
}
