// The photograph that a trainee sent with the web application becomes the person's. The web application keeps it in
// WUCHA_DOCY, as the Base64 text of a JPEG file with the type "foto".
#include "database/routines/answers.h"

static void Transfer(Connection& database, ParamList& params) {
  const QVariant sent = OneValue(database, "SELECT DOCUMENT FROM WUCHA_DOCY WHERE DOCTYP = 'foto' AND DOCID = :ID",
                                 { { "ID", params["P_FOTO"].Value } });
  const QByteArray photo = QByteArray::fromBase64(sent.toString().toLatin1());
  if (photo.isEmpty()) ThrowOra(20000, -1, "Fotografie stážisty nebyla nalezena.");
  const QVariant person = params["P_OIDENT"].Value;
  Ask(database, "UPDATE STUDFOTO SET FOTO = CASE WHEN FSIZE = 'L' THEN :FOTO END, FTYP = 'JPG' WHERE OIDENT = :ID",
      { { "FOTO", photo }, { "ID", person } });
  if (OneValue(database, "SELECT COUNT(*) FROM STUDFOTO WHERE OIDENT = :ID AND FSIZE = 'L'", { { "ID", person } })
          .toInt() > 0)
    return;
  Ask(database, "INSERT INTO STUDFOTO (OIDENT, SFRODC, FSIZE, FTYP, FOTO) VALUES (:ID, :RODC, 'L', 'JPG', :FOTO)",
      { { "ID", person }, { "RODC", params["P_RODC"].Value }, { "FOTO", photo } });
}

static const StoredProcedure transfer("STDOWNER.PRENES_FOTO_STAZISTY",
                                      { NumberIn("P_FOTO"), TextIn("P_KDO"), NumberIn("P_OIDENT"), TextIn("P_RODC") },
                                      Transfer);
