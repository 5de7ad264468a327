/** What pasting a long text from a word processor costs, against the browser's own insertion into a plain editable page. */
import type { Figures } from '#shared/measure.ts';
import { DOC_V1 } from '#shared/page/format/visual-contracts.ts';
import { PROCESSOR_TEXT, SAMPLES } from './clipboard-samples.ts';

/**
 * The count of repeats is a fraction that repeat cuts down, so the text comes to this many
 * characters or slightly fewer. The markup around it is extra.
 */
const CHARACTERS = 200_000;

export const measures = [{ name: 'pasting 200 KB of office HTML into a document, ms', run: compare }];

async function compare(): Promise<Figures> {
  const [first] = SAMPLES;
  const html = first!.html!.replace(PROCESSOR_TEXT, PROCESSOR_TEXT.repeat(CHARACTERS / PROCESSOR_TEXT.length));

  // The reference has to be taken before the runtime is imported, because from then on its paste
  // handling would be in the page as well.
  const plain = fillPage();
  plain.contentEditable = 'true';
  const reference = quickest(3, () => document.execCommand('insertHTML', false, html));

  // The address is set before the import, so that the runtime finds edit mode when its modules
  // first run.
  history.replaceState(null, '', '?mode=edit');
  fillPage();
  await import('../../start-runtime.ts');
  const { canvas } = await import('../../core/neighbours/canvas.ts');
  const { setDocShellOn } = await import('../../core/frame/frame-state.ts');
  setDocShellOn(true);
  canvas.refreshDeckShell();
  const ours = quickest(15, () => {
    const clipboardData = new DataTransfer();
    clipboardData.setData('text/html', html);
    const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
    // dispatchEvent returns false once a handler has called preventDefault. Without this check, a
    // paste that nobody handled would count as a very fast one.
    if (document.activeElement!.dispatchEvent(event)) throw new Error('nobody took the paste');
  });
  return { ours, reference, aim: { under: 150 } };
}

/** Other work on the machine only ever makes a round slower. */
function quickest(times: number, paste: () => void): number {
  const rounds = Array.from({ length: times }, () => {
    const tab = document.querySelector<HTMLElement>('[data-lx-doc-tab]')!;
    const line = document.createElement('p');
    line.append('Some words');
    tab.replaceChildren(line);
    tab.focus();
    getSelection()!.collapse(line.firstChild, 3);
    // Reading the box forces the pending layout now, so that the clock doesn't charge the fresh
    // line to the paste.
    tab.getBoundingClientRect();
    const start = performance.now();
    paste();
    return performance.now() - start;
  });
  return Math.min(...rounds);
}

function fillPage(): HTMLElement {
  document.body.innerHTML = `<article data-lx-visual="${DOC_V1.id}" data-lx-doc><section data-lx-doc-tab data-lumivex-ele-id="tab"><p data-lumivex-ele-id="p">Some words</p></section></article>`;
  return document.querySelector<HTMLElement>('[data-lx-doc-tab]')!;
}
