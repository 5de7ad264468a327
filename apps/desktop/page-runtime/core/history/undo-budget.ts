/** How much the undo history may hold: a number of steps and a number of characters. */

/** However little they weigh. */
export const UNDO_MAX_STEPS = 200;

export const UNDO_BUDGET_CHARS = 24_000_000;

/** The newest steps stay whatever they weigh. */
export const UNDO_MIN_KEEP = 10;

/** How many of the oldest steps must go so that the rest fits the budget. */
export function overBudget(stack: readonly object[], budget: number, minimumKeep: number): number {
  let total = 0;
  for (let at = stack.length - 1; at >= 0; at--) {
    total += entryChars(stack[at]!);
    if (total > budget && stack.length - 1 - at >= minimumKeep) return at + 1;
  }
  return 0;
}

/** The characters of all texts in an entry, counted once and remembered on it. Elements of the page do not count. */
export function entryChars(entry: object): number {
  const known = (entry as Counted)[undoChars];
  if (known !== undefined) return known;
  const chars = charsIn(entry, 0, new Set());
  try {
    Object.defineProperty(entry, undoChars, { value: chars, configurable: true });
  } catch {
    // A frozen entry is counted again next time.
  }
  return chars;
}

/** Must be called when an entry changed after it was counted. */
export function recountEntry(entry: object): void {
  delete (entry as Counted)[undoChars];
}

const undoChars = Symbol('undoChars');

interface Counted {
  [undoChars]?: number;
}

const DEEPEST = 6;

function charsIn(value: unknown, depth: number, seen: Set<object>): number {
  if (typeof value === 'string') return value.length;
  if (typeof value !== 'object' || value === null || depth > DEEPEST) return 0;
  if (seen.has(value) || value instanceof Node) return 0;
  seen.add(value);
  let chars = 0;
  for (const inner of Array.isArray(value) ? value : Object.values(value)) {
    chars += charsIn(inner, depth + 1, seen);
  }
  return chars;
}
