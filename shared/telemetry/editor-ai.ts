// What may be told about the AI aids of the editor: which aid, which kind of offer, what became of it. The page runtime
// and the shell let each event through here, so that no word of a page leaves with it.
import { UNKNOWN } from './labels.ts';

export const EDITOR_AI_FEATURES = ['autocomplete', 'page_intel', 'at_menu'] as const;

export const EDITOR_AI_KINDS = [
  'text',
  'word',
  'rewrite',
  'element',
  'box',
  'gap',
  'asked',
  'issue',
  'change',
  'create',
  'suggested',
  'ask',
  'source',
  'block',
  'media',
  'link',
  'more',
] as const;

/** What can be offered as a block. */
export const EDITOR_AI_BLOCKS = [
  'image',
  'photo',
  'video',
  'explainer',
  'narration',
  'table',
  'chart',
  'form',
  'quiz',
  'simulation',
  'game',
  'interactive',
  'heading',
  'list',
  'callout',
  'divider',
  'code',
  'other',
  'diagram',
  'drawing',
  'figure',
] as const;

/** What a check of the page can be about. */
export const EDITOR_AI_CATEGORIES = [
  'arithmetic',
  'same-fact',
  'words-figures',
  'dates',
  'counts',
  'references',
  'order',
  'languages',
  'names',
  'contact',
  'units',
  'answer-key',
  'facts',
  'sources',
  'page-check',
  'page-error',
  'value',
  'pairs',
  'other',
] as const;

export const EDITOR_AI_TRIGGERS = ['at', 'slash', 'plus'] as const;
export const EDITOR_AI_HOWS = ['escape', 'click', 'caret', 'blur', 'close', 'empty', 'navigate'] as const;
export const EDITOR_AI_ASKS = ['fixed', 'suggested'] as const;

export const EDITOR_AI_ACTIONS = [
  'shown',
  'accepted',
  'accepted_word',
  'dismissed',
  'typed_past',
  'left',
  'undone',
  'local_tally',
  'off_offered',
  'turned_off',
  'served',
  'chip_shown',
  'sheet_opened',
  'sheet_closed',
  'row_hovered',
  'run',
  'tab_ask',
  'clicked',
  'opened',
  'listed',
  'chosen',
  'asked',
] as const;

export type EditorAiBlock = (typeof EDITOR_AI_BLOCKS)[number];

/** The name of an element's kind, with where it comes from, among the blocks that may be told. */
export function blockFor(kind: string | undefined, source?: string): EditorAiBlock | undefined {
  if (!kind) return undefined;
  if (kind === 'image') return source === 'search' ? 'photo' : 'image';
  if (kind === 'video') return source === 'explainer' ? 'explainer' : 'video';
  if (kind === 'audio') return 'narration';
  if (kind === 'diagram') return source === 'blank' ? 'drawing' : 'diagram';
  if (kind === 'block') return 'interactive';
  const named = ['figure', 'table', 'chart', 'form', 'quiz', 'simulation', 'game'] as const;
  return named.find((one) => one === kind) ?? 'other';
}

/** Each label and the words that it can be. */
export const EDITOR_AI_LABELS = {
  feature: EDITOR_AI_FEATURES,
  action: EDITOR_AI_ACTIONS,
  kind: EDITOR_AI_KINDS,
  block: EDITOR_AI_BLOCKS,
  category: EDITOR_AI_CATEGORIES,
  trigger: EDITOR_AI_TRIGGERS,
  how: EDITOR_AI_HOWS,
  ask: EDITOR_AI_ASKS,
  surface: ['doc', 'slides', 'sheet', 'page', 'drawing'],
} as const satisfies Record<string, readonly string[]>;

/** Each number and the most that it can be. */
export const EDITOR_AI_NUMBERS = {
  shown: 10_000,
  accepted: 10_000,
  issues: 1000,
  changes: 1000,
  chars: 10_000,
  ms: 600_000,
  index: 100,
} as const;

export const EDITOR_AI_FLAGS = ['forced', 'rewrite', 'gapAsk', 'device'] as const;

/** Ties the events of one offer together. Hexadecimal digits, which no word is made of. */
export const EDITOR_AI_ID = /^[\da-f]{8,32}$/;

export type EditorAiProps = Record<string, string | number | boolean>;

