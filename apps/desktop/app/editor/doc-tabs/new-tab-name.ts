// A new tab is named right away. The page's frame makes it a moment later: until then the keyboard waits in the rail, and what
// is typed there is the beginning of the name; behind an Enter, what is meant for the tab's page.
import { type KeyboardEvent, type RefObject, useEffect, useRef, useState } from 'react';
import { addPress, letterOf, type Press, pressOf } from '../view/page-presses.ts';
import { tabKey } from './tab-order.ts';
import type { DocTabEntry } from './tab-outline.ts';

/** A page that gets no new tab by then gets none: keys are keys again. */
const MADE_WITHIN_MS = 5000;

interface NewTabName {
  /** What was typed before there was a field for it. */
  typed: string;
  /** A tab was asked for, and will stand there. */
  begin(place: number): void;
  /** Hears each key in the rail before anybody else. */
  typeAhead(event: KeyboardEvent): void;
  /** The name has been given. */
  end(): void;
}

/** `onMade` is told the key of the new tab, and has to stay the same. */
export function useNewTabName(
  tabs: readonly DocTabEntry[],
  rail: RefObject<HTMLElement | null>,
  onMade: (key: string) => void,
): NewTabName {
  const [awaited, setAwaited] = useState<{ place: number; before: typeof tabs; since: number } | null>(null);
  const typed = useRef('');
  useEffect(() => {
    if (!awaited || tabs.length <= awaited.before.length) return;
    const known = new Set(awaited.before.map(({ id }) => id));
    const added = tabs.findIndex(({ id }) => id && !known.has(id));
    setAwaited(null);
    // Who has pressed the new tab's page meanwhile writes there.
    if (!rail.current?.contains(document.activeElement)) typed.current = '';
    else onMade(tabKey(tabs, added < 0 ? awaited.place : added));
  }, [awaited, tabs, rail, onMade]);
  return {
    typed: typed.current,
    begin(place) {
      typed.current = '';
      setAwaited({ place, before: tabs, since: performance.now() });
      if (!rail.current?.contains(document.activeElement)) rail.current?.focus({ preventScroll: true });
    },
    typeAhead(event) {
      if (!awaited || performance.now() - awaited.since > MADE_WITHIN_MS) return;
      const isBack = event.key === 'Backspace';
      const isNamed = typed.current.includes('\n');
      const press = isNamed ? pressOf(event.nativeEvent) : isBack ? '\b' : letterOf(event.nativeEvent);
      if (!press) return;
      const presses: Press[] = [typed.current];
      // The Enter that has made the tab may still be held.
      const isHeld = event.repeat && press === '\n';
      if (!isHeld && (!isBack || typed.current)) addPress(presses, press);
      typed.current = String(presses[0]);
      event.preventDefault();
      event.stopPropagation();
    },
    end() {
      typed.current = '';
    },
  };
}
