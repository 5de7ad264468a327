import { beforeAll, describe, expect, it } from 'vitest';
import type { ContentReport } from '#shared/frame/content-report.ts';
import type { EditOp } from '#shared/page/edit-operation.ts';
import { recolour } from '#shared/page/hue-rotation.ts';
import { FrameDocSeq } from '../editor/frame/document-sequence.ts';
import { applyOp, applyOpIndexed } from './apply-operation.ts';
import { landColours } from './deck-recolour.ts';
import { idIndex } from './id-index.ts';
import {
  type FrameSide,
  followColours,
  landContentReport,
  landOperation,
  loadForDrawn,
} from './land-frame-report.ts';
import { reconcileBodyChildrenFrom } from './reconcile-body.ts';
import { createRemoteSheetCells } from './remote-sheet-cells.ts';
import { applyElementReplace, idFromOuterHTML } from './replace-element.ts';
import { applySheetCellOps } from './sheet-cells.ts';
import { construct, type SourceDocument } from './source-document.ts';
import { removeOne, restoreOne } from './structure-steps.ts';
import { UnseenCells } from './unseen-cells.ts';
import { pageText } from './write-page.ts';

// The arrow hands back what the call returns, so if that is a promise, Vitest waits for it before
// the first test.
beforeAll(() => loadForDrawn(true));

