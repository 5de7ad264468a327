// What it costs the frame to record, post, undo and merge edits in a page of 2 MB with 10,000 paragraphs.
import type { Measure } from '#shared/measure.ts';
import { rangeAtTextOffset, textOffsetAt } from '../../editing/session/text-offsets.ts';
import { noteTypingStart } from '../collaboration/kept-typing.ts';
import { applyNewContent } from '../collaboration/new-content.ts';
import { setDocShellOn } from '../frame/frame-state.ts';
import { replaceHost } from '../frame/host-link.ts';
import { provideTextEditing } from '../neighbours/text-editing.ts';
import { pushTextEdit } from '../operations/record-edit.ts';
import { provideToHistory } from './layers.ts';
import { entryChars, UNDO_BUDGET_CHARS } from './undo-budget.ts';
import { performUndo, undoManager } from './undo-history.ts';

const PARAGRAPHS = 10_000;
const KEYSTROKES = 300;
const EDITS = 5000;

/**
 * Each run opens the long page itself. `ours` is the cost with the history or merge at work,
 * `reference` the plain cost it is read against.
 */
export const measures: Measure[] = [
  {
    name: 'a keystroke recorded and posted in a 2 MB page, against the change alone, ms',
    async run() {
      const tab = openLongPage();
      // Both passes type in the same paragraphs, 0 to 299 by number. The second finds an x from
      // the first there already, which does no harm, as `before` is read anew at each keystroke.
      const reference = average(KEYSTROKES, (n) => type(tab, n));
      const ours = average(KEYSTROKES, (n) => {
        const { paragraph, before } = type(tab, n);
        pushTextEdit(paragraph, before);
      });
      return { ours, reference, aim: { under: 4 } };
    },
  },
  {
    name: 'the slowest of these keystrokes, against the change alone, ms',
    async run() {
      const tab = openLongPage();
      const reference = slowest(KEYSTROKES, (n) => type(tab, n));
      const ours = slowest(KEYSTROKES, (n) => {
        const { paragraph, before } = type(tab, n);
        pushTextEdit(paragraph, before);
      });
      return { ours, reference, aim: { under: 50 } };
    },
  },
  {
    name: 'one undo in such a page, against replacing the paragraph alone, ms',
    async run() {
      const tab = openLongPage();
      // The steps to take back are recorded before the clock starts, each in a paragraph of its
      // own.
      for (let n = 0; n < 100; n++) {
        const { paragraph, before } = type(tab, n);
        pushTextEdit(paragraph, before);
      }
      const ours = average(100, () => undoManager.undo());
      // Typing first makes the paragraph differ from `before`; that keystroke is part of the
      // reference time.
      const reference = average(100, (n) => {
        const { paragraph, before } = type(tab, n);
        paragraph.outerHTML = before;
      });
      return { ours, reference, aim: { under: 16 } };
    },
  },
  {
    name: 'the same as people ask for it, with the caret put back, against the step alone, ms',
    async run() {
      const tab = openLongPage();
      // Until these are provided, the neutral layers answer null for both, which gives no place
      // for a caret.
      provideToHistory({ textOffsetAt, rangeAtTextOffset });
      setDocShellOn(true);
      // Records 30 steps off the clock, then times only the taking back, so both ways of undoing
      // start from equal work.
      const steps = (take: () => unknown) => {
        for (let n = 0; n < 30; n++) {
          const { paragraph, before } = type(tab, n);
          pushTextEdit(paragraph, before);
        }
        return average(30, take);
      };
      const ours = steps(performUndo);
      // Undo runs backwards, so the last step taken back is n = 0, in the first paragraph.
      // openLongPage left the caret in paragraph 5000, so finding it in the first shows that
      // performUndo moved it; otherwise the time would leave out the very work to be measured.
      const caret = document.getSelection()!.anchorNode?.parentElement;
      if (caret !== paragraphAt(tab, 0)) throw new Error('the caret is elsewhere');
      return { ours, reference: steps(() => undoManager.undo()), aim: { under: 50 } };
    },
  },
  {
    name: "a collaborator's version of such a page taken in while typing, against parsing it, ms",
    async run() {
      const tab = openLongPage();
      // Serialised before any typing, and without the editing attribute that openLongPage sets on
      // the section.
      const html = `<!doctype html>${document.documentElement.outerHTML.replace(' contenteditable="true"', '')}`;
      let seq = 0;
      const ours = average(10, (n) => {
        // Types in paragraphs 3000, 3007 and so on: 9000 * 7 = 63,000, which leaves 3000.
        type(tab, 9000 + n);
        applyNewContent(html.replace('of tree 500 ', `of tree 500 and ${n} `), { seq: ++seq });
      });
      const reference = average(10, () => new DOMParser().parseFromString(html, 'text/html'));
      return { ours, reference, aim: { times: 3 } };
    },
  },
  {
    name: 'the undo history after 5,000 large edits, against its budget, bytes at two a character',
    async run() {
      const tab = openLongPage();
      for (let n = 0; n < EDITS; n++) {
        const paragraph = paragraphAt(tab, n);
        const before = paragraph.outerHTML;
        // From 60,000 characters for n = 0 to 150,000 for n = 4999. With 5,000 edits no paragraph
        // comes up twice, so `before` is the short original each time.
        paragraph.textContent = `${n} `.repeat(30_000);
        pushTextEdit(paragraph, before);
        // Shortened again once recorded, so that the long texts do not pile up in the page itself.
        paragraph.textContent = 'Short again.';
      }
      const chars = undoManager.undoStack.reduce((sum, entry) => sum + entryChars(entry), 0);
      return { ours: chars * 2, reference: UNDO_BUDGET_CHARS * 2, aim: { times: 1 } };
    },
  },
];

