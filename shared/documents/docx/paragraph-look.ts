// How a paragraph of a Word file stands on its paper: its side, its indents and the room around it, by itself or by its style.
import { type Element, isTag } from 'domhandler';
import { attr, childrenOf, first, nameOf, within } from './archive.ts';
import { type DocxStyles, numberIn, paragraphProperties, roomOf } from './styles.ts';

const ALIGNMENTS: Record<string, string> = {
  center: 'center',
  right: 'right',
  end: 'right',
  both: 'justify',
  distribute: 'justify',
  lowKashida: 'justify',
  mediumKashida: 'justify',
  highKashida: 'justify',
};

/** In a paragraph that begins on the right, "right" is where its lines end: on the left. */
export function alignmentOf(styles: DocxStyles, own: Element | undefined, isRtl = false): string {
  const [said] = paragraphProperties(styles, own).flatMap((properties) => first(properties, 'jc') ?? []);
  const side = sideCss(attr(said, 'val'));
  return isRtl ? side.replace('right', 'left') : side;
}

/** In running heads, tabs bring the words to the middle or to the far side. Empty for a tab that does neither. */
export function alignmentAtTab(styles: DocxStyles, paragraph: Element, tabs: number): string {
  // Some tabs say by themselves where they lead.
  const [positional] = within(paragraph, 'ptab');
  if (positional) return sideCss(attr(positional, 'alignment'));
  return sideCss(attr(tabStops(styles, paragraph)[tabs - 1], 'val'));
}

/** From the left. */
export function tabStops(styles: DocxStyles, paragraph: Element): Element[] {
  const stops = new Map<number, Element>();
  // What a paragraph says takes back what its styles say.
  for (const said of paragraphProperties(styles, first(paragraph, 'pPr')).reverse()) {
    for (const tab of childrenOf(first(said, 'tabs'), 'tab')) {
      const at = Number(attr(tab, 'pos'));
      if (attr(tab, 'val') === 'clear') stops.delete(at);
      else stops.set(at, tab);
    }
  }
  return [...stops].toSorted(([a], [b]) => a - b).map(([, tab]) => tab);
}

function sideCss(named: string | undefined): string {
  const side = ALIGNMENTS[named ?? ''];
  return side ? `text-align:${side}` : '';
}

/**
 * Declarations of what isn't as everywhere in the document. Headings and items of lists stand as those of a page do. For an
 * item that is written as a paragraph, `level` says how its list stands.
 */
export function roomCss(
  styles: DocxStyles,
  own: Element | undefined,
  { isRtl = false, level, border }: { isRtl?: boolean; level?: Element | undefined; border?: DocxBorder } = {},
): string[] {
  const said = paragraphProperties(styles, own);
  const ofLevel = first(level, 'pPr');
  if (ofLevel) said.splice(own ? 1 : 0, 0, ofLevel);
  const { defaults } = styles;
  const spacing = said.map((properties) => first(properties, 'spacing'));
  const { beforePt, afterPt, lineHeight } = roomOf(spacing, defaults.sizePt);
  return [
    ...indents(
      said.map((properties) => first(properties, 'ind')),
      isRtl ? ['right', 'left'] : ['left', 'right'],
      border,
    ),
    ...(beforePt !== undefined && beforePt !== (defaults.beforePt ?? 0) ? [`margin-top:${beforePt}pt`] : []),
    ...(afterPt !== undefined && afterPt !== defaults.afterPt ? [`margin-bottom:${afterPt}pt`] : []),
    ...(lineHeight && lineHeight !== defaults.lineHeight ? [`line-height:${lineHeight}`] : []),
  ];
}

const SIDES = ['top', 'right', 'bottom', 'left'];

export interface DocxBorder {
  sides: string;
  /** Between it and the words, in points. */
  room: number;
  css: string;
}

export const NO_BORDER: DocxBorder = { sides: '', room: 0, css: '' };

/**
 * The lines around a paragraph, or along one of its sides: "box", "bottom". Empty for any others, and for a box that several
 * paragraphs share.
 */
export function borderOf(styles: DocxStyles, paragraph: Element): DocxBorder {
  const lines = linesOf(styles, paragraph);
  const [line] = lines;
  const isBox = lines.length === SIDES.length;
  const neighbours = [paragraph.previousSibling, paragraph.nextSibling].map((near) =>
    near && isTag(near) ? linesOf(styles, near) : [],
  );
  const isShared = neighbours.some((near) => near.length > 1);
  if (!line || (lines.length > 1 && (!isBox || isShared))) return NO_BORDER;
  const sides = isBox ? 'box' : nameOf(line);
  // Of paragraphs with the same line, only the first has it above, and only the last below.
  const beyond = { top: neighbours[0], bottom: neighbours[1] }[sides];
  if (beyond?.length === 1 && isSameLine(line, beyond[0]!)) return NO_BORDER;
  const colour = attr(line, 'color') ?? '';
  // Word counts in eighths of a point.
  const width = Math.min(6, Math.max(0.5, (Number(attr(line, 'sz')) || 4) / 8));
  const [border, padding] = isBox ? ['border', 'padding'] : [`border-${sides}`, `padding-${sides}`];
  const ink = /^[\da-f]{6}$/i.test(colour) ? `#${colour.toLowerCase()}` : '#202124';
  const room = Math.min(31, Math.max(0, Number(attr(line, 'space')) || 1));
  return { sides, room, css: `${border}:${width}pt solid ${ink};${padding}:${room}pt` };
}

function isSameLine(one: Element, other: Element): boolean {
  return nameOf(one) === nameOf(other) && JSON.stringify(one.attribs) === JSON.stringify(other.attribs);
}

function linesOf(styles: DocxStyles, paragraph: Element): Element[] {
  if (nameOf(paragraph) !== 'p') return [];
  const [borders] = paragraphProperties(styles, first(paragraph, 'pPr')).flatMap(
    (said) => first(said, 'pBdr') ?? [],
  );
  return childrenOf(borders).filter(
    (side) => SIDES.includes(nameOf(side)) && !['nil', 'none'].includes(attr(side, 'val') ?? 'none'),
  );
}

/** Words are indented in a Word file, and lines stand further out; on a page the room between them comes on top. */
function indents(
  said: readonly (Element | undefined)[],
  [start, end]: [string, string],
  { sides, room }: DocxBorder = NO_BORDER,
): string[] {
  const roomAt = (side: string) => (sides === 'box' || sides === side ? room : 0);
  const points = (...names: string[]) => {
    const [found = 0] = names.flatMap((name) => numberIn(said, name) ?? []);
    return Math.max(0, found / 20);
  };
  const inset = Math.max(0, points('left', 'start') - roomAt(start));
  const far = Math.max(0, points('right', 'end') - roomAt(end));
  // The first line stands further out than the others, but never outside of the text.
  const told = said.find((one) => attr(one, 'hanging') ?? attr(one, 'firstLine'));
  const hanging = Math.min(inset, (numberIn([told], 'hanging') ?? 0) / 20);
  const firstLine = hanging > 0 ? -hanging : (numberIn([told], 'firstLine') ?? 0) / 20;
  return [
    inset > hanging && `margin-${start}:${inset - hanging}pt`,
    far > 0 && `margin-${end}:${far}pt`,
    hanging > 0 && `padding-${start}:${hanging + roomAt(start)}pt`,
    firstLine !== 0 && `text-indent:${firstLine}pt`,
  ].filter((declaration) => declaration !== false);
}
