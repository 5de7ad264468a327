/**
 * Keys that do something wherever somebody writes. The menus and the list of shortcuts show them, and who answers one asks
 * `isPressed`, so that none is promised in vain. "Mod" is Command on Apple's keyboards and Control on all others.
 */
import { commandLetter } from './command-letter.ts';

export const SHORTCUTS = {
  bold: 'Mod+B',
  italic: 'Mod+I',
  underline: 'Mod+U',
  link: 'Mod+K',
  comment: 'Mod+Alt+M',
  undo: 'Mod+Z',
  redo: 'Mod+Shift+Z',
  group: 'Mod+G',
  ungroup: 'Mod+Shift+G',
  find: 'Mod+F',
  openFile: 'Mod+O',
  save: 'Mod+S',
  print: 'Mod+P',
  shortcuts: 'Mod+/',
} as const;

export type Shortcut = keyof typeof SHORTCUTS;

interface Press {
  key: string;
  code: string;
  ctrlKey: boolean;
  metaKey: boolean;
  altKey: boolean;
  shiftKey: boolean;
  getModifierState?(key: string): boolean;
}

/** On some keyboards AltGr counts as Control and Alt, and writes; and "/" needs Shift there. */
export function isPressed(event: Press, name: Shortcut): boolean {
  const keys = SHORTCUTS[name].split('+');
  return (
    event.ctrlKey !== event.metaKey &&
    event.altKey === keys.includes('Alt') &&
    (event.shiftKey === keys.includes('Shift') || event.key === '/') &&
    commandLetter(event) === keys.at(-1)!.toLowerCase() &&
    !event.getModifierState?.('AltGraph')
  );
}

/** Which of some shortcuts it is. */
export function pressedOf<Name extends Shortcut>(event: Press, names: readonly Name[]): Name | undefined {
  return names.find((name) => isPressed(event, name));
}
