/*
 * Fills a new demonstration database in a file beside the wanted path and renames it when it is
 * complete; for a database that is already there it decides between leaving, upgrading and moving
 * it aside. All filling goes through one TableWriter inside BuildDatabase: the years are moved,
 * the university is loaded, and people and applications are drawn from dice with a fixed seed. The
 * order of steps in AddPeople counts, since later ones read what earlier ones left:
 * AddWrittenTests needs the table TODAY, and AddDifficultOffice copies people who already exist.
 */
#include "database/demo/demo_database.h"

#include <csignal>

#include <QBuffer>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QLockFile>
#include <QPainter>

#include <sqlite3.h>

#include "database/database_image.h"
#include "database/database_marks.h"
#include "database/database_upgrade.h"
#include "database/demo/answer_sheets.h"
#include "database/demo/applications.h"
#include "database/demo/difficult_office.h"
#include "database/demo/documents.h"
#include "database/embedded_texts.h"
#include "platform/data/accounts.h"
#include "platform/house.h"
#include "platform/sql/connection_file.h"

static QByteArray Script(std::string_view name) {
  // `name` must be exactly that of an embedded text, as the result of the search is used directly.
  const auto& texts = EmbeddedTexts();
  return std::find_if(texts.begin(), texts.end(), [&](const EmbeddedText& text) { return text.Name == name; })->Text;
}

// The seed's calendar, prices and parameters are those of 2026.
static void MoveYears(TableWriter& writer, const DemoTime& time) {
  const QByteArray by = QByteArray::number(time.Year - 2026), year = QByteArray::number(time.Year),
                   next = QByteArray::number(time.Year + 1);
  // Replaces only the first four characters: with `by` = 1, 2026-09-14 becomes 2027 joined with
  // -09-14. In an academic year before 2026 `by` is negative, and the same sum moves the dates
  // back.
  const auto moved = [&](const QByteArray& column) {
    return column + " = (SUBSTR(" + column + ", 1, 4) + " + by + ") || SUBSTR(" + column + ", 5)";
  };
  const bool summer = time.Today >= QDate(time.Year + 1, 2, 13);
  writer.Run("UPDATE PARAMS SET PAAKTSKR = " + year + ", PANOVEZKSKR = " + year + ", PAUCHSKR = " + next +
             ", PAUCHSKR2 = " + year + ", PAAKTSEM = " + (summer ? "2" : "1"));
  writer.Run("UPDATE HAR SET SKR = SKR + " + by + ", " + moved("OD") + ", " + moved("\"DO\""));
  writer.Run("UPDATE POPCENY SET SKROK = SKROK + " + by + "; UPDATE CZV SET SKR = SKR + " + by);
  writer.Run("UPDATE FISKURZY SET PROPOPLATKY = PROPOPLATKY + " + by + ", " + moved("DEN"));
}

static void AddAccounts(TableWriter& writer, const DemoOptions& options) {
  const auto add = [&](const char* name, const QString& password) {
    const QString salt = NewSalt();
    // DatabasePassword must change a password just as the login does, or the hashes will not
    // match. An empty password is stored as an empty hash and not hashed, since the hash of an
    // empty text would be one that can be matched.
    writer.AddRow("DBUCET", {
      { "NAME", name }, { "SALT", salt }, { "HASH", password.isEmpty() ? QString() : PasswordHash(password, salt) },
      { "LOCKED", "N" }
    });
  };
  add("SPRAVCE", options.DatabasePassword("spravce"));
  add("REFERENT", options.DatabasePassword("referent"));
  for (const char* name : { "BRIGADNIK", "ODVOLANI", "VEDOUCI", "ODVOSTUD" })  // the rectorate's
    add(name, options.DatabasePassword(QString(name).toLower()));
  add("STDOWNER", "stdowner");  // signs in with the password as typed
  add("GUEST", options.GuestPassword);
}

// Head and shoulders as a silhouette, in three colours.
static void AddPortraits(TableWriter& writer) {
  writer.Run("CREATE TEMP TABLE PORTRAITS (ID, PICTURE)");
  for (int id = 0; id < 3; ++id) {
    QImage picture(210, 270, QImage::Format_RGB32);
    picture.fill(QColor::fromHsv(90 + 60 * id, 25, 240));
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor::fromHsv(90 + 60 * id, 70, 150));
    painter.drawEllipse(60, 45, 90, 115);
    // The shoulders reach down to 390 in a picture 270 high, so only the top of the ellipse is
    // seen.
    painter.drawEllipse(10, 170, 190, 220);
    painter.end();
    QBuffer file;
    picture.save(&file, "JPG");
    writer.Run("INSERT INTO PORTRAITS VALUES (" + QByteArray::number(id) + ", X'" + file.data().toHex() + "')");
  }
}

