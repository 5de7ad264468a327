// The bar's field types out what could be asked, letter by letter, and Tab takes it.
import { type ReactNode, type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';

export interface Typing {
  phrases: readonly string[];
  index: number;
  /** The phrase that is being typed or taken away. */
  current: string;
  letters: number;
  isDeleting: boolean;
  /** The phrases have changed: the next one is the first of them. */
  restarts: boolean;
}

export interface TypedPhrases {
  shown: string;
  current: string;
}

const FIRST_LETTER_MS = 500;
const LETTER_MS = 34;
const UNEVEN_MS = 30;
const STAYS_MS = 2600;
const DELETED_MS = 14;
const NEXT_MS = 250;

export function typingOf(phrases: readonly string[]): Typing {
  const current = phrases[0] ?? '';
  return { phrases, index: 0, current, letters: 0, isDeleting: false, restarts: false };
}

/** What comes next, and after how long; null with nothing to type. */
export function nextTyping(now: Typing, random = Math.random): { wait: number; next: Typing } | null {
  const { phrases, index, current, letters, isDeleting, restarts } = now;
  if (isDeleting && letters > 0) return { wait: DELETED_MS, next: { ...now, letters: letters - 1 } };
  if (isDeleting) {
    const at = restarts || phrases.length === 0 ? 0 : (index + 1) % phrases.length;
    const next = { ...now, index: at, current: phrases[at] ?? '', isDeleting: false, restarts: false };
    return { wait: NEXT_MS, next };
  }
  if (!current) return null;
  if (letters === current.length) return { wait: STAYS_MS, next: { ...now, isDeleting: true } };
  const wait = letters === 0 ? FIRST_LETTER_MS : LETTER_MS + random() * UNEVEN_MS;
  return { wait, next: { ...now, letters: letters + 1 } };
}

export function withPhrases(now: Typing, phrases: readonly string[]): Typing {
  if (phrases.join('\n') === now.phrases.join('\n')) return now;
  if (now.letters === 0 && !now.isDeleting) return typingOf(phrases);
  return { ...now, phrases, restarts: true, isDeleting: now.isDeleting || phrases[0] !== now.current };
}

export function useTypedPhrases(phrases: readonly string[], active: boolean): TypedPhrases {
  const [typing, setTyping] = useState(() => typingOf(phrases));
  const now = withPhrases(typing, phrases);
  if (now !== typing) setTyping(now);
  useEffect(() => {
    const step = active ? nextTyping(now) : null;
    if (!step) return;
    const timer = setTimeout(setTyping, step.wait, step.next);
    return () => clearTimeout(timer);
  }, [now, active]);
  return { shown: now.current.slice(0, now.letters), current: now.current };
}

/** Whether the phrase leaves too little room for the whole hint beside it. */
export function useTightHint({ shown, current }: TypedPhrases): {
  hint: RefObject<HTMLSpanElement | null>;
  isTight: boolean;
} {
  const hint = useRef<HTMLSpanElement>(null);
  const [tight, setTight] = useState<string | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each letter takes room.
  useLayoutEffect(() => {
    const el = hint.current;
    if (el && tight !== current && el.scrollWidth > el.clientWidth + 1) setTight(current);
  }, [shown, current, tight]);
  return { hint, isTight: tight === current };
}

export function TabHint({ keyOnly = false }: { keyOnly?: boolean }): ReactNode {
  const { t } = useTranslation();
  const [before = '', after = ''] = t('toolDialogs.autocomplete.tabToAccept').split('{key}');
  return (
    <span className="pcb-tab" aria-hidden="true">
      {!keyOnly && before}
      <kbd>{t('toolDialogs.autocomplete.tab')}</kbd>
      {!keyOnly && after}
    </span>
  );
}
