// The notices for the users of a program, and those that say when the records service is out of order.
#pragma once

enum class Notices { OfProgram, OfRecordsService };
QString GetNoticeBoardText(Notices which);  // "" = none; lines end with CR LF