/** Keeps known labels, capped numbers, yes or no, and an id. Nothing else gets through. */
export function gateEditorAiProps(given: Record<string, unknown>): EditorAiProps {
  const props: EditorAiProps = {};
  for (const [key, words] of Object.entries(EDITOR_AI_LABELS)) {
    const value = given[key];
    const isMissing = value === undefined || value === null;
    if (isMissing && key !== 'feature' && key !== 'action') continue;
    props[key] = (words as readonly unknown[]).includes(value) ? (value as string) : UNKNOWN;
  }
  for (const [key, most] of Object.entries(EDITOR_AI_NUMBERS)) {
    const value = given[key];
    if (value === undefined || value === null || value === '') continue;
    const number = numberOf(value);
    if (Number.isFinite(number)) props[key] = Math.min(most, Math.max(0, Math.round(number)));
  }
  for (const key of EDITOR_AI_FLAGS) {
    const value = given[key];
    if (typeof value === 'boolean') props[key] = value;
  }
  if (typeof given.id === 'string' && EDITOR_AI_ID.test(given.id)) props.id = given.id;
  return props;
}

/** How often something became of a kind of offer. */
export interface EditorAiCensusRow {
  feature: string;
  /** The kind of offer, or the control. */
  part: string;
  /** What was offered, or how; empty for none. */
  sub: string;
  action: string;
  n: number;
}

const MOST_OF_ONE = 100_000;

/** The most rows that go in one batch. */
export const EDITOR_AI_CENSUS_MAX_ROWS = 100;

/** Rows with the same key are one row. */
export function censusKey({ feature, part, sub, action }: EditorAiCensusRow): string {
  return [feature, part, sub, action].join('|');
}

/** The rows that one event counts in, given its gated properties. */
export function censusOf(props: Record<string, unknown>, count = 1): EditorAiCensusRow[] {
  const [feature, action] = [textOf(props.feature), textOf(props.action)];
  return partsOf(feature, action, props)
    .map(([part, sub, what = action, n = count]) => ({ feature, part, sub, action: what, n: Math.round(n) }))
    .filter(({ part, sub, n }) => n > 0 && CENSUS_PARTS.has(part) && CENSUS_SUBS.has(sub));
}

/** For whoever receives the rows: anybody can send one. */
export function isCensusRow(row: unknown): row is EditorAiCensusRow {
  const { feature, part, sub, action, n } = Object(row) as EditorAiCensusRow;
  const has = (words: readonly string[], word: string): boolean => words.includes(word);
  const isKnown = has(EDITOR_AI_FEATURES, feature) && has(EDITOR_AI_ACTIONS, action);
  return (
    isKnown &&
    CENSUS_PARTS.has(part) &&
    CENSUS_SUBS.has(sub) &&
    Number.isSafeInteger(n) &&
    n > 0 &&
    n <= MOST_OF_ONE
  );
}

/** Part, sub, and where they differ from the event's own: action and count. */
type Counted = [part: string, sub: string, action?: string, n?: number];

function partsOf(feature: string, action: string, props: Record<string, unknown>): Counted[] {
  const label = (key: string): string => textOf(props[key]);
  const number = (key: string): number => numberOf(props[key]) || 0;
  const item: Counted = [label('kind') || UNKNOWN, label('block')];
  switch (feature) {
    case 'autocomplete':
      if (action === 'local_tally') {
        return [
          ['word', '', 'shown', number('shown')],
          ['word', '', 'accepted', number('accepted')],
        ];
      }
      if (action === 'off_offered' || action === 'turned_off') return [['switch', '']];
      return [[label('kind') || 'text', label('block')]];
    case 'page_intel':
      if (action === 'sheet_opened') {
        return [
          ['box', ''],
          ['issue', '', 'listed', number('issues')],
          ['change', '', 'listed', number('changes')],
        ];
      }
      if (['served', 'chip_shown', 'sheet_closed'].includes(action)) return [['box', '']];
      if (action === 'row_hovered' || action === 'run') return [[item[0], label('category')]];
      return [['prompt', action === 'tab_ask' ? label('ask') : '']];
    case 'at_menu':
      if (action === 'opened') return [['menu', label('trigger')]];
      if (action === 'dismissed') return [['menu', label('how')]];
      return [action === 'asked' ? ['ask', ''] : item];
    default:
      return [];
  }
}

const CENSUS_PARTS: ReadonlySet<string> = new Set([
  ...EDITOR_AI_KINDS,
  'box',
  'prompt',
  'menu',
  'switch',
  UNKNOWN,
]);
const CENSUS_SUBS: ReadonlySet<string> = new Set([
  '',
  UNKNOWN,
  ...EDITOR_AI_BLOCKS,
  ...EDITOR_AI_CATEGORIES,
  ...EDITOR_AI_ASKS,
  ...EDITOR_AI_HOWS,
  ...EDITOR_AI_TRIGGERS,
]);

function textOf(value: unknown): string {
  return typeof value === 'string' ? value : '';
}

/** Not a number for anything but numbers and texts that read as one. */
function numberOf(value: unknown): number {
  return typeof value === 'number' || typeof value === 'string' ? Number(value) : Number.NaN;
}
