// The triggers of a database on a server: generated keys, journals and the row triggers. They are made from the tables
// of the model, and serve every client that writes, the web application too.
#pragma once

class Catalogue;
class ModelFile;

// Statements in the server's own SQL that make or renew them. Throws Error when the model has a trigger without a twin.
QString ServerTriggerScript(const ModelFile& model, const Catalogue& server);

QString KeySequence(const QString& table);  // the name of the sequence behind its generated key
