// What every live face on the page hears of: the caret moved, something deserves a look, something is dragged about.

import type { FaceGesture } from './gestures.ts';

export type FaceEvent =
  | { kind: 'caret'; x: number; y: number }
  | { kind: 'attention'; x: number; y: number }
  | { kind: 'drag'; on: boolean }
  | { kind: 'gesture'; gesture: FaceGesture };

type Hear = (event: FaceEvent) => void;

const listeners = new Set<Hear>();

export const faceBus = {
  on(hear: Hear): () => void {
    listeners.add(hear);
    return () => void listeners.delete(hear);
  },
  /** Points are in window coordinates. */
  emit(event: FaceEvent): void {
    for (const hear of [...listeners]) hear(event);
  },
};
