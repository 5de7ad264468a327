/*
 * Draws the file viewer in a real browser and checks what a person sees, scrolls and types there.
 * `serve`, or a stub of the test's own, answers for the service, and `show` renders a path into a
 * host of fixed size; loading takes time, so results are polled for. Documents are put together
 * from small pieces of XML by `docxOf`. The tests about writing also stub the global `veskarune`
 * with a file that has a text and a revision, and play the colleague by changing that file behind
 * the viewer's back.
 */
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { currentNotices } from '../../core/kit/notices/notices.ts';
import { FileContentViewer, type FileContentViewerProps } from './file-content-viewer.tsx';
import { HtmlPreviewRenderer } from './renderers/html-preview-renderer.tsx';
import { docxOf, type Link } from './test-files.ts';
import { followTextFiles, moveTexts, openTexts } from './text/open-texts.ts';

/** A reader and its thread are loaded when they are first used. */
const PATIENT = { timeout: 60_000 };

let root: Root;
let host: HTMLElement;

beforeEach(() => {
  host = document.body.appendChild(document.createElement('div'));
  // The fixed size matters: scrolling and the number of rows drawn depend on a host that doesn't
  // grow with its content.
  host.style.cssText = 'display: grid; width: 800px; height: 600px';
  root = createRoot(host);
});

afterEach(() => {
  // Unmounts while the stubs still stand, so that whatever the viewer does on its way out doesn't
  // meet the real globals.
  root.unmount();
  host.remove();
  vi.unstubAllGlobals();
});

/** The service reads no tables, and gives every file these bytes. */
function serve(content: BodyInit): void {
  // Refusing the table requests leaves the viewer to read the bytes itself. Each call makes a new
  // `Response`, because a body can be read only once.
  vi.stubGlobal('fetch', async (address: string) =>
    address.includes('/sheet-') ? new Response(null, { status: 404 }) : new Response(content),
  );
}

/**
 * Calling it again renders into the same root, so the viewer gets a new path as it would in the
 * app. `more` comes last and can override `canEdit`.
 */
function show(filePath: string, more: Partial<FileContentViewerProps> = {}): void {
  root.render(
    <FileContentViewer filePath={filePath} canEdit={false} back={{ place: 'Data', go() {} }} {...more} />,
  );
}

test('the last row of a long table is drawn at the end of the scroll, and few others', async () => {
  serve(`n,word\n${Array.from({ length: 400_000 }, (_, row) => `r${row + 1},x`).join('\n')}`);
  show('ws/Data/long.csv');
  await expect.poll(() => host.textContent, PATIENT).toContain('r1x');
  const table = host.querySelector('.fv-table')!;
  // Far beyond the end; the browser stops at the last position there is.
  table.scrollTo(0, 1e9);
  await expect.poll(() => table.textContent).toContain('r400000x');
  const last = [...table.querySelectorAll('tbody tr')].at(-1)!.getBoundingClientRect();
  // The last row has to end where the table's box ends, within 20 pixels. If the height reserved
  // for rows not drawn were off, there would be a gap or a cut.
  expect(Math.abs(last.bottom - table.getBoundingClientRect().bottom)).toBeLessThan(20);
  // Of 400,000 rows only those near the visible part may be in the document.
  expect(table.querySelectorAll('tr').length).toBeLessThan(80);
});

// Four different answers: nothing in it, damaged, a kind that can't be shown, and no preview yet.
// Blanks alone count as nothing, and `no-deck.pptx` is a sound archive with a letter in it instead
// of slides.
test.each([
  ['empty.csv', '', 'There is nothing in this file.'],
  ['empty.txt', ' \n', 'There is nothing in this file.'],
  ['empty.docx', '', 'There is nothing in this file.'],
  ['broken.docx', 'no archive', 'It may be damaged'],
  ['no-deck.pptx', docxOf(''), 'It may be damaged'],
  ['book.xlsx', 'PK', 'This kind of file can’t be shown here.'],
  ['program', new Uint8Array([0x7f, 0x45, 0, 1]), 'This kind of file can’t be shown here.'],
  ['book.zip', 'PK', 'No preview for this file type yet'],
])('%s says what the matter is', async (name, content, text) => {
  serve(content);
  show(`ws/Data/${name}`);
  await expect.poll(() => host.querySelector('.fv-card')?.textContent, PATIENT).toContain(text);
});

