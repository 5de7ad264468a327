import { unsentDrafts } from '../../core/form/unsent-drafts.ts';
import { useStore } from '../../core/store.ts';
import { type EditFields, NO_EDIT } from './repair-edits.ts';

export interface TypedRepair {
  edits: readonly (EditFields & { key: number })[];
  reason: string;
  /** In place of the one that was found for the ticket. */
  pageId: string | null;
}

const NOTHING: TypedRepair = { edits: [{ ...NO_EDIT, key: 0 }], reason: '', pageId: null };

/** What staff have typed and not applied, by ticket: most look at the page in between. */
const typedRepairs = unsentDrafts<Partial<TypedRepair>>('repairs');

export const hasTypedRepair = (ticket: string): boolean => Object.hasOwn(typedRepairs.get(), ticket);

export function useTypedRepair(ticket: string) {
  const typed: TypedRepair = { ...NOTHING, ...useStore(typedRepairs, (all) => all[ticket]) };
  const type = (part: Partial<TypedRepair>): void =>
    typedRepairs.update((all) => ({ ...all, [ticket]: { ...all[ticket], ...part } }));
  const forget = (): void => typedRepairs.update(({ [ticket]: _, ...others }) => others);
  return { typed, type, forget };
}
