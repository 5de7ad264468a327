/*
 * Builds small Word archives in memory, converts them with `convertDocxToDoc` and compares the
 * page that comes out, mostly as whole strings, so that even another order of attributes fails a
 * test. Small helpers write the XML of runs, paragraphs and list items; `docx` zips them with the
 * parts a test adds, and `blocksOf` converts the file and cuts out what stands in the tab. Tests
 * that look at the head of the page, at the article's attributes or at `leftOut` call the
 * converter themselves. The tests share constant strings but no changing state, so they can run in
 * any order.
 */
import { strToU8, zipSync } from 'fflate';
import { describe, expect, test } from 'vitest';
import { fillEquations } from '../../math/fill-equations.ts';
import { convertDocxToDoc } from './docx-to-page.ts';

/**
 * The converter's readers compare names behind the colon and the parser checks no namespaces, so
 * short values do here. Other prefixes such as `v:`, `mc:` and `pic:` are used below without being
 * declared at all, which works for the same reason.
 */
const W = 'xmlns:w="w" xmlns:r="r" xmlns:m="m" xmlns:wp="wp" xmlns:a="a"';

/** A file with this body; the other parts may be left out, as some writers do. */
function docx(body: string, parts: Record<string, string> = {}): Uint8Array {
  // The parts are spread last, so a test can replace the main document by giving its own
  // `word/document.xml`. The test of the paper's colour does so, and its empty body is then
  // ignored.
  const files = { 'word/document.xml': `<w:document ${W}><w:body>${body}</w:body></w:document>`, ...parts };
  // Parts are written as text and encoded, pictures too: a picture's content is just a short word
  // such as "png". Unless a test adds `_rels/.rels`, nothing names the main document, and
  // `openDocx` falls back to `word/document.xml`.
  return zipSync(Object.fromEntries(Object.entries(files).map(([path, text]) => [path, strToU8(text)])));
}

/** What stands in the tab, a block a line. */
function blocksOf(body: string, parts?: Record<string, string>): string[] {
  // `keepPicture` is given the bare name of a picture and answers its address:
  // `word/media/one.png` arrives as `one.png` and becomes `media/one.png` in the expected HTML.
  const { html } = convertDocxToDoc(docx(body, parts), { title: 'T', keepPicture: (name) => `media/${name}` });
  // The end is the first closing tag that begins a line. The region of the footnotes is a section,
  // too, but it closes on the line of its words and so doesn't end the match early. Lists and code
  // hold line breaks of their own and spread over several entries, which is why many tests join
  // the blocks again before they compare.
  return /<section[^>]*>\n([\s\S]*?)\n<\/section>/.exec(html)![1]!.split('\n');
}

/**
 * The text goes into the XML as it is, so a caller who wants a "<" has to write its entity.
 */
const run = (text: string, properties = '') => `<w:r><w:rPr>${properties}</w:rPr><w:t>${text}</w:t></w:r>`;
/**
 * The properties element is written even when it is empty. Several tests slip something in by
 * replacing `<w:pPr>` or `</w:pPr>` in the finished string, and would silently change nothing
 * without it.
 */
const p = (content: string, properties = '') => `<w:p><w:pPr>${properties}</w:pPr>${content}</w:p>`;
/**
 * Takes the id of a style, not its name. Where the archive doesn't define that id, the id itself
 * is read as the name, so "Heading1" and "TOC1" work without any styles part.
 */
const styled = (style: string, text = 'x') => p(run(text), `<w:pStyle w:val="${style}"/>`);
/**
 * The words tell the level, from 0: `item(1)` says "l1". The second argument is the `numId`, which
 * stands for a bullet list when it is 1 and a numbered one when it is 2, if the test uses `LISTS`.
 */
const item = (level: number, list = 1) =>
  p(run(`l${level}`), `<w:numPr><w:ilvl w:val="${level}"/><w:numId w:val="${list}"/></w:numPr>`);
/**
 * An empty text makes a paragraph without any run, that is, a blank line that says nothing of its
 * letters.
 */
const mono = (text: string) => p(text && run(text, '<w:rFonts w:ascii="Courier New"/>'));

/**
 * The cases are in how the styles hang together. A is a heading by its name, B only through A. C
 * and D are based on each other, so whoever follows `basedOn` has to notice the circle or would
 * never end. F is based on a heading, but is the title above the contents.
 */
const STYLES = {
  'word/styles.xml':
    `<w:styles ${W}><w:docDefaults><w:pPrDefault><w:pPr><w:spacing w:after="0"/></w:pPr></w:pPrDefault></w:docDefaults>` +
    '<w:style w:styleId="A"><w:name w:val="heading 2"/></w:style>' +
    '<w:style w:styleId="B"><w:name w:val="My part"/><w:basedOn w:val="A"/></w:style>' +
    '<w:style w:styleId="C"><w:name w:val="c"/><w:basedOn w:val="D"/></w:style>' +
    '<w:style w:styleId="D"><w:name w:val="d"/><w:basedOn w:val="C"/></w:style>' +
    '<w:style w:styleId="E"><w:name w:val="Title"/></w:style>' +
    '<w:style w:styleId="F"><w:name w:val="TOC Heading"/><w:basedOn w:val="A"/></w:style>' +
    '<w:style w:styleId="G"><w:name w:val="Intense Quote"/><w:pPr><w:ind w:left="280"/></w:pPr><w:rPr><w:i/></w:rPr></w:style></w:styles>',
};

/**
 * An item reaches its level in two steps: its `numId` names a `w:num`, and that names the
 * `w:abstractNum` with the levels. The numbers are crossed on purpose of the lookup: list 1 uses
 * model 0 with bullets on two levels, list 2 uses model 1 with decimals on one.
 */
const LISTS = {
  'word/numbering.xml':
    `<w:numbering ${W}><w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:numFmt w:val="bullet"/></w:lvl>` +
    '<w:lvl w:ilvl="1"><w:numFmt w:val="bullet"/></w:lvl></w:abstractNum><w:abstractNum w:abstractNumId="1">' +
    '<w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="decimal"/></w:lvl></w:abstractNum>' +
    '<w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num><w:num w:numId="2"><w:abstractNumId w:val="1"/></w:num>' +
    '</w:numbering>',
};

// The first two styles aren't in `STYLES`, so their ids count as names, with or without a space. B
// is a heading by way of A, and C comes out as a plain paragraph in spite of its circle. F must
// not become an h2 although it is based on one. G loses its italics and its indent, since the
// quote has a look of its own.
test.each([
  ['Heading1', '<h1>x</h1>'],
  ['heading 3', '<h3>x</h3>'],
  ['A', '<h2>x</h2>'],
  ['B', '<h2>x</h2>'],
  ['C', '<p>x</p>'],
  ['E', '<p data-lx-style="title">x</p>'],
  ['F', '<p data-lx-style="subtitle">x</p>'],
  ['G', '<blockquote>x</blockquote>'],
])('a paragraph of the style %s is %s', (style, html) => {
  expect(blocksOf(styled(style), STYLES)).toEqual([html]);
});

// Covers three things at once: the face of the document's defaults reaches the headings, a heading
// takes over what its base says until it says otherwise, and values that a page can't use are
// dropped.
test('headings look as their styles in the file say, by themselves or by those that they are based on', () => {
  // `more` stands for what comes before the look, here the `basedOn` of the second heading.
  const style = (id: string, name: string, look: string, more = '') =>
    `<w:style w:type="paragraph" w:styleId="${id}"><w:name w:val="${name}"/>${more}<w:rPr>${look}</w:rPr></w:style>`;
  // Sizes are counted in half points, so 60 becomes 30pt, and heading 2 has it from heading 1. Its
  // `w:b` of 0 switches off the bold that it would inherit, hence 400. The title's face loses the
  // quote and the braces that would end the string or the rule, which leaves "A*x", and its white
  // colour is left out because it couldn't be seen on paper.
  const styles =
    `<w:styles ${W}><w:docDefaults><w:rPrDefault><w:rPr><w:rFonts w:ascii="Inter"/></w:rPr></w:rPrDefault></w:docDefaults>` +
    style('berschrift1', 'heading 1', '<w:b/><w:sz w:val="60"/>') +
    style('berschrift2', 'heading 2', '<w:b w:val="0"/><w:i/>', '<w:basedOn w:val="berschrift1"/>') +
    style('Titel', 'Title', '<w:rFonts w:ascii="A&quot;}*{x"/><w:color w:val="FFFFFF"/>') +
    '</w:styles>';
  const { html } = convertDocxToDoc(docx(styled('berschrift1'), { 'word/styles.xml': styles }), {
    title: 'T',
    keepPicture: () => '',
  });
  // The page holds several style elements. The lookbehind picks the one that begins with the rule
  // for h1, and the lookahead stops before its end, so just the rules are compared, one a line.
  expect(html.match(/(?<=<style>)\[data-lx-doc-tab\] h1[\s\S]*?(?=<\/style>)/)?.[0].split('\n')).toEqual([
    '[data-lx-doc-tab] h1{font-family:"Inter",system-ui,sans-serif;font-size:30pt;font-weight:700}',
    '[data-lx-doc-tab] h2{font-family:"Inter",system-ui,sans-serif;font-size:30pt;font-weight:400;font-style:italic}',
    '[data-lx-doc-tab] [data-lx-style="title"]{font-family:"A*x",system-ui,sans-serif}',
  ]);
});

test.each([
  ['w:line="259" w:lineRule="auto"', '1.3'],
  ['w:line="480"', '2.4'],
  ['w:line="300" w:lineRule="exact"', '15pt'],
  ['w:line="240" w:lineRule="atLeast"', '1.2'],
  ['w:line="360" w:lineRule="atLeast"', '1.8'],
])('lines with %s stand %s apart', (spacing, height) => {
  const defaults = `<w:docDefaults><w:pPrDefault><w:pPr><w:spacing ${spacing}/></w:pPr></w:pPrDefault></w:docDefaults>`;
  const styles = { 'word/styles.xml': `<w:styles ${W}>${defaults}</w:styles>` };
  const { html } = convertDocxToDoc(docx(p(run('a')), styles), { title: 'T', keepPicture: () => '' });
  expect(html).toContain(`[data-lx-doc-tab]{line-height:${height}}`);
});

// `leftOut` lists its reasons in a fixed order: comments, charts, pictures, changes. The pairs
// expected here depend on that order, not on where the things stand in the file.
test('what a page can’t take over of a file is told', () => {
  const leftOut = (body: string, parts?: Record<string, string>) =>
    convertDocxToDoc(docx(body, parts), { title: 'T', keepPicture: () => '' }).leftOut;
  // A comments part without any comment in it is common and must not be reported, which is the
  // first case below.
  const comments = (inside: string) => ({
    'word/comments.xml': `<w:comments ${W}>${inside}</w:comments>`,
  });
  const chart = '<w:r><w:drawing><a:graphic><c:chart r:id="a"/></a:graphic></w:drawing></w:r>';
  expect(leftOut(p(run('a')), comments(''))).toEqual([]);
  expect(leftOut(p(chart), comments('<w:comment/>'))).toEqual(['comments', 'charts']);
  // The picture is found by its relationship alone: the body that goes with it has no drawing at
  // all. The type of the file, `.emf`, is what makes it one that can't be shown.
  const drawn = {
    'word/_rels/document.xml.rels':
      '<Relationships><Relationship Id="a" Type="x/image" Target="media/a.emf"/></Relationships>',
  };
  expect(leftOut(p(`<w:ins>${run('a')}</w:ins>`), drawn)).toEqual(['pictures', 'changes']);
  // Here the relationship belongs to a header. The header's own XML isn't in the archive, only its
  // list of links, and `part` answers such a path with null for the XML and the links all the
  // same.
  const logo = {
    'word/_rels/document.xml.rels':
      '<Relationships><Relationship Id="h" Type="x/header" Target="h.xml"/></Relationships>',
    'word/_rels/h.xml.rels': drawn['word/_rels/document.xml.rels'],
  };
  expect(leftOut(p(run('a')), logo)).toEqual(['pictures']);
  // A drawn chart needs more than two connectors or arrows and at least one box. Three connectors
  // alone are reported as nothing; with a `flowChartProcess` beside them they count as a chart.
  const shape = (form: string) => `<w:r><w:drawing><a:prstGeom prst="${form}"/></w:drawing></w:r>`;
  const arrows = shape('straightConnector1').repeat(3);
  expect(leftOut(p(arrows))).toEqual([]);
  expect(leftOut(p(arrows + shape('flowChartProcess')))).toEqual(['charts']);
});

// The decision rests on numbers of lines, not on their words. Two entries and two headings give an
// empty `nav` that the page fills from its headings. Two entries above a single heading list
// something else, too, so they stay as paragraphs with their page numbers.
test('contents follow the headings that they list, and stay as they are when they list something else', () => {
  const entries = styled('TOC1', 'x 3') + styled('TOC2', 'y 9');
  expect(blocksOf(entries + styled('A', 'x') + styled('A', 'y'), STYLES)).toEqual([
    '<nav data-lx-toc></nav>',
    '<h2>x</h2>',
    '<h2>y</h2>',
  ]);
  expect(blocksOf(entries + styled('A', 'x'), STYLES)[0]).toBe('<p>x 3</p>');
});

