// What a decision says of the entrance examination: its conditions, the applicant's points and the rank.
#include "common/text/dates_and_holidays.h"
#include "common/text/separated_text.h"
#include "common/text/test_numbers_and_number_words.h"
#include "common/text/text_functions.h"
#include "domain/letters/admission/admission_letter_frame.h"
#include "domain/letters/admission/statement_words.h"
#include "domain/rules/admission_result_codes.h"
#include "platform/one_of.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

// Takes a decimal comma or a point, so 12,5 and 12.5 are the same number. An empty text is not a
// number and throws, so callers have to rule it out first.
static double NumberOf(const QString& text) {
  bool valid = false;
  const double number = QString(text).replace(',', '.').toDouble(&valid);
  if (!valid) throw Error(Quoted(text) + " není platný počet bodů.");
  return number;
}

static QString Given(const QString& points) { return points == "-" ? QString() : points; }
// Zero and less become an empty text, which the wording receives as a limit that is not given.
static QString Positive(double points) { return points > 0 ? FormatDecimal(-4, true, points) : QString(); }

namespace {

// Percentile stays set once one part has set it. Limits may be shorter than Count, since the total
// can list the whole first round as one item.
struct PartGroup {  // the parts with limits that make up the first round, or the total
  int Count = 0;
  double Minimum = 0;  // of the last one
  bool Percentile = false;
  QStringList Limits = {};
};

// Builds the sentences in two steps. The constructor goes through the parts and gathers their
// limits in first_ and total_ and the failed ones in belowMinimum_; Write then words the
// conditions, the threshold and the results from these. Whether the applicant stopped in the first
// round is settled before both, and it decides which parts are mentioned at all.
class ExamStatementWriter {
 public:
  // Only body D lists the parts. For the others the groups stay empty, except for the percentile
  // marks.
  explicit ExamStatementWriter(const StatementWords& words) : words_(words) {
    if (words.Faculty.uchBody == 'D')
      ListLimits();
    else if (facts_.Percentile)
      CountPercentiles();
  }

  // Entries of the list may be empty strings, as when Threshold finds nothing to say, so whoever
  // joins them has to expect that.
  QStringList Write() {
    if (facts_.SpecialConditions && Given(facts_.Total).isEmpty() && facts_.Result != "20") return {};
    // Has to come before Placed: Conditions sets singleMinimum_, which Shortfall reads when the
    // results are worded.
    QStringList sentences = Conditions();
    if (words_.ResultIs({ "10", "30" })) sentences << Threshold();
    if (!subjects_.isEmpty()) sentences << text_("ranksOfSubjects", { { "subjects", subjects_ } });
    // Whoever had no examination and no part recognised is told the conditions, but no result.
    if (!facts_.HasExamination && std::ranges::none_of(facts_.Parts, &ExamPartFacts::Recognised)) return sentences;
    const bool withPoints = IsOneOf(words_.Faculty.uchBody, "ACD");
    // The place can be told without the points, and then Placed gets an empty text for them.
    if (withPoints || words_.Faculty.uchPoradi) sentences << Placed(withPoints ? Results() : QString());
    return sentences;
  }

 private:
  // A part marked + is passed over. Whoever stopped in the first round hears nothing of the parts
  // of the second, neither their limits nor their points.
  bool Told(const ExamPartFacts& part) const {
    return !part.Name.Czech.isEmpty() && part.Points != "+" && (!stopped_ || part.FirstRound);
  }
  QString Label(const PartGroup& group) const {
    return !group.Percentile ? QString() : text_(group.Count == 1 ? "percentile" : "meanPercentile");
  }
  QString LabelOfTotal() const {
    return !facts_.Percentile ? QString() : text_(words_.HasSeveralPercentiles() ? "meanPercentile" : "percentile");
  }
  // Percentiles end at 100, whatever maximum of points is recorded.
  QString FirstRoundMaximum() const { return words_.Points(first_.Percentile ? "100" : facts_.FirstRoundMaximum); }

