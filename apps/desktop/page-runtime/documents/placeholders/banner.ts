/**
 * Keeps the person aware of what is still to be filled in: a hint at every placeholder, and a banner that counts them,
 * leads to the next one, and says when the last is done.
 */
import { FLASH_CLASS } from '#shared/page/editor-marks.ts';
import { __EDITOR_MODE_DETECT__ } from '../../core/frame/frame-state.ts';
import { i18n, i18nCount } from '../../core/frame/frame-strings.ts';
import { postToHost } from '../../core/frame/host-link.ts';
import { __asInternal, chromeStyle, cssString } from '../../core/frame/runtime-chrome.ts';
import { canvas } from '../../core/neighbours/canvas.ts';
import { h, leaveAndRemove, strokes, tkButton, tkRoot } from '../../core/tool-kit/tool-elements.ts';
import { tr, uiDir } from '../../core/tool-kit/tool-strings.ts';
import { defineToolCss, tkCss } from '../../core/tool-kit/tool-styles.ts';
import {
  listUnfilledPlaceholders,
  looksLikeUnfilledAffordance,
  PLACEHOLDER_ATTR,
  PLACEHOLDER_CLASS_TOKEN,
  PLACEHOLDER_ORIG_ATTR,
} from './unfilled.ts';

/**
 * The banner is looked up by this id at each painting and finishing, so another is built only when
 * none stands in the document.
 */
export const BANNER_ID = 'veskarune-placeholder-banner';
export const TAB_WORDS_STYLE_ID = 'lx-placeholder-tab-words';

/**
 * Words ready to be shown, with the number already in the first. Those for the finished state go
 * to finishPlaceholderBanner instead.
 */
export interface BannerWords {
  items: string;
  hint: string;
  jump: string;
}

/** The place of the last jump in the list of unfilled placeholders. */
let __placeholderJumpIndex = -1;

/**
 * The list is taken anew at each call, so no count has to be kept in step with the page. With none
 * left, the banner turns to its finished state. Outside the editor mode, or while there is no
 * body, nothing happens.
 */
export function refreshPlaceholderBanner(): void {
  if (!__EDITOR_MODE_DETECT__ || !document.body) return;
  const count = listUnfilledPlaceholders().length;
  if (!count) {
    finishPlaceholderBanner(i18n('placeholders.allDone'));
    return;
  }
  paintPlaceholderTabWords();
  const words = {
    items: i18nCount('placeholders.itemsToComplete', count),
    hint: i18n('placeholders.fillHint'),
    jump: i18n('placeholders.jumpToNext'),
  };
  paintPlaceholderBanner(count, words, jumpToNextPlaceholder);
}

/** Takes the mark off a placeholder that has been written over. */
export function clearPlaceholderMarkerIfFilled(el: Element | null): void {
  // Null, an element without the mark and one that still looks unfilled are left as they are, so
  // the banner is repainted only after a mark has gone.
  if (!el?.hasAttribute(PLACEHOLDER_ATTR) || looksLikeUnfilledAffordance(el)) return;
  removePlaceholderMarker(el);
  refreshPlaceholderBanner();
}

/**
 * Leaves the banner as it is: a caller that wants the new count shown has to refresh it
 * afterwards.
 */
export function removePlaceholderMarker(el: Element): void {
  el.removeAttribute(PLACEHOLDER_ATTR);
  el.removeAttribute(PLACEHOLDER_ORIG_ATTR);
  el.classList.remove(PLACEHOLDER_CLASS_TOKEN, FLASH_CLASS);
  // Otherwise an empty class attribute would stay behind in the page's markup.
  if (!el.classList.length) el.removeAttribute('class');
}

/** Answers how many are left to fill. */
export function jumpToNextPlaceholder(): number {
  if (!__EDITOR_MODE_DETECT__) return 0;
  const unfilled = listUnfilledPlaceholders();
  if (!unfilled.length) {
    // The next jump then begins at the first placeholder again, as -1 + 1 is 0.
    __placeholderJumpIndex = -1;
    refreshPlaceholderBanner();
    return 0;
  }
  // With three unfilled, the index runs 0, 1, 2, and then (2 + 1) % 3 leads back to 0. It stays in
  // range when the list has become shorter, too: after 3, with two left, 4 % 2 is 0.
  __placeholderJumpIndex = (__placeholderJumpIndex + 1) % unfilled.length;
  const next = unfilled[__placeholderJumpIndex]!;
  if (canvas.stagePartOf(next)) canvas.refreshDeckShell();
  try {
    __asInternal(() => next.scrollIntoView({ behavior: 'smooth', block: 'center' }));
  } catch {
    // When the smooth way throws, the placeholder is still brought into view, and the flash and
    // the count below still follow.
    next.scrollIntoView();
  }
  next.classList.add(FLASH_CLASS);
  setTimeout(() => {
    next.classList.remove(FLASH_CLASS);
    if (!next.classList.length) next.removeAttribute('class');
  }, FLASH_MS);
  refreshPlaceholderBanner();
  postToHost('placeholder:count', { count: unfilled.length });
  return unfilled.length;
}

