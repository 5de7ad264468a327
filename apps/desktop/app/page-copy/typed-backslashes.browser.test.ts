/*
 * Appends words with backslashes to a text in a page copy, writes the page, and runs fillEquations
 * on the result, which may fill the page's own formula but none of the typed ones. The written
 * text is then read again and must say the same words. A second round types behind those words in
 * the reopened page.
 */
import { expect, test } from 'vitest';
import { fillEquations } from '#shared/math/fill-equations.ts';
import { construct } from './source-document.ts';
import { beforeChange } from './source-text.ts';
import { pageText, textWithIds } from './write-page.ts';

/**
 * Without raw strings JavaScript would drop the backslash of \( before the test begins.
 */
const tex = String.raw;
const TYPED = tex`Copy C:\(old\) and match \[0-9\] first`;

test.each([
  ['in a paragraph', tex`<p>Notes</p><p>Area \(x^2\)</p>`, (body: Element) => body.firstChild!.firstChild],
  [
    'beside a path that was there',
    tex`<p>C:\temp</p><p>Area \(x^2\)</p>`,
    (body: Element) => body.firstChild!.firstChild,
  ],
  [
    'in a new list',
    tex`<p>Area \(x^2\)</p><script>say('\(')</script>`,
    (body: Element) => {
      body.insertAdjacentHTML(
        'beforeend',
        tex`<ul><li><b>Notes</b> </li></ul><pre>\d\(</pre><style>i::after{content:'\201C'}</style>`,
      );
      // This is the single space behind the bold word, so the typed words land between tags inside
      // the new list item.
      return body.querySelector('b')!.nextSibling;
    },
  ],
  [
    // A parser repairs it, and the page is written anew.
    'in a page whose tags are mixed up',
    tex`<p>Area \(x^2\)<table><tr><td>Notes<b>a<td>b</b></table>`,
    (body: Element) => body.querySelector('td')!.firstChild,
  ],
])(
  'typed words with backslashes stay words, and formulas of the page stay formulas: %s',
  (_where, html, place) => {
    const copy = construct(`<!DOCTYPE html><html><head><title>T</title></head><body>${html}</body></html>`);
    beforeChange(copy.doc);
    (place(copy.doc.body) as Text).data += TYPED;
    const text = pageText(copy);
    const served = fillEquations(text);
    // One is the formula x^2; if \(old\) or \[0-9\] were taken for formulas too, the count would
    // be higher.
    expect([served.filled, served.html.includes('data-lx-tex="x^2"')]).toEqual([1, true]);
    const read = construct(text).doc;
    expect(read.body.textContent).toBe(copy.doc.body.textContent);
    expect(read.body.textContent).toContain(TYPED);
    // Once more in the same place, after the page was opened again. Another program has taken an id.
    const again = construct(text.replace(/ data-lumivex-ele-id="[^"]*"/, ''));
    expect(fillEquations(textWithIds(again)).filled).toBe(1);
    beforeChange(again.doc);
    const words = again.doc.createTreeWalker(again.doc.body, NodeFilter.SHOW_TEXT);
    // The condition itself moves the walker, which stops on the text that holds the typed words.
    while (!words.nextNode()!.nodeValue!.includes(TYPED));
    words.currentNode.nodeValue += tex` \(too\)`;
    expect(fillEquations(pageText(again)).filled).toBe(1);
  },
);
