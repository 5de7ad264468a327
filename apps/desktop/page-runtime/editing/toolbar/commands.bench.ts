/** What a command costs when all of a book is selected, against giving each paragraph a style by hand. */
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import type { Figures } from '#shared/measure.ts';
import { DOC_V1 } from '#shared/page/format/visual-contracts.ts';

const PARAGRAPHS = 10_000;

const COMMANDS: [command: CommandName, value?: string][] = [
  ['bold'],
  ['docBorder', '{"sides":"box"}'],
  ['setFirstLineIndent', 'hanging'],
  ['justifyCenter'],
  ['indent'],
  ['foreColor', '#cc0000'],
  ['removeFormat'],
  ['setBlockType', 'h2'],
  ['insertUnorderedList'],
  ['docChangeCase', 'upper'],
];

export const measures = COMMANDS.map(([command, value = '']) => ({
  name: `"${command}" on 10,000 selected paragraphs, ms`,
  run: () => compare(command, value),
}));

/**
 * The plain styling is measured first, on a page where the runtime has not been started yet. The
 * page is then filled anew, so the command does not meet the paddings.
 */
async function compare(command: CommandName, value: string): Promise<Figures> {
  const plain = fillPage();
  const reference = timed(() => {
    for (const line of plain.querySelectorAll('p')) line.style.padding = '4pt';
  });

  // The address and the text have to be there before the import below, so that the runtime finds
  // both when it starts. An import at the top of the module would run it before the reference is
  // taken.
  history.replaceState(null, '', '?mode=edit');
  const tab = fillPage();
  await import('../../start-runtime.ts');
  const { canvas } = await import('../../core/neighbours/canvas.ts');
  const { setDocShellOn } = await import('../../core/frame/frame-state.ts');
  const { applyToolbarAction } = await import('./dispatcher.ts');
  setDocShellOn(true);
  canvas.refreshDeckShell();
  tab.focus();
  // From the start of the first paragraph's text to behind the text in the last one's em.
  getSelection()!.setBaseAndExtent(tab.firstChild!.firstChild!, 0, tab.lastChild!.lastChild!, 1);
  const before = tab.innerHTML;
  const ours = timed(() => applyToolbarAction({ command, value }));
  // A command that does nothing would otherwise pass as a very fast one.
  if (tab.innerHTML === before) throw new Error(`"${command}" changed nothing`);
  // The page closes after its next picture, which takes many seconds while a text goes to rest that is selected.
  getSelection()!.removeAllRanges();
  return { ours, reference, aim: { under: 1000 } };
}

/** Until the page is laid out again. */
function timed(change: () => void): number {
  // Asking for a box forces the layout. Here it settles what is still open from before, and after
  // the change it brings the cost of the new layout into the time.
  document.body.getBoundingClientRect();
  const start = performance.now();
  change();
  document.body.getBoundingClientRect();
  return performance.now() - start;
}

function fillPage(): HTMLElement {
  const words = 'The quick brown fox jumps over the lazy dog and runs on through the long grass by the river. ';
  const paragraphs = Array.from(
    { length: PARAGRAPHS },
    (_, i) =>
      `<p data-lumivex-ele-id="p${i}">${i} ${words}<em data-lumivex-ele-id="e${i}">Then it rests.</em></p>`,
  );
  document.body.innerHTML = `<article data-lx-visual="${DOC_V1.id}" data-lx-doc><section data-lx-doc-tab data-lumivex-ele-id="tab">${paragraphs.join('')}</section></article>`;
  return document.querySelector<HTMLElement>('[data-lx-doc-tab]')!;
}
