// The count of open requests that lists of theses show.
#pragma once

QString GetDiplomaRequestCountSql();  // a column of a query over DIPL d
