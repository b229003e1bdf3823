// Asks for the reason and the date with which one thesis is archived, and archives it. The theses tab opens it.
#pragma once

void AskAndArchiveThesis(int thesis);
