// The keys that open a search in a file, go through what it has found, and close it.
import { keyOf } from '#shared/frame/key-of.ts';

export type FindKey = 'open' | 'next' | 'prev' | 'close';

export interface FindKeysContext {
  /** The command key is Cmd. */
  mac: boolean;
  /** Something else has the keys now. */
  elsewhere: boolean;
  /** The find bar is open. */
  open: boolean;
  /** The field of the find bar has the focus. */
  inField: boolean;
}

type PressedKey = Parameters<typeof keyOf>[0] &
  Pick<KeyboardEvent, 'code' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey'>;

export function findKey(event: PressedKey, { mac, elsewhere, open, inField }: FindKeysContext): FindKey | null {
  const key = keyOf(event);
  if (key === null || elsewhere) return null;
  const { ctrlKey, metaKey, altKey, shiftKey } = event;
  const step = shiftKey ? 'prev' : 'next';
  if (mac ? metaKey && !ctrlKey : ctrlKey && !metaKey) {
    const letter = letterOf(key, event.code);
    if (letter === 'f' && !altKey && !shiftKey) return 'open';
    if (letter === 'g' && !altKey && open) return step;
  }
  if (!open) return null;
  if (key === 'F3') return step;
  if (!inField) return null;
  switch (key) {
    case 'Escape':
      return 'close';
    case 'Enter':
      return step;
    case 'ArrowDown':
      return 'next';
    case 'ArrowUp':
      return 'prev';
    default:
      return null;
  }
}

/** On a keyboard of another script the key itself tells. */
function letterOf(key: string, code: string): string | undefined {
  if (/^[a-z]$/i.test(key)) return key.toLowerCase();
  return /^Key([A-Z])$/.exec(code)?.[1]?.toLowerCase();
}
