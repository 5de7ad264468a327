// The way into the person's own settings, from wherever something is said about them.
import { sheetStack } from './sheet-stack.ts';

/** At a section, such as "devices". */
export function openSettings(section = 'sharing'): void {
  const step = `settings:${section}`;
  if (sheetStack.shown.get().at(-1) !== step) sheetStack.go(step);
}
