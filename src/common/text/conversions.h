// Conversions that the applicants' program needs for its partners.
#pragma once

QString GetMimeTypeForFile(const QString& fileName);  // by its ending, as the service of thesis files expects it