describe('captions that count themselves', () => {
  // A field as Word spreads it over runs: begin, instruction, separator, shown words, end. The
  // mark of the end stands alone in its run, which `headIn` needs, because anything behind it in
  // the same run would be swallowed with the number.
  const said = (instruction: string, words: string) =>
    `<w:r><w:fldChar w:fldCharType="begin"/></w:r><w:r><w:instrText>${instruction}</w:instrText></w:r><w:r><w:fldChar w:fldCharType="separate"/></w:r>${run(words)}<w:r><w:fldChar w:fldCharType="end"/></w:r>`;
  const table = '<w:tbl><w:tr><w:tc><w:p><w:r><w:t>1</w:t></w:r></w:p></w:tc></w:tr></w:tbl>';
  // Two bookmarks begin at each caption: `t1` holds the word and the number, `all1` the whole
  // line. Only the first can be replaced by a live number, so `holdsNoOther` has to tell them
  // apart. The ids differ as well, 1 and 11 for the first caption, so that each start finds its
  // own end.
  const caption = (number: string, words: string) =>
    p(
      `<w:bookmarkStart w:id="1${number}" w:name="all${number}"/><w:bookmarkStart w:id="${number}" w:name="t${number}"/>` +
        `${run('Table ')}${said(' SEQ Table \\* ARABIC ', number)}<w:bookmarkEnd w:id="${number}"/>${run(words)}<w:bookmarkEnd w:id="1${number}"/>`,
    );
  const see = p(run('See ') + said(' REF t2 \\h ', 'Table 2'));

  // Nothing refers to the first caption, so it gets no id; the second has one because of `REF t2`.
  // The colon and the full stop behind the numbers are gone, since the page writes label and
  // number by itself. In the reference the word "Table" stays text and just the 2 becomes a field.
  test('go on doing so, and so does what refers to them', () => {
    const blocks = blocksOf(caption('1', ': Wages') + table + caption('2', '. Rents') + table + see);
    expect(blocks.map((block) => block.replace(/<\/caption>.*/, ''))).toEqual([
      '<table><caption><figcaption data-lx-caption="table">Wages</figcaption>',
      '<table><caption><figcaption data-lx-caption="table" id="t2">Rents</figcaption>',
      '<p>See Table <span data-lx-field="number-of" data-lx-ref="t2" contenteditable="false">2</span></p>',
    ]);
  });

  // `REF all1` repeats the words of the caption as well, and a number couldn't stand for them, so
  // its text stays as shown. `PAGEREF t1` becomes a field for the page and `REF t1` one for the
  // number, and both lead to the same id. The table with its caption is cut off by the slice.
  test('leave the words of a reference that repeats them, and are told with their page', () => {
    const pageOf = p(said(' PAGEREF t1 \\h ', '5') + said(' REF t1 \\h ', 'Table 1'));
    const whole = p(said(' REF all1 \\h ', 'Table 1: Wages in 2024'));
    expect(blocksOf(caption('1', ': Wages in 2024') + table + whole + pageOf).slice(-2)).toEqual([
      '<p>Table 1: Wages in 2024</p>',
      '<p><span data-lx-field="page-of" data-lx-ref="t1" contenteditable="false">5</span>Table <span data-lx-field="number-of" data-lx-ref="t1" contenteditable="false">1</span></p>',
    ]);
  });

  // The picture comes before the number in the same line, and would be taken away with the runs
  // that the caption gives up. `headIn` therefore answers null, no caption is found for the
  // sequence, and the line keeps its words.
  test('stay words beside a picture in their line, which stays, too', () => {
    const picture = '<w:r><w:drawing><a:blip r:embed="a"/></w:drawing></w:r>';
    const line = p(picture + run('Table ') + said(' SEQ Table ', '1'));
    // `ONE_AND_TWO` is declared further down. That works inside a test, whose function runs after
    // the whole module was read, but would fail in a table of `test.each`, which is built at once.
    const html = blocksOf(line + table, ONE_AND_TWO).join('');
    expect(html).toMatch(/<img [^>]*>.*Table 1<\/p>/);
  });

  // The two cases give up at different stages. Numbers 1 and 3 already fail in `markCaptions`,
  // which expects 2 for the second, so nothing is marked. In the other case both captions are
  // marked, but below the second stands a paragraph and no table, so `withCountedCaptions` leaves
  // both and takes the marks out again.
  test.each([
    ['one is numbered otherwise', caption('1', ': A') + table + caption('3', ': B') + table, 'Table 3: B'],
    ['one has no table below it', caption('1', ': A') + table + caption('2', ': B') + see, 'Table 2: B'],
  ])('stay words where %s', (_, body, words) => {
    const html = blocksOf(body).join('');
    // The two private characters are the signs with which captions are marked between the steps.
    // They must not reach the page, also when the captions stay words.
    expect(html).not.toMatch(/data-lx-caption|data-lx-field|[\uE0F0\uE0F1]/);
    expect(html).toContain('<p>Table 1: A</p>');
    expect(html).toContain(`<p>${words}</p>`);
  });
});

// A section is described by the paragraph that ends it, and its type says how that same section
// begins. The second goes on below "a", the third begins a page, the last goes on again. A page
// break inside columns closes their box and opens another. In the last section, which has one
// column, a column break means a new page.
test('sections keep their columns, and begin a page unless they go on', () => {
  // An empty type stands for none said, and then a section begins on a new page.
  const end = (content: string, columns: number, type = '') =>
    p(content, `<w:sectPr><w:type w:val="${type}"/><w:cols w:num="${columns}"/></w:sectPr>`);
  // The empty paragraph that ends the two columns leaves nothing behind on the page: its only work
  // is to hold the section's properties.
  const next = '<w:r><w:br w:type="column"/></w:r>';
  const last = '<w:sectPr><w:type w:val="continuous"/></w:sectPr>';
  expect(
    blocksOf(
      [
        end(run('a'), 1, 'continuous'),
        ...[p(run('b')), p(next + run('c')), end('', 2, 'continuous')],
        ...[p(run('d')), p('<w:r><w:br w:type="page"/></w:r>'), end(run('e'), 3)],
        p(run('f') + next + run('g')) + last,
      ].join(''),
    ),
  ).toEqual([
    '<p>a</p>',
    '<div data-lx-doc-columns="2"><p>b</p><hr data-lx-break="column"><p>c</p></div>',
    '<hr data-lx-break="page">',
    '<div data-lx-doc-columns="3"><p>d</p></div>',
    '<hr data-lx-break="page">',
    '<div data-lx-doc-columns="3"><p>e</p></div>',
    '<p>f</p><hr data-lx-break="page"><p>g</p>',
  ]);
});

// The three bodies differ in where the break stands. In the paragraph that ends the section, with
// words or alone, the break and the new section are one and the same turn of the page. When the
// paragraph before has the break and an empty one ends the section, that empty one has a page to
// itself, so there are two.
test('a page that ends with its section ends once; one that a paragraph before has ended stays empty', () => {
  const page = '<w:r><w:br w:type="page"/></w:r>';
  const end = (content: string) => p(content, '<w:sectPr><w:type w:val="nextPage"/></w:sectPr>');
  // Counts the rules for page breaks. The section at the end of the body names no type, so it
  // begins a page by itself; this is the one break that each case has at least.
  const breaksIn = (body: string) =>
    blocksOf(`${body}${p(run('b'))}<w:sectPr/>`)
      .join('')
      .match(/<hr/g)?.length;
  expect([end(run('a') + page), p(run('a')) + end(page), p(run('a') + page) + end('')].map(breaksIn)).toEqual([
    1, 1, 2,
  ]);
});

// Lines of code and lines of the contents are gathered into one block instead of becoming
// paragraphs one by one. The end of a section that such a line holds has to be noticed all the
// same, or its columns would be lost and the next section would run on.
test('a section also ends in a line of code, and in the last line of the contents', () => {
  const end = '<w:sectPr><w:cols w:num="2"/></w:sectPr>';
  // Writes the section's end into the properties of a paragraph that was already built. `replace`
  // changes the first match, which is enough for a single paragraph.
  const ended = (line: string) => line.replace('</w:pPr>', `${end}</w:pPr>`);
  expect(blocksOf(`${ended(mono('a')) + p(run('b'))}<w:sectPr/>`)).toEqual([
    ...[
      '<div data-lx-doc-columns="2"><pre><code>a</code></pre></div>',
      '<hr data-lx-break="page">',
      '<p>b</p>',
    ],
  ]);
  expect(blocksOf(`${ended(styled('TOC1', 'x 3'))}${styled('A', 'x')}<w:sectPr/>`, STYLES)).toEqual([
    ...[
      '<div data-lx-doc-columns="2"><nav data-lx-toc></nav></div>',
      '<hr data-lx-break="page">',
      '<h2>x</h2>',
    ],
  ]);
});

// The break comes from the style, so each chapter has it. The first one stands at the top of the
// document, where a break would leave an empty page before it, and the one in the cell can't break
// the page from within a table. Only the second chapter gets a rule.
test('a chapter begins a page where its style says so, but no empty one', () => {
  const styles = `<w:styles ${W}><w:style w:styleId="Heading1"><w:pPr><w:pageBreakBefore/></w:pPr></w:style></w:styles>`;
  const one = styled('Heading1', 'One');
  const cell = `<w:tbl><w:tr><w:tc>${p(run('a'))}${one}</w:tc></w:tr></w:tbl>`;
  const page = '<hr data-lx-break="page">';
  expect(blocksOf(one + p(run('a')) + styled('Heading1', 'Two') + cell, { 'word/styles.xml': styles })).toEqual(
    [
      ...['<h1>One</h1>', '<p>a</p>', page, '<h1>Two</h1>'],
      '<table><tbody><tr><td><p>a</p><h1>One</h1></td></tr></tbody></table>',
    ],
  );
});

// The first section is upright A4 with line numbers and has 18 letters of text; the wide one has
// 12. The paper and the numbering are taken from the section with more text, not from the last
// one.
test('the paper is that of most of the text, with its colour and its numbers of lines', () => {
  // Sizes are in twentieths of a point: 11906 by 16838 is A4 upright, and the same numbers swapped
  // are A4 on its side.
  const paper = (w: number, h: number, more = '') =>
    `<w:sectPr><w:pgSz w:w="${w}" w:h="${h}"/>${more}</w:sectPr>`;
  // Answers just those attributes of the article that follow its fixed ones, so a test sees
  // exactly what the file has added.
  const rootOf = (body: string, parts?: Record<string, string>) =>
    /<article[^>]* data-lx-doc-look="docs"([^>]*)>/.exec(
      convertDocxToDoc(docx(body, parts), { title: 'T', keepPicture: () => '' }).html,
    )![1];
  const long = p(run('The report itself.'), paper(11906, 16838, '<w:lnNumType w:countBy="1"/>'));
  expect(rootOf(long + p(run('A wide table')) + paper(16838, 11906))).toBe(
    ' data-lx-doc-mode="paged" data-lx-page-size="a4" data-lx-line-numbers="page"',
  );
  // The format of the page numbers stands on the tab and not on the article, so it is looked for
  // in the whole page.
  const counted = `${p(run('a'))}<w:sectPr><w:pgNumType w:fmt="lowerRoman"/></w:sectPr>`;
  const { html } = convertDocxToDoc(docx(counted), { title: 'T', keepPicture: () => '' });
  expect(html).toContain('data-lx-doc-tab-title="T" data-lx-page-number-format="roman">');
  // The colour is named in the document and switched on in the settings. It is written twice on
  // the article, as an attribute and as a variable for the style, and in small letters. As this
  // file names no size of paper, no mode and no page size are expected beside it.
  const coloured = {
    'word/document.xml': `<w:document ${W}><w:background w:color="FFF2CC"/><w:body>${p(run('a'))}</w:body></w:document>`,
    'word/settings.xml': `<w:settings ${W}><w:displayBackgroundShape/></w:settings>`,
  };
  expect(rootOf('', coloured)).toBe(' data-lx-page-color="#fff2cc" style="--lx-doc-paper:#fff2cc"');
});

// The page has one margin for both sides, so it gets the mean of the two: 4752 is 3.3 inches and
// 720 is 0.5, together 3.8, which makes 1.9 on each side. The text keeps its width of 4.7 inches,
// though it moves sideways.
test('the text is as wide as in the file, also between margins that differ', () => {
  const paper = '<w:sectPr><w:pgSz w:w="12240" w:h="15840"/><w:pgMar w:left="4752" w:right="720"/></w:sectPr>';
  const { html } = convertDocxToDoc(docx(p(run('a')) + paper), { title: 'T', keepPicture: () => '' });
  expect(html).toContain('data-lx-page-margin="1.9in"');
});

