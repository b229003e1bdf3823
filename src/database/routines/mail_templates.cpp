// The package pkg_mailovani2: fills a mail template and puts one row for each recipient into the queue, from which the
// mail service sends. It never commits.
#include "database/routines/answers.h"

namespace {

// Template is the highest MID in WMAIL for this application and mail, or null if there is none; it
// goes into the text row and into each queue row.
struct FilledMail {
  QVariant Template = {};
  QString Subject = {}, Text = {};
};

}  // namespace

// A collection, or a single value as a collection of one.
static QVariantList Collection(ParamList& params, const char* name) {
  const QVariant value = params[name].Value;
  // A null parameter becomes a list with one null entry, not an empty list. Recipients therefore
  // has to skip entries that say nothing.
  return value.typeId() == QMetaType::QVariantList ? value.toList() : QVariantList{ value };
}

// One pass over the text, so that nothing inside a value is taken for a tag.
static QString WithValues(const QString& text, const QVariantList& tags, const QVariantList& values) {
  QString filled;
  for (qsizetype at = 0; at < text.size();) {
    // The first tag in list order that fits at this place wins, so a longer tag must stand before
    // a shorter one that begins it. An empty tag would fit everywhere and move on by nothing, so
    // the loop would never end.
    const auto tag = std::find_if(tags.begin(), tags.end(), [&](const QVariant& each) {
      return !each.toString().isEmpty() && QStringView(text).mid(at).startsWith(each.toString());
    });
    // A tag beyond the end of the values is replaced by nothing. With tag "#J" and value "Eva",
    // "Hi #J!" copies three characters, puts in "Eva", moves on by two and copies "!".
    filled += tag == tags.end() ? QString(text[at]) : values.value(tag - tags.begin()).toString();
    at += tag == tags.end() ? 1 : tag->toString().size();
  }
  return filled;
}

// The faculty's own template counts before that of the installation.
static FilledMail FillTemplate(Connection& database, ParamList& params) {
  // A row without a subject or a text does not count, so an unfinished template of the faculty
  // gives way to that of the installation.
  const char query[] = R"(
    select t.SUBJECT, t.TEXT, (select max(m.MID) from WMAIL m where m.MMODUL = t.APLIKACE and m.MMAIL = t.MAIL)
      from WTEMPLATE_MAIL t
     where t.APLIKACE = :APPLICATION and t.MAIL = :MAIL and t.SUBJECT is not null and t.TEXT is not null
       and (t.FAKULTA = :FACULTY or t.FAKULTA in (select PITAG from PARINST))
     order by case when t.FAKULTA = :FACULTY then 0 else 1 end)";
  const QString name = params["P_MAIL"].Value.toString();
  const QString application = params["P_APLIKACE"].Value.toString(), faculty = params["P_FAKULTA"].Value.toString();
  const QVariantList row =
      FirstRow(database, query, { { "APPLICATION", application }, { "MAIL", name }, { "FACULTY", faculty } });
  if (row.isEmpty()) ThrowOra(20000, -1, "chybí šablona e-mailu " + name);
  const QVariantList tags = Collection(params, "P_TAGY"), values = Collection(params, "P_TAGY_HODNOTY");
  const QString subject = WithValues(row[0].toString(), tags, values).simplified();  // a subject is one line
  // Prefix and suffix are added after the white space is tidied, so spaces at their edges stay.
  // The cut to 1000 characters takes from the end, the suffix first.
  return { .Template = row[2],
           .Subject = (params["P_PREFIX"].Value.toString() + subject + params["P_SUFIX"].Value.toString()).left(1000),
           .Text = WithValues(row[1].toString(), tags, values) };
}

