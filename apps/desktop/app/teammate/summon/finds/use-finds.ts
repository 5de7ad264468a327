/*
 * Reads from the host whether finds are noted and which files are pinned, reports the files on the
 * screen to it, and toggles pins. Opening asks for the state. Once that state says on, rows that
 * have stayed unchanged for a while are sent by their refs. The answers to reading and to pinning
 * both pass through `readFindsView` into the same state, from which the sending and the pins shown
 * are worked out.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import type { FindsState } from '#shared/teammate/records/own-folders.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { findsKey, findsRefs, readFindsView, shouldSendFinds } from './finds-view.ts';

export interface Finds {
  /** Found files are noted. */
  on: boolean;
  /** Also while they aren't. */
  canPin: boolean;
  /** How many of the files on the screen the computer's program has put among its finds. */
  placed: number;
  isPinned(ref: string): boolean;
  /** True when the program says so, too. */
  togglePin(ref: string): Promise<boolean>;
}

export interface FindsOptions {
  open: boolean;
  rows: readonly FindRow[];
  /** The person searches their own computer. */
  me: boolean;
  q: string;
}

/** Whoever looks at the files for so long has found them. */
const FINDS_SETTLE_MS = 1500;
const log = createLogger('finds');

export function useFinds(finds: MineHost['finds'], { open, rows, me, q }: FindsOptions): Finds {
  const [state, setState] = useState<FindsState | null>(null);
  const [placed, setPlaced] = useState({ key: '', count: 0 });
  const sent = useRef<string | null>(null);
  const on = state?.available === true && state.on;
  const refs = findsRefs(rows);
  const key = findsKey(refs);

  useEffect(() => {
    if (!open || !finds) return;
    let isCurrent = true;
    // An answer that comes after closing, or from an earlier host, is dropped; the state already
    // read stays.
    finds.state().then(
      (answer) => isCurrent && setState(readFindsView(answer)),
      (error) => log.warn('[finds] state failed', { err: errCode(error) }),
    );
    return () => {
      isCurrent = false;
    };
  }, [open, finds]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the key stands for the refs.
  useEffect(() => {
    if (!open || !finds || !shouldSendFinds({ on, me, q, refs, sent: sent.current })) return;
    const timer = setTimeout(async () => {
      sent.current = key;
      try {
        // The count is kept with the key of its own rows, so that `placed` gives 0 once other rows
        // are on the screen.
        setPlaced({ key, count: await finds.recent(refs) });
      } catch (error) {
        log.warn('[finds] recent failed', { err: errCode(error) });
      }
    }, FINDS_SETTLE_MS);
    // Each change starts the wait anew: with changes at 0, 500 and 900 ms, only one call goes out,
    // at 2400 ms.
    return () => clearTimeout(timer);
  }, [open, finds, on, me, q, key]);

  const pinned = state?.pinned ?? [];
  const togglePin = useCallback(
    async (ref: string): Promise<boolean> => {
      if (!finds || !state) return false;
      const isOn = !state.pinned.includes(ref);
      const others = state.pinned.filter((one) => one !== ref);
      // Shown before the host answers. A new pin goes to the front: with a and b pinned, toggling
      // c gives c, a, b, and toggling a leaves b.
      setState({ ...state, pinned: isOn ? [ref, ...others] : others });
      try {
        const told = readFindsView(await finds.pin(ref, isOn));
        if (told) setState(told);
        // For an unpinned file this is true when the ref is gone from the answer.
        return told !== null && told.pinned.includes(ref) === isOn;
      } catch (error) {
        log.warn('[finds] pin failed', { err: errCode(error) });
        return false;
      }
    },
    [finds, state],
  );
  return {
    on,
    canPin: state?.available === true,
    placed: me && placed.key === key ? placed.count : 0,
    isPinned: (ref) => pinned.includes(ref),
    togglePin,
  };
}
