// What people do with the offers of the editor's AI. They are counted for each visit that edits something, in the words of the census.
import type { EditorAiCensusRow } from '#shared/telemetry/editor-ai.ts';
import { chancesOf, pick } from '../chance-of.ts';
import { eventDays, inOrder } from '../event-days.ts';
import type { OfferCount } from '../product-events.ts';
import { doerOf, isSampled } from './doer.ts';
import { sessions } from './sessions.ts';

/**
 * Picks one offer for each session of the day in which something was edited, and turns it into
 * rows of counts. The first row says how often the offer was shown, and each further row takes its
 * number as a share of that. The rows of one visit have the same doer, moment and page kind, and
 * rows that come to nothing are left out before the day is put in order. PAGE_KINDS and OFFERS are
 * constants declared further down, so the callback mustn't run before the module has loaded.
 */
export const offers = eventDays<OfferCount>((day) =>
  inOrder(
    sessions.on(day).flatMap(({ id, person, at, endedAt, editedMs }) => {
      // The draws are taken from one series in a fixed order. A new draw put between them shifts
      // all that follow, and so changes the rows of every visit.
      const next = chancesOf('offers', id);
      if (editedMs === 0) return [];
      const pageKind = pick(PAGE_KINDS, next());
      const { feature, part, sub, shown, becomes } = pick(OFFERS, next());
      // From 1 to 9, so the row for being shown always survives the filter below.
      const most = 1 + Math.floor(next() * 9);
      const count = (action: string, n: number) => ({ feature, part, sub, action, n });
      // The draw added before rounding down settles the fraction by chance. With most = 5 and a
      // share of 0.27 it is 1.35 plus the draw: 2 from a draw of 0.65 on, otherwise 1. Plain
      // rounding down would make small shares vanish.
      const rows: EditorAiCensusRow[] = [
        count(shown, most),
        ...becomes.map(([action, share]) => count(action, Math.floor(most * share + next()))),
      ];
      // One moment within the visit for all its rows, so that they belong together.
      const time = Math.floor(at + next() * (endedAt - at));
      const about = { ...doerOf(person), at: time, pageKind, isSampled: isSampled(person) };
      return rows.filter(({ n }) => n > 0).map((row) => ({ ...about, ...row }));
    }),
  ),
);

const PAGE_KINDS = [
  ['doc', 41],
  ['slides', 26],
  ['page', 24],
  ['sheet', 9],
] as const;

/**
 * One kind of offer: the three words that name it in the census, and what may come of it.
 */
interface Offer {
  feature: string;
  part: string;
  sub: string;
  /** The word for having been offered. */
  shown: string;
  /**
   * Shares of the times it was shown, not weights for a pick. If empty, the offer gives just the
   * row for being shown.
   */
  becomes: readonly (readonly [action: string, share: number])[];
}

/**
 * These add up to 0.93, so a few of those shown have no outcome that is counted.
 */
const TYPED = [
  ['accepted', 0.27],
  ['accepted_word', 0.06],
  ['typed_past', 0.42],
  ['dismissed', 0.07],
  ['left', 0.1],
  ['undone', 0.01],
] as const;
/**
 * Every offer made here has the same TYPED outcomes. The one for 'word' spreads the result and
 * then puts its own list in their place.
 */
const typed = (part: string, sub = ''): Offer => ({
  feature: 'autocomplete',
  part,
  sub,
  shown: 'shown',
  becomes: TYPED,
});
const found = (part: string, sub: string): Offer => ({
  feature: 'page_intel',
  part,
  sub,
  shown: 'row_hovered',
  becomes: [['run', 0.34]],
});
const item = (part: string, sub = ''): Offer => ({
  feature: 'at_menu',
  part,
  sub,
  shown: 'listed',
  becomes: [['chosen', 0.19]],
});

/**
 * Each offer stands with its weight for the pick. The helpers above write the common shapes, and
 * what fits none of them is written out in full.
 */
const OFFERS: readonly (readonly [Offer, number])[] = [
  [typed('text'), 26],
  [{ ...typed('word'), becomes: [['accepted', 0.44]] }, 14],
  [typed('rewrite'), 6],
  [typed('gap'), 2],
  [typed('asked'), 2],
  [typed('box'), 2],
  [typed('element', 'photo'), 3],
  [typed('element', 'chart'), 2],
  [typed('element', 'diagram'), 1],
  [typed('element', 'interactive'), 1],
  [
    {
      feature: 'autocomplete',
      part: 'switch',
      sub: '',
      shown: 'off_offered',
      becomes: [['turned_off', 0.12]],
    },
    1,
  ],
  [
    {
      feature: 'page_intel',
      part: 'box',
      sub: '',
      shown: 'chip_shown',
      becomes: [
        ['sheet_opened', 0.31],
        ['sheet_closed', 0.29],
      ],
    },
    7,
  ],
  [{ feature: 'page_intel', part: 'issue', sub: '', shown: 'listed', becomes: [] }, 9],
  [{ feature: 'page_intel', part: 'change', sub: '', shown: 'listed', becomes: [] }, 5],
  [found('issue', 'arithmetic'), 2],
  [found('issue', 'dates'), 1],
  [found('issue', 'names'), 1],
  [found('change', 'sources'), 1],
  [{ feature: 'at_menu', part: 'menu', sub: 'slash', shown: 'opened', becomes: [] }, 5],
  [{ feature: 'at_menu', part: 'menu', sub: 'at', shown: 'opened', becomes: [] }, 3],
  [{ feature: 'at_menu', part: 'menu', sub: 'escape', shown: 'dismissed', becomes: [] }, 2],
  [item('block', 'table'), 3],
  [item('block', 'photo'), 3],
  [item('block', 'explainer'), 1],
  [item('create'), 2],
  [item('suggested'), 2],
  [item('source'), 1],
  [item('link'), 1],
  [item('media'), 1],
  [item('more'), 1],
  [{ feature: 'at_menu', part: 'ask', sub: '', shown: 'listed', becomes: [['asked', 0.08]] }, 2],
  [{ feature: 'page_intel', part: 'prompt', sub: '', shown: 'clicked', becomes: [['dismissed', 0.3]] }, 1],
];
