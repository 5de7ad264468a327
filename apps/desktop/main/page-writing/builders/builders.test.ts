/*
 * Checks the path from loosely shaped input to markup for tables, charts and diagrams. The
 * `read…Spec` functions clean the input or give undefined, and the builders turn the resulting
 * spec into HTML, which for charts depends on the surface it is made for. Most tests compare that
 * HTML as text, so the order of attributes matters to them. The layout of diagrams is checked by
 * its geometry instead, over many generated cases.
 */
import { expect, it, test } from 'vitest';
import type { ElementSurface } from '#shared/page/making/element-job.ts';
import { captureAlias } from './capture-block.ts';
import { buildChart, readChartSpec } from './chart.ts';
import { buildDiagram } from './diagram.ts';
import { placeDiagram } from './diagram-placement.ts';
import { chainOrder, DIAGRAM_LAYOUTS, DIAGRAM_ROLES, levelsOf, readDiagramSpec } from './diagram-spec.ts';
import { readTableSpec, tableMarkup } from './table.ts';

const options = (surface: ElementSurface) => ({ id: 'ab12', lang: 'en', surface });

test('a table keeps as much as it can show', () => {
  // Eleven columns, of which eight are kept. The blank first heading stays, as a table may have an
  // unnamed corner.
  const columns = [' ', ...Array.from({ length: 10 }, (_, i) => `C${i}`)];
  const row = ['a\n b', 2, null, ...Array.from({ length: 9 }, () => 'x')];
  // The first 30 entries are these four and r0 to r25. The blank row and the text `no row` drop
  // out, which leaves 28 with r25 as the last.
  const rows = [row, ['1', '2', '3'], ['', ' '], 'no row', ...Array.from({ length: 40 }, (_, i) => [`r${i}`])];
  const spec = readTableSpec({ columns, rows, caption: 'x'.repeat(200) })!;
  expect(spec.columns).toHaveLength(8);
  expect(spec.rows[0]).toEqual(['a b', '2', '', 'x', 'x', 'x', 'x', 'x']);
  expect(spec.rows[1]).toEqual(['1', '2', '3', '', '', '', '', '']);
  // Of 30 rows that are read, two are empty.
  expect([spec.rows.length, spec.rows.at(-1)![0], spec.caption.length]).toEqual([28, 'r25', 120]);
  expect(readTableSpec({ columns: ['', null], rows })).toBeUndefined();
  expect(readTableSpec('columns')).toBeUndefined();
});

test('a table’s texts are texts, its numbers stand below each other, and an empty one has rows to write in', () => {
  const columns = ['<b>', 'Price'];
  const rows = [
    ['"A" & B', '€ 1,200.50'],
    ['2024', '−3 %'],
  ];
  // Alignment is decided cell by cell: `2024` goes right although its column also holds words,
  // while a heading goes right only above a column of numbers. Currency, separators and a
  // typographic minus still count as a number.
  expect(tableMarkup({ columns, rows, caption: '' }, { numeric: true })).toBe(
    '<table><thead><tr><th scope="col">&lt;b&gt;</th><th scope="col" style="text-align:right">Price</th></tr></thead>' +
      '<tbody><tr><td>&quot;A&quot; &amp; B</td><td style="text-align:right">€ 1,200.50</td></tr>' +
      '<tr><td style="text-align:right">2024</td><td style="text-align:right">−3 %</td></tr></tbody></table>',
  );
  expect(tableMarkup({ columns, rows: [], caption: 'A' }).match(/<tr><td>/g)).toHaveLength(3);
});

/**
 * The unnamed column and the row without a month are there to be dropped. The cells already line
 * up with the named columns, so `3` belongs to Cars.
 */
const SALES = {
  title: 'Sales',
  kind: 'line',
  columns: ['Month', 'Boats', '', 'Cars'],
  rows: [
    ['April', '12', '3'],
    ['', '9'],
    ['May', '15', '4'],
    ['June', '11', '2'],
  ],
};

test('a chart of a document is bound to its table, elsewhere it is a picture', () => {
  const spec = readChartSpec(SALES)!;
  expect(spec).toMatchObject({ columns: ['Month', 'Boats', 'Cars'], rows: [['April', '12', '3'], {}, {}] });
  const inDocument = buildChart(spec, options('doc'));
  expect(inDocument).toMatch(
    /^<table id="t-ab12">.*<\/table><figure data-lx-object data-lx-flow="break" data-lx-viz="line"/,
  );
  // The heading is row 1 of the table, so three rows of data are rows 2 to 4. Column A gives the
  // labels, and B and C are one range each.
  expect(inDocument).toContain('data-lx-source="#t-ab12!B2:B4,#t-ab12!C2:C4" data-lx-labels="#t-ab12!A2:A4"');
  const onSlide = buildChart(spec, options('deck'));
  expect(onSlide).toMatch(/^<figure class="lx-el-c-ab12" lang="en" data-lx-viz="line"/);
  expect(onSlide).not.toMatch(/<table|data-lx-source/);
});