// What a file leaves unsaid is filled in for each property by itself. With `after` at 160, which
// is 8pt, the line height and the gap above still have their plain values. With 120 before and 360
// a line, the gap is 6pt, the height 360 / 240 × 1.2 = 1.8, and nothing stands below.
test.each([
  ['', '1.2', '0', '0'],
  ['<w:spacing w:after="160"/>', '1.2', '0', '8pt'],
  ['<w:spacing w:before="120" w:line="360"/>', '1.8', '6pt', '0'],
])('where a file says "%s" of its spacing, the rest is single lines without gaps', (said, ...expected) => {
  const styles = `<w:styles ${W}><w:docDefaults><w:pPrDefault><w:pPr>${said}</w:pPr></w:pPrDefault></w:docDefaults></w:styles>`;
  const { html } = convertDocxToDoc(docx(p(run('a')), { 'word/styles.xml': styles }), {
    title: 'T',
    keepPicture: () => '',
  });
  const css = [...html.matchAll(/<style>(.*?)<\/style>/gs)].map(([, rules]) => rules).join('\n');
  // Rules of one weight: the last one wins.
  const last = (name: string) =>
    [...css.replace(/.* table\{.*/g, '').matchAll(new RegExp(`${name}:([^;}]*)`, 'g'))].at(-1)?.[1];
  expect(['line-height', 'margin-top', 'margin-bottom'].map(last)).toEqual(expected);
  // The rule that closes up lists is written just where the file has no gaps at all. With a gap
  // between paragraphs the page's own room for lists stays.
  expect(css.includes(',li){')).toBe(said === '');
});

// The space of 340 twentieths of a point is 0.236 inches and is told as 0.25in. The line between
// the columns is an attribute without a value.
test('columns keep their gap and the line between them', () => {
  const end = '<w:sectPr><w:cols w:num="2" w:space="340" w:sep="1"/></w:sectPr>';
  expect(blocksOf(p(run('a')) + end)).toEqual([
    '<div data-lx-doc-columns="2" data-lx-column-gap="0.25in" data-lx-column-rule><p>a</p></div>',
  ]);
});

// Words can be hidden by the style of their run, by the run itself or by the style of their
// paragraph, and each of the three occurs once. The question mark has the hiding style but takes
// it back with a value of 0, so it is shown.
test('what nobody sees in the file isn’t seen on the page', () => {
  const styles = `<w:styles ${W}><w:style w:styleId="Answers"><w:rPr><w:vanish/></w:rPr></w:style></w:styles>`;
  const answer = run('42', '<w:rStyle w:val="Answers"/>') + run('43', '<w:vanish/>');
  const shown = run('?', '<w:rStyle w:val="Answers"/><w:vanish w:val="0"/>');
  const blocks = blocksOf(p(answer + shown) + styled('Answers', '44') + p(run('end')), {
    'word/styles.xml': styles,
  });
  // The tags are stripped because a hidden paragraph may leave an empty one behind; only the words
  // are compared.
  expect(blocks.join('').replace(/<[^>]*>/g, '')).toBe('?end');
});

// An inner list stands directly in the outer one, beside its items and not inside of one. The last
// item has the level of the one before it but another `numId`, and that alone closes the bullets
// and opens a numbered list.
test('lists open, nest and close; another kind begins another list', () => {
  expect(blocksOf([item(0), item(1), item(0), item(0, 2)].join(''), LISTS).join('')).toBe(
    '<ul><li>l0</li><ul><li>l1</li></ul><li>l0</li></ul><ol><li>l0</li></ol>',
  );
});

// Both the words and the mark of the paragraph are gone, so the paragraph itself is. The third
// item must follow the first in the same list without a `start`: had the one between them been
// counted, the list would break off or go on with 3.
test.each(['del', 'moveFrom'])('an item that is gone by a %s leaves no empty one, and no number', (gone) => {
  const away = `<w:${gone}>${run('x')}</w:${gone}>`;
  const left = item(0, 2)
    .replace(/<w:r>.*<\/w:r>/, away)
    .replace('</w:pPr>', `<w:rPr><w:${gone}/></w:rPr></w:pPr>`);
  expect(blocksOf(item(0, 2) + left + item(0, 2), LISTS).join('')).toBe('<ol><li>l0</li><li>l0</li></ol>');
});

// Counting runs through the whole document, not through each HTML list. The inner items before the
// paragraph are a and b, so the one behind it is c, written as `start="3"` in an outer list that
// has no item of its own. The next outer item is 2, and the inner letters begin with a again below
// it. List 2 shares the model of list 1, but its override makes its first item a 1.
test('a numbered list counts on behind a paragraph, in its own letters, and begins anew where the file says so', () => {
  const level = (at: number, format: string) =>
    `<w:lvl w:ilvl="${at}"><w:start w:val="1"/><w:numFmt w:val="${format}"/></w:lvl>`;
  const anew = '<w:lvlOverride w:ilvl="0"><w:startOverride w:val="1"/></w:lvlOverride>';
  const numbering = {
    'word/numbering.xml':
      `<w:numbering ${W}><w:abstractNum w:abstractNumId="0">${level(0, 'decimal')}${level(1, 'lowerLetter')}</w:abstractNum>` +
      `<w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num><w:num w:numId="2"><w:abstractNumId w:val="0"/>${anew}</w:num></w:numbering>`,
  };
  const body = [item(0), item(1), item(1), p(run('x')), item(1), item(0), item(1), item(0, 2), item(0, 2)];
  expect(blocksOf(body.join(''), numbering).join('')).toBe(
    '<ol><li>l0</li><ol style="list-style-type:lower-alpha"><li>l1</li><li>l1</li></ol></ol><p>x</p>' +
      '<ol><ol start="3" style="list-style-type:lower-alpha"><li>l1</li></ol></ol>' +
      '<ol start="2"><li>l0</li><ol style="list-style-type:lower-alpha"><li>l1</li></ol></ol>' +
      '<ol><li>l0</li><li>l0</li></ol>',
  );
});

// An outer bullet has no number to show, but it still ends the count of the level below. Neither
// inner list needs a `start`, as both begin with 1.
test('numbers below bullets begin anew under each', () => {
  const levels = ['bullet', 'decimal'].map(
    (format, at) => `<w:lvl w:ilvl="${at}"><w:start w:val="1"/><w:numFmt w:val="${format}"/></w:lvl>`,
  );
  const numbering = `<w:numbering ${W}><w:abstractNum w:abstractNumId="0">${levels.join('')}</w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num></w:numbering>`;
  const body = item(0) + item(1) + item(0) + item(1);
  expect(blocksOf(body, { 'word/numbering.xml': numbering }).join('')).toBe(
    `<ul>${'<li>l0</li><ol><li>l1</li></ol>'.repeat(2)}</ul>`,
  );
});

// A break at the beginning of an item, one at its end and a property of its paragraph all have to
// close the list, put the rule between and open the list again with the right number. The items
// are 1 | 2, 3 | 4 | 5: the third shares a list with the second because its break stands behind
// its words.
test('a page can begin and end among the items of a list, which counts on', () => {
  const brk = '<w:r><w:br w:type="page"/></w:r>';
  const [begins, ends] = [
    item(0, 2).replace('<w:r>', `${brk}<w:r>`),
    item(0, 2).replace('</w:p>', `${brk}</w:p>`),
  ];
  const hard = item(0, 2).replace('<w:numPr>', '<w:pageBreakBefore/><w:numPr>');
  const end = '<hr data-lx-break="page">';
  expect(blocksOf([item(0, 2), begins, ends, item(0, 2), hard].join(''), LISTS).join('')).toBe(
    `<ol><li>l0</li></ol>${end}<ol start="2"><li>l0</li><li>l0</li></ol>${end}<ol start="4"><li>l0</li></ol>${end}<ol start="5"><li>l0</li></ol>`,
  );
});

// The boxes are signs of two different models, and so the items belong to two `numId`s, which
// would part other lists. As a checklist they stay together, and the sign decides whether an item
// is checked.
test('items with boxes before them are a checklist', () => {
  const boxes = ['☐', '☑'].map(
    (sign, at) =>
      `<w:abstractNum w:abstractNumId="${at}"><w:lvl w:ilvl="0"><w:numFmt w:val="bullet"/><w:lvlText w:val="${sign}"/></w:lvl></w:abstractNum>`,
  );
  const lists = [0, 1].map((at) => `<w:num w:numId="${at + 1}"><w:abstractNumId w:val="${at}"/></w:num>`);
  const numbering = `<w:numbering ${W}>${[...boxes, ...lists].join('')}</w:numbering>`;
  expect(blocksOf(item(0) + item(0, 2), { 'word/numbering.xml': numbering }).join('')).toBe(
    '<ul data-lx-list="check"><li>l0</li><li data-lx-checked>l0</li></ul>',
  );
});

// An HTML list can count 1 and 2 but can't show "1.1", so such a level becomes a paragraph with
// its number written out and an em space behind it. The left indent of 1440 is 72pt and the
// hanging part 720 is 36pt: half of it is margin, half padding, and the first line is pulled back
// by 36pt to put the number there. The outer level stays a list and goes on with 2.
test('a clause keeps its whole number, and stands as far in as its list says', () => {
  const levels = ['%1.', '%1.%2'].map(
    (text, at) =>
      `<w:lvl w:ilvl="${at}"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="${text}"/><w:pPr><w:ind w:left="1440" w:hanging="720"/></w:pPr></w:lvl>`,
  );
  const numbering = `<w:numbering ${W}><w:abstractNum w:abstractNumId="0">${levels.join('')}</w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num></w:numbering>`;
  expect(
    blocksOf([0, 1, 0, 1].map((level) => item(level)).join(''), { 'word/numbering.xml': numbering }),
  ).toEqual([
    ...['<ol>', '<li>l0</li>', '</ol>'],
    '<p style="margin-left:36pt;padding-left:36pt;text-indent:-36pt">1.1\u2003l1</p>',
    ...['<ol start="2">', '<li>l0</li>', '</ol>'],
    '<p style="margin-left:36pt;padding-left:36pt;text-indent:-36pt">2.1\u2003l1</p>',
  ]);
});

// A level without `w:start` counts from 0. The first heading is therefore 0, the second 1, and the
// first one below that is 1.0, where each part of the number comes from its own level.
test('headings whose numbering names no start begin with 0', () => {
  const level = (at: number, text: string) =>
    `<w:lvl w:ilvl="${at}"><w:numFmt w:val="decimal"/><w:lvlText w:val="${text}"/></w:lvl>`;
  const numbering = `<w:numbering ${W}><w:abstractNum w:abstractNumId="0">${level(0, '%1')}${level(1, '%1.%2')}</w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num></w:numbering>`;
  const body = [1, 1, 2].map((at) =>
    item(at - 1).replace('<w:numPr>', `<w:pStyle w:val="Heading${at}"/><w:numPr>`),
  );
  expect(blocksOf(body.join(''), { 'word/numbering.xml': numbering })).toEqual([
    ...['<h1>0 l0</h1>', '<h1>1 l0</h1>', '<h2>1.0 l1</h2>'],
  ]);
});

// This style is also put on ordinary text that was pasted from web pages, so its name proves
// nothing. The letters of the run decide: with Times the paragraph keeps its bold words, with
// Courier it becomes a block of code.
test('paragraphs of the web’s own kind are code only in the letters of a typewriter', () => {
  const styles = `<w:styles ${W}><w:style w:styleId="P"><w:name w:val="HTML Preformatted"/></w:style></w:styles>`;
  const inStyle = (letters: string) =>
    p(run('x', `<w:b/><w:rFonts w:ascii="${letters}"/>`), '<w:pStyle w:val="P"/>');
  const [words, code] = ['Times New Roman', 'Courier New'].map(
    (letters) => blocksOf(inStyle(letters), { 'word/styles.xml': styles })[0],
  );
  expect(words).toContain('<strong>x</strong>');
  expect(code).toMatch(/^<pre/);
});

// In "I.1" the first part is written in the format of its own level, Roman, not in that of the
// level which shows it. The inner count begins anew under II. When a break stands in the heading's
// run, the rule goes before the heading, which still gets its number in front of its words.
test('a numbered heading keeps its number', () => {
  const level = (at: number, text: string, format = 'decimal') =>
    `<w:lvl w:ilvl="${at}"><w:start w:val="1"/><w:numFmt w:val="${format}"/><w:lvlText w:val="${text}"/></w:lvl>`;
  const numbering = `<w:numbering ${W}><w:abstractNum w:abstractNumId="0">${level(0, '%1.', 'upperRoman')}${level(1, '%1.%2')}</w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num></w:numbering>`;
  const heading = (at: number) =>
    item(at - 1).replace('<w:numPr>', `<w:pStyle w:val="Heading${at}"/><w:numPr>`);
  const body = [1, 2, 2, 1, 2].map(heading).join('');
  const onNextPage = heading(1).replace('<w:t>', '<w:br w:type="page"/><w:t>');
  expect(blocksOf(body + onNextPage, { 'word/numbering.xml': numbering })).toEqual([
    ...['<h1>I. l0</h1>', '<h2>I.1 l1</h2>', '<h2>I.2 l1</h2>', '<h1>II. l0</h1>', '<h2>II.1 l1</h2>'],
    '<hr data-lx-break="page"><h1>III. l0</h1>',
  ]);
});

// Twentieths of a point throughout: 720 is 36pt. What a paragraph says beats its style, so the
// second case has no look left. In text from right to left the file's "left" and "right" mean
// begin and end, hence the padding on the right and the alignment that is turned around. A gap of
// 0 has to be written since the usual one is 8pt, while 160 repeats the usual and is left out.
test.each([
  [
    '<w:pStyle w:val="Note"/>',
    ' style="text-align:center;margin-left:36pt"',
    '<span style="color:#c00000"><strong>x</strong></span>',
  ],
  [
    '<w:pStyle w:val="Note"/><w:jc w:val="left"/><w:ind w:left="0"/>',
    '',
    '<span style="color:#c00000"><strong>x</strong></span>',
  ],
  ['<w:ind w:right="200" w:firstLine="400"/>', ' style="margin-right:10pt;text-indent:20pt"', 'x'],
  [
    '<w:bidi/><w:ind w:left="400" w:hanging="400"/>',
    ' dir="rtl" style="padding-right:20pt;text-indent:-20pt"',
    'x',
  ],
  ['<w:bidi/><w:jc w:val="right"/>', ' dir="rtl" style="text-align:left"', 'x'],
  ['<w:bidi/><w:jc w:val="lowKashida"/>', ' dir="rtl" style="text-align:justify"', 'x'],
  ['<w:spacing w:after="0" w:before="0"/>', ' style="margin-bottom:0pt"', 'x'],
  ['<w:spacing w:after="160"/>', '', 'x'],
])('a paragraph of %s looks so', (properties, look, words) => {
  const styles =
    `<w:styles ${W}><w:style w:type="paragraph" w:default="1" w:styleId="Normal"><w:pPr><w:spacing w:after="160"/></w:pPr></w:style>` +
    '<w:style w:styleId="Note"><w:basedOn w:val="Normal"/><w:pPr><w:jc w:val="center"/><w:ind w:left="720"/></w:pPr>' +
    '<w:rPr><w:b/><w:color w:val="C00000"/></w:rPr></w:style></w:styles>';
  expect(blocksOf(p(run('x'), properties), { 'word/styles.xml': styles })).toEqual([`<p${look}>${words}</p>`]);
});

// The default style stands above the document's defaults, so 24 half points win over 20 and give
// 12pt. The face is named through the theme: `minorHAnsi` leads to the Latin letters of the minor
// font, Garamond. A run that repeats both gets no span, and one in Arial gets just the face.
test('what the usual style says of letters holds for the whole document, with the faces of its theme', () => {
  const parts = {
    'word/theme.xml':
      '<a:theme><a:themeElements><a:fontScheme><a:minorFont><a:latin typeface="Garamond"/></a:minorFont></a:fontScheme></a:themeElements></a:theme>',
    'word/styles.xml':
      `<w:styles ${W}><w:docDefaults><w:rPrDefault><w:rPr><w:rFonts w:asciiTheme="minorHAnsi"/><w:sz w:val="20"/></w:rPr></w:rPrDefault></w:docDefaults>` +
      '<w:style w:type="paragraph" w:default="1" w:styleId="N"><w:rPr><w:sz w:val="24"/></w:rPr></w:style></w:styles>',
  };
  const body = p(
    run('a', '<w:rFonts w:ascii="Garamond"/><w:sz w:val="24"/>') + run('b', '<w:rFonts w:ascii="Arial"/>'),
  );
  const { html } = convertDocxToDoc(docx(body, parts), { title: 'T', keepPicture: () => '' });
  expect(html).toContain('[data-lx-doc-tab]{font-family:"Garamond",system-ui,sans-serif;font-size:12pt}');
  expect(html).toContain(`<p>a<span style="font-family:'Arial',system-ui,sans-serif">b</span></p>`);
});

// A control between two items must not split their list, nor may one around a cell or a row break
// the table. The row that was deleted is left out, so the rows with "a" and "c" follow each other.
test('what stands in content controls stands in the text, also items of a list, rows and cells', () => {
  const control = (content: string) => `<w:sdt><w:sdtPr/><w:sdtContent>${content}</w:sdtContent></w:sdt>`;
  expect(blocksOf([item(0, 2), control(item(0, 2)), item(0, 2)].join(''), LISTS).join('')).toBe(
    '<ol><li>l0</li><li>l0</li><li>l0</li></ol>',
  );
  const cell = (text: string) => `<w:tc>${p(run(text))}</w:tc>`;
  const gone = `<w:tr><w:trPr><w:del/></w:trPr>${cell('')}</w:tr>`;
  const table = `<w:tbl><w:tr>${cell('a')}${control(cell('b'))}</w:tr>${gone}${control(`<w:tr>${cell('c')}</w:tr>`)}</w:tbl>`;
  expect(blocksOf(table)).toEqual([
    '<table><tbody><tr><td>a</td><td>b</td></tr><tr><td>c</td></tr></tbody></table>',
  ]);
});

// The same white run stands in both cells. On the dark fill it keeps its colour; in the cell
// without one the colour is dropped, as the words would vanish on white paper.
test('cells keep their colours, and white words are seen on paper', () => {
  const white = p(run('x', '<w:color w:val="FFFFFF"/>'));
  const dark = `<w:tc><w:tcPr><w:shd w:val="clear" w:fill="1F3864"/></w:tcPr>${white}</w:tc>`;
  expect(blocksOf(`<w:tbl><w:tr>${dark}<w:tc>${white}</w:tc></w:tr></w:tbl>`)).toEqual([
    '<table><tbody><tr><td style="background-color:#1f3864"><span style="color:#ffffff">x</span></td><td>x</td></tr></tbody></table>',
  ]);
});

// The file holds the box twice, for newer and for older programs, and the older one repeats the
// words a third time as a drawn text. One reading is enough. A paragraph with nothing but the box
// leaves no empty one, and a box in an item waits until its list is closed, so that the list isn't
// cut in two.
test('the words of a text box stand once, below the paragraph or the list that holds it', () => {
  const inside = `<w:txbxContent>${p(run('boxed'))}</w:txbxContent>`;
  const box = `<w:r><mc:AlternateContent><mc:Choice><w:drawing>${inside}</w:drawing></mc:Choice><mc:Fallback><w:pict><v:shape><v:textpath string="boxed"/></v:shape>${inside}</w:pict></mc:Fallback></mc:AlternateContent></w:r>`;
  expect(blocksOf(p(run('a') + box) + p(box))).toEqual(['<p>a</p>', '<p>boxed</p>', '<p>boxed</p>']);
  const inList = item(0).replace('</w:p>', `${box}</w:p>`);
  expect(blocksOf(inList + item(0), LISTS).join('')).toBe('<ul><li>l0</li><li>l0</li></ul><p>boxed</p>');
});

// "d" has no anchor because no link leads to it. The other three are reached in three ways: by an
// anchor, by a field spread over runs and by a simple field.
test('links lead to the bookmarks of the file, however they are written', () => {
  const mark = (name: string) => `<w:bookmarkStart w:name="${name}"/>`;
  const place = (name: string) => p(mark(name) + run(name));
  const sign = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  // The instruction is cut in the middle of its switch, between the backslash and the letter.
  // `linkTargets` joins all instructions before it searches them; run by run it would find neither
  // half.
  const told = ['HYPERLINK  \\', 'l "b"']
    .map((text) => `<w:r><w:instrText>${text}</w:instrText></w:r>`)
    .join('');
  const links = [
    `<w:hyperlink w:anchor="a">${run('1')}</w:hyperlink>`,
    sign('begin') + told + sign('separate') + run('2') + sign('end'),
    `<w:fldSimple w:instr="HYPERLINK \\l &quot;c&quot;">${run('3')}</w:fldSimple>`,
  ];
  expect(blocksOf([...['a', 'b', 'c', 'd'].map(place), p(links.join(''))].join(''))).toEqual([
    '<p><a id="a"></a>a</p>',
    '<p><a id="b"></a>b</p>',
    '<p><a id="c"></a>c</p>',
    '<p>d</p>',
    '<p><a href="#a">1</a><a href="#b">2</a><a href="#c">3</a></p>',
  ]);
  const cell = `<w:tbl><w:tr><w:tc>${p(run('b'))}</w:tc></w:tr></w:tbl>`;
  // Here the bookmarks stand between the blocks and not in a paragraph. Each moves to the
  // beginning of the next one, and the one before the table lands in the paragraph of its first
  // cell.
  expect(blocksOf(mark('a') + p(run('a')) + mark('b') + cell + p(links.join('')))).toEqual([
    '<p><a id="a"></a>a</p>',
    '<table><tbody><tr><td><a id="b"></a>b</td></tr></tbody></table>',
    expect.anything(),
  ]);
});

// The picture lies inside the drawing of the text box, so it could be met twice, once as part of
// the outer drawing. It has to come with its own size: 914400 / 9525 is 96 pixels, where the box
// would give 192.
test('a picture with its caption in a text box comes once', () => {
  const picture = '<w:r><w:drawing><wp:extent cx="914400" cy="914400"/><a:blip r:embed="a"/></w:drawing></w:r>';
  const inside = `<wp:extent cx="1828800" cy="1828800"/><w:txbxContent>${p(picture)}${p(run('Fig. 1'))}</w:txbxContent>`;
  const parts = {
    'word/media/one.png': 'png',
    'word/_rels/document.xml.rels':
      '<Relationships><Relationship Id="a" Target="media/one.png"/></Relationships>',
  };
  const blocks = blocksOf(p(`${run('a')}<w:r><w:drawing>${inside}</w:drawing></w:r>`), parts);
  expect(blocks).toEqual(['<p>a</p>', expect.stringMatching(/^<p><img [^>]*width="96"/), '<p>Fig. 1</p>']);
});

// A blank line belongs to the code only when more code follows. The first one is kept in the
// block, the second stands behind the last line of code and stays an empty paragraph.
test('lines of code become one block with the blank lines between them', () => {
  const lines = [mono('a &lt; b'), p(''), mono('c'), p(''), p(run('after'))];
  expect(blocksOf(lines.join(''))).toEqual([
    '<pre><code>a &lt; b',
    '',
    'c</code></pre>',
    '<p><br></p>',
    '<p>after</p>',
  ]);
});

describe('words', () => {
  // Neighbours with one look share a tag. What was deleted or moved away is dropped, what was put
  // in is kept. Signs are translated by their font, and 0xF0B0 becomes a degree sign even in a run
  // that names no font. The usual look of a link is left to the page, while red is kept. Of two
  // spaces the second is made unbreakable. Text from right to left takes its own size, `szCs` of
  // 28, which is 14pt, and its own bold.
  test.each([
    [run('a', '<w:b/>') + run('b', '<w:b/>') + run('c', '<w:b w:val="0"/>'), '<strong>ab</strong>c'],
    [`<w:del><w:r><w:delText>x</w:delText></w:r></w:del><w:ins>${run('y')}</w:ins>`, 'y'],
    [`<w:moveFrom>${run('x')}</w:moveFrom><w:moveTo>${run('y')}</w:moveTo>`, 'y'],
    ['<w:r><w:sym w:font="Wingdings" w:char="F0FE"/><w:t> yes</w:t></w:r>', '☑ yes'],
    [
      `${run('5 ')}${run('m', '<w:rFonts w:ascii="Symbol"/>')}${run('g, ')}<w:r><w:sym w:font="Symbol" w:char="F0B3"/></w:r>${run('2\uf0b0')}`,
      '5 μg, ≥2°',
    ],
    [
      `<w:r><w:ruby><w:rt>${run('かんじ')}</w:rt><w:rubyBase>${run('漢字')}</w:rubyBase></w:ruby></w:r>`,
      '<ruby>漢字<rt>かんじ</rt></ruby>',
    ],
    [`<w:hyperlink r:id="bad">${run('x')}</w:hyperlink>`, 'x'],
    [
      `<w:hyperlink r:id="web">${run('x', '<w:color w:val="1155CC"/><w:u/>')}${run('y', '<w:color w:val="FF0000"/>')}</w:hyperlink>`,
      '<a href="https://a.example">x</a><a href="https://a.example"><span style="color:#ff0000">y</span></a>',
    ],
    [`<w:hyperlink w:anchor="there">${run('x')}</w:hyperlink>`, '<a href="#there">x</a>'],
    [`${run('a')}<w:r><w:br w:type="page"/></w:r>${run('b')}`, 'a</p><hr data-lx-break="page"><p>b'],
    [run('a  b'), 'a \u00a0b'],
    [
      run('שלום', '<w:bCs/><w:sz w:val="20"/><w:szCs w:val="28"/><w:rtl/>'),
      '<span style="font-size:14pt"><strong>שלום</strong></span>',
    ],
  ])('%s', (content, html) => {
    // The id "bad" leads to a script and not to a page, so its words stay without a link. "web" is
    // an ordinary address outside of the archive.
    const links = {
      'word/_rels/document.xml.rels':
        '<Relationships><Relationship Id="bad" TargetMode="External" Target="javascript:alert(1)"/>' +
        '<Relationship Id="web" TargetMode="External" Target="https://a.example"/></Relationships>',
    };
    expect(blocksOf(p(content), links)).toEqual([`<p>${html}</p>`]);
  });
});

// With one paragraph the cell takes over its alignment and the paragraph's tag is dropped. With
// two, each keeps its own, since the cell could speak for one of them only.
test('a cell is aligned as its only paragraph is', () => {
  const cell = (content: string) => `<w:tc>${content}</w:tc>`;
  const right = p(run('1'), '<w:jc w:val="right"/>');
  expect(blocksOf(`<w:tbl><w:tr>${cell(right)}${cell(right + right)}</w:tr></w:tbl>`)).toEqual([
    '<table><tbody><tr><td style="text-align:right">1</td><td><p style="text-align:right">1</p><p style="text-align:right">1</p></td></tr></tbody></table>',
  ]);
});

// The widths are shares of their sum: 1000 and 3000 give 25% and 75%. One inner border is enough
// for a table to count as lined, though its top has none; the second table names no borders, so
// its cells have to switch off those that the page would draw.
test('columns keep their widths, and a table without lines has none', () => {
  const table = (properties: string) =>
    `<w:tbl><w:tblPr>${properties}</w:tblPr><w:tblGrid><w:gridCol w:w="1000"/><w:gridCol w:w="3000"/></w:tblGrid><w:tr><w:tc>${p(run('a'))}</w:tc></w:tr></w:tbl>`;
  const cols = '<colgroup><col style="width:25.00%"><col style="width:75.00%"></colgroup>';
  const lined = table('<w:tblBorders><w:top w:val="nil"/><w:insideH w:val="single"/></w:tblBorders>');
  expect(blocksOf(lined + table(''))).toEqual([
    `<table>${cols}<tbody><tr><td>a</td></tr></tbody></table>`,
    `<table>${cols}<tbody><tr><td style="border:none">a</td></tr></tbody></table>`,
  ]);
});

// The direction of the table only orders its columns. It would be inherited by the words, so each
// cell sets it back, and the paragraph that runs from right to left itself keeps its own tag with
// its direction.
test('a table that begins on the right does so on the page', () => {
  const cell = (text: string, properties = '') => `<w:tc>${p(run(text), properties)}</w:tc>`;
  const row = `<w:tr>${cell('א', '<w:bidi/>')}${cell('b')}</w:tr>`;
  expect(blocksOf(`<w:tbl><w:tblPr><w:bidiVisual/><w:tblStyle w:val="x"/></w:tblPr>${row}</w:tbl>`)).toEqual([
    '<table dir="rtl"><tbody><tr><td dir="ltr"><p dir="rtl">א</p></td><td dir="ltr">b</td></tr></tbody></table>',
  ]);
});

// "Own" adds its parts to those of "Base", from which it has the first row. Cells ask the table's
// style first, then their own properties, and a run's own properties come last and win.
test('cells look as the style of their table says, until they say something themselves', () => {
  const part = (type: string, letters: string, fill: string) =>
    `<w:tblStylePr w:type="${type}"><w:rPr>${letters}</w:rPr><w:tcPr><w:shd w:fill="${fill}"/></w:tcPr></w:tblStylePr>`;
  // The last row is red and bold in the style, but both ways of writing the look below leave it
  // switched off. Red would show in the cell "e" if the look were ignored.
  const styles =
    `<w:styles ${W}><w:style w:type="table" w:styleId="Base">${part('firstRow', '<w:b/><w:color w:val="FFFFFF"/>', '1F3864')}</w:style>` +
    `<w:style w:type="table" w:styleId="Own"><w:basedOn w:val="Base"/>${part('band1Horz', '', 'DDEEFF')}${part('lastRow', '<w:b/>', 'FF0000')}</w:style></w:styles>`;
  const row = (...cells: string[]) => `<w:tr>${cells.map((cell) => `<w:tc>${cell}</w:tc>`).join('')}</w:tr>`;
  // A fill of "auto" isn't a colour but takes one away, here that of the band.
  const plain = '<w:tcPr><w:shd w:fill="auto"/></w:tcPr>';
  // The tables name no borders, so each cell would also say `border:none`. It is cut out here,
  // which can leave an empty style or a semicolon; the patterns below allow for both.
  const tableOf = (look: string) =>
    blocksOf(
      `<w:tbl><w:tblPr><w:tblStyle w:val="Own"/><w:tblLook ${look}/></w:tblPr>` +
        `${row(p(run('a')), p(run('b', '<w:b w:val="0"/>')))}${row(p(run('c')), plain + p(run('d')))}${row(p(run('e')))}</w:tbl>`,
      { 'word/styles.xml': styles },
    )[0]!.replaceAll('border:none', '');
  // "b" has the fill of the first row but takes its bold back. "c" lies in the first band, which
  // begins below the first row. "d" clears that fill by itself, and "e" is in the second band,
  // which the style doesn't describe.
  const expected = [
    /background-color:#1f3864;?"><span style="color:#ffffff"><strong>a</,
    /background-color:#1f3864;?"><span style="color:#ffffff">b</,
    /background-color:#ddeeff;?">c</,
    /<td(?: style="")?>d</,
    /<td(?: style="")?>e</,
  ];
  // The look is either one number in hexadecimal, where 0020 means the first row, or an attribute
  // for each part. In the second form the number says nothing is on, and the attribute has to win
  // over it.
  for (const look of ['w:val="0020"', 'w:val="0000" w:firstRow="1" w:lastRow="0"'])
    for (const cell of expected) expect(tableOf(look)).toMatch(cell);
});

// A cell that goes on with the one above is written out in the file, but not in HTML, where it
// would push "c" and "d" to the right. The second row therefore has two cells, and its first place
// is covered by the rowspan.
test('merged cells keep their place', () => {
  const cell = (properties: string, text = '') =>
    `<w:tc><w:tcPr>${properties}</w:tcPr>${p(text && run(text))}</w:tc>`;
  const rows = [
    cell('<w:vMerge w:val="restart"/>', 'a') + cell('<w:gridSpan w:val="2"/>', 'b'),
    cell('<w:vMerge/>') + cell('', 'c') + cell('', 'd'),
  ];
  expect(blocksOf(`<w:tbl>${rows.map((row) => `<w:tr>${row}</w:tr>`).join('')}</w:tbl>`)).toEqual([
    '<table><tbody><tr><td rowspan="2">a</td><td colspan="2">b</td></tr><tr><td>c</td><td>d</td></tr></tbody></table>',
  ]);
});

// Sizes are divided by 9525 to get pixels: 914400 by 457200 is 96 by 48. The second picture is
// linked and not embedded, so there is nothing of it in the archive, and it leaves no tag at all.
test('a picture keeps its size and description, and a linked file is never read', () => {
  const drawing = (id: string, attribute = 'embed') =>
    '<w:r><w:drawing><wp:extent cx="914400" cy="457200"/><wp:docPr descr="A &amp; B"/>' +
    `<a:blip r:${attribute}="${id}"/></w:drawing></w:r>`;
  const parts = {
    'word/media/one.png': 'png',
    'word/_rels/document.xml.rels':
      '<Relationships><Relationship Id="a" Target="media/one.png"/>' +
      '<Relationship Id="b" TargetMode="External" Target="file:///etc/passwd"/></Relationships>',
  };
  expect(blocksOf(p(drawing('a') + drawing('b', 'link')), parts)).toEqual([
    '<p><img src="media/one.png" alt="A &amp; B" width="96" height="48" style="max-width:100%;height:auto"></p>',
  ]);
});

/**
 * The relationships have no `Type`, so their kind is empty. Pictures and links have to be found by
 * their id alone.
 */
const ONE_AND_TWO = {
  'word/media/one.png': 'png',
  'word/media/two.png': 'png',
  'word/_rels/document.xml.rels':
    '<Relationships><Relationship Id="a" Target="media/one.png"/><Relationship Id="b" Target="media/two.png"/>' +
    '<Relationship Id="web" TargetMode="External" Target="https://a.example/"/></Relationships>',
};
/** The address, the size and the description of each picture. */
const picturesIn = (html: string) =>
  [...html.matchAll(/<img src="media\/([^"]*)" alt="([^"]*)"(?: width="(\d+)" height="(\d+)")?/g)].map(
    ([, name, alt, width, height]) => `${name} ${alt} ${width}×${height}`,
  );

test('grouped pictures all come, as large as they are in their group', () => {
  // "Picture 5" is a name that a program gave and describes nothing. With an empty `descr`, the
  // description of the whole drawing is used in its place, here "The quay".
  const picture = (id: string, about: string, cx: number, cy: number) =>
    `<pic:pic><pic:nvPicPr><pic:cNvPr name="Picture 5" descr="${about}"/></pic:nvPicPr><pic:blipFill><a:blip r:embed="${id}"/></pic:blipFill>` +
    `<pic:spPr><a:xfrm><a:off/><a:ext cx="${cx}" cy="${cy}"/></a:xfrm></pic:spPr></pic:pic>`;
  // A group has a size outside and a measure for what lies inside; the quotient scales its
  // pictures. The outer one is 1905000 / 2000 = 952.5 a unit, so 1000 by 500 is 100 by 50 pixels.
  // The inner group doubles first: 250 by 500 becomes 500 by 1000, and then 50 by 100 pixels.
  const frame = (cx: number, inside: number) =>
    `<wpg:grpSpPr><a:xfrm><a:ext cx="${cx}" cy="${cx}"/><a:chExt cx="${inside}" cy="${inside}"/></a:xfrm></wpg:grpSpPr>`;
  const inner = `<wpg:grpSp>${frame(1000, 500)}${picture('b', 'Plan', 250, 500)}</wpg:grpSp>`;
  const caption = `<wps:wsp><wps:txbx><w:txbxContent>${p(run('Before and after'))}</w:txbxContent></wps:txbx></wps:wsp>`;
  const group = `<wpg:wgp>${frame(1905000, 2000)}${picture('a', '', 1000, 500)}${inner}${caption}</wpg:wgp>`;
  const drawing = `<w:drawing><wp:inline><wp:extent cx="1905000" cy="1905000"/><wp:docPr descr="The quay"/>${group}</wp:inline></w:drawing>`;
  const [pictures, words] = blocksOf(p(`<w:r>${drawing}</w:r>`), ONE_AND_TWO);
  expect(picturesIn(pictures!)).toEqual(['one.png The quay 100×50', 'two.png Plan 50×100']);
  expect(words).toBe('<p>Before and after</p>');
});

// Angles count 60000 to the degree, so 5400000 is a quarter turn and 21600000 a full one, which
// leaves no transform. The picture is 200 by 100 pixels. CSS turns it without changing its room,
// so margins of (200 - 100) / 2 = 50 pixels are added above and below and taken away at the sides.
test('a turned picture lies as in the file, and takes the room that it needs so', () => {
  const turned = (how: string) =>
    `<w:r><w:drawing><wp:extent cx="1905000" cy="952500"/><a:blip r:embed="a"/><a:xfrm ${how}><a:ext cx="1905000" cy="952500"/></a:xfrm></w:drawing></w:r>`;
  const looks = ['rot="5400000"', 'flipH="1"', 'rot="21600000"'].map(
    (how) => /style="([^"]*)"/.exec(blocksOf(p(turned(how)), ONE_AND_TWO)[0]!)?.[1],
  );
  expect(looks).toEqual([
    'max-width:200%;margin:min(50px,50%) max(-50px,-50%);transform:rotate(90deg);height:auto',
    'max-width:100%;transform:scale(-1,1);height:auto',
    'max-width:100%;height:auto',
  ]);
});

