// The number of an application in the written tests.
#pragma once

QString CheckedApplicationNumber(int application);  // its key in seven digits and two that guard them: 001234535
