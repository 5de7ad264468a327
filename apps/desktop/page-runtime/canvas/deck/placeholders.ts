/**
 * The prompts in slide boxes that nobody has written in yet. They stand in the page as text, so that they look like what
 * will be written there; marks beside them keep them out of everything that leaves the frame. One click on a prompt begins
 * to write.
 */
import { writeStyle } from '#shared/page/dom/written-style.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { __EDITOR_READONLY, deckShellOn, waitsForTouchEditing } from '../../core/frame/frame-state.ts';
import { i18n } from '../../core/frame/frame-strings.ts';
import { onHostMessage } from '../../core/frame/host-link.ts';
import { chromeStyle, elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { onAttributesChanged } from '../../core/hygiene/page-watch.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { aroundAllWords } from '../../core/identity/key-styles.ts';
import { textEditing } from '../../core/neighbours/text-editing.ts';
import {
  PLACEHOLDER_ATTR,
  PLACEHOLDER_PROMPT_ATTR,
  PLACEHOLDER_TEXT_ATTR,
} from '../../core/operations/fit-wrappers.ts';
import { clearDeckPlaceholder } from '../../core/selection/deck-placeholder.ts';

/** Fills the slide's empty boxes with prompts. */
export function hydratePlaceholderBoxes(slide: HTMLElement): void {
  const boxes = [...slide.querySelectorAll<HTMLElement>(TEXT_BOX)].filter((box) => !box.querySelector(FILLED));
  // What is given up for a prompt, or added for it, is a change of the page; the prompt itself is none.
  let isChanged = false;
  boxes.forEach((box, place) => {
    if (box.hasAttribute(PLACEHOLDER_ATTR) && !showsPrompt(box)) clearDeckPlaceholder(box);
    const isTaken = isInUse(box) || /\S/.test(box.textContent) || isPaintedShape(box);
    const target = isTaken ? null : emptyLineIn(box);
    if (!target) return;
    const isTitle = /^h/.test(target.localName) || (place === 0 && !box.querySelector('ul, ol'));
    if (target.localName === 'li' && !__EDITOR_READONLY) {
      const others = [...target.parentElement!.children].filter(
        (el) => el !== target && el.localName === 'li' && !showsSomething(el),
      );
      for (const item of others) item.remove();
      isChanged ||= others.length > 0;
    }
    prompt(box, target, isTitle ? 'title' : 'body');
  });
  for (const box of slide.querySelectorAll<HTMLElement>(`[${PLACEHOLDER_ATTR}="body"]`)) {
    if (box.style.height || __EDITOR_READONLY) continue;
    const top = box.style.top.endsWith('%') ? Number.parseFloat(box.style.top) : 0;
    writeStyle(box, 'height', `${Math.round(Math.max(20, 92 - top))}%`);
    isChanged = true;
  }
  if (isChanged && slide.isConnected)
    sendContentChanged(buildCssSelector(slide), { machine: true, elements: [slide] });
}

/** Gives a slide that was just added the look of the nearest one of its role, and its prompts. */
export function hydrateNewSlide(
  slide: HTMLElement,
  sibling: HTMLElement | null,
  slides: readonly HTMLElement[],
): void {
  const roleOf = (el: Element) => el.getAttribute('data-slide-role') ?? '';
  const others = slides.filter((el) => el !== slide);
  const from = sibling ? others.indexOf(sibling) : others.length - 1;
  const nearest = [...others.slice(0, from + 1).reverse(), ...others.slice(from + 1)];
  const look = (nearest.find((el) => roleOf(el) === roleOf(slide)) ?? sibling)?.getAttribute('class');
  if (look && !slide.hasAttribute('class')) slide.setAttribute('class', look);
  hydratePlaceholderBoxes(slide);
}

export function ensureDeckPlaceholderCss(): void {
  if (document.getElementById(STYLE_ID)) return;
  // A slide may be dark: the words are thinned in their own colour.
  chromeStyle(
    STYLE_ID,
    'deck-placeholder',
    `[${PLACEHOLDER_ATTR}] { outline: 1px solid color-mix(in srgb, currentcolor 22%, transparent); outline-offset: 0; }
[${PLACEHOLDER_ATTR}="body"] [${PLACEHOLDER_TEXT_ATTR}] { color: color-mix(in srgb, currentcolor 55%, transparent); }`,
  );
}

export function installPlaceholders(): void {
  onHostMessage('set-i18n', () => queueMicrotask(translatePrompts));
  // A box that is left empty gets its prompt back once the keyboard has gone.
  onAttributesChanged(['contenteditable'], (changes) => {
    const slides = new Set(
      changes.map(({ target }) => elementOf(target)!.closest<HTMLElement>('[data-lumivex-slide]')),
    );
    slides.delete(null);
    if (!deckShellOn || !slides.size) return;
    requestAnimationFrame(() => {
      for (const slide of slides) if (slide!.isConnected) hydratePlaceholderBoxes(slide!);
    });
  });
  // The click itself selects the box first.
  addEventListener(
    'click',
    ({ target, clientX, clientY, ctrlKey, metaKey, shiftKey }) => {
      const box = deckShellOn ? elementOf(target)?.closest<HTMLElement>(`[${PLACEHOLDER_ATTR}]`) : null;
      if (!box || ctrlKey || metaKey || shiftKey || waitsForTouchEditing()) return;
      setTimeout(() => {
        // Keys may have come before the timer: their words are where the caret is.
        if (!isWrittenIn(box)) textEditing.openTextAt(box, clientX, clientY);
      });
    },
    true,
  );
}

const STYLE_ID = 'lx-deck-placeholder';
const TEXT_BOX = '[data-lumivex-box]:not([data-lx-shape], [data-lx-line])';
const FILLED = '[data-lx-pending], [data-lx-object], [data-lx-element], figure';
/** Elements that show what stands in them, and nothing else unless the page gives them a look. */
const BARE =
  'br, p, ul, ol, li, div, b, strong, i, em, u, s, strike, del, ins, span, font, a, mark, small, sub, sup, code';

function isInUse(box: Element): boolean {
  return isWrittenIn(box) || box.contains(document.activeElement);
}

function isWrittenIn(box: Element): boolean {
  const editing = textEditing.editingElement();
  return editing !== null && box.contains(editing);
}

/** A coloured shape from another program's slide: it holds a space that doesn't break, and nobody was to write there. */
function isPaintedShape(box: HTMLElement): boolean {
  const { background, backgroundColor, border } = box.style;
  return /^\s*\u00a0\s*$/.test(box.textContent) && Boolean(background || backgroundColor || border);
}

/** Others may have written there meanwhile. */
function showsPrompt(box: Element): boolean {
  const line = box.querySelector(`[${PLACEHOLDER_TEXT_ATTR}]`);
  return line !== null && line.textContent === box.getAttribute(PLACEHOLDER_PROMPT_ATTR);
}

function emptyLineIn(box: Element): HTMLElement | undefined {
  for (const lines of ['h1, h2, h3', 'p', 'li']) {
    const line = [...box.querySelectorAll<HTMLElement>(lines)].find((el) => !showsSomething(el));
    if (line) return line;
  }
  return undefined;
}

/**
 * Whether a line without words holds a picture, a player, an icon or a coloured bar. The formats that a deletion has left
 * around a line break are nothing.
 */
function showsSomething(line: Element): boolean {
  return [...line.querySelectorAll('*')].some((el) => {
    if (isOverlayElement(el)) return false;
    if (!el.matches(BARE)) return true;
    return !el.childElementCount && (el.hasAttribute('class') || !isLookOfWords(el as HTMLElement));
  });
}

function isLookOfWords({ style }: HTMLElement): boolean {
  return Array.from(style).every((property) => /^(font|color|text-decoration|background-color)/.test(property));
}

function prompt(box: Element, line: Element, kind: 'title' | 'body'): void {
  // An outline says itself what belongs there.
  const hint = line.getAttribute('data-lx-placeholder')?.trim();
  const text = hint || i18n(kind === 'title' ? 'deckPlaceholderTitle' : 'deckPlaceholderBody');
  aroundAllWords(line).textContent = text;
  line.setAttribute(PLACEHOLDER_TEXT_ATTR, '');
  box.setAttribute(PLACEHOLDER_ATTR, kind);
  box.setAttribute(PLACEHOLDER_PROMPT_ATTR, text);
}

function translatePrompts(): void {
  for (const line of document.querySelectorAll(`[${PLACEHOLDER_ATTR}] [${PLACEHOLDER_TEXT_ATTR}]`)) {
    const box = line.closest(`[${PLACEHOLDER_ATTR}]`)!;
    if (line.textContent !== box.getAttribute(PLACEHOLDER_PROMPT_ATTR)) continue;
    prompt(box, line, box.getAttribute(PLACEHOLDER_ATTR) as 'title' | 'body');
  }
}
