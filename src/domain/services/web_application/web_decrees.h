// What the print of an appointment decree needs beyond other web prints: its address, and the signing and storing of
// the PDF in the delivery row that the web application made. Only web_prints calls it.
#pragma once
#include "domain/services/web_application/web_prints.h"

QString DecreeParams(const WebPrint& print);  // of the address

struct DecreeRow {
  int DeliveryId = 0;  // 0 = the web application named none
  QString Signer = {};
};
void CompleteDecree(const WebPrint& print, const QString& fileName, const DecreeRow& row);  // Error names the person
