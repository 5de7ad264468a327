/** Which key presses would write into a page on which nobody writes just now. */

/** Shortcuts and what is typed into the fields of a form go on. */
export function shouldAbsorbPausedKey(event: KeyboardEvent, target: Element | null): boolean {
  if (event.metaKey || event.ctrlKey || event.altKey) return false;
  if (target?.closest('input, textarea, select') && !target.closest('[contenteditable]')) return false;
  return [...event.key].length === 1 || WRITING_KEYS.has(event.key);
}

const WRITING_KEYS = new Set(['Enter', 'Backspace', 'Delete', 'Tab']);
