/** What a key does in a cell of a sheet, and to a block of cells. */
import { commandLetter } from '#shared/frame/command-letter.ts';

/** "nav": the cell is selected. "enter": what is typed has taken its place. "edit": the caret moves in its text. */
export type SheetEntryMode = 'nav' | 'enter' | 'edit';

export type SheetKeyDecision =
  | { kind: 'selectAll' | 'replace' | 'beginEdit' | 'clear' | 'revert' | 'pass' }
  | { kind: 'jump' | 'move'; dx: number; dy: number; extend: boolean }
  | { kind: 'commitMove'; dx: number; dy: number };

export const ARROWS: Readonly<Record<string, readonly [dx: number, dy: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** The cells beside each other follow the writing: in an Arabic table, the arrow to the right leads to the column before. */
export function arrowStep(key: string, cell: Element): readonly [dx: number, dy: number] | undefined {
  const step = ARROWS[key];
  return step?.[0] && getComputedStyle(cell.closest('table') ?? cell).direction === 'rtl'
    ? [-step[0], 0]
    : step;
}

type Press = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey'>;

export function decideSheetKey(
  mode: SheetEntryMode,
  event: Press & { code?: string },
  { block = false, formula = false }: { block?: boolean; formula?: boolean } = {},
): SheetKeyDecision {
  const { key, code = '', altKey, shiftKey } = event;
  const hasCommand = event.ctrlKey || event.metaKey;
  const [dx, dy] = ARROWS[key] ?? [0, 0];
  const isArrow = key in ARROWS;
  if (mode === 'nav' && hasCommand && !altKey) {
    if (isArrow) return { kind: 'jump', dx, dy, extend: shiftKey };
    if (commandLetter({ key, code }) === 'a' && !shiftKey) return { kind: 'selectAll' };
  }
  if (hasCommand || altKey) return { kind: 'pass' };
  if (mode === 'nav') {
    const deletes = key === 'Backspace' || key === 'Delete';
    if (block && (isTypingKey(event) || deletes)) return { kind: 'pass' };
    if (isTypingKey(event)) return { kind: 'replace' };
    if (key === 'Enter')
      return shiftKey ? { kind: 'move', dx: 0, dy: -1, extend: false } : { kind: 'beginEdit' };
    if (key === 'F2') return { kind: 'beginEdit' };
    if (deletes) return { kind: 'clear' };
    return isArrow ? { kind: 'move', dx, dy, extend: shiftKey } : { kind: 'pass' };
  }
  if (key === 'Escape') return { kind: 'revert' };
  if (formula) return { kind: 'pass' };
  if (key === 'Enter' && !shiftKey) return { kind: 'commitMove', dx: 0, dy: 1 };
  if (key === 'Tab') return { kind: 'commitMove', dx: shiftKey ? -1 : 1, dy: 0 };
  return mode === 'enter' && isArrow && !shiftKey ? { kind: 'commitMove', dx, dy } : { kind: 'pass' };
}

/** The command that a key gives to a selected block. */
export function blockKeyCommand(event: Press & Pick<KeyboardEvent, 'code'>): string | null {
  const { key, code, altKey, shiftKey } = event;
  if (altKey) return null;
  if (event.ctrlKey || event.metaKey) {
    if (shiftKey) return code === 'KeyX' ? 'strikethrough' : null;
    return LETTER_COMMANDS[code] ?? null;
  }
  if (key === 'Delete' || key === 'Backspace') return 'clearCells';
  return isTypingKey(event) ? 'typeOver' : null;
}

export function isTypingKey({ key, ctrlKey, metaKey, altKey }: Press): boolean {
  return [...key].length === 1 && !ctrlKey && !metaKey && !altKey;
}

const LETTER_COMMANDS: Readonly<Record<string, string>> = {
  KeyB: 'bold',
  KeyI: 'italic',
  KeyU: 'underline',
  Backslash: 'removeFormat',
};
