// Why a delivery couldn't be received. There are many codes; people are told one of five things.
import type { FrameErrorCode } from '#shared/crypto/stream/frame-error.ts';

export type ReceiveCode =
  | FrameErrorCode
  /** The stream belongs to another ask. */
  | 'wrong-ask'
  /** What was opened couldn't be read back. */
  | 'temp-read'
  | 'aborted'
  | 'internal'
  | 'part-timeout'
  | 'download'
  /** It is no longer kept. */
  | 'gone'
  | 'forbidden'
  | 'worker-slow'
  | 'worker-load-failed'
  | 'no-worker';

export type ShownReceiveCode = 'bad-header' | 'size-mismatch' | 'hash-mismatch' | 'download' | 'corrupt';

export class ReceiveStreamError extends Error {
  override name = 'ReceiveStreamError';
  readonly code: ReceiveCode;
  /** The network or the service was away, and may come back. */
  readonly mayPass: boolean;

  constructor(code: ReceiveCode, { mayPass = false } = {}) {
    super(`[teammate-receive] ${code}`);
    this.code = code;
    this.mayPass = mayPass;
  }
}

/** What the screens are told. */
export function mapCode(code: string): ShownReceiveCode {
  return SHOWN.get(code) ?? 'corrupt';
}

const SHOWN = new Map<string, ShownReceiveCode>([
  ['bad-header', 'bad-header'],
  ['size-mismatch', 'size-mismatch'],
  ['hash-mismatch', 'hash-mismatch'],
  ...[
    'download',
    'gone',
    'forbidden',
    'part-timeout',
    'aborted',
    'worker-slow',
    'worker-load-failed',
    'no-worker',
  ].map((code) => [code, 'download'] as const),
]);
