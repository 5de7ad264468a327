/**
 * Every report about the page's content says which document it was made on, so that the shell can drop it when that
 * document has been replaced since.
 */
import { type FrameReportStamp, HOST_APPLIED_SEQ_KEY } from '#shared/frame/report-stamp.ts';

/** The stamp of a report made now, while `_editing` is being typed in, or nothing is. */
export function stampReport(_editing: Element | null): FrameReportStamp {
  return { collab: { frame, seen: Math.max(appliedSeq, hostAppliedSeq()), reportId: `${frame}:${++reports}` } };
}

const frame = `f${crypto.randomUUID()}`;
const appliedSeq = 0;
let reports = 0;

function hostAppliedSeq(): number {
  const seq: unknown = (window as unknown as Record<string, unknown>)[HOST_APPLIED_SEQ_KEY];
  return typeof seq === 'number' && Number.isFinite(seq) ? seq : 0;
}
