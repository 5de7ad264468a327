/*
 * Checks how two edited copies of one page are brought together, and how texts and files are
 * compared. Most tests write a small base page, derive "mine" and "theirs" from it by replacing
 * strings, and give all three to mergePage. That returns the changes to choose from and a build
 * function, which writes the page for the ids that were chosen. Expectations look at the words of
 * the changes, at the exact source or at the order of blocks, depending on what the case is about.
 */
import { expect, test } from 'vitest';
import { parsePage } from '#shared/page/dom/parsed-html.ts';
import { construct } from '../../page-copy/source-document.ts';
import { beforeChange } from '../../page-copy/source-text.ts';
import { pageText, textWithIds, writtenAnew } from '../../page-copy/write-page.ts';
import { firstChoices, mergedPages, reviewOf, stillChosen } from './choices.ts';
import { mergeFiles } from './merge-files.ts';
import { mergePage } from './page-merge.ts';
import { wordDiff } from './word-diff.ts';

const ID = 'data-lumivex-ele-id';
/**
 * Blocks stand on lines of their own, and the body has an id as well. Since the text is fixed to
 * the character, a test can compare a whole merged page with toBe.
 */
const page = (...blocks: string[]) =>
  `<!doctype html>\n<html>\n<head><title>Plan</title></head>\n<body ${ID}="top">\n${blocks.join('\n')}\n</body>\n</html>\n`;
const p = (id: string, words: string) => `<p ${ID}="${id}">${words}</p>`;

/**
 * Merges and builds in one go. The ids of changes serve only to build the page and are left out of
 * the result, so expectations don't hang on how they are made. Without a pick, every change is
 * taken.
 */
function merged(
  base: string,
  mine: string,
  theirs: string,
  pick: (change: ReturnType<typeof mergePage>['changes'][0]) => boolean = () => true,
) {
  const { changes, build } = mergePage(base, mine, theirs);
  return {
    changes: changes.map(({ kind, before, after, isConflict }) => [kind, before, after, isConflict]),
    html: build(new Set(changes.filter(pick).map(({ id }) => id))),
  };
}

test('what both have written stands in the merged page, and the rest as it was', () => {
  const base = page(
    p('a', 'Harbour at <b>dawn</b>'),
    p('b', 'Second'),
    p('c', "Third  &nbsp; <img src='x.png'>"),
  );
  // These two edits are ours alone. They stay in the merged page but are not among the changes,
  // which list just what theirs would bring.
  const mine = base.replace('Second', 'Second, mine').replace('Plan', 'My plan');
  const theirs = base
    .replace('<b>dawn</b>', '<i>noon</i>')
    .replace(p('b', 'Second'), `${p('b', 'Second')}${p('n', 'New')}`);
  const { changes, html } = merged(base, mine, theirs);
  expect(changes).toEqual([
    ['edited', 'Harbour at dawn', 'Harbour at noon', false],
    ['added', '', 'New', false],
  ]);
  expect(html).toContain('Harbour at <i>noon</i>');
  expect(html.indexOf('Second, mine')).toBeLessThan(html.indexOf('New'));
  // The entity, the double space and the single quotes must come through as they were written.
  // Serialising a parsed document would turn the quotes into double ones.
  expect(html).toContain("Third  &nbsp; <img src='x.png'");
  expect(html).toContain('<title>My plan</title>');
});

test('the words of new cells, lines and points stand apart', () => {
  const base = page(`<table ${ID}="t"><tbody><tr ${ID}="r"><td>Ada</td></tr></tbody></table>`, p('a', 'One'));
  // Bold type inside a word must not split it, so "Mu" and "sic" read "Music", while cells, list
  // points and line breaks each put a space between words.
  const theirs = base
    .replace('</tbody>', `<tr ${ID}="n"><td>Ben</td><td>Mu<b>sic</b></td></tr></tbody>`)
    .replace('One</p>', `One</p><ul ${ID}="l"><li>Quay 5<br>Hamburg</li><li>Tea</li></ul>`);
  const { changes } = merged(base, base, theirs);
  expect(changes.map(([, , after]) => after)).toEqual(['Ben Music', 'Quay 5 Hamburg Tea']);
});

