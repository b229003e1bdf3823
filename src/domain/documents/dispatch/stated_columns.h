// What letters state of a study, an application, a person or a fee, and what has changed of it since they were made.
// Only outdated_letters, decision_obstacles and the rules of appeals ask here.
#pragma once

inline const QStringList kEnrolmentInvitations{ "POZVZAP", "POZVZAPD", "POZVZAP2" };

// Compares the record with its snapshot in the journal at the time when the letter was made.
struct StatedColumns {
  QStringList Types = {};  // of the letters
  QString Table = {};
  QString Changed = {};  // a condition on the snapshot j, the record r and the delivery row d
  QString Why = {};
};
bool HasChanged(const StatedColumns& stated, int deliveryId);
QString WhyStatedOtherwise(const QString& type, int deliveryId);  // by all that such a letter states

// Conditions for StatedColumns::Changed.
QString Moved(const QStringList& columns);  // what stood there has changed; what was added later is no matter
QString EnrolmentMoved();                   // to another time or room
QString PointsMoved();                      // of the parts of the entrance examination
QString MissingDocumentsCame();             // of one whom only they have kept from being admitted
// Since the letter was made. Who had stopped before that gets it all the same: a clerk has decided so.
QString HasStoppedBeforeFee();