// The emblem of the university and of each faculty: an open book in a ring, each in its own colour.
static void AddLogos(TableWriter& writer) {
  for (const auto& [faculty, hue] : { std::pair("90000", 355), { "90010", 150 }, { "90020", 215 } }) {
    QImage picture(480, 480, QImage::Format_RGB32);
    picture.fill(Qt::white);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    const QColor colour = QColor::fromHsv(hue, 200, 120);
    painter.setPen(QPen(colour, 12));
    painter.drawEllipse(40, 40, 400, 400);
    painter.setBrush(colour);
    painter.drawEllipse(68, 68, 344, 344);
    painter.setPen(Qt::NoPen);
    painter.setBrush(Qt::white);
    painter.drawPolygon(QPolygon({ { 130, 160 }, { 233, 185 }, { 233, 325 }, { 130, 300 } }));
    painter.drawPolygon(QPolygon({ { 350, 160 }, { 247, 185 }, { 247, 325 }, { 350, 300 } }));
    painter.end();
    QBuffer file;
    picture.save(&file, "PNG");
    writer.Run("INSERT INTO OBR4SEST (FAKULTA, TYP, JAZYK, DOD, OBRAZEK) VALUES ('" + QByteArray(faculty) +
               "', 'L', 'CZE', '2000-01-01 00:00:00', X'" + file.data().toHex() + "')");
  }
}

static int UsualAge(const StudyField& field) {
  if (field.Kind == "B") return 19;
  return field.Kind == "N" ? 22 : 24;
}

static void AddPeople(TableWriter& writer, const DemoTime& time, const DemoOptions& options) {
  Dice dice(20260901);
  const University university(writer);
  std::vector<const StudyField*> lots;  // how many study what: bachelors most, doctors least
  for (const StudyField& field : university.Fields) {
    // The form is tested before the kind, so a bachelor's field of form K gets 2 lots and not 6.
    // The lots point into `university`, whose Fields must not change while they are in use.
    const int weight = field.Form == "K" || field.Kind == "N" ? 2 : field.Kind == "B" ? 6 : 1;
    lots.insert(lots.end(), size_t(weight), &field);
  }
  PeopleMaker people(writer);
  StudyMaker studies(writer, university, time);
  // Counts what studies.Make answers and not the rounds, so a round that answers 0 is followed by
  // another person.
  for (int made = 0; made < options.Studies;) {
    // Each person draws from dice of his own, so that the number of draws one needs does not shift
    // the next.
    Dice own = dice.Split();
    const StudyField& field = *own.Of(lots);
    // The smaller of two draws makes recent beginnings the more frequent.
    int begun = time.Year - std::min(own.Below(6), own.Below(7));
    const int older = field.Form == "K" ? 15 : 1;
    // For a bachelor who begins in 2026 the births run from 1 September 2006 to 31 August 2008,
    // which makes him 18 to 20 on 1 September; with form K they start in 1992.
    const Person person =
        people.Make(own, QDate(begun - UsualAge(field) - older, 9, 1), QDate(begun - UsualAge(field) + 1, 8, 31), true);
    // Every eleventh Id is an odd case, and the letters take turns: 22 / 11 % 8 = 2 gives O, 77
    // gives X. Any 88 consecutive Ids thus hold each letter once.
    const char fate = person.Id % 11 ? 0 : "PVODRUTX"[person.Id / 11 % 8];  // odd cases, however few students there are
    // X begins in the running year, the other odd cases at least one year earlier.
    if (fate) begun = fate == 'X' ? time.Year : std::min(begun, time.Year - 1);
    made += studies.Make(own, person, field, begun, fate);
  }
  studies.OfferTheses();
  writer.Run(Script("demo/records.sql"));
  writer.Run(Script("demo/saved_queries.sql"));
  writer.Run(Script("demo/statistics.sql"));

  ApplicationMaker applications(writer, university, time);
  for (int i = 0; i < options.Applications; ++i) {
    Dice own = dice.Split();
    const StudyField& field = *own.Of(lots);
    const int born = time.Year + 1 - UsualAge(field);
    applications.Make(own, people.Make(own, QDate(born - 1, 9, 1), QDate(born + 1, 8, 31), false), field);
  }
  // A temporary table lives only as long as this connection and does not get into the finished
  // file.
  writer.Run("CREATE TEMP TABLE TODAY AS SELECT '" + time.Today.toString("yyyy-MM-dd").toUtf8() + "' DEN, '" +
             QByteArray::number(time.Year) + "' ROK");
  writer.Run(Script("demo/beginners.sql"));
  writer.Run(Script("demo/loose_ends.sql"));
  AddPortraits(writer);
  AddLogos(writer);
  writer.Run("UPDATE PARAMS SET PAPOPUCET = '9000000001', PAPOPBANKA = '9010' WHERE PAPOPUCET IS NULL");  // for fees
  writer.Run(Script("demo/first_students.sql"));
  writer.Run(Script("demo/ceremonies.sql"));
  writer.Run(Script("demo/cards_and_stays.sql"));
  writer.Run(Script("demo/fees.sql"));
  writer.Run(Script("demo/academic_year.sql"));
  writer.Run(Script("demo/theses.sql"));
  writer.Run(Script("demo/appeals.sql"));
  AddDocuments(writer);
  writer.Run(Script("demo/data_boxes.sql"));
  writer.Run(Script("demo/institutions.sql"));
  writer.Run(Script("demo/scholarships.sql"));
  writer.Run(Script("demo/saved_filters.sql"));
  writer.Run(Script("demo/plan_checks.sql"));
  writer.Run(Script("demo/subjects.sql"));
  writer.Run(Script("demo/examinations.sql"));
  writer.Run(Script("demo/letters.sql"));
  writer.Run(Script("demo/bulk_filling.sql"));
  writer.Run(Script("demo/findings_and_events.sql"));
  writer.Run(Script("demo/persons.sql"));
  writer.Run(Script("demo/admission_round.sql"));
  AddWrittenTests(writer);
  writer.Run(Script("demo/admission_statistics.sql"));
  writer.Run(Script("demo/applicant_requests.sql"));
  // Comes late because it looks for people in certain states among those already made. If nobody
  // fits one of them it throws, and then no database is made at all, which can happen when few
  // studies are asked for.
  if (options.DifficultOffice) {
    AddDifficultOffice(writer);
    writer.Run(Script("demo/difficult_office.sql"));
  }
  writer.Run(Script("demo/saved_values.sql"));
}

