import { afterEach, beforeEach, expect, test } from 'vitest';
import type { ContentReport } from '#shared/frame/content-report.ts';
import type { FrameDocMeta, FrameReportStamp } from '#shared/frame/report-stamp.ts';
import { elementsHolding } from '#shared/page/dom/id-marks.ts';
import type { EditOp } from '#shared/page/edit-operation.ts';
import { replaceHost } from '../frame/host-link.ts';
import { RandomEdits } from '../history/random-edits.ts';
import { opOuterHTML } from '../identity/element-operations.ts';
import { provideTextEditing } from '../neighbours/text-editing.ts';
import { emitOperation } from '../operations/emit-operation.ts';
import { noteTypingStart } from './kept-typing.ts';
import { applyNewContent } from './new-content.ts';

/** The seed of a failure, put here alone, plays that run again. */
const SEEDS = Array.from({ length: 150 }, (_, i) => i + 1);

/** The shell with its copy of the page, at the other end of a line on which messages take their time. */
class Shell {
  readonly page = new DOMParser().parseFromString('', 'text/html');
  readonly toShell: { channel: string; payload: (EditOp | ContentReport) & FrameReportStamp }[] = [];
  readonly toFrame: { html: string; meta: FrameDocMeta }[] = [];
  #seq = 0;
  #floor = 0;
  #frame = '';
  #ack: string | null = null;

  send(): void {
    this.toFrame.push({
      html: this.page.documentElement.outerHTML,
      meta: { seq: ++this.#seq, ack: this.#ack },
    });
  }

  /** Takes in the frame's oldest message, unless it was made on a page that has been replaced since. */
  hear(): void {
    const { channel, payload } = this.toShell.shift()!;
    const { frame, seen, reportId } = payload.collab;
    if (frame !== this.#frame) this.#floor = this.#seq;
    this.#frame = frame;
    if (Math.max(seen, this.#floor) < this.#seq) return;
    this.#ack = reportId;
    if (channel === 'operation')
      this.#put(
        (payload as { elementId: string }).elementId,
        (payload as { newOuterHTML: string }).newOuterHTML,
      );
    else {
      const { selector, html, elements } = payload as ContentReport;
      for (const { elementId, outerHTML } of elements ?? []) this.#put(elementId, outerHTML);
      if (html) this.page.querySelector(selector)!.outerHTML = html;
    }
  }

  #put(id: string, html: string): void {
    const el = elementsHolding(this.page, id)[0];
    if (el) el.outerHTML = html;
  }
}

let host: HTMLElement;

beforeEach(() => provideTextEditing({ editingElement: () => host, isCaretTextHost: () => true }));
afterEach(() => provideTextEditing({ editingElement: () => null, isCaretTextHost: () => false }));

test('words of both sides stand in the end, each once, and the caret keeps its place', async () => {
  const shell = new Shell();
  replaceHost((channel, [payload]) => {
    if (/operation|content-changed/.test(channel)) shell.toShell.push({ channel, payload } as never);
  });
  for (const seed of SEEDS) {
    const random = new RandomEdits(seed);
    document.body.innerHTML = shell.page.body.innerHTML = pageOf(random);
    host = document.querySelector('[contenteditable]')!;
    for (const el of shell.page.querySelectorAll('[contenteditable]')) el.removeAttribute('contenteditable');
    host.focus();
    noteTypingStart(host);
    const words = new Set(wordsOn(document));
    const unsent = new Set<string>();
    let lastTyped = '';

    const type = () => {
      const block = random.pick([...host.children]);
      const word = `mine${words.size}`;
      const at = writeInto(block, word, random);
      document.getSelection()!.collapse(at.text, at.offset);
      words.add(word);
      lastTyped = word;
      unsent.add(block.getAttribute('data-lumivex-ele-id')!);
    };
    const report = () => {
      for (const id of unsent) reportBlock(elementsHolding(document, id)[0]!);
      unsent.clear();
    };
    const collaborate = () => {
      const word = `theirs${words.size}`;
      writeInto(random.pick([...shell.page.querySelectorAll('p')]), word, random);
      words.add(word);
      shell.send();
    };
    const arrive = () => {
      const message = shell.toFrame.shift();
      if (!message) return;
      applyNewContent(message.html, message.meta);
      if (lastTyped) expect(beforeCaret(), `seed ${seed}: the caret`).toMatch(new RegExp(`${lastTyped}$`));
    };
    // The shell knows the frame from its first report on.
    reportBlock(host.firstElementChild!);
    shell.hear();
    await null;
    for (let i = 0; i < 30; i++) {
      random.pick([type, type, report, collaborate, arrive, () => shell.toShell.length && shell.hear()])();
      await null;
    }

    report();
    await null;
    while (shell.toShell.length || shell.toFrame.length) {
      while (shell.toFrame.length) arrive();
      while (shell.toShell.length) shell.hear();
    }
    expect(wordsOn(document).sort(), `seed ${seed}`).toEqual([...words].sort());
    expect(shell.page.body.textContent, `seed ${seed}: both sides`).toBe(document.body.textContent);
  }
});

function wordsOn(page: Document): string[] {
  return [...page.querySelectorAll('p')].flatMap((p) => p.textContent.split(' '));
}

function pageOf(random: RandomEdits): string {
  let id = 0;
  const paragraph = () => {
    const line = Array.from({ length: 1 + random.below(6) }, () => `base${id++}`).join(' ');
    return `<p data-lumivex-ele-id="p${id}">${line}</p>`;
  };
  const paragraphs = () => Array.from({ length: 1 + random.below(5) }, paragraph).join(random.pick(['', '\n']));
  return `<main data-lumivex-ele-id="main">${paragraphs()}<article data-lumivex-ele-id="host" contenteditable="true">${paragraphs()}</article>${paragraphs()}</main>`;
}

/** Writes a word between two others. */
function writeInto(block: Element, word: string, random: RandomEdits): { text: Text; offset: number } {
  const text = block.firstChild as Text;
  const gaps = [0, ...[...text.data.matchAll(/ /g)].map(({ index }) => index + 1)];
  const at = random.pick(gaps);
  text.insertData(at, `${word} `);
  return { text, offset: at + word.length };
}

function reportBlock(el: Element): void {
  emitOperation({
    type: 'textEdit',
    elementId: el.getAttribute('data-lumivex-ele-id')!,
    timestamp: 0,
    domPath: [],
    cssSelector: '',
    previousOuterHTML: '',
    newOuterHTML: opOuterHTML(el),
  });
}

function beforeCaret(): string {
  const { focusNode, focusOffset } = document.getSelection()!;
  return focusNode?.textContent?.slice(0, focusOffset) ?? '';
}
