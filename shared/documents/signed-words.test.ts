/*
 * Parses small pieces of markup and compares the line that tabLine makes of them, which is the
 * text that a signature covers. The first table holds mostly parts that signing or the program
 * writes and that must drop out. The second hides a clause in markup that only looks like such
 * parts, where it must still be found. The third puts field numbers where dropping them could
 * alter an amount.
 */
import { type AnyNode, isTag, isText } from 'domhandler';
import { parseDocument } from 'htmlparser2';
import { expect, test } from 'vitest';
import { type TabReader, tabLine } from './signed-words.ts';

const READER: TabReader<AnyNode> = {
  isText,
  textOf: (node) => (isText(node) ? node.data : ''),
  isElement: isTag,
  // An absent attribute has to give null and an empty one '', because tabLine takes anything but
  // null as a mark that is there.
  attribute: (node, name) => (isTag(node) ? (node.attribs[name] ?? null) : null),
  tagName: (node) => (isTag(node) ? node.name : ''),
  // The parsed root is no tag but has children, so this asks for the property and not for isTag.
  children: (node) => ('children' in node ? node.children : []),
};
const line = (markup: string) => tabLine(parseDocument(markup), READER);

const figure = (name: string, more = '', mark = '') =>
  `<figure data-lx-signature><div data-lx-signature-mark>${mark}</div><figcaption><span data-lx-signature-name>${name}</span><span data-lx-signature-below>Signature</span></figcaption>${more}</figure>`;
const page = '<span data-lx-field="page-of" data-lx-ref="rent">3</span>';
const clause = 'The tenant also pays 50,000.';

test.each([
  ['one\n <b>two</b><img src="a.png"><p>e\u0301</p>', 'one two\u00e9 [media:a.png]'],
  ['<div data-veskarune-overlay="x">tool<img src="b.png"></div>', ''],
  [`${figure('Tenant')}${figure('Ann Lee', '', '<img src="data:image/png;base64,AA==">')}`, ''],
  [`<p>See page ${page} of 2026, and (${page})</p>`, 'See page of 2026, and ()'],
  [
    `<nav data-lx-toc><a href="#rent">Rent in 2026${page}</a></nav><h2 id="rent">Rent in <i>2026</i></h2>`,
    'Rent in 2026',
  ],
  [
    '<nav data-lx-toc><a href="#a">The caf\u00e9</a></nav><h2 id="a">The <ins data-lx-suggestion="1">old</ins> cafe\u0301</h2>',
    'The old caf\u00e9',
  ],
  ['<nav data-lx-toc><a>Ajoutez des titres pour créer une table des matières</a></nav>', ''],
  ['<footer data-lx-doc-footer><span>2026</span><span data-lx-field="page">1</span></footer>', '2026'],
])('what the program writes, and signing itself, change nothing: %s', (markup, words) => {
  expect(line(markup)).toBe(words);
});

test.each([
  `<p data-lx-signature>${clause}</p>`,
  figure('Tenant', `<p>${clause}</p>`),
  figure('Tenant', '', `<p>${clause}</p>`),
  figure('Tenant', `<figcaption><span>${clause}</span></figcaption>`),
  figure('Tenant', '', `<svg><text>${clause}</text></svg>`),
  figure(`<b>${clause}</b>`),
  `<p data-lx-field>${clause}</p>`,
  `<span data-lx-field="page-of" data-lx-ref="rent">${clause}</span>`,
  `<p data-lx-toc>${clause}</p>`,
  `<nav data-lx-toc><a href="#rent">${clause}</a><a href="#rent">Rent</a></nav>`,
  `<nav data-lx-toc><a href="#rent">Rent</a>${clause}</nav>`,
  `<iframe srcdoc="<p>${clause}</p>"></iframe>`,
  `<object data="data:text/html,${clause}"></object>`,
  ...['data-lxp-running', 'data-lxp-page-gap', 'data-lxp-page-fill'].map((mark) => `<p ${mark}>${clause}</p>`),
])('whatever else people see counts: %s', (markup) => {
  // The heading already says "Rent", so that entry of the contents adds nothing. The frame and
  // object rows give the clause inside a "[page:…]" piece behind the words.
  expect(line(`<h2>Rent</h2>${markup}`)).toContain(clause);
});

// "5", "3", "00" keeps its 3 because a digit stands before it, " 500" because three digits follow.
// The last field is in no header or footer, so it is read as plain words.
test.each([
  [`The rent is 5${page}00`, 'The rent is 5300'],
  [`The rent is ${page} 500`, 'The rent is 3 500'],
  [`The rent is 5 ${page.replace('3', '000')}`, 'The rent is 5 000'],
  ['Deposit: <span data-lx-field="page">900</span>', 'Deposit: 900'],
])('no field makes another amount of one: %s', (markup, words) => {
  expect(line(markup)).toBe(words);
});
