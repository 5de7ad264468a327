// Writes the words of slides into a starter deck: its first slide is the model for the first and the last one, and its first
// slide with a text for all others. Many words are set smaller, so that they stay on their slide.
import { line, prose } from '#shared/device-ai/words/clean-text.ts';
import { type DeckSlideWords, SLIDE_ROLES } from '#shared/page/making/kit-request.ts';
import { listIn, objectIn } from '#shared/values/given.ts';

/** The slides in an answer of this computer's model. Those that say nothing are left out. */
export function readSlides(value: unknown): DeckSlideWords[] {
  return listIn(value)
    .map(objectIn)
    .map(
      ({ role, title, kicker, texts }): DeckSlideWords => ({
        role: SLIDE_ROLES.find((known) => known === role) ?? 'content',
        title: line(title, 200),
        ...(line(kicker, 60) && { kicker: line(kicker, 60) }),
        texts: listIn(texts)
          .map((text) => prose(text, 400))
          .filter(Boolean),
      }),
    )
    .filter(({ title, texts }) => title || texts.length > 0);
}

/** Points that are too many or too long to stand beside each other become one list. */
export function inColumns(texts: readonly string[]): string[] {
  const longest = Math.max(0, ...texts.map((text) => text.length));
  const isList = texts.length > 1 && longest > (COLUMN_LETTERS[texts.length] ?? 0);
  return isList ? [texts.join('\n')] : [...texts];
}

/** How many letters each of two, three or four texts can have. */
const COLUMN_LETTERS: Readonly<Record<number, number>> = { 2: 300, 3: 200, 4: 140 };

/** Null when the starter has no slides that words could go to. */
export function deckFromWords(starter: string, slides: readonly DeckSlideWords[]): string | null {
  const page = new DOMParser().parseFromString(starter, 'text/html');
  const own = [...page.querySelectorAll<HTMLElement>('[data-lumivex-slide]')];
  const cover = own.find((slide) => slide.dataset.slideRole === 'cover') ?? own[0];
  const content = own.find((slide) => slide !== cover && slide.querySelector('h1, h2') && textPlaceOf(slide));
  if (!cover || !content) return null;
  const filled = slides.map((words, at) => {
    const isTitle = words.role !== 'content' || (at === 0 && words.texts.length < 2 && !words.holds);
    const slide = (isTitle ? cover : content).cloneNode(true) as HTMLElement;
    for (const named of slide.querySelectorAll('[id]')) named.removeAttribute('id');
    if (isTitle) slide.dataset.slideRole = words.role === 'content' ? 'cover' : words.role;
    fillSlide(slide, words);
    return slide;
  });
  cover.before(...filled);
  for (const slide of own) slide.remove();
  return `<!doctype html>\n${page.documentElement.outerHTML}\n`;
}

/** A text box without a height reaches down to the next box, or to the foot of the slide. */
export function boundHeight(slide: Element, element: Element): void {
  const boxes = [...slide.children].filter((child): child is HTMLElement => child instanceof HTMLElement);
  const box = boxes.find((child) => child.contains(element));
  const top = box && percent(box, 'top');
  if (!box || top === undefined || percent(box, 'height') !== undefined) return;
  const below = boxes
    .filter((other) => other !== box)
    .flatMap((other) => percent(other, 'top') ?? [])
    .filter((other) => other > top + 1);
  const height = Math.max(8, Math.round((Math.min(94, ...below) - top - 2) * 10) / 10);
  const style = (box.getAttribute('style') ?? '').replace(/[;\s]+$/, '');
  box.setAttribute('style', `${style};height:${height}%`);
}

function fillSlide(slide: HTMLElement, { title, kicker, texts, holds }: DeckSlideWords): void {
  const isTitle = 'slideRole' in slide.dataset;
  const heading = slide.querySelector<HTMLElement>('h1, h2')!;
  heading.textContent = title;
  fitText(slide, [heading], isTitle ? 7.4 : 3.7, isTitle ? 0.98 : 1.1);

  const place = textPlaceOf(slide);
  const lines = kicker ? [kicker, ...texts] : texts;
  if (!place) return;
  if (lines.length === 0) {
    if (holds) place.setAttribute('data-lx-placeholder', holds);
    else place.closest('[data-lumivex-box]')?.remove();
    return;
  }
  const written = lines.map((text) => {
    const line = place.cloneNode() as HTMLElement;
    line.textContent = text;
    return line;
  });
  place.replaceWith(...written);
  fitText(slide, written, 2.2, 1.42);
}

function textPlaceOf(slide: Element): HTMLElement | null {
  return slide.querySelector<HTMLElement>('li') ?? slide.querySelector<HTMLElement>('p');
}

/** In hundredths of the slide's width, as the deck's stylesheet sizes its texts. */
function fitText(slide: Element, lines: readonly HTMLElement[], usual: number, height: number): void {
  boundHeight(slide, lines[0]!);
  const box = lines[0]!.closest<HTMLElement>('[data-lumivex-box]');
  const [across, down] = box ? [percent(box, 'width'), percent(box, 'height')] : [];
  if (!across || !down) return;
  const isNeeded = (size: number) =>
    lines.reduce((sum, { textContent, localName }) => {
      const indent = localName === 'li' ? 1.4 : 0;
      const letters = (across / size - indent) / LETTER_WIDTH;
      return sum + linesFor(textContent, letters) * height + (lines.length > 1 ? 0.55 : 0);
    }, 0) * size;
  let size = usual;
  while (size > LEAST_SIZE && isNeeded(size) > down * SLIDE_RATIO) size -= 0.1;
  if (size < usual) for (const line of lines) line.style.fontSize = `${Math.round(size * 10) / 10}cqw`;
}

const SLIDE_RATIO = 9 / 16;
/** Of the type's size, on the wide side. */
const LETTER_WIDTH = 0.56;
const LEAST_SIZE = 0.9;

/** A word that doesn't fit begins the next line. */
function linesFor(text: string, letters: number): number {
  let [lines, used] = [1, 0];
  for (const word of text.split(/\s+/)) {
    if (used > 0 && used + 1 + word.length > letters) [lines, used] = [lines + 1, 0];
    used += (used > 0 ? 1 : 0) + word.length;
    while (used > letters) [lines, used] = [lines + 1, used - letters];
  }
  return lines;
}

function percent(box: Element, name: string): number | undefined {
  const found = new RegExp(`(?:^|;)\\s*${name}\\s*:\\s*(-?[\\d.]+)%`).exec(box.getAttribute('style') ?? '');
  return found ? Number(found[1]) : undefined;
}
