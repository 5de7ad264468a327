// What stands in the bars around a page is found by its name, too, as the commands of the menus are. Choosing it presses it.
import { pressSoon } from '../../core/host/lazy-named.ts';
import type { MenuItem } from './menu-item.ts';

/** On a bar whose controls are found. */
export const NAMED_BAR_ATTR = 'data-named-bar';
/** On a control for which narrow windows have no room in its bar. It is found there all the same. */
export const FOLDS_ATTR = 'data-folds';

/** On a control: more words that find it, as the commands of the menus have them. */
export const WORDS_ATTR = 'data-words';

/** Those that can be used now. What the menus have under the same name isn't repeated. */
export function barItems(menus: readonly MenuItem[]): MenuItem[] {
  const known = new Set(menus.map(({ label }) => label));
  return [...document.querySelectorAll<HTMLElement>(CONTROLS)].flatMap((control): MenuItem[] => {
    const label = (control.getAttribute('aria-label') ?? control.textContent).trim();
    const isThere = control.hasAttribute(FOLDS_ATTR) || control.checkVisibility({ visibilityProperty: true });
    if (!label || known.has(label) || !isThere) return [];
    known.add(label);
    const bar = control.closest(`[${NAMED_BAR_ATTR}]`)?.getAttribute('aria-label');
    const keywords = control.getAttribute(WORDS_ATTR) ?? '';
    const run = { call: () => press(control) };
    return [{ id: `bar.${label}`, label, path: bar ? [bar] : [], keywords, run }];
  });
}

const CONTROLS = [
  'button:not(:disabled, [aria-hidden="true"])',
  'input:not(:disabled)',
  'select:not(:disabled)',
]
  .map((control) => `[${NAMED_BAR_ATTR}] ${control}`)
  .join();

/** A field is for writing in. Whatever a button opens takes the keyboard, as it does after a key. */
function press(control: HTMLElement): void {
  // The search gives the keyboard back first.
  pressSoon(() => {
    if (!control.isConnected) return;
    if (control instanceof HTMLButtonElement) control.click();
    else control.focus();
  });
}
