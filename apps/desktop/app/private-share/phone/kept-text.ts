// What is typed in a sheet is there again when the sheet was closed by mistake, or the phone has let the page go.
import { useState } from 'react';

export interface KeptText {
  text: string;
  write(text: string): void;
  forget(): void;
}

const PREFIX = 'lx-ps-typed:';

/** `place` names what is written about; it stays the same while the sheet is open. */
export function useKeptText(place: string): KeptText {
  const [text, setText] = useState(() => read(place));
  const write = (next: string) => {
    setText(next);
    store(place, next);
  };
  return { text, write, forget: () => store(place, '') };
}

function read(place: string): string {
  try {
    return sessionStorage.getItem(PREFIX + place) ?? '';
  } catch {
    return '';
  }
}

function store(place: string, text: string): void {
  try {
    if (text) sessionStorage.setItem(PREFIX + place, text);
    else sessionStorage.removeItem(PREFIX + place);
  } catch {
    // It stays as long as the sheet is open.
  }
}
