/**
 * What somebody types for a page that doesn't have the keyboard yet travels as one text. In it, a key that writes nothing is a
 * letter that no keyboard has, and a key that is held stands before the one that is pressed with it.
 */
import { commandLetter } from './command-letter.ts';
import { pressedOf } from './shortcuts.ts';

const KEYS: Readonly<Record<string, string>> = {
  '\n': 'Enter',
  '\t': 'Tab',
  '\b': 'Backspace',
  '\uE000': 'Delete',
  '\uE001': 'ArrowLeft',
  '\uE002': 'ArrowRight',
  '\uE003': 'ArrowUp',
  '\uE004': 'ArrowDown',
  '\uE005': 'Home',
  '\uE006': 'End',
  '\uE007': 'Escape',
};
const COMMANDS = { '\uE010': 'b', '\uE011': 'i', '\uE012': 'u' } as const;
const LETTER_OF = { bold: '\uE010', italic: '\uE011', underline: '\uE012' } as const;
const HELD = {
  '\uE020': 'shiftKey',
  '\uE021': 'ctrlKey',
  '\uE022': 'metaKey',
  '\uE023': 'altKey',
} as const;
/** What else the page does with the letters of a command, alone and with Shift: it selects all, takes back, and makes again. */
const COMMANDED: readonly Readonly<Record<string, string>>[] = [{ a: 'a', z: 'z', y: 'y' }, { z: 'z' }];

type Held = (typeof HELD)[keyof typeof HELD];

export type TypedPress = { key: string; isWritten: boolean } & Record<Held, boolean>;

/** Empty for a key that writes, and for one that can't be pressed later. */
export function namedKeyLetter(event: Parameters<typeof pressedOf>[0]): string {
  const command = pressedOf(event, ['bold', 'italic', 'underline']);
  if (command) return LETTER_OF[command];
  if (event.altKey) return '';
  const letter =
    Object.keys(KEYS).find((name) => KEYS[name] === event.key) ??
    (event.ctrlKey === event.metaKey ? undefined : COMMANDED[Number(event.shiftKey)]![commandLetter(event)]);
  return letter ? heldWith(event) + letter : '';
}

/** For a command that opens something in the page; empty for all others. */
export function pageCommandLetter(event: Parameters<typeof pressedOf>[0]): string {
  const command = pressedOf(event, ['link', 'comment', 'group', 'ungroup']);
  return command ? heldWith(event) + commandLetter(event) : '';
}

/** For a command that opens a search of the shell; empty for all others. */
export function searchLetter(event: Parameters<typeof pressedOf>[0]): string {
  if (isMenuSearchKey(event)) return `${heldWith(event)}/`;
  return pressedOf(event, ['find', 'openFile']) ? heldWith(event) + commandLetter(event) : '';
}

/** Alt and "/": the sign, which needs Shift on some keyboards, or its key on others, where that writes nothing else with Alt. */
export function isMenuSearchKey(event: Parameters<typeof pressedOf>[0]): boolean {
  const { code, key, altKey, ctrlKey, metaKey, shiftKey } = event;
  const isSlash = key === '/' || (code === 'Slash' && !shiftKey && !/[–≠…]/.test(key));
  return isSlash && altKey && !(ctrlKey || metaKey);
}

function heldWith(event: Record<Held, boolean>): string {
  return Object.entries(HELD)
    .map(([name, key]) => (event[key] ? name : ''))
    .join('');
}

/** The presses that such a text stands for. */
export function pressesOf(text: string): TypedPress[] {
  const presses: TypedPress[] = [];
  let held: Partial<Record<Held, boolean>> = {};
  for (const letter of text) {
    const holds = HELD[letter as keyof typeof HELD];
    if (holds) {
      held[holds] = true;
      continue;
    }
    const command: string | undefined = COMMANDS[letter as keyof typeof COMMANDS];
    const key = command ?? KEYS[letter] ?? letter;
    const none = { shiftKey: false, ctrlKey: command !== undefined, metaKey: false, altKey: false };
    const press = { ...none, ...held, key };
    presses.push({ ...press, isWritten: key === letter && !press.ctrlKey && !press.metaKey });
    held = {};
  }
  return presses;
}
