// How words of a Word file look: their colours, letters and marks, and whether anybody sees them.
import type { Element } from 'domhandler';
import { escapeHtml } from '../../text/escape-html.ts';
import { isFontOfSigns } from '../symbol-fonts.ts';
import { attr, first, isOn } from './archive.ts';
import type { InlineContext } from './paragraphs.ts';
import { type DocxStyles, faceOf, inherited, letterStyle, plainFace } from './styles.ts';

/** Words that their writer shows to nobody: by themselves, or by a style such as "Answers". */
export function isHidden(
  properties: Element | undefined,
  { styles, paragraphStyle }: { styles: DocxStyles; paragraphStyle?: string | undefined },
): boolean {
  const own = attr(first(properties, 'rStyle'), 'val');
  const [said] = [
    first(properties, 'vanish'),
    letterStyle(styles, own, 'vanish'),
    letterStyle(styles, paragraphStyle, 'vanish'),
  ].filter((one) => one !== undefined);
  return isOn(said) === true;
}

const HIGHLIGHTS: Record<string, string> = {
  yellow: '#fff59d',
  green: '#a5f3a5',
  cyan: '#a5f0f3',
  magenta: '#f5b5f5',
  blue: '#b5c7ff',
  red: '#ffb3b3',
  lightGray: '#e0e0e0',
  // With these, people strike out what nobody shall read.
  black: '#000000',
  darkGray: '#808080',
  darkBlue: '#000080',
  darkCyan: '#008080',
  darkGreen: '#008000',
  darkMagenta: '#800080',
  darkRed: '#800000',
  darkYellow: '#808000',
};

/** Empty for none, and for one that follows the paper. */
export function colourIn(written: string | undefined): string {
  return written && /^[\da-f]{6}$/i.test(written) ? `#${written.toLowerCase()}` : '';
}

/** The colour behind a cell, a paragraph or some words; empty for paper. */
export function fillOf(properties: Element | undefined): string {
  const fill = colourIn(attr(first(properties, 'shd'), 'fill'));
  return fill === '#ffffff' ? '' : fill;
}

/** For what stands on this colour; on paper for none. */
export function onColour(fill: string): Pick<InlineContext, 'isOnColour' | 'isOnDark'> {
  return { isOnColour: fill !== '', isOnDark: isDark(fill) };
}

/** So that a word processor writes on it in white. */
function isDark(colour: string): boolean {
  if (!colour) return false;
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((at) => Number.parseInt(colour.slice(at, at + 2), 16));
  return red * 76 + green * 151 + blue * 29 < 63 * 256;
}

const LINK_COLOURS = new Set(['#0000ff', '#0563c1', '#1155cc', '#467886', '#0000ee', '#000080']);

export function faceIn(
  properties: Element | undefined,
  { styles, paragraphStyle }: InlineContext,
): string | undefined {
  const own = attr(first(properties, 'rStyle'), 'val');
  return (
    faceOf(properties, styles.faces) ??
    inherited(styles, own, 'font') ??
    inherited(styles, paragraphStyle, 'font')
  );
}

/** What words take over from the style of the table that they stand in. */
const OF_TABLES = new Set(['b', 'i', 'color']);

/** The tags before words and behind them, with "\0" between both; empty where they look as the page says. */
export function formatTags(properties: Element | undefined, context: InlineContext): string {
  const { styles, isOnColour, paragraphStyle } = context;
  const own = attr(first(properties, 'rStyle'), 'val');
  // Some programs write the look of a link into its words. A page has a look for them.
  const isLink =
    /hyperlink/i.test(own ?? '') ||
    (context.isLink && LINK_COLOURS.has(colourIn(attr(first(properties, 'color'), 'val'))));
  /** What the words themselves say holds, then their style, then that of the paragraph. */
  const told = (name: string) =>
    first(properties, name) ??
    (isLink ? undefined : letterStyle(styles, own, name)) ??
    letterStyle(styles, paragraphStyle, name) ??
    (OF_TABLES.has(name) ? context.tableLetters?.flatMap((said) => first(said, name) ?? [])[0] : undefined);
  const value = (name: string) => attr(told(name), 'val');
  /** Hebrew and Arabic words have settings of their own. */
  const isRtl = isOn(first(properties, 'rtl')) || isOn(first(properties, 'cs'));
  const toldOfLetters = (name: string) => (isRtl && told(`${name}Cs`)) || told(name);
  const raised = attr(first(properties, 'vertAlign'), 'val');
  const tags: [isSet: boolean | undefined, tag: string][] = [
    [isOn(toldOfLetters('b')), 'strong'],
    [isOn(toldOfLetters('i')), 'em'],
    [isOn(told('u')) && !isLink, 'u'],
    [isOn(told('strike')) || isOn(told('dstrike')), 's'],
    [raised === 'superscript', 'sup'],
    [raised === 'subscript', 'sub'],
  ];
  const size = Number(attr(toldOfLetters('sz'), 'val'));
  const highlight = HIGHLIGHTS[attr(first(properties, 'highlight'), 'val') ?? ''] ?? fillOf(properties);
  const isOnDark = highlight ? isDark(highlight) : context.isOnDark;
  const color = isLink ? '' : colourIn(value('color')) || (isOnDark ? '#ffffff' : '');
  // White words come from a box or a table whose colour isn't known here. On paper nobody would see them.
  const isSeen = isOnColour || highlight || !/^#(?:[ef][\da-f]){3}$/.test(color);
  const face = faceIn(properties, context);
  const css = [
    color && (color !== '#000000' || isOnDark) && isSeen && `color:${color}`,
    highlight && `background-color:${highlight}`,
    face &&
      face !== styles.defaults.font &&
      !isFontOfSigns(face) &&
      plainFace(face) &&
      `font-family:'${plainFace(face)}',system-ui,sans-serif`,
    size > 0 && size / 2 !== styles.defaults.sizePt && `font-size:${size / 2}pt`,
    isOn(told('smallCaps')) && 'font-variant:small-caps',
    isOn(told('caps')) && 'text-transform:uppercase',
  ].filter(Boolean);
  const open = tags.filter(([isSet]) => isSet).map(([, tag]) => tag);
  const span = css.length ? [`<span style="${escapeHtml(css.join(';'))}">`, '</span>'] : ['', ''];
  const before = span[0] + open.map((tag) => `<${tag}>`).join('');
  return (
    before &&
    `${before}\0${open
      .reverse()
      .map((tag) => `</${tag}>`)
      .join('')}${span[1]}`
  );
}
