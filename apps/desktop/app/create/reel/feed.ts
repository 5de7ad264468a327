// What the reel shows now, from the search to its sheets. Each search is a run of its own: whatever comes late from an earlier
// one is not heard.
import type { DesignKit } from '#shared/service/designs.ts';
import { createStore } from '../../core/store.ts';

export interface ReelState {
  run: number;
  faces?: readonly DesignKit[];
  /** Which cast has set them, such as "open". */
  facesKind?: string;
  /** The designs that the sheets are to come to rest on. */
  landing?: readonly DesignKit[];
}

export interface ReelFeed {
  get(): ReelState;
  subscribe(hear: () => void): () => void;
  /** Begins a run and answers its number. */
  reset(): number;
  /** Whether designs of this kind may be gathered now. */
  cast(run: number, kind: string): boolean;
  /** The first faces are always shown; later ones only of another kind, and before a landing is known. */
  setFaces(run: number, faces: readonly DesignKit[], kind?: string): void;
  setLanding(run: number, landing: readonly DesignKit[]): void;
  markLanded(): void;
  /** Settles when the sheets have landed, or after this time. */
  waitLanded(capMs: number): Promise<void>;
}

export function createReelFeed(): ReelFeed {
  const state = createStore<ReelState>({ run: 0 });
  let casting: string | undefined;
  let waiting: (() => void)[] = [];
  const isNow = (run: number) => run === state.get().run;
  return {
    get: state.get,
    subscribe: state.subscribe,
    reset() {
      casting = undefined;
      waiting = [];
      state.update(({ run }) => ({ run: run + 1 }));
      return state.get().run;
    },
    cast(run, kind) {
      if (!isNow(run) || state.get().landing || casting === kind) return false;
      casting = kind;
      return true;
    },
    setFaces(run, faces, kind) {
      const { faces: shown, facesKind, landing } = state.get();
      if (!isNow(run) || faces.length === 0) return;
      if (shown && (landing || !kind || kind === facesKind || kind !== casting)) return;
      state.update((now) => ({ ...now, faces, facesKind: kind }));
    },
    setLanding(run, landing) {
      if (isNow(run)) state.update((now) => ({ ...now, landing }));
    },
    markLanded() {
      const woken = waiting;
      waiting = [];
      for (const wake of woken) wake();
    },
    waitLanded: (capMs) =>
      new Promise((resolve) => {
        const timer = setTimeout(resolve, capMs);
        waiting.push(() => {
          clearTimeout(timer);
          resolve();
        });
      }),
  };
}

export const reelFeed = createReelFeed();
