/*
 * Checks that CreateWordProcessor looks for an installed program along PATH and returns 0 with a
 * message when it finds none. PATH is narrowed to one empty folder, so programs of the machine
 * itself cannot affect the result, and is restored at the end.
 */
#include "domain/letters/word_processor.h"

#include <doctest/doctest.h>
#include <QDir>

#include "platform/files/file_bytes.h"
#include "shell/session_state.h"
#include "shown_messages.h"

TEST_CASE("the word processor is the one that is wanted and installed") {
  const QByteArray path = qgetenv("PATH");
  const auto restore = qScopeGuard([&] { qputenv("PATH", path); });
  const QString folder = WorkDir + "programy/";
  QDir().mkpath(folder);
  qputenv("PATH", folder.toUtf8());
  ShownMessages said;
  CHECK(CreateWordProcessor() == 0);
  CHECK(said.Take() == "Export do DOC není možný. V počítači nebyl nalezen MS Word ani OpenOffice Writer.");
  SaveFile(folder + "soffice", "#!/bin/sh");
  QFile::setPermissions(folder + "soffice", QFile::ReadOwner | QFile::ExeOwner);
  CHECK(CreateWordProcessor() == OfficeWriter);
  CHECK(said.Take() == "");
  CHECK(CreateWordProcessor(MsWord) == 0);
  CHECK(said.Take() == "V počítači se nenachází MS Word, export není možný.");
}
