// Which slide number a reader sees for the slide that the editor shows: a presentation passes over hidden slides, the
// editor counts them.

/** A slide's opening tag, with its attributes. A ">" inside a quoted value does not end it. */
const SLIDE_TAG =
  /<[a-z][\w-]*(?=\s)((?:[^"'>]|"[^"]*"|'[^']*')*?\sdata-lumivex-slide(?=[\s=>/])(?:[^"'>]|"[^"]*"|'[^']*')*)>/gi;
const SKIP = /\sdata-lx-skip(?=[\s=/]|$)/i;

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
  return [...html.matchAll(SLIDE_TAG)].map((tag) => SKIP.test(tag[1]!));
}
