// For tests: a small page of each kind, and what people do in it, by keys and by each command that changes a page.

import { CANVAS_COMMANDS } from '#shared/frame/canvas-commands.ts';
import { type CommandName, IMAGE_SRC_SEPARATOR, PAGE_COMMANDS } from '#shared/frame/toolbar-action.ts';
import { lineOf, type Story } from './test-stories.ts';
import type { TestWriter } from './test-writer.ts';

/**
 * Keys of PAGES and the first part of each entry in CASES. A new kind won't compile until PAGES
 * has a page for it, but CASES casts its keys to Kind, so the compiler says nothing when a kind
 * has no cases.
 */
export type Kind = 'doc' | 'web' | 'deck' | 'sheet';
/**
 * One thing done to a live page. The tables below are built as the module loads, before there is a
 * page, so a step must look up its elements when it runs. It returns nothing to wait for.
 */
export type Step = (anna: TestWriter) => void;

/**
 * The same text serves twice: as an attribute in the markup and, put between square brackets, as a
 * selector for that element. Names go in without escaping, so they must hold no quotes.
 */
const id = (name: string) => `data-lumivex-ele-id="${name}"`;
/**
 * A data URL carries the image within itself, so showing it needs no request.
 */
const PICTURE = 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=';
/**
 * Cases count letters in these lines, so a change of wording moves their carets. In "Warm the
 * pot." place 4 is after "Warm", 5 is before "the" and 9 is before "pot". In "Wait a little
 * while." place 9 falls inside the bold word, which starts at 7. The line breaks count too: the
 * deck splits on them and takes the first three lines.
 */
const LINES = `<h2 ${id('head')}>Tea for two</h2>
<p ${id('line')}>Warm the pot.</p>
<p ${id('next')}>Wait a <b ${id('bold')}>little</b> while.</p>
<ul ${id('list')}><li ${id('one')}>Milk</li><li ${id('two')}>Sugar</li><li ${id('three')}>Lemon</li></ul>
<table ${id('table')}><tbody ${id('tb')}><tr ${id('r1')}><td ${id('c1')}>Cups</td><td ${id('c2')}>2</td></tr>
<tr ${id('r2')}><td ${id('c3')}>Pots</td><td ${id('c4')}>1</td></tr></tbody></table>
<figure ${id('fig')}><img alt="" width="80" height="40" src="${PICTURE}" ${id('img')}></figure>
<p ${id('last')}>Pour it out.</p>`;

/**
 * Numbers run on from row to row: c00 holds 0, c11 holds 1 * 3 + 1 = 4 and c22 holds 8. The ids
 * stay unique while rows and columns have one digit each; with more, row 1, column 11 and row 11,
 * column 1 would both be c111.
 */
const cell = (row: number, col: number) => `<td ${id(`c${row}${col}`)}>${row * 3 + col}</td>`;
/**
 * Each page is made from a story when asked for, so that markup is built anew for each call. The
 * ids written here are the names that the steps look up.
 */
