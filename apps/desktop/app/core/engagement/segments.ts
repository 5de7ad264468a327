// Where people spend their time in the app. Each place that is open is a segment: how long it was seen, how long
// somebody was active there, and how much was edited. Nothing here knows what they read or write.
import {
  burstProperties,
  countChange,
  countKind,
  countUndo,
  type EditBurst,
  type ElementChange,
  newBurst,
} from './edit-burst.ts';
import { report } from './report.ts';

export interface EngagementSegment {
  area: string;
  mode: string | null;
  pageId: string | null;
  dialog: string | null;
  /** In the editor: a document, a deck, a sheet or a page. */
  pageKind: string | null;
  entry: string | null;
  revisit: boolean | null;
  seq: number;
  startedAt: number;
  lastAccrualAt: number;
  lastPulseAt: number;
  msVisible: number;
  msActive: number;
  msGen: number;
  pulses: number;
  edits: number;
  clockJump: boolean;
  burst: EditBurst;
}

/** What else tells one place from another, and how the person came there. */
export type PlaceDetails = Partial<Pick<EngagementSegment, 'mode' | 'pageId' | 'dialog' | 'entry' | 'revisit'>>;

export type EndReason = 'area' | 'mode' | 'file' | 'cap' | 'hidden';

declare global {
  interface Window {
    __TEST_EDIT_BURST__?: typeof __peekBurstForTest;
  }
}

export const TICK_MS = 5000;
/** A tick that comes so many times later means that the clock was set, or the computer slept. */
export const CLOCK_JUMP_FACTOR = 6;
/** How long somebody counts as active after they did something. */
export const GRACE_MS = 15_000;
export const VISIBLE_CAP_MS = 30 * 60 * 1000;

/** The person is at this place now. The place that is open already goes on. */
export function enterSegment(area: string, details: PlaceDetails = {}): void {
  install();
  const place = { area, mode: null, pageId: null, dialog: null, ...withoutGaps(details) };
  if (!isShown) {
    hiddenPlace = place;
    return;
  }
  if (open) {
    const { mode, pageId, dialog } = place;
    if (open.area !== area) closeSegment('area');
    else if (open.mode !== mode) closeSegment('mode');
    else if (open.pageId !== pageId || open.dialog !== dialog) closeSegment('file');
    else return;
  }
  openSegment(place);
}

/** What the editor shows. It may be known only after the place was entered. */
export function setPageKind(kind: string | null): void {
  pageKind = kind;
  if (open?.area !== 'editor' || !kind || kind === open.pageKind) return;
  if (open.pageKind) reopen('file');
  else open.pageKind = kind;
}

/** An AI begins to write on the page, or has ended. */
export function setGenerationWriting(isNowWriting: boolean): void {
  if (isNowWriting === isWriting) return;
  if (open) accrue(open);
  isWriting = isNowWriting;
  if (!isWriting) generationEndedAt = nowMs();
}

export function noteEditKind(kind: string): void {
  if (!open) return;
  open.edits++;
  countKind(open.burst, kind, nowMs());
}

export function noteElementChanged(change: ElementChange): void {
  if (!open) return;
  countChange(open.burst, change);
  pulse();
}

export function noteUndo({ ai, depth }: { ai: boolean; depth: number }): void {
  if (open) countUndo(open.burst, ai, depth);
}

export function noteAiEdit(): void {
  if (open) open.burst.aiEdits++;
}

export function noteElementsOnPage(count: number): void {
  if (open) open.burst.elementsOnPage = count;
}

/** The area that is open, for reports about it. */
export function currentArea(): string | null {
  return open?.area ?? hiddenPlace?.area ?? null;
}

/** What has been counted in the open segment; null without one. */
export function __peekBurstForTest() {
  if (!open) return null;
  const { interacted, pendingChange } = open.burst;
  return { ...burstOf(open), interacted, pendingChange };
}

type Place = { area: string } & PlaceDetails;

let open: EngagementSegment | null = null;
/** Where the person was when the page was hidden. */
let hiddenPlace: Place | null = null;
let pageKind: string | null = null;
let nextSeq = 1;
let isWriting = false;
let generationEndedAt: number | null = null;
let lastTickAt: number | null = null;
let isInstalled = false;
let isShown = true;

