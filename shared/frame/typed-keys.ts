/**
 * What somebody types for a page that doesn't have the keyboard yet travels as one text. In it, a key that writes nothing is a
 * letter that no keyboard has.
 */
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
};
const COMMANDS = { '\uE010': 'b', '\uE011': 'i', '\uE012': 'u' } as const;
const LETTER_OF = { bold: '\uE010', italic: '\uE011', underline: '\uE012' } as const;

/** Empty for a key that writes, and for one that can't be pressed later. */
export function namedKeyLetter(event: Parameters<typeof pressedOf>[0]): string {
  const command = pressedOf(event, ['bold', 'italic', 'underline']);
  if (command) return LETTER_OF[command];
  if (event.ctrlKey || event.metaKey || event.altKey || event.shiftKey) return '';
  return Object.keys(KEYS).find((letter) => KEYS[letter] === event.key) ?? '';
}

/** The press that a letter of such a text stands for. */
export function pressOfLetter(letter: string): { key: string; ctrlKey: boolean } {
  const command: string | undefined = COMMANDS[letter as keyof typeof COMMANDS];
  return { key: command ?? KEYS[letter] ?? letter, ctrlKey: command !== undefined };
}