export const PAGES: Record<Kind, (story: Story) => string> = {
  // The same body as for web, which lets every case in TEXT run on both kinds.
  doc: (story) => story.around([LINES]),
  web: (story) => story.around([LINES]),
  // Only head, line and next come over from LINES, so a case for a deck can't name the list, the
  // table or the picture. The boxes start out of line on purpose of the cases: box, beside and
  // third have their tops at 6%, 30% and 50%, with heights of 40%, 20% and 20%. The gaps between
  // them are therefore -16% and 0%, which leaves aligning and distributing something to change.
  // Two slides allow one to be moved past the other, or deleted with one left.
  deck: (story) =>
    story.around([
      `<section data-lumivex-slide="1" data-lumivex-canvas ${id('t1')}>\n<div data-lumivex-box ${id('box')} style="position:absolute;left:8%;top:6%;width:60%;height:40%">${LINES.split('\n').slice(0, 3).join('\n')}</div>\n${['beside', 'third'].map((name, at) => `<div data-lumivex-box ${id(name)} style="position:absolute;left:${5 + 50 * at}%;top:${30 + 20 * at}%;width:20%;height:20%"><p ${id(`${name}-p`)}>${name}</p></div>\n`).join('')}<div data-lx-line="line" data-lx-line-from="10 60" data-lx-line-to="60 60" ${id('arrow')} style="position:absolute;left:10%;top:59%;width:50%;height:2%"></div>\n</section>`,
      `<section data-lumivex-slide="2" data-lumivex-canvas ${id('t2')}>\n<div data-lumivex-box ${id('box2')} style="position:absolute;left:8%;top:6%;width:60%;height:40%"><p ${id('second')}>Second</p></div>\n</section>`,
    ]),
  // The whole page is written out here and the story is not used. Ids such as tb and t1 also occur
  // on other kinds of page, which does no harm, as each page is a document of its own.
  sheet: () =>
    `<!doctype html>\n<html ${id('h')}>\n<head>\n<title>Page</title>\n</head>\n<body ${id('b')}>\n<article data-lx-visual="sheet@v1" data-lx-sheet ${id('root')}>\n<section data-lx-sheet-tab data-lx-sheet-tab-title="Sheet 1" ${id('t1')}>\n<table data-lx-grid="" ${id('grid')}><tbody ${id('tb')}>${[0, 1, 2].map((row) => `<tr ${id(`r${row}`)}>${[0, 1, 2].map((col) => cell(row, col)).join('')}</tr>`).join('\n')}</tbody></table>\n</section>\n</article>\n</body>\n</html>\n`,
};

/**
 * Filled by calls of tool while the tables are being built, not while steps run. So unplayed has
 * to stay below all the tables: worked out earlier, it would list commands that do have a case.
 */
const played = new Set<CommandName>();
/**
 * Makes a step that sends one command. A string goes as it is and any other value as JSON: { line:
 * 1.5, afterPt: 12 } becomes {"line":1.5,"afterPt":12}. The target is a bare name such as c1, made
 * into a selector here; a selector inside a value must be written out by the caller.
 */
export const tool = (command: CommandName, value?: unknown, target?: string): Step => {
  // Noted when the step is made, so a command counts as played even if a test run skips its case.
  // Steps that call anna.tell themselves, such as those for rail:op, are not noted.
  played.add(command);
  // Without a value or a target the key is left out altogether, not sent as undefined. An empty
  // string still counts as a value, but not as a target.
  return (anna) =>
    anna.tell('toolbar:action', {
      command,
      ...(value === undefined ? {} : { value: typeof value === 'string' ? value : JSON.stringify(value) }),
      ...(target ? { target: `[${id(target)}]` } : {}),
    });
};
/** Elements as a whole, as by a press on each. */
export const taken =
  (first: string, ...more: string[]): Step =>
  (anna) =>
    anna.select(lineOf(anna, first), ...more.map((name) => lineOf(anna, name)));
/** The pointer is let go of. */
const release: Step = ({ page }) => {
  // The event class is taken from the page's own window, so the event belongs to the same window
  // as the node it is sent to. There must be a selection already, hence its place after chosen.
  const [{ focusNode }, { MouseEvent }] = [page.getSelection()!, page];
  // The focus is often a text node, so the event has to bubble to reach listeners on the elements
  // around it.
  focusNode!.dispatchEvent(new MouseEvent('mouseup', { bubbles: true }));
};
/**
 * Puts the caret into an element, counted in letters of its whole text, marks and all. With no
 * place given it goes to the end: at('line') means place 13.
 */
export const at =
  (name: string, place = Number.POSITIVE_INFINITY): Step =>
  (anna) => {
    // Looked up as the step runs, since an earlier step may have put another element in place of
    // the first one.
    const el = lineOf(anna, name);
    // Infinity, or a place too far on, comes down to the length of the text. For fig, which holds
    // only a picture, that is 0.
    anna.writeAt(el, Math.min(place, el.textContent!.length));
  };
/**
 * Selects from the start of one element to the end of another, or the whole of one when only one
 * is named. The first must come before the second in the page for the selection to run forwards.
 */