/**
 * The words go into a rule of their own, apart from the fixed look, because they are looked up at
 * each call. That look keeps the tab at opacity 0 until the placeholder is hovered, empty or
 * flashing.
 */
export function paintPlaceholderTabWords(doc: Document = document): void {
  // cssString makes the words a CSS string, and !important lets them win over ordinary content
  // rules of the page for the same ::before.
  const rule = `[${PLACEHOLDER_ATTR}]:not([data-veskarune-overlay])::before { content: ${cssString(tr('toolDialogs.placeholder.tab'))} !important; }`;
  chromeStyle(TAB_WORDS_STYLE_ID, 'placeholder-tab-words', rule, doc);
  chromeStyle('lx-placeholder-look', 'placeholder-look', PLACEHOLDER_LOOK, doc);
}

/** Whoever shows the banner first says what its button does. */
export function paintPlaceholderBanner(count: number, words: BannerWords, onJump: () => void): HTMLElement {
  const banner = document.getElementById(BANNER_ID) ?? buildBanner(onJump);
  part(banner, 'badge').replaceChildren(String(count));
  part(banner, 'label').textContent = words.items;
  part(banner, 'hint').textContent = words.hint;
  part(banner, 'jump-label').textContent = words.jump;
  tkCss(part(banner, 'jump'), { display: null });
  // Also keeps the banner alive: if it was finished and a placeholder turns up 1000 ms later, the
  // timer finds no mark at 2200 ms and removes nothing.
  banner.removeAttribute(DONE_ATTR);
  banner.dir = uiDir();
  return banner;
}

/** Does nothing when no banner is shown. */
export function finishPlaceholderBanner(doneWords: string, holdMs = 2200): void {
  const banner = document.getElementById(BANNER_ID);
  // Refreshes may come again while the finished banner is held; they must not start a further
  // timer each.
  if (!banner || banner.getAttribute(DONE_ATTR) === '1') return;
  part(banner, 'label').textContent = doneWords;
  // An empty hint is hidden by the :empty rule of the look, so it leaves no blank line.
  part(banner, 'hint').textContent = '';
  part(banner, 'badge').replaceChildren(
    strokes('<path d="M5 12.5l4.5 4.5L19 7.5" pathLength="1"/>', 24, 16, 2.6),
  );
  tkCss(part(banner, 'jump'), { display: 'none' });
  banner.setAttribute(DONE_ATTR, '1');
  setTimeout(() => {
    // Both are asked again after the wait, since the banner may have been replaced or put back to
    // counting by then.
    if (document.getElementById(BANNER_ID) === banner && banner.getAttribute(DONE_ATTR) === '1')
      leaveAndRemove(banner, 200);
  }, holdMs);
}

const DONE_ATTR = 'data-qz-ph-done';
const FLASH_MS = 1400;

/**
 * Builds the frame without any words and puts it into the body. paintPlaceholderBanner fills the
 * parts right afterwards, in the same run, so the empty frame isn't seen.
 */
function buildBanner(onJump: () => void): HTMLElement {
  defineToolCss('placeholder-banner', BANNER_LOOK);
  const banner = tkRoot('lxk-phb', 'placeholder-banner');
  banner.id = BANNER_ID;
  banner.setAttribute('role', 'status');
  const text = h('div', 'lxk-phb-text');
  const label = marked(h('div', 'lxk-phb-label'), 'label');
  label.setAttribute('aria-live', 'polite');
  text.append(label, marked(h('div', 'lxk-phb-hint'), 'hint'));
  const jump = marked(
    tkButton({
      kind: 'primary',
      size: 'sm',
      onClick(event) {
        event.preventDefault();
        // Keeps the click from handlers further up in the page.
        event.stopImmediatePropagation();
        onJump();
      },
    }),
    'jump',
  );
  jump.dataset.testid = 'placeholder-jump-next';
  jump.append(strokes('<path d="M12 5v14M6 13l6 6 6-6"/>', 24, 15, 2.2), marked(h('span'), 'jump-label'));
  // The caret and what is selected stay where they are.
  jump.addEventListener('mousedown', (event) => {
    event.preventDefault();
    event.stopPropagation();
  });
  banner.append(marked(h('span', 'lxk-phb-disc'), 'badge'), text, jump);
  document.body.append(banner);
  return banner;
}

