// What a picture of the page shows: what was lifted out of it must not be in it, and nothing else may be missing. Letters
// are hidden by a highlight, which leaves the page's own signs before and after them alone.
import type { PictureView } from '../../capture-routines.ts';
import { LIFTED_ATTR } from '../../deck/composition.ts';
import { MOVING_ATTR } from './deck-motion.ts';
import type { Lifted } from './lifted-items.ts';
import { linedBy } from './word-look.ts';

const HIGHLIGHT = 'lx-lifted';
/** On list items whose bullets are lifted. */
export const BULLETS_ATTR = 'data-lx-bullets';
/** On what draws lines under or through lifted words. */
const LINED_ATTR = 'data-lx-lined';
const FORMULA_ATTR = 'data-lx-lifted-formula';

let words = new Highlight();
let texts = new Set<Text>();
let look: HTMLStyleElement | null = null;

export function keepOutOfPicture(lifted: readonly Lifted[]): void {
  texts = new Set(lifted.flatMap((one) => one.texts));
  words = new Highlight();
  for (const text of texts) {
    const range = document.createRange();
    range.selectNodeContents(text);
    words.add(range);
  }
  const lined = new Set([...texts].flatMap((text) => linedBy(text.parentElement!)));
  for (const element of lined) element.setAttribute(LINED_ATTR, '');
  for (const { formulas, bullets } of lifted) {
    for (const formula of formulas) formula.setAttribute(FORMULA_ATTR, '');
    for (const item of bullets) item.setAttribute(BULLETS_ATTR, '');
  }
}

/** Whether a text node has left the picture. A formula's have. */
export function isLifted(text: Text): boolean {
  return texts.has(text) || text.parentElement?.closest(`[${FORMULA_ATTR}]`) != null;
}

export function showForPicture(view: PictureView): void {
  look ??= document.head.appendChild(document.createElement('style'));
  CSS.highlights.delete(HIGHLIGHT);
  look.textContent = '';
  if (view === 'all') return;
  CSS.highlights.set(HIGHLIGHT, words);
  look.textContent = WITHOUT_LIFTED + (view === 'behind' ? WITHOUT_MOVING : onlyBox(view.box));
}

const HIDDEN = '{ visibility: hidden !important; }';
const WITHOUT_LIFTED = `
::highlight(${HIGHLIGHT}) { color: transparent; -webkit-text-fill-color: transparent; text-shadow: none; }
[${LIFTED_ATTR}], [${LIFTED_ATTR}] * { text-shadow: none !important; }
[${LINED_ATTR}] { text-decoration-color: transparent !important; }
[${BULLETS_ATTR}]::marker { color: transparent !important; }
[${FORMULA_ATTR}] ${HIDDEN}`;
const WITHOUT_MOVING = `[${MOVING_ATTR}], [${MOVING_ATTR}] * ${HIDDEN}`;

/** What the page itself hides in the box stays hidden. */
function onlyBox(key: number): string {
  const box = `[${MOVING_ATTR}="${key}"]`;
  return `
html, body { background: none !important; }
:not(${box}, ${box} *) ${HIDDEN}
${box} { visibility: visible !important; }
${box} [${MOVING_ATTR}], ${box} [${MOVING_ATTR}] * ${HIDDEN}`;
}
