/*
 * Sets up one working copy of the office and lets the clerk press a single command in it. The
 * constructor relies on the order of the members: the folder comes first, then the database is put
 * back and attached, then the hand takes over the program's hooks, and the partners come last
 * because their folder is made along with the database. Run types what the main window needs
 * beforehand and leaves the rest to OfficeHand.
 */
#include "workshop/office_copy.h"

#include <QDir>
#include <QStorageInfo>

#include "domain/services/partner_wait.h"
#include "platform/data/session.h"
#include "platform/house.h"
#include "shell/main_window.h"
#include "shell/session_registration.h"
#include "shell/session_state.h"
#include "workshop/demo_session.h"

void WorkOn(const QString& database, const QString& user) {
  // release() gives up what AttachForTests returns without destroying it, so no destructor touches
  // an inherited connection.
  MainSession().AttachForTests(Connection::Open(database, { .Durable = false }), user).release();
  MainSession().Server = database;
}

QString FastFolder() {
  const QString memory = "/dev/shm";
  // A path without a valid volume reports -1 bytes and so falls back to the temporary folder.
  return QStorageInfo(memory).bytesAvailable() > 1'000'000'000 ? memory : QDir::tempPath();
}

static QString MakeOffice(const DatabaseMoment& office, const QString& folder, const QString& certificate) {
  const QString file = folder + "/office.db";
  office.PutBack(file);
  WorkOn(file, MainSession().User);
  RegisterDbSession();
  WorkDir = DocumentsDir = folder + '/';
  QDir(folder).mkdir("partners");
  QFile::copy(certificate, folder + "/partners/" + certificate.section('/', -1));
  return file;
}

OfficeCopy::OfficeCopy(const DatabaseMoment& office, const QString& certificate)
    : folder_(FastFolder() + "/effects-XXXXXX"),
      File(MakeOffice(office, folder_.path(), certificate)),
      Hand(folder_.path()),
      partners_(File, folder_.filePath("partners")) {
  // Replaces the short sleep that the constructor of Hand has just installed, so it must come
  // after Hand is built.
  AtPartnerPause = [this](int) { partners_.Round(); };
  ReportError = [this](const std::exception& error) { Hand.Said << error.what(); };
  MainSession().OnError = [this](const DbError& error) { Failures << error.Text.simplified(); };
}

void OfficeCopy::Run(TForm& main, TComponent& command) {
  if (const int record = RecordFor(command.Name); record && HostMainWindow->List()->Count() > 1) {
    HostMainWindow->LocateRecord(QString::number(record));
    Settle();
  }
  for (const OfficeEntry& entry : OfficeEntries()) {
    if (!*entry.Window && command.Name == entry.Command)
      Fire([&](TComponent*) { Hand.Type(main, entry.Typed); }, &main);
  }
  Hand.Run(main, command);
  // A transaction that the command left open is undone and not kept.
  if (MainSession().InTransaction()) MainSession().Rollback();
}