// In this older form sizes stand in a style: 1in is 96 pixels and 36pt is 48. In the group 1000
// units are 75pt, or 100 pixels, so a width of 500 is 50. A crop of 32768f is half of 65536, the
// whole picture. A width in percent can't be told in pixels and is left out.
test('pictures and drawn words of older programs come as they were', () => {
  const shape = (style: string, inside: string, more = '') =>
    `<v:shape style="position:absolute;${style}" ${more}>${inside}</v:shape>`;
  const data = (id: string, more = '') => `<v:imagedata r:id="${id}" o:title="Logo" ${more}/>`;
  const pict = (inside: string) => `<w:r><w:pict>${inside}</w:pict></w:r>`;
  const group = `<v:group style="width:75pt;height:75pt" coordsize="1000,1000">${shape('width:500;height:1000', data('a'))}${shape('width:500;height:500', data('b'))}</v:group>`;
  const [alone, both, words, cut, shared] = blocksOf(
    [
      p(pict(shape('width:1in;height:36pt', data('a')))),
      p(pict(group)),
      p(pict(shape('width:9in', '<v:textpath string="Summer &amp; sun"/>'))),
      p(pict(shape('width:75pt;height:75pt', data('a', 'cropleft="32768f"')))),
      p(pict(shape('width:100%', data('a')))),
    ].join(''),
    ONE_AND_TWO,
  );
  expect(picturesIn(alone!)).toEqual(['one.png Logo 96×48']);
  expect(picturesIn(both!)).toEqual(['one.png Logo 50×100', 'two.png Logo 50×50']);
  expect(words).toBe('<p>Summer &amp; sun</p>');
  expect(cut).toContain('data-lx-crop');
  expect(shared).not.toContain('width="');
});