test('a text in an older encoding is read in the letters of its language', async () => {
  // "Город Москва" as Windows wrote it.
  serve(new Uint8Array([0xc3, 0xee, 0xf0, 0xee, 0xe4, 0x20, 0xcc, 0xee, 0xf1, 0xea, 0xe2, 0xe0]));
  // The response names no character set, so the encoding has to be found from the bytes.
  show('ws/Data/a.txt');
  await expect.element(page.getByText('Город Москва')).toBeVisible();
});

test('a text needs no ending', async () => {
  serve('You may use it.');
  // The dot in the folder `v1.0` must not be taken for the start of an ending.
  show('ws/v1.0/LICENSE');
  await expect.poll(() => host.querySelector('pre')?.textContent).toBe('You may use it.');
});

// Each case brings its own scroller: a plain text scrolls in an element of the viewer, a document
// inside its frame.
test.each([
  ['notes.txt', 'one\n'.repeat(500), () => host.querySelector('.fv-text')],
  [
    'letter.docx',
    docxOf('<w:p><w:r><w:t>one</w:t></w:r></w:p>'.repeat(200)),
    () => host.querySelector('iframe')?.contentDocument?.documentElement,
  ],
])(
  '%s is read on by key as soon as it is there, unless somebody is in a field',
  async (name, content, scroller) => {
    serve(content);
    show(`ws/${name}`);
    // Waits until the viewer has taken the focus; a key pressed earlier would go to the page and
    // scroll nothing.
    await expect.poll(() => document.activeElement?.closest('.fv-body'), PATIENT).not.toBeFalsy();
    await userEvent.keyboard('{PageDown}');
    await expect.poll(() => scroller()?.scrollTop).toBeGreaterThan(100);
    // Stands outside the host, like a field elsewhere in the app. For the same reason the clean-up
    // after each test doesn't reach it, and it is removed by hand below.
    const field = host.parentElement!.appendChild(document.createElement('input'));
    field.focus();
    show(`ws/again-${name}`);
    await expect.poll(() => host.querySelector('.fv-text, .fv-lands'), PATIENT).not.toBeNull();
    // The second file has loaded by itself, and that must not pull the focus out of the field.
    expect(document.activeElement).toBe(field);
    field.remove();
  },
);

test('a page is previewed without its element ids, with its scripts, and away from the app', async () => {
  // Reports only from the `catch`: a message proves both that the script ran and that reaching for
  // the app's document threw.
  const tell = `<script>try { parent.document } catch { parent.postMessage(document.body.innerHTML, '*') }</script>`;
  serve(`<p data-lumivex-ele-id="a1">One</p><p class="x" data-lumivex-ele-id="a2">Two</p>${tell}`);
  // Listens before anything is rendered, so that the message can't be missed.
  const told = new Promise((resolve) => window.addEventListener('message', resolve, { once: true }));
  const spec = { kind: 'page', renderer: 'editor', source: 'bytes' } as const;
  root.render(
    <HtmlPreviewRenderer filePath="ws/a.html" fileName="a.html" spec={spec} zoom={1} onZoom={() => {}} />,
  );
  const { data } = (await told) as MessageEvent;
  // The ids are gone, while the class and the script itself are still there.
  expect(data).toBe(`<p>One</p><p class="x">Two</p>${tell}`);
});