// A single address, with nothing in it that would name further recipients or begin another line of the header.
static bool IsAddress(const QString& text) {
  // The comparison with the space also catches tabs, line ends and the other control characters
  // below it.
  const auto separates = [](QChar each) { return each.unicode() <= ' ' || QStringView(u",;<>").contains(each); };
  return text.count('@') == 1 && !text.startsWith('@') && !text.endsWith('@') &&
         std::none_of(text.begin(), text.end(), separates);
}

// The address in the teacher's own row goes before that of the linked user account. An unknown
// code and a teacher without an address end in the same error.
static QString AddressOfTeacher(Connection& database, const QString& code) {
  const char query[] = R"(
    select nvl(u.UMAIL, o.OMAIL)
      from UCITNUM u left join OSOBAUZIV o on o.OIDENT = u.UOIDENT
     where u.UKOD = :CODE)";
  const QString address = OneValue(database, query, { { "CODE", code } }).toString();
  if (address.isEmpty()) ThrowOra(20000, -1, "učitel " + code + " nemá e-mailovou adresu");
  return address;
}

// The collections are parallel: entry n of each says what is known of recipient n. Without an address the mail service
// takes that of the person, study or application.
static std::vector<ParamList> Recipients(Connection& database, ParamList& params) {
  static const char* const keys[] = { "P_KOMU_OIDENT", "P_KOMU_SIDENT", "P_KOMU_UWEBID", "P_KOMU_UIDENT" };
  // Past the end of a shorter collection this gives an empty text, so the collections need not be
  // equally long.
  const auto entry = [&](const char* name, qsizetype n) {
    return Collection(params, name).value(n).toString().trimmed();
  };
  // The longest collection sets the number of entries, so that no recipient named in just one of
  // them is lost.
  qsizetype count = std::max(Collection(params, "P_KOMU_MAIL").size(), Collection(params, "P_KOMU_UCIT").size());
  for (const char* key : keys) count = std::max(count, Collection(params, key).size());
  std::vector<ParamList> recipients;
  for (qsizetype n = 0; n < count; ++n) {
    QString address = entry("P_KOMU_MAIL", n);
    const QString teacher = entry("P_KOMU_UCIT", n);
    // An address that was given outright wins; the teacher's is looked up only in its absence.
    if (address.isEmpty() && !teacher.isEmpty()) address = AddressOfTeacher(database, teacher);
    // One bad address stops the whole mail, not just its own recipient, because Queue calls this
    // before it writes anything.
    if (!address.isEmpty() && !IsAddress(address)) ThrowOra(20000, -1, "chybná e-mailová adresa " + address);
    ParamList recipient{ { "KOMU", address } };
    for (const char* key : keys) recipient[key].Value = entry(key, n);
    const auto known = [](const Param& param) { return !param.Value.toString().isEmpty(); };
    // An entry counts as soon as its address or one of the four keys is filled. This drops the
    // null entry that Collection makes of a missing parameter.
    if (std::any_of(recipient.begin(), recipient.end(), known)) recipients.push_back(recipient);
  }
  if (recipients.empty()) ThrowOra(20000, -1, "e-mail nemá žádného příjemce");
  return recipients;
}