  void ListLimits() {
    bool firstRoundInTotal = false;
    for (int i = 0; i < 8; ++i) {
      const ExamPartFacts& part = facts_.Parts[i];
      if (!part.Active || !Told(part) || (part.Minimum <= 0 && part.Maximum <= 0)) continue;
      // A part can belong to both groups: when there is no second round, the parts of the first
      // count in the total as well.
      const bool inFirst = rounds_ && part.FirstRound;
      const bool inTotal = !part.FirstRound || !facts_.SecondRound;
      const auto count = [&](PartGroup& group) {
        ++group.Count;
        group.Minimum = part.Minimum;
        // Assigns and returns at once. A part is therefore worded as a percentile also when an
        // earlier one has made its group such.
        return group.Percentile = group.Percentile || (facts_.Percentile && i < 4);
      };
      bool asPercentile = inFirst && count(first_);
      // The count has to stand before the old value: the other way round, a part already known as
      // a percentile would cut the expression short and be missing from the total.
      asPercentile = (inTotal && count(total_)) || asPercentile;
      const QString limits = text_(
          "partLimits", { { "part", words_.In(part.Name) }, { "minimum", words_.Points(Positive(part.Minimum)) },
                            { "maximum", words_.Points(Positive(part.Maximum)) }, { "asPercentile", asPercentile },
                            { "weight", FormatDecimal(-4, true, part.Weight) } });
      if (inFirst) first_.Limits << limits;
      // With its maximum known, the first round enters the total as one item. If parts 1 and 2
      // form it and part 3 follows without a second round, total_ counts 3 parts but lists two
      // limits, the round and part 3.
      if (inTotal && inFirst && !facts_.FirstRoundMaximum.isEmpty())
        firstRoundInTotal = true;
      else if (inTotal)
        total_.Limits << limits;
      if (part.BelowMinimum) belowMinimum_ << part.Name.Czech;
    }
    // Added only after the loop, because the label depends on the final count of the first round,
    // and put in front because that round comes first.
    if (firstRoundInTotal)
      total_.Limits.prepend(
          text_("firstRoundLimit", { { "label", Label(first_) }, { "maximum", FirstRoundMaximum() } }));
  }

  // The parts are not listed, but what they make up is a percentile all the same.
  void CountPercentiles() {
    // Only the first round needs a count, to choose between a percentile and a mean one. For the
    // whole, LabelOfTotal decides without total_.Count.
    first_.Count = int(
        std::ranges::count_if(facts_.Parts, [](const ExamPartFacts& part) { return part.Active && part.FirstRound; }));
    first_.Percentile = total_.Percentile = true;
  }

  // Without items the text behind stands alone, with no brackets. Items a and b with the text x
  // behind give " (a, bx)", so that text brings its own separator.
  static QString InBrackets(const QStringList& items, const QString& behind = {}) {
    return items.isEmpty() ? behind : " (" + items.join(", ") + behind + ")";
  }

  QStringList Conditions() {
    QString sentence;
    if (rounds_) {
      sentence = text_("firstRound", { { "label", Label(first_) },
                                       { "minimum", words_.Points(facts_.FirstRoundMinimum) },
                                       { "maximum", FirstRoundMaximum() },
                                       { "last", facts_.LastRank } });
    }
    QString minimum = facts_.Minimum;
    // Brackets are for rounds of several parts. Otherwise a missing overall minimum is taken from
    // the only part: if its Minimum is 25, the whole gets 25, and singleMinimum_ keeps Shortfall
    // from going into detail about it.
    if (rounds_ && (first_.Count > 1 || (!facts_.SecondRound && total_.Count > 1))) {
      sentence += InBrackets(first_.Limits);
    } else if (minimum.isEmpty() && total_.Count <= 1) {  // the minimum of the only part is that of the whole
      minimum = Positive(total_.Count ? total_.Minimum : first_.Minimum);
      singleMinimum_ = true;
    }
    // The sentence so far goes in as "before", so "obligatory" can replace it below without losing
    // the first round.
    QVariantMap values = { { "before", sentence },
                           { "label", LabelOfTotal() },
                           { "minimum", words_.Points(minimum) },
                           { "minimumNumber", minimum },
                           { "maximum", words_.Points(total_.Percentile ? "100" : facts_.Maximum) } };
    if (!minimum.isEmpty()) sentence = text_("obligatory", values);
    // Whoever stopped in the first round is not told the maximum of the whole.
    if (stopped_ || values["maximum"].toString().isEmpty()) return { sentence };
    const QString limits = total_.Count > 1 ? InBrackets(total_.Limits) : QString();
    // The maximum gets a sentence of its own when there is nothing to attach it to or when the
    // first round already fills the one before. In an examination of one round it continues the
    // sentence about the minimum.
    if (sentence.isEmpty() || rounds_) return { sentence, text_("attainable", values) + limits };
    return { sentence + " " + text_("outOf", values) + limits };
  }