test('a document brings no script, no page and no style into the app', async () => {
  // The words of a link are its relation's id, so the text further down shows which links were
  // drawn.
  const link = (id: string): string => `<w:hyperlink r:id="${id}"><w:r><w:t>${id}</w:t></w:r></w:hyperlink>`;
  // The image is escaped and has to stay text to the end. The `altChunk` asks for a whole foreign
  // page to be put into the document.
  const body = `<w:p><w:r><w:t>&lt;img src=x onerror=alert(1)></w:t></w:r>${link('bad')}${link('web')}</w:p><w:altChunk r:id="page"/>`;
  const links: Link[] = [
    ['bad', 'hyperlink', 'javascript:alert(1)'],
    ['web', 'hyperlink', 'https://example.test/'],
    ['page', 'aFChunk', 'page.xml'],
  ];
  serve(docxOf(body, links, { 'word/page.xml': '<script>alert(1)</script>' }));
  show('ws/Data/letter.docx');
  const shown = () => host.querySelector('iframe')?.contentDocument;
  await expect
    .poll(() => shown()?.querySelector('p')?.textContent, PATIENT)
    .toBe('<img src=x onerror=alert(1)>badweb');
  // Address and target are joined: the script link has lost both and leaves an empty string, the
  // web link opens in a new window.
  expect([...shown()!.querySelectorAll('a')].map(({ href, target }) => href + target)).toEqual([
    '',
    'https://example.test/_blank',
  ]);
  // No frame within the frame either, which is how the embedded page could have come in.
  expect(shown()!.querySelector('iframe, script, img')).toBeNull();
  expect(host.querySelector('iframe')!.sandbox.contains('allow-scripts')).toBe(false);
  // The document's own styles belong in its frame; in the head of the app they would apply to the
  // app as well.
  expect(document.head.textContent).not.toContain('section.docx');
});

test('bullets and ticks from fonts that this computer may not have are signs that every font has', async () => {
  // Points to list 1, level 0, which the numbering part below defines with a sign from the Symbol
  // font.
  const list = '<w:pPr><w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr></w:pPr>';
  const tick = '<w:r><w:sym w:font="Wingdings" w:char="F0FC"/></w:r>';
  const numbering = `<w:numbering xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main">
    <w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="bullet"/>
    <w:lvlText w:val="\uf0b7"/><w:rPr><w:rFonts w:ascii="Symbol" w:hAnsi="Symbol"/></w:rPr></w:lvl></w:abstractNum>
    <w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num></w:numbering>`;
  serve(
    docxOf(`<w:p>${list}<w:r><w:t>Bread </w:t></w:r>${tick}</w:p>`, [['n', 'numbering', 'numbering.xml']], {
      'word/numbering.xml': numbering,
    }),
  );
  show('ws/Data/list.docx');
  const item = () => host.querySelector('iframe')?.contentDocument?.querySelector('section p');
  await expect.poll(() => item()?.textContent, PATIENT).toBe('Bread ✔');
  // The bullet is drawn by `::before`, so it isn't part of the text checked above and has to be
  // read from the computed style.
  expect(getComputedStyle(item()!, '::before').content).toContain('•');
});

