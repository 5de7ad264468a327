import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { performUndo } from '../../core/history/undo-history.ts';
import { paste } from '../clipboard/test-clipboard.ts';
import { applyToolbarAction } from '../toolbar/dispatcher.ts';
import { openPage } from '../written-page.ts';

const directionOf = (el: Element) => getComputedStyle(el).direction;

test.each([
  ['<ul><li>^<br></li></ul>', 'שלום', 'rtl'],
  ['<ol><li>Hello<ol><li>^<br></li></ol></li></ol>', 'مرحبا', 'rtl'],
  ['<blockquote><p>^<br></p></blockquote>', '1. שלום Ada', 'rtl'],
  ['<ul dir="ltr"><li>^<br></li></ul>', 'שלום', 'ltr'],
  ['<ul><li>^<br></li></ul>', 'Ada שלום', 'ltr'],
])('what is written into %s is %s, so it stands %s', async (html, words, direction) => {
  const page = openPage(html);
  await userEvent.keyboard(words);
  const block = [...page.tab.querySelectorAll('ul, ol, blockquote')].at(-1)!;
  expect(directionOf(block)).toBe(direction);
  expect(directionOf(page.tab)).toBe('ltr');
});

test('a paragraph that becomes a list keeps its side, in one step', () => {
  const page = openPage('<p>שלום^</p>');
  applyToolbarAction({ command: 'insertUnorderedList' });
  expect(directionOf(page.tab.querySelector('ul')!)).toBe('rtl');
  performUndo();
  expect(page.tab.querySelector('ul')).toBeNull();
});

test('pasted lists and tables have the side of their words', () => {
  const page = openPage('<p>^<br></p>');
  const row = (...cells: string[]) => `<tr><td>${cells.join('<td>')}</tr>`;
  const html = [
    '<ul><li>שלום</li></ul><ul><li>Ada</li></ul>',
    `<table>${row('صنف', '30')}${row('أرز', 'Ada')}</table><table>${row('Ada', 'أرز')}</table><p>x</p>`,
  ];
  paste({ html: html.join(''), text: 'x' });
  expect(Array.from(page.tab.querySelectorAll('ul, table'), directionOf)).toEqual(['rtl', 'ltr', 'rtl', 'ltr']);
});
