#include "common/password_encryption.h"

QString EncryptAes256(const QString&) { throw Error("Šifrování hesla není nastaveno."); }
