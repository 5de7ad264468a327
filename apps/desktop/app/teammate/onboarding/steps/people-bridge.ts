// The people in one's photos, where the computer's own program knows them.
import { toBcp47 } from '../../../core/words/locales.ts';

declare global {
  interface Window {
    lxTiravelPeople?: object;
  }
}

/** Null where nobody looks for them. */
export function peopleBridge(): object | null {
  return (typeof window !== 'undefined' && window.lxTiravelPeople) || null;
}

/** "Ada, Ben, and Chiara" */
export function sayNames(names: readonly string[], locale: string): string {
  try {
    return new Intl.ListFormat(toBcp47(locale), { type: 'conjunction', style: 'long' }).format(names);
  } catch {
    return names.join(', ');
  }
}