// The first choice holds the strokes of the pen, which give no picture, so here the fallback has
// to be taken. For text boxes it is the other way round, and the fallback must not be read as
// well. The rectangle is a rule because of its `o:hr`, whatever its size.
test('a signature that was written with a pen is a picture, and a drawn line is a rule', () => {
  const ink = '<mc:Choice><w:drawing><w14:contentPart/></w:drawing></mc:Choice>';
  const drawn = `<w:r><mc:AlternateContent>${ink}<mc:Fallback><w:drawing><a:blip r:embed="b"/></w:drawing></mc:Fallback></mc:AlternateContent></w:r>`;
  const line = '<w:r><w:pict><v:rect style="width:0;height:1.5pt" o:hr="t"/></w:pict></w:r>';
  const [signature, rule] = blocksOf(p(drawn) + p(line), ONE_AND_TWO);
  expect(picturesIn(signature!)).toHaveLength(1);
  expect(rule).toBe('<hr>');
});

// The link of a picture hangs on its description and not on a `w:hyperlink` around it, so it has
// to be looked up in the part's links by itself.
test('a picture leads where it did', () => {
  const drawing = '<wp:docPr><a:hlinkClick r:id="web"/></wp:docPr><a:blip r:embed="a"/>';
  expect(blocksOf(p(`<w:r><w:drawing>${drawing}</w:drawing></w:r>`), ONE_AND_TWO)[0]).toMatch(
    /^<p><a href="https:\/\/a\.example\/"><img [^>]*><\/a><\/p>$/,
  );
});

// A watermark lives in the header, beside words that belong there. Its drawn text goes to an
// attribute of the article and "Harbour" stays the header. A picture behind the text can't be
// taken along, so it is reported instead.
test('the words behind every page come along, and of a picture there people are told', () => {
  const mark = (id: string, inside: string) =>
    p(`<w:r><w:pict><v:shape id="${id}1">${inside}</v:shape></w:pict></w:r>${run('Harbour')}`);
  const convert = (head: string) =>
    convertDocxToDoc(
      docx(`${p(run('a'))}<w:sectPr><w:headerReference r:id="h"/></w:sectPr>`, {
        'word/_rels/document.xml.rels':
          '<Relationships><Relationship Id="h" Type="x/header" Target="h.xml"/></Relationships>',
        'word/h.xml': `<w:hdr ${W}>${head}</w:hdr>`,
        'word/_rels/h.xml.rels': '<Relationships><Relationship Id="a" Target="a.png"/></Relationships>',
        'word/a.png': 'png',
      }),
      { title: 'T', keepPicture: (name) => name },
    );
  const words = convert(mark('PowerPlusWaterMarkObject', '<v:textpath string="DRAFT &amp; more"/>'));
  expect(words.html).toContain(' data-lx-watermark="DRAFT &amp; more">');
  expect(words.html).toContain('<header data-lx-doc-header><p>Harbour</p></header>');
  expect(words.leftOut).toEqual([]);
  // Nothing in this drawing's name tells what it is. It lies behind the text and measures 21 by
  // 29.7 cm, at 360000 units a cm, which is a whole sheet of A4.
  const paper =
    '<wp:anchor behindDoc="1"><wp:extent cx="7560000" cy="10692000"/><a:blip r:embed="a"/></wp:anchor>';
  for (const head of [
    mark('WordPictureWatermark', '<v:imagedata r:id="a"/>'),
    p(`<w:r><w:drawing>${paper}</w:drawing></w:r>`),
  ]) {
    const picture = convert(head);
    expect(picture.html).not.toContain('<img');
    expect(picture.leftOut).toEqual(['watermark']);
  }
});

