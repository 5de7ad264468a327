// What is attached to the composer. It belongs to the next run.
import { createStore } from '../../../core/store.ts';

export interface Attachments {
  ids: readonly string[];
  /** The workspace that these materials lie in. */
  wsSlug: string | null;
  /** What was attached before there was a workspace to put it in. */
  held: { count: number; moveInto(wsSlug: string): Promise<unknown> } | null;
  /** The materials that the last run was grounded on. */
  lastRun: readonly string[];
}

export const attachments = createStore<Attachments>({ ids: [], wsSlug: null, held: null, lastRun: [] });

export function setAttachments(change: Partial<Attachments>): void {
  attachments.update((now) => ({ ...now, ...change }));
}
