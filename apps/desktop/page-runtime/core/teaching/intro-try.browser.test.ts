import { expect, test } from 'vitest';
import { openFrame } from '../test-frame.ts';
import { caretAtEnd, introTarget, type Surface } from './intro-try.ts';

test.each<[Surface, string, string | undefined, string | undefined]>([
  [
    'doc',
    '<section data-lx-doc-tab hidden><p>x</p></section><section data-lx-doc-tab id="tab"><ul><li>a</li></ul><table><tr><td><p>b</p></td></tr></table><p id="p">c</p></section>',
    'tab',
    'p',
  ],
  ['doc', '<section data-lx-doc-tab id="tab"><h1>a</h1><ul><li id="li">b</li></ul></section>', 'tab', 'li'],
  [
    'deck',
    '<section data-lumivex-slide><p>much longer than the others</p></section><section data-lumivex-slide data-lxp-on-stage><p>a</p><li id="long">longer</li><p>equal.</p></section>',
    'long',
    'long',
  ],
  ['page', '<div style="height:300vh"></div><p id="first">a</p><p>b</p>', 'first', 'first'],
  ['page', '<p id="tall" style="height:300vh">a</p><p>b</p>', 'tall', 'tall'],
  ['page', '<nav><p>a</p></nav><article data-lx-doc><p>b</p></article>', undefined, undefined],
])('on a %s: %s', (surface, page, host, block) => {
  openFrame(page);
  const target = introTarget(document, surface);
  expect([target?.host.id, target?.block.id]).toEqual([host, block]);
});

test('the caret goes behind the last word', () => {
  const { at } = openFrame('<p>one <b>two \u200B</b> \u200B</p><p> </p>');
  expect(caretAtEnd(document, at('p'))).toEqual({ node: at('b').firstChild, offset: 3 });
  expect(getSelection()!.anchorNode).toBe(at('b').firstChild);
  expect(caretAtEnd(document, at('p + p'))).toBeNull();
  expect(getSelection()!.anchorOffset).toBe(3);
});