export const chosen =
  (from: string, to = from): Step =>
  (anna) => {
    // Both are found before the caret moves. The two calls of writeAt then serve to turn a count
    // of letters into the node and offset that a selection needs.
    const [first, last] = [lineOf(anna, from), lineOf(anna, to)];
    anna.writeAt(last, last.textContent!.length);
    // The selection is a live object and the next writeAt moves it, so the end is copied out now.
    // Read afterwards, it would be the start again.
    const { focusNode, focusOffset } = anna.page.getSelection()!;
    anna.writeAt(first, 0);
    const { anchorNode, anchorOffset } = anna.page.getSelection()!;
    // Anchor at the start and focus at the end, as if dragged forwards. This is also why release,
    // coming after, lets go at the end of the chosen words.
    anna.page.getSelection()!.setBaseAndExtent(anchorNode!, anchorOffset, focusNode!, focusOffset);
  };
/**
 * The second argument is for keys held down along with it, as in key('Tab', { shiftKey: true }).
 */
export const key =
  (name: string, more?: KeyboardEventInit): Step =>
  (anna) =>
    anna.press(name, more);
/**
 * One step for each letter, so callers spread the result into their list. Array.from goes by code
 * points, which keeps a letter made of two UTF-16 units as a single key. A line break becomes
 * Enter: '\n- Milk' is Enter, a dash, a space and then four letters.
 */
export const type = (text: string): Step[] =>
  Array.from(text, (letter) => key(letter === '\n' ? 'Enter' : letter));
/**
 * With one argument only plain text is on the clipboard. To paste markup, give its plain text as
 * well, or the tags themselves are pasted as words.
 */
const paste =
  (html: string, text = html): Step =>
  ({ page }) => {
    const data = new page.DataTransfer();
    data.setData('text/plain', text);
    // The HTML is left out when it equals the text, so a page that looks for HTML finds none, as
    // with words copied from a plain editor.
    if (html !== text) data.setData('text/html', html);
    // It must be cancelable: otherwise preventDefault does nothing, dispatchEvent returns true
    // every time, and text that the page has put in itself would go in twice.
    const event = new page.ClipboardEvent('paste', { clipboardData: data, bubbles: true, cancelable: true });
    // dispatchEvent returns true when nobody prevented the event. A made-up paste has no default
    // action in a browser, so the plain text is then inserted here in its stead.
    if ((page.document.activeElement ?? page.document.body).dispatchEvent(event))
      page.document.execCommand('insertText', false, text);
  };
/**
 * Both names are looked up when the step runs. isBehind is handed on as given, and is true unless
 * a case says otherwise, as 'a list dragged' does.
 */
const drag =
  (name: string, other: string, isBehind = true): Step =>
  (anna) =>
    anna.drag(lineOf(anna, name), lineOf(anna, other), isBehind);

/**
 * The time and the hash are fixed, so that each run signs alike; the hash has 64 hex digits, the
 * length of a SHA-256. No page above holds an element for the selector, so insertSignatureLine has
 * to come first in a case, both for signing and for taking the signature off.
 */
const SIGNATURE = {
  selector: '[data-lx-signature]',
  id: 'record-1',
  signedAt: '2026-05-04T10:00:00.000Z',
  method: 'draw',
  documentSha256: 'a'.repeat(64),
  name: 'Ann Lee',
  paths: ['M0 0 L10 10'],
};

/**
 * Cases for doc and web alike, so they may name only what LINES holds. Steps run in the order
 * given. Commands that find their element by a selector or target need no caret beforehand; such
 * cases mostly finish with at('next'), a line that they leave in the page, where line or list may
 * be gone.
 */
