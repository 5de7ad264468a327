/*
 * Small handwritten pages are compared in a real browser, and the resulting markup is held against
 * the exact text expected. Most cases go through one helper that cuts out the tab and shortens
 * suggestion marks to brackets, so expectations show the base's own markup with what was struck or
 * added. Paragraphs, lists, fields and equations come first, then rows, whole tables and formulas.
 * The last test reads the raw marks for their ids and time.
 */
import { expect, test } from 'vitest';
import { equationHtml } from '#shared/math/tex-to-mathml.ts';
import { compareDocuments } from './compare-documents.ts';

const page = (blocks: string) =>
  `<!doctype html><body><article data-lx-doc><section data-lx-doc-tab>${blocks}</section></article>`;
/**
 * Months count from 0 here, so this is the 2 January that the last test looks for.
 */
const NOW = new Date(Date.UTC(2026, 0, 2));

/**
 * A suggestion that already stands in a document before the comparison. With an empty old text
 * there is no deletion at all, only the insertion.
 */
function pending(old: string, now: string): string {
  const mark = 'data-lx-suggestion="s" data-lx-suggestion-by="Ben"';
  return `${old && `<del ${mark}>${old}</del>`}<ins ${mark}>${now}</ins>`;
}

const ref = (shown: number) =>
  `<span data-lx-field="number-of" data-lx-ref="f" contenteditable="false">${shown}</span>`;
const cited = (words: string) => `<span data-lx-cite="s1">${words}</span>`;
/**
 * Worked out while the module loads, because the case tables below need the strings at once. That
 * works above the definition of parsed only because function declarations are hoisted.
 */
const EINSTEIN = parsed(equationHtml('E=mc^2'));
const LINE = (tex: string) => parsed(equationHtml(tex, { display: true }));

/** As a browser writes it. */
function parsed(html: string): string {
  // Results are compared as strings, so expected equations need the spelling that a browser gives
  // them when it writes out its tree. A template holds the nodes without showing them.
  const holder = document.createElement('template');
  holder.innerHTML = html;
  return holder.innerHTML;
}

/** The tab with its suggestions as "[-gone-]" and "[+new+]". */
function compared(base: string, other: string): string {
  const { html } = compareDocuments(page(base), page(other), 'Ada', NOW, equationHtml);
  // The empty attribute value is how a browser writes out the bare attribute of the page. Marks
  // lose all their attributes here, so these cases say nothing about author, time or ids.
  return /data-lx-doc-tab="">(.*)<\/section>/s
    .exec(html)![1]!
    .replace(/<del[^>]*>(.*?)<\/del>/g, '[-$1-]')
    .replace(/<ins[^>]*>(.*?)<\/ins>/g, '[+$1+]');
}

