// What is being written in a field stays in the tab until it is sent: closing the field or loading the page again takes no words away.
import { type Dispatch, type SetStateAction, useEffect, useRef, useState } from 'react';
import { isInside } from '#shared/files/drive-path.ts';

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

/**
 * An item has another path. A field that is about it has that in its name, behind the first word: "page w/Plan.html". Behind a page's
 * may follow what of it is meant.
 */
export function moveUnsentTexts(from: string, to: string): void {
  const isPage = /\.html?$/i.test(from);
  moveTexts(UNSENT_TEXT_PREFIX, (name) => {
    const [, kind = '', about = ''] = /^(\w+ )(.*)$/s.exec(name) ?? [];
    const isAbout = isInside(about, from) || (isPage && about.startsWith(`${from} `));
    return isAbout ? kind + to + about.slice(from.length) : name;
  });
}

/** Each text of this kind gets the name that `nameNow` answers for its own. */
export function moveTexts(prefix: string, nameNow: (name: string) => string): void {
  try {
    for (const key of Object.keys(sessionStorage)) {
      const name = key.startsWith(prefix) ? key.slice(prefix.length) : null;
      const now = name === null ? name : nameNow(name);
      if (now === null || now === name) continue;
      sessionStorage.setItem(prefix + now, sessionStorage.getItem(key)!);
      sessionStorage.removeItem(key);
    }
  } catch {
    // They last as long as their fields.
  }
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
