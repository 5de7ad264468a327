import { expect, onTestFinished, test } from 'vitest';
import { clearDraft, loadDrafts, persistDraft } from '../../../drive/files/drafts/page-draft.ts';
import { construct, type SourceDocument } from '../../../page-copy/source-document.ts';
import { beforeChange } from '../../../page-copy/source-text.ts';
import { pageText } from '../../../page-copy/write-page.ts';
import type { OpenFile } from '../open-file.ts';
import { textToGoOnFrom } from '../saving/kept-draft.ts';
import { openPageCopy } from './page-copy.ts';

const PATH = 'ws/plan.html';

test.each([
  [
    'sheet',
    `<article data-lx-sheet><table data-lx-grid=""><tbody><tr><td>Bread</td><td data-lx-grid-num="">7</td><td></td></tr>
<tr><td>Soup</td><td data-lx-grid-num="">5</td><td></td></tr></tbody></table></article>`,
  ],
  ['document', '<article data-lx-doc><h1>Shopping</h1><p>Bread: 7</p><p>Soup: 5</p></article>'],
  [
    'deck',
    '<section class="slide"><h1>7</h1><p>Bread</p></section><section class="slide"><h1>5</h1><p>Soup</p></section>',
  ],
  ['web page', '<main><ul><li>Bread: <b>7</b></li><li>Soup: <b>5</b></li></ul></main>'],
])('what two windows write in a %s whose file names no element stands together', async (_kind, body) => {
  const content = `<!DOCTYPE html>\n<html><head><title>Plan</title></head><body>${body}</body></html>\n`;
  const write = ({ doc }: SourceDocument, number: string) => {
    beforeChange(doc);
    const words = doc.createTreeWalker(doc.body, NodeFilter.SHOW_TEXT);
    while (!words.nextNode()!.nodeValue!.includes(number));
    words.currentNode.nodeValue += '0';
  };
  const other = construct(content);
  write(other, '7');
  const saved = pageText(other);
  const numbersIn = (text: string | null) => text?.replace(/<[^>]*>/g, ' ').match(/\d+/g);

  const page = openPageCopy({ filePath: PATH, content } as OpenFile, 'r1');
  write(page.copy.source.current!, '5');
  const mergedWith = await page.merging();
  expect(numbersIn(mergedWith(content, saved))).toEqual(['70', '50']);

  await loadDrafts();
  persistDraft(PATH, page.text(), content);
  onTestFinished(() => clearDraft(PATH));
  expect(numbersIn(textToGoOnFrom(PATH, saved))).toEqual(['70', '50']);
});
