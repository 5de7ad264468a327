// Opens the sheet for photo links from wherever photos are chosen.
import { createStore } from '../../../core/store.ts';
import type { PickSource } from './sources.ts';

export interface PickOpening {
  /** Without any, the sheet begins with a file field. */
  sources: readonly PickSource[];
  /** What the link is called, unless the person changes it. */
  title: string;
}

/** Null while the sheet is closed. */
export const pickOpening = createStore<PickOpening | null>(null);

export function openPhotoLink(sources: readonly PickSource[] = [], title = ''): void {
  pickOpening.set({ sources, title });
}
