// The ways of dispatch by name, their words in questions, and the choice among them.
#pragma once

namespace way {
inline constexpr int kAutomatic = -1, kDataBox = 1, kPost = 2, kWeb = 3, kInPerson = 4, kPostWithReceipt = 5,
                     kPostOrDataBox = 7, kNoticeBoard = 10, kRegistered = 13, kMail = 15, kConversion = 16;
}

int BaseWay(int type);        // of those in which the data box takes precedence: the other way
bool IsPostalWay(int type);   // a letter that the records service posts at once
QString WayPhrase(int type);  // "datovou schránkou"

// Neither the way nor, for a combined one, the data box is forbidden for the document or among the open codes.
bool IsWayFree(int type, const QString& documentType, const QStringList& open = {});
bool HasForbiddenWays(const QString& documentType);
int ChooseWay(const QString& title, const QList<int>& offered);  // 0 = cancelled
// Of a dispatch or a hand-over that has taken place, for it cannot be corrected later. A future day is refused.
std::optional<QDateTime> AskDispatchTime(const QString& caption);
bool IsMadeAfter(int deliveryId, const QDateTime& dispatched);  // the document was not yet there on that day

// The confirmation of a dispatch. For a document that comes into legal force it has the box that tells the referent.
struct DispatchConfirmation {
  bool Yes = false;
  bool InformReferent = false;
};
DispatchConfirmation ConfirmDispatch(const QString& question, bool withLegalForce);
