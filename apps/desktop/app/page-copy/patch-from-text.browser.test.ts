/*
 * Checks how patchFromText carries the difference between two texts over to a live copy. Named
 * cases fix the outcome for typical edits, and a sweep then damages the page at many places. In
 * both, a copy that is reported as patched has to match a copy constructed from the new text.
 */
import { expect, test } from 'vitest';
import { patchFromText } from './patch-from-text.ts';
import { construct } from './source-document.ts';
import { pageText, writtenAnew } from './write-page.ts';

/** "#a" stands for the element id "a". */
const marked = (text: string) => text.replace(/#(\w+)/g, 'data-lumivex-ele-id="$1"');
/**
 * The script holds what looks like a second paragraph with the id a, which is in the text but no
 * element of the page.
 */
const PAGE = marked(`<!doctype html>
<html><head><title>Fair</title></head><body #body><div #all>
<h1 #h>Plan</h1>
<p #a>One &mdash; <b #bold>two</b> three</p>
<p #b>Four five</p>
<ul #list><li #c>Six<ul #inner><li #d>Seven</li></ul></li></ul>
<script>const tag = '<p #a>Eight</p>';</script>
</div></body></html>`);

test.each([
  ['a letter', 'Four', 'Fourx', 'patched'],
  ['a letter beside the author’s own spelling', 'three', 'thr<br>ee', 'patched'],
  ['a paragraph that is split', 'Four five', 'Four</p><p #new>five', 'patched'],
  ['two that are joined', 'Plan</h1>\n<p #a>One &mdash; <b #bold>two</b> three</p>', 'PlanOne</h1>', 'patched'],
  ['another kind of block', '<p #b>Four five</p>', '<h2 #b>Four five</h2>', 'patched'],
  ['a row of an inner list', 'Seven', 'Seven up', 'patched'],
  ['the head', 'Fair', 'Fairs', 'untouched'],
  ['an element without an id', 'five', '<i>five</i>', 'untouched'],
  ['an id that is taken', 'five', '<i #h>five</i>', 'spoiled'],
  ['a tag that never ends', 'five', '<i #new>five', 'spoiled'],
  ['words in a script that look like a paragraph', 'Eight', 'Nine', 'spoiled'],
])('%s', (_name, from, to, outcome) => {
  const copy = construct(PAGE);
  const next = PAGE.replace(marked(from), marked(to));
  expect(patchFromText(copy, PAGE, next)).toBe(outcome);
  // After "spoiled" nothing is asked of the copy, so don't rely on what it then holds.
  if (outcome === 'untouched') expect(pageText(copy)).toBe(PAGE);
  if (outcome === 'patched') expect(writtenAnew(copy)).toBe(writtenAnew(construct(next)));
});

test('whatever is cut out or put in, a copy that is said to be patched is the page that the text gives', () => {
  const pieces = [
    '',
    'x',
    '<',
    '&',
    '</p>',
    marked('<p #n>'),
    marked('</li><li #n>'),
    marked('<div #n></div>'),
  ];
  const wrong: string[] = [];
  for (let at = PAGE.indexOf('<h1'); at < PAGE.length; at += 3) {
    for (const piece of pieces) {
      // The empty piece cuts five characters out; any other is put in and nothing is cut.
      const next = PAGE.slice(0, at) + piece + PAGE.slice(at + (piece ? 0 : 5));
      const copy = construct(PAGE);
      // Refusing is allowed at any place; only a wrong patch counts as a failure.
      if (patchFromText(copy, PAGE, next) !== 'patched') continue;
      if (writtenAnew(copy) !== writtenAnew(construct(next))) wrong.push(`${at} ${piece}`);
    }
  }
  expect(wrong).toEqual([]);
});
