/*
 * Plays edits, the versions of others and undo or redo on a live page, and checks the text that is
 * left, the two stacks and the messages to the host. A test records its step through the push
 * functions or straight on undoManager, lets the others' work come in with arrives, or by a change
 * to the page beside noteDocumentApplied, and then undoes. The page, the stacks and what is
 * provided to other modules are shared by all tests here. So beforeEach sets up two paragraphs and
 * empty stacks, and a test that changes more than that, such as an attribute of the body, puts it
 * back itself.
 */
import { beforeEach, describe, expect, onTestFinished, test } from 'vitest';
import { applyDocDesign, wornDocDesign } from '#shared/documents/dom/apply-design.ts';
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import type { EditorProfile } from '#shared/page/format/visual-contracts.ts';
import { rangeAtTextOffset, textOffsetAt } from '../../editing/session/text-offsets.ts';
import { AI_EDIT_LABEL } from '../ai-edits/ai-edit-entry.ts';
import { applyNewContent } from '../collaboration/new-content.ts';
import { noteDocumentApplied } from '../collaboration/report-stamp.ts';
import { setDocShellOn } from '../frame/frame-state.ts';
import { replaceHost } from '../frame/host-link.ts';
import { buildElementDeleteOp } from '../identity/element-operations.ts';
import { provideDocuments } from '../neighbours/documents.ts';
import { provideTextEditing } from '../neighbours/text-editing.ts';
import {
  elementInsertOp,
  pushComposite,
  pushElementDelete,
  pushElementInsert,
  pushElementReplace,
  pushFormatChange,
  pushTextEdit,
} from '../operations/record-edit.ts';
import { selectedElement, setSelectedElement } from '../selection/selected-element.ts';
import { isTypingNow, noteCutTyping, watchTypingPauses } from './cut-typing.ts';
import { installHistoryChrome } from './editor-chrome.ts';
import { provideToHistory } from './layers.ts';
import { ON_STAGE_ATTR, restoreDocumentFromSnapshot } from './page-snapshot.ts';
import { entryChars, overBudget } from './undo-budget.ts';
import { addUndoFollowers, installUndoHistory, performRedo, performUndo, undoManager } from './undo-history.ts';

// Both are installed once for all tests; between them, beforeEach empties the stacks but installs
// nothing again.
installHistoryChrome();
installUndoHistory();

/**
 * Hands a message to the page as the host would. It is replaced before each test, so helpers read
 * it when they are called.
 */
let hear: ReturnType<typeof replaceHost>;
let posted: { channel: string; payload: Record<string, unknown> }[] = [];

beforeEach(() => {
  undoManager.undoStack = [];
  undoManager.redoStack = [];
  undoManager.undoChain = 0;
  document.body.innerHTML = '<p data-lumivex-ele-id="a">one</p><p data-lumivex-ele-id="b">two</p>';
  // As messages do, it refuses what can't be copied.
  hear = replaceHost((channel, [payload]) =>
    posted.push({ channel, payload: structuredClone(payload) } as never),
  );
  // Emptied last, so that nothing sent during the setup counts among the messages of the test.
  posted = [];
});

/** The shell answers a step that it has taken over the whole page. */
const showPage = (html: string) => {
  // The page has to be in place before the message: steps that wait for the shell are taken as
  // soon as it is heard.
  applyNewContent(html, { seq: 1 } as never);
  hear('history:page-shown', [{ hasChanged: true }]);
};

/**
 * Looks the element up anew at each call, because a version that arrives may have replaced it. The
 * assertion is for the types alone: for an element that is gone this gives null, and several tests
 * expect just that.
 */
const at = (id: string) => document.querySelector<HTMLElement>(`[data-lumivex-ele-id="${id}"]`)!;
const on = (channel: string) =>
  posted.filter((message) => message.channel === channel).map(({ payload }) => payload);
/**
 * A step on paragraph a that sets an attribute which wasn't there before, so its undo removes the
 * attribute. It is a record alone: the page is not touched by making or pushing it.
 */
const group = (value: string): UndoEntry => ({
  type: 'attributeChange',
  timestamp: 0,
  elementId: 'a',
  domPath: [],
  cssSelector: '',
  attribute: 'data-lx-group',
  previousValue: null,
  newValue: value,
});
const retype = (id: string, text: string) => {
  // The old markup has to be read before the text is replaced, since the step is made from this
  // and from the element as it stands afterwards.
  const before = at(id).outerHTML;
  at(id).textContent = text;
  pushTextEdit(at(id), before);
};

