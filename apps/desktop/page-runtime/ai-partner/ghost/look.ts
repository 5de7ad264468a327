/**
 * How a suggestion looks: the words as faint as they can be read on light and dark pages, in the sizes that the page gives
 * to what will land.
 */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { elementKind } from '#shared/page/making/element-kinds.ts';
import type { SuggestionLine } from '#shared/page/suggestion/lines.ts';
import { chromeStyle } from '../../core/frame/runtime-chrome.ts';
import { LOOK } from '../../core/tool-kit/tool-look.ts';
import { defineToolCss } from '../../core/tool-kit/tool-styles.ts';

/** Puts the styles into the document, unless they are there. */
export function ensureCss(): void {
  chromeStyle('lx-ac-css', 'ac-css', CSS_TEXT);
  defineToolCss('ac-off', TOOL_CSS);
}

export interface HeadingLook {
  fontSize: string;
  fontWeight: string;
  lineHeight: string;
  marginTop: string;
}

export interface GhostLook {
  /** From the left edge of the block's content to the text of a list item, in pixels of the window. */
  listIndent: number;
  specialLabel(line: SuggestionLine): string;
  /** How the page's first heading of a level looks; null when there is none. */
  heading(level: number): HeadingLook | null;
}

/** `left` is where the content of the block begins. */
export function ghostLook(block: Element, left: number): GhostLook {
  const root = lookRoot(block);
  const item = block.localName === 'li' ? block : firstAuthored(root, 'ul > li, ol > li');
  const inside = item && item.getBoundingClientRect().left + pixels(getComputedStyle(item).paddingLeft);
  return {
    listIndent: inside === null ? LIST_INDENT : Math.max(0, inside - left),
    specialLabel({ special }) {
      const kind = special?.kind ?? '';
      const label = elementKind(kind)?.label ?? kind;
      return special?.attrs.dataset ? `${label} · ${special.attrs.dataset}` : label;
    },
    heading(level) {
      const heading = firstAuthored(root, `h${level}`);
      if (!heading) return null;
      const { fontSize, fontWeight, lineHeight, marginTop } = getComputedStyle(heading);
      return { fontSize, fontWeight, lineHeight, marginTop };
    },
  };
}

/** The tab, the slide or the page whose blocks look alike. */
export function lookRoot(block: Element): Element {
  return block.closest('[data-lx-doc-tab], [data-lumivex-slide]') ?? document.body;
}

export function firstAuthored(root: Element, selector: string): Element | null {
  for (const el of root.querySelectorAll(selector)) if (!el.closest(`[${OVERLAY_ATTR}]`)) return el;
  return null;
}

export function pixels(length: string): number {
  return Number.parseFloat(length) || 0;
}

/** On the block that a suggestion belongs to. */
export const GHOST_ATTR = 'data-lxp-ac-ghost';

const LIST_INDENT = 40;

/** A page may style every `div` and `span`: the id outweighs it. */
const A = ':not(#lx-ac)';
const FONT = LOOK['--ds-font'];