  QString Threshold() const {
    QString sentence;
    if (facts_.ByRank && !facts_.AdmittedNumber.isEmpty()) {
      const bool senate = words_.At(Settings().FacultyCodeH);
      sentence = text_("admittedNumber", { { "number", facts_.AdmittedNumber },
                                           { "expected", words_.At(Settings().FacultyCodeG) },
                                           { "plain", senate || words_.At(Settings().FacultyCodeS) },
                                           { "senate", senate } });
    }
    // Where admission goes by rank alone, the sentence about the number stands by itself. Where
    // points decide too, both are joined into one, which needs the other case of the first letter.
    if (!facts_.ByPoints || facts_.PointsNeeded.isEmpty()) return sentence;
    const QString needed = text_("threshold", { { "needed", words_.Points(facts_.PointsNeeded) },
                                                { "waiver", words_.Points(facts_.WaiverPoints) } });
    return sentence.isEmpty() ? needed : JoinWithAnd({ sentence, SetFirstLetterCase(needed, true) }, words_.English);
  }

  // Nobody whose result admits him is told that he fell short.
  QString Shortfall(const QString& value) const {
    if (belowMinimum_.isEmpty() || IsAdmittingResult(facts_.Result)) return {};
    // The names are left out for faculties with uchNeCastZk. Zero points are passed on only when
    // the value is exactly 0, and the label follows the group that the applicant failed in.
    return text_("shortfall", { { "detail", !singleMinimum_ },
                                { "parts", words_.Faculty.uchNeCastZk ? QString() : belowMinimum_.join(", ") },
                                { "zero", value == "0" ? words_.Points(value) : QString() },
                                { "ofFirstRound", stopped_ },
                                { "label", Label(stopped_ ? first_ : total_) } });
  }

  QString PointsOf(int index) const {
    const ExamPartFacts& part = facts_.Parts[index];
    // The star marks a part without a result. It is mentioned as missed only to those not
    // admitted. In an examination of two rounds, a part of the second is passed over if another
    // part was already below its minimum, since the applicant had failed before it.
    if (part.Points == "*") {
      if (part.Recognised) return {};  // he did not have to come
      const bool failedBefore = std::ranges::any_of(
          facts_.Parts, [](const ExamPartFacts& other) { return other.BelowMinimum && other.Points != "+"; });
      return !facts_.Admits() && (!failedBefore || part.FirstRound || !rounds_) ? text_("partAbsent") : QString();
    }
    // Percentiles are a matter of the first four parts, here as in ListLimits. The raw points go
    // along with them, while other parts show their points alone.
    const bool asPercentile = facts_.Percentile && index < 4;
    return text_("partPoints", { { "points", words_.Points(part.Points) },
                                 { "asPercentile", asPercentile },
                                 { "certificate", part.Recognised && part.Code == "AJ" },
                                 { "raw", asPercentile ? part.RawPoints : QString() },
                                 { "maximum", Positive(part.Maximum) } });
  }

  struct PartResults {
    QStringList First = {}, Others = {};
    bool Several = false;
  };
  PartResults ListResults() const {
    const auto listed = [&](const ExamPartFacts& part) { return Told(part) && !part.Points.isEmpty(); };
    PartResults results;
    if (words_.Faculty.uchBody != 'D' || !facts_.PartsOfHisYear) return results;
    // Counted before PointsOf leaves out the parts it has nothing to say about, so Several can be
    // true with a single result listed.
    results.Several = std::ranges::count_if(facts_.Parts, listed) > 1;
    for (int i = 0; i < 8; ++i) {
      const ExamPartFacts& part = facts_.Parts[i];
      const QString points = listed(part) ? PointsOf(i) : QString();
      if (points.isEmpty()) continue;
      (rounds_ && part.FirstRound ? results.First : results.Others)
          << words_.In(part.Name) + (results.Several ? ": " : " ") + points;
    }
    // Without a second round the total includes the first one, which is listed as one item with
    // its points, as ListLimits does with its maximum.
    if (rounds_ && !facts_.SecondRound)
      results.Others.prepend(text_("firstRoundName") + ": " + words_.Points(firstPoints_));
    return results;
  }