export const TEXT: Record<string, Step[]> = {
  'a numbered list': [at('line'), tool('insertOrderedList')],
  'a list of several': [chosen('line', 'next'), tool('insertUnorderedList')],
  'a checklist': [chosen('line', 'next'), tool('insertChecklist')],
  'a typed list': [at('line'), ...type('\n1. Milk\nSugar\nSalt')],
  'a typed list, left': [at('line'), ...type('\n- Milk\nSugar\n\nAfter')],
  'a list of lines beside a list': [at('next'), tool('insertUnorderedList')],
  'a list no more': [at('two'), tool('insertUnorderedList')],
  'another kind of list': [at('two'), tool('insertOrderedList')],
  'a point further in': [at('two'), key('Tab')],
  'a point further in and out': [at('two'), key('Tab'), ...type('x'), key('Tab', { shiftKey: true })],
  indent: [at('line'), tool('indent')],
  'a heading': [at('line'), tool('setBlockType', 'h3')],
  'no heading': [at('head'), tool('setBlockType', 'p')],
  'a quotation': [at('line'), tool('setBlockType', 'blockquote')],
  'a quotation of several': [chosen('line', 'next'), tool('setBlockType', 'blockquote')],
  code: [chosen('line', 'next'), tool('setBlockType', 'pre')],
  'a list of code': [at('line'), tool('setBlockType', 'pre'), tool('insertUnorderedList')],
  'a list of code, parted': [
    at('line'),
    tool('setBlockType', 'pre'),
    tool('insertUnorderedList'),
    at('line', 5),
    key('Enter'),
  ],
  'a typed heading': [at('line'), ...type('\n## Milk\nSugar')],
  'a typed quotation': [at('line'), ...type('\n> Milk\nSugar')],
  bold: [chosen('line'), tool('bold')],
  italic: [chosen('line'), tool('italic')],
  underlined: [chosen('line'), tool('underline')],
  'struck out': [chosen('line'), tool('strikethrough')],
  raised: [chosen('line'), tool('superscript')],
  lowered: [chosen('line'), tool('subscript')],
  marked: [chosen('line', 'next'), tool('backColor', '#ffee00')],
  'a typeface': [chosen('line', 'next'), tool('fontName', 'Georgia')],
  'bold no more': [chosen('next'), tool('bold')],
  'no formats': [chosen('next'), tool('removeFormat')],
  'a colour': [chosen('line', 'next'), tool('foreColor', '#cc0000')],
  'a size': [chosen('line', 'next'), tool('fontSize', '20px')],
  centred: [chosen('line', 'next'), tool('justifyCenter')],
  'at the right': [chosen('line', 'next'), tool('justifyRight')],
  'at the left again': [
    ...['line', 'next'].flatMap((line) => [at(line), tool('justifyRight')]),
    at('line'),
    tool('justifyLeft'),
  ],
  'at both sides': [at('line'), tool('justifyFull')],
  'indented less': [at('line'), tool('indent'), tool('indent'), tool('outdent')],
  'more space': [at('line'), tool('docSpacing', { line: 1.5, afterPt: 12 })],
  'words from elsewhere': [at('line'), tool('insertText', ' and cups')],
  'keys from elsewhere': [at('line'), tool('pressKeys', ' and\ncups')],
  'words deleted by the menu': [chosen('line'), tool('delete')],
  'a fill': [tool('fillColor', '#ffee00', 'line'), at('next')],
  'a border around it': [
    tool('borderColor', '#cc0000', 'line'),
    tool('borderWidth', '3px', 'line'),
    tool('borderRadius', '8px', 'line'),
    at('next'),
  ],
  capitals: [chosen('line', 'next'), tool('docChangeCase', 'upper')],
  'all in bold': [chosen('head', 'last'), tool('bold')],
  'all centred': [chosen('head', 'last'), tool('justifyCenter')],
  'a link': [chosen('line'), tool('insertLink', 'https://example.org/')],
  'a link around a mark': [chosen('next'), tool('insertLink', 'https://example.org/')],
  'a rule': [at('line'), tool('insertHorizontalRule')],
  'a table': [at('line'), tool('insertTable', '2x2')],
  'a row': [at('c1'), tool('insertRowBelow', undefined, 'c1')],
  'a column before': [at('c2'), tool('insertColumnLeft', undefined, 'c2')],
  'cells in one': [chosen('c1', 'c2'), tool('mergeCells', undefined, 'c1')],
  'cells in one, and apart': [
    chosen('c1', 'c2'),
    tool('mergeCells', undefined, 'c1'),
    ...type('x'),
    tool('splitCell', undefined, 'c1'),
  ],
  'the look of cells': [
    at('c1'),
    tool('cellFill', '#ffee00', 'c1'),
    tool('cellAlign', 'right', 'c1'),
    tool('cellValign', 'top', 'c1'),
    tool('cellWrap', 'wrap', 'c1'),
  ],
  'the borders of cells': [
    at('c1'),
    tool('cellBorderAll', 'default', 'c1'),
    tool('cellBorderNone', undefined, 'c1'),
    ...(['Top', 'Right', 'Bottom', 'Left'] as const).map((side) =>
      tool(`cellBorder${side}`, '2px solid #cc0000', 'c1'),
    ),
  ],
  'a row above': [at('c1'), tool('insertRowAbove', undefined, 'c1')],
  'a column': [at('c1'), tool('insertColumnRight', undefined, 'c1')],
  'a row less': [at('c1'), tool('deleteRow', undefined, 'c1')],
  'a column less': [at('c1'), tool('deleteColumn', undefined, 'c1')],
  'no table': [at('c1'), tool('deleteTable', undefined, 'c1')],
  'a picture': [at('line'), tool('insertImage', PICTURE)],
  'a film': [at('line'), tool('insertVideo', 'pot.mp4')],
  'a sound': [at('line'), tool('insertAudio', 'pot.mp3')],
  'a code to scan': [
    at('line'),
    tool('insertQrCode', {
      url: 'https://example.org/',
      html: '<div data-lx-qr contenteditable="false">code</div>',
    }),
  ],
  'a picture described': [tool('changeMediaSource', { alt: 'A pot', selector: `[${id('img')}]` }), at('next')],
  'another picture': [tool('applyImageSrc', `[${id('img')}]${IMAGE_SRC_SEPARATOR}pot.png`), at('next')],
  'a picture turned': [tool('imageSwapSrc', { selector: `[${id('img')}]`, src: 'pot.png' }), at('next')],
  'a paler picture': [tool('imageAdjust', { b: 20 }, 'img'), at('next')],
  'a gallery': [
    at('line'),
    tool('insertGallery', 'home'),
    tool('applyGalleryConfig', {
      cssSelector: '[data-lumivex-gallery-mode]',
      mode: 'custom',
      folders: ['tea'],
    }),
  ],
  'a calendar to book in': [at('line'), tool('insertBookingWidget', 'home')],
  'live figures': [at('line'), tool('insertLiveData', { source: 'weather', values: {} })],
  'a field': [at('line'), tool('insertInput')],
  'a long field': [at('line'), tool('insertTextarea')],
  'boxes to tick': [at('line'), tool('insertCheckbox')],
  'one of several': [at('line'), tool('insertRadio')],
  'a menu to choose from': [
    at('line'),
    tool('insertDropdown'),
    tool('updateOptions', { cssSelector: 'select', options: ['Green', 'Black'] }),
    tool('setFieldRequired', { cssSelector: 'select', required: true }),
  ],
  'a day to choose': [at('line'), tool('insertDatePicker')],
  'fields of a contact': [at('line'), tool('insertContactFields')],
  'fields of an address': [at('line'), tool('insertAddressUS'), tool('insertAddressIntl')],
  'a shape': [at('line'), tool('insertShape', 'ellipse')],
  'an arrow': [at('line'), tool('insertLine', 'arrow')],
  'a box of text': [at('line'), tool('insertTextBox')],
  'some slides': [at('line'), tool('insertPresentation')],
  'a button': [at('line'), tool('insertButton')],
  'an equation': [at('line'), tool('insertEquation', { display: 'inline', tex: 'x^2' })],
  'another equation': [
    at('line'),
    tool('insertEquation', { display: 'inline', tex: 'x^2' }),
    tool('editEquation', { selector: '[data-lx-equation="inline"]', tex: 'z' }),
  ],
  'an equation of its own': [at('line'), tool('insertEquation', { display: 'block', tex: 'x^2' })],
  'words replaced': [
    (anna) => anna.tell('find:highlight', { query: 'it' }),
    (anna) => anna.tell('find:replaceAll', { replacement: 'them' }),
    at('next'),
  ],
  'pasted words': [at('line'), paste(' and cups')],
  'pasted paragraphs': [at('line', 4), paste('<p>One</p><p>Two</p><p>Three</p>', 'One\nTwo\nThree')],
  'a pasted list': [at('line'), paste('<ul><li>One</li><li>Two</li></ul>', 'One\nTwo')],
  'pasted over several': [chosen('line', 'one'), paste('<p>One</p><p>Two</p>', 'One\nTwo')],
  'a line parted': [at('line', 5), key('Enter')],
  'a line parted before a word': [at('line', 9), key('Enter')],
  'a line parted within bold': [at('next', 9), key('Enter')],
  'a line joined': [at('next', 0), key('Backspace')],
  'a point joined to one': [at('two', 0), key('Backspace')],
  'several lines deleted': [chosen('line', 'two'), key('Backspace')],
  'a line deleted': [tool('deleteSingleElement', `[${id('line')}]`), at('next')],
  'a list deleted': [tool('deleteSingleElement', `[${id('list')}]`), at('next')],
  'a line twice': [tool('duplicateElement', `[${id('line')}]`), at('next')],
  'a line cut and pasted': [
    tool('cutElement', `[${id('line')}]`),
    tool('pasteElement', `[${id('last')}]`),
    at('next'),
  ],
  'a line copied and pasted': [
    tool('copyElement', `[${id('line')}]`),
    tool('pasteElement', `[${id('last')}]`),
    at('next'),
  ],
  'several deleted': [taken('line', 'list'), tool('deleteMulti'), at('next')],
  'several cut': [taken('line', 'list'), tool('cutMulti'), at('next')],
  'a line dragged': [drag('line', 'last'), at('next')],
  'a list dragged': [drag('list', 'line', false), at('next')],
};
/**
 * Cases for doc alone, added to those in TEXT. Order matters in many: 'a list that goes on' makes
 * two lists before joining their numbers, with the caret left in the later one, and 'a number of a
 * picture' needs the caption before the reference. In 'a citation' both commands share the id s1,
 * and sources is JSON text already, so it is encoded a second time by tool.
 */
