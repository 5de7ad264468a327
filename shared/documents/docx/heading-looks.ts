// How the headings and titles of a Word file look. A page has one rule for all of a kind, so that one that is written later looks
// as the others do.
import { isFontOfSigns } from '../symbol-fonts.ts';
import { attr, isOn } from './archive.ts';
import { colourIn } from './letter-looks.ts';
import { type DocxStyles, inherited, letterStyle, plainFace } from './styles.ts';

/** Their typeface, size, weight and colour; empty for a file without styles for them. */
export function headingsCss(styles: DocxStyles): string {
  const rules = new Map<string, string>();
  for (const [id, { name }] of styles.styles) {
    const selector = selectorOf(id) ?? selectorOf(name);
    const look = selector && !rules.has(selector) ? lookOf(styles, id) : '';
    if (selector && look) rules.set(selector, `[data-lx-doc-tab] ${selector}{${look}}`);
  }
  return rules.size ? `<style>${[...rules.values()].join('\n')}</style>` : '';
}

function selectorOf(name: string): string | undefined {
  const [, level, title] = /^(?:heading\s*([1-6])|(title|subtitle))$/i.exec(name) ?? [];
  return level ? `h${level}` : title && `[data-lx-style="${title.toLowerCase()}"]`;
}

function lookOf(styles: DocxStyles, id: string): string {
  const told = (name: string) => letterStyle(styles, id, name);
  const font = inherited(styles, id, 'font') ?? styles.defaults.font ?? '';
  const face = isFontOfSigns(font) ? '' : plainFace(font);
  const size = Number(attr(told('sz'), 'val')) / 2;
  const isBold = isOn(told('b')) === true;
  const colour = colourIn(attr(told('color'), 'val'));
  return [
    face && `font-family:"${face}",system-ui,sans-serif`,
    size > 0 && `font-size:${size}pt`,
    (isBold || size > 0) && `font-weight:${isBold ? 700 : 400}`,
    isOn(told('i')) && 'font-style:italic',
    // Nearly white words would be seen by nobody on paper.
    colour && colour !== '#000000' && !/^#(?:[ef][\da-f]){3}$/.test(colour) && `color:${colour}`,
  ]
    .filter(Boolean)
    .join(';');
}
