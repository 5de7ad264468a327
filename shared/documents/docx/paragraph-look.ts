// How a paragraph of a Word file stands on its paper: its side, its indents and the room around it, by itself or by its style.
import type { Element } from 'domhandler';
import { attr, childrenOf, first, within } from './archive.ts';
import { type DocxStyles, numberIn, paragraphProperties, roomOf } from './styles.ts';

const ALIGNMENTS: Record<string, string> = { center: 'center', right: 'right', end: 'right', both: 'justify' };

export function alignmentOf(styles: DocxStyles, own: Element | undefined): string {
  const [said] = paragraphProperties(styles, own).flatMap((properties) => first(properties, 'jc') ?? []);
  return sideCss(attr(said, 'val'));
}

/** In running heads, tabs bring the words to the middle or to the far side. Empty for a tab that does neither. */
export function alignmentAtTab(styles: DocxStyles, paragraph: Element, tabs: number): string {
  // Some tabs say by themselves where they lead.
  const [positional] = within(paragraph, 'ptab');
  if (positional) return sideCss(attr(positional, 'alignment'));
  const stops = new Map<number, string>();
  // What a paragraph says takes back what its styles say.
  for (const said of paragraphProperties(styles, first(paragraph, 'pPr')).reverse()) {
    for (const tab of childrenOf(first(said, 'tabs'), 'tab')) {
      const [at, kind = ''] = [Number(attr(tab, 'pos')), attr(tab, 'val')];
      if (kind === 'clear') stops.delete(at);
      else stops.set(at, kind);
    }
  }
  return sideCss([...stops].toSorted(([a], [b]) => a - b)[tabs - 1]?.[1]);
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
  { isRtl = false, level }: { isRtl?: boolean; level?: Element | undefined } = {},
): string[] {
  const said = paragraphProperties(styles, own);
  const ofLevel = first(level, 'pPr');
  if (ofLevel) said.splice(own ? 1 : 0, 0, ofLevel);
  const { defaults } = styles;
  const { beforePt, afterPt, lineHeight } = roomOf(said.map((properties) => first(properties, 'spacing')));
  return [
    ...indents(
      said.map((properties) => first(properties, 'ind')),
      isRtl ? ['right', 'left'] : ['left', 'right'],
    ),
    ...(beforePt !== undefined && beforePt !== (defaults.beforePt ?? 0) ? [`margin-top:${beforePt}pt`] : []),
    ...(afterPt !== undefined && afterPt !== defaults.afterPt ? [`margin-bottom:${afterPt}pt`] : []),
    ...(lineHeight && lineHeight !== defaults.lineHeight ? [`line-height:${lineHeight}`] : []),
  ];
}

function indents(said: readonly (Element | undefined)[], [start, end]: [string, string]): string[] {
  const points = (...names: string[]) => {
    const [found = 0] = names.flatMap((name) => numberIn(said, name) ?? []);
    return Math.max(0, found / 20);
  };
  const [inset, far] = [points('left', 'start'), points('right', 'end')];
  // The first line stands further out than the others, but never outside of the text.
  const told = said.find((one) => attr(one, 'hanging') ?? attr(one, 'firstLine'));
  const hanging = Math.min(inset, (numberIn([told], 'hanging') ?? 0) / 20);
  const firstLine = hanging > 0 ? -hanging : (numberIn([told], 'firstLine') ?? 0) / 20;
  return [
    inset > hanging && `margin-${start}:${inset - hanging}pt`,
    far > 0 && `margin-${end}:${far}pt`,
    hanging > 0 && `padding-${start}:${hanging}pt`,
    firstLine !== 0 && `text-indent:${firstLine}pt`,
  ].filter((declaration) => declaration !== false);
}
