/*
 * Checks that editing one declaration in a style text leaves the bytes of the others alone. The
 * table covers changing and adding, the tests below it removal and duplicates.
 */
import { expect, test } from 'vitest';
import { declarationIn, withDeclaration } from './style-text.ts';

test.each([
  ['left:6%;top:12.500%', 'left', '8%', 'left:8%;top:12.500%'],
  ['left: 6%; top: 8px;', 'top', '9px', 'left: 6%; top: 9px;'],
  ['left: 6%; top: 8px;', 'zIndex', '3', 'left: 6%; top: 8px; z-index: 3;'],
  ['LEFT:6%', 'left', '7%', 'LEFT:7%'],
  ['background:url("a;left:1px.png");left:6%', 'left', '7%', 'background:url("a;left:1px.png");left:7%'],
  [
    'background:url(data:image/png;base64,AA==)',
    'left',
    '7%',
    'background:url(data:image/png;base64,AA==);left:7%',
  ],
  ['/* left:1px; */left:6%', 'left', '7%', '/* left:1px; */left:7%'],
  ['--Cell:1/2;--cell:3', '--cell', '4', '--Cell:1/2;--cell:4'],
  ['', 'left', '7%', 'left:7%'],
])('%j with %s %s is %j', (style, property, value, wanted) => {
  expect(withDeclaration(style, property, value)).toBe(wanted);
  // Reading back proves that writer and reader pick the same declaration, even beside quoted text,
  // comments and url().
  expect(declarationIn(wanted, property)).toBe(value);
});

test('a declaration that is added and taken away leaves no trace', () => {
  for (const style of ['', 'a:b', 'a:b;', 'a: b; ', 'a:b;c:d', ' a: b;\n  c: d;\n']) {
    // An empty value removes. For 'a:b;' the first call gives 'a:b;left:6%;', keeping the open
    // end, and the second gives 'a:b;' again.
    expect(withDeclaration(withDeclaration(style, 'left', '6%'), 'left', '')).toBe(style);
  }
});

test('of two declarations the later one counts, and both go', () => {
  expect(declarationIn('left:1%;left:2% !important', 'left')).toBe('2%');
  expect(withDeclaration('left:1%;top:0;left:2%', 'left', '')).toBe('top:0');
});
