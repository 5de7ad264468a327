// Opens the sheet for photo links from wherever photos are chosen.
import { createStore } from '../../../core/store.ts';
import type { PickSource } from './sources.ts';

/** Without sources the sheet begins with a file field. Null while it is closed. */
export const pickOpening = createStore<{ sources: readonly PickSource[] } | null>(null);

export function openPhotoLink(sources: readonly PickSource[] = []): void {
  pickOpening.set({ sources });
}
