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

/** The stamp of a report made now, while `editing` is being typed in, or nothing is. */
export function stampReport(editing: Element | null): FrameReportStamp {
  const id = `${frame}:${++reportCounter}`;
  reportsSinceApply.push({ id, turn: thisTurn(), el: editing, inner: editing && followedPieces(editing) });
  if (reportsSinceApply.length > REPORTS_KEPT) reportsSinceApply.shift();
  return { collab: { frame, seen: Math.max(appliedSeq, hostAppliedSeq()), reportId: id } };
}

/**
 * What the shell is known to hold of an element, when `ack` is the last report that it took in. Of several reports
 * made at once each tells a part of what had changed: until the last of them is taken in, only what stood there
 * before them is certain (`isPartlyReported`).
 */
export function hostKnownInner(el: Element, ack: string | null | undefined): string | null {
  let at = reportsSinceApply.findIndex(({ id }) => id === ack);
  if (isPartlyReported(ack)) {
    const { turn } = reportsSinceApply[at]!;
    while (reportsSinceApply[at]?.turn === turn) at--;
  }
  const report = reportsSinceApply[at];
  if (report?.el === el && report.inner) return joinPieces(report.inner);
  return innerAtApply?.el === el ? innerAtApply.inner() : null;
}

/** Whether the shell has taken in some, but not all, of what the frame reported in one go. */
export function isPartlyReported(ack: string | null | undefined): boolean {
  const at = reportsSinceApply.findIndex(({ id }) => id === ack);
  return at >= 0 && reportsSinceApply[at + 1]?.turn === reportsSinceApply[at]!.turn;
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
  el: Element | null;
  /** What the element held, in pieces that the reports share; joined only when somebody asks. */
  inner: readonly Piece[] | null;
}

const REPORTS_KEPT = 50;

/** One id per load of the frame. */
const frame = `f${Date.now().toString(36)}${Math.random().toString(36).slice(2, 10)}`;

const reportsSinceApply: Report[] = [];
let reportCounter = 0;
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
