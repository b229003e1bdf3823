#include "domain/staff/web_password_hash.h"

#include "platform/files/code_page.h"
#include "platform/security/digests.h"

QString HashWebPassword(const QString& password) { return Crc32Hex(ToCodePage(password, 1250).left(255)).toUpper(); }
