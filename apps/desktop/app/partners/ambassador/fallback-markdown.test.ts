import { expect, test } from 'vitest';
import { fallbackMarkdownToHtml } from './fallback-markdown.ts';

const link = (address: string, words: string) =>
  `<a href="${address}" target="_blank" rel="noopener noreferrer">${words}</a>`;

test.each([
  ['a\r\nb\r\n\r\nc', '<p>a b</p>\n<p>c</p>'],
  ['# Terms\n#### Last\n##### a', '<h1>Terms</h1>\n<h4>Last</h4>\n<p>##### a</p>'],
  ['a\n- b\n* c\nd', '<p>a</p>\n<ul><li>b</li><li>c</li></ul>\n<p>d</p>'],
  ['a\n----\n- - -', '<p>a</p>\n<hr/>\n<ul><li>- -</li></ul>'],
  ['**a** *b* **c*d**', '<p><strong>a</strong> *b* **c*d**</p>'],
  ['_a_ snake_case_name (_b_)', '<p><em>a</em> snake_case_name (<em>b</em>)</p>'],
  ['<script> & "', '<p>&lt;script&gt; &amp; "</p>'],
  ['[a](https://b.test/?c=1&d=2)', `<p>${link('https://b.test/?c=1&amp;d=2', 'a')}</p>`],
  [
    '**[a](/b_c_d)** [_e_](/**f**)',
    `<p><strong>${link('/b_c_d', 'a')}</strong> ${link('/**f**', '<em>e</em>')}</p>`,
  ],
  ['[a](/"onclick="b)', `<p>${link('/&quot;onclick=&quot;b', 'a')}</p>`],
  ['[a](javascript:b)', '<p>[a](javascript:b)</p>'],
])('%j', (markdown, html) => {
  expect(fallbackMarkdownToHtml(markdown)).toBe(html);
});
