// What the sample agent answers. It looks for words in the question; "everything" brings all cards and a long report, and
// "last year" an answer that fails halfway.
import type { ActionCard, CorvaneCard } from '#shared/service/growth/corvane.ts';
import { cardsOf, type KeptCorvane } from './sample-business.ts';

/** A part of an answer, in the order in which it is sent. */
export type Part = { activity: string } | { card: CorvaneCard } | { text: string } | { fails: string };

/**
 * The order of this table is the order of the answer, wherever the words stand in the question.
 * Patterns that are open at the end also take longer words, so "propos" finds "proposal", while
 * "page" has to stand as a whole word. None has the g flag, with which test() would remember a
 * position from one question to the next.
 */
const TOPICS: readonly {
  asked: RegExp;
  card: CorvaneCard['type'];
  activity: string;
  text: string | ((kept: KeptCorvane) => string);
}[] = [
  {
    asked: /\b(number|figure|funnel|week|reach)/i,
    card: 'numbers',
    activity: 'Counting this month’s visits…',
    text: 'Every seventh visitor starts a diary. The step that loses most is the **second week**: people water their plants, but stop writing it down.',
  },
  {
    asked: /\b(budget|cap|spen[dt]|money|cost)/i,
    card: 'budget',
    activity: 'Adding up what was spent…',
    // A function, because this text depends on the budget at the time of the question. Spending
    // exactly the cap still counts as being within it.
    text: ({ budget }) =>
      budget.spent > budget.monthlyCap
        ? 'This month has already cost more than the cap, so all ads rest until the next one.'
        : 'We are within the cap, and stay there: I stop the ads before they cost more.',
  },
  {
    asked: /\bads?\b/i,
    card: 'ads',
    activity: 'Reading the ads…',
    text: 'Two ads are running. The one about gifts rests.',
  },
  {
    asked: /\bpage\b/i,
    card: 'page',
    activity: 'Writing the page…',
    text: 'The page says the same as the ad in its first line, so nobody wonders where they are.',
  },
  {
    asked: /\b(test|headline|compare)/i,
    card: 'test',
    activity: 'Comparing both headlines…',
    text: 'The plain headline is ahead. I would wait for another **300 visits** before we believe it.',
  },
  {
    asked: /\b(connect|account)/i,
    card: 'connect',
    activity: 'Looking at the accounts…',
    text: 'Choose the account that I should work with. I read it, and change nothing outside your cap.',
  },
  {
    asked: /\b(propos|idea|chang|action|improve|should)/i,
    card: 'action',
    activity: 'Looking for what costs too much…',
    text: 'This would save the most for the least work.',
  },
];

const PLAIN =
  'I look after the ads of this business. Ask me about:\n\n- the numbers, the budget or the cap\n- the ads, the page or the test\n- the accounts\n- what I would change';

/**
 * The checks go from the narrowest to the widest, and the first that fits ends the search: a
 * decision, then "last year", then the topics, then the plain hint.
 */
export function answerTo(question: string, kept: KeptCorvane): Part[] {
  const cards = cardsOf(kept);
  const decided = decidedIn(question, cards.action as ActionCard);
  if (decided)
    return [
      { activity: 'Telling the ad account…' },
      { card: decided },
      {
        text:
          decided.status === 'applied'
            ? 'Done. Its money goes to the ad about yellow leaves from now on.'
            : 'It is as it was before.',
      },
    ];
  // This stands before the topics, or "What did last year cost?" would bring the budget card. The
  // failure is the last part, after a text that breaks off in mid-sentence.
  if (/\blast year\b/i.test(question))
    return [
      { activity: 'Reading last year’s figures…' },
      { text: 'Last year began slowly: in January, 94 people visited the page, and' },
      { fails: 'ad-account' },
    ];
  const wantsAll = /\beverything\b/i.test(question);
  const topics = TOPICS.filter(({ asked }) => wantsAll || asked.test(question));
  if (topics.length === 0) return [{ text: PLAIN }];
  // Activities and cards come in pairs, and the texts are joined into one part at the end, so two
  // topics make five parts.
  return [
    ...topics.flatMap(({ activity, card }) => [{ activity }, { card: cards[card] }]),
    {
      text:
        topics.map(({ text }) => (typeof text === 'string' ? text : text(kept))).join('\n\n') +
        (wantsAll ? longReport() : ''),
    },
  ];
}

/** Null where the question decides about no action. */
function decidedIn(question: string, action: ActionCard): ActionCard | null {
  // What counts is the beginning: "Undo that" decides, "Please undo that" doesn't. The word
  // boundary keeps "Yesterday" from being taken for a yes.
  const status = /^(?:do it|yes)\b/i.test(question) ? 'applied' : /^undo\b/i.test(question) ? 'undone' : null;
  // The copy leaves the given card as it was.
  return status && { ...action, status };
}

const WEEKS = 48;

/** About 20,000 characters, with everything in them that an answer can have. */
function longReport(): string {
  const weeks = Array.from({ length: WEEKS }, (_, at) => {
    // Worked out from the index and not drawn at random, so the report comes out the same each
    // time. Visits lie between 180 and 274: index 0 gives 180, index 1 gives 217, and index 3
    // wraps round to 196.
    const visited = 180 + ((at * 37) % 95);
    // The rate runs from 11 to 15 percent. At index 1 it is 13 percent of 217, which is 28.21 and
    // becomes 28.
    const started = Math.round(visited * (0.11 + ((at * 7) % 5) / 100));
    const spent = (visited * 0.31).toFixed(2);
    // The second number of a pair is what the rounded first one leaves over, so that pairs add up:
    // 20 diaries split into 14 and 6, 180 visits into 144 and 36. The lines below start at the
    // margin because an indentation would become part of the Markdown.
    return `### Week ${WEEKS - at}

**${visited} people** visited the page and ${started} of them started a diary, for $${spent} in all. ${REMARKS[at % REMARKS.length]}

- “Yellow leaves” brought ${Math.round(started * 0.7)} diaries.
- “Plant gifts” brought ${started - Math.round(started * 0.7)}, at *three to four times* the price.

| Device | Visited | Started |
|---|---|---|
| Telephones | ${Math.round(visited * 0.8)} | ${Math.round(started * 0.74)} |
| Computers | ${visited - Math.round(visited * 0.8)} | ${started - Math.round(started * 0.74)} |`;
  });
  // The report is appended directly to the last topic's text, so it needs the blank lines in front
  // to begin a new section.
  return `\n\n## Week by week\n\nThe newest comes first. How a price is worked out: \`spent / started\`.\n\n${weeks.join('\n\n')}`;
}

/**
 * Taken in turn by index, so weeks 48 and 44 have the same remark.
 */
const REMARKS = [
  'Rain kept people at home, where their plants are. The evenings were the strongest part, and Sunday was better than Monday for the first time.',
  'It was the week of the spring holidays. Fewer people searched, but those who did stayed longer and read to the end of the page.',
  'A newspaper had written about dry summers. Most of those who came from there looked around and left, so the rate is lower than it seems.',
  'Nothing was changed. This is what an ordinary week looks like, and the one to compare the others with.',
];
