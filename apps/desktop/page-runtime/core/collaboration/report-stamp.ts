/**
 * Every report about the page's content says which document it was made on, so that the shell can drop it when that
 * document has been replaced since. Of each report the frame remembers what the element being typed in held, because
 * the shell names with each new document the last report that it took in.
 */
import {
  FRAME_APPLIED_SEQ_KEY,
  type FrameReportStamp,
  HOST_APPLIED_SEQ_KEY,
} from '#shared/frame/report-stamp.ts';
import { joinPieces, type Piece } from '../operations/inner-markup.ts';
import { followedPieces } from './followed-markup.ts';
import { innerPartlyReported, type KnownInner } from './partly-reported.ts';

/** The stamp of a report made now, while `editing` is being typed in, or nothing is. */
export function stampReport(editing: Element | null): FrameReportStamp {
  const id = `${frame}:${++reportCounter}`;
  const inner = editing && followedPieces(editing);
  reportsSinceApply.push({ id, turn: thisTurn(), subject: announced, el: editing, inner });
  announced = null;
  if (reportsSinceApply.length > REPORTS_KEPT) reportsSinceApply.shift();
  return { collab: { frame, seen: Math.max(appliedSeq, hostAppliedSeq()), reportId: id } };
}

/** Says which element the next report is about. Without it, a report is about everything that has changed. */
export function announceReport(elementId: string | null): void {
  announced = elementId;
}

/** What the shell is known to hold of an element, when `ack` is the last report that it took in. */
export function hostKnownInner(el: Element, ack: string | null | undefined): string | null {
  return hostKnown(el, ack)?.inner ?? null;
}

/** The same, and whether the shell holds nothing beyond it. */
export function hostKnown(el: Element, ack: string | null | undefined): KnownInner | null {
  const at = reportsSinceApply.findIndex(({ id }) => id === ack);
  const report = reportsSinceApply[at];
  if (!report) return innerAtApply?.el === el ? { inner: innerAtApply.inner(), exact: true } : null;
  if (report.el !== el || !report.inner) return null;
  const after = joinPieces(report.inner);
  const together = reportsSinceApply.filter(({ turn }) => turn === report.turn);
  const taken = together.slice(0, together.indexOf(report) + 1);
  const pending = together.slice(taken.length);
  const about = (reports: readonly Report[]) =>
    reports.map(({ subject }) => subject).filter((id) => id !== null);
  if (!about(pending).length) return { inner: after, exact: true };
  const earlier = reportsSinceApply[reportsSinceApply.indexOf(together[0]!) - 1];
  const before = earlier?.el === el && earlier.inner ? joinPieces(earlier.inner) : innerAtApply?.inner();
  if (before === undefined) return null;
  const { inner, exact } = innerPartlyReported(before, after, about(taken), about(pending));
  return { inner, exact: exact && about(taken).length === taken.length };
}

/** From here on, what is reported about the element is measured against what it holds now. */
export function beginReportLog(el: Element): void {
  const pieces = followedPieces(el);
  innerAtApply = { el, inner: () => joinPieces(pieces) };
  reportsSinceApply.length = 0;
}

/** The frame shows this document now; reports made before tell nothing about it. */
export function noteDocumentApplied(
  seq: number | undefined,
  kept: { el: Element; inner: string } | null,
): void {
  if (typeof seq === 'number') appliedSeq = seq;
  generation++;
  reportsSinceApply.length = 0;
  innerAtApply = kept && { el: kept.el, inner: () => kept.inner };
  showAppliedSeq();
}

/** A shell that can reach into the frame sees by this that the frame takes documents in by itself. */
export function showAppliedSeq(): void {
  (window as unknown as Record<string, unknown>)[FRAME_APPLIED_SEQ_KEY] = appliedSeq;
}

/** How many documents of collaborators this frame has taken in. */
export function remoteGeneration(): number {
  return generation;
}

interface Report {
  id: string;
  /** The same for reports made one right after the other. */
  turn: number;
  /** The element that it is about; null for everything that has changed. */
  subject: string | null;
  el: Element | null;
  /** What the element held, in pieces that the reports share; joined only when somebody asks. */
  inner: readonly Piece[] | null;
}

const REPORTS_KEPT = 50;

/** One id per load of the frame. */
const frame = `f${Date.now().toString(36)}${Math.random().toString(36).slice(2, 10)}`;

const reportsSinceApply: Report[] = [];
let reportCounter = 0;
let announced: string | null = null;
let appliedSeq = 0;
let generation = 0;
let innerAtApply: { el: Element; inner: () => string } | null = null;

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
