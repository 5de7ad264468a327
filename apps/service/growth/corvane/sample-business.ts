// The business whose ads the sample agent looks after: a diary for house plants. Its conversation has lasted for two days.
import type {
  ActionCard,
  AdsCard,
  BudgetCard,
  CorvaneCard,
  CorvaneMessage,
  CorvaneState,
  NumbersCard,
  PageCard,
  TestCard,
} from '#shared/service/growth/corvane.ts';
import { PLANT_PAGE } from './sample-page.ts';

/**
 * Builds the state that a new service begins with, and the cards that an answer can show.
 * `sampleBusiness` gives the figures, the connections and a conversation dated back from now;
 * `cardsOf` later makes one card of each type from the state as it then is. Figures come from that
 * state, whereas ads, page and test are fixed. Whether the proposed action has been carried out is
 * held nowhere but in the cards of the conversation.
 */
export interface KeptCorvane extends Omit<CorvaneState, 'isOwner'> {
  /** Whose business it is. */
  owner: string;
}

const DAY_MS = 24 * 60 * 60 * 1000;

export function sampleBusiness(owner: string, now = Date.now()): KeptCorvane {
  // Minutes are added after the days are taken off, so negative ones lie further back: `at(1,
  // -30)` is a day and a half hour ago, `at(0, -9)` nine minutes ago.
  const at = (daysAgo: number, minutes = 0): string =>
    new Date(now - daysAgo * DAY_MS + minutes * 60_000).toISOString();
  // `more` is spread last, so it replaces the defaults, as the morning message does with its kind
  // and its cards.
  const said = (
    id: string,
    createdAt: string,
    role: CorvaneMessage['role'],
    content: string,
    more: Partial<CorvaneMessage> = {},
  ): CorvaneMessage => ({ id, role, content, cards: [], status: 'done', kind: 'chat', createdAt, ...more });
  const business = { name: 'Potting Diary', monthlyCap: 900, currency: 'USD' };
  // The two networks add up to what is spent, 287.15 + 125.45 = 412.60, and the cap equals the one
  // in `business`. Whoever changes one of these figures has to change its counterpart.
  const kept: KeptCorvane = {
    owner,
    business,
    budget: { monthlyCap: 900, spent: 412.6, currency: 'USD', byNetwork: { google: 287.15, meta: 125.45 } },
    funnel: { visited: 2840, started: 412, saved: 236, week2: 61, week2Eligible: 158 },
    connections: {
      google: {
        status: 'connected',
        accountId: 'g-plants',
        accounts: [
          { id: 'g-plants', name: 'Potting Diary' },
          { id: 'g-shop', name: 'Potting Diary, seed shop' },
        ],
        syncedAt: at(0, -9),
      },
      meta: {
        status: 'choose',
        accountId: null,
        accounts: [
          { id: 'm-diary', name: 'Potting Diary' },
          { id: 'm-old', name: 'Plant club (closed)' },
        ],
        syncedAt: null,
      },
    },
    messages: [],
  };
  // Filled in afterwards because the first answer's card is made from the funnel and the budget of
  // `kept` itself.
  kept.messages = [
    said('first-question', at(1, -30), 'user', 'Who do we reach best?'),
    said(
      'first-answer',
      at(1, -29),
      'assistant',
      'People who have just **lost a plant**. They search for “yellow leaves”, and every fifth of them starts a diary. Those who look for a gift read the page and leave.',
      { cards: [numbersCard(kept)] },
    ),
    said(
      'morning',
      at(0, -60),
      'assistant',
      'A quiet night: $11.80 spent, six new diaries. One thing stands out.\n\n- “Yellow leaves” still brings people for **$1.90** each.\n- “Plant gifts” costs **$7.40** each, and nobody has come back in the second week.\n\nI would stop the second one and give its money to the first.',
      { kind: 'morning', cards: [ACTION] },
    ),
  ];
  return kept;
}

/**
 * This very object lies in the morning message, so changing it in place would change the
 * conversation, too. The "four times" of the reason matches that message: 7.40 against 1.90 is
 * about 3.9.
 */
export const ACTION: ActionCard = {
  type: 'action',
  id: 'pause-gifts',
  title: 'Pause “Plant gifts”',
  reason: 'It costs four times as much for each new diary, and none of them is kept for long.',
  network: 'google',
  status: 'proposed',
};

const ADS: AdsCard = {
  type: 'ads',
  id: 'running',
  ads: [
    {
      network: 'google',
      headline: 'Yellow leaves? It is the water',
      text: 'Write down each watering, and see what your plant is telling you.',
      countries: ['US', 'CA', 'GB'],
      isRunning: true,
    },
    {
      network: 'google',
      headline: 'A gift for people with plants',
      text: 'A diary that reminds them, so that you needn’t.',
      countries: ['US'],
      isRunning: false,
    },
    {
      network: 'meta',
      headline: 'She has had this fern for nine years',
      text: 'Ask her how. Or look into her diary.',
      countries: ['DE', 'AT', 'CH'],
      isRunning: true,
    },
  ],
};

const PAGE: PageCard = { type: 'page', slug: 'yellow-leaves', title: 'Yellow leaves', html: PLANT_PAGE };

/**
 * `isAhead` goes by the share that started, not by the visits: 131 of 640 is about 20%, 84 of 655
 * about 13%.
 */
const TEST: TestCard = {
  type: 'test',
  id: 'headline',
  title: 'Which headline brings more diaries?',
  status: 'running',
  variants: [
    { name: 'Yellow leaves? It is the water', visited: 640, started: 131, isAhead: true },
    { name: 'Never lose a plant again', visited: 655, started: 84, isAhead: false },
  ],
};

/**
 * Takes the funnel and the spending as they are at the call, both for the first answer and for
 * later cards.
 */
function numbersCard({ funnel, budget }: KeptCorvane): NumbersCard {
  const { spent, currency } = budget;
  return { type: 'numbers', id: 'month', title: 'This month', funnel, spent, currency };
}

/** As things stand now. */
export function cardsOf(kept: KeptCorvane): Record<CorvaneCard['type'], CorvaneCard> {
  const budget: BudgetCard = { type: 'budget', id: 'month', budget: kept.budget };
  return {
    numbers: numbersCard(kept),
    budget,
    action: { ...ACTION, status: statusOf(kept, ACTION.id!) },
    ads: ADS,
    page: PAGE,
    test: TEST,
    connect: { type: 'connect' },
  };
}

/** What was last said of an action. */
function statusOf({ messages }: KeptCorvane, id: string): ActionCard['status'] {
  // In the order of the conversation, so the last match is the newest. After the morning message
  // alone it says "proposed"; once an answer has brought the same card as "applied", that one
  // counts. With no such card the action is still only proposed.
  const cards = messages.flatMap((message) => message.cards);
  const last = cards.findLast((card) => card.type === 'action' && card.id === id) as ActionCard | undefined;
  return last?.status ?? 'proposed';
}
