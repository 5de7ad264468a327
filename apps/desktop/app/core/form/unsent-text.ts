// What is being written to Vyr in a field stays in the tab until it is sent: closing the field or loading the page again takes no
// words away.
import { type Dispatch, type SetStateAction, useEffect, useState } from 'react';

const KEY_PREFIX = 'lx_unsent_text:';

/** Works as `useState` does with a text. `name` is that of the field, and says what it is about where that matters. */
export function useUnsentText(name: string): [string, Dispatch<SetStateAction<string>>] {
  const key = KEY_PREFIX + name;
  const [text, setText] = useState(() => keptText(key));
  useEffect(() => {
    try {
      if (text.trim()) sessionStorage.setItem(key, text);
      else sessionStorage.removeItem(key);
    } catch {
      // It lasts as long as the field.
    }
  }, [key, text]);
  return [text, setText];
}

function keptText(key: string): string {
  try {
    return sessionStorage.getItem(key) ?? '';
  } catch {
    return '';
  }
}