// Names such as 9, 11 and 13 look like figures. Column A must still serve as labels and not turn
// into a second series.
it.each([
  ['line', ['9', '11', '13']],
  ['pie', ['9', '11', '13']],
  ['bar', ['1', '2', '3']],
])('a %s of rows that are named by numbers is drawn', (kind, names) => {
  const spec = readChartSpec({ kind, columns: ['Hour', 'Visitors'], rows: names.map((name) => [name, '40']) })!;
  const chart = buildChart(spec, options('doc'));
  expect(chart).toContain(
    `data-lx-viz="${kind}" data-lx-source="#t-ab12!B2:B4" data-lx-labels="#t-ab12!A2:A4"`,
  );
  for (const name of names) expect(chart).toContain(`>${name}</text>`);
});

it.each([
  ['line', ['Monat', 'Umsatz', 'Kosten'], ['Januar', 'Februar'], 'line', 2],
  ['bar', ['Monat', 'Umsatz', 'Kosten'], ['Januar', 'Februar'], 'bar-grouped', 2],
  ['area', ['Week', 'Hours'], ['Week 1', 'Week 2'], 'area', 1],
  ['pie', ['Party', 'Share (%)'], [...'ABCDEFG'], 'pie', 1],
  ['pie', ['Quarter', 'Sold'], ['Q1', 'Q2'], 'pie', 1],
  ['bar', ['Answer', 'Number'], ['Yes', 'No'], 'bar', 1],
  ['bar', ['Day', 'Email', 'Phone'], ['Mon', 'Tue'], 'bar-grouped', 2],
  ['bar', ['Day', 'Calories'], ['Mon', 'Tue'], 'bar', 1],
])('a %s of %j is one, with all its figures', (kind, columns, names, drawn, figures) => {
  // The figures are 1950, 2000 and so on, and 1900, 1901 in the second column. They look like
  // years, yet must be drawn as values. The slice cuts each row to the number of its columns.
  const rows = names.map((name, at) => [name, `${1950 + at * 50}`, `${1900 + at}`].slice(0, columns.length));
  const chart = buildChart(readChartSpec({ kind, columns, rows })!, options('doc'));
  // The ranges are separated by commas, so counting the parts gives the number of columns that are
  // drawn.
  const [, shown, source] = /data-lx-viz="([^"]*)" data-lx-source="([^"]*)"/.exec(chart)!;
  expect([shown, source!.split(',').length]).toEqual([drawn, figures]);
  expect(chart).toContain(`${names[0]}`);
});

test('a chart that can’t be drawn is bound all the same, or a plain table', () => {
  // An unknown kind becomes `bar`, and `many` is no number, so nothing can be drawn from these
  // rows.
  const spec = readChartSpec({ ...SALES, kind: 'cloud', rows: SALES.rows.map(([month]) => [month, 'many']) })!;
  expect(buildChart(spec, options('doc'))).toContain(
    '<figure data-lx-object data-lx-flow="break" data-lx-viz="bar" data-lx-source="#t-ab12!B2:B4" data-lx-labels="#t-ab12!A2:A4"><figcaption',
  );
  // Without rows the range still covers row 2, so that it never ends before it begins.
  expect(buildChart({ ...spec, rows: [] }, options('doc'))).toContain('#t-ab12!B2:B2');
  // Outside a document there is no table to bind to, so the words are shown as a table of their
  // own.
  expect(buildChart(spec, options('page'))).toMatch(/^<div class="lx-el-t-ab12".*<caption>Sales<\/caption>/);
  expect(readChartSpec({ columns: ['Month', ''] })).toBeUndefined();
});

test('the alias of a form is one that its page can use', () => {
  expect(captureAlias('quiz', '3f-09')).toBe('quiz_3f_09');
});

// Two boxes with the very same key are one, and the first stays. Keys that become equal only when
// made plain both stay, the later one with its position added: `start-here-3`. A key with nothing
// plain left is named by position, as `b2`.
it.each<[string, unknown[], string[], string[]]>([
  [
    'the second of two with one key goes',
    [
      ['a', 'A'],
      ['a', 'B'],
      ['c', 'C'],
    ],
    ['a', 'c'],
    ['a c'],
  ],
  [
    'without keys they are numbered',
    [
      ['', 'A'],
      ['', 'B'],
    ],
    ['b1', 'b2'],
    ['b1 b2'],
  ],
  [
    'keys become plain',
    [
      ['Start Here!', 'A'],
      ['开始', 'B'],
      ['start here', 'C'],
    ],
    ['start-here', 'b2', 'start-here-3'],
    [],
  ],
])('boxes of a diagram: %s', (_, boxes, keys, links) => {
  // Every case gets the same links. A repeated link, one from a box to itself, and one whose box
  // doesn't exist must all go.
  const spec = readDiagramSpec({
    boxes: (boxes as [string, string][]).map(([key, label]) => ({ key, label })),
    links: [
      { from: 'a', to: 'c' },
      { from: 'a', to: 'c' },
      { from: 'a', to: 'a' },
      { from: 'b1', to: 'b2' },
    ],
  })!;
  expect(spec.boxes.map(({ key }) => key)).toEqual(keys);
  expect(spec.links.map(({ from, to }) => `${from} ${to}`)).toEqual(links);
});

