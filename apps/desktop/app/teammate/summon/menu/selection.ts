// Which of the found files are picked, by clicks and by arrow keys, as a file manager does it.
import { moved } from '../panel/list/row-choice.ts';

export interface Pick {
  /** In the order of the list. */
  refs: readonly string[];
  /** From where a run is taken. */
  anchor: string | null;
  /** Where the keyboard is. */
  focus: string | null;
}

/** The keys that are held. */
export interface Mods {
  shift: boolean;
  ctrl: boolean;
  meta: boolean;
}

export const NO_PICK: Pick = { refs: [], anchor: null, focus: null };

type List = readonly string[];

export function click(pick: Pick, list: List, ref: string, mods: Mods, mac: boolean): Pick {
  if (!list.includes(ref)) return pick;
  const { refs, anchor } = pick;
  const isMore = toggles(mods, mac);
  if (mods.shift && anchor !== null && list.includes(anchor)) {
    const between = run(list, anchor, ref);
    return { refs: isMore ? inOrder(list, [...refs, ...between]) : between, anchor, focus: ref };
  }
  if (!isMore) return only(ref);
  if (!refs.includes(ref)) return { refs: inOrder(list, [...refs, ref]), anchor: ref, focus: ref };
  const left = refs.filter((one) => one !== ref);
  const last = left.at(-1);
  if (last === undefined) return NO_PICK;
  return { refs: left, anchor: anchor !== null && left.includes(anchor) ? anchor : last, focus: last };
}

/** After an arrow key: `d` is 1 downwards and -1 upwards. */
export function step({ anchor, focus }: Pick, list: List, d: 1 | -1, shift: boolean): Pick {
  const ref = moved(
    list.map((one) => ({ ref: one })),
    focus,
    d,
  );
  if (ref === null) return NO_PICK;
  return shift && anchor !== null && list.includes(anchor)
    ? { refs: run(list, anchor, ref), anchor, focus: ref }
    : only(ref);
}

/** Whether the keys add to what is picked. */
export function toggles({ ctrl, meta }: Mods, mac: boolean): boolean {
  return mac ? meta : ctrl;
}

const only = (ref: string): Pick => ({ refs: [ref], anchor: ref, focus: ref });

function run(list: List, from: string, to: string): string[] {
  const [start, end] = [list.indexOf(from), list.indexOf(to)].sort((a, b) => a - b);
  return list.slice(start, end! + 1);
}

function inOrder(list: List, refs: readonly string[]): string[] {
  return list.filter((ref) => refs.includes(ref));
}