test('a paragraph that both have changed is a conflict, and stays unless it is chosen', () => {
  const base = page(p('a', 'One'), p('b', 'Two'));
  const [mine, theirs] = [base.replace('One', 'Mine'), base.replace('One', 'Theirs')];
  // In a conflict the text before is what stands here, "Mine", and not the "One" that both began
  // with.
  expect(merged(base, mine, theirs).changes).toEqual([['edited', 'Mine', 'Theirs', true]]);
  expect(merged(base, mine, theirs, ({ isConflict }) => !isConflict).html).toBe(mine);
  // The same edit on both sides leaves nothing to choose.
  expect(merged(base, theirs, theirs).changes).toEqual([]);
  // Both sides add a block with the same id but other words. With no base text for it, this counts
  // as an edited block in conflict, not as two added ones.
  const added = (words: string) => page(p('a', 'One'), p('n', words), p('b', 'Two'));
  expect(merged(base, added('Mine'), added('Theirs')).changes).toEqual([['edited', 'Mine', 'Theirs', true]]);
});

test('what is written here after somebody has chosen isn’t written over by what they had chosen', () => {
  const base = page(p('a', 'One'), p('b', 'Two'));
  const theirs = base.replace('One', 'Uno').replace('Two', 'Due');
  // Asks for the review anew with the page as it stands here at that moment; base and theirs stay
  // the same between the calls.
  const asked = (mine: string) => {
    const [digests, there] = [{ 'index.html': mine }, { 'index.html': theirs }];
    const pages = [{ path: 'index.html', base, mine, theirs }];
    return reviewOf({
      role: 'edit',
      from: 'Ben',
      pages,
      base: {},
      mine: digests,
      theirs: there,
      newComments: 0,
      newAnswers: 0,
    });
  };
  const chosen = firstChoices(asked(base));
  expect(chosen.size).toBe(2);
  const mine = base.replace('One', 'One, and a word more');
  const now = asked(mine);
  // The choice for the first paragraph was made while it still read "One". It falls away now, and
  // the one for "Two" holds, so "Due" comes in beside the longer sentence.
  const [merged] = Object.values(mergedPages(now.entries, stillChosen(chosen, now)));
  expect(merged).toBe(mine.replace('Two', 'Due'));
  expect(stillChosen(new Set(), now).size).toBe(0);
});

test('blocks that were moved, put into others or taken out follow', () => {
  const box = (inside: string) => `<section ${ID}="box">${inside}</section>`;
  const base = page(p('a', 'A'), p('b', 'B'), p('c', 'C'), box(p('d', 'D') + p('e', 'E')));
  // Boils a page down to its letters, with "[" where a section opens and "/[" where it closes; the
  // base gives "ABC[DE/[". The head goes first, or the title's words would count as blocks.
  const order = (html: string) =>
    html
      .replace(/<head>.*?<\/head>/s, '')
      .replace(/<(\/?)section[^>]*>/g, '$1[')
      .replace(/<[^>]*>|\s/g, '');
  // Each case pairs their page with the outline wanted once all is taken. Nothing was changed
  // here, so the outcome must be their order exactly.
  const cases: [string, string][] = [
    [page(p('b', 'B'), p('c', 'C'), p('a', 'A'), box(p('d', 'D') + p('e', 'E'))), 'BCA[DE/['],
    [page(p('a', 'A'), p('c', 'C'), box(p('d', 'D') + p('b', 'B') + p('e', 'E'))), 'AC[DBE/['],
    [page(p('a', 'A'), p('b', 'B'), p('c', 'C'), p('e', 'E')), 'ABCE'],
    [page(p('a', 'A'), box(p('d', 'D'))), 'A[D/['],
    // What is written below a block that has moved, and a block that has moved along with it.
    [page(p('c', 'C'), p('n', 'New'), p('a', 'A'), p('b', 'B'), box(p('d', 'D') + p('e', 'E'))), 'CNewAB[DE/['],
    [page(p('c', 'C'), box(p('d', 'D') + p('e', 'E')), p('a', 'A'), p('b', 'B')), 'C[DE/[AB'],
  ];
  for (const [theirs, wanted] of cases) expect(order(merged(base, base, theirs).html)).toBe(wanted);

  // What the box went behind over there has been put into it here.
  const first = page(box(p('d', 'D')), p('b', 'B'), p('c', 'C'));
  const mine = page(box(p('d', 'D') + p('c', 'C')), p('b', 'B'));
  const theirs = page(p('b', 'B'), p('c', 'C'), box(p('d', 'D')));
  // To follow C, the box would have to go into itself. It keeps its place before B instead, and C
  // stays inside it.
  expect(order(merged(first, mine, theirs).html)).toBe('[DC/[B');
});

