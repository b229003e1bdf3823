// A token in software that holds the tests' key under the PIN 1234, as long as the object lives.
#pragma once
#include <QFile>
#include <QTemporaryDir>

#include "platform/desktop/processes.h"
#include "platform/files/file_bytes.h"
#include "test_files.h"

struct SoftToken {
  static inline const QString Module = "/usr/lib/softhsm/libsofthsm2.so";
  const QTemporaryDir Folder;
  bool Ready = false;  // false where the tools are not installed

  SoftToken() {
    SaveFile(Folder.filePath("token.conf"), "directories.tokendir = " + Folder.path().toUtf8() + "\n");
    qputenv("SOFTHSM2_CONF", Folder.filePath("token.conf").toUtf8());
    const QString script = R"(cd "$0" &&
      softhsm2-util --init-token --free --label Zkouska --pin 1234 --so-pin 1234 &&
      openssl pkcs12 -in "$1" -passin pass:heslo -nodes -nocerts -out key.pem &&
      openssl pkcs12 -in "$1" -passin pass:heslo -nokeys -clcerts | openssl x509 -outform der -out certificate.der &&
      softhsm2-util --import key.pem --token=Zkouska --label klic --id a1 --pin 1234 &&
      pkcs11-tool --module "$2" --token=Zkouska --pin=1234 --login --write-object certificate.der --type cert --id=a1)";
    Ready =
        RunProgram({ "sh", { "-c", script, Folder.path(), TestFile("platform/security/key.pfx"), Module } }).ExitCode ==
        0;
  }
};
