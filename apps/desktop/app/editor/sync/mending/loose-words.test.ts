import { expect, test } from 'vitest';
import { twoWriters } from '../test-two-writers.ts';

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
    write(1, page('xabc', words));
    write(0, page('abcd', words));
    exchange();
    expect(shared()).toBe(page('xabcd', words));
    expect(shown).toEqual([shared(), shared()]);
  },
);