test('whatever somebody has done to a page, all of it taken gives their page', () => {
  const box = (id: string, ...inside: string[]) => `<section ${ID}="${id}">${inside.join('')}</section>`;
  const base = page(
    p('a', 'A'),
    box('b', p('c', 'C'), p('d', 'D')),
    p('e', 'E'),
    box('f', p('g', 'G')),
    p('h', 'H'),
  );
  // Writes ids, nesting and the text of the innermost elements, such as "b(c(C),d(D))", so that
  // white space between blocks makes no difference.
  const outline = (html: string) => {
    const of = (el: Element): string =>
      `${el.getAttribute(ID)}(${el.children.length ? Array.from(el.children, of).join() : el.textContent.trim()})`;
    return of(parsePage(html).body);
  };
  for (let seed = 1; seed <= 300; seed++) {
    // The seed alone decides the run, so a failure can be repeated from the number in its message.
    let state = seed;
    const random = (below: number) => {
      // The shift keeps the state an unsigned 32-bit number. Divided by 2 ** 32 it stays below 1,
      // so the result runs from 0 to one less than the bound.
      state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
      return Math.floor((state / 2 ** 32) * below);
    };
    const { body } = parsePage(base);
    // One to four steps. The step's number also goes into new ids and texts, which keeps them
    // distinct within a page.
    for (let step = random(4); step >= 0; step--) {
      const blocks = [...body.querySelectorAll('p, section')];
      const el = blocks[random(blocks.length)]!;
      const what = random(4);
      if (what === 0 && el.localName === 'p') el.textContent = `${seed}.${step}`;
      if (what === 1) el.insertAdjacentHTML('beforebegin', p(`n${step}`, 'New'));
      if (what === 2 && blocks.length > 3) el.remove();
      if (what === 3) {
        // One block, or it and its next sibling, to try moves of neighbours together. The last
        // child has no sibling, hence the filter.
        const run = [el, el.nextElementSibling].slice(0, 1 + random(2)).filter((one) => one !== null);
        // Paragraphs take no blocks, and nothing can go into itself or its own descendants;
        // contains is true for the element itself, too.
        const places = [body, ...blocks].filter(
          (one) => one.localName !== 'p' && !run.some((moved) => moved.contains(one)),
        );
        const into = places[random(places.length)]!;
        // Taken out before the place is drawn, so that the children counted next are those that
        // remain. An index one past the last gives null, which appends.
        for (const moved of run) moved.remove();
        into.insertBefore(run[0]!, into.children[random(into.children.length + 1)] ?? null);
        run[0]!.after(...run.slice(1));
      }
    }
    const theirs = page(body.innerHTML);
    expect(outline(merged(base, base, theirs).html), `seed ${seed}`).toBe(outline(theirs));
  }
});

test('of a very long page, a change is taken in a moment', () => {
  const long = (mark: string) =>
    page(...Array.from({ length: 10_000 }, (_, at) => p(`l${at}`, at % 10 ? 'Line' : `Line${mark}`)));
  // Every tenth of 10,000 lines differs, which makes 1,000 changes. Comparing happens before the
  // clock starts: the limit is on building alone.
  const { changes, build } = mergePage(long(''), long(''), long('!'));
  const began = performance.now();
  const html = build(new Set(changes.map(({ id }) => id)));
  expect(performance.now() - began).toBeLessThan(10_000);
  expect(html.match(/Line!/g)).toHaveLength(1000);
});

