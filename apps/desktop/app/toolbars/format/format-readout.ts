// What the format panel shows of the current look. A command shows at once, before the page has reported it.
import type { ElementLook } from '#shared/frame/formatting-state.ts';
import { type CommandName, SIZE_WHERE_LEFT } from '#shared/frame/toolbar-action.ts';
import type { Feature } from '../../core/analytics/feature-registry.ts';
import { FONT_FAMILIES } from '../fonts/font-families.ts';
import { hexOf } from '../selection/caret-readout.ts';

export type Align = 'left' | 'center' | 'right' | 'justify';

/**
 * A colour of null means that there is none to show, which is also what 'transparent' turns into
 * for ground, highlight and border.
 */
export interface FormatReadout {
  color: string | null;
  size?: number;
  /**
   * The value of a font family and not its CSS stack, though the fontName command carries the
   * stack.
   */
  fontFamily: string;
  bold: boolean;
  italic: boolean;
  underline: boolean;
  strikethrough: boolean;
  /** Not known of several that differ. */
  align?: Align;
  highlight: string | null;
  bg: string | null;
  borderColor: string | null;
  borderWidth: number;
  radius: number;
}

/**
 * Read both ways: from command to alignment in readoutAfter, and as pairs in ALIGNMENTS, so the
 * order here is the order of the buttons.
 */
export const ALIGN_OF: Readonly<Partial<Record<CommandName, Align>>> = {
  justifyLeft: 'left',
  justifyCenter: 'center',
  justifyRight: 'right',
  justifyFull: 'justify',
};
/** Each with the command that aligns a text so. */
export const ALIGNMENTS = Object.entries(ALIGN_OF) as [CommandName, Align][];

/**
 * A command that is not listed counts as no feature, and the panel then tracks nothing for it.
 */
export const FORMAT_FEATURE: Readonly<Record<string, Feature>> = {
  bold: 'format.text_style',
  italic: 'format.text_style',
  underline: 'format.text_style',
  strikethrough: 'format.text_style',
  justifyLeft: 'format.align',
  justifyCenter: 'format.align',
  justifyRight: 'format.align',
  justifyFull: 'format.align',
  insertUnorderedList: 'format.list',
  insertOrderedList: 'format.list',
  foreColor: 'format.color',
  backColor: 'format.color',
  fillColor: 'format.color',
  borderColor: 'format.color',
  fontSize: 'format.font_size',
  [SIZE_WHERE_LEFT]: 'format.font_size',
};

/**
 * Foretells the look after a command without changing now. A value that is missing or cannot be
 * read leaves the old one in place.
 */
export function readoutAfter(now: FormatReadout, command: CommandName, value?: string): FormatReadout {
  const color = (before: string | null) => (value === 'transparent' ? null : value || before);
  // Zero is a real width, so '0px' gives 0. Only a value without a number falls back to before.
  const pixels = (before: number) => numberIn(value) ?? before;
  switch (command) {
    case 'bold':
    case 'italic':
    case 'underline':
    case 'strikethrough':
      // Works because these four commands are named like their fields.
      return { ...now, [command]: !now[command] };
    case 'removeFormat':
      // Only the four marks are cleared. Font, size, colours and alignment stay as shown.
      return { ...now, bold: false, italic: false, underline: false, strikethrough: false };
    case 'foreColor':
      // Text always keeps some colour here, so there is no turn to null as for the other three.
      return { ...now, color: value || now.color };
    case 'fontSize':
    case SIZE_WHERE_LEFT:
      return { ...now, size: numberIn(value) ?? now.size };
    case 'fontName': {
      // Looks the stack up by exact equality. One that is not in the list leaves the shown font as
      // it was.
      const font = FONT_FAMILIES.find(({ stack }) => stack === (value ?? ''));
      return { ...now, fontFamily: font ? font.value : now.fontFamily };
    }
    case 'backColor':
      return { ...now, highlight: color(now.highlight) };
    case 'fillColor':
      return { ...now, bg: color(now.bg) };
    // A colour on width 0 brings the width to 2, while a width of 4 stays. Taking the colour away
    // sets 0, so the next colour starts at 2 again.
    case 'borderColor':
      // A border without a width is not seen.
      return value === 'transparent'
        ? { ...now, borderColor: null, borderWidth: 0 }
        : { ...now, borderColor: color(now.borderColor), borderWidth: now.borderWidth || 2 };
    case 'borderWidth':
      return { ...now, borderWidth: pixels(now.borderWidth) };
    case 'borderRadius':
      return { ...now, radius: pixels(now.radius) };
    default:
      // Commands that change nothing shown, such as lists, return the same object, so React has no
      // new state to draw.
      return ALIGN_OF[command] ? { ...now, align: ALIGN_OF[command] } : now;
  }
}

/** What the panel shows of an element's ground and border, and of the colour behind its words. */
export function readoutOfLook(
  look: { readonly [Style in keyof ElementLook]?: string | null } = {},
): Pick<FormatReadout, 'highlight' | 'bg' | 'borderColor' | 'borderWidth' | 'radius'> {
  // Of sides that differ, the widest.
  const sides = (look.borderWidth ?? '').split(' ').map((side) => Number.parseFloat(side) || 0);
  // '1px 3.6px' gives 4. A missing width splits into one empty part that counts as 0, so there is
  // always a side to compare, and at 0 the border's colour is dropped below.
  const borderWidth = Math.round(Math.max(...sides));
  return {
    highlight: hexOf(look.highlight),
    bg: hexOf(look.backgroundColor),
    borderColor: borderWidth ? hexOf(look.borderColor) : null,
    borderWidth,
    radius: Number.parseFloat(look.borderRadius ?? '') || 0,
  };
}

/**
 * Reads the number at the start, so '12px' gives 12. Null instead of NaN lets callers fall back
 * with ?? and still keep 0.
 */
function numberIn(value: string | undefined): number | null {
  const found = Number.parseFloat(value ?? '');
  return Number.isNaN(found) ? null : found;
}