// Left or right is taken from the alignment, or else worked out from the offset: 0 lies on the
// left, 4000000, about 11 cm, on the right. A centred picture and one with text only above and
// below it have no side, so they get no flow.
test('words flow around a picture as in the file', () => {
  const anchored = (place: string, wrap = 'wrapSquare') =>
    `<w:r><w:drawing><wp:anchor><wp:positionH>${place}</wp:positionH><wp:extent cx="914400" cy="914400"/><wp:${wrap}/><a:blip r:embed="a"/></wp:anchor></w:drawing></w:r>`;
  const parts = {
    'word/media/one.png': 'png',
    'word/_rels/document.xml.rels':
      '<Relationships><Relationship Id="a" Target="media/one.png"/></Relationships>',
  };
  const body = [
    anchored('<wp:align>right</wp:align>'),
    anchored('<wp:posOffset>0</wp:posOffset>'),
    anchored('<wp:posOffset>4000000</wp:posOffset>'),
    anchored('<wp:align>center</wp:align>'),
    anchored('<wp:align>right</wp:align>', 'wrapTopAndBottom'),
  ];
  const flows = blocksOf(body.map((drawing) => p(drawing)).join(''), parts).map(
    (block) => /data-lx-flow="([^"]*)"/.exec(block)?.[1],
  );
  expect(flows).toEqual(['wrap-right', 'wrap-left', 'wrap-right', undefined, undefined]);
});

// The id "a" is one picture in the document and another in the header, and "b" leads to different
// places in the text and in the note. Links read from the wrong part would still give an address,
// just another one. Both folders are tested, too: a leading slash begins at the archive's root,
// and the ".." of the header steps out of `word` and back in.
test('a document may have any name, and each of its parts has its own links and pictures', () => {
  const rels = (...links: string[]) => `<Relationships>${links.join('')}</Relationships>`;
  const link = (id: string, type: string, target: string, mode = '') =>
    `<Relationship Id="${id}" Type="http://x/${type}" Target="${target}"${mode && ` TargetMode="${mode}"`}/>`;
  const drawing = '<w:r><w:drawing><a:blip r:embed="a"/></w:drawing></w:r>';
  const linked = (text: string) => `<w:hyperlink r:id="b">${run(text)}</w:hyperlink>`;
  const file = zipSync(
    Object.fromEntries(
      Object.entries({
        '_rels/.rels': rels(link('x', 'officeDocument', '/word/document2.xml')),
        'word/document2.xml': `<w:document ${W}><w:body>${p(`${linked('text')}<w:r><w:footnoteReference w:id="2"/></w:r>`)}<w:sectPr><w:headerReference r:id="h"/></w:sectPr></w:body></w:document>`,
        'word/_rels/document2.xml.rels': rels(
          link('a', 'image', 'media/one.png'),
          link('b', 'hyperlink', 'Price%20list.docx', 'External'),
          link('h', 'header', 'header1.xml'),
          link('n', 'footnotes', 'notes/all.xml'),
        ),
        'word/header1.xml': `<w:hdr ${W}>${p(drawing)}</w:hdr>`,
        'word/_rels/header1.xml.rels': rels(link('a', 'image', '../word/media/logo.png')),
        'word/notes/all.xml': `<w:footnotes ${W}><w:footnote w:id="2">${p(linked('note'))}</w:footnote></w:footnotes>`,
        'word/notes/_rels/all.xml.rels': rels(link('b', 'hyperlink', 'https://law.example/', 'External')),
        'word/media/one.png': 'one',
        'word/media/logo.png': 'logo',
      }).map(([path, text]) => [path, strToU8(text)]),
    ),
  );
  const { html } = convertDocxToDoc(file, { title: 'T', keepPicture: (name) => name });
  // The order is that of the page: the header's logo, the link in the text, the link in the note.
  // `one.png` isn't among them since no drawing in the body uses it.
  expect([...html.matchAll(/(?:src|<a href)="([^"]*)"/g)].map(([, address]) => address)).toEqual([
    ...['logo.png', 'Price%20list.docx', 'https://law.example/'],
  ]);
});

// "sin" is written in upright letters and so becomes the function `\sin`, with a space before the
// y so that the two don't run together. The hidden degree gives a plain root without an empty
// index.
test('an equation becomes TeX, and MathML to look at', () => {
  const r = (text: string, properties = '') => `<m:r><m:rPr>${properties}</m:rPr><m:t>${text}</m:t></m:r>`;
  const fraction = `<m:f><m:num>${r('x')}</m:num><m:den>${r('sin', '<m:sty m:val="p"/>')}${r('y')}</m:den></m:f>`;
  const root = `<m:rad><m:radPr><m:degHide/></m:radPr><m:e>${r('2')}</m:e></m:rad>`;
  const [block] = blocksOf(p(`<m:oMath>${fraction}${root}</m:oMath>`));
  expect(block).toContain('data-lx-tex="\\frac{x}{\\sin y}\\sqrt{2}"');
  expect(block).toContain('<mfrac>');
});

const mathRun = (text: string) => `<m:r><m:t>${text}</m:t></m:r>`;

// Several cases rest on what holds when the file is silent: a delimiter without signs is a pair of
// round brackets, and a group sign without a character is a brace below. A sign that TeX can't
// stretch, as the corner, becomes `\left.` and stands as a letter behind it. The ampersand of an
// aligned equation is escaped because the TeX stands in an attribute.
test.each([
  ['<m:r><m:rPr><m:nor/></m:rPr><m:t>if x</m:t></m:r>', '\\text{if x}'],
  ['<m:r><m:rPr><m:sty m:val="p"/></m:rPr><m:t>d</m:t></m:r>', '\\mathrm{d}'],
  [
    `<m:d><m:e><m:f><m:fPr><m:type m:val="noBar"/></m:fPr><m:num>${mathRun('n')}</m:num><m:den>${mathRun('k')}</m:den></m:f></m:e></m:d>`,
    '\\left( {n \\atop k}\\right)',
  ],
  ['<m:r><m:rPr><m:scr m:val="double-struck"/></m:rPr><m:t>R</m:t></m:r>', '\\mathbb{R}'],
  ['<m:r><m:rPr><m:scr m:val="script"/></m:rPr><m:t>L</m:t></m:r>', '\\mathscr{L}'],
  [`<m:acc><m:accPr><m:chr m:val="\u030c"/></m:accPr><m:e>${mathRun('x')}</m:e></m:acc>`, '\\check{x}'],
  [`<m:limUpp><m:e>${mathRun('x')}</m:e><m:lim>${mathRun('\u20db')}</m:lim></m:limUpp>`, '\\dddot{x}'],
  [
    `<m:d><m:dPr><m:begChr m:val="∥"/><m:endChr m:val="∣"/></m:dPr><m:e>${mathRun('x')}</m:e></m:d>`,
    '\\left\\Vert x\\right|',
  ],
  [
    `<m:d><m:dPr><m:begChr m:val="⌜"/><m:endChr m:val="〉"/></m:dPr><m:e>${mathRun('x')}</m:e></m:d>`,
    '\\left. ⌜x\\right\\rangle',
  ],
  ['<m:r><m:rPr><m:sty m:val="bi"/></m:rPr><m:t>v</m:t></m:r>', '\\boldsymbol{v}'],
  [`<m:acc><m:accPr><m:chr m:val="\u030a"/></m:accPr><m:e>${mathRun('x')}</m:e></m:acc>`, '\\mathring{x}'],
  ['<m:groupChr><m:e><m:r><m:t>x</m:t></m:r></m:e></m:groupChr>', '\\underbrace{x}'],
  [
    '<m:phant><m:phantPr><m:show m:val="0"/></m:phantPr><m:e><m:r><m:t>x</m:t></m:r></m:e></m:phant>',
    '\\phantom{x}',
  ],
  ['<m:eqArr><m:e><m:r><m:t>x&amp;=1</m:t></m:r></m:e></m:eqArr>', '\\begin{aligned}x&amp;=1\\end{aligned}'],
])('%s is %s', (omml, tex) => {
  const [block] = blocksOf(p(`<m:oMath>${omml}</m:oMath>`));
  expect(block).toContain(`data-lx-tex="${tex}"`);
  // The TeX must not just look right but be understood as well: an `merror` in the MathML would
  // mean that the command wasn't known.
  expect(block).not.toMatch(/merror|color:#b22222/);
});

// The entities are decoded when the XML is read, so the name arrives with a real quote, brace and
// tags. Within a style element HTML decodes no entities, so escaping them again wouldn't help; the
// signs have to go.
test('a font name can’t end the style element', () => {
  const styles = `<w:styles ${W}><w:docDefaults><w:rPrDefault><w:rPr><w:rFonts w:ascii="x&quot;}&lt;/style&gt;&lt;script&gt;"/></w:rPr></w:rPrDefault></w:docDefaults></w:styles>`;
  const { html } = convertDocxToDoc(docx(p(run('x')), { 'word/styles.xml': styles }), {
    title: 'T',
    keepPicture: () => '',
  });
  expect(html).not.toContain('<script');
});

// The note with the id -1 has no words of its own and isn't told. In the other, the mark at its
// beginning and the space behind it are dropped, as the page numbers its notes. The run is raised
// in the file, but the `sup` comes from the reference, so there is one and not two.
test('a footnote keeps its mark and its words', () => {
  const notes =
    `<w:footnotes ${W}><w:footnote w:id="-1"><w:p/></w:footnote><w:footnote w:id="2">` +
    `${p(`<w:r><w:footnoteRef/></w:r>${run(' Twice a day.')}`)}</w:footnote></w:footnotes>`;
  const mark = '<w:r><w:rPr><w:vertAlign w:val="superscript"/></w:rPr><w:footnoteReference w:id="2"/></w:r>';
  expect(blocksOf(p(run('Tides') + mark), { 'word/footnotes.xml': notes })).toEqual([
    '<p>Tides<sup data-lx-fn="footnote-2" contenteditable="false"></sup></p>',
    '<section data-lx-footnotes><p data-lx-fn-note="footnote-2">Twice a day.</p></section>',
  ]);
});

// A block can't stand inside a paragraph, so the paragraph is closed before the equation and
// opened again behind it. Where no words are left on a side, or just a space, no empty paragraph
// may remain there.
test.each([
  ['a', 'b', '<p>a</p>=<p>b</p>'],
  ['', '', '='],
  [' ', 'b', '=<p>b</p>'],
])('an equation on a line of its own parts the words around it: %j %j', (before, after, expected) => {
  const equation = '<m:oMathPara><m:oMath><m:r><m:t>x</m:t></m:r></m:oMath></m:oMathPara>';
  const words = (text: string) => text && `<w:r><w:t xml:space="preserve">${text}</w:t></w:r>`;
  const [block] = blocksOf(p(words(before) + equation + words(after)));
  expect(block!.replace(/<div data-lx-equation="block".*?<\/div>/, '=')).toBe(expected);
});

/**
 * A table without lines is a common way to put a number at the margin: an empty cell, the
 * equation, the number. With an empty `before` the first cell is left out, and two cells have to
 * be enough.
 */
const asTable = (math: string, number: string, before = '<w:tc><w:p/></w:tc>') => {
  const cell = (content: string) => `<w:tc>${p(content)}</w:tc>`;
  const row = before + cell(`<m:oMathPara><m:oMath>${math}</m:oMath></m:oMathPara>`) + cell(run(`(${number})`));
  return `<w:tbl><w:tblGrid/><w:tr>${row}</w:tr></w:tbl>`;
};
/**
 * The same with tabs: the equation is centred by one and the number pushed to the right by
 * another. The number stands in a field of its own between the brackets, which are plain runs.
 */
const asLine = (math: string, number: string) =>
  p(
    `<w:r><w:tab/></w:r><m:oMath>${math}</m:oMath><w:r><w:tab/><w:t>(</w:t></w:r>` +
      `<w:fldSimple w:instr=" SEQ Text "><w:r><w:t>${number}</w:t></w:r></w:fldSimple><w:r><w:t>)</w:t></w:r>`,
  );
/**
 * Here the number belongs to the equation itself, behind a "#" and in brackets that are an
 * element. In the test below, the fourth equation has "#" and brackets as plain text in one run.
 */
const inItself = (math: string, number: string) => {
  const inner = `<m:e>${math}${mathRun('#')}<m:d><m:e>${mathRun(number)}</m:e></m:d></m:e>`;
  return p(`<m:oMathPara><m:oMath><m:eqArr>${inner}</m:eqArr></m:oMath></m:oMathPara>`);
};

// All or none: where the numbers run 1 to 5 without a gap, each equation counts itself on the
// page. One "2.1" among them breaks the row, and then all five keep their numbers as fixed tags,
// also those that would have fitted.
test.each([
  [
    ['1', '2', '3', '4', '5'],
    ['x numbered', 'y numbered', 'z numbered', 'w numbered', 'u numbered'],
  ],
  [
    ['1', '2', '2.1', '3', '4'],
    ['x \\tag{1}', 'y \\tag{2}', 'z \\tag{2.1}', 'w \\tag{3}', 'u \\tag{4}'],
  ],
])('equations that are numbered %j', ([a, b, c, d, e], expected) => {
  const blocks = blocksOf(
    asTable(mathRun('x'), a!) +
      asLine(mathRun('y'), b!) +
      inItself(mathRun('z'), c!) +
      p(`<m:oMathPara><m:oMath>${mathRun(`w#(${d})`)}</m:oMath></m:oMathPara>`) +
      asTable(mathRun('u'), e!, '') +
      p(`${run('As in')}<m:oMath>${mathRun('v')}</m:oMath>${run(' (1)')}`),
  );
  // The third group is what follows the TeX in the tag, and anything there means that the equation
  // counts itself. The last paragraph has its equation among words, so it is no block and gives
  // undefined, although "(1)" stands at its end.
  const shown = blocks.map((block) => {
    const [, tex, rest] = /^<div data-lx-equation="block" data-lx-tex="([^"]*)"([^>]*)>/.exec(block) ?? [];
    return tex && tex + (rest ? ' numbered' : '');
  });
  expect(shown).toEqual([...expected, undefined]);
});

