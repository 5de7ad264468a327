/*
 * Plays a hundred seeded random sessions in which one person types in the real page while another
 * changes the shell's copy of it. Messages wait in two queues of the shell, and each random step
 * makes a change, asks for a report or moves one message, so that reports and documents cross in
 * many orders. At the end the queues are emptied, and page and copy must hold the same words, each
 * once. That comparison works because each added word carries the number of words known so far,
 * and so is unique.
 */
import { afterEach, expect, test } from 'vitest';
import type { FrameDocMeta } from '#shared/frame/report-stamp.ts';
import { FrameDocSeq } from '../../../app/editor/frame/document-sequence.ts';
import { landContentReport, landOperation } from '../../../app/page-copy/land-frame-report.ts';
import { construct, type SourceDocument } from '../../../app/page-copy/source-document.ts';
import { flushWritingNow } from '../../editing/session/editing-state.ts';
import { startTextEditing, stopTextEditing } from '../../editing/session/text-session.ts';
import { startEditing } from '../../editing/start-editing.ts';
import { replaceHost } from '../frame/host-link.ts';
import { beginFrame } from '../frame/test-mode.ts';
import { RandomEdits } from '../history/test-edits.ts';
import { installNewContent } from './new-content.ts';

/** The seed of a failure, put here alone, plays that run again. */
const SEEDS = Array.from({ length: 100 }, (_, i) => i + 1);

