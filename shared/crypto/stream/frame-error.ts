// What can be wrong with a sealed stream. Callers look at the code alone.

export type FrameErrorCode =
  | 'bad-header'
  | 'out-of-order'
  | 'size-changed'
  | 'bad-padding'
  | 'hash-mismatch'
  | 'size-mismatch'
  | 'missing-final'
  | 'trailing-bytes'
  | 'not-a-teammate-stream'
  | 'bad-commitment'
  | 'key-reuse'
  | 'too-large'
  | 'frame-did-not-open'
  | 'bad-frame';

export class FrameError extends Error {
  readonly code: FrameErrorCode;
  readonly detail: string | undefined;

  constructor(code: FrameErrorCode, detail?: string) {
    super(detail ? `${code}: ${detail}` : code);
    this.name = 'FrameError';
    this.code = code;
    this.detail = detail;
  }
}
