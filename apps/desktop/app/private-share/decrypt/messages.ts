// What a screen and the worker that opens its sealed streams say to each other.
import type { EntryRecord } from '#shared/crypto/stream/format.ts';
import type { FrameErrorCode } from '#shared/crypto/stream/frame-error.ts';
import type { FrameReadResult, StreamHeader } from '#shared/crypto/stream/frame-reader.ts';

/** From the screen: the key first, then the stream's parts in order, then its end. */
export type DecryptRequest =
  | { t: 'warm'; impl?: string }
  | { t: 'abort' }
  | {
      t: 'key';
      key: Uint8Array;
      /** The stream is kept as it comes and opened at its end. */
      spill?: boolean;
      /** How much plaintext is shown before it is proven. */
      progressiveBytes?: number;
    }
  | { t: 'part' /** Counted from 0. */; seq: number; buf: ArrayBuffer }
  | { t: 'end' };

export type DecryptWorkerMessage =
  | { t: 'warm-ready' }
  | { t: 'header'; header: StreamHeader; version: 1 | 2 }
  | { t: 'frame'; entry: number; offset: number; buf: ArrayBuffer; off: number; len: number }
  | { t: 'consumed'; seq: number; bytesIn: number }
  /** Comes before the file does, so that the screen can remove it when the worker can't. */
  | { t: 'temp'; name: string }
  | {
      t: 'done';
      result: FrameReadResult;
      storage: { entry: number; kind: 'opfs'; name: string }[];
      buffers: { entry: number; buf: ArrayBuffer }[];
      ms: { decrypt: number; hash: number };
    }
  | { t: 'error'; code: FrameErrorCode | 'aborted' | 'internal' };

export type { EntryRecord, FrameReadResult };
