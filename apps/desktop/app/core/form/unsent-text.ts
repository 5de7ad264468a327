// What is being written in a field stays in the tab until it is sent: closing the field or loading the page again takes no words away.
import { type Dispatch, type SetStateAction, useEffect, useRef, useState } from 'react';

/** Begins the names of all such words in the tab's session store. */
export const UNSENT_TEXT_PREFIX = 'lx_unsent_text:';

/**
 * Works as `useState` does with a text. `name` is that of the field, and says what it is about where that matters; when that gets
 * another name, the words go along.
 */
export function useUnsentText(name: string): [string, Dispatch<SetStateAction<string>>] {
  const key = UNSENT_TEXT_PREFIX + name;
  const [text, setText] = useState(() => keptText(key));
  const keptAs = useRef(key);
  useEffect(() => {
    if (keptAs.current !== key) keepText(keptAs.current, '');
    keptAs.current = key;
    keepText(key, text.trim() && text);
  }, [key, text]);
  return [text, setText];
}

/** What waits in the tab under the name of a field. */
export function unsentText(name: string): string {
  return keptText(UNSENT_TEXT_PREFIX + name);
}

/** Lets it wait there for the next time. Without words, nothing does. */
export function keepUnsentText(name: string, text: string): void {
  keepText(UNSENT_TEXT_PREFIX + name, text);
}

/** What is sent and comes back stands before what has been typed there since, once. */
export function putBackText(name: string, text: string): void {
  const now = unsentText(name);
  if (!now.includes(text)) keepUnsentText(name, [text, now].filter(Boolean).join(' '));
}

export function keptText(key: string): string {
  try {
    return sessionStorage.getItem(key) ?? '';
  } catch {
    return '';
  }
}

/** Without words, nothing is kept. */
export function keepText(key: string, text: string): void {
  try {
    if (text) sessionStorage.setItem(key, text);
    else sessionStorage.removeItem(key);
  } catch {
    // It lasts as long as the field.
  }
}