/** The shell with its copy of the page, at the other end of a line on which messages take their time. */
class Shell {
  copy!: SourceDocument;
  /**
   * Both queues are emptied from the front, so messages in one direction keep their order; only
   * the interleaving of the two directions is random.
   */
  readonly toShell: { channel: string; payload: never }[] = [];
  readonly toFrame: [channel: string, args: unknown[]][] = [];
  readonly #frame = {
    sequence: new FrameDocSeq(),
    unplaced: new Set<string>(),
    // A request to read the page waits in the same queue as the documents, so it reaches the frame
    // behind those sent before it.
    readPage: () => void this.toFrame.push(['page:read', []]),
  };

  /**
   * The markup is taken at the time of sending, so what the copy gains while the message waits
   * comes only with the next document.
   */
  send(): void {
    const meta: FrameDocMeta = this.#frame.sequence.next();
    this.toFrame.push(['set-content', [this.copy.doc.documentElement.outerHTML, meta]]);
  }

  /**
   * Lands one message at most; with an empty queue it does nothing, so a random step may call it
   * at any time.
   */
  hear(): void {
    const message = this.toShell.shift();
    if (message?.channel === 'operation') landOperation(this.copy, message.payload, this.#frame);
    if (message?.channel === 'content-changed') landContentReport(this.copy, message.payload, this.#frame);
  }
}

afterEach(stopTextEditing);

test('words of both sides stand in the end, each once, and the caret keeps its place', async () => {
  const shell = new Shell();
  // The callback catches what the frame tells the shell; the function that comes back delivers
  // messages the other way.
  const tell = replaceHost((channel, [payload]) => shell.toShell.push({ channel, payload } as never));
  beginFrame();
  startEditing();
  installNewContent();
  for (const seed of SEEDS) {
    const random = new RandomEdits(seed);
    stopTextEditing();
    document.body.innerHTML = pageOf(random);
    shell.copy = construct(
      `<!doctype html><html><head><title>a</title></head>${document.body.outerHTML}</html>`,
    );
    const host = document.querySelector<HTMLElement>('[data-lx-doc-tab]')!;
    startTextEditing(host);
    const words = new Set(wordsOn(document));
    let typed = '';

    // The change is made directly in the DOM, which fires no input events by itself, so they are
    // dispatched around it.
    const written = (change: () => void) => {
      host.dispatchEvent(new InputEvent('beforeinput', { bubbles: true }));
      change();
      host.dispatchEvent(new InputEvent('input', { bubbles: true }));
    };
    const type = () => {
      // With 7 words so far this is `mine7`; the set then holds 8, so the next word ends in 8,
      // whoever writes it.
      typed = `mine${words.size}`;
      words.add(typed);
      written(() => {
        const { text, end } = writeInto(random.pick([...host.querySelectorAll('p')]), typed, random);
        getSelection()!.collapse(text, end);
      });
    };
    const pressEnter = () =>
      written(() => {
        const block = random.pick([...host.querySelectorAll('p')]);
        const text = block.firstChild as Text;
        const gap = text.data.indexOf(' ', random.below(text.length));
        // Covers no space found (-1), a space at the very start and one at the very end, since
        // each would leave a paragraph without words.
        if (gap < 1 || gap === text.length - 1) return;
        const rest = document.createElement('p');
        rest.append(text.data.slice(gap + 1));
        text.deleteData(gap, text.length - gap);
        block.after(rest);
        getSelection()!.collapse(rest.firstChild, 0);
        // The caret now stands at the start of a paragraph with nothing in front of it, so
        // `arrive` must not look for the last word there.
        typed = '';
      });
    const collaborate = () => {
      const word = `theirs${words.size}`;
      words.add(word);
      const block = random.pick([...shell.copy.doc.querySelectorAll('p')]);
      if (random.below(3)) writeInto(block, word, random);
      else {
        const line = shell.copy.doc.createElement('p');
        line.setAttribute('data-lumivex-ele-id', word);
        line.append(`${word} `);
        block.after(line);
      }
      shell.send();
    };
    const arrive = () => {
      const [message] = shell.toFrame.splice(0, 1);
      if (!message) return;
      tell(...message);
      if (typed) expect(beforeCaret(), `seed ${seed}: the caret`).toMatch(new RegExp(`${typed}$`));
    };
    const report = () => flushWritingNow?.();
    const hear = () => shell.hear();

    // The shell knows the frame from its first report on.
    type();
    report();
    while (shell.toShell.length) hear();
    for (let i = 0; i < 30; i++) {
      random.pick([type, type, type, pressEnter, report, report, collaborate, arrive, arrive, hear, hear])();
      // Lets the microtasks of the step run, among them the one that ends a turn in the report
      // log, so reports of different steps are not counted as made together.
      await null;
    }
    // Hearing a report can queue something for the frame, and a landed document can leave
    // something to report, so one round need not be enough.
    for (let quiet = 0; quiet < 3; quiet++) {
      report();
      await null;
      while (shell.toFrame.length) arrive();
      while (shell.toShell.length) hear();
    }
    expect(wordsOn(document).sort(), `seed ${seed}`).toEqual([...words].sort());
    // Not sorted, unlike above: the copy must have the words in the same order as the page, too.
    expect(wordsOn(shell.copy.doc), `seed ${seed}: the shell's copy`).toEqual(wordsOn(document));
  }
});

function wordsOn(page: Document): string[] {
  return [...page.querySelectorAll('p')].flatMap((p) => p.textContent.split(' ').filter(Boolean));
}

function pageOf(random: RandomEdits): string {
  let id = 0;
  const paragraph = () => {
    // The words are counted before the id is written, so a first paragraph of three words is `p3`
    // and a following one of two is `p5`.
    const line = Array.from({ length: 1 + random.below(6) }, () => `base${id++}`).join(' ');
    return `<p data-lumivex-ele-id="p${id}">${line}</p>`;
  };
  const paragraphs = () => Array.from({ length: 1 + random.below(5) }, paragraph).join(random.pick(['', '\n']));
  return `<article data-lumivex-ele-id="doc" data-lx-doc data-lx-visual="doc@v1">${paragraphs()}<section data-lumivex-ele-id="tab" data-lx-doc-tab>${paragraphs()}</section></article>`;
}

/** Writes a word between two others. */
function writeInto(block: Element, word: string, random: RandomEdits): { text: Text; end: number } {
  const text = block.firstChild as Text;
  // A word can go to the start or behind any space: in "base0 base1" that is 0 or 6, and `mine2`
  // put at 6 ends at 11, before its own trailing space.
  const gaps = [0, ...[...text.data.matchAll(/ /g)].map(({ index }) => index + 1)];
  const at = random.pick(gaps);
  text.insertData(at, `${word} `);
  return { text, end: at + word.length };
}

function beforeCaret(): string {
  const { focusNode, focusOffset } = getSelection()!;
  return focusNode?.textContent?.slice(0, focusOffset) ?? '';
}