// The last section has a default header of its own but names no footer, so the one of the section
// before goes on. "Old" is named there as well, but for a first page, and this section has no
// `titlePg`. The empty paragraph below "Harbour" is dropped.
test('the header and footer of the last section come along, with their page numbers', () => {
  const part = (name: string, content: string) => `<w:${name} ${W}>${content}</w:${name}>`;
  // The result stands in two runs, as programs often leave it. The whole field has to become one
  // number, not one for each run.
  const field = (instruction: string, shown: string) =>
    `<w:r><w:fldChar w:fldCharType="begin"/></w:r><w:r><w:instrText> ${instruction} </w:instrText></w:r>` +
    `<w:r><w:fldChar w:fldCharType="separate"/></w:r>${run(shown)}${run(shown)}<w:r><w:fldChar w:fldCharType="end"/></w:r>`;
  // A field without a separator has no result to show, but is still a page number.
  const unshown =
    '<w:r><w:fldChar w:fldCharType="begin"/></w:r><w:r><w:instrText>PAGE</w:instrText></w:r><w:r><w:fldChar w:fldCharType="end"/></w:r>';
  const section = (references: string) => `<w:sectPr>${references}</w:sectPr>`;
  const heads = {
    'word/header1.xml': part('hdr', p(run('Old'))),
    'word/header2.xml': part('hdr', p(run('Harbour', '<w:b/>')) + p('')),
    'word/footer1.xml': part(
      'ftr',
      p(
        `${run('Page ')}${field('PAGE', '7')}${run(' of ')}<w:fldSimple w:instr="NUMPAGES">${run('9')}</w:fldSimple>${run(', ')}${unshown}`,
      ),
    ),
    'word/_rels/document.xml.rels': `<Relationships>${['header1', 'header2', 'footer1']
      .map((name) => `<Relationship Id="${name}" Target="${name}.xml"/>`)
      .join('')}</Relationships>`,
  };
  const first =
    '<w:headerReference w:type="default" r:id="header1"/><w:footerReference w:type="default" r:id="footer1"/><w:titlePg/>';
  const last =
    '<w:headerReference w:type="first" r:id="header1"/><w:headerReference w:type="default" r:id="header2"/>';
  const body = p(run('a'), section(first)) + p(run('b')) + section(last);
  expect(blocksOf(body, heads)).toEqual([
    '<header data-lx-doc-header><p><strong>Harbour</strong></p></header>',
    '<p>a</p>',
    '<hr data-lx-break="page">',
    '<p>b</p>',
    '<footer data-lx-doc-footer><p>Page <span data-lx-field="page" contenteditable="false">1</span> of <span data-lx-field="pages" contenteditable="false">1</span>, <span data-lx-field="page" contenteditable="false">1</span></p></footer>',
  ]);
  const { html } = convertDocxToDoc(docx(body, heads), { title: 'T', keepPicture: () => '' });
  // The first section has `titlePg` but names no header for its first page, so that page is bare,
  // and the mark for it stands on the tab.
  expect(html).toContain('data-lx-first-page-different>');
  // An annex without a header of its own takes none away.
  const bare = { ...heads, 'word/header2.xml': part('hdr', p('')) };
  expect(blocksOf(body, bare)[0]).toBe('<header data-lx-doc-header><p>Old</p></header>');
});

// A page knows one header and whether the first page goes without it. A letterhead is therefore
// moved into the text and the first page marked as bare. With a footer of its own, both are put
// around the text, and the mark isn't set. When the first page repeats the usual ones, nothing is
// moved at all.
test.each([
  ['a letterhead stands above the text', { head: 'Quay 1', foot: '' }, 'bare|Usual|Quay 1 a|Bank'],
  [
    'a first page with a footer of its own keeps it',
    { head: 'Quay 1', foot: 'Tax no.' },
    '|Usual|Quay 1 a Tax no.|Bank',
  ],
  [
    'a first page with the usual header and footer isn’t different',
    { head: 'Usual', foot: 'Bank' },
    '|Usual|a|Bank',
  ],
  ['a first page without both stays so', { head: '', foot: '' }, 'bare|Usual|a|Bank'],
])('%s', (_, { head, foot }, expected) => {
  // The ids carry their meaning: the first letter chooses header or footer, and a second sign
  // makes it the one of the first page.
  const parts = { h: 'Usual', f: 'Bank', h1: head, f1: foot };
  const references = Object.keys(parts).map(
    (id) =>
      `<w:${id[0] === 'h' ? 'header' : 'footer'}Reference w:type="${id[1] ? 'first' : 'default'}" r:id="${id}"/>`,
  );
  const links = Object.keys(parts).map((id) => `<Relationship Id="${id}" Target="${id}.xml"/>`);
  const { html } = convertDocxToDoc(
    docx(`${p(run('a'))}<w:sectPr>${references.join('')}<w:titlePg/></w:sectPr>`, {
      'word/_rels/document.xml.rels': `<Relationships>${links.join('')}</Relationships>`,
      ...Object.fromEntries(
        Object.entries(parts).map(([id, text]) => [
          `word/${id}.xml`,
          `<w:hdr ${W}>${p(text && run(text))}</w:hdr>`,
        ]),
      ),
    }),
    { title: 'T', keepPicture: () => '' },
  );
  // The expected strings are read as: mark, header, text, footer. Tags become spaces, so that
  // words of different paragraphs don't grow together.
  const [, header, text, footer] = /<header[^>]*>(.*?)<\/header>(.*?)<footer[^>]*>(.*?)<\/footer>/s
    .exec(html)!
    .map((part) =>
      part
        .replace(/<[^>]*>/g, ' ')
        .replace(/\s+/g, ' ')
        .trim(),
    );
  const isBare = html.includes('data-lx-first-page-different');
  expect([isBare ? 'bare' : '', header, text, footer].join('|')).toBe(expected);
});

test.each([
  ['<w:tab/>', 'center'],
  ['<w:tab/><w:tab/>', 'right'],
  ['<w:ptab w:relativeTo="margin" w:alignment="right"/>', 'right'],
])('in a header, words behind %s stand on their side', (tabs, side) => {
  // The stops are listed with the right one first, but a tab goes to the next by position: 4536 is
  // the centre and 9072 the right edge. Without sorting them, the first two cases would change
  // places.
  const stops = '<w:tabs><w:tab w:val="right" w:pos="9072"/><w:tab w:val="center" w:pos="4536"/></w:tabs>';
  const parts = {
    'word/_rels/document.xml.rels': '<Relationships><Relationship Id="h" Target="h.xml"/></Relationships>',
    'word/h.xml': `<w:hdr ${W}>${p(`<w:r>${tabs}</w:r>${run('x')}`, stops)}</w:hdr>`,
  };
  const [header] = blocksOf(`${p(run('a'))}<w:sectPr><w:headerReference r:id="h"/></w:sectPr>`, parts);
  expect(header).toBe(`<header data-lx-doc-header><p style="text-align:${side}">x</p></header>`);
});

// A header is repeated in the margin of each page, so it has to fit there. One that is too high,
// by a picture of 140 pixels or by eight lines, is put above the text once, as the table that it
// is.
test.each([
  ['a line and a small logo', 40, 1, true],
  ['a logo higher than the margin', 140, 1, false],
  ['eight lines of an address', 40, 8, false],
])('%s in a header', (_, height, lines, isRunning) => {
  // The height is given in pixels and multiplied by 9525 for the file.
  const logo = `<w:r><w:drawing><wp:extent cx="914400" cy="${height * 9525}"/><a:blip r:embed="a"/></w:drawing></w:r>`;
  const cell = (content: string) => `<w:tc>${content}</w:tc>`;
  const table = `<w:tbl><w:tr>${cell(p(logo))}${cell(p(run('Quay 1')).repeat(lines))}</w:tr></w:tbl>`;
  const parts = {
    'word/_rels/document.xml.rels': '<Relationships><Relationship Id="h" Target="h.xml"/></Relationships>',
    'word/h.xml': `<w:hdr ${W}>${table}</w:hdr>`,
    'word/_rels/h.xml.rels': '<Relationships><Relationship Id="a" Target="a.png"/></Relationships>',
    'word/a.png': 'png',
  };
  const [first] = blocksOf(`${p(run('a'))}<w:sectPr><w:headerReference r:id="h"/></w:sectPr>`, parts);
  expect(first).toMatch(isRunning ? /^<header.*Quay 1/ : /^<table.*Quay 1/);
});

// Paragraphs in a row with the same border share it. "a" stands alone and keeps its frame, while
// "c" and "d" would each get one on the page where the file draws a single frame around both, so
// they get none.
test('a line across the page is a rule, and a framed paragraph keeps its frame', () => {
  // The width is in eighths of a point, so 12 is 1.5pt; the space is in whole points.
  const sides = (...names: string[]) =>
    `<w:pBdr>${names.map((name) => `<w:${name} w:val="single" w:sz="12" w:space="4" w:color="C00000"/>`).join('')}</w:pBdr>`;
  const box = sides('top', 'left', 'bottom', 'right');
  const body = [p('', sides('bottom')), p(run('a'), box), p(run('b')), p(run('c'), box), p(run('d'), box)];
  expect(blocksOf(body.join(''))).toEqual([
    '<hr>',
    '<p data-lx-border="box" style="border:1.5pt solid #c00000;padding:4pt">a</p>',
    ...['<p>b</p>', '<p>c</p>', '<p>d</p>'],
  ]);
  const lined = (words: string, side: string, rest = '') => p(run(words), sides(side) + rest);
  const line = (side: string) =>
    `data-lx-border="${side}" style="border-${side}:1.5pt solid #c00000;padding-${side}:4pt`;
  const indent = '<w:ind w:left="400" w:hanging="200"/>';
  // Of two lines with the same border below, only the last shows it. For "c", the indent is 20pt
  // and the first line hangs 10pt out of it, so that line begins at 10pt; 4pt before this the
  // border stands, at 6pt. The padding of 14pt brings the other lines back to 20, and comes later
  // in the style to win over the 4pt.
  expect(blocksOf(lined('a', 'bottom') + lined('b', 'bottom') + lined('c', 'left', indent))).toEqual([
    '<p>a</p>',
    `<p ${line('bottom')}">b</p>`,
    // Its first line begins beside the line, not on it.
    `<p ${line('left')};margin-left:6pt;padding-left:14pt;text-indent:-10pt">c</p>`,
  ]);
});

describe('paragraphs that are one', () => {
  // A deleted mark means that the end of the paragraph is gone, so what is left of it joins the
  // next one.
  const mark = '<w:rPr><w:del/></w:rPr>';
  const del = (text: string) => `<w:del>${run(text).replaceAll('w:t>', 'w:delText>')}</w:del>`;
  const clause = (content: string, end = '') =>
    p(content, `<w:numPr><w:ilvl w:val="0"/><w:numId w:val="2"/></w:numPr>${end}`);

  // Two ends are deleted, so the first three clauses are one: "The seller shall " and "pay." are
  // what remains of them. It counts once, and "End." is number 2, not 4.
  test('what was deleted from the middle of one clause to that of another leaves one, and the others keep their numbers', () => {
    const body = [
      clause(run('The seller shall ') + del('deliver.'), mark),
      clause(del('The buyer'), mark),
      clause(del('shall ') + run('pay.')),
      clause(run('End.')),
    ];
    expect(blocksOf(body.join(''), LISTS).join('')).toBe(
      '<ol><li>The seller shall pay.</li><li>End.</li></ol>',
    );
  });

  // The heading has no words left, only the reference of a comment. Were it joined like the
  // clauses above, the text would become a heading.
  test('a heading that is gone, but for a remark, gives its look to nobody', () => {
    const heading = p(`${del('Old')}<w:r><w:commentReference/></w:r>`, `<w:pStyle w:val="Heading1"/>${mark}`);
    expect(blocksOf(heading + p(run('Text')))).toEqual(['<p>Text</p>']);
  });

  // Word puts such a letter into a frame of its own, which is a paragraph. It has to join the next
  // without a space, and its size of 117 half points is dropped, too.
  test('a large first letter belongs to its word', () => {
    const letter = p(run('O', '<w:sz w:val="117"/>'), '<w:framePr w:dropCap="drop" w:lines="3"/>');
    expect(blocksOf(letter + p(run('nce upon a time')))).toEqual(['<p>Once upon a time</p>']);
  });

  // The second part guards the opposite: the mark of the paragraph is deleted here as well, but it
  // holds the section's properties. Joining it with "b" would lose the two columns or spread them
  // over the next section.
  test('a table whose rows were all deleted is gone, and the end of a section never is', () => {
    const row = `<w:tr><w:trPr><w:del/></w:trPr><w:tc>${p(del('x'))}</w:tc></w:tr>`;
    expect(blocksOf(`${p(run('a'))}<w:tbl>${row}</w:tbl>`)).toEqual(['<p>a</p>']);
    const end = `${mark}<w:sectPr><w:cols w:num="2"/></w:sectPr>`;
    expect(blocksOf(`${p(run('a'), end)}${p(run('b'))}<w:sectPr/>`)[0]).toBe(
      '<div data-lx-doc-columns="2"><p>a</p></div>',
    );
  });
});

