/**
 * The doc autocomplete of a frame: one instance, whose parts are functions over this one state. Each part fills in its
 * operations at the start (`installAsking`, `installGhost`, `installHints`, `installBoxes`) and reaches the others through
 * the instance, so that no file imports another in a circle.
 */
import type { SuggestionLine } from '#shared/page/suggestion/lines.ts';
import type { WordModel } from '../lexicon/word-model.ts';
import type { PageEntry } from '../reading/page-entries.ts';
import type { TableCellContext } from '../reading/table-cell.ts';

export type Surface = 'doc' | 'deck' | 'page';

/** What the instance asks of the frame around it. */
export interface DocAutocompleteHost {
  /** The text host that is being edited. */
  editingHost(): HTMLElement | null;
  /** Null where there are no suggestions. */
  surfaceOf(host: Element): Surface | null;
  /** Empty without a page of a workspace. */
  pagePath(): string;
  isComposing(): boolean;
  /** The language of the interface. */
  locale?(): string;
  /** Another tool holds the keyboard: nothing is shown and no key is taken. */
  keysElsewhere?(): boolean;
  /** Puts the caret there through the editing session. */
  editAt?(range: Range): boolean;
  toast(text: string): void;
  /** The four that tell the editing layer of what changed in the page. */
  boxesInserted(boxes: Element[]): void;
  blocksInserted(): void;
  styleChanged?(el: Element, previousStyle: string | null): void;
  pendingChanged?(): void;
  /** Begins the making of a placeholder that the person has just taken. */
  openPending?(block: HTMLElement): void;
  /** The person turned suggestions off. */
  preferenceChanged(enabled: boolean): void;
}

export interface CaretSpot {
  hostEl: HTMLElement;
  surface: Surface;
  /** The element that the caret is in: the entry's, else the block around the caret, or a table cell. */
  block: HTMLElement;
  r: Range;
  /** The block's text on both sides of the caret. */
  before: string;
  after: string;
  entries: PageEntry[];
  /** Of the caret's entry; -1 when there is none. */
  idx: number;
  cell?: TableCellContext;
}

/** What the writer knows of the page, named by every ask. */
export interface AutocompleteContext {
  id: string;
  page: string;
  headingEl: Element | null;
  blockEl: Element | null;
  title?: string;
  young?: string;
  at: number;
}

export interface AheadEntry {
  at: number;
  p: Promise<{ text: string; mode: string } | null>;
  ctl: AbortController | null;
}

/** How an ask came about. */
export interface AskMeta {
  forced?: boolean;
  gapAsk?: boolean;
  askedAt?: number;
  /** The person said in their own words what to write: that is answered also while suggestions are off. */
  asked?: boolean;
}

/** An ask whose answer may still show while the person types on. */
export interface LiveAsk {
  block: HTMLElement;
  before: string;
  /** The block's text before the caret when it was asked. */
  typed: string;
  /** What has come so far. */
  text: string;
  mode: string;
  done: boolean;
  fresh: boolean;
  at: number;
  ctl: AbortController;
  meta: AskMeta;
}

/** A suggestion that was offered and whose end is told once. */
export interface Offer {
  readonly id: number;
}

export interface GhostSuggestion {
  /** What is left of it, in suggestion markup. */
  text: string;
  block: HTMLElement;
  before: string;
  /** The block's text before the caret: while it reads so, the caret is at the spot. */
  typed: string;
  fresh: boolean;
  surface: Surface;
  mode: string;
  source: 'model' | 'local';
  /** The word that a local completion completes. */
  word?: string;
  rewrite?: { old: string };
  replaces?: { el: HTMLElement; old: string };
  live?: LiveAsk;
  at: number;
}

export interface AutocompleteState {
  /** False once the person turns suggestions off. */
  enabled: boolean;
  disabledReason?: 'user-off';
  /** Whether there is an AI to ask; without one only words are completed. */
  hasAi: boolean;
  /** The insert menu is open: only forced asks surface. */
  suppressed: boolean;
  /** The instance changes the page itself. */
  applying: boolean;

  ghost: GhostSuggestion | null;
  offer: Offer | null;
  /** The person typed through the suggestion since it was shown. */
  typedSinceShow: boolean;
  /** The last landing put an element's placeholder into the page. */
  insertedCard: boolean;
  /** Told every suggestion shown, for the time of a forced ask. */
  ghostListener: ((text: string) => void) | null;
  /** Suggestions of the model typed past in a row, and those left in each block. */
  ignoredStreak: number;
  ignoredInBlock: WeakMap<Element, number>;

