/*
 * Checks that elements keep the ids of their counterparts in the file although scripts rearrange
 * the page before ids are given. The load helper serves marked markup with its outline, takes the
 * outline out, lets the scripts act and then runs the load pass. The result is compared with a
 * plain parse of the same file.
 */
import { expect, test } from 'vitest';
import { ensureElementIds } from '#shared/page/dom/ensure-element-ids.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { markedSource } from '#shared/page/source-marks.ts';
import { openFrame } from '../test-frame.ts';
import { assignElementIdsOnLoad } from './ids-on-load.ts';
import { takeOutline } from './source-ids.ts';

const PAGE = `<h1>Title</h1><p>one</p><p title="a>b">two <b>bold</b></p><p data-lumivex-ele-id="kept">three</p>
<p data-lumivex-ele-id="kept">four</p><table><tr><td>1</td></tr></table><table><tr><td>2</td></tr></table>
<template><p>five</p></template><noscript><p>six</p></noscript><script>draw()</script>`;

/** What the words of the file's elements are called in the shell's copy. */
function idsInCopy(html: string): Record<string, string | null> {
  const copy = new DOMParser().parseFromString(html, 'text/html');
  ensureElementIds(copy);
  // Tag and text together form the key, so the elements compared need texts of their own.
  return Object.fromEntries([...copy.querySelectorAll('body *')].map((el) => [keyOf(el), elementIdOf(el)]));
}

const keyOf = (el: Element) => `${el.localName} ${el.textContent}`;

/** The page as it is when its scripts have run. */
function load(html: string, scripts: () => void): void {
  const served = markedSource(html)!;
  openFrame(served.outline + served.html);
  // Must come before the load pass, which without a stored outline would name elements by where
  // they stand now.
  takeOutline();
  scripts();
  assignElementIdsOnLoad();
}

test('whatever a script adds, moves or takes away while a page loads, the file’s elements have the ids of the shell’s copy', () => {
  const at = (selector: string) => document.querySelector(selector)!;
  load(PAGE, () => {
    // The drawn table stands ahead of the file's two, so matching tables by order would hand it
    // the first one's id.
    at('h1').insertAdjacentHTML('beforebegin', '<p>drawn</p><table><tr><td>drawn</td></tr></table>');
    at('h1').remove();
    const wrapper = document.createElement('div');
    at('b').parentElement!.replaceWith(wrapper);
    document.body.append(wrapper, at('b') ?? '');
    wrapper.append(document.createElement('p'));
    document.body.append(at('[title]')?.cloneNode(true) ?? '');
  });
  const ids = idsInCopy(PAGE);
  const shown = [...document.querySelectorAll('body *')].filter((el) => elementIdOf(el));
  const known = shown.filter((el) => keyOf(el) in ids);
  // Keeps the loop below from passing on an empty list. The table bodies have no tag in the file
  // and are matched through their parent.
  expect(known.map(keyOf)).toEqual(
    expect.arrayContaining(['p one', 'p three', 'p four', 'tbody 1', 'tbody 2', 'td 2']),
  );
  for (const el of known) expect([keyOf(el), elementIdOf(el)]).toEqual([keyOf(el), ids[keyOf(el)]]);
  const taken = new Set(Object.values(ids));
  const drawn = shown.filter((el) => !(keyOf(el) in ids));
  expect(drawn.length).toBeGreaterThan(4);
  // An element that a script drew must not take an id the shell's copy uses for something else.
  for (const el of drawn) expect(taken).not.toContain(elementIdOf(el));
  expect(new Set(shown.map(elementIdOf)).size).toBe(shown.length);
  expect(document.documentElement.outerHTML).not.toContain('data-lxp-source');
});

test('a page that loads as its file says is sent as it is', () => {
  // None of these has a script that runs: one holds data, another only escaped text.
  for (const page of ['<p>a</p>', '<script type="application/json">{}</script>', '<p>a &lt;script&gt; tag</p>'])
    expect(markedSource(page)).toBeNull();
});
