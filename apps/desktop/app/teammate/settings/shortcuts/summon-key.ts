// The key that shows the search panel from anywhere on this computer, as its program tells of it.
import { useCallback, useEffect, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { SummonBridge } from '#shared/shell/summon-bridge.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { permBridge } from '../../onboarding/setup/perm-bridge.ts';

export interface SummonKeyView {
  key: string;
  keyOn: boolean;
  /** How it stands with the operating system. */
  keyState: string | null;
  os: string;
}

export interface SummonKey {
  /** Null until the program has answered. */
  v: SummonKeyView | null;
  /** Fails when the program refuses. */
  pick(key: string): Promise<void>;
  turnOn(): Promise<void>;
}

/**
 * Fills the gaps of a first answer. It is never shown by itself, since the hook starts with null.
 */
const UNTOLD: SummonKeyView = { key: 'cmd', keyOn: true, keyState: null, os: 'mac' };

/** What an answer doesn't tell stays as it was. */
export function readView(told: unknown, before: SummonKeyView | null): SummonKeyView | null {
  if (typeof told !== 'object' || told === null) return before;
  // Each field is checked by itself: a wrong type, such as 7 for the key, keeps the last value
  // without spoiling the others. A null keyState doesn't clear the last one either.
  const { key, keyOn, keyState, os } = told as Record<string, unknown>;
  const last = before ?? UNTOLD;
  return {
    key: typeof key === 'string' ? key : last.key,
    keyOn: typeof keyOn === 'boolean' ? keyOn : last.keyOn,
    keyState: typeof keyState === 'string' ? keyState : last.keyState,
    os: typeof os === 'string' ? os : last.os,
  };
}

/**
 * Asks for the view on mount, follows the program's events, and asks for the key's state again
 * whenever the window gets the focus. Updates build on the latest view, so answers that overlap
 * don't undo one another's fields. Without a bridge, `v` stays null.
 */
export function useSummonKey(bridge: SummonBridge | undefined = window.lxTeammateSummon): SummonKey {
  const [v, setView] = useState<SummonKeyView | null>(null);
  useEffect(() => {
    if (!bridge) return;
    let isShown = true;
    const read = (told: unknown): void => void (isShown && setView((now) => readView(told, now)));
    const readState = (keyState: unknown): void => {
      // A state alone makes no view: before the first answer `now` is null and stays so.
      if (isShown && typeof keyState === 'string') setView((now) => now && { ...now, keyState });
    };
    const onFocus = (): void => void bridge.keyState?.().then(readState, notRead);
    // Also covers a bridge without `state`: undefined reaches readView, which leaves the view as
    // it is.
    Promise.resolve(bridge.state?.()).then(read, notRead);
    const stop = bridge.onEvent?.((event) => {
      // Object() turns null or undefined into an empty object, so that taking it apart can't
      // throw.
      const { type, state } = Object(event) as { type?: unknown; state?: unknown };
      if (type === 'key') read(event);
      if (type === 'key-state') readState(state);
    });
    window.addEventListener('focus', onFocus);
    return () => {
      // Answers under way can't be called back; this makes them do nothing after an unmount or a
      // change of bridge.
      isShown = false;
      stop?.();
      window.removeEventListener('focus', onFocus);
    };
  }, [bridge]);
  // The view follows what the program answers, not the key that was asked for.
  const pick = useCallback(
    async (key: string): Promise<void> => {
      const told = await bridge?.setKey?.(key);
      if (told) setView((now) => readView(told, now));
    },
    [bridge],
  );
  // Leaves the view alone: a change shows with the next event or when the window gets the focus
  // again.
  const turnOn = useCallback(async (): Promise<void> => {
    if (permBridge.available()) await permBridge.open('input-monitoring');
    else await bridge?.requestKey?.();
  }, [bridge]);
  return { v, pick, turnOn };
}

function notRead(error: unknown): void {
  log.warn('[summon-key] state failed', { code: errCode(error) });
}

const log = createLogger('teammate');