  ctx: AutocompleteContext | null;
  ctxPending: Promise<AutocompleteContext | null> | null;
  live: LiveAsk[];
  quietUntil: number;
  quietBlock: Element | null;
  /** The times of Escape in the last two minutes. */
  escAt: number[];

  /** Asked before the person is there: the block that follows, and what follows the suggestion on screen. */
  ahead: Map<string, AheadEntry>;
  afterTake: Map<string, AheadEntry>;
  /** The text up to the end of what was taken last. */
  takenBefore: string | null;
  /** The next block is asked for as soon as the ask under way has ended. */
  aheadWanted: boolean;

  /** Kinds of elements that the person passed over, by page or section. */
  declined: Map<string, ReadonlySet<string>>;

  /** Null until the first input. */
  words: WordModel | null;
  /** Texts that the words are learnt from already. */
  learned: Set<string>;
  /** The words of the language, which count only as long as the page is written in it. */
  lexicon: WordModel | null;
  /** How many words the person has written here, and how many of them the language has. */
  heard: { all: number; known: number };
  /** Words that were typed past in the place that the key names. */
  rejected: Set<string>;
  rejectKey: string;

  backoffUntil: number;
  /** How long the person takes from key to key, in milliseconds. */
  typingGap: number;
  lastInputAt: number;
  lastInputDelete: boolean;
  inputSeq: number;

  /** Of the scheduled ask; 0 when there is none. */
  timer: number;
  inflight: AbortController | null;
  /** The block that the scheduled or running ask is for. */
  askedFor: Element | null;
  lastPrivateNotice: number;
  /** What the person has typed for Vyr into the page, and nothing has come of yet. The next ask box begins with it. */
  unanswered: string;
}

/** `asking/`: when to ask, what to ask, and what is learnt. */
export interface Asking {
  here(anywhere?: boolean): CaretSpot | null;
  /** The caret is still in the block, with exactly this text before it when it is given. */
  atSpot(block: Element, typed?: string): boolean;
  /** Asks after the pause that typing allows. */
  schedule(how?: { afterTake?: boolean; localShown?: boolean }): void;
  /** Ends what is scheduled or under way. */
  cancel(): void;
  paused(): boolean;
  /** What the suggestion that was just taken leads to. */
  markTaken(lines: readonly SuggestionLine[], taken: GhostSuggestion): void;
  forgetTaken(): void;
  aheadNow(): void;
  surfaceLive(): boolean;
  localSuggest(): boolean;
  reportOutcome(kinds: readonly string[], outcome: 'accepted' | 'passed' | 'dismissed'): void;
  noteDeclined(how: 'dismissed' | 'typed-past'): void;
  /** The kinds of elements that a suggestion offers. */
  offeredKinds(text: string): string[];
  aiFetch(url: string, options: RequestInit): Promise<Response>;
  recorder: Recorder;
  forceHere(onText: (text: string) => void, signal: AbortSignal, skip?: number): Promise<void>;
  askHere(instruction: string): Promise<void>;
  /** Asks for element ideas (`rank`) or one description, at the caret or in the place of a given block. */
  suggestElements(
    ask: ElementAsk,
    onText: (text: string) => void,
    signal: AbortSignal,
    place?: HTMLElement,
  ): Promise<void>;
}

export type ElementAsk = { rank: true; hint?: string } | { kind: string; source?: string; typed: string };

/** What is told of the offers, in counts and closed words. */
export interface Recorder {
  offer(
    flags: { forced?: boolean; rewrite?: boolean; gapAsk?: boolean; boxes?: boolean },
    surface: Surface,
    askedAt: number,
  ): Offer;
  settle(
    offer: Offer,
    outcome: 'accepted' | 'accepted_word' | 'dismissed' | 'left' | 'typed_past',
    details?: { chars?: number; how?: 'escape' | 'caret' | 'click' },
  ): void;
  /** A suggestion went away without any of these. */
  settleOtherwise(offer: Offer, caretMoved: boolean): void;
  localShown(): void;
  localAccepted(): void;
  offOffered(surface: Surface | null): void;
  turnedOff(surface: Surface | null): void;
  undo(): void;
  disarmUndo(): void;
}

