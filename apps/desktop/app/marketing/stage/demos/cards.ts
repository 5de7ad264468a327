// Short scripts, each of one thing that a page can do.
import type { StageBlock, StageDemo, StageStep } from '../steps.ts';
import { GAME, INVITATION, LONGER_TERM, SALES, TERM, TOTAL } from './blocks.ts';
import { LONGER } from './contract.ts';
import { askForChange, sumSales, writeOn } from './moves.ts';
import { AMARA, GUESTS } from './people.ts';

/**
 * Stands above the cards because they call it while the module loads. The fixed id is enough, as
 * each card has one title.
 */
const TITLE = (text: string): StageBlock => ({ id: 'title', kind: 'title', text });

export const VYR_CARDS = {
  write: card(
    'write',
    'Vyr writes on, Tab takes it',
    [
      TITLE('Coffee machine: safety'),
      { id: 'first', kind: 'item', text: 'Let out some steam first.' },
      { id: 'then', kind: 'item', text: '' },
    ],
    [...writeOn('then', 'Wipe the nozzle.'), { ms: 2000 }],
  ),
  change: card(
    'change',
    'Change it with a word',
    [TITLE('Supply contract'), { id: 'term', kind: 'text', text: TERM }],
    [...askForChange('term', LONGER, LONGER_TERM), { ms: 2000 }],
  ),
} satisfies Record<string, StageDemo>;

/**
 * Says $428k where the table's total is $438k, and that gap is what the script points out.
 */
const WRONG = 'Sales came to $428k. Online grew fastest.';

/**
 * The issue has its $438k written out, so it must change along with TOTAL. The link comes in the
 * last step, after `set` has put TOTAL into the sentence; WRONG holds no such text to underline.
 */
export const CARD_CHECKS = card(
  'checks',
  'Vyr finds what doesn’t add up',
  [TITLE('Q3 results and Q4 plan'), { id: 'sum', kind: 'text', text: WRONG }, SALES],
  [
    { ms: 1600, focus: 'sales', filled: ['E2', 'E3', 'E4', 'E5'] },
    { ms: 1200, sheet: true, issues: ['The table says $438k.'], flash: ['sum'] },
    { ms: 700, cursor: 'apply' },
    { ms: 1200, click: true, applied: 1, set: { sum: `Sales came to ${TOTAL}. Online grew fastest.` } },
    { ms: 2200, sheet: false, flash: [], cursor: null, links: [TOTAL] },
  ],
);

/**
 * `begin` puts table 1 into the opening step. The steps go on to 2 and 3 and set it back to 0
 * before sumSales starts.
 */
export const CARD_DATA = card(
  'data',
  'Work with the figures',
  [TITLE('Q3 results and Q4 plan'), SALES],
  [{ ms: 300, table: 2 }, { ms: 300, table: 3 }, { ms: 700, table: 0 }, ...sumSales(), { ms: 1800 }],
  { table: 1 },
);

/**
 * phoneAns counts from 1, so 1 is "Yes", the same answer that the first row of GUESTS then shows.
 */
export const CARD_FORM = card(
  'form',
  'People answer on their phones',
  [TITLE('Our team evening'), INVITATION],
  [
    { ms: 900, published: true, phone: true },
    { ms: 400, type: { at: 'phone', text: AMARA } },
    { ms: 700, phoneAns: 1 },
    { ms: 1500, phoneSent: true },
    { ms: 3000, phone: false, scene: 'responses', responses: GUESTS },
  ],
);

/**
 * `chip` counts from 1 while a round's `right` counts from 0: right 1, 2, 0 becomes chip 2, 3, 1.
 */
export const CARD_GAME = card(
  'game',
  'Games',
  [TITLE('Our team evening'), GAME],
  [
    { ms: 900 },
    { ms: 900, game: 1, chip: 2 },
    { ms: 900, game: 2, chip: 3 },
    { ms: 900, game: 3, chip: 1 },
    { ms: 3000, board: true },
  ],
);

/** It begins on the page, with all of its blocks. */
function card(
  id: string,
  cap: string,
  blocks: readonly StageBlock[],
  steps: readonly StageStep[],
  begin: Partial<StageStep> = {},
): StageDemo {
  // Every block is on show from the start, so a card's steps need no `shown` of their own.
  const show = blocks.map((block) => block.id);
  // `begin` is spread last, so its fields win over the defaults of the opening step.
  return { id, caps: [cap], blocks, steps: [{ ms: 500, cap: 0, scene: 'editor', show, ...begin }, ...steps] };
}
