/*
 * Finds the text template for a letter and returns it with the list of its fields.
 * LoadPrintTemplate turns the wanted code into a template type, runs one query limited by faculty,
 * language and the template's filter, and takes the first row. When nothing fits, a second, wider
 * query decides which explanation the user gets. Database and program errors are caught here and
 * reported through an Id of -1.
 */
#include "domain/letters/options/print_templates.h"

#include "common/program_kind.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "shell/message_window.h"

// Shared by the search and by the count in TellWhyNone, so both apply the same basic conditions.
// AND binds tighter than OR: a faculty's own template counts only where GLOBALNI is 'N', one of
// the installation in either case. A null :ID lets all IDs through.
static const QString kOfType = R"(
    from TISKSABLONA t join TISKTYP c on c.KOD = t.TYP left join FILTRSEZNAM fs on t.FILTR = fs.ID
   where t.TYP = :TYP and nvl(t.VEREJNA, 'A') = 'A' and c.VERZE is not null
     and (t.FAKULTA = :FAKULTA and c.GLOBALNI = 'N' or t.FAKULTA = :INSTALACE)
     and t.ID = nvl(:ID, t.ID))";

static QString Checklist(QStringList checks) {
  if (!IsDebugAccount()) return {};
  checks << "veřejná šablona TISKSABLONA.VEREJNA = A"
         << "povolena k tisku TISKTYP.VERZE je vyplněná";
  QString text = "\r\n\r\nLADĚNÍ: zkontrolovat:";
  for (int i = 0; i < checks.size(); ++i) text += QString("\r\n%1. %2").arg(i + 1).arg(checks[i]);
  return text;
}

// Throws an Error without a text when there is none and the user is not to be told.
static QString TypeOf(const TemplateSearch& search) {
  // A numeric or empty code is taken as the type itself, without a query. For 2_SLPO the type is
  // fixed, and the condition on :KOD merely gives the bound value a place in the statement.
  bool number = false;
  search.Code.toInt(&number);
  if (number || search.Code.isEmpty()) return search.Code;
  const QString type =
      Value(search.Code == "2_SLPO" ? "select KOD from TISKTYP where KOD = '2' and :KOD is not null"
                                    : "select KOD from TISKTYP where TYPPISEMNOSTI = :KOD order by KOD",
            { { "KOD", search.Code } }, "Chyba při zjišťování existence tiskové šablony (1.)")
          .toString();
  if (!type.isEmpty()) return type;
  if (!search.ShowMessages) throw Error({});
  throw Error("Nenalezena šablona pro písemnost " + search.Code + Checklist({ "zkontrolovat TISKTYP.TYPPISEMNOSTI" }));
}

// Texts and Areas keep the whole line, the others lose their prefix: "inum_abc" becomes "abc". A
// line with "arrm_" does not also match "arr_", as its fourth character is "m".
static TemplateFields SortFields(const QString& descriptions) {
  TemplateFields fields;
  for (const QString& line : QString(descriptions).remove('\r').split('\n')) {
    if (line.startsWith("text_")) fields.Texts << line;
    if (line.startsWith("area_")) fields.Areas << line;
    if (line.startsWith("inum_")) fields.Codes << line.mid(5);
    if (line.startsWith("arr_")) fields.Choices << line.mid(4);
    if (line.startsWith("arrm_")) fields.MultiChoices << line.mid(5);
  }
  return fields;
}

static void TellWhyNone(const TemplateSearch& search, const QVariantMap& values) {
  const QString type = values["TYP"].toString();
  if (Value("select count(1)" + kOfType, values, "Chyba při zjišťování existence tiskové šablony (2.)").toInt() > 0) {
    ShowMsg("Osoba nevyhovuje filtru textové šablony (č. " + type +
            ") (viz \"Parametry\" - \"Filtry pro e-maily, dotazník, RS\"");
  } else {
    ShowMsg("Nelze tisknout.\r\nPro tisk dokumentu (" + search.Code + ") neexistuje šablona (č. " + type +
            ")\r\n(viz web. modul \"Administrace textů\")" + Checklist({}));
  }
}

PrintTemplate LoadPrintTemplate(const TemplateSearch& search) {
  PrintTemplate found{ .TypeCode = search.Code };
  try {
    const QString kind = AgendaLetter();
    if (kind != "S" && kind != "U") throw Error("Pro tuto aplikaci není naprogramováno.");
    found.TypeCode = TypeOf(search);
    const QVariantMap ofType = { { "TYP", found.TypeCode },
                                 { "FAKULTA", search.Faculty },
                                 { "INSTALACE", InstallationCode },
                                 { "ID", search.TemplateId } };
    Query templates;
    templates.SetSql("select t.TEXT, t.ID, t.FILTR, t.POPISEK" + kOfType + R"(
         and t.JAZYK = :JAZYK
         and case when t.FILTR is null then 1
                  else Fun_Filtr_Clovek(fs.TABULKA, fs.PODMINKA, :OSOBA, null, :STUDIUM, :PRIHLASKA) end = 1
       order by t.FAKULTA desc, t.ID)",
                     ofType);
    // The same column holds a study for "S" and an application for "U", so one of the two
    // parameters below is always null.
    const QVariant ident = search.Record[kind + "IDENT"].Value();
    templates.Bind({ { "JAZYK", search.Language },
                     { "OSOBA", search.Record[kind + "OIDENT"].Value() },
                     { "STUDIUM", kind == "S" ? ident : QVariant() },
                     { "PRIHLASKA", kind == "U" ? ident : QVariant() } });
    if (IsDebugAccount()) SaveDebugSql(templates, "NactiSablonu_" + found.TypeCode + search.Language + "Filtr", "txt");
    RunQuery(templates, "Chyba při přípravě tisku (šablony) (1.)");
    if (templates.Empty()) {
      if (search.ShowMessages) TellWhyNone(search, ofType);
      return found;
    }
    // Only the first row is used, so the ORDER BY decides: the highest FAKULTA, then the lowest
    // ID.
    found.Id = templates["ID"].AsInt();
    found.Text = templates["TEXT"].Text();
    found.Filter = templates["FILTR"].Text();
    found.Fields = SortFields(templates["POPISEK"].Text());
  } catch (const DbError& error) {
    found.Id = -1;
    ShowMsg(error.Text);
  } catch (const Error& error) {
    found.Id = -1;
    // An Error without a text comes from TypeOf when messages are off; the caller then learns of
    // the failure from Id alone.
    if (!error.Text.isEmpty()) ShowMsg("Chyba při přípravě tisku (šablony): " + error.Text);
  }
  return found;
}
