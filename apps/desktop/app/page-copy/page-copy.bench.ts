// What a page copy of 2 MB with 10,000 paragraphs costs the shell while someone writes in that page.
import type { Measure } from '#shared/measure.ts';
import { sheetDocumentHtml, sheetTabHtml } from '#shared/page/format/sheet-markup.ts';
import { DOC_V1 } from '#shared/page/format/visual-contracts.ts';
import { swapBody } from '../editor/frame/body-swap.ts';
import { applyOp } from './apply-operation.ts';
import { patchFromText } from './patch-from-text.ts';
import { construct, type SourceDocument } from './source-document.ts';
import { beforeChange } from './source-text.ts';
import { pageText, writtenAnew } from './write-page.ts';

/**
 * Also the modulus in type(), so each id that is typed into exists in the long page.
 */
const PARAGRAPHS = 10_000;
const EDITS = 1000;

export const measures: Measure[] = [
  {
    name: 'a text edit applied to the copy of a 2 MB page, against parsing the page, ms',
    async run() {
      const html = longPage();
      const copy = construct(html);
      // The first edit has a measure of its own below, so it is made here before the clock starts.
      type(copy, 0);
      const ours = timed(() => {
        for (let n = 1; n <= EDITS; n++) type(copy, n);
      });
      // Ours is the mean of 1000 edits, while the reference is the quickest of eight parses.
      return { ours: ours / EDITS, reference: best(() => parse(html)), aim: { under: 4, times: 0.01 } };
    },
  },
  {
    name: 'a collaborator’s keystroke followed in that copy, against reading the page, ms',
    async run() {
      const [theirs, ours] = [construct(longPage()), construct(longPage())];
      // Both copies get the same edit, so they hold equal content before the first text is
      // followed.
      for (const copy of [theirs, ours]) type(copy, 0);
      // Made ahead of the timing: thirty texts, each one edit further than the last. They have to
      // be followed in this order.
      const texts = Array.from({ length: 30 }, (_, edit) => {
        type(theirs, edit + 1);
        return pageText(theirs);
      });
      // Read now, because following the texts empties the array.
      const last = texts.at(-1)!;
      const follow = () => {
        // Each run uses up one text, so the thirty runs below need exactly these thirty. Any other
        // outcome throws, or a quick refusal would pass for a quick patch.
        if (patchFromText(ours, pageText(ours), texts.shift()!) !== 'patched') throw new Error('not followed');
      };
      return { ours: best(follow, 30), reference: best(() => construct(last)), aim: { under: 8 } };
    },
  },
  {
    name: 'the first edit when no idle moment came before it, against parsing the page, ms',
    async run() {
      const html = longPage();
      // Only the first edit of a copy counts, so each of the eight default runs of best() takes a
      // fresh one.
      const copies = Array.from({ length: 8 }, () => construct(html));
      const ours = best(() => type(copies.pop()!, 1));
      return { ours, reference: best(() => parse(html)), aim: { times: 2 } };
    },
  },
  {
    name: 'the text of such a page after each edit, against writing it anew, ms',
    async run() {
      const copy = construct(longPage());
      type(copy, 0);
      pageText(copy);
      let edit = 0;
      // A new edit in each run, so that the text is never asked for twice in the same state.
      const ours = best(() => {
        type(copy, ++edit);
        pageText(copy);
      }, 30);
      return { ours, reference: best(() => writtenAnew(copy)), aim: { under: 4 } };
    },
  },
  {
    name: 'the same in a sheet of 50,000 rows with a new column, ms',
    async run() {
      const rows = Array.from({ length: 50_000 }, (_, n) => `<tr><td>${n}</td><td>word</td></tr>`);
      const copy = construct(sheetDocumentHtml('Long', [sheetTabHtml('One', rows.join(''))]));
      beforeChange(copy.doc);
      // Puts an empty cell at the front of each row, so the first td found below is a new one.
      for (const row of copy.doc.querySelectorAll('tr')) row.insertCell(0);
      pageText(copy);
      const cell = copy.doc.querySelector('td')!;
      const ours = best(() => {
        // Grows the cell by one letter per run, so each text differs from the one before.
        cell.textContent += 'x';
        pageText(copy);
      });
      return { ours, reference: best(() => writtenAnew(copy)), aim: { times: 2 } };
    },
  },
  {
    name: 'a body swap with one changed paragraph out of 10,000, against setting the body anew, ms',
    async run() {
      const html = longPage();
      const shown = parse(html);
      let change = 0;
      const other = () => parse(html.replace('of tree 500 ', `of tree 500 and ${++change} `));
      // Parsed before the clock starts, since each run uses up one document; ten are enough for
      // the eight runs.
      const incoming = Array.from({ length: 10 }, other);
      const ours = best(() => swapBody(shown, incoming.pop()!));
      const inner = shown.body.innerHTML;
      return { ours, reference: best(() => (shown.body.innerHTML = inner)), aim: { times: 3 } };
    },
  },
];

function longPage(): string {
  const words =
    'The apples of this tree are ripe, and whoever passes by may take as many as they can carry home. ';
  // A paragraph comes to about 184 characters with its line break, so 10,000 of them give some 1.8
  // million.
  const paragraphs = Array.from(
    { length: PARAGRAPHS },
    (_, n) => `<p data-lumivex-ele-id="p${n}">Of tree ${n}: ${words}It stands <em>by the north wall</em>.</p>`,
  );
  return [
    `<!doctype html>\n<html lang="en">\n<head>\n<title>Trees</title>\n</head>\n<body>`,
    `<article data-lx-visual="${DOC_V1.id}" data-lx-doc>\n<section data-lx-doc-tab>`,
    ...paragraphs,
    '</section>\n</article>\n</body>\n</html>\n',
  ].join('\n');
}

/** A keystroke as the frame posts it. */
function type({ doc }: SourceDocument, n: number): void {
  // Steps of 7 spread the edits over the page: edit 1 goes to p7, edit 1000 to p7000, edit 1429 to
  // p3. As 7 and 10,000 share no factor, 10,000 edits in a row meet 10,000 different paragraphs.
  const elementId = `p${(n * 7) % PARAGRAPHS}`;
  const newOuterHTML = `<p data-lumivex-ele-id="${elementId}">Typed ${n} letters.</p>`;
  const result = applyOp(doc, { type: 'textEdit', elementId, newOuterHTML, timestamp: 0 });
  // A refused edit would cost next to nothing and make the measure look better than it is.
  if (!result.applied) throw new Error(`edit ${n} was refused: ${result.reason}`);
}

function parse(html: string): Document {
  return new DOMParser().parseFromString(html, 'text/html');
}

/**
 * Doesn't await, so the work has to be synchronous; of a promise only the start would be timed.
 */
function timed(work: () => unknown): number {
  const begun = performance.now();
  work();
  return performance.now() - begun;
}

/** The quickest of several, which other programs on this computer disturbed least. */
function best(work: () => unknown, times = 8): number {
  // Work that uses up prepared input needs at least as many pieces as there are runs.
  return Math.min(...Array.from({ length: times }, () => timed(work)));
}
