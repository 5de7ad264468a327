import { strToU8, zipSync } from 'fflate';
import { describe, expect, test } from 'vitest';
import { convertDocxToDoc } from './docx-to-page.ts';

const W = 'xmlns:w="w" xmlns:r="r" xmlns:m="m" xmlns:wp="wp" xmlns:a="a"';

/** A file with this body; the other parts may be left out, as some writers do. */
function docx(body: string, parts: Record<string, string> = {}): Uint8Array {
  const files = { 'word/document.xml': `<w:document ${W}><w:body>${body}</w:body></w:document>`, ...parts };
  return zipSync(Object.fromEntries(Object.entries(files).map(([path, text]) => [path, strToU8(text)])));
}

/** What stands in the tab, a block a line. */
function blocksOf(body: string, parts?: Record<string, string>): string[] {
  const { html } = convertDocxToDoc(docx(body, parts), { title: 'T', keepPicture: (name) => `media/${name}` });
  return /<section[^>]*>\n([\s\S]*?)\n<\/section>/.exec(html)![1]!.split('\n');
}

const run = (text: string, properties = '') => `<w:r><w:rPr>${properties}</w:rPr><w:t>${text}</w:t></w:r>`;
const p = (content: string, properties = '') => `<w:p><w:pPr>${properties}</w:pPr>${content}</w:p>`;
const styled = (style: string, text = 'x') => p(run(text), `<w:pStyle w:val="${style}"/>`);
const item = (level: number, list = 1) =>
  p(run(`l${level}`), `<w:numPr><w:ilvl w:val="${level}"/><w:numId w:val="${list}"/></w:numPr>`);
const mono = (text: string) => p(text && run(text, '<w:rFonts w:ascii="Courier New"/>'));

const STYLES = {
  'word/styles.xml':
    `<w:styles ${W}><w:docDefaults><w:pPrDefault><w:pPr><w:spacing w:after="0"/></w:pPr></w:pPrDefault></w:docDefaults>` +
    '<w:style w:styleId="A"><w:name w:val="heading 2"/></w:style>' +
    '<w:style w:styleId="B"><w:name w:val="My part"/><w:basedOn w:val="A"/></w:style>' +
    '<w:style w:styleId="C"><w:name w:val="c"/><w:basedOn w:val="D"/></w:style>' +
    '<w:style w:styleId="D"><w:name w:val="d"/><w:basedOn w:val="C"/></w:style>' +
    '<w:style w:styleId="E"><w:name w:val="Title"/></w:style>' +
    '<w:style w:styleId="F"><w:name w:val="TOC Heading"/><w:basedOn w:val="A"/></w:style></w:styles>',
};

const LISTS = {
  'word/numbering.xml':
    `<w:numbering ${W}><w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:numFmt w:val="bullet"/></w:lvl>` +
    '<w:lvl w:ilvl="1"><w:numFmt w:val="bullet"/></w:lvl></w:abstractNum><w:abstractNum w:abstractNumId="1">' +
    '<w:lvl w:ilvl="0"><w:numFmt w:val="decimal"/></w:lvl></w:abstractNum>' +
    '<w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num><w:num w:numId="2"><w:abstractNumId w:val="1"/></w:num>' +
    '</w:numbering>',
};

test.each([
  ['Heading1', '<h1>x</h1>'],
  ['heading 3', '<h3>x</h3>'],
  ['A', '<h2>x</h2>'],
  ['B', '<h2>x</h2>'],
  ['C', '<p>x</p>'],
  ['E', '<p data-lx-style="title">x</p>'],
  ['F', '<p data-lx-style="subtitle">x</p>'],
])('a paragraph of the style %s is %s', (style, html) => {
  expect(blocksOf(styled(style), STYLES)).toEqual([html]);
});

test.each([
  ['w:line="259" w:lineRule="auto"', '1.3'],
  ['w:line="480"', '2.4'],
  ['w:line="300" w:lineRule="exact"', '15pt'],
])('lines with %s stand %s apart', (spacing, height) => {
  const defaults = `<w:docDefaults><w:pPrDefault><w:pPr><w:spacing ${spacing}/></w:pPr></w:pPrDefault></w:docDefaults>`;
  const styles = { 'word/styles.xml': `<w:styles ${W}>${defaults}</w:styles>` };
  const { html } = convertDocxToDoc(docx(p(run('a')), styles), { title: 'T', keepPicture: () => '' });
  expect(html).toContain(`[data-lx-doc-tab]{line-height:${height}}`);
});