export const DOC: Record<string, Step[]> = {
  'the look of another line': [chosen('head'), tool('docPaintFormat', 'once'), chosen('line'), release],
  'a point joined': [at('one', 0), key('Backspace')],
  'several lines written over': [chosen('line', 'two'), ...type('Gone')],
  'a footnote': [at('line'), tool('insertFootnote')],
  contents: [at('head'), tool('insertContents')],
  'a caption': [at('fig'), tool('insertCaption')],
  'a bookmark': [chosen('line'), tool('insertBookmark', 'Pot')],
  columns: [chosen('line', 'next'), tool('docColumns', { count: 2 })],
  'a new page': [at('line'), tool('insertBreak', 'page')],
  'a border': [at('line'), tool('docBorder', { sides: 'box' })],
  'a first line set in': [at('line'), tool('setFirstLineIndent', 'first')],
  'another first number': [at('line'), tool('insertOrderedList'), tool('docRestartNumbering', '7')],
  'a suggestion': [
    tool('docSuggesting', { on: true, by: 'Ann' }),
    at('line'),
    ...type(' Now'),
    tool('docSuggesting', { on: false, by: '' }),
  ],
  'a theme': [tool('docTheme', 'sage'), at('next')],
  'a suggestion accepted': [
    tool('docSuggesting', { on: true, by: 'Ann' }),
    at('line'),
    ...type(' Now'),
    tool('docSuggesting', { on: false, by: '' }),
    tool('docResolveSuggestions', { ids: [], accept: true }),
  ],
  'a list that goes on': [
    at('line'),
    tool('insertOrderedList'),
    at('last'),
    tool('insertOrderedList'),
    tool('docContinueNumbering'),
  ],
  'spoken words': [
    at('line'),
    tool('docDictate', [{ text: 'and then' }, { paragraph: true }, { text: 'wait' }]),
  ],
  'a spot to fill in': [
    at('line'),
    tool('docInsertChip', { kind: 'placeholder', label: 'Day', wants: 'date' }),
  ],
  'a list of works': [
    at('line'),
    tool(
      'insertGeneratedBlock',
      '<section data-lx-bibliography=""><h2>Sources</h2><p data-lx-bib-entry="s1">Ann</p></section>',
    ),
  ],
  'a citation': [
    at('line'),
    tool('docCite', { id: 's1', form: { pre: '(Ann', sepOne: ', ', sepMany: ', ', post: ')' }, at: '4' }),
    tool('docSetCitations', {
      sources: '[{"id":"s1"}]',
      style: 'ieee',
      forms: { s1: { pre: '[1', sepOne: ', p. ', sepMany: ', pp. ', post: ']' } },
    }),
  ],
  'a mistake mended': [
    tool('docProofread'),
    tool('docProofApply', {
      apply: [{ key: 'b1', original: 'Warm', suggestion: 'Heat' }],
      issues: [],
      current: null,
    }),
    at('next'),
  ],
  'a number of a picture': [
    at('fig'),
    tool('insertCaption'),
    at('line'),
    tool('insertReference', { kind: 'number-of', id: 'fig' }),
  ],
  'a line to sign': [at('line'), tool('insertSignatureLine', 'Buyer')],
  'a line signed': [
    at('line'),
    tool('insertSignatureLine', 'Buyer'),
    tool('applySignature', SIGNATURE),
    at('next'),
  ],
  'a signature taken off': [
    at('line'),
    tool('insertSignatureLine', 'Buyer'),
    tool('applySignature', SIGNATURE),
    tool('removeSignature', { selector: SIGNATURE.selector }),
    at('next'),
  ],
  'words around a picture': [tool('docObjectFlow', 'wrap-left', 'fig'), at('next')],
  'a picture in the middle': [tool('docObjectAlign', 'center', 'img'), at('next')],
  'a colour of the page': [tool('docPageColor', '#fff8f0'), at('next')],
  'a cover': [tool('docCover', 'dawn'), at('next')],
  'another paper': [tool('docPageSetup', { mode: 'pages', size: 'a4' }), at('next')],
  'line numbers': [tool('docLineNumbers', 'continuous'), at('next')],
  'a header and a footer': [
    tool('insertRunningHeader'),
    ...type('Tea'),
    tool('insertRunningFooter'),
    ...type('Cups'),
    at('next'),
  ],
  'a watermark': [tool('docWatermark', 'Draft'), at('next')],
  'page numbers': [tool('docPageNumbers', { add: true, align: 'right' }), at('next')],
  'another tab': [
    (anna) => anna.tell('rail:op', { rail: 'tabs', kind: 'add', index: 0, value: { title: 'T2' } }),
  ],
};
/**
 * Names may repeat those in TEXT, as the kind is kept beside them. Commands on boxes work on what
 * taken has picked, so that step comes first. 'boxes apart again' aligns straight after
 * ungrouping, with no new pick, and so also tries out what is left picked.
 */