/** `ghost/`: the suggestion on screen. */
export interface Ghost {
  show(shown: {
    block: HTMLElement;
    before: string;
    text: string;
    mode: string;
    source?: 'model' | 'local';
    word?: string;
    rewrite?: boolean;
    live?: LiveAsk;
    meta?: AskMeta & { carry?: Offer };
  }): boolean;
  /** Takes down everything that the instance shows. */
  hide(): void;
  /** Puts another rest into the suggestion on screen and draws it again with the next picture. */
  retext(text: string): void;
  redraw(): void;
  /** The same once a letter of it was typed. */
  redrawTyped(): void;
  /**
   * Answers false when the person typed past the suggestion: its offer is settled and it is gone. What that means for later
   * ones is counted by `asking`, which calls this.
   */
  typeThrough(event: InputEvent): boolean;
  dismiss(byEscape: boolean, how?: 'caret' | 'click'): void;
  acceptAll(): void;
  acceptSuggestionReplacing(prepare: () => void): boolean;
  placeElement(el: HTMLElement): boolean;
  /** Makes room below a line down to a point of the window, or takes it away. */
  makeRoom(block: HTMLElement, bottom: number | null, outside?: boolean): void;
  keyHint(className: string, key: string, withOptions?: boolean, acceptLabel?: string): HTMLElement;
  /** The same beside boxes on a slide. */
  boxKeyHint(key: string): HTMLElement;
}

/** `hints/`: what stands beside the ghost. */
export interface Hints {
  /** The hint of an empty line is brought up to date. */
  syncWait(): void;
  rewait(): void;
  removeWait(): void;
  declineWait(): void;
  /** The hint comes back once things are quiet. */
  deferWait(): void;
  openAskHere(): void;
  isAskBoxOpen(): boolean;
  isWaitShown(): boolean;
  emptyLineAtCaret(): HTMLElement | null;
  showWorking(block: HTMLElement): void;
  removeWorking(): void;
  /** Asks whether suggestions are to pause; with an anchor always, else once for a page. */
  offerOff(anchor?: DOMRect): void;
  removeOffOffer(): void;
  setOff(): void;
}

/** `boxes/`: boxes that are offered on a slide. */
export interface Boxes {
  /** The ask that goes to the writer after a heading; null where no boxes can follow. */
  boxesFor(spot: CaretSpot): { refs: string[]; slide: string; patterns: string } | null;
  /** Shows what has come of the answer so far. */
  showReply(spot: CaretSpot, reply: string, meta: AskMeta): void;
  isShown(): boolean;
  /** The block that they follow. */
  block(): Element | null;
  accept(): void;
  /** Ends them with one of the ways in which a suggestion ends. */
  settle(outcome: 'dismissed' | 'left' | 'typed_past', how?: 'escape' | 'caret' | 'click'): void;
}

export interface Autocomplete {
  readonly host: DocAutocompleteHost;
  readonly state: AutocompleteState;
  asking: Asking;
  ghost: Ghost;
  hints: Hints;
  boxes: Boxes;
}

/** What the rest of the frame asks of the instance. */
export interface DocAutocompleteApi {
  placeElement(el: HTMLElement): boolean;
  forceHere: Asking['forceHere'];
  askHere: Asking['askHere'];
  suggestElements: Asking['suggestElements'];
  acceptShown(): void;
  acceptShownReplacing(prepare: () => void): boolean;
  /** Takes down what is shown. */
  dismiss(): void;
  suppress(isOn: boolean): void;
  /** Whether there is an AI, and whether the person wants suggestions. */
  configure(choice: { enabled: boolean; hasAi: boolean }): void;
}

export function newState(): AutocompleteState {
  return {
    enabled: false,
    hasAi: false,
    suppressed: false,
    applying: false,
    ghost: null,
    offer: null,
    typedSinceShow: false,
    insertedCard: false,
    ghostListener: null,
    ignoredStreak: 0,
    ignoredInBlock: new WeakMap(),
    ctx: null,
    ctxPending: null,
    live: [],
    quietUntil: 0,
    quietBlock: null,
    escAt: [],
    ahead: new Map(),
    afterTake: new Map(),
    takenBefore: null,
    aheadWanted: false,
    declined: new Map(),
    words: null,
    learned: new Set(),
    lexicon: null,
    heard: { all: 0, known: 0 },
    rejected: new Set(),
    rejectKey: '',
    backoffUntil: 0,
    typingGap: 200,
    lastInputAt: 0,
    lastInputDelete: false,
    inputSeq: 0,
    timer: 0,
    inflight: null,
    askedFor: null,
    lastPrivateNotice: Number.NEGATIVE_INFINITY,
    unanswered: '',
  };
}
