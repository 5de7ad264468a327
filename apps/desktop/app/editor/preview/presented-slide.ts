// Which slide number a reader sees for the slide that the editor shows: a presentation passes over hidden slides, the
// editor counts them.
import { attributeSpans, TagReader } from '#shared/page/markup-tags.ts';

/** A hidden slide presents as the next shown one, and after the last shown one as that. */
export function presentedSlideNumber(html: string, editorNumber: number): number {
  const skipped = skippedSlides(html);
  if (!skipped.includes(true)) return editorNumber;
  let shown = 0;
  for (const [index, isSkipped] of skipped.entries()) {
    if (isSkipped) continue;
    if (index + 1 >= editorNumber) return shown + 1;
    shown++;
  }
  return Math.max(1, shown);
}

/** The way back: which slide of the editor is the n-th that a reader sees. */
export function editorSlideNumber(html: string, presentedNumber: number): number {
  const skipped = skippedSlides(html);
  if (!skipped.includes(true)) return presentedNumber;
  const shown = skipped.flatMap((isSkipped, index) => (isSkipped ? [] : [index + 1]));
  return shown[presentedNumber - 1] ?? shown.at(-1) ?? 1;
}

function skippedSlides(html: string): boolean[] {
  const skipped: boolean[] = [];
  const tags = new TagReader(html);
  while (tags.next()) {
    if (tags.kind !== 'open' || !html.slice(tags.nameEnd, tags.end).includes('data-lumivex-slide')) continue;
    const names = attributeSpans(html, tags.nameEnd).map(({ name }) => name);
    if (names.includes('data-lumivex-slide')) skipped.push(names.includes('data-lx-skip'));
  }
  return skipped;
}
