/*
 * Gives becomeLike a figure and a twin that differs in one style value, and expects both path
 * elements to still be the same nodes.
 */
import { expect, test } from 'vitest';
import { becomeLike } from './become-like.ts';
import { oneElement } from '#shared/page/dom/one-element.ts';
test('x', () => {
  const doc = new DOMParser().parseFromString('<body><figure data-lumivex-ele-id="f"><div data-lumivex-ele-id="a" style="left:1%"><svg data-lumivex-ele-id="s" viewBox="0 0 1 1"><path d="M 0 0"/></svg></div><div data-lumivex-ele-id="b"><svg data-lumivex-ele-id="t"><path d="M 0 0"/></svg></div></figure></body>', 'text/html');
  const f = doc.querySelector('figure')!; const paths = [...doc.querySelectorAll('path')];
  const next = oneElement(doc, f.outerHTML.replace('left:1%', 'left:2%'))!;
  becomeLike(f, next);
  // Compares by identity: a path that was rebuilt with equal markup would give false here.
  expect([...doc.querySelectorAll('path')].map((p, i) => p === paths[i])).toEqual([true, true]);
});