// Each case gives the base, the other version and the base as it stands afterwards. A difference
// in format alone marks nothing: the bold "b" of the first case stays bold. When a paragraph with
// an image goes, its words are struck on both sides of the image, which stays unmarked.
test.each([
  ['<p>a <b>b</b></p>', '<p>a b</p>', '<p>a <b>b</b></p>'],
  ['<p>a quick fox</p>', '<p>a slow fox</p>', '<p>a [-quick-][+slow+] fox</p>'],
  [
    '<p>1</p><p>2</p><p>3</p>',
    '<p>1</p><p>2</p><h2>new</h2><p>3</p>',
    '<p>1</p><p>2</p><h2>[+new+]</h2><p>3</p>',
  ],
  ['<p>1</p>', '<p>0</p><p>00</p><p>1</p>', '<p>[+0+]</p><p>[+00+]</p><p>1</p>'],
  ['<p>1</p><p>2</p>', '<p>1</p><p></p>', '<p>1</p><p>[-2-]</p>'],
  [
    '<ul><li>a<ul><li>b</li></ul></li></ul>',
    '<ul><li>c<ul><li>b</li></ul></li></ul>',
    '<ul><li>[-a-][+c+]<ul><li>b</li></ul></li></ul>',
  ],
  [
    '<p>a <img src="x.png"> quick <b><sup data-lx-fn="1">1</sup></b> fox</p>',
    '<p>a <img src="x.png"> slow <sup data-lx-fn="1">1</sup> fox</p>',
    '<p>a <img src="x.png"> [-quick-][+slow+] <b><sup data-lx-fn="1">1</sup></b> fox</p>',
  ],
  [
    '<p>1</p><p>old <img src="x.png"> words</p>',
    '<p>1</p>',
    '<p>1</p><p>[-old -]<img src="x.png">[- words-]</p>',
  ],
  [
    '<p>1</p><p>2</p>',
    '<p>1</p><ul><li>a</li><li>b</li></ul><p>2</p>',
    '<p>1</p><ul><li>[+a+]</li><li>[+b+]</li></ul><p>2</p>',
  ],
  [
    '<ul><li>1</li></ul>',
    '<ul><li>1</li><li>2</li></ul><p>3</p>',
    '<ul><li>1</li><li>[+2+]</li></ul><p>[+3+]</p>',
  ],
  [
    '<p>1</p>',
    '<p>1</p><table><tbody><tr><td>a</td><td>b</td></tr></tbody></table>',
    '<p>1</p><table><tbody><tr><td>[+a+]</td><td>[+b+]</td></tr></tbody></table>',
  ],
  [
    '<table><tbody><tr><td>1</td></tr></tbody></table>',
    '<table><tbody><tr><td>1</td></tr></tbody></table><p>2</p>',
    '<table><tbody><tr><td>1</td></tr></tbody></table><p>[+2+]</p>',
  ],
  // Formats, links and named places stay, and new words look like those before them.
  [
    '<p>The <b>old Buyer</b> pays <a href="#x">the fee</a> <a id="q"></a>soon</p>',
    '<p>The Buyer pays the whole fee now</p>',
    '<p>The <b>[-old -]Buyer</b> pays <a href="#x">the [+whole +]fee</a> <a id="q"></a>[-soon-][+now+]</p>',
  ],
  ['<p><b>one</b> two</p>', '<p>zero one two</p>', '<p><b>[+zero +]one</b> two</p>'],
  ['<p><br></p><p>1</p>', '<p>x</p><p>1</p>', '<p>[+x+]</p><p>1</p>'],
  ['<p>a<br>b c</p>', '<p>a b d</p>', '<p>a[-<br>-][+ +]b [-c-][+d+]</p>'],
  ['<p>Main St 5<br>Rome</p>', '<p>Main St 7<br>Rome</p>', '<p>Main St [-5-][+7+]<br>Rome</p>'],
  ['<p>1</p>', '<p>1</p><p>Main St 5<br>Rome</p>', '<p>1</p><p>[+Main St 5<br>Rome+]</p>'],
  // What somebody has only suggested runs together with nothing.
  [
    `<p>for ${pending('10', '12')} a day</p><p>${pending('', 'new')}</p>`,
    `<p>for ${pending('10', '15')} a year</p>`,
    '<p>for 10 a [-day-][+year+]</p><p>[+new+]</p>',
  ],
  [`<p>for ${pending('10', '12')}</p>`, '<p>for 10</p>', '<p>for [-10-][+12+]</p>'],
  // A changed line is known by its words, and keeps its note.
  [
    '<p>It rose last year<sup data-lx-fn="1"></sup>.</p>',
    '<p>Something new.</p><p>It rose this year.</p>',
    '<p>[+Something new.+]</p><p>It rose [-last-][+this+] year<sup data-lx-fn="1"></sup>.</p>',
  ],
  // References and citations follow the document by themselves, and go with their words.
  [
    `<p>0</p><p>See Figure ${ref(2)} on page ${ref(8)}.</p><p>1</p>`,
    '<p>0</p><p>new</p><p>See Figure 3 on page 10.</p><p>1</p>',
    `<p>0</p><p>[+new+]</p><p>See Figure ${ref(2)} on page ${ref(8)}.</p><p>1</p>`,
  ],
  [
    `<p>See Figure ${ref(2)}, page ${ref(8)}, now.</p>`,
    `<p>See also Figure ${ref(4)}, page 86, soon.</p>`,
    `<p>See [+also +]Figure ${ref(2)}, page ${ref(8)}, [-now-][+soon+].</p>`,
  ],
  [`<p>a</p><p>Figure ${ref(2)}.</p>`, '<p>a</p>', `<p>a</p><p>[-Figure -][-${ref(2)}-][-.-]</p>`],
  ['<p>a</p>', `<p>a</p><p>Figure ${ref(2)}.</p>`, '<p>a</p><p>[+Figure 2.+]</p>'],
  [
    `<p>so ${cited('(Ann, 4)')} it ${cited('[3]')} is</p>`,
    '<p>so (Ann, 5) it [4] was</p>',
    `<p>so ${cited('(Ann, 4)')} it ${cited('[3]')} [-is-][+was+]</p>`,
  ],
  [`<p>so ${cited('[3]')}, yes</p>`, '<p>so, yes</p>', `<p>so[- -]${cited('[-[3]-]')}, yes</p>`],
  // Equations are drawn anew, and say what they said.
  ['<p>1</p>', `<p>1</p><p>As ${EINSTEIN} says</p>`, `<p>1</p><p>[+As ${EINSTEIN} says+]</p>`],
  ['<p>As he says</p>', `<p>As ${EINSTEIN} he says</p>`, `<p>As [+${EINSTEIN} +]he says</p>`],
  [
    `<p>1</p>${LINE('a')}<p>2</p>`,
    `<p>1</p>${LINE('{a}')}${LINE('b')}<p>2</p>`,
    `<p>1</p>${LINE('a')}<p>[+${parsed(equationHtml('b'))}+]</p><p>2</p>`,
  ],
])('%s against %s', (base, other, result) => {
  expect(compared(base, other)).toBe(result);
});

