// The format at the caret, while the selected element is being written in.
import type { FormattingState } from '#shared/frame/formatting-state.ts';
import { matchFontFamily } from '../fonts/font-families.ts';
import type { Align } from '../format/format-readout.ts';

export interface CaretReadout {
  bold: boolean;
  italic: boolean;
  underline: boolean;
  strike: boolean;
  align: Align;
  size?: number;
  fontFamily?: string;
  color?: string;
}

/** What the selection bar shows. */
export interface BarReadout extends Omit<CaretReadout, 'align' | 'fontFamily'> {
  /** Not known of several that differ. */
  align?: Align;
  /** A value of the offered fonts. */
  font?: string;
}

/**
 * Null unless the element being written in is the very one that `selector` names; the caller then
 * reads the element's own styles instead.
 */
export function caretReadout(state: FormattingState | null, selector: string | undefined): CaretReadout | null {
  if (!state?.editing || state.editing !== selector) return null;
  const { bold, italic, underline, strikethrough: strike, caret } = state;
  // A missing or unreadable size becomes NaN, which fails the test for more than 0, so `size` is
  // left out. "15.6px" gives 16.
  const size = Math.round(Number.parseFloat(caret?.fontSize ?? ''));
  return {
    bold,
    italic,
    underline,
    strike,
    align: alignOf(state),
    ...(size > 0 ? { size } : {}),
    ...(caret?.fontFamily ? { fontFamily: caret.fontFamily } : {}),
    ...(caret?.color ? { color: caret.color } : {}),
  };
}

/**
 * The stack of fonts becomes a value of the offered fonts, and the colour a hex one. A colour that
 * `hexOf` can't give is left out, so the result has no `color` at all.
 */
export function fromCaret({ fontFamily, color, ...same }: CaretReadout): BarReadout {
  const hex = hexOf(color);
  return {
    ...same,
    ...(fontFamily ? { font: matchFontFamily(fontFamily) } : {}),
    ...(hex ? { color: hex } : {}),
  };
}

/** Null for what can't be seen. */
export function hexOf(color: string | null | undefined): string | null {
  const text = (color ?? '').trim().toLowerCase();
  if (/^#[\da-f]{6}$/.test(text)) return text;
  // Takes commas or spaces between the parts, and a slash before the alpha. Names and short hex
  // forms don't match and give null. An alpha of 0 gives null too; any other alpha is dropped.
  const found = /^rgba?\(\s*([\d.]+)[,\s]+([\d.]+)[,\s]+([\d.]+)(?:[,\s/]+([\d.]+)%?)?\s*\)$/.exec(text);
  if (!found || Number(found[4] ?? 1) === 0) return null;
  // "rgb(17, 17, 19)" becomes "#111113"; the padding keeps a part below 16 at two digits.
  const digits = found.slice(1, 4).map((part) => Math.round(Number(part)).toString(16).padStart(2, '0'));
  return `#${digits.join('')}`;
}

/**
 * The computed alignment decides if there is one, and "start" then counts as left. The flags of
 * the commands are asked only when it is empty.
 */
function alignOf({ caret, justifyCenter, justifyRight, justifyFull }: FormattingState): Align {
  const computed = (caret?.textAlign ?? '').toLowerCase();
  if (computed.includes('center')) return 'center';
  if (/right|end/.test(computed)) return 'right';
  if (computed.includes('justify')) return 'justify';
  if (computed) return 'left';
  return justifyCenter ? 'center' : justifyRight ? 'right' : justifyFull ? 'justify' : 'left';
}
