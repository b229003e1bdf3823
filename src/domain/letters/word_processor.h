// Which word processor letters can be exported to on this computer.
#pragma once

enum WordProcessor { AnyWordProcessor = 0, MsWord = 3, OfficeWriter = 4 };
int CreateWordProcessor(int wanted = AnyWordProcessor);  // MsWord or OfficeWriter; 0 = none, the user was told