static void Queue(Connection& database, ParamList& params) {
  const char queueRow[] = R"(
    insert into JOB_MAIL (MAIL_ID, MAIL, SABLONA, OD, OD_OIDENT, KOMU, KOMU_OIDENT, KOMU_SIDENT, KOMU_UWEBID,
                          KOMU_UIDENT, KOMU_ZPUSOB, DTPRIJATO, PRIORITY, REPLY, OIDENT_PACHATELE)
    values (0, :MAIL, :TEMPLATE, :P_OD_MAIL, :P_OD_OIDENT, :KOMU, :P_KOMU_OIDENT, :P_KOMU_SIDENT, :P_KOMU_UWEBID,
            :P_KOMU_UIDENT, '0', sysdate, :P_PRIORITA, nvl(:P_ODPOVED, 'T'),
            (select max(OIDENT) from OSOBAUZIV where OLOGIN = :P_LOGIN)))";
  // Everything that can be refused for its content, template and recipients alike, is settled
  // before the first insert.
  const FilledMail mail = FillTemplate(database, params);
  std::vector<ParamList> recipients = Recipients(database, params);
  // This one number ties the single text row to all the queue rows of the mail.
  const QVariant id = OneValue(database, "select JOB_MAIL_GEN.NEXTVAL from DUAL");
  Ask(database, "insert into JOB_MAIL_TEXT (MAIL, SUBJECT, TEXT, SABLONA) values (:MAIL, :SUBJECT, :TEXT, :TEMPLATE)",
      { { "MAIL", id },
        { "SUBJECT", mail.Subject },
        { "TEXT", mail.Text, ParamDirection::In, DataType::Memo },
        { "TEMPLATE", mail.Template } });
  // Each row already holds KOMU and the four keys under the names that the statement binds; the
  // loop adds what is the same for all recipients.
  for (ParamList& row : recipients) {
    row["MAIL"].Value = id;
    row["TEMPLATE"].Value = mail.Template;
    for (const char* name : { "P_OD_MAIL", "P_OD_OIDENT", "P_PRIORITA", "P_ODPOVED", "P_LOGIN" }) {
      row[name].Value = params[name].Value;
    }
    database.Run(queueRow, row);
  }
}

// Shares the filling with Queue, so that the text shown is the text that would be sent, but looks
// at no recipients and writes no rows.
static void FillOnly(Connection& database, ParamList& params) {
  const FilledMail mail = FillTemplate(database, params);
  params["P_PREDMET"].Value = mail.Subject;
  params["P_TEXT"].Value = mail.Text;
}

// The procedures share the middle of their parameter lists.
static std::vector<RoutineParam> Parameters(std::vector<RoutineParam> before, const std::vector<RoutineParam>& after) {
  // The list is a copy, so kSender stays as it is for the next procedure. The order is the
  // caller's first parameters, the shared ones, then the procedure's own.
  before.insert(before.end(),
                { MaybeText("P_KOMU_OIDENT"), MaybeText("P_KOMU_MAIL"), MaybeText("P_KOMU_SIDENT"),
                  MaybeText("P_KOMU_UWEBID"), MaybeText("P_KOMU_UIDENT"), TextIn("P_FAKULTA"), TextIn("P_APLIKACE"),
                  TextIn("P_MAIL"), MaybeText("P_TAGY"), MaybeText("P_TAGY_HODNOTY"), MaybeNumber("P_PRIORITA"),
                  MaybeText("P_ODPOVED"), MaybeText("P_PREFIX"), MaybeText("P_SUFIX"), MaybeText("P_LOGIN") });
  before.insert(before.end(), after.begin(), after.end());
  return before;
}

// Must stand above the procedures: objects of one file are initialized from top to bottom, and
// their parameter lists are built from this one.
static const std::vector<RoutineParam> kSender{ NumberIn("P_OD_OIDENT"), MaybeText("P_OD_MAIL") };

static const StoredProcedure toMany("PKG_MAILOVANI2.ODESLIMAILSABLONUPRIJEMCUM",
                                    Parameters(kSender, { MaybeText("P_KOMU_UCIT"), MaybeText("P_JAZYK"),
                                                          MaybeText("P_JAZYK_PODLE") }),
                                    Queue);
// Runs the same body as the procedure for many: its single values become collections of one.
static const StoredProcedure toOne("PKG_MAILOVANI2.ODESLIMAILSABLONUPRIJEMCI", Parameters(kSender, {}), Queue);
static const StoredProcedure fillOnly("PKG_MAILOVANI2.ZPRACUJMAILSABLONUPRIJEMCU",
                                      Parameters({}, { MaybeText("P_KOMU_UCIT"), MaybeText("P_JAZYK"),
                                                       TextOut("P_PREDMET"), TextOut("P_TEXT") }),
                                      FillOnly);
