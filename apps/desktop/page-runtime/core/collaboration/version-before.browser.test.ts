/*
 * Edits a small generated page at random for 400 rounds, and after each edit asks VersionBefore
 * what every element on the newer page held before. The expected answer comes from reading the
 * older page in full, so the shortcut through the text and the slower way through a parsed page
 * are held to the same words. The random numbers start from a fixed seed, so a failing round comes
 * back on the next run.
 */
import { expect, test } from 'vitest';
import { parsePage } from '#shared/page/dom/parsed-html.ts';
import { ELEMENT_ID_ATTR, ELEMENT_ID_ATTRS } from '#shared/page/element-id.ts';
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { seededRandom } from '#shared/values/seeded-random.ts';
import { elementKeyFns } from './element-keys.ts';
import { VersionBefore } from './version-before.ts';

const { find } = elementKeyFns(ELEMENT_ID_ATTRS);

interface Line {
  id: string;
  text: string;
}

/** As the program writes its pages: browsers would add a value to the first attribute. */
const pageOf = (lines: readonly Line[]) =>
  `<!doctype html>\n<body>\n<section data-lx-doc-tab ${ELEMENT_ID_ATTR}="tab">\n${lines
    .map(({ id, text }) => `<p ${ELEMENT_ID_ATTR}="${id}">${text}</p>`)
    .join('\n')}\n</section>\n</body>\n`;

test('what an element held before is the same from the text as from the page read again', () => {
  const random = seededRandom(7);
  const pick = (below: number) => Math.floor(random() * below);
  let named = 0;
  const word = () => ['one', 'on', 'a &amp; b', '<b>bold</b>', 'e', '', 'one one'][pick(7)]!;
  let lines: Line[] = Array.from({ length: 4 }, () => ({ id: `p${named++}`, text: word() }));
  for (let round = 0; round < 400; round++) {
    const before = pageOf(lines);
    lines = lines.map((line) => ({ ...line }));
    const at = pick(lines.length);
    const line = lines[at]!;
    const kind = pick(6);
    // With only two lines left, kind 3 falls through to the last branch and renames the line
    // instead of removing it.
    if (kind < 2) line.text = pick(2) ? line.text + word() : word() + line.text;
    else if (kind === 2) line.text = word();
    else if (kind === 3 && lines.length > 2) lines.splice(at, 1);
    else if (kind === 4) lines.splice(at, 0, { id: `p${named++}`, text: pick(2) ? line.text : word() });
    else line.id = `p${named++}`;
    const html = pageOf(lines);
    // The splice runs from the newer text back to the older one. An edit can change nothing, as
    // when the added word is empty, and an empty splice stands in then.
    const toBefore = computeMinimalEdit(html, before) ?? { index: 0, deleteCount: 0, insert: '' };
    const [page, was] = [parsePage(html), parsePage(before)];
    for (const key of ['tab', ...lines.map(({ id }) => id)]) {
      const version = new VersionBefore(html, toBefore, undefined, find);
      // A line that was just inserted or renamed has no counterpart in the older page, so both
      // sides must be null.
      const held = version.innerOf(find(page, key)!, key)?.inner ?? null;
      expect(held, `round ${round}, ${key}, from ${before} to ${html}`).toBe(find(was, key)?.innerHTML ?? null);
    }
    if (lines.length > 8) lines.length = 4;
  }
});