describe('the stack', () => {
  test('drops exactly the oldest step when it is full, and what was undone when something new is done', () => {
    // The loop runs one time more than the stack holds, with the values 0 to maxSize. Step 0 is
    // the one that must go, so step 1 is then the oldest.
    for (let n = 0; n <= undoManager.maxSize; n++) undoManager.push(group(String(n)));
    expect(undoManager.undoStack).toHaveLength(undoManager.maxSize);
    expect(undoManager.undoStack[0]).toMatchObject({ newValue: '1' });
    undoManager.undo();
    undoManager.undo();
    // The depth counts undos since the last new step: two give 2, and after the push, which
    // empties the redo stack, the next one starts again at 1.
    expect(on('undo-state').at(-1)).toMatchObject({ lastOp: 'undo', opType: 'attributeChange', undoDepth: 2 });
    undoManager.push(group('new'));
    expect(undoManager.redoStack).toEqual([]);
    undoManager.undo();
    expect(on('undo-state').at(-1)).toMatchObject({ undoDepth: 1 });
  });

  test('keeps what was undone while Vyr writes, and puts it beside that; taken back itself, Vyr’s own work goes', () => {
    const vyrSays = (text: string) => {
      const before = at('a').outerHTML;
      at('a').textContent = text;
      pushElementReplace(at('a'), before, undefined, AI_EDIT_LABEL);
    };
    // The person's ", two" is undone and waits on the redo stack while the AI edit turns "one"
    // into "Number one". The redo then adds it to that, which gives "Number one, two". An ordinary
    // new step would have emptied the redo stack.
    retype('a', 'one, two');
    performUndo();
    vyrSays('Number one');
    performRedo();
    expect(at('a').textContent).toBe('Number one, two');
    performUndo();
    performUndo();
    expect(at('a').textContent).toBe('one');
    // By now the AI edit itself has been undone, too, and lies on the redo stack. In that case
    // another AI edit does empty it.
    vyrSays('eins');
    expect(undoManager.redoStack).toEqual([]);
  });

  test('steps that are asked for before the shell has sent the page of the last one are taken on that page', async () => {
    // A pageDesign step changes nothing in the page by itself: its undo asks the shell, which
    // answers with a whole page. That is why the test writes the paragraph of that step into the
    // body by hand.
    undoManager.push({ type: 'pageDesign', timestamp: 0, stepId: 'vyr', isByVyr: true });
    const withVyrs = `${document.body.innerHTML}<p data-lumivex-ele-id="c">Vyr’s</p>`;
    document.body.innerHTML = withVyrs;
    retype('c', 'Vyr’s and mine');
    performUndo();
    performUndo();
    showPage('<p data-lumivex-ele-id="a">one</p>');
    expect(at('c')).toBeNull();
    performRedo();
    performRedo();
    // Of the two redos the first asks the shell for the page, and the second waits for the answer.
    // So there is one message for the undo and one for the redo.
    expect(on('history:page-design')).toMatchObject([{ side: 'before' }, { side: 'after' }]);
    // A version from others that comes in between is no answer to the step: the waiting redo stays
    // untaken until showPage sends the message as well.
    applyNewContent(`${withVyrs}<p>Ben’s</p>`, { seq: 2 } as never);
    expect(at('c').textContent).toBe('Vyr’s');
    showPage(withVyrs);
    expect(at('c').textContent).toBe('Vyr’s and mine');
  });

  test.each([
    ['types on', () => at('a').dispatchEvent(new InputEvent('input', { bubbles: true }))],
    ['goes on otherwise', () => undoManager.push(group('x'))],
  ])('nor are they taken any more when the person %s before that', (_, goOn) => {
    retype('a', 'one more');
    undoManager.push({ type: 'pageDesign', timestamp: 0, stepId: 'vyr', isByVyr: true });
    // The first undo asks the shell for its page, and the second, which would take " more" away,
    // waits. Whatever the person does next drops the one that waits, so the answer of the shell
    // finds nothing left to take.
    performUndo();
    performUndo();
    goOn();
    showPage(document.body.innerHTML);
    expect(at('a').textContent).toBe('one more');
  });

  test('goes on in the next frame of the page, beside what others have written meanwhile', () => {
    // This step holds an element of the page, which structuredClone refuses. The steps that are
    // told to the host must therefore come without it, or the message would throw.
    undoManager.push({ type: 'deckRecolour', timestamp: 0, places: [{ node: at('a') }] } as never);
    retype('a', 'one more');
    retype('b', 'two more');
    hear('history:tell', []);
    const [{ steps }] = on('history:steps') as unknown as [{ steps: UndoEntry[] }];
    // Emptying the stack and writing the body anew stands for the next frame: the steps come back
    // as plain data and have to find their paragraphs by id. In a, " more" goes and the words
    // added behind it stay.
    undoManager.undoStack = [];
    document.body.innerHTML =
      '<p data-lumivex-ele-id="a">one more, says Ben</p><p data-lumivex-ele-id="b">two more</p>';
    hear('history:go-on', [steps]);
    for (let times = 0; times < 3; times++) performUndo();
    expect([at('a').textContent, at('b').textContent]).toEqual(['one, says Ben', 'two']);
  });

  test('says nothing when there is nothing to redo', () => {
    performRedo();
    // Not even the state of the stacks is sent when a redo finds nothing.
    expect(posted).toEqual([]);
  });

  test('takes an entry and what follows from it back in one step', () => {
    // The follower answers text edits alone, and what it returns goes into one composite with the
    // edit. It records the attribute but doesn't set it, so the test sets it by hand for the undo
    // to remove.
    const leave = addUndoFollowers((entry) => (entry.type === 'textEdit' ? [group('x')] : []));
    at('a').setAttribute('data-lx-group', 'x');
    retype('b', 'changed');
    // Takes the follower off again; left on, it would add a step to the text edits of the tests
    // below.
    leave();
    expect(undoManager.undoStack.map(({ type }) => type)).toEqual(['composite']);
    undoManager.undo();
    expect([at('a').hasAttribute('data-lx-group'), at('b').textContent]).toEqual([false, 'two']);
  });
});

test('the budget counts texts once, keeps the newest, and answers how many must go', () => {
  const shared = { html: 'abc' };
  // "ab" makes 2, "c" makes 1 and the shared object 3, although it is listed twice. The number and
  // the element add nothing, which gives 6.
  expect(entryChars({ a: 'ab', list: ['c', shared, shared], n: 12, el: document.body })).toBe(6);
  // The entry itself is at depth 0, so the object under key 6 is at depth 6, the deepest that is
  // opened. Its own text "in" still counts, while the object under key 7 is one too deep and gives
  // 0.
  expect(entryChars({ 1: { 2: { 3: { 4: { 5: { 6: { text: 'in', 7: { text: 'out' } } } } } } } })).toBe(2);
  const stack = [5, 5, 5, 5].map((length) => ({ text: 'x'.repeat(length) }));
  // Four steps of 5 characters make 20, which just fits a budget of 20. With 19 the oldest goes,
  // with 10 the two oldest. With 0 nothing fits, but the newest is kept, so 3 go.
  expect([20, 19, 10, 0].map((budget) => overBudget(stack, budget, 1))).toEqual([0, 1, 2, 3]);
  expect(overBudget(stack, 0, 3)).toBe(1);
});

