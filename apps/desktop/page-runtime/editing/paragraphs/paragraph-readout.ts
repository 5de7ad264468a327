/** Reads how the paragraph at the caret is formatted, in the words of the document format bar. Sizes are in points. */
import { DOC_LINE_SPACING_CSS } from '#shared/documents/line-spacing.ts';
import type {
  BlockAlign,
  FirstLineKind,
  ListKind,
  ParagraphExtras,
  ParagraphLook,
} from '#shared/frame/formatting-state.ts';
import { DOC_DEFAULTS } from '#shared/page/format/document-values.ts';
import { parseCssRgba } from '../session/editing-look.ts';

/** `caret` is the element that holds the caret, the block itself or something in it. */
export function readDocCaretFormat(
  block: HTMLElement,
  caret: Element,
  documentSpacing: string = DOC_DEFAULTS.lineSpacing,
  view: Window = window,
): ParagraphLook {
  const own = view.getComputedStyle(block);
  const at = view.getComputedStyle(caret);
  return {
    block: blockKind(block),
    list: listKind(block),
    fontFamily: at.fontFamily,
    fontSizePt: points(at.fontSize),
    align: alignOf(own),
    lineSpacing: docLineSpacingFromCss(block.style.lineHeight) || documentSpacing,
    spaceBeforePt: points(own.marginTop),
    spaceAfterPt: points(own.marginBottom),
    firstLine: firstLineKind(own),
    color: hexColour(at.color) || '#000000',
    highlight: highlightAt(caret, block, view),
  };
}

/**
 * Null columns mean that no ancestor carries the attribute. A hanging indent is reported as a
 * negative first line, taken from the left padding and not from the text indent. `bullet` and
 * `listFormat` stay empty unless the block is a row of the matching kind of list.
 */
export function readParaExtras(block: HTMLElement, view: Window = window): ParagraphExtras {
  const style = view.getComputedStyle(block);
  const list = block.localName === 'li' ? block.parentElement : null;
  const columns = block.closest('[data-lx-doc-columns]');
  const hanging = firstLineKind(style) === 'hanging';
  return {
    keepNext: block.hasAttribute('data-lx-keep-next'),
    keepLines: block.hasAttribute('data-lx-keep-lines'),
    indentLeftPt: points(style.marginLeft),
    indentRightPt: points(style.marginRight),
    firstLinePt: hanging ? -points(style.paddingLeft) : points(style.textIndent),
    border: block.getAttribute('data-lx-border') ?? '',
    bullet: list?.localName === 'ul' ? (list.getAttribute('data-lx-bullet') ?? 'disc') : '',
    listFormat: list?.localName === 'ol' ? (list.getAttribute('data-lx-list-format') ?? '') : '',
    columns: columns && {
      count: Number(columns.getAttribute('data-lx-doc-columns')) || 1,
      gap: columns.getAttribute('data-lx-column-gap') ?? DOC_DEFAULTS.columnGap,
      rule: columns.hasAttribute('data-lx-column-rule'),
    },
  };
}

/** The document spacing that a paragraph's own line height stands for; another number stays as it is. */
export function docLineSpacingFromCss(lineHeight: string): string {
  // `normal` and an empty line height give NaN and so an empty string, on which
  // `readDocCaretFormat` falls back to the document's spacing.
  const height = Number.parseFloat(lineHeight);
  if (!Number.isFinite(height)) return '';
  const name = String(height);
  if (Object.hasOwn(DOC_LINE_SPACING_CSS, name)) return name;
  const far = (spacing: string) => Math.abs(Number(DOC_LINE_SPACING_CSS[spacing]) - height);
  // The keys are sorted as numbers and compared with a strict `<`, so when two spacings are
  // equally far the smaller one wins.
  const nearest = Object.keys(DOC_LINE_SPACING_CSS)
    .sort((a, b) => Number(a) - Number(b))
    .reduce((best, each) => (far(each) < far(best) ? each : best));
  // A height 0.02 away from a table value takes that spacing's name. One that is 0.06 or more away
  // from the nearest stays as its own number.
  return far(nearest) < 0.06 ? nearest : name;
}

/** "#" and six digits; empty for what can't be read or isn't seen. */
export function hexColour(css: string): string {
  const colour = parseCssRgba(css);
  if (!colour || colour.a === 0) return '';
  // rgb(32, 33, 36) becomes #202124. The padding keeps two digits for parts below 16, and partial
  // transparency is dropped.
  return `#${[colour.r, colour.g, colour.b].map((part) => Math.round(part).toString(16).padStart(2, '0')).join('')}`;
}

function blockKind(block: Element): string {
  const style = block.getAttribute('data-lx-style');
  return style === 'title' || style === 'subtitle' ? style : block.localName;
}

function listKind(block: Element): ListKind | null {
  if (block.localName !== 'li') return null;
  // A check list is told by its attribute before the tag is looked at, so an `ol` marked that way
  // still reads as `check`.
  if (block.parentElement?.getAttribute('data-lx-list') === 'check') return 'check';
  return block.parentElement?.localName === 'ol' ? 'ol' : 'ul';
}

function alignOf({ textAlign, direction }: CSSStyleDeclaration): BlockAlign {
  if (textAlign === 'center' || textAlign === 'justify') return textAlign;
  if (textAlign === 'right' || textAlign === 'end') return 'right';
  return textAlign === 'start' && direction === 'rtl' ? 'right' : 'left';
}

function firstLineKind({ textIndent }: CSSStyleDeclaration): FirstLineKind {
  const indent = Number.parseFloat(textIndent) || 0;
  // Computed indents are in pixels. Anything from -0.5 to 0.5 counts as no indent, so a rounding
  // remainder doesn't show as one.
  if (indent < -0.5) return 'hanging';
  return indent > 0.5 ? 'first' : 'none';
}

/** The nearest background between the caret and its block. */
export function highlightAt(caret: Element, block: Element, view: Window = window): string {
  // The walk stops before the block: shading of the whole paragraph is not a highlight, and a
  // caret directly in the block gives an empty string. Transparent layers are passed over, since
  // `hexColour` returns nothing for them.
  for (let at: Element | null = caret; at && at !== block; at = at.parentElement) {
    const colour = hexColour(view.getComputedStyle(at).backgroundColor);
    if (colour) return colour;
  }
  return '';
}

function points(css: string): number {
  // A pixel is 0.75 points; multiplying by 7.5 and dividing by 10 after rounding keeps one
  // decimal. 16px gives 12 and 15px gives 11.3. Words such as `normal` count as 0.
  return Math.round((Number.parseFloat(css) || 0) * 7.5) / 10;
}
