/*
 * Takes page copies through reading, changing and writing, and compares the strings or ids that
 * come out. Functions that work on a bare document get one from DOMParser. Whatever concerns ids
 * from reading, or the way the text was written, goes through construct, whose copy pageText can
 * write back. Where such a copy is changed by hand, beforeChange comes first, because how the text
 * is written can only be read from nodes that still match it. The ids that reading adds are cut
 * out again where only the author's spelling matters.
 */
import { describe, expect, it, vi } from 'vitest';
import { ensureElementIds } from '#shared/page/dom/ensure-element-ids.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { pathOfFor } from '#shared/page/dom/id-paths.ts';
import { isBigSheetTable, MOST_IDENTIFIED_CELLS } from '#shared/sheets/dom/big-sheet-table.ts';
import { authoredBodySignature } from './authored-signature.ts';
import { reconcileEnsuredBoot } from './ensured-boot.ts';
import { setSourceTitle } from './page-title.ts';
import { restorePlayObjects } from './play-objects.ts';
import { adoptServerBytes, construct, onSourceDocChanged, type PageCopyRefs } from './source-document.ts';
import { beforeChange, sourceTextOf } from './source-text.ts';
import { pageText } from './write-page.ts';

/**
 * Adds no ids and keeps all attributes, so the expected strings below can be compared letter by
 * letter.
 */
const parse = (html: string) => new DOMParser().parseFromString(html, 'text/html');

