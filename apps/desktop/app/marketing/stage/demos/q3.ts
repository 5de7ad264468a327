// A report for the owners of a café, from its own figures.
import type { StageDemo } from '../steps.ts';
import { chatSteps, uploadSteps } from '../stretches.ts';
import { SALES, TOTAL } from './blocks.ts';
import { makeBlock, sumSales, writeOn } from './moves.ts';

export const Q3_SOURCE = 'Harbour Café — Q3 2026 sales';
export const Q3_FILE = `${Q3_SOURCE}.xlsx`;
/**
 * Its length counts: 74 characters are typed in 37 phases and 2800 ms, and a test holds it to
 * that.
 */
export const Q3_ASK = 'Create a Q3 results and Q4 plan report for the owners from our sales file.';

/**
 * Lists what the chat puts on the page. The chart is missing here, since makeBlock adds it at the
 * end.
 */
const PAGE = ['title', 'summary', 'sum', 'sales', 'plan', 'next'];
/**
 * Contains TOTAL, so that the link and the pointer "link:$438k" find their text in it.
 */
const SUM = `Sales came to ${TOTAL}. Online grew fastest.`;

/**
 * "sum" and "next" begin empty: the first is typed in, the second is filled by writeOn. The link
 * is set in the same step as the pointer to it, and only after the sentence is typed. The chart's
 * bars repeat column E of SALES, 192, 132 and 114, so both must change together.
 */
export const Q3: StageDemo = {
  id: 'q3',
  caps: ['Bring your own files', 'Say what you need', 'Work with the figures', 'Vyr writes on, Tab takes it'],
  blocks: [
    { id: 'title', kind: 'title', text: 'Q3 results and Q4 plan' },
    { id: 'summary', kind: 'heading', text: 'Summary' },
    { id: 'sum', kind: 'text', text: '' },
    SALES,
    { id: 'plan', kind: 'heading', text: 'Next steps' },
    { id: 'next', kind: 'item', text: '' },
    {
      id: 'chart',
      kind: 'chart',
      label: 'Sales by channel',
      bars: [
        ['Café', 192],
        ['Wholesale', 132],
        ['Online', 114],
      ],
    },
  ],
  steps: [
    ...uploadSteps(Q3_FILE, 0),
    ...chatSteps(1, Q3_ASK, PAGE, true, true),
    ...sumSales(2),
    { ms: 500, focus: 'title', caret: 'sum' },
    { ms: 500, type: { at: 'sum', text: SUM } },
    { ms: 800, caret: null, links: [TOTAL], cursor: `link:${TOTAL}` },
    { ms: 1300, flash: ['sum'] },
    { ms: 200, flash: [], cursor: null },
    ...writeOn('next', 'Offer the online shop to offices.', 3),
    ...makeBlock({ id: 'chart', kind: 'chart' }, 'next', [...PAGE, 'chart']),
    { ms: 2500 },
  ],
};