test('the words of text boxes and fields are shown, each page has its number, and no style changes all letters', async () => {
  const names = [
    'xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main" xmlns:v="urn:schemas-microsoft-com:vml"',
    'xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"',
    'xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006"',
  ].join(' ');
  // Without `xml:space` the blanks at the ends of `Page ` and ` of ` could be dropped.
  const run = (text: string) => `<w:r><w:t xml:space="preserve">${text}</w:t></w:r>`;
  const words = (text: string) => `<w:txbxContent><w:p>${run(text)}</w:p></w:txbxContent>`;
  const frame = (text: string) =>
    `<v:rect style="position:absolute;width:90pt;height:30pt;margin-top:10pt;mso-position-vertical-relative:page"><v:textbox>${words(text)}</v:textbox></v:rect>`;
  const newer = (text: string) => `<w:drawing>${words(text)}</w:drawing>`;
  // The same words in a newer and an older form, of which a reader is meant to take one. Showing
  // both would double them.
  const both = (text: string, older: string) =>
    `<w:r><mc:AlternateContent><mc:Choice Requires="wps">${newer(text)}</mc:Choice><mc:Fallback><w:pict>${older}</w:pict></mc:Fallback></mc:AlternateContent></w:r>`;
  const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  // A field as it is stored: its name, then the result from the last time it was worked out. That
  // result is 14 here, so a viewer that merely repeats it fails.
  const number = (name: string) =>
    `${mark('begin')}<w:r><w:instrText> ${name} </w:instrText></w:r>${mark('separate')}${run('14')}${mark('end')}`;
  // The group spreads 1000 units over 200 by 100 points and starts counting at 10. The box at 510
  // and 400 is therefore (510 - 10) / 1000 × 200 = 100 points from the group's left edge and 40
  // from its top.
  const grouped = both(
    'In a group',
    `<v:group style="position:absolute;margin-left:100pt;width:200pt;height:100pt;mso-position-vertical-relative:page" coordorigin="10,0" coordsize="1000,1000">
      <v:rect style="left:510;top:400;width:400;height:300"><v:textbox>${words('In a group')}</v:textbox></v:rect></v:group>`,
  );
  const links: Link[] = [
    ['f', 'footer', 'footer1.xml'],
    ['s', 'styles', 'styles.xml'],
  ];
  serve(
    docxOf('', links, {
      'word/document.xml': `<w:document ${names}><w:body>
        <w:p>${run('Dear Ada')}${both('In a frame', frame('In a frame'))}<w:r>${newer('In a newer one')}</w:r>${grouped}</w:p>
        <w:p><w:fldSimple w:instr="SEQ Figure">${run('7')}</w:fldSimple><w:r><w:br w:type="page"/></w:r></w:p><w:p>${run('End')}</w:p>
        <w:sectPr><w:footerReference w:type="default" r:id="f"/><w:pgSz w:w="11906" w:h="16838"/></w:sectPr></w:body></w:document>`,
      'word/footer1.xml': `<w:ftr ${names}><w:p>${run('Page ')}${number('PAGE')}${run(' of ')}${number('NUMPAGES')}</w:p></w:ftr>`,
      'word/styles.xml': `<w:styles ${names}><w:style><w:name w:val="Empty"/><w:rPr><w:sz w:val="2"/></w:rPr></w:style></w:styles>`,
    }),
  );
  show('ws/Data/report.docx');
  const all = (selector: string) => [
    ...(host.querySelector('iframe')?.contentDocument?.querySelectorAll(selector) ?? []),
  ];
  // The page break makes two sections, and each draws the footer with its own number.
  await expect.poll(() => all('section').length, PATIENT).toBe(2);
  const lines = all('p').map(({ textContent }) => textContent);
  // Boxes sit inside the first paragraph, so its text contains theirs, and then each is listed
  // once more as a paragraph of its own. A box drawn in both forms would appear twice.
  expect(lines.filter(Boolean)).toEqual([
    ...['Dear AdaIn a frameIn a group', 'In a frame', 'In a group', 'In a newer one', '7', 'Page 1 of 2'],
    ...['End', 'Page 2 of 2'],
  ]);
  // Counts on exactly two paragraphs in a `foreignObject`, the framed and the grouped one; a third
  // would land in `sheet`.
  const [framed, inGroup, sheet] = [...all('foreignObject p'), all('section')[0]!].map((el) =>
    el.getBoundingClientRect(),
  );
  // The page is 11906 twentieths of a point wide, about 595 points or 794 pixels. Dividing by this
  // undoes the zoom that fits it into the host.
  const scale = sheet!.width / 794;
  // 10 points from the top are 13.3 pixels, rounded to 13.
  expect([framed!.width > 50, Math.round((framed!.top - sheet!.top) / scale)]).toEqual([true, 13]);
  // 40 points down, and 100 of the group's further to the right than its edge.
  expect(Math.round((inGroup!.top - sheet!.top) / scale)).toBe(53);
  // 100 points of margin and 100 within the group make 200 points, or 266.7 pixels; the frame it
  // is measured from has no left margin.
  expect(Math.round((inGroup!.left - framed!.left) / scale)).toBe(267);
  // The style `Empty` sets a size of 2 half-points, little more than one pixel. Anything above 8
  // shows that it didn't spread to text that doesn't use it.
  expect(Number.parseFloat(getComputedStyle(all('section p span')[0]!).fontSize)).toBeGreaterThan(8);
});

