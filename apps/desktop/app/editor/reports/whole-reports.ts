// Whether what a page tells has the fields that the screens draw. The page's own scripts can send anything, and a screen that finds
// nothing where a list should be takes the whole window with it, each time the page is opened.
import type { SheetChartEdit } from '#shared/charts/sheet/sheet-chart-spec.ts';
import type { CommonFormatting, ElementSelectionDTO } from '#shared/frame/element-selection.ts';
import type {
  CaretLook,
  DocCaretFormat,
  ElementLook,
  FormattingState,
} from '#shared/frame/formatting-state.ts';
import type { AiTarget, DeckState, FrameChannel } from '#shared/frame/frame-channels.ts';
import type { DeckMotionReport, MotionItem, SelectedBox } from '#shared/motion/deck-motion.ts';

/** What has no line here is kept by nobody who draws it. */
export function isWholeReport(channel: string, payload: unknown): boolean {
  return !Object.hasOwn(DRAWN, channel) || fits(payload, DRAWN[channel as FrameChannel]);
}

/** Whether a value has all that the example has, of the same kinds. A list is as its one example; a function judges by itself. */
function fits(value: unknown, example: unknown): boolean {
  if (typeof example === 'function') return example(value) === true;
  if (Array.isArray(example)) return Array.isArray(value) && value.every((one) => fits(one, example[0]));
  if (typeof example !== 'object' || example === null) return typeof value === typeof example;
  if (typeof value !== 'object' || value === null) return false;
  return Object.entries(example).every(([name, part]) => fits((value as Record<string, unknown>)[name], part));
}

const orNone = (example: unknown) => (value: unknown) =>
  value === undefined || value === null || fits(value, example);
const either = (one: unknown, other: unknown) => (value: unknown) => fits(value, one) || fits(value, other);

/** The fields that are always there, each with an example. Those that may be missing or null are judged apart. */
type Fields<T> = {
  [K in keyof T as undefined extends T[K] ? never : null extends T[K] ? never : K]: unknown;
} & {
  [K in keyof T]?: unknown;
};

const PLACE = { left: 0, top: 0, width: 0, height: 0 };
const ELEMENT = {
  tagName: '',
  cssSelector: '',
  boundingRect: PLACE,
  isStatic: true,
  attributes: {},
  outerHTML: '',
  veskaruneId: orNone(''),
  computedStyles: orNone({}),
  zOrder: orNone({}),
  docObject: orNone({ selector: '', flow: '' }),
  docInElement: orNone({ selector: '', kind: '' }),
  deckMotion: orNone({}),
  play: orNone({ selector: '' }),
} satisfies Fields<ElementSelectionDTO>;

const LOOK = {
  highlight: '',
  backgroundColor: '',
  borderColor: '',
  borderWidth: '',
  borderRadius: '',
} satisfies Fields<ElementLook>;
const CARET = {
  fontSize: '',
  fontFamily: '',
  color: '',
  fontWeight: '',
  fontStyle: '',
  textAlign: '',
} satisfies Fields<CaretLook>;
const IN_DOCUMENT = {
  block: '',
  list: orNone(''),
  fontFamily: '',
  fontSizePt: 0,
  align: '',
  lineSpacing: '',
  spaceBeforePt: 0,
  spaceAfterPt: 0,
  firstLine: '',
  color: '',
  highlight: '',
  // They are left out where they can't be read.
  keepNext: orNone(true),
  keepLines: orNone(true),
  indentLeftPt: orNone(0),
  indentRightPt: orNone(0),
  firstLinePt: orNone(0),
  border: orNone(''),
  bullet: orNone(''),
  listFormat: orNone(''),
  columns: orNone({ count: 0, gap: '' }),
  cell: orNone({ selector: '', borderColor: '' }),
} satisfies Fields<DocCaretFormat>;
const FORMATS = {
  bold: true,
  italic: true,
  underline: true,
  strikethrough: true,
  subscript: true,
  superscript: true,
  fontName: '',
  fontSize: '',
  foreColor: '',
  backColor: '',
  justifyLeft: true,
  justifyCenter: true,
  justifyRight: true,
  justifyFull: true,
  paintFormat: { mode: '' },
  doc: orNone(IN_DOCUMENT),
  paragraph: orNone({ border: {}, look: LOOK }),
  caret: orNone(CARET),
} satisfies Fields<FormattingState>;

const CHART = {
  selector: '',
  spec: { type: '', range: '', x: 0, series: [0], headers: true, title: '', legend: '' },
  columns: [{ offset: 0, letter: '', name: '' }],
} satisfies Fields<SheetChartEdit>;

const BOX = { elementId: '', label: '', kind: '', animated: true } satisfies Fields<SelectedBox>;
const MOVED = {
  id: '',
  elementId: '',
  stepIndex: 0,
  label: '',
  kind: '',
  effect: '',
  start: '',
  duration: 0,
  byParagraph: true,
  paragraphs: 0,
} satisfies Fields<MotionItem>;
const MOTION = {
  present: true,
  slideIndex: 0,
  slideId: '',
  slideCount: 0,
  slideIds: [''],
  playable: true,
  othersDiffer: true,
  items: [MOVED],
  selected: [BOX],
} satisfies Fields<DeckMotionReport>;

const AT = { mouseX: 0, mouseY: 0, textRect: orNone(PLACE), unionBoundingRect: orNone(PLACE) };
const DRAWN: Partial<Record<FrameChannel, unknown>> = {
  'element-selected': ELEMENT,
  'elements-selected': [ELEMENT],
  'elements-formatting': { values: {} } satisfies Partial<CommonFormatting>,
  'context-menu': either(
    { ...AT, multi: (value: unknown) => value === true, count: 0, elements: [ELEMENT] },
    { ...AT, ...ELEMENT, multi: (value: unknown) => !value, tableCell: orNone({ cellSelector: '' }) },
  ),
  'text-selection-changed': { selectedText: '', hasSelection: true },
  'formatting-state': FORMATS,
  'ai-target': orNone({ kind: '', label: '', tag: '', since: 0 } satisfies Fields<AiTarget>),
  'sheet-chart:edit': CHART,
  'deck:state': orNone({
    unit: '',
    navigator: '',
    paging: '',
    count: 0,
    active: 0,
  } satisfies Fields<DeckState>),
  'deck:motion': MOTION,
  'deck:counter': { text: '' },
};
