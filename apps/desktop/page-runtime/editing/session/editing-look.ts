/**
 * How the element looks that is being typed in: a caret that can be seen on any ground, no focus frame around a whole
 * page, selected text in its own colour, and a text cursor. None of it is saved.
 */
import { paintedColor } from '#shared/exports/dom/painted-color.ts';
import { EDITING_CLASS } from '#shared/page/editor-marks.ts';
import { chromeStyle } from '../../core/frame/runtime-chrome.ts';

export const EDIT_CARET_STYLE_ID = 'lx-editing-caret';
export const EDITING_FOCUS_STYLE_ID = 'lx-editing-focus';

/** Below this much opacity a caret can't be seen. */
export const CARET_MIN_ALPHA = 0.15;

export interface Rgba {
  r: number;
  g: number;
  b: number;
  a: number;
}

/** Gives the element and all in it a caret that stands out from what lies behind it. */
export function applyEditingCaretColor(el: Element): void {
  let color = 'auto';
  try {
    const style = getComputedStyle(el);
    const fill = parseCssRgba(style.getPropertyValue('-webkit-text-fill-color'));
    const seen = parseCssRgba(style.caretColor) ?? fill ?? parseCssRgba(style.color);
    const invisible = !seen || seen.a < CARET_MIN_ALPHA || (fill !== null && fill.a < CARET_MIN_ALPHA);
    if (invisible) color = backdropLuminance(el) > 0.5 ? '#1a1a1a' : '#ffffff';
  } catch {
    color = 'auto';
  }
  setCaretColor(color);
}

function setCaretColor(color: string): void {
  const editing = `.${EDITING_CLASS}`;
  chromeStyle(
    EDIT_CARET_STYLE_ID,
    'editing-caret',
    `${editing}, ${editing} * { caret-color: ${color} !important; }`,
  );
}

/**
 * Once per frame, and before the element is asked for its colours: a new look for all in it has a book styled once more. The
 * cursor is set here and not on the element, whose markup is posted while it is being typed in.
 * A page's own selection colour wins over ours: the layer is weaker than any unlayered rule.
 */
export function ensureEditingLook(): void {
  if (!document.getElementById(EDIT_CARET_STYLE_ID)) setCaretColor('auto');
  const editing = `.${EDITING_CLASS}[contenteditable="true"]`;
  chromeStyle(
    EDITING_FOCUS_STYLE_ID,
    'editing-focus',
    `${editing} { cursor: text !important; user-select: text !important; -webkit-user-select: text !important; }
${editing}:focus { outline: none !important; }
${editing} ::selection, ${editing}::selection { color: currentColor; }
@layer lx-editor-selection { ${editing} ::selection, ${editing}::selection { background-color: color-mix(in srgb, Highlight 40%, transparent); } }`,
  );
}

/** Reads a colour as the browser tells it; null for anything else. */
export function parseCssRgba(text: string): Rgba | null {
  const inside = /^rgba?\(([^()]*)\)$/i.exec(paintedColor(text.trim()))?.[1];
  if (inside === undefined) return null;
  const numbers = inside
    .split(/[,/\s]+/)
    .filter(Boolean)
    .map(Number.parseFloat);
  if (numbers.length < 3 || numbers.some(Number.isNaN)) return null;
  return { r: numbers[0]!, g: numbers[1]!, b: numbers[2]!, a: numbers[3] ?? 1 };
}

/** How light the nearest painted ground behind the element is, from 0 to 1. A page without one is white. */
function backdropLuminance(el: Element): number {
  for (let at: Element | null = el; at; at = at.parentElement) {
    const ground = parseCssRgba(getComputedStyle(at).backgroundColor);
    if (ground && ground.a >= 0.5) return (0.2126 * ground.r + 0.7152 * ground.g + 0.0722 * ground.b) / 255;
  }
  return 1;
}