test('a workbook is shown sheet by sheet, and opens as a page', async () => {
  const sheets = ['Stalls', 'Sums'];
  vi.stubGlobal('fetch', async (address: string) => {
    if (address.endsWith('/convert-to-sheet'))
      return Response.json({ path: 'ws/Data/book.html', showsHidden: true });
    // The sheet is asked for by its index in the address, so `sheet=1` is the second one, `Sums`.
    const rows = address.includes('sheet=1') ? [['Total', '12']] : [['Bread'], ['Fish']];
    return Response.json({ sheets, rows, total: 5000 });
  });
  const openPage = vi.fn();
  // `openConverted` answers the function that later gets the new page's path, and that function is
  // the spy.
  show('ws/Data/book.xlsx', { canEdit: true, canConvert: true, openConverted: () => openPage });
  await expect.poll(() => host.textContent).toContain('The first 2 of 5,000 rows');
  await page.getByRole('button', { name: 'Sums' }).click();
  // Read without gaps: the column letters A and B, the row number 1, then the cells `Total` and
  // `12`.
  await expect.poll(() => host.querySelector('table')?.textContent).toBe('AB1Total12');
  host.querySelector<HTMLElement>('[title="Open as a sheet"]')!.click();
  await expect.poll(() => openPage.mock.calls).toEqual([['ws/Data/book.html']]);
  // Just this one notice. The answer names no row counts, so both become `NaN`, the comparison
  // fails, and nothing is said about left-out rows.
  expect(currentNotices().toasts.map(({ message }) => message)).toEqual([
    expect.stringContaining('everybody who gets the page can see them'),
  ]);
});

test('a text is written in: its other lines stay as they were, and what is changed elsewhere stays in it', async () => {
  // Windows line ends, which a text field turns into plain ones; the file must get them back.
  const file = { text: 'One\r\nTwo\r\nThree\r\n', revision: 1 };
  const copies: string[] = [];
  vi.stubGlobal('fetch', async (_address: string, { body }: RequestInit = {}) => {
    // A request without a body reads the file; one with a body asks for a copy to be made.
    if (!body) return new Response(file.text);
    copies.push((await new Response(body).json()).content);
    // Typed while the copy is still being made, so these letters have to find their way into it
    // afterwards.
    await userEvent.keyboard(' too');
    return Response.json({ filePath: 'ws/Data/list (2).txt' });
  });
  vi.stubGlobal('veskarune', {
    readFile: async () => ({ success: true, content: file.text, revision: String(file.revision) }),
    async writeFile(path: string, text: string, revision: string) {
      if (path === 'ws/Data/list (2).txt') return { success: copies.push(text) > 0 };
      // A write that is based on an outdated revision is refused, as when somebody else was
      // faster.
      if (revision !== String(file.revision)) return { success: false, status: 409 };
      Object.assign(file, { text, revision: file.revision + 1 });
      return { success: true, revision: String(file.revision) };
    },
  });
  const changeElsewhere = (text: string) => Object.assign(file, { text, revision: file.revision + 1 });
  show('ws/Data/list.txt', { canEdit: true, mayWrite: true });
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  await button('Edit').click();
  const field = page.getByRole('textbox', { name: 'list.txt' });
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('{Control>}{End}{/Control}Four{Enter}Five');
  await expect.poll(() => file.text).toBe('One\r\nTwo\r\nThree\r\nFour\r\nFive');

  // Nobody tells the viewer. It learns of the new first line when its next write is refused, and
  // has to join both changes.
  changeElsewhere(`Zero\r\n${file.text}`);
  await userEvent.keyboard('!');
  await expect.element(field).toHaveValue('Zero\nOne\nTwo\nThree\nFour\nFive!');
  await userEvent.keyboard('?');
  // Follows the last key at once, so leaving the field must not lose what hasn't been written yet.
  await button('Done').click();
  await expect.poll(() => host.querySelector('pre')?.textContent).toContain('Five!?');
  expect(file.text).toBe('Zero\r\nOne\r\nTwo\r\nThree\r\nFour\r\nFive!?');

  await button('Edit').click();
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('{Control>}a{/Control}Mine');
  // Both sides have replaced the whole text, so there is nothing to join: the file keeps the
  // colleague's words, and one's own go into a copy.
  changeElsewhere('Theirs');
  await expect.element(field).toHaveValue('Theirs');
  // The copy begins with `Mine` and is then written again with what was typed in the meantime.
  expect([copies, file.text]).toEqual([['Mine', 'Mine too'], 'Theirs']);
});