test('a page that names no elements merges, too', () => {
  const plain = (...words: string[]) => `<h1>Plan</h1>\n${words.map((word) => `<p>${word}</p>`).join('\n')}\n`;
  const { html } = merged(
    plain('One', 'Two', 'Three'),
    plain('One', 'Two', 'Three!'),
    plain('Uno', 'Two', 'Three'),
  );
  // Ids that the merge may have written in are removed, and the rest must equal the plain source,
  // with one edit from each side.
  expect(html.replace(new RegExp(` ${ID}="[^"]*"`, 'g'), '')).toBe(plain('Uno', 'Two', 'Three!'));
});

test('a page with tables that was never edited here comes back with the changed lines alone', () => {
  const table = '<table><tr><th>Boat</th></tr><tr><td>Ada</td></tr></table>';
  const base = `<!doctype html>\n<title>Boats</title>\n<h1>Boats</h1>\n${table}\n<p>We sail.</p>\n${table}\n<p>Bring tea.</p>\n`;
  // As the other computer's editor writes it.
  const copy = construct(base);
  beforeChange(copy.doc);
  for (const p of copy.doc.querySelectorAll('p')) p.append(' So be it.');
  // The same edit, written out in three ways. However the file was written, the merge must find
  // the same two changes.
  for (const theirs of [pageText(copy), textWithIds(copy), writtenAnew(copy)]) {
    const { changes, html } = merged(base, base, theirs);
    // The source has no tbody, but a parser puts one into each table. That difference must not
    // show up as a change.
    expect(changes).toEqual([
      ['edited', 'We sail.', 'We sail. So be it.', false],
      ['edited', 'Bring tea.', 'Bring tea. So be it.', false],
    ]);
    expect(html.match(/<table/g)).toHaveLength(2);
    expect(html).not.toContain('<tbody></tbody>');
    // The two tables are alike, so rows that were doubled, lost or put into the wrong one would
    // show here.
    const cells = [...parsePage(html).querySelectorAll('tr')].map((row) => row.textContent);
    expect(cells).toEqual(['Boat', 'Ada', 'Boat', 'Ada']);
  }
});

test('a first row goes to the other rows', () => {
  const base = page(`<table ${ID}="t"><tr ${ID}="r"><td ${ID}="c">One</td></tr></table>`);
  // The new row stands before the one that the base has, so it has no earlier row to go behind.
  const theirs = base.replace('<tr ', `<tr ${ID}="n"><td ${ID}="d">New</td></tr><tr `);
  const table = parsePage(merged(base, base, theirs).html).querySelector('table')!;
  // One body with both rows: the new one must not end up in a tbody of its own.
  expect([table.tBodies.length, table.textContent]).toEqual([1, 'NewOne']);
});

test('words are compared with their marks', () => {
  expect(wordDiff('', '')).toEqual([]);
  // The space is a token of its own and joins the "a" before it, as both are unchanged. Where
  // either step would do, what is gone comes before what is new.
  expect(wordDiff('a b', 'a c')).toEqual([
    { text: 'a ', op: 'same' },
    { text: 'b', op: 'del' },
    { text: 'c', op: 'add' },
  ]);
  // 600 tokens against 601 make 360,600 pairs, more than the 250,000 that are compared, so the
  // whole text is replaced although just one word was added.
  const long = 'x '.repeat(300);
  expect(wordDiff(long, `${long}y`).map(({ op }) => op)).toEqual(['del', 'add']);
});

test('files are compared with what the share began with', () => {
  const base = { same: '1', changed: '1', both: '1', gone: '1', goneHere: '1', goneBoth: '1' };
  const mine = { same: '1', changed: '1', both: '2', gone: '1', goneHere: '2', new: '5' };
  const theirs = { same: '1', changed: '3', both: '3', new: '6', added: '1' };
  // Files that theirs still has come first, then those missing there. A file that is gone there
  // but changed here is a conflict; one that is gone on both sides isn't listed.
  expect(mergeFiles(base, mine, theirs)).toEqual([
    { path: 'changed', kind: 'changed' },
    { path: 'both', kind: 'conflict' },
    { path: 'added', kind: 'added' },
    { path: 'gone', kind: 'removed' },
    { path: 'goneHere', kind: 'conflict' },
  ]);
});