  QString WaivedSecondRound() const {
    if (!rounds_ || facts_.WaiverPoints.isEmpty() || !IsAdmittingResult(facts_.Result)) return {};
    QStringList names;
    for (const ExamPartFacts& part : facts_.Parts) {
      if (!part.Active || part.FirstRound) continue;
      // One active part of the second round that was not recognised is enough to say nothing: the
      // round was waived as a whole or not at all.
      if (!part.Recognised) return {};
      names << words_.In(part.Name);
    }
    if (names.isEmpty()) return {};
    return text_("secondRoundWaived", { { "parts", JoinWithAnd(names, words_.English) } });
  }

  // Some faculties give no total to whoever fails or misses the part that decides.
  QString PartsWithoutTotal() const {
    const QStringList parts = facts_.Result == "20" ? ListResults().Others : QStringList();
    if (parts.isEmpty()) return {};
    // With an empty label and total the wording is left with blanks at its ends, which are trimmed
    // before the colon.
    return text_("acquired") + " " + text_("inExamination", { { "label", "" }, { "total", "" } }).trimmed() + ": " +
           parts.join(", ") + Shortfall({});
  }

  QString Results() const {
    // For somebody who missed the second round a total of 0 is no result, so it is treated as not
    // given.
    const bool secondRoundMissed = facts_.Result == "21" && rounds_;
    const QString total = secondRoundMissed && facts_.Total == "0" ? QString() : Given(facts_.Total);
    const QString value = stopped_ ? firstPoints_ : total;
    // A missed second round goes on even without a total, because the first round can still be
    // told. Otherwise a missing value leaves at most the parts.
    if (value.isEmpty() && (stopped_ || !secondRoundMissed)) return stopped_ ? QString() : PartsWithoutTotal();
    const PartResults parts = ListResults();
    QString sentence = text_("acquired");
    if (rounds_) {
      QString verdict = stopped_ ? Shortfall(value) : QString();
      const bool inBrackets = !verdict.isEmpty();
      if (stopped_ && !inBrackets) verdict = text_("stoppedInFirstRound");
      sentence += " " + text_("inFirstRound");
      // The result of a single part is that of the round, so it takes the place of the points
      // instead of repeating them in brackets.
      if (parts.First.size() == 1) {
        sentence += ": " + parts.First[0] + verdict;
      } else {
        sentence +=
            " " + JoinFilled({ facts_.Percentile ? text_("percentile") : "", words_.Points(firstPoints_) }, " ");
        // A shortfall belongs to the parts and goes inside their brackets; the plain remark that
        // he stopped follows behind them.
        sentence += inBrackets ? InBrackets(parts.First, verdict) : InBrackets(parts.First) + verdict;
      }
      if (stopped_) return sentence;
      // A waived second round has no points of its own, so the sentence ends with the waiver.
      if (const QString waived = WaivedSecondRound(); !waived.isEmpty()) return sentence + waived;
    }
    const QVariantMap values = { { "total", words_.Points(total) }, { "label", LabelOfTotal() } };
    sentence += !rounds_ ? " " + text_("inExamination", values)
                         : text_(facts_.SecondRound ? "inSecondRound" : "inTotal", values);
    // A single part would only repeat the total, so its result is left out; the shortfall then
    // follows without brackets.
    return sentence + InBrackets(parts.Several ? parts.Others : QStringList(), Shortfall(value));
  }

  // Where equals share the last place, the office may admit none of them. A refusal on place 4 of 4 would contradict
  // itself.
  QString Place() const {
    // With rank 4 shared up to 6 and 4 admitted, a refused applicant reads "4. - 6" instead of 4.
    // An empty number counts as 0 and does not lead here.
    const bool refusedOnLast =
        facts_.Result == "30" && facts_.ByRank && facts_.Rank.toInt() <= facts_.AdmittedNumber.toInt();
    const bool shared =
        (words_.Faculty.uchPoradi2 || refusedOnLast) && !facts_.RankTo.isEmpty() && facts_.RankTo != facts_.Rank;
    if (words_.English) return EnglishOrdinal(facts_.Rank) + (shared ? " - " + EnglishOrdinal(facts_.RankTo) : "");
    return facts_.Rank + (shared ? ". - " + facts_.RankTo : "");
  }