function install(): void {
  if (isInstalled) return;
  isInstalled = true;
  isShown = isVisible();
  document.addEventListener('visibilitychange', () => (isVisible() ? show() : hide()));
  // Before the listener that sends what waits.
  window.addEventListener('pagehide', hide, { capture: true });
  window.addEventListener('pageshow', show);
  for (const type of ['pointerdown', 'keydown', 'wheel', 'scroll']) {
    window.addEventListener(type, pulse, { capture: true, passive: true });
  }
  const ticker: unknown = setInterval(tick, TICK_MS);
  (ticker as { unref?: () => void }).unref?.();
  window.__TEST_EDIT_BURST__ = __peekBurstForTest;
}

/** Up to this moment, the page was seen. */
function hide(): void {
  if (open) hiddenPlace = placeOf(open);
  closeSegment('hidden');
  isShown = false;
}

function show(): void {
  if (isShown || !isVisible()) return;
  isShown = true;
  if (hiddenPlace) openSegment(hiddenPlace);
}

function openSegment({
  area,
  mode = null,
  pageId = null,
  dialog = null,
  entry = null,
  revisit = null,
}: Place): void {
  const now = nowMs();
  hiddenPlace = null;
  lastTickAt = Date.now();
  open = {
    area,
    mode,
    pageId,
    dialog,
    pageKind: area === 'editor' ? pageKind : null,
    entry,
    revisit,
    seq: nextSeq++,
    startedAt: now,
    lastAccrualAt: now,
    lastPulseAt: now,
    msVisible: 0,
    msActive: 0,
    msGen: 0,
    pulses: 0,
    edits: 0,
    clockJump: false,
    burst: newBurst(),
  };
}

function reopen(reason: EndReason): void {
  if (!open) return;
  const place = placeOf(open);
  closeSegment(reason);
  openSegment(place);
}

function placeOf({ area, mode, pageId, dialog }: EngagementSegment): Place {
  return { area, mode, pageId, dialog };
}

function closeSegment(endReason: EndReason): void {
  const segment = open;
  if (!segment) return;
  accrue(segment);
  open = null;
  if (segment.msVisible < 1000 && segment.pulses === 0 && segment.edits === 0) return;
  const { area, mode, dialog, pageId, pulses, edits, seq, entry, revisit, clockJump } = segment;
  const dwell = () => ({
    area,
    mode,
    dialog,
    pageKind: area === 'editor' ? segment.pageKind : null,
    msOpen: Math.round(nowMs() - segment.startedAt),
    msVisible: Math.round(segment.msVisible),
    msActive: Math.round(segment.msActive),
    msGen: Math.round(segment.msGen),
    pulses,
    edits,
    endReason,
    seq,
    entry,
    revisit,
    clockJump,
  });
  report('app_dwell', '[engagement] emit failed', dwell, pageId);
  if (segment.burst.commits === 0) return;
  report('edit_burst', '[engagement] burst emit failed', () => burstOf(segment), pageId);
}

function burstOf({ seq, burst, startedAt }: EngagementSegment) {
  return { seq, ...burstProperties(burst, startedAt, msSinceGenFor(burst.firstEditAt)) };
}

/** Null when nothing had been generated before that edit. */
function msSinceGenFor(editAt: number | null): number | null {
  if (editAt === null || generationEndedAt === null || generationEndedAt > editAt) return null;
  return Math.round(editAt - generationEndedAt);
}

/** Adds the time since the last call. Hidden time never counts. */
function accrue(segment: EngagementSegment): void {
  const now = nowMs();
  const from = segment.lastAccrualAt;
  segment.lastAccrualAt = now;
  if (now <= from || !isShown) return;
  segment.msVisible += now - from;
  if (isWriting) segment.msGen += now - from;
  segment.msActive += Math.max(0, Math.min(now, segment.lastPulseAt + GRACE_MS) - from);
}

function tick(): void {
  if (!open) return;
  const now = Date.now();
  if (lastTickAt !== null && now - lastTickAt > TICK_MS * CLOCK_JUMP_FACTOR) open.clockJump = true;
  lastTickAt = now;
  accrue(open);
  if (open.msVisible >= VISIBLE_CAP_MS) reopen('cap');
}

/** One interaction. What follows within a second, as in scrolling, belongs to it. */
function pulse(): void {
  if (!open) return;
  const now = nowMs();
  if (open.pulses === 0 || now - open.lastPulseAt >= 1000) open.pulses++;
  open.lastPulseAt = now;
}

/** Goes on evenly, whatever happens to the computer's clock. */
function nowMs(): number {
  return performance.now();
}

function isVisible(): boolean {
  return document.visibilityState === 'visible';
}

function withoutGaps(details: PlaceDetails): PlaceDetails {
  return Object.fromEntries(Object.entries(details).filter(([, value]) => value !== undefined));
}
