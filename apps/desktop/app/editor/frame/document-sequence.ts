// Numbers the versions of the page that the shell pushes into its frame, and tells which of the frame's reports were
// written before it had seen the latest one. Cells that others have typed into a sheet are numbered in the same row: a page that is
// pushed later holds them.
import type { FrameDocMeta, FrameReportStamp } from '#shared/frame/report-stamp.ts';

export class FrameDocSeq {
  /** The last number handed out. */
  latest = 0;
  /** That of the last document. */
  page = 0;
  /** The last number that the frame knew of when it made its last report; all, when that didn't say. */
  seen = Number.POSITIVE_INFINITY;
  /** The last report that counted as current. */
  ack: string | null = null;
  /** The frame that reported last; each load of a frame is another one. */
  frame: string | null = null;
  /** What a newly loaded frame shows at least. */
  floor = 0;

  /** For the next document that is pushed. */
  next(): FrameDocMeta {
    const meta = this.nextCells();
    this.page = meta.seq;
    return meta;
  }

  /** For cells that others have changed. What the frame reports without knowing them is no less current. */
  nextCells(): FrameDocMeta {
    return { seq: ++this.latest, ack: this.ack };
  }

  /** A report without a proper stamp counts as current. */
  noteReport(stamp?: Partial<FrameReportStamp['collab']> | null): 'current' | 'stale' {
    this.seen = Number.POSITIVE_INFINITY;
    if (typeof stamp?.frame !== 'string' || typeof stamp.seen !== 'number') return 'current';
    this.seen = stamp.seen;
    if (stamp.frame !== this.frame) {
      this.frame = stamp.frame;
      this.floor = this.latest;
    }
    if (Math.max(stamp.seen, this.floor) < this.page) return 'stale';
    if (typeof stamp.reportId === 'string') this.ack = stamp.reportId;
    return 'current';
  }
}
