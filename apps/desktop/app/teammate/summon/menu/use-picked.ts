// Several found files at once: picked with Shift or Control, for as long as the list answers the same words.
import { type MouseEvent, useState } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { isAppleSystem } from '#shared/frame/zoom-keys.ts';
import { click, NO_PICK, type Pick, step, toggles } from './selection.ts';

export interface Picked {
  refs: readonly string[];
  /** False for a plain press, which opens the file. */
  press(ref: string, event: MouseEvent): boolean;
  /** Takes the next file in, or the last one out. */
  step(by: 1 | -1): void;
  all(): void;
  clear(): void;
}

/** `chosen`: where the keyboard is. */
export function usePicked(
  files: readonly FindRow[],
  list: string | null,
  chosen: string | null,
  choose: (ref: string | null) => void,
): Picked {
  const [held, setHeld] = useState<{ list: string | null; pick: Pick }>({ list, pick: NO_PICK });
  const pick = held.list === list ? held.pick : NO_PICK;
  const order = files.map(({ ref }) => ref);
  const take = (next: Pick): void => {
    setHeld({ list, pick: next });
    if (next.focus !== null) choose(next.focus);
  };
  return {
    refs: order.filter((ref) => pick.refs.includes(ref)),
    press(ref, { shiftKey: shift, ctrlKey: ctrl, metaKey: meta }) {
      const [mods, mac] = [{ shift, ctrl, meta }, isAppleSystem(navigator)];
      if (!shift && !toggles(mods, mac)) return false;
      take(click(pick, order, ref, mods, mac));
      return true;
    },
    step(by) {
      const from = pick.refs.length > 0 ? pick : { refs: [], anchor: chosen, focus: chosen };
      take(step(from, order, by, true));
    },
    all: () => setHeld({ list, pick: { refs: order, anchor: order[0] ?? null, focus: chosen } }),
    clear: () => setHeld({ list, pick: NO_PICK }),
  };
}
