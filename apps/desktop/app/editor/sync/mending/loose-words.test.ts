/*
 * Several people add and delete rows or cells of a small table, partly without having heard of
 * each other, and the tests check both the shared page and what was shown on the way there. The
 * first guards what looks like loose words but was there from the start, the second a cell that
 * loses its row.
 */
import { expect, test } from 'vitest';
import { meet } from '../test-people.ts';
import { twoWriters } from '../test-two-writers.ts';

/**
 * Between its <tr> and <td> stand letters of code, which would pass for words outside of a cell if
 * scripts were searched, too.
 */
const SCRIPT = `<script>
at.innerHTML = rows.map((row) => \`<tr>\${row.map((cell) => \`<td>\${cell}</td>\`).join('')}</tr>\`).join('');
more = '<table>' + '<td></td>' + '</tr>' + '<tr>' + '</table>';
</script>`;

function page(rows: string, words = ''): string {
  const written = rows.replace(/\w/g, (id) => {
    const [row, cell] = [`data-lumivex-ele-id="row ${id}"`, `data-lumivex-ele-id="${id}"`];
    return `<tr ${row}>${words}<td ${cell}>${id}</td></tr>`;
  });
  return `<main data-lumivex-ele-id="m"><table data-lumivex-ele-id="t"><tbody>${written}</tbody></table>${SCRIPT}</main>`;
}

test.each(['', 'Of old'])(
  'a script that writes rows, and "%s" that stood between the cells, stay as their author wrote them',
  (words) => {
    const { people, shared, shown, sent, write, exchange } = twoWriters(page('ab', words));
    expect(shown).toEqual(['', '']);
    write(0, page('abc', words));
    people[1].applyUpdate(sent[0]!);
    expect(shown[1]).toBe(page('abc', words));
    // Neither has heard of the other here: this one lacks the d, the next one the x.
    write(1, page('xabc', words));
    write(0, page('abcd', words));
    exchange();
    expect(shared()).toBe(page('xabcd', words));
    expect(shown).toEqual([shared(), shared()]);
  },
);

test('a cell that somebody has put into a row which another is deleting is shown to nobody outside of that', () => {
  const table = (...rows: string[]) => {
    const cells = (row: string) =>
      Array.from(row, (id) => `<td data-lumivex-ele-id="${id}"><br></td>`).join('');
    const written = rows.map((row) => `<tr data-lumivex-ele-id="row ${row[0]}">${cells(row)}</tr>`);
    return `<table><tbody>${written.join('')}</tbody></table>`;
  };
  const seen: string[] = [];
  const { people, exchange, shared } = meet(['ada', 'ben', 'cleo'], table('ab', 'kl', 'xy'), (news) =>
    seen.push(news),
  );
  people[0]!.write(table('abc', 'klm', 'xyz'));
  people[1]!.write(table('ab', 'xy'));
  exchange();
  expect(shared()).toBe(table('abc', 'xyz'));
  expect(people.map(({ page }) => page)).toEqual(people.map(shared));
  // The end result can't show this: a td right behind a closed row may have been there for one
  // update only.
  expect(seen.filter((news) => /<\/tr>\s*<td/.test(news))).toEqual([]);
});
