import type { SendFailure } from '../records/asks.ts';

/** "STOPPED": one of the two people, or the service, has ended it. */
export class SendError extends Error {
  override name = 'SendError';
  readonly code: SendFailure | 'STOPPED' | undefined;
  /** Of the service's answer. */
  readonly status: number | undefined;

  constructor(message: string, { code, status }: { code?: SendFailure | 'STOPPED'; status?: number } = {}) {
    super(message);
    this.code = code;
    this.status = status;
  }
}