test('whoever takes back what they have typed in a text leaves the lines of a colleague there, and writes on in that place', async () => {
  // Two hundred empty lines make the text taller than its field, so that the place it is scrolled
  // to can be checked.
  const rest = '\n'.repeat(200);
  const file = { text: `One\nTwo${rest}`, revision: 1 };
  serve(file.text);
  const take = (text: string) => Object.assign(file, { text, revision: file.revision + 1 });
  vi.stubGlobal('veskarune', {
    readFile: async () => ({ success: true, content: file.text, revision: String(file.revision) }),
    async writeFile(_path: string, text: string, revision: string) {
      if (revision !== String(file.revision)) return { success: false, status: 409 };
      return { success: true, revision: String(take(text).revision) };
    },
  });
  show('ws/Data/list.txt', { mayWrite: true });
  await page.getByRole('button', { name: 'Edit', exact: true }).click();
  const field = page.getByRole('textbox', { name: 'list.txt' });
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('{Control>}{Home}{/Control}{End} apple');
  await expect.poll(() => file.text).toBe(`One apple\nTwo${rest}`);
  take(`Zero\n${file.text}Three`);
  // Tells the open text that its file has changed, so it reads it again without waiting for a
  // write of its own.
  followTextFiles('ws/Data/list.txt');
  await expect.element(field).toHaveValue(`Zero\nOne apple\nTwo${rest}Three`);
  // Scrolled away to the end on purpose: taking back has to return to the line where the change
  // was.
  field.element().scrollTop = 9999;
  await userEvent.keyboard('{Control>}z{/Control}');
  // Only ` apple` goes. The field's text from before the typing had neither `Zero` nor `Three`, so
  // putting that back whole would delete them.
  await expect.element(field).toHaveValue(`Zero\nOne\nTwo${rest}Three`);
  expect(field.element().scrollTop).toBeLessThan(100);
  await userEvent.keyboard('!');
  await expect.poll(() => file.text).toBe(`Zero\nOne!\nTwo${rest}Three`);
  // Takes `!` back and brings it again; the question mark then shows that the caret stands behind
  // it once more.
  await userEvent.keyboard('{Control>}zy{/Control}?');
  await expect.poll(() => file.text).toBe(`Zero\nOne!?\nTwo${rest}Three`);
});

