/**
 * The insert menu of a frame: one state, which its parts are functions over. They draw and close it through the state, so that
 * no file imports another in a circle.
 */
import type { EditorAiBlock } from '#shared/telemetry/editor-ai.ts';
import type { ToolPopover } from '../../core/tool-kit/tool-popover.ts';
import type { ElementAsk } from '../asking/state.ts';
import type { CreateRow } from './create-rows.ts';
import type { BlockIdea } from './ideas.ts';
import type { TriggerText } from './trigger.ts';

/** "label": the words of a shape in a drawing. */
export type MenuSurface = 'doc' | 'deck' | 'page' | 'label';

/** What the menu asks of the frame around it. It leaves out what it has no operation for. */
export interface InsertMenuHost {
  readOnly(): boolean;
  editingHost(): HTMLElement | null;
  /** Null where there is no menu. */
  surface(): MenuSurface | null;
  /** Empty without a page of a workspace. */
  pagePath(): string;
  /** Whether "/" opens the menu; "@" always does. */
  ownsSlash(): boolean;
  /** While it is on, Vyr offers nothing by itself. */
  suppress(isOn: boolean): void;
  menuOpen?(isOpen: boolean): void;

  /** "off" is shown, but can't be had here; what is missing is left out. */
  elements(): Readonly<Record<string, 'on' | 'off'>>;
  /** Makes the element where the caret is. */
  createElement(row: CreateRow, description: string, dataset?: string): void;
  askUnavailable?(kind: string, source?: string): void;
  hasBlock(name: string): boolean;
  runDocBlock(name: string): void;
  /** Puts a picture, a film or a sound where the caret is. */
  placeMedia(el: HTMLElement): void;
  /** Opens the shell's palette, which has more, with the query in its search. */
  openPalette?(query: string): void;

  suggestBlocks?(spot: Range, ask: ElementAsk, onText: OnText, signal: AbortSignal): Promise<void>;
  forceSuggestion?(onText: OnText, signal: AbortSignal, skip: number): Promise<void>;
  acceptSuggestion?(): void;
  /** `prepare` runs before the suggestion lands. */
  acceptSuggestionReplacing?(prepare: () => void): boolean;
  dropSuggestion?(): void;
  askHere?(text: string): Promise<void>;
  editAt?(range: Range): boolean;

  report(action: MenuAction, details: Record<string, string | number>): void;
}

export type OnText = (text: string) => void;
export type MenuAction = 'opened' | 'listed' | 'chosen' | 'asked' | 'dismissed';
export type CloseReason = 'close' | 'caret' | 'empty' | 'escape';

export interface InsertTrigger extends TriggerText {
  node: Text;
}

export interface MenuRow {
  el: HTMLElement;
  act(): void;
  /** Asks for more first, and answers whether it did. */
  asksFirst?(): boolean;
  /** Of a row that makes an element. */
  key?: string;
  create?: CreateRow;
  /** What is told when it is taken. */
  pick?: { kind: string; block?: EditorAiBlock };
}

export interface MediaItem {
  mediaType: string;
  url: string;
  title: string;
}

export interface PageItem {
  path: string;
  title: string;
}

/** What is on screen while the menu is open. */
export interface MenuView {
  popover: ToolPopover;
  /** Scrolls; the rows at the foot don't. */
  list: HTMLElement;
  foot: HTMLElement;
  /** Tells those who don't see it which row is active. */
  says: HTMLElement;
  isAbove?: boolean;
}

export interface Menu {
  readonly host: InsertMenuHost;
  view: MenuView | null;
  trigger: InsertTrigger | null;
  /** Where it was opened. While its own field has the keyboard, nobody writes there. */
  surface: MenuSurface | null;
  /** Of a menu that was opened without a trigger. */
  openCaret: Range | null;
  /** What such a menu was opened for, as if it had been typed. */
  openQuery: string;
  rows: MenuRow[];
  /** Their elements are kept from one drawing to the next. */
  made: Map<string, HTMLElement>;
  /** -1: Enter belongs to the text. */
  active: number;
  /** The person has moved the active row. */
  moved: boolean;
  opening: { listed: Set<string>; openedAt: number; ended: boolean } | null;

  found: (MediaItem | PageItem)[];
  fetchedFor: string;
  sources: AbortController | null;
  /** Settles when what is being looked for is listed, or won't be. */
  searching: Promise<void> | null;
  /** Enter was pressed meanwhile: takes the row that is active now. */
  takeEntered: (() => void) | null;

  ranking: 'idle' | 'waiting' | 'shown';
  /** The query that the ranking was asked with. */
  hint: string;
  ideas: BlockIdea[];
  /** Those whose rows come first. */
  ranked: BlockIdea[];
  /** The keys of the rows that the ideas speak for. */
  ideaKeys: (string | undefined)[];
  rankAsk: AbortController | null;
  rankTimer: Timer;
  againTimer: Timer;
  /** By the keys of rows. */
  subs: Map<string, string>;
  datasets: Map<string, string>;
  /** Whose table the person is choosing. */
  datasetPick: CreateRow | null;
  descFor: string | null;
  descAsk: AbortController | null;
  descTimer: Timer;

  sugg: { state: 'waiting' | 'shown' | 'none'; text: string } | null;
  /** It lands in the place of the trigger. */
  suggAtTrigger: boolean;
  suggAsk: AbortController | null;
  askRow: { el: HTMLElement; field: HTMLInputElement } | null;

  /** Draws the rows anew; without any, the menu closes. */
  render(): void;
  close(how?: CloseReason): void;
  setActive(index: number, how?: 'keys' | 'pointer'): void;
}

export type Timer = ReturnType<typeof setTimeout> | undefined;

export function newMenu(host: InsertMenuHost): Menu {
  return {
    host,
    ...closedMenu(),
    render: () => {},
    close: () => {},
    setActive: () => {},
  };
}

/** Every opening starts afresh. */
export function closedMenu(): Omit<Menu, 'host' | 'render' | 'close' | 'setActive'> {
  return {
    view: null,
    trigger: null,
    surface: null,
    openCaret: null,
    openQuery: '',
    rows: [],
    made: new Map(),
    active: -1,
    moved: false,
    opening: null,
    found: [],
    fetchedFor: '',
    sources: null,
    searching: null,
    takeEntered: null,
    ranking: 'idle',
    hint: '',
    ideas: [],
    ranked: [],
    ideaKeys: [],
    rankAsk: null,
    rankTimer: undefined,
    againTimer: undefined,
    subs: new Map(),
    datasets: new Map(),
    datasetPick: null,
    descFor: null,
    descAsk: null,
    descTimer: undefined,
    sugg: null,
    suggAtTrigger: false,
    suggAsk: null,
    askRow: null,
  };
}

export function queryOf({ trigger, openQuery }: Menu): string {
  return trigger?.query ?? openQuery;
}

/** Where something is asked for: at the trigger, else where the caret was. */
export function askSpot({ trigger, openCaret }: Menu): Range | null {
  if (!trigger?.node.isConnected) return openCaret;
  const spot = document.createRange();
  spot.setStart(trigger.node, Math.min(trigger.at, trigger.node.length));
  return spot;
}