const CSS_TEXT = `
/* What an empty line says by itself would stand under the suggestion. */
[data-lx-placeholder][${GHOST_ATTR}]${A}::before { visibility: hidden; }
.ac-ghost${A} {
  position: absolute; z-index: 2147483000; box-sizing: border-box; display: block; margin: 0; padding: 0; border: 0;
  background: none; text-align: start; text-decoration: none; pointer-events: none; transform-origin: 0 0;
  color: color-mix(in srgb, var(--ac-ink) 60%, transparent); white-space: pre-wrap; overflow-wrap: break-word;
}
.ac-l${A} { display: block; position: relative; margin: 0; padding: 0; border: 0; background: none; color: inherit; text-indent: 0; }
.ac-at${A} { padding: 0; margin: 0; }
.ac-covers${A}, .ac-over${A} .ac-words { background: var(--ac-paper); box-decoration-break: clone; }
/* Where a page ends there is no room to make: it lies over what follows. */
.ac-over${A} .ac-words { padding-block: 0.25em; }
.ac-over${A} > .ac-l:not(:first-child) { background: var(--ac-paper); box-shadow: 0 0 0 5px var(--ac-paper); }
.ac-ghost${A} .ac-tint { opacity: 0.7; }
.ac-mark${A} { position: absolute; top: 0; box-sizing: border-box; width: 4em; padding: 0; padding-inline-end: 0.7em; text-align: end; white-space: nowrap; }
.ac-quote${A} { padding-inline-start: 1em; border-inline-start: 3px solid currentColor; }
.ac-callout${A} { padding: 0.6em 1em; border: 1px solid color-mix(in srgb, var(--ac-ink) 25%, transparent); border-radius: 8px; }
.ac-table${A} { width: 100%; border-collapse: collapse; margin: 0; background: none; color: inherit; font: inherit; }
.ac-table${A} :is(th, td) {
  padding: 6px 10px; border: 1px solid color-mix(in srgb, var(--ac-ink) 22%, transparent);
  background: none; color: inherit; font-size: inherit; text-align: start;
}
.ac-table${A} th { font-weight: 600; }
.ac-math-block${A} { display: block; text-align: center; }
.ac-new${A} { color: color-mix(in srgb, var(--ac-ink) 90%, transparent); }
.ac-special${A} {
  padding: 14px 16px; border: 1px dashed color-mix(in srgb, var(--ac-ink) 35%, transparent); border-radius: 10px;
}
.ac-kind${A} { display: block; margin-bottom: 2px; font: 600 13px/1.4 system-ui, sans-serif; }
.ac-card${A} { padding: 0; border: 0; }
.ac-card${A} > figure { display: block; margin: 0; padding: 0; border: 0; background: none; color: inherit; opacity: 0.8; }
.ac-made${A} {
  display: grid; grid-template-columns: auto minmax(0, 1fr); align-items: center; gap: 16px; box-sizing: border-box; min-height: 92px;
  padding: 14px 16px; border: 1px dashed color-mix(in srgb, var(--ac-ink) 35%, transparent); border-radius: 10px; white-space: normal;
}
.ac-made${A} > figure { opacity: 1; }
.ac-made${A} figcaption { display: block; margin: 0; padding: 0; color: inherit; font: inherit; text-align: start; }
.ac-art${A} {
  display: grid; place-items: center; width: 80px; height: 62px; border-radius: 6px;
  background: color-mix(in srgb, var(--ac-ink) 7%, transparent);
}
.ac-art${A} > svg { width: 56px; height: 44px; }

.ac-hint${A}, .ac-tx-hint${A}, .ac-box-k${A} {
  display: inline-flex; align-items: center; gap: 5px; height: 0; margin-inline-start: 10px; vertical-align: middle;
  color: color-mix(in srgb, var(--ac-ink, currentColor) 62%, transparent);
  font: 500 12px/1 ${FONT}; letter-spacing: 0; word-spacing: 0; text-indent: 0; text-transform: none; white-space: nowrap;
}
/* It takes no room in the line, which would wrap for it alone. */
.ac-l${A} > .ac-hint { position: relative; inset-inline-start: 5px; width: 0; margin: 0; }
/* Over a picture it can still be read. */
.ac-pill${A} { display: inline-flex; flex: none; align-items: center; gap: 5px; padding: 0 6px; border-radius: 8px; background: var(--ac-paper); }
.ac-after${A} > .ac-hint { inset-inline-start: -6px; }
.ac-after${A} { display: block; height: 34px; padding-top: 17px; box-sizing: border-box; font-size: 12px; line-height: 0; }
/* Beyond the edge of the window it would be lost. */
.ac-l${A} > .ac-hint.ac-under { position: absolute; top: calc(100% + 14px); inset-inline: auto 0; width: auto; }
.ac-box-k${A} { height: auto; margin: 0; }
/* Where the keyboard is elsewhere, the key takes nothing. A press still does. */
:root:not(:focus-within) :is(.ac-hint${A}, .ac-tx-hint${A}, .ac-box-k${A}) { visibility: hidden; }
.ac-ok${A} { visibility: visible; }
.ac-k${A} {
  display: inline-block; padding: 3px 6px; border: 1px solid color-mix(in srgb, currentColor 45%, transparent);
  border-radius: 5px; background: var(--ac-paper, transparent); color: inherit; font: 600 11px/1 ${FONT};
}
.ac-ok${A}, .ac-more${A} {
  display: inline-grid; place-items: center; box-sizing: border-box; width: 22px; height: 22px; border: 1px solid transparent;
  border-radius: 6px; color: inherit; font: 700 13px/1 ${FONT}; cursor: pointer; pointer-events: auto;
  background: var(--ac-paper, transparent); user-select: none;
}
.ac-ok${A} { border-color: color-mix(in srgb, currentColor 45%, transparent); }
.ac-ok${A}:hover, .ac-more${A}:hover { background: color-mix(in srgb, currentColor 18%, var(--ac-paper, transparent)); }
.ac-ok${A} svg { display: block; }
@media (pointer: coarse) {
  .ac-ok${A}, .ac-more${A} { width: 40px; height: 40px; border-radius: 10px; }
}

.ac-replaced${A} {
  position: absolute; z-index: 2147482999; box-sizing: border-box; margin: 0; padding: 0; border: 0; overflow: hidden;
  pointer-events: none; white-space: pre-wrap; overflow-wrap: break-word;
}
.ac-gone${A} { color: inherit; opacity: 0.5; text-decoration: line-through; }

.ac-wait${A} {
  position: absolute; z-index: 2147482999; margin: 0; padding: 0; border: 0; background: none; pointer-events: none;
  white-space: nowrap; animation: ac-come 200ms 350ms ease-out backwards;
}
.ac-wait${A} .ac-tx-hint { color: color-mix(in srgb, var(--ac-ink) 50%, transparent); }
@keyframes ac-come { from { opacity: 0; } }
@media (prefers-reduced-motion: reduce) { .ac-wait${A} { animation-duration: 0s; } }

.ac-sr${A} {
  position: absolute; width: 1px; height: 1px; margin: -1px; padding: 0; border: 0; overflow: hidden;
  clip-path: inset(50%); white-space: nowrap;
}
`;