describe('fields', () => {
  // Instruction and result are given as runs, not as text, so that a field can stand inside of
  // either part of another one.
  const field = (instruction: string, shown: string) =>
    `<w:r><w:fldChar w:fldCharType="begin"/></w:r>${instruction}<w:r><w:fldChar w:fldCharType="separate"/></w:r>${shown}<w:r><w:fldChar w:fldCharType="end"/></w:r>`;
  const said = (text: string) => `<w:r><w:instrText>${text}</w:instrText></w:r>`;
  // A form field keeps its value in `w:ffData` at its beginning and has no result behind a
  // separator.
  const form = (data: string) =>
    `<w:r><w:fldChar w:fldCharType="begin"><w:ffData>${data}</w:ffData></w:fldChar></w:r>${said('FORM')}<w:r><w:fldChar w:fldCharType="end"/></w:r>`;

  // Fields nest, so an end closes the innermost one: the link still covers "b" behind the inner
  // number. `w:checked` without a value means yes and beats the default. In the choice, a result
  // of 1 is the second entry, since they count from 0. The instruction of sixty switches leads
  // nowhere, and is there to show that reading it doesn't take a time that doubles with each.
  test.each([
    [
      'a condition shows its answer, not what it asks about',
      field(said('IF ') + field(said('MERGEFIELD Sex'), run('f')) + said('= "f" "Madam" "Sir"'), run('Madam')),
      'Madam',
    ],
    [
      'a link goes on behind a number in it',
      field(said('HYPERLINK "https://a.example"'), run('a') + field(said('PAGEREF x'), run('3')) + run('b')),
      '<a href="https://a.example">a3b</a>',
    ],
    [
      'a ticked box',
      form('<w:checkBox><w:default w:val="0"/><w:checked/></w:checkBox>') + run(' yes'),
      '☒ yes',
    ],
    [
      'a sign that only the instruction names',
      `<w:r><w:fldChar w:fldCharType="begin"/></w:r>${said('SYMBOL 109 \\f "Symbol" \\s 11')}<w:r><w:fldChar w:fldCharType="end"/></w:r>${run('m')}`,
      'μm',
    ],
    [
      'a formula in an instruction',
      `<w:r><w:fldChar w:fldCharType="begin"/></w:r>${said('EQ \\r(2;\\f(1;x)) ')}<w:r><w:fldChar w:fldCharType="end"/></w:r>`,
      '√1/x',
    ],
    [
      'an instruction that leads nowhere, at once',
      `<w:r><w:fldChar w:fldCharType="begin"/></w:r>${said(`EQ ${'\\a '.repeat(60)}`)}<w:r><w:fldChar w:fldCharType="end"/></w:r>${run('x')}`,
      'x',
    ],
    ['a box', form('<w:checkBox><w:default w:val="0"/></w:checkBox>') + run(' no'), '☐ no'],
    [
      'a choice',
      form('<w:ddList><w:result w:val="1"/><w:listEntry w:val="Rent"/><w:listEntry w:val="Buy"/></w:ddList>'),
      'Buy',
    ],
  ])('%s', (_, content, html) => expect(blocksOf(p(content))).toEqual([`<p>${html}</p>`]));

  // One field has its marks in runs of their own, two have all of them in a single run, with and
  // without a result. All three become live. The bookmark "gone" isn't in the file, so nothing
  // could follow it, and its two runs stay as "17".
  test('the page on which something stands follows it, and one that nobody knows stays as it was', () => {
    const place = p(`<w:bookmarkStart w:name="map"/>${run('Map')}`);
    const unshown = `<w:r><w:fldChar w:fldCharType="begin"/><w:instrText>PAGEREF map</w:instrText><w:fldChar w:fldCharType="end"/></w:r>`;
    // `$&` puts the matched closing tag back, so the separator and the number are added behind the
    // instruction.
    const whole = unshown.replace('</w:instrText>', '$&<w:fldChar w:fldCharType="separate"/><w:t>4</w:t>');
    const told = [
      field(said('PAGEREF map \\h'), run('3')),
      unshown,
      whole,
      field(said('PAGEREF gone'), run('1') + run('7')),
    ];
    const pageOf = (shown: string) =>
      `<span data-lx-field="page-of" data-lx-ref="map" contenteditable="false">${shown}</span>`;
    expect(blocksOf(place + p(told.join(run(' '))))).toEqual([
      '<p><a id="map"></a>Map</p>',
      `<p>${pageOf('3')} ${pageOf('')} ${pageOf('4')} 17</p>`,
    ]);
  });

  // The sum itself can't be kept, but a page number stands inside of it. The result becomes a page
  // field as a whole, and not a dead 3 that would be the same on each page.
  test('a page number that is worked out follows the pages', () => {
    const sum = field(said('= ') + field(said('PAGE'), run('4')) + said('- 1'), run('3'));
    const parts = {
      'word/_rels/document.xml.rels': '<Relationships><Relationship Id="f" Target="f.xml"/></Relationships>',
      'word/f.xml': `<w:ftr ${W}>${p(sum)}</w:ftr>`,
    };
    expect(blocksOf(`${p(run('a'))}<w:sectPr><w:footerReference r:id="f"/></w:sectPr>`, parts)[1]).toBe(
      '<footer data-lx-doc-footer><p><span data-lx-field="page" contenteditable="false">1</span></p></footer>',
    );
  });
});

// A tab is mostly just a gap, but one with a leader of underscores is the line itself. It becomes
// underlined em spaces, which keep a width, where ordinary spaces would collapse.
test('a line to sign on stays one', () => {
  const stop = '<w:tabs><w:tab w:val="right" w:leader="underscore" w:pos="9000"/></w:tabs>';
  expect(blocksOf(p(`${run('Signed')}<w:r><w:tab/></w:r>`, stop))).toEqual([
    `<p>Signed<u>${'\u2003'.repeat(12)}</u></p>`,
  ]);
});

// The long line has 50 × 5 + 3 = 253 letters, more than the 200 that a line of code may have, and
// all of the text is in these letters. So the whole document counts as typed, and also its short
// line stays a paragraph.
test('a manuscript in the letters of a typewriter is no code', () => {
  const long = `${'word '.repeat(50)}end`;
  const note = {
    'word/footnotes.xml': `<w:footnotes ${W}><w:footnote w:id="2">${p(run('n'))}</w:footnote></w:footnotes>`,
  };
  expect(blocksOf(mono('Short.') + mono(long))).toEqual([
    `<p><span style="font-family:'Courier New',system-ui,sans-serif">Short.</span></p>`,
    `<p><span style="font-family:'Courier New',system-ui,sans-serif">${long}</span></p>`,
  ]);
  // This line alone would be code, as it is short. It has a reference to a note, which a block of
  // code couldn't hold, so it stays a paragraph.
  const marked = mono('a').replace('</w:p>', '<w:r><w:footnoteReference w:id="2"/></w:r></w:p>');
  expect(blocksOf(marked, note)[0]).toContain('<sup data-lx-fn="footnote-2"');
});

// Words without a colour are black in the file only on light ground; on dark ground they are shown
// white, so the page has to say so. "c" names black itself on black and has to stay unreadable,
// while "d" names nothing and turns white.
test('words can be read on dark colours as in the file, and what was blacked out stays so', () => {
  const cell = (fill: string, content: string) =>
    `<w:tc><w:tcPr><w:shd w:fill="${fill}"/></w:tcPr>${p(content)}</w:tc>`;
  const black = '<w:highlight w:val="black"/>';
  const table = `<w:tbl><w:tr>${cell('1F3864', run('a'))}${cell('D9E2F3', run('b'))}</w:tr></w:tbl>`;
  expect(blocksOf(table + p(run('c', `${black}<w:color w:val="000000"/>`) + run('d', black)))).toEqual([
    '<table><tbody><tr><td style="background-color:#1f3864"><span style="color:#ffffff">a</span></td><td style="background-color:#d9e2f3">b</td></tr></tbody></table>',
    '<p><span style="color:#000000;background-color:#000000">c</span><span style="color:#ffffff;background-color:#000000">d</span></p>',
  ]);
});

// The row skips one column of the grid instead of having a cell there. HTML has no such gap, so an
// empty cell without a border fills it, and "c" comes to stand below "b".
test('a row that begins further in keeps its cells below theirs', () => {
  const cell = (text: string) => `<w:tc>${p(run(text))}</w:tc>`;
  const inner = `<w:tr><w:trPr><w:gridBefore w:val="1"/></w:trPr>${cell('c')}</w:tr>`;
  expect(blocksOf(`<w:tbl><w:tr>${cell('a')}${cell('b')}</w:tr>${inner}</w:tbl>`)).toEqual([
    '<table><tbody><tr><td>a</td><td>b</td></tr><tr><td style="border:none"><br></td><td>c</td></tr></tbody></table>',
  ]);
});

// Model 0 has no levels but names a style; model 1 says that it belongs to that style and has
// them. The second level has the format "none" and no text, so its item is an ordinary paragraph
// and not an item with an empty mark.
test('a list has its levels from the model that its style names, and text without a mark gets none', () => {
  const level = (at: number, format: string, text: string) =>
    `<w:lvl w:ilvl="${at}"><w:start w:val="1"/><w:numFmt w:val="${format}"/><w:lvlText w:val="${text}"/></w:lvl>`;
  const numbering = {
    'word/numbering.xml':
      `<w:numbering ${W}><w:abstractNum w:abstractNumId="0"><w:numStyleLink w:val="Legal"/></w:abstractNum>` +
      `<w:abstractNum w:abstractNumId="1"><w:styleLink w:val="Legal"/>${level(0, 'bullet', '•')}${level(1, 'none', '')}</w:abstractNum>` +
      '<w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num></w:numbering>',
  };
  expect(blocksOf(item(0) + item(1), numbering).join('')).toBe('<ul><li>l0</li></ul><p>l1</p>');
});

// The cuts are in thousandths of a percent: half is off on the left, a fifth below. What shows is
// 100 by 50 pixels, so the whole is 100 / 0.5 = 200 wide and 50 / 0.8 = 62.5 high, told as 63. It
// is moved left by the width of the frame, so that the cut half lies outside of it.
test('what was cut off a picture isn’t shown again', () => {
  const drawing =
    '<w:r><w:drawing><wp:extent cx="952500" cy="476250"/><a:blip r:embed="a"/><a:srcRect l="50000" b="20000"/></w:drawing></w:r>';
  const parts = {
    'word/media/one.png': 'png',
    'word/_rels/document.xml.rels':
      '<Relationships><Relationship Id="a" Target="media/one.png"/></Relationships>',
  };
  const [block] = blocksOf(p(drawing), parts);
  expect(block).toMatch(/<span data-lx-crop style="[^"]*overflow:hidden;width:100px;aspect-ratio:100 \/ 50">/);
  expect(block).toContain('width:200%;height:auto;aspect-ratio:200 / 63;margin:0% 0 0 -100%');
});

// The first link begins before the insertion and ends within it, so a field has to be followed
// across the wrapper. If its end were missed, the second link and "three" would still count as
// part of the first.
test('a link that was added in parts is one, and no words behind it are lost', () => {
  const sign = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  const begun = (at: string) =>
    `${sign('begin')}<w:r><w:instrText>HYPERLINK "https://${at}"</w:instrText></w:r>`;
  const rest = (words: string) => `${sign('separate')}${run(words)}${sign('end')}`;
  const added = `<w:ins>${rest('one')}</w:ins>`;
  expect(blocksOf(p(`${begun('a.x')}${added}${begun('b.x')}${rest('two')}${run('three')}`))).toEqual([
    '<p><a href="https://a.x">one</a><a href="https://b.x">two</a>three</p>',
  ]);
});

// After the break come the inner item 2 and then the outer item 3. The inner list needs an outer
// one around it that has no item of its own, and that one must not be taken for the list that goes
// on: the 3 is written on a new list.
test('a numbered list goes on with its number behind an inner item that begins a page', () => {
  const level = (at: number) => `<w:lvl w:ilvl="${at}"><w:start w:val="1"/><w:numFmt w:val="decimal"/></w:lvl>`;
  const numbering =
    `<w:numbering ${W}><w:abstractNum w:abstractNumId="0">${level(0)}${level(1)}</w:abstractNum>` +
    '<w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num></w:numbering>';
  const onPage = item(1).replace('<w:pPr>', '<w:pPr><w:pageBreakBefore/>');
  const body = [item(0), item(0), item(1), onPage, item(0)].join('');
  const html = blocksOf(body, { 'word/numbering.xml': numbering }).join('');
  expect(html.split('<hr data-lx-break="page">')[1]).toBe(
    '<ol><ol start="2"><li>l1</li></ol></ol><ol start="3"><li>l0</li></ol>',
  );
});

// Words such as `\(old\)` look like the signs that begin and end an equation. They are written as
// character references, so `fillEquations` finds nothing to fill in the block, while the equation
// of the file already carries its TeX in an attribute.
test('a backslash of the text begins no equation; those of the file stay equations', () => {
  const equation = '<m:oMath><m:r><m:t>a+b</m:t></m:r></m:oMath>';
  const [block] = blocksOf(p(run(String.raw`Copy C:\(old\) and \[0-9\], then `) + equation));
  expect(fillEquations(block!).filled).toBe(0);
  expect(block).toContain('Copy C:&#92;(old&#92;) and &#92;[0-9&#92;], then ');
  expect(block).toContain('data-lx-tex="a+b"');
});
