/**
 * Every report about the page's content says which document it was made on, so that the shell can drop it when that
 * document has been replaced since. Of each report the frame remembers what the element being typed in held, because
 * the shell names with each new document the last report that it took in. That goes for elements that the person has
 * left meanwhile, too.
 */
import {
  FRAME_APPLIED_SEQ_KEY,
  type FrameReportStamp,
  type FrameStanding,
  HOST_APPLIED_SEQ_KEY,
} from '#shared/frame/report-stamp.ts';
import { innerPieces, joinPieces, type Piece } from '../operations/inner-markup.ts';
import { followedPieces } from './followed-markup.ts';
import { innerPartlyReported, type KnownInner } from './partly-reported.ts';

/** The stamp of a report made now, while `editing` is being typed in, or nothing is. */
export function stampReport(editing: Element | null): FrameReportStamp {
  reportCounter++;
  if (editing) {
    const spell = spells.findLast(({ el }) => el === editing) ?? beginSpell(editing, null);
    logReport(spell, followedPieces(editing));
  }
  announced = null;
  return { collab: { ...frameStanding(), reportId: `${frame}:${reportCounter}` } };
}

/** Which load of the frame this is, and the last document, or operation on cells, that it has taken in. */
export function frameStanding(): FrameStanding {
  return { frame, seen: Math.max(appliedSeq, hostAppliedSeq()) };
}

/** Says which element the next report is about. Without it, a report is about everything that has changed. */
export function announceReport(elementId: string | null): void {
  announced = elementId;
}

/** The number of the last report. */
export function lastReport(): number {
  return reportCounter;
}

/** Whether the shell has taken in the report with that number, when `ack` is the last one that it took in. */
export function wasHeard(report: number, ack: string | null | undefined): boolean {
  return report <= numberOf(ack);
}

/** What the shell is known to hold of an element, when `ack` is the last report that it took in. */
export function hostKnownInner(el: Element, ack: string | null | undefined): string | null {
  return hostKnown(el, ack)?.inner ?? null;
}

/** The same, and whether the shell holds nothing beyond it. */
export function hostKnown(el: Element, ack: string | null | undefined): KnownInner | null {
  const heard = numberOf(ack);
  const own = spells.filter((spell) => spell.el === el);
  const spell = own.find((each) => goesBeyond(each, heard)) ?? own.at(-1);
  if (!spell) return null;
  const { reports, start } = spell;
  const report = reports.findLast(({ number }) => number <= heard);
  if (!report) return start && { inner: start(), exact: true };
  const after = joinPieces(report.inner);
  const together = reports.filter(({ turn }) => turn === report.turn);
  const taken = together.slice(0, together.indexOf(report) + 1);
  const pending = together.slice(taken.length);
  const about = (some: readonly Report[]) => some.map(({ subject }) => subject).filter((id) => id !== null);
  if (!about(pending).length) return { inner: after, exact: true };
  const earlier = reports[reports.indexOf(together[0]!) - 1];
  const before = earlier ? joinPieces(earlier.inner) : start?.();
  if (before === undefined) return null;
  const { inner, exact } = innerPartlyReported(before, after, about(taken), about(pending));
  return { inner, exact: exact && about(taken).length === taken.length };
}

/** The elements that were typed in, and of which the shell has dropped a report. */
export function unheardElements(ack: string | null | undefined): Element[] {
  const heard = numberOf(ack);
  return [...new Set(spells.filter((spell) => goesBeyond(spell, heard)).map(({ el }) => el))];
}

/** From here on, what is reported about the element is measured against what it holds now. */
export function beginReportLog(el: Element): void {
  const pieces = followedPieces(el);
  beginSpell(el, () => joinPieces(pieces));
}

/** The last report was about this element, which nobody types in; the shell held `inner` of it until then. */
export function noteReportedAgain(el: Element, inner: string): void {
  logReport(
    beginSpell(el, () => inner),
    innerPieces(el),
  );
}

/** The frame shows this document now; reports made before tell nothing about it. */
export function noteDocumentApplied(
  seq: number | undefined,
  kept: { el: Element; inner: string } | null,
): void {
  if (typeof seq === 'number') appliedSeq = seq;
  generation++;
  spells = [];
  if (kept) beginSpell(kept.el, () => kept.inner);
  showAppliedSeq();
}

/** Others have changed cells of the page that is shown. What is reported from now on knows of them. */
export function noteCellsApplied(seq: number): void {
  appliedSeq = seq;
  generation++;
}

/** A shell that can reach into the frame sees by this that the frame takes documents in by itself. */
export function showAppliedSeq(): void {
  (window as unknown as Record<string, unknown>)[FRAME_APPLIED_SEQ_KEY] = appliedSeq;
}

/** How many documents, and operations on cells, of collaborators this frame has taken in. */
export function remoteGeneration(): number {
  return generation;
}

/** The time from opening an element for typing, or from the last document, until the person leaves it. */
interface Spell {
  el: Element;
  /** What it held at first; null when nobody has said. */
  start: (() => string) | null;
  reports: Report[];
}

interface Report {
  number: number;
  /** The same for reports made one right after the other. */
  turn: number;
  /** The element that it is about; null for everything that has changed. */
  subject: string | null;
  /** What the element held, in pieces that the reports share; joined only when somebody asks. */
  inner: readonly Piece[];
}

const REPORTS_KEPT = 50;
const SPELLS_KEPT = 20;

/** One id per load of the frame. */
const frame = `f${Date.now().toString(36)}${Math.random().toString(36).slice(2, 10)}`;

/** Since the last document, oldest first. */
let spells: Spell[] = [];
let reportCounter = 0;
let announced: string | null = null;
let appliedSeq = 0;
let generation = 0;

function beginSpell(el: Element, start: Spell['start']): Spell {
  const spell = { el, start, reports: [] };
  if (spells.push(spell) > SPELLS_KEPT) spells.shift();
  return spell;
}

function logReport({ reports }: Spell, inner: readonly Piece[]): void {
  reports.push({ number: reportCounter, turn: thisTurn(), subject: announced, inner });
  if (reports.length > REPORTS_KEPT) reports.shift();
}

function goesBeyond({ reports }: Spell, heard: number): boolean {
  return (reports.at(-1)?.number ?? 0) > heard;
}

/** 0 for none, and for a report of another load. */
function numberOf(reportId: string | null | undefined): number {
  return reportId?.startsWith(`${frame}:`) ? Number(reportId.slice(frame.length + 1)) : 0;
}

let turn = 0;
let turnRuns = false;

function thisTurn(): number {
  if (!turnRuns) {
    turnRuns = true;
    turn++;
    queueMicrotask(() => {
      turnRuns = false;
    });
  }
  return turn;
}

/** The shell writes this number when it has put a document into the frame itself. */
function hostAppliedSeq(): number {
  const seq: unknown = (window as unknown as Record<string, unknown>)[HOST_APPLIED_SEQ_KEY];
  return typeof seq === 'number' && Number.isFinite(seq) ? seq : 0;
}
