// How the words of an element look, as a presentation can write it: their face, size and colour, what is underlined and
// where it leads.
import { isOutsideAddress } from '../../../files/outside-address.ts';
import { usableLocale } from '../../../text/usable-locale.ts';
import type { LiftedRun } from '../../deck/composition.ts';
import { alphaOf, hexOf, paintScale } from './text-measures.ts';

export interface WordLook {
  /** Without its text. Without a colour the words can't be seen. */
  run: LiftedRun;
  /** White space is shown as it is written, or only its line breaks, or as single blanks. */
  spaces: 'kept' | 'lines' | 'single';
  letterCase: string;
}

const looks = new Map<Element, WordLook>();

/** Looks are remembered, for as long as the page stays as it is. */
export function forgetLooks(): void {
  looks.clear();
}

export function lookOf(element: Element): WordLook {
  const known = looks.get(element);
  if (known) return known;
  const style = getComputedStyle(element);
  const scale = paintScale(element);
  const fill = style.webkitTextFillColor || style.color;
  const opacity = alphaOf(fill) * opacityOf(element);
  const lines = linesOn(element);
  const spacing = Number.parseFloat(style.letterSpacing) * scale;
  const raised = raisedBy(element);
  const link = linkOf(element);
  const look: WordLook = {
    run: {
      text: '',
      size: Number.parseFloat(getComputedStyle(raised?.around ?? element).fontSize) * scale,
      fontStack: style.fontFamily,
      color: hexOf(fill),
      ...(opacity < 0.99 && { opacity: Number(opacity.toFixed(2)) }),
      ...(Number(style.fontWeight) >= 550 && { bold: true }),
      ...(style.fontStyle !== 'normal' && { italic: true }),
      ...(lines.has('underline') && { underline: true }),
      ...(lines.has('line-through') && { strike: true }),
      ...(raised && { raised: raised.way }),
      ...(Math.abs(spacing) > 0.01 && { spacing }),
      ...(link && { link }),
    },
    spaces: spacesOf(style.whiteSpace),
    letterCase: style.textTransform,
  };
  looks.set(element, look);
  return look;
}

export function withCase(text: string, letterCase: string): string {
  if (letterCase.includes('uppercase'))
    return text.toLocaleUpperCase(usableLocale(document.documentElement.lang));
  if (letterCase.includes('lowercase'))
    return text.toLocaleLowerCase(usableLocale(document.documentElement.lang));
  if (!letterCase.includes('capitalize')) return text;
  return text.replace(/(?<![\p{L}\p{N}'’])\p{L}/gu, (letter) => letter.toLocaleUpperCase());
}

function spacesOf(whiteSpace: string): WordLook['spaces'] {
  if (/pre-line|preserve-breaks/.test(whiteSpace)) return 'lines';
  return /pre|break-spaces/.test(whiteSpace) ? 'kept' : 'single';
}

function opacityOf(element: Element): number {
  let opacity = 1;
  for (let at: Element | null = element; at; at = at.parentElement)
    opacity *= Number(getComputedStyle(at).opacity);
  return opacity;
}

function linesOn(element: Element): Set<string> {
  return new Set(linedBy(element).flatMap((around) => getComputedStyle(around).textDecorationLine.split(' ')));
}

/** What draws lines under or through its words: it, and the elements around it up to the next box that is set apart. */
export function linedBy(element: Element): Element[] {
  const lined: Element[] = [];
  for (let at: Element | null = element; at; at = at.parentElement) {
    const { textDecorationLine, display, position, float } = getComputedStyle(at);
    if (textDecorationLine !== 'none') lined.push(at);
    if (/^inline-/.test(display) || /absolute|fixed/.test(position) || float !== 'none') break;
  }
  return lined;
}

function raisedBy(element: Element): { way: 'super' | 'sub'; around: Element } | null {
  const small = element.closest('sup, sub');
  const { verticalAlign } = getComputedStyle(small ?? element);
  if (!small?.parentElement || !/^(?:super|sub)$/.test(verticalAlign)) return null;
  return { way: verticalAlign as 'super' | 'sub', around: small.parentElement };
}

export function linkOf(element: Element): string | undefined {
  const anchor = element.closest<HTMLAnchorElement>('a[href]');
  // Places of the page itself have no address in the file.
  if (!anchor || anchor.getAttribute('href')!.startsWith('#')) return undefined;
  return isOutsideAddress(anchor.href) ? anchor.href : undefined;
}