/** One tab of a document, open for typing from end to end. Answers the tab. */
function openLongPage(): HTMLElement {
  const words =
    'The apples of this tree are ripe, and whoever passes by may take as many as they can carry home. ';
  const paragraphs = Array.from(
    { length: PARAGRAPHS },
    (_, n) => `<p data-lumivex-ele-id="p${n}">Of tree ${n}: ${words}It stands <em>by the north wall</em>.</p>`,
  );
  document.body.innerHTML = `<article data-lumivex-ele-id="doc"><section data-lumivex-ele-id="tab" data-lx-doc-tab contenteditable="true">\n${paragraphs.join('\n')}\n</section></article>`;
  const tab = document.querySelector<HTMLElement>('section')!;
  // A window message copies what it carries.
  replaceHost((_channel, args) => structuredClone(args));
  provideTextEditing({ editingElement: () => tab, isCaretTextHost: (el) => el === tab });
  tab.focus();
  // Index 5000 * 7 = 35,000 leaves 5000, the middle of the page. The caret goes in before
  // noteTypingStart is called.
  document.getSelection()!.collapse(paragraphAt(tab, 5000).firstChild, 3);
  noteTypingStart(tab);
  return tab;
}

function paragraphAt(tab: HTMLElement, n: number): Element {
  // 7 and 10,000 share no factor, so 10,000 numbers in a row reach each paragraph once, and
  // neighbouring numbers land seven apart.
  return tab.children[(n * 7) % PARAGRAPHS]!;
}

/**
 * Changes the text node in place and records nothing; that is left to the caller, who needs
 * `before` for it. "Of tree 7" becomes "Of xtree 7". The first child must be a text node of at
 * least three characters.
 */
function type(tab: HTMLElement, n: number): { paragraph: Element; before: string } {
  const paragraph = paragraphAt(tab, n);
  const before = paragraph.outerHTML;
  (paragraph.firstChild as Text).insertData(3, 'x');
  return { paragraph, before };
}

/**
 * Reads the clock once around the whole loop, so the cost of reading it hardly weighs on short
 * work. Promises are not awaited: `work` must be done when it returns.
 */
function average(times: number, work: (n: number) => unknown): number {
  const begun = performance.now();
  for (let n = 0; n < times; n++) work(n);
  return (performance.now() - begun) / times;
}

function slowest(times: number, work: (n: number) => unknown): number {
  // Times each run by itself, so one long pause shows instead of being spread over the rest.
  return Math.max(...Array.from({ length: times }, (_, n) => average(1, () => work(n))));
}