describe('reading a page', () => {
  // A title alone is enough, and capitals don't matter. The last row guards the end of the tag
  // name: htmlish begins like html but must not count.
  it.each([
    ['<p>one</p>', false],
    ['<title>t</title><p>one</p>', true],
    ['<!DOCTYPE html><p>one</p>', true],
    ['<HTML lang="en"><p>one</p>', true],
    ['<htmlish>one</htmlish>', false],
  ])('%s is a whole document: %s', (html, isFull) => {
    expect(construct(html).isFullDocument).toBe(isFull);
  });

  // A bare attribute and "TRUE" both open an element for typing, so both must lose the attribute
  // altogether; only an explicit "false" survives.
  it('opens nothing for typing, and keeps what must not be typed in', () => {
    const { doc } = construct(
      '<p contenteditable>a</p><p contenteditable="TRUE">b</p><p contenteditable="false">c</p>',
    );
    expect([...doc.querySelectorAll('[contenteditable]')].map((el) => el.textContent)).toEqual(['c']);
  });

  it('takes what stands in for scripts as browsers with scripts do: it ends neither the head nor a paragraph', () => {
    // A parser without scripting reads the inside of noscript as markup. The img would then end
    // the head, and the stylesheet link behind it would land in the body.
    const head =
      '<title>t</title><noscript><img src="count.gif"></noscript><link rel="stylesheet" href="a.css">';
    // Read as markup, the inner div would close the paragraph around it and show up beside it.
    const body = '<p>one<noscript><div>two</div></noscript></p><div>three</div>';
    const { doc } = construct(`<head>${head}</head><body>${body}</body>`);
    expect(doc.head.innerHTML).toBe(head);
    expect([...doc.body.children].map((el) => el.localName)).toEqual(['p', 'div']);
  });

  it('reads how a long page is written in pieces, and keeps it also when somebody types before all is read', () => {
    // Each paragraph counts twice for the reader, once for its text and once for itself. With the
    // first one that makes about 200 nodes, and a pause comes every 50, so the reading can stop
    // well before its end.
    const others = "<p CLASS='b'>two</p>".repeat(99);
    const html = `<html><head></head><body><p CLASS='a'>one</p>${others}</body></html>`;
    const copy = construct(html);
    const source = sourceTextOf(copy.doc)!;
    // False tells that the reading is not finished.
    expect(source.prepareWhile(() => false)).toBe(false);
    // Has to finish the reading now: once the text of a node is changed, it no longer agrees with
    // the source.
    beforeChange(copy.doc);
    copy.doc.querySelector('p')!.textContent = 'three';
    // Capitals in CLASS and the single quotes would be lost if the page were written from its
    // nodes alone.
    expect(pageText(copy).replace(/ data-lumivex-ele-id="[^"]*"/g, '')).toBe(html.replace('one', 'three'));
  });

  it('takes over what the server holds', () => {
    const refs: PageCopyRefs = {
      baseline: { current: 'old' },
      reloadPrompted: { current: 'new' },
      source: { current: null },
    };
    // The listener is registered without naming any refs, so it has to be stopped at the end of
    // the test.
    const changed = vi.fn();
    const stop = onSourceDocChanged(changed);
    adoptServerBytes(refs, '<p>one</p>', 'test');
    expect(pageText(refs.source.current!)).toBe('<p>one</p>');
    // Empty text leaves no copy at all, not an empty one. Listeners hear of that too, which makes
    // the second call.
    adoptServerBytes(refs, '', 'test');
    expect(refs).toEqual({
      baseline: { current: '' },
      reloadPrompted: { current: null },
      source: { current: null },
    });
    expect(changed).toHaveBeenCalledTimes(2);
    stop();
  });
});

describe('element ids', () => {
  // An id under the other attribute name counts like any id and stays under that name. Of several
  // holders of "a", the first keeps it. A second run must find nothing left to do.
  it('stay, and come to whoever has none or another’s', () => {
    const doc = parse(
      '<p data-veska-rune-ele-id="old">1</p><p data-lumivex-ele-id="a">2</p><p data-lumivex-ele-id="a">3</p><p data-lumivex-ele-id="a">4</p><p>5</p>',
    );
    expect(ensureElementIds(doc).addedCount).toBe(4);
    const ids = [...doc.querySelectorAll('p')].map(elementIdOf);
    expect(ids.slice(0, 2)).toEqual(['old', 'a']);
    expect(new Set(ids).size).toBe(5);
    expect(ensureElementIds(doc).addedCount).toBe(0);
    expect(parse(doc.body.innerHTML).querySelector('p')?.outerHTML).toBe(
      '<p data-veska-rune-ele-id="old">1</p>',
    );
  });

  // Ids follow from the place of an element, not from its words. In the last case the div holds
  // the id that the paragraph would get, and though it stands behind the paragraph, the paragraph
  // must take another.
  it('are the same on every reading, but never one that is taken', () => {
    const ids = (html: string) => [...construct(html).doc.querySelectorAll('p')].map(elementIdOf);
    const [first, second] = ids('<p>1</p><p>2</p>');
    expect(ids('<p>other</p><p>words</p>')).toEqual([first, second]);
    const [derived] = ids(`<p>1</p><div data-lumivex-ele-id="${first}"></div>`);
    expect(derived).not.toBe(first);
  });

  it('are only on the rows of big sheets', () => {
    // Each row has one cell, so the number is that of the rows too. The cells come with ids, so a
    // count of zero means that these were taken away.
    const sheet = (cells: number) =>
      `<section data-lx-sheet-tab><table data-lumivex-ele-id="t">${'<tr><td data-lumivex-ele-id="x"><b>1</b></td></tr>'.repeat(cells)}</table></section>`;
    const marked = (cells: number) => {
      // Finds only what is inside the table; the table's own id is looked at separately below. The
      // tbody is not in the markup, the parser adds it.
      const all = construct(sheet(cells)).doc.querySelectorAll('table [data-lumivex-ele-id]');
      return ['tbody', 'tr', 'td', 'b'].map((name) => [...all].filter((el) => el.localName === name).length);
    };
    expect(marked(MOST_IDENTIFIED_CELLS + 1)).toEqual([1, MOST_IDENTIFIED_CELLS + 1, 0, 0]);
    expect(marked(20)).toEqual([1, 20, 20, 20]);
    const big = construct(sheet(MOST_IDENTIFIED_CELLS + 1)).doc.querySelector('table')!;
    expect(elementIdOf(big)).toBe('t');
  });

  // What already has ids decides the limit. Rows and cells with ids stay small up to ten times
  // MOST_IDENTIFIED_CELLS, while cells without any are big at two rows. The last case has four
  // cells in a row, so MOST_IDENTIFIED_CELLS / 4 + 1 rows make four cells more than the constant,
  // and still it isn't big, although only one cell in four has an id.
  it.each([
    [' data-lumivex-ele-id="c"', 10 * MOST_IDENTIFIED_CELLS, false],
    [' data-lumivex-ele-id="c"', 10 * MOST_IDENTIFIED_CELLS + 1, true],
    [` data-lumivex-ele-id="c">1</td>${'<td data-lxp-padcol=""></td>'.repeat(25)}<td`, 1000, false],
    ['', 2, true],
    [' data-lumivex-ele-id="c">1</td><td></td><td></td><td', MOST_IDENTIFIED_CELLS / 4 + 1, false],
  ])('stay as they are while a sheet grows or shrinks (cells with "%s", %i rows)', (id, rows, isBig) => {
    // The string lands inside an open td tag, so it may close that cell, add others and leave a
    // new tag open for the rest of the row.
    const row = `<tr data-lumivex-ele-id="r"><td${id}>1</td></tr>`;
    const doc = parse(`<section data-lx-sheet-tab><table>${row.repeat(rows)}</table></section>`);
    expect(isBigSheetTable(doc.querySelector('table')!)).toBe(isBig);
  });

  it('don’t come to rows without them, of which thousands were pasted below a few others', () => {
    const rows = (name: string, count: number, id: string) =>
      Array.from({ length: count }, (_, at) => `<tr data-lumivex-ele-id="${name}${at}"><td${id}>1</td></tr>`);
    const table = [...rows('a', 60, ' data-lumivex-ele-id'), ...rows('b', 3000, '')].join('');
    // Gives each marked cell an id of its own, so that none is replaced as a double. The lookahead
    // matches only the attribute without a value, which leaves the rows' ids alone.
    const named = table.replace(/ data-lumivex-ele-id(?=>)/g, () => ` data-lumivex-ele-id="c${Math.random()}"`);
    const doc = parse(`<section data-lx-sheet-tab><table><tbody>${named}</tbody></table></section>`);
    ensureElementIds(doc);
    expect(doc.querySelectorAll('td[data-lumivex-ele-id]').length).toBe(60);
  });

  // The list inside the data-lxp-fit wrapper counts as a child of the body, which makes the next
  // one UL2. The b between the items doesn't count among the LI, so the last item is the third.
  it('follow from an element’s place among its kind, without what the runtime added', () => {
    const doc = parse(
      '<div data-veskarune-overlay="x"></div><div data-lxp-fit><ul><li>1</li><!-- --><li>2</li></ul></div><ul><li>1</li><b></b><li>2</li><li id="it">3</li></ul>',
    );
    const pathOf = pathOfFor(doc);
    expect(pathOf(doc.querySelector('#it')!)).toBe('BODY1/UL2/LI3');
    expect(pathOf(doc.documentElement)).toBe('');
  });
});

describe('what a page says', () => {
  // Marks of editing, overlays, scripts and the width of white space don't count. The last two
  // rows matter as much: patchFromText leaves the copy alone when two signatures are alike.
  it.each([
    ['<p>one  two</p>', '<p data-lumivex-ele-id="a" contenteditable="true" data-lxp-x="1">one\n two</p>', true],
    [
      '<p class="editing-active">one</p>',
      '<p>one</p><script>x</script><i data-veskarune-overlay="y">z</i>',
      true,
    ],
    ['<p>one</p>', '<p>One</p>', false],
    ['<p>one</p>', '<p class="a">one</p>', false],
  ])('%s and %s are alike: %s', (a, b, alike) => {
    expect(authoredBodySignature(parse(a).body) === authoredBodySignature(parse(b).body)).toBe(alike);
  });

  // The answer tells whether the title changed: not for a blank one, nor for the same one again. A
  // plain search for a title element would find the one in the drawing.
  it('names itself in the head, not in a drawing', () => {
    const doc = parse('<svg><title>Drawing</title></svg>');
    expect(setSourceTitle(doc, '  ')).toBe(false);
    expect(setSourceTitle(doc, ' Plan ')).toBe(true);
    expect(setSourceTitle(doc, 'Plan')).toBe(false);
    expect(doc.head.innerHTML).toBe('<title>Plan</title>');
    expect(doc.querySelector('svg title')?.textContent).toBe('Drawing');
  });

  it('starts its forms exactly once', () => {
    const form = '<form data-lx-reactive-form="1"><input data-lx-model="a"></form>';
    const ensured = '<script data-lx-ensured-boot="">LXReactiveRuntime.boot({});</script>';
    // The entries are worked out from left to right, so the scripts are counted between the two
    // calls. The second call must find nothing more to do.
    const settled = (html: string) => {
      const doc = parse(html);
      return [
        reconcileEnsuredBoot(doc),
        doc.body.innerHTML.split(ensured).length - 1,
        reconcileEnsuredBoot(doc),
      ];
    };
    expect(settled(form)).toEqual(['added', 1, 'unchanged']);
    // Of two such scripts one is dropped, though the answer is "unchanged".
    expect(settled(form + ensured + ensured)).toEqual(['unchanged', 1, 'unchanged']);
    // The page's own call to boot wins, even when written with spaces, and the added script goes.
    expect(settled(`${form}<script>LXReactiveRuntime . boot ({a: 1})</script>${ensured}`)).toEqual([
      'removed',
      0,
      'unchanged',
    ]);
    expect(settled(`<p>no form</p>${ensured}`)).toEqual(['removed', 0, 'unchanged']);
    expect(settled('<input data-lx-model="a">')).toEqual(['unchanged', 0, 'unchanged']);
  });

  it('puts a played object back where it is now', () => {
    const doc = parse('<div data-lumivex-ele-id="g" style="left:5%" class="won">9</div>');
    const was = parse('<div data-lumivex-ele-id="g" style="left:1%" title="t"><b>0</b></div>').body
      .firstElementChild!;
    expect(
      restorePlayObjects(doc, [
        ['g', was],
        ['gone', was],
      ]),
    ).toBe(1);
    // The style is that of now, while title and content come from the snapshot and the class,
    // which it lacks, is gone. Placement is set last, hence the style behind the title. The id
    // "gone" has no holder and isn't counted.
    expect(doc.body.innerHTML).toBe('<div data-lumivex-ele-id="g" title="t" style="left:5%"><b>0</b></div>');
  });
});

describe('a part of a drawing whose tag ends itself', () => {
  // Values without quotes show which tags were left as written. The blank before some slashes is
  // needed, or the slash would become part of the value.
  const DRAWING =
    '<svg viewBox="0 0 9 9"><g fill=red><path d="M0 0"/><circle r=1 /></g></svg><math><mspace width=1em /></math>';
  const unmarked = (text: string) => text.replace(/ data-lumivex-ele-id="[^"]*"/g, '');
  // If a rewritten tag lost its slash, the element would stay open and swallow what follows. Only
  // the path that gets content gives up the slash for an end tag.
  it.each<[string, (doc: Document) => void, string]>([
    [
      'is changed',
      (doc) => doc.querySelector('path')!.setAttribute('d', 'M1 1'),
      DRAWING.replace('M0 0', 'M1 1'),
    ],
    [
      'gets an attribute with capitals',
      (doc) => doc.querySelector('circle')!.setAttribute('pathLength', '5'),
      DRAWING.replace('r=1', 'r=1 pathLength="5"'),
    ],
    [
      'gets something inside',
      (doc) => doc.querySelector('path')!.append('x'),
      DRAWING.replace('"M0 0"/>', '"M0 0">x</path>'),
    ],
    [
      'stands in a drawing that is changed',
      (doc) => doc.querySelector('svg')!.setAttribute('viewBox', '1 1 2 2'),
      DRAWING.replace('0 0 9 9', '1 1 2 2'),
    ],
    [
      'belongs to a formula',
      (doc) => doc.querySelector('mspace')!.setAttribute('width', '2em'),
      DRAWING.replace('width=1em', 'width="2em"'),
    ],
  ])('%s, and what follows it stays beside it', (_, change, written) => {
    const page = construct(
      `<!doctype html><html><head><title>Map</title></head><body>${DRAWING}</body></html>`,
    );
    beforeChange(page.doc);
    change(page.doc);
    expect(unmarked(pageText(page))).toContain(`<body>${written}</body>`);
  });
});
