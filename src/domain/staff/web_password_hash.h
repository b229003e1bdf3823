// The stored form of a password of the web application, which compares it with what it makes of the typed one.
#pragma once

QString HashWebPassword(const QString& password);  // eight hexadecimal digits