test('what a page can’t take over of a file is told', () => {
  const leftOut = (body: string, parts?: Record<string, string>) =>
    convertDocxToDoc(docx(body, parts), { title: 'T', keepPicture: () => '' }).leftOut;
  const comments = (inside: string) => ({
    'word/comments.xml': `<w:comments ${W}>${inside}</w:comments>`,
  });
  const chart = '<w:r><w:drawing><a:graphic><c:chart r:id="a"/></a:graphic></w:drawing></w:r>';
  expect(leftOut(p(run('a')), comments(''))).toEqual([]);
  expect(leftOut(p(chart), comments('<w:comment/>'))).toEqual(['comments', 'charts']);
});

test('contents follow the headings that they list, and stay as they are when they list something else', () => {
  const entries = styled('TOC1', 'x 3') + styled('TOC2', 'y 9');
  expect(blocksOf(entries + styled('A', 'x') + styled('A', 'y'), STYLES)).toEqual([
    '<nav data-lx-toc></nav>',
    '<h2>x</h2>',
    '<h2>y</h2>',
  ]);
  expect(blocksOf(entries + styled('A', 'x'), STYLES)[0]).toBe('<p>x 3</p>');
});

test('sections keep their columns, and begin a page unless they go on', () => {
  const end = (content: string, columns: number, type = '') =>
    p(content, `<w:sectPr><w:type w:val="${type}"/><w:cols w:num="${columns}"/></w:sectPr>`);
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

test('a section also ends in a line of code, and in the last line of the contents', () => {
  const end = '<w:sectPr><w:cols w:num="2"/></w:sectPr>';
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

test('lists open, nest and close; another kind begins another list', () => {
  expect(blocksOf([item(0), item(1), item(0), item(0, 2)].join(''), LISTS).join('')).toBe(
    '<ul><li>l0</li><ul><li>l1</li></ul><li>l0</li></ul><ol><li>l0</li></ol>',
  );
});

test.each(['del', 'moveFrom'])('an item that is gone by a %s leaves no empty one, and no number', (gone) => {
  const away = `<w:${gone}>${run('x')}</w:${gone}>`;
  const left = item(0, 2)
    .replace(/<w:r>.*<\/w:r>/, away)
    .replace('</w:pPr>', `<w:rPr><w:${gone}/></w:rPr></w:pPr>`);
  expect(blocksOf(item(0, 2) + left + item(0, 2), LISTS).join('')).toBe('<ol><li>l0</li><li>l0</li></ol>');
});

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

test('numbers below bullets begin anew under each', () => {
  const levels = ['bullet', 'decimal'].map(
    (format, at) => `<w:lvl w:ilvl="${at}"><w:numFmt w:val="${format}"/></w:lvl>`,
  );
  const numbering = `<w:numbering ${W}><w:abstractNum w:abstractNumId="0">${levels.join('')}</w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num></w:numbering>`;
  const body = item(0) + item(1) + item(0) + item(1);
  expect(blocksOf(body, { 'word/numbering.xml': numbering }).join('')).toBe(
    `<ul>${'<li>l0</li><ol><li>l1</li></ol>'.repeat(2)}</ul>`,
  );
});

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

test('a numbered heading keeps its number', () => {
  const level = (at: number, text: string, format = 'decimal') =>
    `<w:lvl w:ilvl="${at}"><w:numFmt w:val="${format}"/><w:lvlText w:val="${text}"/></w:lvl>`;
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

test('cells keep their colours, and white words are seen on paper', () => {
  const white = p(run('x', '<w:color w:val="FFFFFF"/>'));
  const dark = `<w:tc><w:tcPr><w:shd w:val="clear" w:fill="1F3864"/></w:tcPr>${white}</w:tc>`;
  expect(blocksOf(`<w:tbl><w:tr>${dark}<w:tc>${white}</w:tc></w:tr></w:tbl>`)).toEqual([
    '<table><tbody><tr><td style="background-color:#1f3864"><span style="color:#ffffff">x</span></td><td>x</td></tr></tbody></table>',
  ]);
});

test('the words of a text box stand once, below the paragraph or the list that holds it', () => {
  const inside = `<w:txbxContent>${p(run('boxed'))}</w:txbxContent>`;
  const box = `<w:r><mc:AlternateContent><mc:Choice><w:drawing>${inside}</w:drawing></mc:Choice><mc:Fallback><w:pict>${inside}</w:pict></mc:Fallback></mc:AlternateContent></w:r>`;
  expect(blocksOf(p(run('a') + box) + p(box))).toEqual(['<p>a</p>', '<p>boxed</p>', '<p>boxed</p>']);
  const inList = item(0).replace('</w:p>', `${box}</w:p>`);
  expect(blocksOf(inList + item(0), LISTS).join('')).toBe('<ul><li>l0</li><li>l0</li></ul><p>boxed</p>');
});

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
  test.each([
    [run('a', '<w:b/>') + run('b', '<w:b/>') + run('c', '<w:b w:val="0"/>'), '<strong>ab</strong>c'],
    [`<w:del><w:r><w:delText>x</w:delText></w:r></w:del><w:ins>${run('y')}</w:ins>`, 'y'],
    [`<w:moveFrom>${run('x')}</w:moveFrom><w:moveTo>${run('y')}</w:moveTo>`, 'y'],
    ['<w:r><w:sym w:font="Wingdings" w:char="F0FE"/><w:t> yes</w:t></w:r>', '☑ yes'],
    [
      `<w:r><w:ruby><w:rt>${run('かんじ')}</w:rt><w:rubyBase>${run('漢字')}</w:rubyBase></w:ruby></w:r>`,
      '<ruby>漢字<rt>かんじ</rt></ruby>',
    ],
    [`<w:hyperlink r:id="bad">${run('x')}</w:hyperlink>`, 'x'],
    [`<w:hyperlink w:anchor="there">${run('x')}</w:hyperlink>`, '<a href="#there">x</a>'],
    [`${run('a')}<w:r><w:br w:type="page"/></w:r>${run('b')}`, 'a</p><hr data-lx-break="page"><p>b'],
    [run('a  b'), 'a \u00a0b'],
  ])('%s', (content, html) => {
    const links = {
      'word/_rels/document.xml.rels':
        '<Relationships><Relationship Id="bad" TargetMode="External" Target="javascript:alert(1)"/></Relationships>',
    };
    expect(blocksOf(p(content), links)).toEqual([`<p>${html}</p>`]);
  });
});

test('a cell is aligned as its only paragraph is', () => {
  const cell = (content: string) => `<w:tc>${content}</w:tc>`;
  const right = p(run('1'), '<w:jc w:val="right"/>');
  expect(blocksOf(`<w:tbl><w:tr>${cell(right)}${cell(right + right)}</w:tr></w:tbl>`)).toEqual([
    '<table><tbody><tr><td style="text-align:right">1</td><td><p style="text-align:right">1</p><p style="text-align:right">1</p></td></tr></tbody></table>',
  ]);
});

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

test('an equation becomes TeX, and MathML to look at', () => {
  const r = (text: string, properties = '') => `<m:r><m:rPr>${properties}</m:rPr><m:t>${text}</m:t></m:r>`;
  const fraction = `<m:f><m:num>${r('x')}</m:num><m:den>${r('sin', '<m:sty m:val="p"/>')}${r('y')}</m:den></m:f>`;
  const root = `<m:rad><m:radPr><m:degHide/></m:radPr><m:e>${r('2')}</m:e></m:rad>`;
  const [block] = blocksOf(p(`<m:oMath>${fraction}${root}</m:oMath>`));
  expect(block).toContain('data-lx-tex="\\frac{x}{\\sin y}\\sqrt{2}"');
  expect(block).toContain('<mfrac>');
});

test('a font name can’t end the style element', () => {
  const styles = `<w:styles ${W}><w:docDefaults><w:rPrDefault><w:rPr><w:rFonts w:ascii="x&quot;}&lt;/style&gt;&lt;script&gt;"/></w:rPr></w:rPrDefault></w:docDefaults></w:styles>`;
  const { html } = convertDocxToDoc(docx(p(run('x')), { 'word/styles.xml': styles }), {
    title: 'T',
    keepPicture: () => '',
  });
  expect(html).not.toContain('<script');
});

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

test('the header and footer of the last section come along, with their page numbers', () => {
  const part = (name: string, content: string) => `<w:${name} ${W}>${content}</w:${name}>`;
  const field = (instruction: string, shown: string) =>
    `<w:r><w:fldChar w:fldCharType="begin"/></w:r><w:r><w:instrText> ${instruction} </w:instrText></w:r>` +
    `<w:r><w:fldChar w:fldCharType="separate"/></w:r>${run(shown)}${run(shown)}<w:r><w:fldChar w:fldCharType="end"/></w:r>`;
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
    '<footer data-lx-doc-footer><p>Page <span data-lx-field="page">1</span> of <span data-lx-field="pages">1</span>, <span data-lx-field="page">1</span></p></footer>',
  ]);
  const { html } = convertDocxToDoc(docx(body, heads), { title: 'T', keepPicture: () => '' });
  expect(html).toContain('data-lx-first-page-different>');
});