/**
 * Hands back the same element with its own type, so that calls can be nested while the banner is
 * built.
 */
function marked<E extends HTMLElement>(el: E, name: string): E {
  el.setAttribute(`data-qz-ph-${name}`, '');
  return el;
}

/**
 * The name must be one that buildBanner has marked: badge, label, hint, jump or jump-label. For
 * others the query gives null, which the type hides.
 */
function part(banner: HTMLElement, name: string): HTMLElement {
  return banner.querySelector<HTMLElement>(`[data-qz-ph-${name}]`)!;
}

/**
 * The banner's start edge is put at the middle and then moved back by half its own width; from
 * right to left, that move goes the other way. Window lengths are divided by the zoom: at 1200
 * pixels and a zoom of 1.5, the widest is 800 - 32 = 768.
 */
const BANNER_LOOK = `
.lxk-phb {
  position: fixed;
  inset-inline-start: 50%;
  bottom: calc(20px + var(--lx-stage-reserve-b, 0px) / var(--lx-ui-zoom, 1));
  z-index: 2147483640;
  display: flex;
  align-items: center;
  gap: 12px;
  width: max-content;
  max-width: calc(100vw / var(--lx-ui-zoom, 1) - 32px);
  padding: 8px 8px 8px 12px;
  border: 1px solid var(--ds-line);
  border-radius: var(--ds-radius);
  background: var(--ds-raised);
  box-shadow: var(--ds-shadow-2);
  transform: translateX(-50%);
}
.lxk-phb[dir="rtl"] { padding: 8px 12px 8px 8px; transform: translateX(50%); }
.lxk-phb-disc {
  display: grid;
  place-items: center;
  flex: none;
  min-width: 28px;
  height: 28px;
  padding: 0 6px;
  border-radius: 14px;
  background: var(--ds-accent-soft);
  color: var(--ds-accent-strong);
  font-weight: 600;
  font-variant-numeric: tabular-nums;
}
.lxk-phb-text { display: block; min-width: 0; padding-inline-end: 4px; }
.lxk-phb-label { display: block; font-weight: 600; line-height: 20px; }
.lxk-phb-hint { display: block; color: var(--ds-ink-3); font-size: 13px; line-height: 18px; }
.lxk-phb-hint:empty { display: none; }
`;

/** The page's own rules come first, so that no placeholder moves because it is marked. */
const PLACEHOLDER_LOOK = `
:where([${PLACEHOLDER_ATTR}]:not([data-veskarune-overlay])) {
  position: relative;
  outline: 1.5px dashed #0f766e;
  outline-offset: 2px;
  border-radius: 3px;
  cursor: pointer;
}
:where([${PLACEHOLDER_ATTR}]:not([data-veskarune-overlay]):empty) { min-height: 24px; min-width: 48px; }
:where(div, figure, section):where([${PLACEHOLDER_ATTR}]:empty) { min-height: 120px; }
[${PLACEHOLDER_ATTR}]:not([data-veskarune-overlay])::before {
  position: absolute;
  inset: auto auto calc(100% + 2px) -2px;
  z-index: 1;
  padding: 0 7px;
  border-radius: 5px 5px 5px 0;
  background: #0f766e;
  color: #fff;
  font: 500 13px/20px system-ui, sans-serif;
  letter-spacing: 0;
  text-transform: none;
  white-space: nowrap;
  pointer-events: none;
  opacity: 0;
  transition: opacity 0.14s;
}
[${PLACEHOLDER_ATTR}]:empty::before { inset: 8px auto auto 8px; border-radius: 5px; }
[${PLACEHOLDER_ATTR}]:hover::before, [${PLACEHOLDER_ATTR}]:empty::before, .${FLASH_CLASS}::before { opacity: 1; }
[${PLACEHOLDER_ATTR}].${FLASH_CLASS} { outline: 3px solid #0f766e; }
[${PLACEHOLDER_ATTR}][data-lxp-filling] { opacity: 0.5; cursor: progress; }
`;
