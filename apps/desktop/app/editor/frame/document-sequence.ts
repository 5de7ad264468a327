// Numbers the versions of the page that the shell pushes into its frame, and tells which of the frame's reports were
// written before it had seen the latest one.
import type { FrameDocMeta, FrameReportStamp } from '#shared/frame/report-stamp.ts';

export class FrameDocSeq {
  /** The last number handed out. */
  latest = 0;
  /** The last report that counted as current. */
  ack: string | null = null;
  /** The frame that reported last; each load of a frame is another one. */
  frame: string | null = null;
  /** What a newly loaded frame shows at least. */
  floor = 0;

  /** For the next document that is pushed. */
  next(): FrameDocMeta {
    return { seq: ++this.latest, ack: this.ack };
  }

  /** A report without a proper stamp counts as current. */
  noteReport(stamp?: Partial<FrameReportStamp['collab']> | null): 'current' | 'stale' {
    if (typeof stamp?.frame !== 'string' || typeof stamp.seen !== 'number') return 'current';
    if (stamp.frame !== this.frame) {
      this.frame = stamp.frame;
      this.floor = this.latest;
    }
    if (Math.max(stamp.seen, this.floor) < this.latest) return 'stale';
    if (typeof stamp.reportId === 'string') this.ack = stamp.reportId;
    return 'current';
  }
}