/** In these tests `#a` in a tag is the element id "a". */
const marked = (html: string) => html.replace(/ #(\w+)(?=[ >])/g, ' data-lumivex-ele-id="$1"');
/**
 * The way back from `marked`. That one wants a space before the "#" and a space or ">" behind the
 * id, so a colour such as `color:#cc3333` in a style is not taken for an id.
 */
const short = (html: string) => html.replace(/ data-lumivex-ele-id="(\w+)"/g, ' #$1');

const copyOf = (html: string): SourceDocument => construct(marked(html));
const textOf = (copy: SourceDocument) => short(pageText(copy));

/**
 * Strings among the fields are taken for markup and get their ids spelled out. Numbers, null and
 * objects such as `collab` go through as they are, so markup inside an object has to be marked by
 * the caller.
 */
function op(type: string, elementId: string, fields: Record<string, unknown>): EditOp {
  const html = Object.entries(fields).map(([name, value]) => [
    name,
    typeof value === 'string' ? marked(value) : value,
  ]);
  return { type, elementId, timestamp: 1, ...Object.fromEntries(html) } as EditOp;
}

describe('an operation on the copy', () => {
  // The line break between the two elements and the loose word before the inner one are there to
  // be kept: each expected text repeats them wherever the operation doesn't concern them.
  const page = '<p #a>one</p>\n<div #b style="color: red; --gap: 2px">two <b #c>three</b></div>';

  // An empty value means different things here. For `styleChange` it takes the property out of the
  // style, for `attributeChange` it leaves an attribute with nothing in it, and only null removes
  // that attribute. A property may come in the spelling of scripts: `zIndex` is written as
  // `z-index`.
  it.each([
    [
      'textEdit',
      'a',
      { newOuterHTML: '<p #a>ONE</p>' },
      '<p #a>ONE</p>\n<div #b style="color: red; --gap: 2px">two <b #c>three</b></div>',
    ],
    [
      'elementReplace',
      'a',
      { newOuterHTML: '<h1 #a>one</h1>' },
      '<h1 #a>one</h1>\n<div #b style="color: red; --gap: 2px">two <b #c>three</b></div>',
    ],
    ['formatChange', 'b', { newInnerHTML: '' }, '<p #a>one</p>\n<div #b style="color: red; --gap: 2px"></div>'],
    [
      'elementReorder',
      'b',
      { newInnerHTML: '<b #c>three</b> two' },
      '<p #a>one</p>\n<div #b style="color: red; --gap: 2px"><b #c>three</b> two</div>',
    ],
    [
      'setText',
      'c',
      { newText: '1 < 2' },
      '<p #a>one</p>\n<div #b style="color: red; --gap: 2px">two <b #c>1 &lt; 2</b></div>',
    ],
    [
      'styleChange',
      'b',
      { property: '--gap', newValue: '' },
      '<p #a>one</p>\n<div #b style="color: red">two <b #c>three</b></div>',
    ],
    [
      'styleChange',
      'a',
      { property: 'zIndex', newValue: '3' },
      '<p #a style="z-index:3">one</p>\n<div #b style="color: red; --gap: 2px">two <b #c>three</b></div>',
    ],
    [
      'attributeChange',
      'b',
      { attribute: 'style', newValue: null },
      '<p #a>one</p>\n<div #b>two <b #c>three</b></div>',
    ],
    [
      'attributeChange',
      'a',
      { attribute: 'hidden', newValue: '' },
      '<p #a hidden="">one</p>\n<div #b style="color: red; --gap: 2px">two <b #c>three</b></div>',
    ],
    // Fields that are missing change nothing.
    ['styleChange', 'a', { property: 'color', newValue: null }, page],
    ['textEdit', 'a', {}, page],
  ])('%s of %s: %j', (type, id, fields, after) => {
    const copy = copyOf(page);
    // Applied is the answer even in the last two rows, where a field is missing or null and the
    // text stays as it was. The answer alone doesn't tell that something changed, which is why the
    // text is compared as well.
    expect(applyOp(copy.doc, op(type, id, fields))).toEqual({ applied: true });
    expect(textOf(copy)).toBe(after);
  });

  it('is refused where its id does not name one element', () => {
    const edit = op('textEdit', 'a', { newOuterHTML: '<p #a>x</p>' });
    const twice = copyOf('<p #b>one</p><p #c>two</p>');
    for (const p of twice.doc.querySelectorAll('p')) p.setAttribute('data-veskarune-id', 'a');
    expect(applyOp(twice.doc, edit)).toEqual({ applied: false, reason: 'ambiguous' });
    expect(applyOpIndexed(twice.doc, edit, idIndex(twice.doc))).toEqual({
      applied: false,
      reason: 'ambiguous',
    });
    const once = copyOf('<p #a>one</p>');
    expect(applyOp(once.doc, edit, twice.doc)).toEqual({ applied: false, reason: 'generated-node' });
    // The same edit with the same third argument as in the refusal above. Handing over the element
    // itself as the fourth argument is what lets it through.
    expect(applyOp(once.doc, edit, twice.doc, once.doc.querySelector('p')).applied).toBe(true);
    expect(applyOp(once.doc, { ...edit, elementId: undefined })).toEqual({
      applied: false,
      reason: 'not-found',
    });
    // applyOp has no case for an insertion and says so, although the id names an element that is
    // there. Insertions go through landOperation, as the tests of the frame's reports show.
    expect(applyOp(once.doc, op('elementInsert', 'a', {}))).toEqual({
      applied: false,
      reason: 'unhandled-type',
    });
  });

  it('reads a paragraph that holds a division as one element, however often it is typed in', () => {
    const copy = copyOf('<p #a>one</p><p #b>two</p>');
    // An HTML parser closes an open paragraph at a `<div>`, so read plainly this markup would
    // become a paragraph, a division, loose words and one more empty paragraph. If only the first
    // of these took the place of the old element, the rest would pile up behind it with each
    // letter. After three rounds there must still be one division and one "after".
    for (const word of ['o', 'on', 'one']) {
      const newOuterHTML = `<p #a>${word}<div #d>inner</div>after</p>`;
      applyOp(copy.doc, op('textEdit', 'a', { newOuterHTML }));
    }
    expect(textOf(copy)).toBe('<p #a>one<div #d>inner</div>after</p><p #b>two</p>');
  });

  it('takes over a whole body without a second head', () => {
    const copy = copyOf(
      '<!doctype html><html><head><title>t</title></head><body #a><p #b>one</p></body></html>',
    );
    // Markup that begins with a body can't be read inside some other element, where the parser
    // drops the tag, and read as a document it gets a head of its own. The class has to arrive,
    // and the head with the title has to stay the only one.
    const newOuterHTML = '<body #a class="x"><p #b>ONE</p></body>';
    applyOp(copy.doc, op('elementReplace', 'a', { newOuterHTML }));
    expect(textOf(copy)).toBe(
      '<!doctype html><html><head><title>t</title></head><body #a class="x"><p #b>ONE</p></body></html>',
    );
  });

  it('leaves the spelling of everything else alone', () => {
    // Every habit in here is lost when a browser writes the page out: the capital tag name, the
    // single quotes, the named entity, the list item that is never closed and the line ends of two
    // characters.
    const written = (word: string) =>
      `<!DOCTYPE html>\r\n<TITLE>a &amp; b</TITLE>\r\n<ul class='x' #u>\r\n<li #a>one &mdash; 1\r\n<li #b>${word}</li>\r\n</ul>\r\n<!-- end -->\r\n`;
    const copy = copyOf(written('two'));
    // The whole list is reported, as browsers write it.
    const newOuterHTML = '<ul class="x" #u>\n<li #a>one — 1\n</li><li #b>2</li>\n</ul>';
    // The replacement names the whole list, but against the copy only the word in the second item
    // is different. The expected text is the same source with "2" for "two", so the list may not
    // simply be swapped for what the browser wrote.
    applyOp(copy.doc, op('elementReplace', 'u', { newOuterHTML }));
    expect(textOf(copy)).toBe(written('2'));
  });
});

describe('an element that is new to the copy', () => {
  const land = (before: string, live: string, id: string, outer: string) => {
    const copy = copyOf(before);
    const page = marked(live);
    // A function and not a document: the live page is parsed only when applyElementReplace asks
    // for it.
    const origin = () => new DOMParser().parseFromString(page, 'text/html');
    const result = applyElementReplace(copy.doc, page, origin, id, marked(outer));
    // One string for both outcomes, so that a row of the tables below can expect either the new
    // text or the reason for a refusal.
    return result.applied ? textOf(copy) : result.reason;
  };

  it.each([
    // Right after the neighbour that both know; before it when only a later one is known.
    [
      '<ul #u><li #a>1</li><li #c>3</li></ul>',
      '<ul #u><li #a>1</li><li #b>2</li><li #c>3</li></ul>',
      '<ul #u><li #a>1</li><li #b>2</li><li #c>3</li></ul>',
    ],
    [
      '<ul #u><li #c>3</li></ul>',
      '<ul #u><li #b>2</li><li #c>3</li></ul>',
      '<ul #u><li #b>2</li><li #c>3</li></ul>',
    ],
    // No neighbour is known, or the words around it differ: the parent comes as it is live.
    [
      '<ul #u><li #x>9</li></ul>',
      '<ul #u><li #a>1</li><li #b>2</li></ul>',
      '<ul #u><li #a>1</li><li #b>2</li></ul>',
    ],
    [
      '<ul #u><li #a>old</li></ul>',
      '<ul #u><li #a>new</li><li #b>2</li></ul>',
      '<ul #u><li #a>new</li><li #b>2</li></ul>',
    ],
    ['<ul #u><li #x>9</li></ul>', '<ul #u><li #a>1</li></ul><ol #u><li #b>2</li></ol>', 'generated-node'],
    ['<ul #u></ul>', '<ul><li #b>2</li></ul>', 'not-found'],
    ['<ul #u></ul>', '<ul #u><li #b>2</li><li #b>2</li></ul>', 'generated-node'],
  ])('%s ← %s', (before, live, after) => {
    // The reported item is the same in each row, and only its surroundings differ. The last three
    // are refusals: two live elements share the parent's id, the parent has no id at all, or the
    // item itself is there twice.
    expect(land(before, live, 'b', '<li #b>2</li>')).toBe(after);
  });

  it.each([
    ['<p #p>x <img #i src="1"> y</p>', '<p #p>x <img #b src="2"> y</p>', '<p #p>x <img #b src="2"> y</p>'],
    [
      '<p #p><img #i><img src="1"></p>',
      '<p #p><img><img #b src="2"></p>',
      '<p #p><img #i><img src="2" #b></p>',
    ],
    // It stands beside one that both know.
    [
      '<p #p><img #i src="1"></p>',
      '<p #p><img #i src="1"><img #b src="2"></p>',
      '<p #p><img #i src="1"><img #b src="2"></p>',
    ],
  ])('a picture that had no id in the live page is changed, not doubled: %s ← %s', (before, live, after) => {
    // The second row shows that the picture is changed where it stands. The author's tag has `src`
    // first, and the result is `<img src="2" #b>` with the id behind it, while the reported markup
    // has the id in front. The picture before it keeps its own id, though the live page shows it
    // without one.
    expect(land(before, live, 'b', '<img #b src="2">')).toBe(after);
  });

  it.each([
    ['<p #a>x</p>', 'a'],
    ['  <p data-veskarune-id="old">x</p>', 'old'],
    ['<p #a>x</p><p #b>y</p>', null],
    ['words', null],
    ['<body #a><p #b>x</p></body>', null],
    ['<!doctype html><p #a>x</p>', null],
  ])('the id of %s is %s', (html, id) => {
    // An id is given only for markup that is one element. Two siblings, bare words, a body or a
    // leading doctype give null, even where an element with an id is in there.
    expect(idFromOuterHTML(marked(html))).toBe(id);
  });
});

describe('steps that take elements out and put them back', () => {
  // A small script of steps: "-a" takes out the element a and "+a" puts it back, in the order
  // written. The answers come back as a list, one for each step.
  const play = (doc: Document, text: string) =>
    text.split(' ').map((step) => (step[0] === '-' ? removeOne : restoreOne)(doc, step.slice(1)));
  // The line breaks between the items are nodes of their own. They show whether an item returns to
  // its exact place or merely to the right order.
  const list = '<ul #u>\n<li #a>1</li>\n<li #b>2</li>\n<li #c>3</li>\n</ul>';

  it.each([
    ['-a -b +b +a', 'changed', list],
    ['-b -a +b +a', 'changed', list],
    ['-x', false, list],
    ['+b', 'noop', list],
    ['-c', 'changed', '<ul #u>\n<li #a>1</li>\n<li #b>2</li>\n\n</ul>'],
  ])('%s', (text, answer, after) => {
    const copy = copyOf(list);
    // Only the last answer counts. For "+b" it is "noop", as b never left, and for an id the copy
    // doesn't have it is false.
    expect(play(copy.doc, text).at(-1)).toBe(answer);
    // A removed item leaves the white space on both sides behind, so after "-c" two line breaks
    // stand in a row. Since they stay, putting the item back gives the very same text, in
    // whichever order two neighbours went.
    expect(textOf(copy)).toBe(after);
  });

  it('finds the place again after its neighbours have gone, but not in another copy', () => {
    const copy = copyOf('<ul #u><li #a>1</li><li #b>2</li><li #c>3</li><li #d>4</li></ul>');
    play(copy.doc, '-c');
    // Between the two steps the list gets new content: a and d are gone and e has come. Of the
    // neighbours c once had, only b is left, and c returns right behind it, before e.
    applyOp(copy.doc, op('formatChange', 'u', { newInnerHTML: '<li #b>2</li><li #e>5</li>' }));
    expect(play(copy.doc, '+c')).toEqual(['changed']);
    expect(textOf(copy)).toBe('<ul #u><li #b>2</li><li #c>3</li><li #e>5</li></ul>');
    // The place is remembered for one document. Another copy with a list of the same id knows
    // nothing of c and answers false.
    expect(play(copyOf('<ul #u></ul>').doc, '+c')).toEqual([false]);
  });

  it('gives a video its subtitles back', async () => {
    const film = '<video #v><source src="a.mp4"><track src="en.vtt"><track src="de.vtt"></video>';
    const copy = copyOf(`<p #p>x</p>${film}`);
    play(copy.doc, '-v');
    // A turn of the event loop goes by with the video outside the page, so callbacks that were
    // waiting for the end of the current script have run before it is put back.
    await new Promise((later) => setTimeout(later));
    play(copy.doc, '+v');
    // Further attributes on the inner tags are let pass. What has to hold is that the source comes
    // first, that both tracks follow in their old order, and that nothing stands behind the video.
    expect(textOf(copy)).toMatch(/<source[^>]*><track src="en.vtt"[^>]*><track src="de.vtt"[^>]*><\/video>$/);
  });
});

describe('what the frame reports', () => {
  // Stands in for the frame, with a real sequence and an empty set of unplaced edits. Each test
  // makes its own, since all three parts change while reports land.
  function frameOf(): FrameSide & { asked: number } {
    return {
      sequence: new FrameDocSeq(),
      unplaced: new Set(),
      asked: 0,
      // Counted through `this`: where a test spreads this object into a larger one, the count goes
      // up on the new object and not on the one it was made from.
      readPage() {
        this.asked++;
      },
    };
  }
  const page = '<section #s>\n<p #a>one</p>\n<p #b>two</p>\n</section>';
  const TURN = { centre: 25, delta: 120, width: 50 };

  it('takes a paragraph out and puts it back to the very place', () => {
    const copy = copyOf(page);
    const frame = frameOf();
    expect(
      landOperation(
        copy,
        op('elementDelete', 's', { childIndex: 0, deletedOuterHTML: '<p #a>one</p>' }),
        frame,
      ),
    ).toBe(true);
    // The paragraph goes and the line breaks around it stay, which leaves an empty line. The
    // insertion below needs them to restore the text to the letter.
    expect(textOf(copy)).toBe('<section #s>\n\n<p #b>two</p>\n</section>');
    const insert = op('elementInsert', 's', { childIndex: 0, insertedOuterHTML: '<p #a>one</p>' });
    expect(landOperation(copy, insert, frame)).toBe(true);
    // The same insertion once more finds the paragraph already there. It answers false and must
    // not make a second one, which the comparison after it confirms.
    expect(landOperation(copy, insert, frame)).toBe(false);
    expect(textOf(copy)).toBe(page);
  });

  it('puts a paragraph back without what a script had drawn in it, and with what was written since', () => {
    const copy = copyOf(page);
    const frame = frameOf();
    const shown = '<p #a class="seen"><i>1</i> one</p>';
    const land = (back: string) => {
      // What stands beside it is told only as an empty `<i>` with the id of the second paragraph.
      // The file keeps its own paragraph with "two" in it, since this element is the same before
      // and after each step and so is no part of the edit.
      const beside = '\n<i #b></i>\n';
      const [there, gone] = [`\n${shown}${beside}`, `\n${beside}`];
      landOperation(copy, op('elementReorder', 's', { newInnerHTML: gone, shownBefore: there }), frame);
      // The second step starts from what the first one left, so its `shownBefore` is the markup
      // without the paragraph. Only the two together say that something came back and where.
      const now = { newInnerHTML: `\n${back}${beside}`, shownBefore: gone };
      landOperation(copy, op('elementReorder', 's', now), frame);
    };
    // Returned just as the page showed it, the paragraph lands as the author had it, without the
    // class and the drawn number. Returned with other words, as in the second call, it brings
    // those words along.
    land(shown);
    expect(textOf(copy)).toBe(page);
    land('<p #a>one more</p>');
    expect(textOf(copy)).toBe(page.replace('one', 'one more'));
  });

  it.each([
    ['joined', '<p #a><i #x>1</i> one<i #y>2</i> two</p>'],
    ['deleted', '<p #a><i #x>1</i> one</p>'],
  ])(
    'gives back what the author had before a line was %s, without the numbers that a script draws',
    (_, left) => {
      // The file has an empty element k where the page shows 9. A way back that took its content
      // from the page would write that 9 into the file, so the author's markup from before the
      // step has to be remembered.
      const copy = copyOf(page.replace('two', 'two <b #k></b>'));
      const [frame, before] = [frameOf(), textOf(copy)];
      const apart = '\n<p #a><i #x>1</i> one</p>\n<p #b><i #y>2</i> two <b #k>9</b></p>\n';
      const land = (shownBefore: string, newInnerHTML: string) =>
        landOperation(copy, op('formatChange', 's', { newInnerHTML, shownBefore }), frame);
      land(apart, `\n${left}\n\n`);
      // Checked to differ from the start, as otherwise the round trips below would also pass if no
      // step landed at all.
      const after = textOf(copy);
      expect(after).not.toBe(before);
      // Each way back is itself a step from which the next one must start. The second round shows
      // that returning doesn't use up or spoil what is remembered, and that the step forward gives
      // the same text again.
      for (let times = 0; times < 2; times++) {
        land(`\n${left}\n\n`, apart);
        expect(textOf(copy)).toBe(before);
        land(apart, `\n${left}\n\n`);
        expect(textOf(copy)).toBe(after);
      }
    },
  );

  it.each([
    ['what a script has drawn', 'z', '<p #z>drawn</p>', '<p #z>X</p>', true],
    ['a paragraph of the file', 'a', '<p #a>one</p>', '<p #a>X</p>', false],
    ['a paragraph of a page whose scripts draw nothing', 'z', undefined, '<p #z>X</p>', false],
    ['a clock for which the file has a place', 'k', '<p #k>12:00</p>', '<p #k>12:00X</p>', true],
    ['such a clock with hands', 'k', '<p #k><i>12:00</i></p>', '<p #k><i>12X:00</i></p>', true],
    ['one in a line', 'l', '<p #l>At <b #m>12:00</b></p>', '<p #l>At <b #m>12X:00</b></p>', true],
    ['the words beside it', 'l', '<p #l>At <b #m>12:00</b></p>', '<p #l>At X<b #m>12:00</b></p>', false],
    ['an empty line with a mark of the script', 'k', '<p #k><i>#</i></p>', '<p #k>X<i>#</i></p>', false],
    ['an empty line', 'k', '<p #k></p>', '<p #k>X</p>', false],
  ])('tells whoever types in it of %s', (_, id, before, now, isTold) => {
    // Two more paragraphs for the rows about clocks: k is empty in the file, and l has an empty
    // element m behind its own word "At". Text that the page shows in k or m is therefore drawn by
    // a script, while "At" belongs to the author.
    const copy = copyOf(page.replace('</section>', '<p #k></p><p #l>At <b #m></b></p></section>'));
    let count = 0;
    const frame = { ...frameOf(), typedInDrawn: () => count++ };
    // Without a `before` this is undefined, and spreading that adds no field. The operation then
    // carries no `shownBefore`, as in the third row, and nobody is told.
    const shownBefore = before && { shownBefore: marked(before) };
    landOperation(copy, op('textEdit', id, { newOuterHTML: marked(now), ...shownBefore }), frame);
    // Only whether the person is told matters here, not how often. What decides is where the
    // letter went: inside "12:00" it is in drawn text, but in "At X" or in front of the script's
    // mark it is in the author's line.
    expect(count > 0).toBe(isTold);
  });

  describe('by a frame that has not heard yet what others have typed into a sheet', () => {
    // One table with a single row r. Further rows come in through `more`, and attributes of the
    // table itself through `mark`.
    const sheet = (cells: string, more = '', mark = '') =>
      `<table #t${mark}><tbody #g><tr #r>${cells}</tr>${more}</tbody></table>`;
    const [old, theirs, mine] = ['old', 'theirs', 'mine'].map((text) => `<td #x>${text}</td>`) as [
      string,
      string,
      string,
    ];
    const row = '<tr #n><td>new</td></tr>';
    const sum = (formula: string, result: number) => `<td #x data-lx-grid-formula="${formula}">${result}</td>`;
    // A change of the one cell as a collaborator's copy would send it. The row is named by its id
    // as well as by its number.
    const cell = (html: string) => ({ cells: [{ r: 0, c: 0, rowId: 'r', html: marked(html) }] });
    const start = sheet(old);

    // Two rows turn on the order of events. If the cell was changed and changed back, a first
    // report of "old" is no edit, but a later "mine" is. If the person wrote "mine" and then "old"
    // again, that last "old" is meant, and it wins over "theirs" although the frame first showed
    // the same. For formulas a new result alone is no edit: `=A2` going from 1 to 3 doesn't undo
    // the collaborator's `=A3`.
    it.each([
      ['the cell as it was', start, [cell(theirs)], [start, start], sheet(theirs)],
      ['it as it was before two changes', start, [cell(mine), cell(theirs)], [start], sheet(theirs)],
      ['it as it is again', start, [cell(theirs), cell(old)], [start, sheet(mine)], sheet(mine)],
      ['what the person has written there', start, [cell(theirs)], [sheet(mine), start], start],
      [
        'another total',
        sheet(sum('=A2', 1)),
        [cell(sum('=A3', 2))],
        [sheet(sum('=A2', 3))],
        sheet(sum('=A3', 2)),
      ],
      [
        'the sheet without a new row and a mark',
        start,
        [{ tail: { from: 1, gone: 0, html: marked(row) }, tableAttrs: [{ name: 'data-lx-grid', value: '' }] }],
        [start],
        sheet(old, row, ' data-lx-grid=""'),
      ],
      [
        'a row that is gone',
        sheet(old, row),
        [{ tail: { from: 1, gone: 1, html: '' } }],
        [sheet(old, row)],
        start,
      ],
    ])('%s', (_, before, told, reported, after) => {
      const copy = copyOf(before);
      const frame = { ...frameOf(), unseen: new UnseenCells() };
      // `seen` says how many of the changes the frame had taken in when it wrote the report. With
      // 0 it knew none of them, so a cell that still has its old content is not an edit. With
      // `told.length` it knew them all.
      const report = (newOuterHTML: string, seen: number) =>
        landOperation(copy, op('elementReplace', 't', { newOuterHTML, collab: { frame: 'f', seen } }), frame);
      for (const change of told) {
        const all = { tableId: 't', ...change };
        const { seq } = frame.sequence.nextCells();
        // The change is handed over as a function and not made beforehand, so writing the cells
        // and noting them as unseen are one call, under the number that the sequence has just
        // given out.
        frame.unseen.note(copy.doc, all, seq, () => applySheetCellOps(copy.doc, all));
      }
      for (const table of reported) report(table, 0);
      expect(textOf(copy)).toBe(after);
      // From now on, whatever it tells is the person's doing.
      report(before, told.length);
      expect(textOf(copy)).toBe(before);
    });

    it('a long sheet with another column', () => {
      const copy = copyOf(sheet('<td>Bread</td><td></td>'));
      // There, cells have none.
      for (const td of copy.doc.querySelectorAll('td')) td.removeAttribute('data-lumivex-ele-id');
      const frame = { ...frameOf(), unseen: new UnseenCells() };
      // The collaborator wrote into the second cell of a row that had two, which is what `inRow`
      // records. Without ids on the cells, position is all there is to find it again.
      const change = { tableId: 't', cells: [{ r: 0, c: 1, rowId: 'r', inRow: 2, html: '<td>theirs</td>' }] };
      frame.unseen.note(copy.doc, change, 1, () => applySheetCellOps(copy.doc, change));
      const widened = {
        newOuterHTML: sheet('<td></td><td>Bread</td><td></td>'),
        collab: { frame: 'f', seen: 0 },
      };
      landOperation(copy, op('elementReplace', 't', widened), frame);
      // The person put a new column in front, so the cell with index 1 of two is now the one with
      // index 2 of three. The collaborator's text has to move along with it, and not land on
      // "Bread".
      expect(textOf(copy)).toBe(sheet('<td></td><td>Bread</td><td>theirs</td>'));
    });

    it('that the sheet is deleted', () => {
      const copy = copyOf(`<div #d>${start}</div>`);
      const frame = { ...frameOf(), unseen: new UnseenCells() };
      const tail = { from: 1, gone: 0, html: marked(row) };
      const change = { tableId: 't', tail, tableAttrs: [{ name: 'data-lx-grid', value: '' }] };
      frame.unseen.note(copy.doc, change, 1, () => applySheetCellOps(copy.doc, change));
      // The frame describes the sheet as it last saw it, without the new row and the new
      // attribute. The markup therefore doesn't match the copy, and the sheet has to go all the
      // same, with the row that the person never saw.
      const deleted = { childIndex: 0, deletedOuterHTML: start, collab: { frame: 'f', seen: 0 } };
      expect(landOperation(copy, op('elementDelete', 'd', deleted), frame)).toBe(true);
      expect(textOf(copy)).toBe('<div #d></div>');
    });
  });

  it('takes over the edit, not what scripts have drawn around it', () => {
    const copy = copyOf(page);
    const frame = frameOf();
    const drawn = '<p #x>drawn</p>\n<p #y>drawn</p>\n';
    const list = `\n${drawn}<p #a class="seen">one</p>\n<p #b>two</p>\n`;
    // The new paragraph c is put directly behind a, before the line break. Everything else, the
    // drawn paragraphs and the drawn class included, is the same in both versions.
    const added = list.replace('</p>\n<p #b', '</p><p #c></p>\n<p #b');
    landOperation(copy, op('elementReorder', 's', { newInnerHTML: added, shownBefore: list }), frame);
    const html = marked(`<section #s>${added}</section>`);
    // The whole section is reported as well, with all that was drawn in it. The copy has c
    // already, so this report must add nothing.
    landContentReport(copy, { selector: 'section', html }, frame);
    expect(textOf(copy)).toBe(page.replace('one</p>', 'one</p><p #c></p>'));
    const [before, behind] = ['<i #x></i><i #y></i><i #a></i>', '<i #c></i><i #b></i>'];
    // Told with bare tags this time: the two versions differ in d alone. In the file d goes right
    // behind a, whose live neighbours x and y the file doesn't have.
    const insert = { newInnerHTML: `${before}<p #d>new</p>${behind}`, shownBefore: before + behind };
    landOperation(copy, op('elementReorder', 's', insert), frame);
    expect(textOf(copy)).toBe(page.replace('one</p>', 'one</p><p #d>new</p><p #c></p>'));
  });

  it.each([
    ['has put a card around it', 'card'],
    ['has moved it', 'k'],
  ])('puts a new line behind the one before it, also where a script %s', (_, parent) => {
    const copy = copyOf('<section #s><p #a>one</p>\n<p #b>two</p></section><aside #k></aside>');
    const [frame, before] = [frameOf(), textOf(copy)];
    // The operation names the element around the line in the live page. In the copy that is either
    // missing or an empty `<aside>` elsewhere, so the place is found by the paragraph a and not by
    // the named parent.
    const insert = { newInnerHTML: '<i #a></i><p #d>new</p>', shownBefore: '<i #a></i>' };
    landOperation(copy, op('elementReorder', parent, insert), frame);
    // The whole page is not asked for, and the new line stands between a and the line break behind
    // it. In the second row the empty `<aside>` has to stay empty.
    expect([frame.asked, textOf(copy)]).toEqual([0, before.replace('\n<p #b>', '<p #d>new</p>\n<p #b>')]);
  });

  it.each([
    ['has drawn', '', '<p #d>drawn</p>'],
    ['has taken away', '<p #d>gone</p>', ''],
  ])('deletes what the person has deleted, and not what a script %s beside it', (_, taken, drawn) => {
    const copy = copyOf(`<section #s><p #a>one two</p>\n<p #b>three</p>${taken}</section>`);
    const frame = frameOf();
    // What a script drew stands in both versions, so it is no part of the edit. What a script took
    // away is in neither, so its absence doesn't mean that the person deleted it.
    const shownBefore = `<p #a>one two</p><p #b>three</p>\n${drawn}`;
    landOperation(copy, op('formatChange', 's', { newInnerHTML: `<p #a>one</p>${drawn}`, shownBefore }), frame);
    // The person shortened the first paragraph and deleted the second, and the line break between
    // them goes too. The paragraph d stays in the file where the author had it, and stays out
    // where only a script drew it.
    expect([frame.asked, textOf(copy)]).toEqual([0, `<section #s><p #a>one</p>${taken}</section>`]);
  });

  it('asks for the whole page once when an edit finds no place, and then has it', () => {
    const copy = copyOf(page);
    const frame = frameOf();
    // Three edits as from someone typing, each for an element that the copy doesn't have. The page
    // is asked for at the first and not again, or each letter would send for it anew.
    for (const word of ['n', 'ne', 'new'])
      landOperation(copy, op('textEdit', 'c', { newOuterHTML: `<p #c>${word}</p>` }), frame);
    expect(frame.asked).toBe(1);
    const html = marked('<body><section #s>\n<p #a>one</p>\n<p #c>new</p>\n<p #b>two</p>\n</section></body>');
    expect(landContentReport(copy, { selector: 'body', html }, frame)).toBe(true);
    expect(textOf(copy)).toBe('<section #s>\n<p #a>one</p>\n<p #c>new</p>\n<p #b>two</p>\n</section>');
  });

  it('is the edit alone, and not how far the person has come in a game beside it', () => {
    // The same page at different scores. In the live page the game stands at 3 points and in the
    // file at 0, and `more` is the place for a paragraph in front of it.
    const game = (points: number, more = '') =>
      `<section #s><p #a>one</p>${more}<div data-lx-stage #g>${points} points</div></section>`;
    const copy = copyOf(game(0));
    const frame = frameOf();
    const added = '<p #c>new</p>';
    landOperation(copy, op('textEdit', 'c', { newOuterHTML: added }), frame);
    landContentReport(copy, { selector: 'body', html: marked(`<body>${game(3, added)}</body>`) }, frame);
    // The whole page was needed to find a place for c, and it has the score of 3 in it. The file
    // takes the paragraph and keeps its 0 points.
    expect(textOf(copy)).toBe(game(0, added));
    // This edit lies inside the game. With the next whole page the content of the game is
    // therefore taken over, button and all.
    landOperation(copy, op('textEdit', 'h', { newOuterHTML: '<b #h>Play</b>' }), frame);
    const edited = game(3, added).replace('3 points', '<b #h>Play</b>');
    landContentReport(copy, { selector: 'body', html: marked(`<body>${edited}</body>`) }, frame);
    expect(textOf(copy)).toBe(edited);
  });

  it('keeps both halves of a paragraph that was split in two with one id', () => {
    const copy = copyOf(page);
    const frame = frameOf();
    landOperation(copy, op('textEdit', 'b', { newOuterHTML: '<p #b>t</p>' }), frame);
    // The second half carries the id that the first half kept in the copy. One id for two elements
    // leaves no way to say which of them is meant.
    landOperation(copy, op('elementInsert', 's', { childIndex: 2, insertedOuterHTML: '<p #b>wo</p>' }), frame);
    const elements = [{ elementId: 'b', outerHTML: marked('<p #b>wo</p>') }];
    landContentReport(copy, { selector: 'p', elements }, frame);
    expect(frame.asked).toBe(1);
    const live = '<section #s>\n<p #a>one</p>\n<p #b>t</p><p #b>wo</p>\n</section>';
    // In the whole page both halves stand in their places, "t" and then "wo", and are taken over
    // together with the id they share.
    landContentReport(copy, { selector: 'body', html: marked(`<body>${live}</body>`) }, frame);
    expect(textOf(copy)).toBe(live);
  });

  it('is made on the copy, too, when it changes the scenes of an explainer', async () => {
    // The title stands in two places, in the data and in the heading drawn from it. Changing one
    // without the other would leave the page at odds with its own data.
    const explainer = (title: string) =>
      `<main data-lxm-root #m><script type="application/json" data-lxm-data="">{"title":"${title}","scenes":[]}</script><h1 data-lxm-text="title" #h>${title}</h1></main>`;
    const copy = copyOf(explainer('Tides'));
    const frame = frameOf();
    const change = (value: string) =>
      landContentReport(copy, { selector: 'main', motionOps: [{ t: 'text', path: 'title', value }] }, frame);
    // What makes such changes is fetched for the first of them, which the frame's whole page brings along.
    change('Ebb');
    expect(frame.asked).toBe(1);
    frame.unplaced.clear();
    // The loading takes an unknown time, so the change is sent again until one of them is taken.
    // Before that, the answers are not true and the title is still the old one.
    await expect.poll(() => change('Flood')).toBe(true);
    expect(textOf(copy)).toBe(explainer('Flood'));
  });

  it('is dropped when it was written before the frame had seen the latest page', () => {
    const copy = copyOf(page);
    const frame = frameOf();
    const edit = op('textEdit', 'a', { newOuterHTML: '<p #a>late</p>' });
    frame.sequence.noteReport({ frame: 'f', seen: 0, reportId: 'f:1' });
    // Gives out the first number for a page sent to the frame. A report that has seen 0 was
    // written before that page, and one that has seen 1 was written after it.
    frame.sequence.next();
    expect(landOperation(copy, { ...edit, collab: { frame: 'f', seen: 0, reportId: 'f:2' } }, frame)).toBe(
      false,
    );
    expect(landOperation(copy, { ...edit, collab: { frame: 'f', seen: 1, reportId: 'f:3' } }, frame)).toBe(
      true,
    );
    // Two pages have now been numbered, and the new one names f:3, the report that was taken, as
    // the last it includes.
    expect(frame.sequence.next()).toEqual({ seq: 2, ack: 'f:3' });
  });

  it.each<[string, Partial<ContentReport> | EditOp, string]>([
    ['a design', { docDesign: { slug: 'ink', name: 'Ink', css: 'p{color:blue}', fonts: [] } }, 'color:blue'],
    ['other colours', { recolour: TURN }, `color:${recolour('#cc3333', TURN)}`],
    [
      'a tick',
      { attributeOps: [{ elementId: 'a', attribute: 'data-lx-checked', value: '' }] },
      'data-lx-checked',
    ],
    [
      'a theme',
      op('attributeChange', 'd', { attribute: 'data-lx-doc-theme', newValue: 'sand' }),
      '<style data-lx-doc-theme="sand">',
    ],
  ])(
    'is not dropped when it gives the page %s: the frame is shown the latest page with it',
    (_what, change, css) => {
      followColours(landColours);
      const copy = construct(
        marked('<head><style>h1{color:#cc3333}</style></head><article #d data-lx-doc><p #a>one</p></article>'),
      );
      const shown: string[] = [];
      const frame = {
        ...frameOf(),
        // Runs the change, and only if it landed notes the page as it then is. `push` returns the
        // new length, which is above 0, so a landed change gives true.
        showing: (land: () => boolean) => land() && shown.push(pageText(copy)) > 0,
      };
      frame.sequence.noteReport({ frame: 'f', seen: 0, reportId: 'f:1' });
      frame.sequence.next();
      // The same lateness that gets a text edit dropped in the test before: one page has been
      // given out and the report has seen none.
      const late = { collab: { frame: 'f', seen: 0, reportId: 'f:2' } };
      // Only operations have a `type`, and that decides which of the two ways a row takes. Its own
      // fields are spread last, so they win over the ones filled in here.
      const isLanded =
        'type' in change
          ? landOperation(copy, { ...late, ...change }, frame)
          : landContentReport(copy, { ...late, selector: 'body', machine: true, ...change }, frame);
      expect(isLanded).toBe(true);
      // Exactly one showing, and the change is already in it. If the page were noted before the
      // change landed, the frame would be shown a page without it.
      expect(shown).toEqual([expect.stringContaining(css)]);
    },
  );

  it('leaves the file alone when a page is only opened, whatever its scripts draw', () => {
    // Unclosed paragraphs and an attribute without quotes, so any rewriting of the page would show
    // in the text.
    const text = '<p>one<p>two<div id=chart></div>';
    const copy = construct(text);
    const html = `<body><p data-lumivex-ele-id="r1">one</p><div id="chart"><svg></svg></div></body>`;
    // The live body has a new id and a drawing, but the report says that a machine caused it and
    // not a person. False means that nothing landed, so there is nothing to save.
    expect(landContentReport(copy, { selector: 'body', machine: true, html }, frameOf())).toBe(false);
    expect(pageText(copy)).toBe(text);
  });

  it.each([
    [
      '<p #a>1</p><p #b>2</p><p #c>3</p>',
      '<p #a>x</p><p #c>y</p><p #d>4</p>',
      '<p #a>1</p><p #c>3</p><p #d>4</p>',
    ],
    ['<p #a>1</p><p #b>2</p>', '<p #b>2</p><p #a>1</p>', '<p #b>2</p><p #a>1</p>'],
    // Loose words, double ids, and a paragraph that moved into a new section are no lists of blocks.
    ['<p #a>1</p>', 'loose<p #a>1</p>', null],
    ['<p #a>1</p>', '<p #a>1</p><p #a>2</p>', null],
    ['<p #a>1</p>', '<p>1</p>', null],
    ['<p #a>1</p><p #b>2</p>', '<section #s><p #a>1</p></section><p #b>2</p>', null],
  ])('body %s in line with %s', (before, payload, after) => {
    const copy = copyOf(before);
    const next = new DOMParser().parseFromString(marked(payload), 'text/html');
    // Brings only the list of blocks in line: which are there, and in what order. In the first row
    // b goes and d comes, while a and c keep the copy's "1" and "3" against the "x" and "y" of the
    // payload.
    expect(reconcileBodyChildrenFrom(copy.doc, next).applied).toBe(after !== null);
    // Where the answer is a refusal, the copy has to be as it was, with no block moved or removed
    // on the way.
    expect(textOf(copy)).toBe(after ?? before);
  });
});

it('only reads what a hostile page reports', async () => {
  const html = '<p #a><div><img src="data:," onerror="ran = true"></div></p>';
  // Finding the id means parsing the markup, and a picture parsed into the open page would start
  // to load, fail and run its handler, even if it were never inserted.
  expect(idFromOuterHTML(marked(html))).toBe('a');
  // A picture like it, loaded here, has failed by then.
  await new Promise((onerror) => Object.assign(new Image(), { onerror, src: 'data:,' }));
  await new Promise((done) => setTimeout(done, 50));
  // The handler assigns without declaring, which would make `ran` a property of the window. Its
  // absence shows that no handler ran.
  expect(window).not.toHaveProperty('ran');
});

describe('sheet cells', () => {
  const sheet = '<table #t><tbody #g><tr #r><td #x>1</td><td #y>2</td></tr></tbody></table>';
  const cells = (...list: [number, number, string][]) => list.map(([r, c, html]) => ({ r, c, html }));

  it.each([
    [
      { cells: cells([0, 1, '<td onclick="x()"><i onclick="y()">9</i></td>']) },
      '<td #x>1</td><td><i onclick="y()">9</i></td>',
    ],
    [
      { cells: cells([0, 0, '<td>9</td>'], [9, 0, '<td>9</td>']) },
      'no cell at row 9, column 0 (table has 1 rows)',
    ],
    // Its row was deleted, and the next one stands there.
    [{ cells: cells([0, 0, '<td data-lumivex-ele-id="gone">9</td>']) }, 'another cell at row 0, column 0'],
    // In a long sheet only the rows have ids.
    [{ cells: [{ r: 7, c: 1, rowId: 'r', html: '<td>9</td>' }] }, '<td #x>1</td><td>9</td>'],
    [{ cells: [{ r: 0, c: 0, rowId: 'gone', html: '<td>9</td>' }] }, 'another cell at row 0, column 0'],
    [{ cells: cells([0, 0, '<td>1</td><td>2</td>']) }, 'cell markup is not one cell'],
    [{ cells: cells([0, 0, '<div>1</div>']) }, 'cell markup is not one cell'],
    [{ cells: [{ r: 'x' }] }, 'malformed cell op'],
    [
      { tail: { from: 1, gone: 0, html: '<tr onclick="x()"><td>3</td></tr>' } },
      '</tr><tr><td>3</td></tr></tbody>',
    ],
    [{ tail: { from: 2, gone: 0, html: '<tr></tr>' } }, 'the table doesn’t end there (it has 1 rows)'],
    [{ tail: { from: 1, gone: 0, html: '<p>3</p>' } }, 'the table doesn’t end there (it has 1 rows)'],
    [{ width: { come: 2, cells: 2 } }, '</td><td></td><td></td></tr>'],
    [{ width: { come: 1, cells: 3 } }, 'another number of cells'],
    [{ width: { come: -1, cells: 2 } }, 'a column is written in'],
    [{ tableId: 'other' }, 'table not found (or not unique)'],
    [{ tableId: '' }, 'no table id'],
  ])('%j', (change, outcome) => {
    const copy = copyOf(sheet);
    // The row is spread behind `tableId`, so the last two can put another id or an empty one in
    // its place. The cast lets through changes whose shape the types would refuse.
    const result = applySheetCellOps(copy.doc, { tableId: 't', ...change } as never);
    // The second column is a piece of the new text if the change was taken, and otherwise the
    // exact reason. A row number counts less than a row id: row 7 with the id r still finds the
    // only row.
    if (result.ok) expect(textOf(copy)).toContain(outcome);
    else expect(result.reason).toBe(outcome);
    // A change is made whole or not at all. In the second row the first cell could be written and
    // the other, in row 9, doesn't exist, so the first must keep its 1.
    if (!result.ok) expect(textOf(copy)).toBe(sheet);
  });

  it('sets what a table may say of itself and nothing else', () => {
    const copy = copyOf(sheet);
    const tableAttrs = [
      { name: 'data-lx-sort', value: 3 },
      { name: 'onclick', value: 'x()' },
      { name: 'data-lumivex-ele-id', value: 'z' },
      { name: 'no good', value: '' },
    ];
    // Names that a table may not set are passed over without an error, and the rest of the change
    // is still made. The number 3 arrives as the text "3", and no cell is counted, since none was
    // sent.
    expect(applySheetCellOps(copy.doc, { tableId: 't', tableAttrs } as never)).toEqual({ ok: true, cells: 0 });
    expect(textOf(copy)).toBe(sheet.replace('<table #t>', '<table #t data-lx-sort="3">'));
  });

  it.each([
    ['that names other cells', '=SUM(B2:B9)', '=SUM(A2:A9)', '=SUM(B2:B9)'],
    ['that is another one', '=SUM(B2:B9)', '=MAX(A2:A9)', '=MAX(A2:A9)'],
    ['where there was none', null, '=SUM(A2:A9)', '=SUM(A2:A9)'],
  ])('takes a collaborator’s result with a formula %s', (_, here, told, wanted) => {
    const cell = (formula: string | null, text: string) =>
      `<td${formula ? ` data-lx-grid-formula="${formula}"` : ''}>${text}</td>`;
    // The replacement is given as a function because text given directly would have its dollar
    // signs read as patterns, and those are common in formulas.
    const copy = copyOf(sheet.replace('<td #x>1</td>', () => cell(here, '1')));
    const change = { type: 'sheetCells', tableId: 't', cells: cells([0, 0, cell(told, '9')]) } as const;
    createRemoteSheetCells().noteOp(change, copy.doc, () => '');
    // The result 9 is taken in each row, and the formula only in two. Where both call SUM and
    // differ only in the cells they name, the copy keeps its B2:B9. A change from SUM to MAX, or a
    // formula where there was none, comes from the collaborator.
    expect(textOf(copy)).toContain(cell(wanted, '9'));
  });

  it('knows the page that follows a collaborator’s cells for their echo', () => {
    const copy = copyOf(sheet);
    const remote = createRemoteSheetCells();
    const change = { type: 'sheetCells', tableId: 't', cells: cells([0, 0, '<td>9</td>']) } as const;
    remote.noteOp(change, copy.doc, () => pageText(copy));
    const echo = pageText(copy);
    // The same page is known as often as it comes, but the first different one ends that. The last
    // echo is no longer recognised, although its text is the same as the first.
    expect([echo, echo, 'other', echo].map((text) => remote.alreadyShown(text))).toEqual([
      true,
      true,
      false,
      false,
    ]);
    remote.noteOp(change, copy.doc, () => pageText(copy));
    // An operation that isn't about cells ends the waiting too. The text hasn't changed since the
    // cells were noted, and still the page no longer counts as shown.
    remote.noteOp({ type: 'textEdit' }, copy.doc, () => pageText(copy));
    expect(remote.alreadyShown(pageText(copy))).toBe(false);
  });
});