test('a colleague’s lines leave selected what somebody has selected in a text, and wait while they compose a word', async () => {
  let text = 'One\nTwo';
  serve(text);
  // The text serves as its own revision, so each change of it counts as a new one.
  vi.stubGlobal('veskarune', { readFile: async () => ({ success: true, content: text, revision: text }) });
  show('ws/Data/list.txt', { mayWrite: true });
  await page.getByRole('button', { name: 'Edit', exact: true }).click();
  const field = page.getByRole('textbox', { name: 'list.txt' });
  await expect.element(field).toHaveFocus();
  // Selects from the end of the line to its start, which makes the direction `backward`; that has
  // to survive as well.
  await userEvent.keyboard('{Control>}{End}{/Control}{Shift>}{Home}{/Shift}');
  const selected = () => {
    const { value, selectionStart, selectionEnd, selectionDirection } = field.element() as HTMLTextAreaElement;
    return [value.slice(selectionStart, selectionEnd), selectionDirection];
  };
  expect(selected()).toEqual(['Two', 'backward']);
  const hear = (now: string) => {
    text = now;
    followTextFiles('ws/Data/list.txt');
  };
  hear('Zero\nOne\nTwo');
  await expect.element(field).toHaveValue('Zero\nOne\nTwo');
  // The selected word now stands five characters further on, so keeping the old positions would
  // select something else.
  expect(selected()).toEqual(['Two', 'backward']);

  const compose = (type: string) =>
    field.element().dispatchEvent(new CompositionEvent(type, { bubbles: true }));
  compose('compositionstart');
  hear('Zero\nOne\nTwo\nThree');
  // Waits until each open text has looked at its file. Only then does an unchanged field prove
  // that the line is being held back and not merely late.
  await Promise.all([...openTexts].map((text) => text.followFile()));
  await expect.element(field).toHaveValue('Zero\nOne\nTwo');
  compose('compositionend');
  await expect.element(field).toHaveValue('Zero\nOne\nTwo\nThree');
});

test('whoever writes in a text that is renamed writes on where they were', async () => {
  serve('One Two');
  const written = new Map<string, string>();
  vi.stubGlobal('veskarune', {
    readFile: async () => ({ success: true, content: 'One Two', revision: '1' }),
    // `set` answers the map, so the write is noted and reported as a success at once.
    writeFile: async (path: string, text: string) => ({ success: !!written.set(path, text), revision: '1' }),
  });
  show('ws/Data/list.txt', { mayWrite: true });
  await page.getByRole('button', { name: 'Edit', exact: true }).click();
  await expect.element(page.getByRole('textbox', { name: 'list.txt' })).toHaveFocus();
  await userEvent.keyboard('{Control>}{Home}{/Control}A ');
  // The open text is moved before the viewer gets the new path, so that it finds the text already
  // there under that name.
  moveTexts('ws/Data/list.txt', 'ws/Data/plan.txt');
  show('ws/Data/plan.txt', { mayWrite: true });
  await expect.element(page.getByRole('textbox', { name: 'plan.txt' })).toHaveFocus();
  await userEvent.keyboard('B ');
  // A single entry: what was typed before the renaming went to the new path too, and nothing was
  // written to the old one.
  await expect.poll(() => [...written]).toEqual([['ws/Data/plan.txt', 'A B One Two']]);

  show('ws/Data/other.txt', { mayWrite: true });
  // Another file doesn't take over the writing; it opens for reading.
  await expect.poll(() => host.querySelector('textarea')).toBeNull();
});

test.each(['a.txt', 'a.docx'])('the key that prints says what %s is printed with', async (name) => {
  serve(name === 'a.txt' ? 'One' : docxOf('<w:p><w:r><w:t>One</w:t></w:r></w:p>'));
  show(`ws/Data/${name}`);
  // The key has to reach the viewer, so this waits until something has the focus. In a document
  // that is the frame, whose key presses don't reach the app's own window by themselves.
  await expect.poll(() => document.activeElement !== document.body, PATIENT).toBe(true);
  await userEvent.keyboard('{Control>}p{/Control}');
  await expect.poll(() => JSON.stringify(currentNotices())).toContain(`“${name}” can’t be printed from here`);
});
