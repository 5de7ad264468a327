// What the card that looks elsewhere works over, wherever the look runs.
import type { LookContext, LookOffer, LookView } from '#shared/teammate/records/elsewhere.ts';

/** What fails carries a `code`. Where there may be no view, nothing has begun, or nothing is left. */
export interface SourcesHost {
  kind: 'desktop' | 'web';
  /** The person picks the folder, before anything is looked for. */
  picks: boolean;
  suggest(context: LookContext): Promise<LookOffer>;
  grant(targetId: string, suggestionId: string): Promise<LookView | null>;
  pickAndGrant?(targetId: string): Promise<LookView | null>;
  chooseDrive?(targetId: string): Promise<LookView | null>;
  view(targetId: string): Promise<LookView | null>;
  end(targetId: string, reason: string): Promise<LookView | null>;
  /** Fails with "NEEDS_CONFIRM" for a private file, until it is called with `confirmed`. */
  send(targetId: string, ref: string, confirmed?: boolean): Promise<void>;
  share(targetId: string): Promise<void>;
  activity(): Promise<{ looking: string[] }>;
}

/** Its message is its code. */
export class SourcesError extends Error {
  override name = 'SourcesError';
  readonly code: 'PICK_ONLY' | 'CANCELLED' | 'DRIVE_BLOCKED';

  constructor(code: SourcesError['code']) {
    super(code);
    this.code = code;
  }
}
