// The list of teachers and staff, from which the main windows open their records and enter new ones.
#pragma once

bool ShowTeachersGrid(bool editable, const QString& faculty);  // true = a teacher was saved meanwhile
