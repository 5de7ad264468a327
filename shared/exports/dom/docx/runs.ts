// The words of a paragraph as runs, each with the look that it has on the page.
import { isFileBeside } from '../../../files/file-beside.ts';
import { isOutsideAddress } from '../../../files/outside-address.ts';
import { decoded } from '../../../text/decoded.ts';
import { usableLocale } from '../../../text/usable-locale.ts';
import type { DocxRun } from '../../docx-model.ts';
import { backdropOf, ownBackground, seenColor } from './colors.ts';

export interface Look {
  run: Partial<DocxRun>;
  transform: string;
  whiteSpace: string;
  opacity: number;
}

const looks = new WeakMap<Element, Look>();

/** How the words directly in an element look. Lines under and through them come from everything around. */
export function lookOf(element: Element): Look {
  const known = looks.get(element);
  if (known) return known;
  const look = lookBy(getComputedStyle(element), element, element.parentElement);
  looks.set(element, look);
  return look;
}

/** The look of words that a style sheet writes beside the element's own. */
export function generatedLook(element: Element, side: 'before' | 'after'): Look {
  return lookBy(getComputedStyle(element, `::${side}`), element, element);
}

function lookBy(style: CSSStyleDeclaration, element: Element, parent: Element | null): Look {
  const around = parent && parent !== document.documentElement ? lookOf(parent) : undefined;
  const isInLine = style.display.startsWith('inline');
  const from = isInLine ? around?.run : undefined;
  const raised = isInLine && !element.matches('math *') ? style.verticalAlign : '';
  const superScript = raised === 'super' || from?.superScript;
  const subScript = raised === 'sub' || from?.subScript;
  // Office programs make raised letters smaller by themselves.
  const size = (superScript || subScript) && from?.sizeHalfPt ? from.sizeHalfPt : halfPoints(style.fontSize);
  const opacity = (around?.opacity ?? 1) * Number(style.opacity);
  const color = seenColor(style.color, element, opacity);
  const shade = isInLine && parent ? ownShade(style, element, parent) : undefined;
  const link = element.matches(LINKED) ? linkOf(element) : around?.run.link;
  const run: Partial<DocxRun> = {
    ...(Number(style.fontWeight) >= 600 && { bold: true }),
    ...(/italic|oblique/.test(style.fontStyle) && { italics: true }),
    ...((style.textDecorationLine.includes('underline') || from?.underline) && { underline: true }),
    ...((style.textDecorationLine.includes('line-through') || from?.strike) && { strike: true }),
    ...(superScript && { superScript }),
    ...(subScript && { subScript }),
    ...(size && { sizeHalfPt: size }),
    ...(color && { color }),
    ...((shade ?? from?.shade) && { shade: shade ?? from?.shade }),
    fontStack: style.fontFamily,
    ...((element.matches('code, kbd, samp, tt, pre') || around?.run.code) && { code: true }),
    ...(link && { link }),
  };
  return { run, opacity, transform: style.textTransform, whiteSpace: style.whiteSpace };
}

function ownShade(style: CSSStyleDeclaration, element: Element, parent: Element): string | undefined {
  const isPainted = ownBackground(style) && !style.backgroundImage.includes('gradient');
  const seen = isPainted ? backdropOf(element) : '';
  return seen && seen !== backdropOf(parent) ? seen : undefined;
}

function halfPoints(fontSize: string): number {
  return Math.round(Number.parseFloat(fontSize) * 1.5) || 0;
}

/** On players of video platforms: there a film can be watched. */
const FILM_ADDRESS_ATTR = 'data-original-url';
export const LINKED = `a[href], [${FILM_ADDRESS_ATTR}]`;

/** Only what leads somewhere from any computer, to a place in the document, or to a file beside it. Pages aren't there as pages. */
export function linkOf(element: Element): string {
  const written = (element.getAttribute('href') ?? element.getAttribute(FILM_ADDRESS_ATTR) ?? '').trim();
  if (written.startsWith('#')) return decoded(written);
  if (isFileBeside(written) && !/\.html?(?:[?#]|$)/i.test(written)) return written;
  try {
    const { hostname, href } = new URL(written, document.baseURI);
    return isOutsideAddress(href) && !/(^|\.)localhost$/.test(hostname) ? href : '';
  } catch {
    return '';
  }
}

/** Adds words to a paragraph, with their spaces as the page shows them. */
export function addWords(runs: DocxRun[], words: string, { run, transform, whiteSpace }: Look): void {
  let text = transformed(words, transform);
  if (/^(?:pre|pre-wrap|break-spaces)$/.test(whiteSpace))
    text = text.replace(/\r\n?/g, '\n').replaceAll('\t', '    ');
  else {
    text = text.replace(whiteSpace === 'pre-line' ? /[ \t\r\f]+/g : /[ \t\r\n\f]+/g, ' ');
    if (text.startsWith(' ') && endsInSpace(runs)) text = text.slice(1);
  }
  if (text) runs.push({ ...run, text });
}

function transformed(text: string, transform: string): string {
  if (transform === 'uppercase') return text.toLocaleUpperCase(usableLocale(document.documentElement.lang));
  if (transform === 'lowercase') return text.toLocaleLowerCase(usableLocale(document.documentElement.lang));
  if (transform === 'capitalize')
    return text.replace(/(?<![\p{L}\p{N}'’])\p{L}/gu, (letter) => letter.toUpperCase());
  return text;
}

function endsInSpace(runs: readonly DocxRun[]): boolean {
  const last = runs.at(-1);
  return !last || (!isThing(last) && /[ \n]$/.test(last.text));
}

/** Without the space and the empty lines that the page doesn't show at a paragraph's ends. */
export function trimmedRuns(runs: readonly DocxRun[]): DocxRun[] {
  const kept = [...runs];
  // Wider spaces are there to be seen.
  const isBlank = (run: DocxRun | undefined) => run && !isThing(run) && !/[^ \n]/.test(run.text);
  while (kept.length && isBlank(kept.at(-1))) kept.pop();
  while (kept.length && isBlank(kept[0]) && !kept[0]!.text.includes('\n')) kept.shift();
  const last = kept.at(-1);
  if (last && !isThing(last)) kept[kept.length - 1] = { ...last, text: last.text.replace(/[ \n]+$/, '') };
  return kept;
}

/** Whether a paragraph has something to show: words that aren't blank, a line to write on, a picture, a formula. */
export function saysSomething(runs: readonly DocxRun[]): boolean {
  return runs.some((run) => isThing(run) || run.text.trim() || (run.underline && /[^ \n]/.test(run.text)));
}

function isThing({ imageRef, math, field, note }: DocxRun): boolean {
  return Boolean(imageRef ?? math ?? field ?? note);
}

/** The distance of its lines. */
export function lineOf({ lineHeight, fontSize }: CSSStyleDeclaration): { line?: number } {
  const line = Number.parseFloat(lineHeight) / Number.parseFloat(fontSize);
  return line > 0 ? { line: Math.round(line * 100) / 100 } : {};
}

export function twips(length: string): number {
  return Math.round(Number.parseFloat(length) * 15) || 0;
}