  QStringList Placed(const QString& results) const {
    const TParamsF& faculty = words_.Faculty;
    // In this case the ranks in the subjects and their sum are told and the overall place is not,
    // so the faculty's setting and an empty rank do not matter.
    const bool sumAlone = !subjects_.isEmpty() && GetCharAt(facts_.TestNumber, 4) == '5';
    if (!sumAlone && (!faculty.uchPoradi || facts_.Rank.isEmpty())) return { results };
    QStringList ranks;
    for (int i = 0; i < 4 && !subjects_.isEmpty(); ++i) {
      const ExamPartFacts& part = facts_.Parts[i];
      if (part.Active) ranks << text_("partRank", { { "part", words_.In(part.Name) }, { "rank", part.Rank } });
    }
    // The days may be left from the former admission, or be those of the next one. A second round meets in winter.
    const auto ofThisYear = [year = facts_.Year.left(4).toInt()](const QDate& meeting) {
      // For the year 2027 this takes meetings from 1 January 2027 to 31 March 2028.
      return meeting >= QDate(year, 1, 1) && meeting < QDate(year + 1, 4, 1);
    };
    // Only Czech letters of this faculty name the meeting, and then only to those whose last
    // examination was not after it.
    const bool byMeetings = words_.At(Settings().FacultyCodeH) && !words_.English && ofThisYear(faculty.uchDKomise);
    const bool examinedLater = facts_.LastExam > faculty.uchDKomise;  // he had no place at the meeting yet
    QStringList sentences = { text_(
        "placed", { { "before", results },
                    { "meeting", byMeetings && !examinedLater ? DateToText(faculty.uchDKomise) : QString() },
                    { "place", sumAlone ? QString() : Place() },
                    { "ranks", ranks.join(", ") },
                    { "sum", facts_.SumOfRanks },
                    { "last", facts_.LastRank } }) };
    // The second meeting lowered the minimum. Its sentence repeats the results only for those who
    // are admitted.
    if (byMeetings && facts_.Result == "10" && ofThisYear(faculty.uchDKomise2) && !facts_.LoweredMinimum.isEmpty()) {
      sentences << text_("lowered", { { "meeting", DateToText(faculty.uchDKomise2) },
                                      { "minimum", words_.Points(facts_.LoweredMinimum) },
                                      { "results", facts_.Admits() ? results : QString() } });
    }
    // Whoever is refused for a part or his documents may have as many points as somebody who is admitted.
    const bool byPoints =
        facts_.Admits() || (facts_.Result == "30" && std::ranges::none_of(facts_.Parts, &ExamPartFacts::BelowMinimum));
    if (words_.At(Settings().FacultyCodeC) && byPoints) sentences << text_("equalPoints");
    return sentences;
  }

  // The order of these members matters: each initialiser uses ones above it, and the constructor's
  // body relies on stopped_ and subjects_.
  const StatementWords& words_;
  const DecisionFacts& facts_ = words_.Facts;
  const LetterWording& text_ = words_.Text;
  const QString subjects_ = words_.RankedSubjects();
  // A minimum for the first round is what makes two rounds. With a minimum of 45, an applicant
  // with 41,5 points and result 20 stopped there; with an admitting result he did not.
  const bool rounds_ = !facts_.FirstRoundMinimum.isEmpty();
  // Empty without rounds and for a dash. stopped_ asks for this first, so NumberOf never gets an
  // empty number of points.
  const QString firstPoints_ = rounds_ ? Given(facts_.FirstRoundPoints) : QString();
  // Who has no average of his school goes on without it, and his whole result decides. One faculty calls others 30,
  // too.
  const bool judgedByTotal_ =
      IsAdmittingResult(facts_.Result) || (facts_.Result == "30" && !words_.At(Settings().FacultyCodeC));
  // The applicant did not get beyond the first round.
  const bool stopped_ = rounds_ && (firstPoints_.isEmpty() ||
                                    (NumberOf(firstPoints_) < NumberOf(facts_.FirstRoundMinimum) && !judgedByTotal_));
  PartGroup first_, total_;
  QStringList belowMinimum_;
  bool singleMinimum_ = false;
};

}  // namespace

// The writer lives only for this call and keeps references into the words. Points of the first
// round that cannot be read as a number throw Error while it is being built.
QStringList ExamStatements(const StatementWords& words) { return ExamStatementWriter(words).Write(); }
