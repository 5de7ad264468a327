/*
 * Draws small pages from a shorthand, hands authoredReorder the author's page with the live markup
 * before and after a move, and compares the inner markup of what comes back. A null in the last
 * column stands for a refused move.
 */
import { expect, test } from 'vitest';
import { authoredReorder } from './drawn-reorder.ts';

/** "a" is a paragraph with that id, and "a*" one into which a script has drawn. Brackets are a box around others. */
function markup(told: string): string {
  // Letters go first. One with a bracket behind it, like the m in "m[b c]", doesn't match here and
  // is left for the next step.
  return told
    .replace(/(\w)(\*?)(?=[\s\]]|$)/g, (_, id, drawn) =>
      drawn
        ? `<p data-lumivex-ele-id="${id}" class="seen">${id}<a>¶</a></p>`
        : `<p data-lumivex-ele-id="${id}">${id}</p>`,
    )
    .replace(/(\w)\[/g, '<div data-lumivex-ele-id="$1">')
    .replaceAll(']', '</div>');
}

test.each([
  ['a\n b\n c', 'a*\n b*\n c*', 'b*\n a*\n c*', 'b\n a\n c'],
  ['a\n b\n c', 'a*\n b*\n c*', 'a*\n c*', 'a\n c'],
  ['a\n c', 'a*\n d\n c*', 'a*\n x*\n d\n c*', 'a\n x\n c'],
  ['a\n m[b c]', 'a*\n m[b* c*]', 'a*\n b*\n m[ c*]', 'a\n b\n m[ c]'],
  ['a\n m[b c]', 'a*\n m[b* c*]', 'm[b* a* c*]', 'm[b a c]'],
  ['a\n b', 'a*\n b*', 'a*\n b', null],
])('%j, drawn as %j and moved to %j, is %j', (authored, before, now, after) => {
  const page = document.createElement('section');
  page.innerHTML = markup(authored);
  // Only x is known without standing in the page, so its undrawn form reaches the copy.
  const known = (id: string) => {
    const found = page.querySelector(`[data-lumivex-ele-id="${id}"]`);
    if (found || id !== 'x') return found;
    const holder = document.createElement('div');
    holder.innerHTML = markup('x');
    return holder.firstElementChild;
  };
  const moved = authoredReorder(page, markup(before), markup(now), known);
  expect(moved?.innerHTML).toBe(after === null ? undefined : markup(after));
});
