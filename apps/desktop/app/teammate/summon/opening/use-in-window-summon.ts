// What opens the panel over the teammate's screen: a key, the address, or another part of the app.
import { useCallback, useEffect, useLayoutEffect, useState } from 'react';
import { commandLetter } from '#shared/frame/command-letter.ts';
import { isAppleSystem } from '#shared/frame/zoom-keys.ts';
import { cutWhole } from '#shared/text/cut-whole.ts';
import { addressQuery, editQuery } from '../../../core/address/address-bar.ts';
import { isNativeShell } from '../../../core/phone/bridge.ts';
import { OPEN_EVENT } from '../../../core/window-events.ts';
import { tallyUse } from '../../model/stores/use-tally.ts';

/** A text to begin with, and when it was given. */
export interface SummonSeed {
  text: string;
  n: number;
}

const SEED_CHARS = 200;

/** What was typed after the key, while the screen was still coming; null when that wasn't pressed. */
let typedAhead: string | null = null;

export function useInWindowSummon(): {
  open: boolean;
  setOpen(open: boolean): void;
  seed: SummonSeed | null;
} {
  const [open, setOpen] = useState(isAddressed);
  const [seed, setSeed] = useState<SummonSeed | null>(null);

  useLayoutEffect(() => {
    if (typedAhead === null) return;
    if (typedAhead) setSeed({ text: cutWhole(typedAhead, SEED_CHARS), n: Date.now() });
    typedAhead = null;
    setOpen(true);
  }, []);
  useEffect(() => {
    // The phone's own widget leads here.
    if (addressQuery().get('new') === '1' && isNativeShell()) tallyUse('widgetTaps');
    editQuery((query) => {
      if (!isAddressed()) return false;
      query.delete('summon');
      query.delete('new');
      return true;
    });
  }, []);
  useSummonShortcut(useCallback(() => setOpen(true), []));
  useEffect(() => {
    const hear = (event: Event): void => {
      const { text } = Object((event as CustomEvent).detail) as { text?: unknown };
      const isSaid = typeof text === 'string' && text !== '';
      setSeed(isSaid ? { text: cutWhole(text, SEED_CHARS), n: Date.now() } : null);
      setOpen(true);
    };
    window.addEventListener(OPEN_EVENT, hear);
    return () => window.removeEventListener(OPEN_EVENT, hear);
  }, []);
  return { open, setOpen, seed };
}

/** In what stands there while the screen is coming: the panel opens with the screen, and has what was typed for it. */
export function useSummonAhead(): void {
  useLayoutEffect(() => {
    typedAhead = null;
    const press = (event: KeyboardEvent): void => {
      const { key } = event;
      if (isSummonKey(event)) typedAhead ??= '';
      else if (typedAhead === null || event.ctrlKey || event.metaKey || event.altKey) return;
      else if (key === 'Escape') typedAhead = null;
      else if (key === 'Backspace') typedAhead = [...typedAhead].slice(0, -1).join('');
      else if ([...key].length === 1) typedAhead += key;
      else if (key !== 'Enter') return;
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    // Whoever presses somewhere writes there.
    const leave = (): void => {
      typedAhead = null;
    };
    window.addEventListener('keydown', press, true);
    window.addEventListener('pointerdown', leave, true);
    return () => {
      window.removeEventListener('keydown', press, true);
      window.removeEventListener('pointerdown', leave, true);
    };
  }, []);
}

/** Cmd+K on a Mac, Ctrl+K elsewhere. It works as soon as what asks for it can be seen. */
export function useSummonShortcut(onOpen: () => void): void {
  useLayoutEffect(() => {
    const press = (event: KeyboardEvent): void => {
      if (!isSummonKey(event)) return;
      event.preventDefault();
      onOpen();
    };
    // Before the program's own search, which has the same key elsewhere.
    window.addEventListener('keydown', press, true);
    return () => window.removeEventListener('keydown', press, true);
  }, [onOpen]);
}

function isSummonKey(event: KeyboardEvent): boolean {
  const { altKey, shiftKey, metaKey, ctrlKey } = event;
  const isHeld = isAppleSystem(navigator) ? metaKey : ctrlKey;
  return isHeld && !altKey && !shiftKey && commandLetter(event) === 'k';
}

function isAddressed(): boolean {
  const query = addressQuery();
  return query.get('summon') === '1' || query.get('new') === '1';
}
