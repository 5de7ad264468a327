/**
 * What a keystroke costs in a document of 2 MB: all script that runs for it, the browser's own editing included, against
 * the same keystroke in the same page as a plain editable page.
 */
import type { Figures } from '#shared/measure.ts';
import { DOC_V1 } from '#shared/page/format/visual-contracts.ts';
import paper from '../page-styles/doc/doc-widget.css?raw';

const PARAGRAPHS = 10_000;
const ROWS = 2000;
const CELLS = 5000;
const KEYSTROKES = 20;
const PAGES = 300;
const SENTENCE =
  'The quick brown fox jumps over the lazy dog and runs on through the long grass by the river. ';
/** As fast as a quick typist. */
const BETWEEN_MS = 60;
/** By then the typing has been posted and is an undo step. */
const SETTLED_MS = 1500;

export const measures = [
  {
    name: 'typing a letter in a document of 2 MB with 10,000 paragraphs, ms of script',
    run: () => compare('a', PARAGRAPHS / 2),
  },
  {
    name: 'the same in a list of 2,000 rows',
    run: () => compare('a', PARAGRAPHS + ROWS / 2),
  },
  {
    name: 'the same in a table of 5,000 cells',
    run: () => compare('a', PARAGRAPHS + ROWS + CELLS / 2),
  },
  {
    name: 'Enter in the same document, ms of script',
    run: () => compare('\n', PARAGRAPHS / 2),
  },
  {
    name: 'typing a letter in 300 pages with contents and a live word count, ms of script',
    run: () => compare('a', PAGES * 5, fillPages),
  },
  {
    name: 'Enter in the same pages, ms of script',
    run: () => compare('\n', PAGES * 5, fillPages),
  },
  {
    name: 'typing a letter of a word that is suggested, against suggestions off, ms of script',
    run: besideSuggestion,
  },
];

async function compare(key: string, block: number, fill = fillPage): Promise<Figures> {
  const clock = watchScript();
  fill();
  const plain = document.querySelector<HTMLElement>('[data-lx-doc-tab]')!;
  plain.contentEditable = 'true';
  document.execCommand('defaultParagraphSeparator', false, 'p');
  const reference = await typeInto(plain, block, key, clock);

  history.replaceState(null, '', '?mode=edit');
  fill();
  await import('../start-runtime.ts');
  const { replaceHost } = await import('../core/frame/host-link.ts');
  if (fill === fillPages) replaceHost(() => {})('doc:typing-prefs', [{ liveWordCount: true }]);
  const { canvas } = await import('../core/neighbours/canvas.ts');
  const { setDocShellOn } = await import('../core/frame/frame-state.ts');
  setDocShellOn(true);
  canvas.refreshDeckShell();
  await pause(SETTLED_MS);
  const written = document.querySelector<HTMLElement>('[data-lx-doc-tab]')!;
  const pages = written.querySelectorAll('[data-lxp-page-gap]').length;
  if (fill === fillPages && pages < PAGES) throw new Error(`only ${pages} pages`);
  const ours = await typeInto(written, block, key, clock);
  return {
    ours: ours.typical,
    reference: reference.typical,
    aim: { more: 4 },
    note: `the slowest took ${(ours.slowest - reference.slowest).toFixed(0)} more`,
  };
}

/** The person types along with the rest of a long word, which stands faintly behind the caret all the time. */
async function besideSuggestion(): Promise<Figures> {
  const clock = watchScript();
  // The page's own words are among them, or it would count as written in another language.
  const words = ['a'.repeat(100), ...`${SENTENCE}then it rests`.toLowerCase().match(/[a-z]+/g)!];
  window.fetch = async () => Response.json({ vocab: [...new Set(words)].map((word) => [word, 9]) });
  history.replaceState(null, '', '?mode=edit');
  fillPage();
  await import('../start-runtime.ts');
  const { replaceHost } = await import('../core/frame/host-link.ts');
  const hear = replaceHost(() => {});
  const { canvas } = await import('../core/neighbours/canvas.ts');
  const { setDocShellOn } = await import('../core/frame/frame-state.ts');
  setDocShellOn(true);
  canvas.refreshDeckShell();
  await pause(SETTLED_MS);
  const tab = document.querySelector<HTMLElement>('[data-lx-doc-tab]')!;
  const ghost = () => document.querySelector('[data-veskarune-overlay="ac-ghost"]');
  const type = async (enabled: boolean, block: number) => {
    hear('ai-partner:configure', [{ enabled, ai: false, pagePath: 'a', locale: 'en', rows: {} }]);
    const end = tab.querySelector(`[data-lumivex-ele-id="s${block}"]`)!.firstChild as Text;
    end.data += ' ';
    await typeAt(tab, end, end.length, 'a', clock, 4);
    if (enabled !== (ghost() !== null))
      throw new Error(enabled ? 'nothing is suggested' : 'a word is suggested');
    return typeAt(tab, end, end.length, 'a', clock);
  };
  // The words of the language come with the first letters.
  await type(true, 10).catch(() => {});
  const reference = await type(false, PARAGRAPHS / 2);
  const ours = await type(true, PARAGRAPHS / 2 + 1);
  if (!ghost()) throw new Error('the suggestion has gone');
  return { ours: ours.typical, reference: reference.typical, aim: { more: 1 } };
}

/** Presses the key again and again in the middle of a block. */
function typeInto(tab: HTMLElement, block: number, key: string, clock: ScriptClock) {
  const text = tab.querySelectorAll(':is(p, li, td):not([aria-hidden] *)')[block]!.firstChild as Text;
  return typeAt(tab, text, 20, key, clock);
}