/** "ab bc" are links from a to b and from b to c. */
const drawn = (boxes: string, links: string) => ({
  boxes: [...boxes].map((key) => ({ key, label: key, role: 'step' as const })),
  links: links
    .split(' ')
    .filter(Boolean)
    .map(([from, to]) => ({ from: from!, to: to! })),
});
/**
 * Undefined stays undefined, so that "no chain" can be told from an empty list.
 */
const keysOf = (boxes: { key: string }[] | undefined) => boxes?.map(({ key }) => key).join('');

// For levels only links that run forward in the order of the boxes count: with `cb ba` all three
// share one level, and in a circle the link back is ignored. A chain follows the links in any
// order, but needs one unbranched path through all boxes.
it.each([
  ['abc', 'ab bc', 'a b c', 'abc'],
  ['abc', 'cb ba', 'abc', 'cba'],
  ['abc', 'ab ba', 'ac b', undefined],
  ['abcd', 'ab ac bd', 'a bc d', undefined],
  ['abcd', 'ab bc ca', 'ad b c', undefined],
])('of %s with %s the levels are %s and the chain is %s', (boxes, links, levels, chain) => {
  const spec = drawn(boxes, links);
  expect(levelsOf(spec).map(keysOf).join(' ')).toBe(levels);
  expect(keysOf(chainOrder(spec))).toBe(chain);
});

test('boxes never cover each other or leave the picture', () => {
  // A small generator that starts from the seed, so every run makes the same 400 diagrams and a
  // failing seed can be repeated.
  let state = 0;
  const below = (most: number) => {
    state = (state * 1_103_515_245 + 12_345) % 2 ** 31;
    return Math.floor((state / 2 ** 31) * most);
  };
  for (let seed = 1; seed <= 400; seed++) {
    state = seed;
    // Gives 2 to 14 boxes. The links below are drawn freely, so repeated ones and links from a box
    // to itself occur too.
    const count = 2 + below(13);
    const boxes = Array.from({ length: count }, (_, i) => ({
      key: `k${i}`,
      label: 'Check the invoice against the orders now'.slice(0, 1 + below(40)),
      role: DIAGRAM_ROLES[below(DIAGRAM_ROLES.length)],
    }));
    const links = Array.from({ length: below(25) }, () => ({
      from: `k${below(count)}`,
      to: `k${below(count)}`,
    }));
    const layout = DIAGRAM_LAYOUTS[seed % DIAGRAM_LAYOUTS.length]!;
    const { places } = placeDiagram(readDiagramSpec({ boxes, links, layout })!, seed % 3 ? undefined : 2.2);
    const all = [...places.values()];
    // Places are percentages of the picture. The comparisons are strict, so boxes that merely
    // touch count as covering each other.
    const isApart = all.every(
      (a, i) =>
        a.left >= 0 &&
        a.top >= 0 &&
        a.left + a.width <= 100 &&
        a.top + a.height <= 100 &&
        all.every(
          (b, j) =>
            i === j ||
            a.left + a.width < b.left ||
            b.left + b.width < a.left ||
            a.top + a.height < b.top ||
            b.top + b.height < a.top,
        ),
    );
    // The count is checked as well, as a box left out of the layout could not cover anything.
    expect(isApart && all.length === count, `seed ${seed}, ${layout}`).toBe(true);
  }
});

// Labels and caption are escaped. The boxes have no keys here, so the second one is `b2`, and its
// role `decision` shows as a diamond.
test('a diagram is a drawing with its words as texts', () => {
  const spec = readDiagramSpec({
    boxes: [{ label: '<A>' }, { label: 'B', role: 'decision' }],
    caption: '"C"',
  })!;
  const html = buildDiagram(spec);
  expect(html).toMatch(
    /^<figure data-lx-object><div data-lx-visual="draw@v1" data-lx-draw style="aspect-ratio:/,
  );
  expect(html).toContain('>&lt;A&gt;</div>');
  expect(html).toMatch(/data-lx-shape="diamond" data-lx-key="b2".*data-lx-caption="figure">&quot;C&quot;</);
});