describe('an undo', () => {
  test('keeps what a collaborator has written in the element since', () => {
    retype('a', 'one and a half');
    // Stands for the arrival of a version from others, without loading one: the text set by hand
    // after it is then their work. The undo has to take " and a half" out of the new text instead
    // of putting the old paragraph back.
    noteDocumentApplied(1, null);
    at('a').textContent = 'zero, one and a half';
    undoManager.undo();
    expect(at('a').textContent).toBe('zero, one');
    undoManager.redo();
    expect(at('a').textContent).toBe('zero, one and a half');
  });

  test('of a deletion can be taken back, also where the element had marks of the editor on it', () => {
    document.body.insertAdjacentHTML('afterbegin', '<pre data-lxp-counted="">code</pre>');
    const code = document.querySelector('pre')!;
    code.remove();
    // The step is recorded with the mark still in its markup, and for place 0 of the body, where
    // the element stood. The redo has to recognise by it the element that the undo has brought
    // back.
    pushElementDelete(document.body, 0, code.outerHTML);
    performUndo();
    expect(document.querySelector('pre')?.textContent).toBe('code');
    performRedo();
    expect(document.querySelector('pre')).toBeNull();
  });

  test('of a document’s design leaves the one that others have chosen since', () => {
    // The history reaches the designs through what is provided here. Afterwards an applyDocDesign
    // that answers false takes its place, so that later tests don't change the design of the page.
    provideDocuments({ applyDocDesign });
    onTestFinished(() => provideDocuments({ applyDocDesign: () => false }));
    document.body.innerHTML = '<article data-lx-doc></article>';
    const design = (slug: string) => ({ slug, name: slug, css: `p { content: "${slug}" }`, fonts: [] });
    const worn = () => wornDocDesign(document)?.slug;
    const [mine, theirs] = [design('mine'), design('theirs')];
    const entry = { type: 'docDesign', timestamp: 0, before: null, after: mine, look: null } as const;
    for (const [others, left] of [
      [mine, undefined],
      [theirs, 'theirs'],
    ] as const) {
      applyDocDesign(document, mine);
      // Each round pushes a copy. The history remembers things on a step, such as its count of
      // characters, and the second round should not start with those of the first.
      undoManager.push({ ...entry });
      applyDocDesign(document, others);
      noteDocumentApplied(1, null);
      undoManager.undo();
      // Where the page still wears the design of the step, the undo goes back to none; where
      // others have chosen another one, that stays.
      expect(worn()).toBe(left);
    }
    // The second round leaves the others' design on the document, so it is taken off here.
    applyDocDesign(document, null);
  });

  test('of words that others have taken away says that they stay so', () => {
    retype('a', 'one and a half');
    noteDocumentApplied(1, null);
    at('a').remove();
    performUndo();
    expect(document.querySelector('[role="status"]')?.textContent).toMatch(/^This has been changed since/);
    expect(on('history:applied')).toEqual([]);
  });

  test('takes a new paragraph away but for the words that others have written in it', () => {
    at('a').insertAdjacentHTML('afterend', '<p data-lumivex-ele-id="c">mine</p>');
    pushElementInsert(document.body, 1, at('c').outerHTML);
    at('c').textContent = 'mine and theirs';
    noteDocumentApplied(1, null);
    performUndo();
    // " and theirs" is left, with the space that stood before it, hence the trim. Since the
    // paragraph stays, the host is told of a text edit and not of a deletion.
    expect(at('c').textContent.trim()).toBe('and theirs');
    expect(on('operation').at(-1)).toMatchObject({ type: 'textEdit', elementId: 'c' });
    performRedo();
    expect(at('c').textContent).toBe('mine and theirs');
    // Now the paragraph holds nothing but the person's own word again, so the same undo takes away
    // the whole element.
    at('c').textContent = 'mine';
    performUndo();
    expect(at('c')).toBeNull();
  });

  /** A newer version of the page: what others have made of it. */
  const arrives = (html: string, seq: number) =>
    applyNewContent(`<!doctype html><body>${html.replaceAll('<p ', '<p data-lumivex-ele-id=')}</body>`, {
      seq,
    });
  // Lists all paragraphs in the order of the page with their ids, such as "a: one, b: two".
  // Paragraphs inside a tab are listed in the same row, so the result doesn't show how they are
  // nested.
  const shown = () =>
    [...document.querySelectorAll('p')].map((p) => `${p.dataset.lumivexEleId}: ${p.textContent}`).join(', ');

  /** Records what the person has done to several elements as one step. */
  const asOneStep = (change: () => void) => {
    change();
    // Everything on the stack goes into the composite, not just what change has pushed. Tests that
    // prepare their text with retype therefore empty the stack before they call this.
    const operations = undoManager.undoStack.splice(0);
    undoManager.push({ type: 'composite', timestamp: 0, operations });
  };

  test('of a move carries the element back as it is now, and redo carries it there again', () => {
    const moved = at('a');
    // Built while the element is still in its old place, because the step has to hold where that
    // was. A deletion and an insertion of the same element in one composite are then undone as a
    // move.
    const deletion = buildElementDeleteOp(moved)!;
    document.body.append(moved);
    pushComposite([deletion, elementInsertOp(document.body, 1, moved.outerHTML)], 'Move');
    at('a').textContent = 'one and more';
    noteDocumentApplied(1, null);
    // Hides the helper of the same name: here the order and the words are enough.
    const shown = () => [...document.querySelectorAll('p')].map((p) => p.textContent);
    performUndo();
    expect(shown()).toEqual(['one and more', 'two']);
    at('a').textContent = 'one and still more';
    noteDocumentApplied(2, null);
    performRedo();
    expect(shown()).toEqual(['two', 'one and still more']);
    // Somebody else has deleted it: it stays away.
    at('a').remove();
    noteDocumentApplied(3, null);
    performUndo();
    expect(shown()).toEqual(['two']);
  });

  test('of Enter joins what stands in both paragraphs now', () => {
    retype('a', 'one half and another');
    // The text was only being prepared. Left on the stack, that step would become part of the
    // Enter below.
    undoManager.undoStack = [];
    asOneStep(() => {
      retype('a', 'one half');
      at('a').insertAdjacentHTML('afterend', '<p data-lumivex-ele-id="c"> and another</p>');
      pushElementInsert(document.body, 1, at('c').outerHTML);
    });
    // In this shorthand the quoted name behind the p becomes the id of the paragraph. Others have
    // added ", theirs" to the second half, which the undo must carry along when it joins the
    // halves.
    arrives('<p "a">one half</p><p "c"> and another, theirs</p><p "b">two</p>', 3);
    performUndo();
    expect(shown()).toBe('a: one half and another, theirs, b: two');
  });

  test('of lines typed in one go takes no words that others have joined to them meanwhile', () => {
    // Plays an Enter in the middle of typing: the line keeps the text before it, and a new line
    // behind it gets the rest. Both go into one composite, as a text edit and an insertion.
    const type = (id: string, text: string, next: string, nextText: string): void => {
      const previousOuterHTML = at(id).outerHTML;
      at(id).textContent = text;
      at(id).insertAdjacentHTML('afterend', `<p data-lumivex-ele-id="${next}">${nextText}</p>`);
      const place = { elementId: id, domPath: [], cssSelector: '', timestamp: 0 };
      const newOuterHTML = at(id).outerHTML;
      // The place among all paragraphs is the place in the body only because the body of this test
      // holds nothing else.
      const index = [...document.querySelectorAll('p')].indexOf(at(next) as HTMLParagraphElement);
      pushComposite([
        { type: 'textEdit', ...place, previousOuterHTML, newOuterHTML },
        elementInsertOp(document.body, index, at(next).outerHTML),
      ]);
    };
    type('a', 'one mine', 'c', 'my word');
    // Marks the step as typing that the arriving version has cut, so that what is typed next is
    // added to it. Without this there would be two steps instead of the one expected below.
    noteCutTyping(undoManager.undoStack.at(-1)!);
    arrives('<p "a">one mine</p><p "c">my word two</p>', 9);
    type('c', 'my word', 'd', 'my end two');
    expect(undoManager.undoStack).toHaveLength(1);
    arrives('<p "a">one mine</p><p "c">my word</p><p "d">my end two, theirs</p>', 10);
    // The person's own words go from all three lines: " mine", "my word" and "my end". What others
    // have joined on, " two", and what they have added, ", theirs", moves up behind "one".
    performUndo();
    expect(shown()).toBe('a: one two, theirs');
    performRedo();
    expect(shown()).toBe('a: one mine, c: my word, d: my end two, theirs');
  });

  test('of lines that were begun in an empty one leaves that, also in front of a new line of others', () => {
    // Gives the body an id for the length of this test. The setup before each test replaces what
    // is in the body but not its attributes, so the id has to be taken off again.
    document.body.dataset.lumivexEleId = 'page';
    at('a').innerHTML = '<br>';
    const place = { elementId: 'a', domPath: [], cssSelector: '', timestamp: 0 };
    const previousOuterHTML = at('a').outerHTML;
    at('a').textContent = 'milk';
    at('a').insertAdjacentHTML('afterend', '<p data-lumivex-ele-id="c">bread</p>');
    pushComposite([
      { type: 'textEdit', ...place, previousOuterHTML, newOuterHTML: at('a').outerHTML },
      elementInsertOp(document.body, 1, at('c').outerHTML),
    ]);
    arrives('<p "a">milk</p><p "d">theirs</p><p "c">bread</p><p "b">two</p>', 10);
    performUndo();
    // Removed before the expectations, so that one that fails doesn't leave the id to the tests
    // that follow.
    delete document.body.dataset.lumivexEleId;
    expect(shown()).toBe('a: , d: theirs, b: two');
    // The line break that marks the empty line belongs inside paragraph a. It must not end up next
    // to it in the body.
    expect(document.querySelector('body > br')).toBeNull();
  });

  test('ends the word at the caret: a colleague’s deletion may take it', () => {
    retype('a', 'one more');
    watchTypingPauses();
    // One input event is enough to count as typing, and no pause follows here. The undo itself has
    // to end it.
    document.dispatchEvent(new InputEvent('input'));
    expect(isTypingNow()).toBe(true);
    performUndo();
    expect(isTypingNow()).toBe(false);
  });

  test('finds a word that others have parted from the paragraph in which it was begun, and then deleted that', () => {
    document.body.dataset.lumivexEleId = 'page';
    at('a').textContent = 'one all';
    // The step begins as "mi " in paragraph a. After others have parted the paragraph, the person
    // goes on in c and makes it "mine ", still within the same step. Once a is deleted, the undo
    // has to find the whole word in c, where "all" remains.
    retype('a', 'one mi all');
    noteCutTyping(undoManager.undoStack.at(-1)!);
    arrives('<p "a">one</p><p "c">mi all</p><p "b">two</p>', 11);
    retype('c', 'mine all');
    expect(undoManager.undoStack).toHaveLength(1);
    arrives('<p "c">mine all</p><p "b">two</p>', 12);
    performUndo();
    delete document.body.dataset.lumivexEleId;
    expect(shown()).toBe('c: all, b: two');
  });

  test('brings back a paragraph that others had joined to another one, and parted from it again', () => {
    // The first text ends with "it" and the second begins with it, so in the joined paragraph the
    // seam can't be told from the letters alone.
    at('a').textContent = 'and one is in it';
    at('b').textContent = 'it is mine';
    arrives('<p "a">and one is in itit is mine</p>', 11);
    arrives('<p "a">and one is in it</p><p "b">it is mine</p>', 12);
    // The deletion comes after others have parted the two again, so b has its words to itself. If
    // the earlier join still counted, its words would seem to live on in a, and the undo would
    // bring nothing back.
    undoManager.push(buildElementDeleteOp(at('b')));
    at('b').remove();
    arrives('<p "a">and one is in it!</p>', 13);
    performUndo();
    expect(shown()).toBe('a: and one is in it!, b: it is mine');
  });

  test('leaves the words of a paragraph that others have put behind one which they deleted then', () => {
    document.body.dataset.lumivexEleId = 'page';
    retype('a', 'one and the cat');
    noteCutTyping(undoManager.undoStack.at(-1)!);
    // The new paragraph of others also contains "the cat", the end of what was typed in a. When a
    // is deleted, these words must not be taken for the typed ones; the undo then just returns b
    // to "two".
    arrives('<p "a">one and the cat</p><p "c">Then the cat sleeps</p><p "b">two</p>', 11);
    retype('b', 'two more');
    expect(undoManager.undoStack).toHaveLength(1);
    arrives('<p "c">Then the cat sleeps</p><p "b">two more</p>', 12);
    performUndo();
    delete document.body.dataset.lumivexEleId;
    expect(shown()).toBe('c: Then the cat sleeps, b: two');
  });

  test('of a join gives the second paragraph what others have written in it since', () => {
    asOneStep(() => {
      undoManager.push(buildElementDeleteOp(at('b')));
      at('b').remove();
      retype('a', 'onetwo');
    });
    // The joined text is "onetwo", and what others have added stands behind the part that came
    // from b. So ", theirs" goes with "two" into the second paragraph and does not stay in the
    // first.
    arrives('<p "a">onetwo, theirs</p>', 4);
    performUndo();
    expect(shown()).toBe('a: one, b: two, theirs');
  });

  test.each([
    // Others have taken back a word in the middle of what was joined, and written another.
    ['onetwo red and blue', 'onetwo green blue', 'a: one, b: two green blue'],
    // They have written where the two were joined.
    ['onetwo red and blue', 'one, twotwo and blue', 'a: one, b: , twotwo and blue'],
  ])('of a join brings no word back a second time: %s became %s', (joined, theirs, expected) => {
    retype('b', 'two red and blue');
    undoManager.undoStack = [];
    asOneStep(() => {
      undoManager.push(buildElementDeleteOp(at('b')));
      at('b').remove();
      // The joined text is the old text of both paragraphs. The undo shares out what others have
      // made of it: what follows "one" goes to b as it reads now, and the recorded words of b are
      // not added to that.
      retype('a', joined);
    });
    arrives(`<p "a">${theirs}</p>`, 4);
    performUndo();
    expect(shown()).toBe(expected);
  });

  test('of words written over two lines gives each its own full stop back beside others’ words', () => {
    retype('a', 'one.');
    retype('b', 'two words here.');
    undoManager.undoStack = [];
    asOneStep(() => {
      undoManager.push(buildElementDeleteOp(at('b')));
      at('b').remove();
      // Both old texts and the new one end with a full stop, so comparing letters alone could give
      // a stop to the wrong sentence. The undo must take " mine." whole, and keep the stop behind
      // "one" and the one behind "here".
      retype('a', 'one. mine.');
    });
    arrives('<p "a">one. mine. And theirs</p><p "b">Theirs.</p>', 4);
    performUndo();
    expect(shown()).toBe('a: one. And theirs, b: two words here. Theirs.');
  });

  test('of a join leaves the words where others have taken them', () => {
    asOneStep(() => {
      undoManager.push(buildElementDeleteOp(at('b')));
      at('b').remove();
      retype('a', 'onetwo');
    });
    // Others have parted the line themselves, and "two" now stands in a paragraph with another id.
    // Bringing b back would show the word twice.
    arrives('<p "a">one</p><p "c">two</p>', 5);
    performUndo();
    expect(shown()).toBe('a: one, c: two');
  });

  test('of a deletion brings nothing back that others had joined to another paragraph before', () => {
    // The step is recorded but the element is left in the page, since the arriving version
    // replaces everything anyway. In that version b is gone and its word is found in a, so there
    // is nothing to restore.
    undoManager.push(buildElementDeleteOp(at('b')));
    arrives('<p "a">onetwo</p>', 11);
    performUndo();
    expect(shown()).toBe('a: onetwo');
  });

  test('of a deletion brings nothing back that others had joined to another paragraph, written in and parted again', () => {
    at('b').textContent = 'tw three four';
    undoManager.push(buildElementDeleteOp(at('b')));
    arrives('<p "a">onetw three four</p>', 11);
    // The words of b are now spread over two paragraphs, and "tw" has become "two". They count as
    // still there although no paragraph holds them as they were recorded.
    arrives('<p "a">onetwo three</p><p "c">four</p>', 12);
    performUndo();
    expect(shown()).toBe('a: onetwo three, c: four');
  });

  test.each(['two three four', 'twothree four'])(
    'of the deletion of "%s" brings nothing back that others had parted before, where the paragraph has stayed for them',
    (text) => {
      at('b').textContent = text;
      undoManager.push(buildElementDeleteOp(at('b')));
      at('b').remove();
      // The second text has no space where others have parted it, while their b ends with one. In
      // both cases the remainder of b and the new c together hold all the words, so the undo must
      // add none.
      arrives('<p "a">one</p><p "b">two </p><p "c">three four</p>', 11);
      performUndo();
      expect(shown()).toBe('a: one, b: two , c: three four');
    },
  );

  test('puts a paragraph back between its neighbours, wherever others have brought these', () => {
    at('b').insertAdjacentHTML(
      'afterend',
      '<p data-lumivex-ele-id="c">new</p><p data-lumivex-ele-id="d">four</p>',
    );
    pushElementInsert(document.body, 2, at('c').outerHTML);
    performUndo();
    // Recorded while c is undone, so the neighbours of b are a and d at this moment.
    const deletion = buildElementDeleteOp(at('b'));
    at('b').remove();
    arrives('<p "x">their</p><p "y">words</p><p "a">one</p><p "d">four</p>', 12);
    // The paragraph was inserted at place 2, but two new ones now stand at the top. It goes
    // between its neighbours, behind a, which is place 3.
    performRedo();
    expect(shown()).toBe('x: their, y: words, a: one, c: new, d: four');
    undoManager.push(deletion);
    arrives('<p "y">words</p><p "a">one</p><p "c">new</p><p "d">four</p>', 13);
    // Others have removed one of the lines at the top, and c now stands between the old neighbours
    // of b. It goes directly behind a, at place 2.
    performUndo();
    expect(shown()).toBe('y: words, a: one, b: two, c: new, d: four');
    const inserted = on('operation').filter(({ type }) => type === 'elementInsert');
    // What is told to the host must name the place where the element really went, not the one
    // recorded in the step.
    expect(inserted.map(({ childIndex }) => childIndex).slice(-2)).toEqual([3, 2]);
  });

  test('of a deleted tab puts back what stood around the line in which somebody was writing', () => {
    const lines = ['c', 'd', 'e'].map((id) => `<p data-lumivex-ele-id="${id}">${id}</p>`);
    document.body.insertAdjacentHTML(
      'beforeend',
      `<section data-lumivex-ele-id="tab">${lines.join('')}</section>`,
    );
    const deletion = buildElementDeleteOp(at('tab'));
    at('tab').remove();
    undoManager.push(deletion);
    // The tab has come back with nothing but the line in which a colleague was writing. The undo
    // must fill it up around that line, not add a second tab or put the recorded d beside theirs.
    arrives(
      '<p "a">one</p><p "b">two</p><section data-lumivex-ele-id="tab"><p "d">d and theirs</p></section>',
      15,
    );
    performUndo();
    expect(shown()).toBe('a: one, b: two, c: c, d: d and theirs, e: e');
    expect(at('tab').children).toHaveLength(3);
    // Two insertions into the tab are told, at 0 and 2. The second place already counts c and d,
    // so they have to be applied in this order.
    expect(on('operation').filter(({ type }) => type === 'elementInsert')).toMatchObject([
      { elementId: 'tab', childIndex: 0 },
      { elementId: 'tab', childIndex: 2 },
    ]);
  });

  test('of two joined paragraphs parts them, and a redo joins them with what others have written in the second since', () => {
    asOneStep(() => {
      retype('a', 'onetwo');
      const deletion = buildElementDeleteOp(at('b'));
      at('b').remove();
      undoManager.push(deletion);
    });
    undoManager.undo();
    noteDocumentApplied(1, null);
    // Written between the undo and the redo, so neither the joined text nor the deletion in the
    // step knows these words. The redo carries them over to a, and the next undo takes them back
    // to b.
    at('b').textContent = 'two and theirs';
    undoManager.redo();
    expect(shown()).toBe('a: onetwo and theirs');
    undoManager.undo();
    expect(shown()).toBe('a: one, b: two and theirs');
  });

  test('of a deleted tab puts back no line that others had joined to a new one, and a redo leaves what they have written', () => {
    const tab = (lines: string) => `<section data-lumivex-ele-id="tab">${lines}</section>`;
    document.body.insertAdjacentHTML(
      'beforeend',
      tab('<p data-lumivex-ele-id="c">first line</p><p data-lumivex-ele-id="d">next</p>'),
    );
    const deletion = buildElementDeleteOp(at('tab'));
    at('tab').remove();
    undoManager.push(deletion);
    // The words of c live on in the others' new line, so the undo brings back d alone.
    arrives(`<p "a">one</p><p "b">two</p>${tab('<p "x">their first line</p>')}`, 15);
    performUndo();
    expect(shown()).toBe('a: one, b: two, d: next, x: their first line');
    // The redo removes what the undo had put back. The line of others was not part of the step and
    // has to stay, although it contains words of the deleted tab.
    performRedo();
    expect(shown()).toBe('a: one, b: two, x: their first line');
  });

  test('of deleted words puts what went with them back where it was, further down', () => {
    at('b').insertAdjacentHTML('afterend', '<p data-lumivex-ele-id="note">A note</p>');
    asOneStep(() => {
      // The emptied paragraph and the deleted note are one step, but b stood between them. The
      // undo must put the note behind b again and not right behind the words that went with it.
      retype('a', '');
      const deletion = buildElementDeleteOp(at('note'));
      at('note').remove();
      undoManager.push(deletion);
    });
    arrives('<p "a"></p><p "b">two and theirs</p>', 14);
    performUndo();
    expect(shown()).toBe('a: one, b: two and theirs, note: A note');
  });

  test('of a deleted row leaves the one that has come back for whoever was in the middle of a word there', () => {
    const row = (id: string, ...words: string[]) =>
      `<tr data-lumivex-ele-id="${id}">${words.map((word, at) => `<td data-lumivex-ele-id="${id}-${at}">${word}</td>`).join('')}</tr>`;
    const table = (...rows: string[]) =>
      `<p data-lumivex-ele-id="x">base0q</p>\n<table data-lumivex-ele-id="t"><tbody data-lumivex-ele-id="y">${rows.join('\n')}</tbody></table>`;
    const rows = [
      row('1', 'base1q', '<br>', 'base2q'),
      row('2', 'base3q', '<br>', 'base4q ann'),
      row('3', 'base5q', '<br>', 'base6q'),
    ];
    document.body.innerHTML = `<main data-lumivex-ele-id="m">${table(...rows)}</main>`;
    const before = at('m').innerHTML;
    at('2').remove();
    // Recorded as a change of the whole content and not as the deletion of a row, so the undo has
    // to find out by itself that the row is the difference.
    pushFormatChange(at('m'), before);
    noteDocumentApplied(1, null);
    at('m').innerHTML = table(
      rows[0]!,
      rows[1]!.replace('ann', 'anna14q&nbsp; an') + rows[2]!.replace('<br>', '&nbsp;be'),
    );
    undoManager.undo();
    // The words run from base0q to base6q, which makes seven. A second copy of the row that has
    // come back would give more, a lost row fewer.
    expect(at('m').textContent!.match(/base\dq/g)).toHaveLength(7);
  });

  test('of a deleted row leaves it its columns when only the cell of a colleague’s word has come back', () => {
    const cell = (id: string, words: string) => `<td data-lumivex-ele-id="${id}">${words}</td>`;
    const row = (cells: string) => `<tr data-lumivex-ele-id="r">${cells}</tr>`;
    const table = (row: string) => `<table><tbody data-lumivex-ele-id="t">${row}</tbody></table>`;
    const words = () => Array.from(document.querySelectorAll('td'), (td) => td.textContent!.trim());
    // The same row is deleted once as an element and once as a change of its table's content. Both
    // kinds of step have to fill in the missing cells.
    for (const step of ['deletion', 'change']) {
      document.body.innerHTML = table(row(cell('1', 'bread') + cell('2', '') + cell('3', '7')));
      const deletion = buildElementDeleteOp(at('r'));
      const before = at('t').innerHTML;
      at('r').remove();
      if (step === 'deletion') undoManager.push(deletion);
      else pushFormatChange(at('t'), before);
      noteDocumentApplied(1, null);
      // The row is back with three cells, but the outer two are empty and have no ids. The undo
      // must fill these by their column and leave "fresh" in the middle.
      at('t').innerHTML = row(`<td></td>${cell('2', 'fresh')}<td></td>`);
      expect(undoManager.undo()).toBe(true);
      expect(words()).toEqual(['bread', 'fresh', '7']);
    }
  });

  test('of a deleted column leaves out the row that a colleague has deleted since', () => {
    const table = (...rows: string[]) => {
      // Every digit becomes a cell with that digit as its id, and a row is named after its first
      // one. So "13" is the first row without its second column.
      const cells = (row: string) =>
        row.replace(/./g, (id) => `<td data-lumivex-ele-id="${id}">word ${id}</td>`);
      const written = rows.map((row) => `<tr data-lumivex-ele-id="row ${row[0]}">${cells(row)}</tr>`);
      return `<table data-lumivex-ele-id="x"><tbody data-lumivex-ele-id="t">${written.join('\n')}</tbody></table>`;
    };
    document.body.innerHTML = `<main data-lumivex-ele-id="m">${table('123', '456', '789')}</main>`;
    const before = at('m').innerHTML;
    at('m').innerHTML = table('13', '46', '79');
    pushFormatChange(at('m'), before);
    noteDocumentApplied(1, null);
    at('m').innerHTML = table('13', '79');
    expect(undoManager.undo()).toBe(true);
    // The second column returns in the two rows that are left, as 2 and 8, while 4, 5 and 6 stay
    // away. White space before tags is taken out on both sides, as the line breaks between rows
    // don't matter here.
    expect(at('m').innerHTML.replace(/\s+(?=<)/g, '')).toBe(table('123', '789').replace(/\s+(?=<)/g, ''));
  });

  test.each([
    ['a row', '123/456/789', '123/789'],
    ['a column', '123/456/789', '13/46/79'],
  ])('and redo of %s of a document’s table leaves no single cells of it', (_, before, after) => {
    const table = (rows: string) => {
      const written = rows.split('/').map((row) => {
        const cells = row.replace(/./g, (id) => `<td data-lumivex-ele-id="${id}">word${id}</td>`);
        return `<tr data-lumivex-ele-id="row ${row[0]}">${cells}</tr>`;
      });
      return `<table data-lumivex-ele-id="x"><tbody data-lumivex-ele-id="t">${written.join('\n')}</tbody></table>`;
    };
    const shape = () =>
      Array.from(document.querySelectorAll('tr'), ({ cells }) =>
        Array.from(cells, (cell) => cell.textContent.replace('word', '')).join(''),
      ).join('/');
    // Failures are gathered instead of stopping at the first, so that one run shows which of the
    // four combinations went wrong.
    const wrong: string[] = [];
    // Without words of others, the row or column goes as a whole. Once a colleague has written in
    // cell 5, which lies in the row and in the column alike, it has to stay whole, with all three
    // cells.
    for (const [words, wanted] of [
      ['', after],
      ['theirs', before.replace('5', '5 theirs')],
    ] as const) {
      for (const isInsertion of [false, true]) {
        document.body.innerHTML = `<main data-lumivex-ele-id="m"><p>Text</p>${table(isInsertion ? after : before)}</main>`;
        const inner = at('m').innerHTML;
        at('m').innerHTML = `<p>Text</p>${table(isInsertion ? before : after)}`;
        pushFormatChange(at('m'), inner);
        // In both directions the page has to show the full table before others write, since cell 5
        // must exist. A deletion is therefore undone first and then redone, while an insertion is
        // simply undone.
        if (!isInsertion) undoManager.undo();
        noteDocumentApplied(1, null);
        at('5').append(words && ` ${words}`);
        // The mark in cell 1, which lies outside the changed row or column, has to survive each
        // step.
        at('1').append('!');
        if (isInsertion) undoManager.undo();
        else undoManager.redo();
        if (shape() !== wanted.replace('1', '1!')) wrong.push(`${isInsertion} ${words}: ${shape()}`);
        if (isInsertion) undoManager.redo();
        else undoManager.undo();
        // On the way back there is nothing to restore where the cells had stayed for others;
        // otherwise the full table returns.
        if (shape() !== (words ? wanted : before).replace('1', '1!'))
          wrong.push(`and back ${isInsertion} ${words}: ${shape()}`);
      }
    }
    expect(wrong).toEqual([]);
  });

  test('of a new table leaves the row in which others have written, with all of its cells', () => {
    const cell = (id: string, words = '') => `<td data-lumivex-ele-id="${id}">${words}</td>`;
    const rows = `<tr data-lumivex-ele-id="r">${cell('1', 'one')}${cell('2')}</tr><tr data-lumivex-ele-id="s">${cell('3')}</tr>`;
    const table = `<table data-lumivex-ele-id="t"><tbody data-lumivex-ele-id="y">${rows}</tbody></table>`;
    document.body.insertAdjacentHTML('beforeend', table);
    pushElementInsert(document.body, 2, table);
    noteDocumentApplied(1, null);
    at('2').textContent = 'theirs';
    undoManager.undo();
    // The row with the colleague's word stays with its first cell, so that "theirs" remains in the
    // second column. The other row holds nothing of others and goes.
    expect(Array.from(document.querySelectorAll('td'), (td) => td.textContent)).toEqual(['one', 'theirs']);
  });

  test('of a deleted point doesn’t double its words when others have written in the one below it', () => {
    const point = (id: string, inner = '') => `<li data-lumivex-ele-id="${id}">word${id}${inner}</li>`;
    document.body.innerHTML = `<ul data-lumivex-ele-id="u">${point('1', `<ul data-lumivex-ele-id="v">${point('2')}${point('3')}</ul>`)}</ul>`;
    const deletion = buildElementDeleteOp(at('1'));
    at('1').remove();
    undoManager.push(deletion);
    undoManager.undo();
    noteDocumentApplied(1, null);
    at('2').append(' theirs');
    // The text with the colleague's word in the inner point is what must come out again. What the
    // redo leaves of the list in between is not checked, just that nothing is lost or doubled
    // after the undo.
    const there = document.body.textContent;
    undoManager.redo();
    undoManager.undo();
    expect(document.body.textContent).toBe(there);
  });

  test('of a moved paragraph takes along what others have written in it', () => {
    at('a').textContent = 'aone';
    // A reorder is recorded as the content of the body before and after it. Both hold "aone",
    // which is out of date once others have written, so the undo may take from them the order but
    // not the words.
    const previousInnerHTML = document.body.innerHTML;
    at('b').after(at('a'));
    undoManager.push({
      type: 'elementReorder',
      timestamp: 0,
      domPath: [],
      cssSelector: 'body',
      previousInnerHTML,
      newInnerHTML: document.body.innerHTML,
    });
    arrives('<p "b">two more</p><p "a">annone</p>', 10);
    performUndo();
    expect(shown()).toBe('a: annone, b: two more');
  });

  test('of a moved paragraph that others have moved back brings it no second time', () => {
    at('b').insertAdjacentHTML('afterend', '<p data-lumivex-ele-id="c">three</p>');
    const previousInnerHTML = document.body.innerHTML;
    at('a').after(at('c'));
    undoManager.push({
      type: 'elementReorder',
      timestamp: 0,
      domPath: [],
      cssSelector: 'body',
      previousInnerHTML,
      newInnerHTML: document.body.innerHTML,
    });
    // The order is already the one from before the move, and c has new words. The undo must
    // recognise c by its id and not add the recorded "three" as another paragraph.
    arrives('<p "a">one</p><p "b">two</p><p "c">new three</p>', 10);
    performUndo();
    expect(shown()).toBe('a: one, b: two, c: new three');
  });

  test('of an empty paragraph leaves what others have written in it', () => {
    at('a').insertAdjacentHTML('afterend', '<p data-lumivex-ele-id="c"><br></p>');
    // The inserted paragraph holds a line break and no words. Everything that stands in it later
    // is therefore from others, and the undo has nothing of its own to remove.
    pushElementInsert(document.body, 1, at('c').outerHTML);
    arrives('<p "a">one</p><p "c">theirs</p><p "b">two</p>', 6);
    performUndo();
    expect(shown()).toBe('a: one, c: theirs, b: two');
  });

  test('finds the words in the paragraph to which others have joined theirs', () => {
    retype('b', 'two of mine');
    // Paragraph b no longer exists, and its text stands at the end of a. The undo looks for the
    // typed " of mine" there and leaves " two", which was in b before.
    arrives('<p "a">one two of mine</p>', 1);
    performUndo();
    expect(shown()).toBe('a: one two');
  });

  test('finds the words where others have joined the paragraph to the one before, and parted it behind them', () => {
    retype('b', 'mine two');
    arrives('<p "a">onemine two</p>', 7);
    // Paragraph b exists again, but the typed "mine " has stayed behind in a. Looking in the
    // paragraph of the step alone would find nothing to take.
    arrives('<p "a">onemine </p><p "b">two</p>', 8);
    performUndo();
    expect(shown()).toBe('a: one, b: two');
  });

  test('finds the words in the paragraph that others have split off, and nothing like them in another', () => {
    retype('a', 'one, my word');
    // The typed words now make up the whole of c, but b also begins with "my word". They are taken
    // from the part that was split off, which is left empty.
    arrives('<p "a">one,</p><p "c">my word</p><p "b">my words are two</p>', 2);
    performUndo();
    expect(shown()).toBe('a: one, c: , b: my words are two');
  });

  test('leaves a new line of others its words, which read like those that go', () => {
    retype('a', 'one more');
    // The others' line begins with "more" as well, but it was not split off from a, which still
    // holds the typed word itself.
    arrives('<p "a">one more</p><p "c">more of theirs</p><p "b">two</p>', 10);
    performUndo();
    expect(shown()).toBe('a: one, c: more of theirs, b: two');
  });

  test('of a line that others have deleted leaves the one above, which says the same', () => {
    retype('b', 'one');
    // The typed "one" went with b. The same word in a was there from the start, so the undo must
    // not take it as a substitute.
    arrives('<p "a">one</p>', 11);
    performUndo();
    expect(shown()).toBe('a: one');
  });

  test('leaves a line to write in where others have taken the other words away', () => {
    retype('a', 'one mine');
    // Others have removed "one " and left the typed word. Once the undo takes that too, a line
    // break keeps the empty paragraph open for writing.
    arrives('<p "a">mine</p><p "b">two</p>', 9);
    performUndo();
    expect(at('a').innerHTML).toBe('<br>');
  });

  test('leaves the page alone, and tells nobody, when others have changed the very words', () => {
    retype('a', 'mine');
    noteDocumentApplied(2, null);
    at('a').textContent = 'theirs';
    performUndo();
    expect(at('a').textContent).toBe('theirs');
    // The step still moves to the redo stack although it changed nothing, so that the next undo
    // gets to the step before it.
    expect(undoManager.redoStack).toHaveLength(1);
    expect(on('history:applied')).toEqual([]);
  });

  test('tells what it was, and points at it', () => {
    const before = at('a').outerHTML;
    at('a').title = 'x';
    pushElementReplace(at('a'), before, undefined, 'Title');
    performUndo();
    expect(on('history:applied')).toEqual([{ dir: 'undo', kind: 'change' }]);
    expect(document.querySelectorAll('[data-testid="history-flash"]')).toHaveLength(1);
  });

  test('that takes the selected element away clears the selection', () => {
    const el = document.createElement('p');
    // The step is written by hand before the element is in the page; the undo finds it by the id
    // in the recorded markup.
    undoManager.push({
      type: 'elementInsert',
      timestamp: 0,
      elementId: 'b',
      parentDomPath: [],
      parentCssSelector: '',
      childIndex: 0,
      insertedOuterHTML: '<p data-lumivex-ele-id="new"></p>',
    });
    el.setAttribute('data-lumivex-ele-id', 'new');
    at('b').append(el);
    setSelectedElement(el);
    performUndo();
    // The import is a live binding, so this reads the selection as it is after the undo.
    expect([el.isConnected, selectedElement]).toEqual([false, null]);
  });

  test('in a document puts the caret at the end of the change', () => {
    document.body.innerHTML =
      '<section data-lx-doc-tab data-lumivex-ele-id="tab" contenteditable="true"><p data-lumivex-ele-id="a">one two</p></section>';
    provideTextEditing({
      // The tab is the host of the caret here, not the single paragraph, so offsets are counted
      // through the text of the whole tab.
      isCaretTextHost: (el) => el === at('tab'),
      caretContextFor: () => ({ container: at('tab'), profile: {} as EditorProfile }),
    });
    provideToHistory({ textOffsetAt, rangeAtTextOffset });
    setDocShellOn(true);
    at('tab').focus();
    retype('a', 'one big two');
    // Puts the caret at the start, away from the place where it is expected, so that the undo has
    // to move it.
    getSelection()!.collapse(at('a').firstChild, 0);
    performUndo();
    // The undo takes "big " out of "one big two", and the change ends behind "one ", at 4. The
    // redo puts it in again and ends behind "one big ", at 8.
    expect([getSelection()!.focusNode?.textContent, getSelection()!.focusOffset]).toEqual(['one two', 4]);
    performRedo();
    expect(getSelection()!.focusOffset).toBe(8);
    expect(document.querySelector('[data-testid="history-flash"]')).toBeNull();
    // The shell and the text editing are switched back for the tests below, which work on a plain
    // page.
    setDocShellOn(false);
    provideTextEditing({ isCaretTextHost: () => false, caretContextFor: () => null });
  });
});

test('a slide on stage stays there when its markup is put back', () => {
  retype('a', 'changed');
  // Set after the step was recorded, so the old markup doesn't contain it. The undo must carry it
  // over from the element that is there now.
  at('a').setAttribute(ON_STAGE_ATTR, '');
  undoManager.undo();
  expect(at('a').outerHTML).toBe(`<p data-lumivex-ele-id="a" ${ON_STAGE_ATTR}="">one</p>`);
});

test('a restored page keeps the tools of the runtime', () => {
  const tool = document.createElement('i');
  tool.setAttribute('data-veskarune-overlay', 'toast');
  document.body.append(tool);
  restoreDocumentFromSnapshot('<html lang="de"><head></head><body class="x"><p>before</p></body></html>');
  // Language, class and content all come from the snapshot. The tool is empty, so it adds nothing
  // to the text, and whether it has stayed is checked by itself.
  expect([document.documentElement.lang, document.body.className, document.body.textContent]).toEqual([
    'de',
    'x',
    'before',
  ]);
  expect(tool.isConnected).toBe(true);
});