/**
 * A bar parts two cells, and the text goes in as raw markup. A row can therefore close its cell
 * itself and open one with a rowspan, as the merged case below does.
 */
const table = (...rows: string[]) =>
  `<table><tbody>${rows.map((row) => `<tr><td>${row.replaceAll('|', '</td><td>')}</td></tr>`).join('')}</tbody></table>`;

// Rows that are equal on both sides hold the places, and the rest is matched between them. In the
// second case "Tent|40" is equal; of "Lamp|40" and "Total|80", the latter is taken for the old
// "Total|40", so only its figure changes and Lamp is new. In the last one Lamp would have to cut
// through the cell that spans two rows, so null stands for no row.
test.each([
  [
    'in between',
    ['Tent|40', 'Stage|900'],
    ['Tent|40', 'Lamp|25', 'Stage|900'],
    ['Tent|40', '[+Lamp+]|[+25+]', 'Stage|900'],
  ],
  [
    'at the end, with a changed one',
    ['Tent|40', 'Total|40'],
    ['Tent|40', 'Lamp|40', 'Total|80'],
    ['Tent|40', '[+Lamp+]|[+40+]', 'Total|[-40-][+80+]'],
  ],
  [
    'first, of the same figures',
    ['Tent|40', 'Stage|40'],
    ['Lamp|40', 'Tent|40', 'Stage|40'],
    ['[+Lamp+]|[+40+]', 'Tent|40', 'Stage|40'],
  ],
  [
    'with an empty cell and two lines',
    ['Tent|40', 'Stage|9'],
    ['Tent|40', '|<p>a</p><p>b</p>', 'Stage|9'],
    ['Tent|40', '<br>|[+a<br>b+]', 'Stage|9'],
  ],
  [
    'below merged cells',
    ['Tent|40', 'All</td><td rowspan="2">9', 'Stage'],
    ['Tent|40', 'All</td><td rowspan="3">9', 'Lamp', 'Stage'],
    null,
  ],
])('a new row of a table is one here, too: %s', (_, base, other, result) => {
  // The paragraphs around the table show that nothing slips out of it or past it.
  const shown = compared(`<p>1</p>${table(...base)}<p>2</p>`, `<p>1</p>${table(...other)}<p>2</p>`);
  // Without a place in the table the words still come, as a paragraph of their own.
  if (result) expect(shown).toBe(`<p>1</p>${table(...result)}<p>2</p>`);
  else expect(shown).toContain('<p>[+Lamp+]</p>');
});

