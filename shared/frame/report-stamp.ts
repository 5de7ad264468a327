// What ties a frame's reports to the documents that the shell pushes into it, so that neither side acts on a
// version of the page that the other has replaced.
import type { KeptLetters } from '../text/kept-letters.ts';
import type { TextSplice } from '../text/text-merge.ts';

/** Travels with each "set-content", and with each "apply-remote-operation" that tells of cells. */
export interface FrameDocMeta {
  /** Grows by one with every document pushed into the frame, and with every operation on cells. */
  seq: number;
  /** The `reportId` of the last report that the shell took in. */
  ack?: string | null;
  /** Makes of the document's text the version before it. What both sides have started from. */
  toBefore?: TextSplice;
  /** The letters of that version that are still there. */
  kept?: readonly KeptLetters[];
  /** Nobody has typed what is new in it: the page's file says something else, as when a version is brought back. */
  isFromFile?: boolean;
}

export interface FrameStanding {
  /** One id per load of the frame. */
  frame: string;
  /** The last document, or operation on cells, that the frame has taken in. */
  seen: number;
}

/** Travels with each report about the page's content. */
export interface FrameReportStamp {
  collab: FrameStanding & { reportId: string };
}

/** Window property into which the shell writes the number of a document that it put into the frame itself. */
export const HOST_APPLIED_SEQ_KEY = '__lxHostAppliedSeq';

/** Window property into which the frame writes the number of the last document that it applied; 0 at its start. */
export const FRAME_APPLIED_SEQ_KEY = '__lxFrameAppliedSeq';