export const DECK: Record<string, Step[]> = {
  'a numbered list': [at('line'), tool('insertOrderedList')],
  'a typed list': [at('line'), ...type('\n- Milk\nSugar')],
  'a heading': [at('line'), tool('setBlockType', 'h3')],
  bold: [chosen('line'), tool('bold')],
  'pasted paragraphs': [at('line', 4), paste('<p>One</p><p>Two</p>', 'One\nTwo')],
  'a line parted': [at('line', 5), key('Enter')],
  'a box': [tool('insertTextBox')],
  'a shape': [tool('insertShape', 'ellipse')],
  'a picture': [tool('insertImage', PICTURE)],
  'a table': [tool('insertTable', '2x2')],
  'another slide': [(anna) => anna.tell('rail:op', { rail: 'deck', kind: 'add', index: 0 })],
  'a slide twice': [(anna) => anna.tell('rail:op', { rail: 'deck', kind: 'duplicate', index: 0 })],
  'a slide moved': [(anna) => anna.tell('rail:op', { rail: 'deck', kind: 'move', index: 0, value: 1 })],
  'a slide less': [(anna) => anna.tell('rail:op', { rail: 'deck', kind: 'delete', index: 1 })],
  'a box of its own colour': [tool('fillColor', '#ffee00', 'box')],
  'a drawing': [tool('insertDrawing')],
  'another arrow': [taken('arrow'), tool('styleConnector', { colour: '#cc0000', dash: 'dash' })],
  'boxes in a row': [taken('box', 'beside'), tool('alignObjects', 'top')],
  'boxes with the same gaps': [taken('box', 'beside', 'third'), tool('distributeObjects', 'v')],
  'boxes in a group': [taken('box', 'beside'), tool('groupElements')],
  'boxes apart again': [
    taken('box', 'beside', 'third'),
    tool('groupElements'),
    taken('box', 'beside'),
    tool('ungroupElement'),
    tool('alignObjects', 'left'),
  ],
  'a box in front': [taken('box'), tool('zOrder', 'front')],
  'a shape, mirrored': [tool('insertShape', 'leaf'), tool('flipObject', 'h')],
  'a box twice': [tool('duplicateElement', `[${id('box')}]`)],
};
/**
 * A step in itself, not a maker of steps, so it goes into a list without being called. Cases that
 * name a target after it use c11, which starts with the value 4.
 */