test('new tables come as tables, at their place, and those that are here stay what they are', () => {
  const [prices, hours] = [table('Tent|40', 'Stage|900'), table('1|2', '3|4')];
  // A head with a merged cell has to arrive as a head with that colspan.
  const extra = `<table><thead><tr><th colspan="2">Staff</th></tr></thead><tbody><tr><td>Ann</td><td>5</td></tr></tbody></table>`;
  // Wraps each text that directly follows the opening tag of a cell. The pattern also fits the
  // opening thead tag, but a tag comes next there and no text, so nothing is wrapped.
  const marked = extra.replace(/(?<=<t[dh][^>]*>)([^<]+)/g, '[+$1+]');
  const base = `<p>1</p>${prices}<p>2</p>${hours}<p>3</p>`;
  // A document against itself comes back unchanged.
  expect(compared(base, base)).toBe(base);
  // Two equal new tables must both come, and neither may be taken for the other or for an old one.
  expect(compared(base, `<p>1</p>${prices}${extra}${extra}<p>2</p>${hours}<p>3</p>`)).toBe(
    `<p>1</p>${prices}${marked}${marked}<p>2</p>${hours}<p>3</p>`,
  );
  // Here nothing stands before the new table that it could follow.
  expect(compared(base, `${extra}${base}<p>new</p>`)).toBe(`${marked}${base}<p>[+new+]</p>`);
});

test('the formulas of a table follow its new rows', () => {
  // The heading is row 1 of the addresses, so the first item stands in B2.
  const priced = (...rows: string[]) =>
    `<table data-lx-grid=""><thead><tr><th>Item</th><th>Price</th></tr></thead><tbody>${rows.join('')}</tbody></table>`;
  // Without a formula the attribute is left out altogether. The other version below has none, only
  // figures, so the formulas found afterwards are those of the base.
  const row = (name: string, price: number, formula = '') =>
    `<tr><td>${name}</td><td style="text-align:right"${formula && ` data-lx-grid-formula="${formula}"`}>${price}</td></tr>`;
  // Bench comes in as row 2 and Lamp as row 5. Sum moves from row 4 to 6, and its range grows at
  // both ends, from B2:B3 to B2:B5. Tax follows Sum from B4 to B6.
  const shown = compared(
    priced(row('Tent', 40), row('Stage', 900), row('Sum', 940, '=SUM(B2:B3)'), row('Tax', 94, '=B4*0.1')),
    priced(
      row('Bench', 5),
      row('Tent', 40),
      row('Stage', 900),
      row('Lamp', 25),
      row('Sum', 970),
      row('Tax', 97),
    ),
  );
  expect([...shown.matchAll(/formula="([^"]*)"/g)].map(([, formula]) => formula)).toEqual([
    '=SUM(B2:B5)',
    '=B6*0.1',
  ]);
  // Bench stands right below the head, yet gets plain cells and the alignment of the item rows.
  expect(shown).toContain('</thead><tbody><tr><td>[+Bench+]</td><td style="text-align:right">[+5+]</td></tr>');
});

test('a replacement is one change, by its author at its time', () => {
  // The deletion and the insertion share one id, which is why two marks count as a single change.
  const { html, changes } = compareDocuments(page('<p>one</p>'), page('<p>two</p>'), 'Ada "A"', NOW);
  expect(changes).toBe(1);
  const ids = [...html.matchAll(/data-lx-suggestion="(c1....)"/g)].map(([, id]) => id);
  expect(ids).toHaveLength(2);
  expect(new Set(ids).size).toBe(1);
  expect(html).toContain('data-lx-suggestion-at="2026-01-02T00:00:00.000Z"');
});
