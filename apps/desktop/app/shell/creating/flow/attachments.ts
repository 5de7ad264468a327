// The materials that are attached to the composer. They belong to the next run, like what `create/materials/held.ts` holds.
import { createStore } from '../../../core/store.ts';

export interface Attachments {
  ids: readonly string[];
  /** The workspace that these materials lie in. */
  wsSlug: string | null;
  /** The materials that the last run was grounded on. */
  lastRun: readonly string[];
}

export const attachments = createStore<Attachments>({ ids: [], wsSlug: null, lastRun: [] });

export function setAttachments(change: Partial<Attachments>): void {
  attachments.update((now) => {
    const next = { ...now, ...change };
    if (now.wsSlug && next.wsSlug && next.wsSlug !== now.wsSlug) {
      elsewhere.set(now.wsSlug, now.ids);
      elsewhere.delete(next.wsSlug);
    }
    return next;
  });
}

/** Those that lie in this workspace. What was attached in another one waits there. */
export function attachedIn(wsSlug: string | undefined): readonly string[] {
  const now = attachments.get();
  return !wsSlug || !now.wsSlug || now.wsSlug === wsSlug ? now.ids : (elsewhere.get(wsSlug) ?? NONE);
}

/** What is attached stays, here and elsewhere, whatever `step` lets go. */
export function keepAttachments(step: () => void): void {
  const [now, others] = [attachments.get(), [...elsewhere]];
  step();
  elsewhere.clear();
  for (const [wsSlug, ids] of others) elsewhere.set(wsSlug, ids);
  attachments.set(now);
}

/** Of the workspaces that something was attached in before. */
const elsewhere = new Map<string, readonly string[]>();

const NONE: readonly string[] = [];
