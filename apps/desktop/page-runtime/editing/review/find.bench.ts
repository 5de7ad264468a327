/** What finding a word in a long document costs, against the browser's own search for the next match. */
import type { Figures } from '#shared/measure.ts';
import { DOC_V1 } from '#shared/page/format/visual-contracts.ts';

/**
 * Each paragraph holds about 206 characters (the 93 of the sentence twice, the 14 of the bold
 * words, a number and spaces), so 10,000 of them make the 2 MB.
 */
const PARAGRAPHS = 10_000;
const ROUNDS = 7;

/**
 * The first query needs a number ending in 9 before the sentence, so it fits 1,000 paragraphs, and
 * only if case is ignored. The letter e stands 14 times in each paragraph, which makes 140,000.
 */
export const measures = [
  { name: 'finding a word in 2 MB of text, ms', run: () => compare('9 the quick') },
  { name: 'the same for a letter that stands there 140,000 times', run: () => compare('e') },
];

async function compare(query: string): Promise<Figures> {
  history.replaceState(null, '', '?mode=edit');
  fillPage();
  // These words begin in every paragraph but are never completed, so the browser has to go through
  // the whole text.
  const reference = quickest(() => {
    getSelection()!.removeAllRanges();
    (window as unknown as { find(text: string): boolean }).find('Then it rests. No more');
  });

  await import('../../start-runtime.ts');
  const { canvas } = await import('../../core/neighbours/canvas.ts');
  const { setDocShellOn } = await import('../../core/frame/frame-state.ts');
  const { replaceHost } = await import('../../core/frame/host-link.ts');
  setDocShellOn(true);
  canvas.refreshDeckShell();
  let answers = 0;
  const hear = replaceHost((channel) => {
    if (channel === 'find:result') answers++;
  });
  const ours = quickest(
    () => hear('find:highlight', [{ query }]),
    () => hear('find:highlight', [{ query: '' }]),
  );
  // The rounds time only what happens before the call returns. A search that was put off or never
  // ran would look fast, so its answers are counted.
  if (answers < ROUNDS) throw new Error('nobody searched');
  return { ours, reference, aim: { under: 50 } };
}

/** Other work on the machine only ever makes a round slower. */
function quickest(search: () => void, reset = () => {}): number {
  const rounds = Array.from({ length: ROUNDS }, () => {
    reset();
    // Asking for a box has the page laid out now, so that the work left by the reset is not
    // counted as searching.
    document.body.getBoundingClientRect();
    const start = performance.now();
    search();
    return performance.now() - start;
  });
  return Math.min(...rounds);
}

function fillPage(): void {
  const words = 'The quick brown fox jumps over the lazy dog and runs on through the long grass by the river. ';
  const paragraphs = Array.from(
    { length: PARAGRAPHS },
    (_, i) =>
      `<p data-lumivex-ele-id="p${i}">${i} ${words}<strong data-lumivex-ele-id="s${i}">Then it rests.</strong> ${words}</p>`,
  );
  document.body.innerHTML = `<article data-lx-visual="${DOC_V1.id}" data-lx-doc><section data-lx-doc-tab data-lumivex-ele-id="tab">${paragraphs.join('\n')}</section></article>`;
}