async function typeAt(
  tab: HTMLElement,
  text: Text,
  offset: number,
  key: string,
  clock: ScriptClock,
  times = KEYSTROKES,
) {
  tab.focus();
  // Nobody writes out of sight.
  text.parentElement!.scrollIntoView({ block: 'center' });
  getSelection()!.collapse(text, offset);
  await pause(SETTLED_MS);
  const strokes: number[] = [];
  for (let i = 0; i < times; i++) {
    clock.spent = 0;
    clock.run(() => {
      const init = { key: key === '\n' ? 'Enter' : key, bubbles: true, cancelable: true };
      if (!document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', init))) return;
      // The browser tells of what a key writes before it does so, but not of a command's.
      const inputType = key === '\n' ? 'insertParagraph' : 'insertText';
      const typed = { inputType, data: key === '\n' ? null : key, bubbles: true, cancelable: true };
      if (document.activeElement!.dispatchEvent(new InputEvent('beforeinput', typed)))
        document.execCommand(inputType, false, key);
    });
    // Every fifth time the person pauses, and what was typed becomes an undo step.
    await pause(i % 5 === 4 ? SETTLED_MS : BETWEEN_MS);
    strokes.push(clock.spent);
  }
  strokes.sort((a, b) => a - b);
  // The quicker half: what else the computer does makes the others slower.
  const quick = strokes.slice(0, times / 2);
  return { typical: quick.reduce((sum, ms) => sum + ms, 0) / quick.length, slowest: strokes.at(-2)! };
}

interface ScriptClock {
  spent: number;
  run(task: () => void): void;
}

/** Adds up the time of every task that is run through it, and of the timers, frames and observers that follow. */
function watchScript(): ScriptClock {
  const clock: ScriptClock = {
    spent: 0,
    run(task) {
      const start = performance.now();
      task();
      // Observers run in the microtasks behind the task. Laying the page out is part of both sides, whoever asks first.
      queueMicrotask(() =>
        queueMicrotask(() => {
          document.body.getBoundingClientRect();
          clock.spent += performance.now() - start;
        }),
      );
    },
  };
  const timed =
    <A extends unknown[]>(callback: (...args: A) => void) =>
    (...args: A) =>
      clock.run(() => callback(...args));
  const { setTimeout: later, requestAnimationFrame: nextFrame } = window;
  pause = (ms) => new Promise((resolve) => later(resolve, ms));
  window.setTimeout = ((callback: () => void, ms?: number) => later(timed(callback), ms)) as typeof setTimeout;
  window.requestAnimationFrame = (callback) => nextFrame(timed(callback));
  const { addEventListener: listen } = document;
  document.addEventListener = function (this: Document, type: string, listener: unknown, options?: unknown) {
    const heard = type === 'selectionchange' ? timed(listener as () => void) : listener;
    listen.call(this, type, heard as EventListener, options as boolean);
  } as typeof document.addEventListener;
  return clock;
}

let pause: (ms: number) => Promise<unknown>;

function fillPage(): void {
  const words = SENTENCE;
  const paragraph = (i: number) =>
    `<p data-lumivex-ele-id="p${i}">${i} ${words}<strong data-lumivex-ele-id="s${i}">Then it rests.</strong></p>`;
  const rows = Array.from({ length: ROWS }, (_, i) => `<li data-lumivex-ele-id="l${i}">${i} ${words}</li>`);
  const cell = (i: number) => `<td data-lumivex-ele-id="c${i}">${i} apples from the north side</td>`;
  const line = (i: number) =>
    `<tr data-lumivex-ele-id="r${i}">${[0, 1, 2, 3, 4].map((column) => cell(i * 5 + column)).join('')}</tr>`;
  const lines = Array.from({ length: CELLS / 5 }, (_, i) => line(i));
  document.body.innerHTML = `<article data-lx-visual="${DOC_V1.id}" data-lx-doc><section data-lx-doc-tab data-lumivex-ele-id="tab">
${Array.from({ length: PARAGRAPHS }, (_, i) => paragraph(i)).join('\n')}
<ul data-lumivex-ele-id="ul">${rows.join('')}</ul>
<table data-lumivex-ele-id="table"><tbody data-lumivex-ele-id="body">${lines.join('')}</tbody></table></section></article>`;
}

/** Ten paragraphs to a page, some with a heading that the contents name. */
function fillPages(): void {
  const style = new CSSStyleSheet();
  style.replaceSync(paper.replaceAll(/@import[^;]+;/g, ''));
  document.adoptedStyleSheets = [style];
  const words = SENTENCE;
  const heading = (i: number) => `<h2 id="h${i}" data-lumivex-ele-id="h${i}">Chapter ${i}</h2>`;
  const blocks = Array.from(
    { length: PAGES * 10 },
    (_, i) => `${i % 50 ? '' : heading(i)}<p data-lumivex-ele-id="p${i}">${i} ${words.repeat(3)}</p>`,
  );
  const entries = blocks.flatMap((_, i) =>
    i % 50 ? [] : `<li data-lx-toc-level="2"><a href="#h${i}">Chapter ${i}</a></li>`,
  );
  document.body.innerHTML = `<article data-lx-visual="${DOC_V1.id}" data-lx-doc data-lx-doc-mode="paged"><section data-lx-doc-tab data-lumivex-ele-id="tab">
<nav data-lx-toc contenteditable="false"><ol>${entries.join('')}</ol></nav>
${blocks.join('\n')}
<footer data-lx-doc-footer data-lumivex-ele-id="foot"><p data-lumivex-ele-id="fp"><span data-lx-field="page">1</span></p></footer></section></article>`;
}
