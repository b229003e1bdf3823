// People such as every office has and no demonstration: two studies, a closed file, no address, codes that two
// faculties share. The tools try every command on them. Studies and applications 9001 and following; who is who stands
// in the list of difficult_office.cpp, what is difficult about them in difficult_office.sql.
#pragma once

class TableWriter;
void AddDifficultOffice(TableWriter& writer);
