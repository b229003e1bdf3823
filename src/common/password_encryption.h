// The encryption in which a typed password reaches the directory check of the database.
#pragma once

QString EncryptAes256(const QString& text);  // hexadecimal; Error when the key is not set up
