import type { AnswerPlaintext } from './offers.ts';

/** A file that has arrived and was opened here, or one of the person's own that was offered. */
export interface ReceivedFile {
  /** "cand:" and the ref for one of the person's own. */
  deliveryId: string;
  askId: string;
  /** Whose device has sealed it, where a computer has received it. */
  from?: string;
  name: string;
  type: string;
  sizeBytes: number;
  /** Where the computer has put it; null in a browser. */
  savedPath: string | null;
  /** Nobody asked for it at this computer: it stays out of the downloads until the person saves or opens it. */
  isHeld?: true;
  receivedAt: string;
  /** An object address of the bytes. Whoever made it releases it. */
  url: string | null;
  /** A browser can show this type. */
  canOpen: boolean;
  /** Of an entry in a set, with its place there. */
  role?: string;
  index?: number;
  /** The verified bytes, without a request. */
  bytes?: () => Promise<Uint8Array<ArrayBuffer>>;
  /** One of several alternatives, of which one is to be kept. */
  isOption?: true;
  /** The files of a set. */
  entries?: ReceivedFile[];
  /** How long it took, in milliseconds. */
  timings?: { firstFrameMs: number | null; totalMs: number };
  /** A value was delivered in place of a file. */
  answer?: AnswerPlaintext;
}
