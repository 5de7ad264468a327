/** How linked values and translation pairs look while they are written in. Nothing of it is part of the page. */
import { CHIP } from '#shared/documents/dom/chips.ts';
import { LINKED_VALUE_ATTR, PAIR_ATTR, PAIR_LANGUAGE_ATTR } from '#shared/documents/linked/markup.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { prefersReducedMotion } from '../../core/frame/reduced-motion.ts';
import { chromeElement, chromeStyle } from '../../core/frame/runtime-chrome.ts';
import { pagePlacer } from '../../core/multi-selection/page-place.ts';

export interface LinkedLook {
  isOn(): boolean;
  setLook(on: boolean): void;
  /** The look depends on whether the page can be edited. */
  refreshLook(): void;
  /** Shows one value as linked for a while, or all of them, though the look is off. */
  peek(id: string | 'all'): void;
  /** Ends the peek at this value, or any. */
  endPeek(id?: string): void;
  peeksAt(id: string): boolean;
  /** Puts a bar beside the block and its twin; null takes them away. */
  markPair(block: HTMLElement | null): void;
  dispose(): void;
}

export function linkedLook(isReadOnly: () => boolean): LinkedLook {
  let isOn = true;
  let peeked: string | null = null;
  let marked: HTMLElement | null = null;
  let bars: HTMLElement[] = [];
  /** The blocks grow and move while they are written in. */
  let placing: ResizeObserver | null = null;

  function paint(): void {
    const isShown = isOn && !isReadOnly();
    const chips = peeked && peeked !== 'all' ? `[${LINKED_VALUE_ATTR}="${CSS.escape(peeked)}"]` : CHIP;
    const css = [isShown ? lookOf(CHIP) : '', peeked && !isReadOnly() ? lookOf(chips, 0.22) : ''];
    if (css.join('') || document.getElementById(STYLE_ID))
      chromeStyle(STYLE_ID, 'linked-look', css.join('') + BARS);
    if (!isShown) markPair(null);
  }

  function markPair(block: HTMLElement | null): void {
    const wanted = isOn && !isReadOnly() ? block : null;
    // The bars may have gone with the page's old content.
    if (marked === wanted && bars.every((bar) => bar.isConnected)) return;
    placing?.disconnect();
    for (const bar of bars) bar.remove();
    bars = [];
    marked = wanted;
    const twin = wanted && twinOf(wanted);
    if (!twin) return;
    const beside = [wanted, twin].map((el) => ({ el, bar: barOf(el) }));
    bars = beside.map(({ bar }) => bar);
    document.body.append(...bars);
    placing = new ResizeObserver(() => placeBars(beside));
    for (const el of [wanted, twin, document.body]) placing.observe(el);
    placeBars(beside);
  }

  paint();
  return {
    isOn: () => isOn,
    setLook(on) {
      isOn = on;
      paint();
    },
    refreshLook: paint,
    peek(id) {
      peeked = id;
      paint();
    },
    endPeek(id) {
      if (peeked === null || (id !== undefined && peeked !== id)) return;
      peeked = null;
      paint();
    },
    peeksAt: (id) => peeked === id || peeked === 'all',
    markPair,
    dispose() {
      markPair(null);
      document.getElementById(STYLE_ID)?.remove();
    },
  };
}

/**
 * The other block of a translation pair. Null where there is a copy of one of the two: nobody can say which text is to follow
 * which, and one would be written over.
 */
export function twinOf(block: Element): HTMLElement | null {
  const id = block.getAttribute(PAIR_ATTR);
  const blocks = id ? document.querySelectorAll<HTMLElement>(`[${PAIR_ATTR}="${CSS.escape(id)}"]`) : [];
  const [twin, ...more] = [...blocks].filter((other) => other !== block);
  const language = block.getAttribute(PAIR_LANGUAGE_ATTR);
  const isCopy = language && twin?.getAttribute(PAIR_LANGUAGE_ATTR) === language;
  return twin && !more.length && !isCopy ? twin : null;
}

/** An element lights up for a moment, so that the eye finds it. */
export function glow(el: Element, delay = 0): void {
  if (prefersReducedMotion()) return;
  el.animate(GLOW, { duration: 900, delay, easing: 'cubic-bezier(.2,.75,.15,1)' });
}

const STYLE_ID = 'lx-linked-look';
const BAR = 'linked-pair-bar';

const GLOW: Keyframe[] = [
  { boxShadow: 'inset 0 0 0 50vmax rgba(20,184,166,0), 0 2px 0 rgba(20,184,166,0)' },
  { boxShadow: 'inset 0 0 0 50vmax rgba(20,184,166,.3), 0 2px 0 rgba(20,184,166,.9)', offset: 0.35 },
  { boxShadow: 'inset 0 0 0 50vmax rgba(20,184,166,0), 0 2px 0 rgba(20,184,166,0)' },
];

function barOf(block: Element): HTMLElement {
  const bar = chromeElement('div', BAR);
  bar.setAttribute('aria-hidden', 'true');
  const language = block.getAttribute(PAIR_LANGUAGE_ATTR);
  if (language) bar.appendChild(document.createElement('span')).textContent = language.toUpperCase();
  return bar;
}

function placeBars(beside: readonly { el: Element; bar: HTMLElement }[]): void {
  const place = pagePlacer();
  const boxes = beside.map(({ el }) => {
    const { left, right, top, height } = el.getBoundingClientRect();
    const isRtl = getComputedStyle(el).direction === 'rtl';
    const box = {
      left: isRtl ? right + 10 : left - 12,
      top: top + 2,
      width: 2,
      height: Math.max(12, height - 4),
    };
    return { isRtl, box };
  });
  for (const [index, { bar }] of beside.entries()) {
    bar.toggleAttribute('data-rtl', boxes[index]!.isRtl);
    place(bar, boxes[index]!.box, 0);
  }
}

/**
 * The browser writes colours and underlines that it finds around the caret into the text that is typed there. Drawn as
 * pictures, they stay where they are.
 */
function lookOf(chips: string, tint = 0.09): string {
  return `@media screen {
${chips} { border-radius: 3px; background: ${drawn(tint)}; }
${chips}:hover { background: ${drawn(tint + 0.11)}; }
}
`;
}

function drawn(tint: number): string {
  const dots = 'repeating-linear-gradient(90deg, rgba(13, 148, 136, .8) 0 2px, transparent 2px 4px)';
  return `${dots} 0 100% / 100% 1.5px no-repeat, linear-gradient(rgba(20, 184, 166, ${tint}) 0 0)`;
}

const BARS = `[${OVERLAY_ATTR}="${BAR}"] {
  position: absolute;
  z-index: 5;
  border-radius: 2px;
  background: rgba(13, 148, 136, .6);
  pointer-events: none;
}
[${OVERLAY_ATTR}="${BAR}"] span {
  position: absolute;
  top: 0;
  right: 6px;
  color: #0d9488;
  font: 600 11px/1.2 system-ui, sans-serif;
}
[${OVERLAY_ATTR}="${BAR}"][data-rtl] span { right: auto; left: 6px; }
@media print { [${OVERLAY_ATTR}="${BAR}"] { display: none; } }
`;