const inCell = (anna: TestWriter) => anna.pressCell(anna.cellAt(1, 1));
/**
 * The table has rows and columns 0 to 2 only, so the cells at 4, 0 and 5, 4 lie beyond its markup.
 * Column A holds 0, 3 and 6, which makes the sum in 'a formula' 9. In the pasted values a tab
 * parts cells and a line break parts rows, giving two by two. For 'a function' the typed letters
 * supply the argument, the closing bracket and Enter.
 */
const SHEET: Record<string, Step[]> = {
  'a value': [(anna) => anna.fillIn(anna.cellAt(0, 0), '12')],
  'a formula': [(anna) => anna.fillIn(anna.cellAt(4, 0), '=SUM(A1:A3)')],
  'a value below': [(anna) => anna.fillIn(anna.cellAt(5, 4), 'far')],
  'a row': [inCell, tool('insertRowBelow', undefined, 'c11')],
  'a column': [inCell, tool('insertColumnRight', undefined, 'c11')],
  'a row less': [inCell, tool('deleteRow', undefined, 'c11')],
  'a fill': [inCell, tool('cellFill', 'red')],
  'pasted values': [inCell, tool('gridPasteText', '7\t8\n9\t10', 'c11')],
  'a value cut': [inCell, tool('gridCut')],
  'a function': [inCell, tool('gridInsertFunction', 'SUM'), ...type('A1)\n')],
  'a format for numbers': [inCell, tool('gridNumberFormat', { kind: 'percent' })],
  'a row that stays': [inCell, tool('gridFreeze', { rows: 1 })],
  filtered: [inCell, tool('gridFilter', '4')],
  'a chart': [inCell, tool('insertSheetChart')],
  sorted: [inCell, tool('gridSort', 'desc')],
};
/**
 * One flat list of kind, name and steps. A case in DOC with the same name as one in TEXT would
 * silently replace it for doc. A name is unique only within its kind: bold occurs for doc, web and
 * deck. The doc and web entries share the very same step functions, so a step must keep nothing
 * from one run to the next.
 */