const TOOL_CSS = `
.lxk-acoff {
  position: fixed;
  z-index: 2147483647;
  display: flex;
  flex-wrap: wrap;
  align-items: center;
  gap: 8px;
  width: max-content;
  max-width: calc(100vw / var(--lx-ui-zoom, 1) - 24px);
  padding: 8px 8px 8px 16px;
  border: 1px solid var(--ds-line);
  border-radius: var(--ds-radius);
  background: var(--ds-raised);
  box-shadow: var(--ds-shadow-2);
  animation: lxk-rise var(--ds-slow) var(--ds-ease);
}
.lxk-acoff:dir(rtl) { padding: 8px 16px 8px 8px; }
.lxk-acoff-q { margin-inline-end: 8px; }

.lxk-acwork {
  position: absolute;
  z-index: 2147483647;
  display: flex;
  align-items: center;
  gap: 6px;
  height: 20px;
  padding: 0 8px;
  border-radius: var(--ds-round);
  background: var(--ds-accent-soft);
  color: var(--ds-accent-strong);
  font-size: 13px;
  line-height: 20px;
  white-space: nowrap;
  pointer-events: none;
}
.lxk-acwork .aim-look { animation: lxk-look 2.4s ease-in-out infinite; }
@keyframes lxk-look { 0%, 100% { transform: translateX(-1.6px); } 50% { transform: translateX(1.6px); } }

.lxk-acask { width: 100%; padding: 6px; }
.lxk-acask-row { display: flex; align-items: flex-end; gap: 6px; }
.lxk-acask-field {
  flex: 1;
  min-width: 0;
  height: var(--ds-control);
  max-height: 140px;
  padding: 5px 8px;
  border: 0;
  background: transparent;
  outline: none;
  font-size: 15px;
  line-height: 22px;
  resize: none;
  field-sizing: content;
}
.lxk-acask-field:focus-visible { outline: none; }
.lxk-acask:focus-within { border-color: var(--ds-accent); outline: 2px solid light-dark(#0c716b40, #5cc9bd59); outline-offset: 0; }
`;