bool MakeDemoDatabase(const QString& path, const DemoOptions& options) {
  if (QFile::exists(path)) return false;
  const QString folder = QFileInfo(path).absolutePath(), part = path + ".new";
  if (!QFileInfo::exists(folder)) {
    if (!QDir().mkpath(folder)) throw Error("Složku " + folder + " nelze založit.");
    KeepPrivate(folder);
  }
  QLockFile lock(path + ".lock");  // a second program waits for the first one
  lock.setStaleLockTime(0);        // however long that takes
  if (!lock.lock()) throw Error("Do složky " + folder + " nelze zapisovat.");
  // Another program may have made the file while this one waited for the lock.
  if (QFile::exists(path)) return false;
  // A part left by a run that was cut off would be opened with its old tables. Holding the lock
  // ensures that nobody is still writing it.
  QFile::remove(part);
  // Once ignored, the signal turns into a failed write, which lets the guard below run; by default
  // it would end the process.
  std::signal(SIGXFSZ, SIG_IGN);  // a full disk is told, and the part removed
  sqlite3* database = nullptr;
  // Runs on every way out. Closing a null pointer does nothing, and after the rename there is no
  // part left to remove.
  const auto tidy = qScopeGuard([&] {
    sqlite3_close(database);
    QFile::remove(part);
  });
  if (sqlite3_open(part.toUtf8(), &database) != SQLITE_OK) throw Error("Soubor " + part + " nelze založit.");

  KeepPrivate(part);

  const QDate today = Clock().date();
  // The academic year begins in October: 30 September 2026 still belongs to 2025, 1 October to
  // 2026.
  const DemoTime time{ today, today.month() >= 10 ? today.year() : today.year() - 1 };
  BuildDatabase(database, [&] {
    TableWriter writer(database);
    // Shifts all rows of its tables, so it must come before anything adds rows that already carry
    // the right year.
    MoveYears(writer, time);
    writer.Run(Script("demo/university.sql"));
    AddPeople(writer, time, options);
    AddAccounts(writer, options);
    // By this mark RenewDatabase knows data that it may replace; with 0 there it never moves a
    // database aside.
    writer.Run("UPDATE DATABASE_MARKS SET DEMO_MARK = " + QByteArray::number(DemoMark()));
  });
  // The pointer is emptied so that the guard does not close the database a second time, and the
  // file is closed before it gets its final name.
  sqlite3_close(std::exchange(database, nullptr));
  // QFile::rename does not overwrite, so a file that has appeared at `path` meanwhile leads to the
  // Error and is kept.
  if (!QFile::rename(part, path)) throw Error("Soubor " + path + " nelze založit.");
  return true;
}

static QString MoveAside(const QString& path) {
  const QString aside = AsidePath(path);
  if (!QFile::rename(path, aside)) throw Error("Soubor " + path + " nelze přejmenovat.");
  // SQLite finds these files by name, and the -wal may hold changes not yet in the main file, so
  // they must go along. They need not exist, so a failed rename is passed over.
  for (const char* beside : { "-wal", "-shm", "-locks" }) QFile::rename(path + beside, aside + beside);
  return aside;
}

QString RenewDatabase(const QString& path) {
  if (!QFile::exists(path)) return {};
  const DatabaseMarks marks = ReadMarks(*Connection::Open(path));
  // Demonstration data of another mark are moved aside even if their schema fits, so this test
  // comes before that of the schema.
  if (marks.Demo != 0 && marks.Demo != DemoMark()) return MoveAside(path);
  if (marks.Schema == SchemaMark()) return {};
  try {
    return UpgradeDatabase(path);
  } catch (const Error&) {
    // Only demonstration data may give way to new ones; for any other database the refusal goes on
    // to the caller.
    if (marks.Demo == 0) throw;
    return MoveAside(path);
  }
}