export const CASES = Object.entries({ doc: { ...TEXT, ...DOC }, web: TEXT, deck: DECK, sheet: SHEET }).flatMap(
  ([kind, cases]) => Object.entries(cases).map(([name, steps]) => [kind as Kind, name, steps] as const),
);

/** They ask first, or only show something. */
const CHANGES_NOTHING: readonly CommandName[] = [
  'previewFont',
  'revertFontPreview',
  'addLink',
  'editLink',
  'cropImage',
  'editFormField',
  'editFormLanding',
  'editElementText',
  'copyMulti',
  'comment',
  'gridCopy',
  'docCitations',
  'docListedWorks',
  'docWordCount',
  'docTasks',
  'docSelectMatching',
  'docProofMark',
  'docProofEnd',
  'docDefine',
  'docSuggestions',
  'docRevealSuggestion',
  'openSignature',
  'playEdit',
  'playDone',
  'rehydrateBookingWidgets',
  // What these put in is never the same twice, or is made elsewhere first.
  'insertDocCover',
  'imageRotate',
  'insertMotionVideo',
  'updateSheetChart',
];

/** The commands that somebody has forgotten here. */
export const unplayed = [...PAGE_COMMANDS, ...Object.values(CANVAS_COMMANDS)].filter(
  (name) => !played.has(name) && !CHANGES_NOTHING.includes(name),
);
