/*
 * Runs edits against a small page and looks at both places where they arrive: the entries on the
 * shared undo stack and the messages to the host, sorted by channel. The page, the stack and the
 * recorded messages start afresh before every test. Where a test records a change of markup, it
 * changes the page first and calls the recording function after that, because the new side is read
 * from the page. The tests at the end follow the reports that come from changed content, with fake
 * timers where a delay matters.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { sendContentChanged } from '../frame/content-report.ts';
import { replaceHost } from '../frame/host-link.ts';
import { addUndoFollowers, undoManager } from '../history/undo-history.ts';
import { flySignature } from './element-edit-events.ts';
import { emitOperation } from './emit-operation.ts';
import { elementInsertOp, pushElementInsert, pushTextEdit, pushUndo, recordSteps } from './record-edit.ts';
import { sendReorderContentChanged } from './report-reorder.ts';

/**
 * Payloads by channel, in the order of sending. A channel that nobody used has no key, so `{}`
 * means that nothing at all was posted.
 */
let posted: Record<string, unknown[]> = {};

beforeEach(() => {
  // The undo manager is shared by the whole module; entries of an earlier test would shift the
  // indexes that are checked here.
  undoManager.undoStack = [];
  document.body.innerHTML =
    '<main data-lumivex-ele-id="m"><p data-lumivex-ele-id="a">one</p><p data-lumivex-ele-id="b">two</p></main>';
  posted = {};
  replaceHost((channel, [payload]) => {
    // `collab` is left out so that the exact comparisons below don't depend on it.
    const { collab: _, ...told } = payload as { collab?: unknown };
    (posted[channel] ??= []).push(told);
  });
});

const at = (id: string) => document.querySelector<HTMLElement>(`[data-lumivex-ele-id="${id}"]`)!;
/**
 * The wire form keeps the id and the time of these and drops `domPath` and `cssSelector`, as the
 * expected objects below show.
 */
const place = { timestamp: 1, elementId: 'a', domPath: [0], cssSelector: 'p' };

// Each row holds an entry and what is posted for it; `undefined` stands for an entry that posts
// nothing.
test.each<[UndoEntry, object | undefined]>([
  [{ type: 'composite', timestamp: 1, operations: [] }, undefined],
  [{ type: 'aiEdit', timestamp: 1, sessionId: 's' }, undefined],
  [
    { type: 'styleChange', ...place, property: 'left', newValue: '1px', previousValue: '' },
    { type: 'styleChange', elementId: 'a', timestamp: 1, property: 'left', newValue: '1px' },
  ],
  [
    { type: 'attributeChange', ...place, attribute: 'title', newValue: null, previousValue: 'x' },
    { type: 'attributeChange', elementId: 'a', timestamp: 1, attribute: 'title', newValue: null },
  ],
  [
    { type: 'textEdit', ...place, newOuterHTML: '<p contenteditable="true">x</p>', previousOuterHTML: '' },
    { type: 'textEdit', elementId: 'a', timestamp: 1, newOuterHTML: '<p>x</p>' },
  ],
])('posts what the shell needs and no more: $type', (entry, wire) => {
  emitOperation(entry);
  expect(posted.operation?.[0]).toEqual(wire);
});

describe('typing', () => {
  test('is recorded with the ids that it was given, whatever the caller says the new side is', () => {
    const before = at('a').outerHTML;
    at('a').innerHTML = 'one <b>more</b>';
    // The third argument is ignored: the recorded side has the `b` from the page, with the id that
    // `pushTextEdit` gave it.
    pushTextEdit(at('a'), before, 'something else');
    expect(undoManager.undoStack[0]).toMatchObject({
      previousOuterHTML: before,
      newOuterHTML: expect.stringMatching(/one <b data-lumivex-ele-id="\w+">more<\/b>/),
    });
    expect(posted.operation).toHaveLength(1);
  });

  test('that has only brought an id is told, and no step that one could take back', () => {
    // The pattern has no `g` flag, so it takes away the paragraph's own id. Both sides are then
    // equal once ids are disregarded, which leads to a post without an undo step.
    pushTextEdit(at('a'), at('a').outerHTML.replace(/ data-lumivex-ele-id="\w+"/, ''));
    expect([undoManager.undoStack, posted.operation?.length]).toEqual([[], 1]);
  });

  test('that only the editor can see is not recorded, nor is an element that has gone', () => {
    const el = at('a');
    const before = el.outerHTML;
    el.className = 'editing-active';
    pushTextEdit(el, before);
    el.textContent = 'changed';
    el.remove();
    // Here the text does differ, but the element is no longer in the body, and `pushTextEdit`
    // returns before it compares anything.
    pushTextEdit(el, before);
    expect([undoManager.undoStack, posted]).toEqual([[], {}]);
  });
});

test.each([
  ['one change is a step by itself', ['left']],
  ['several are one step', ['left', 'top']],
])(
  '%s, and what follows it belongs to it: the shell hears of each once, in the order of the changes',
  (_what, properties) => {
    const styled = (property: string): UndoEntry => ({
      ...place,
      type: 'styleChange',
      property,
      newValue: '1px',
      previousValue: '',
    });
    // The follower posts its own step and returns it to be added. `recordSteps` posts the given
    // steps before it pushes, so `width` comes last on both sides, and even a single `left` ends
    // up in a composite.
    const leave = addUndoFollowers(() => {
      emitOperation(styled('width'));
      return [styled('width')];
    });
    const steps = properties.map(styled);
    recordSteps(steps, 'Move');
    leave();
    // An empty list must leave no trace; the comparisons below would show an additional post or
    // entry.
    recordSteps([]);
    const all = [...properties, 'width'].map((property) => ({ property }));
    expect(posted.operation).toMatchObject(all);
    expect(undoManager.undoStack).toMatchObject([{ type: 'composite', operations: all }]);
    // The follower's step went into a copy, not into the caller's list.
    expect(steps).toHaveLength(properties.length);
    // With the follower gone, one step is pushed bare, without a composite around it.
    recordSteps(steps.slice(0, 1), 'Move');
    expect(undoManager.undoStack[1]).toMatchObject({ type: 'styleChange' });
  },
);

test('the index of an insertion counts authored children', () => {
  at('m').insertAdjacentHTML('afterbegin', '<i data-veskarune-overlay="toast"></i>');
  // The overlay is now the first child in the DOM. If it counted, index 1 would be `a`; without
  // it, index 1 is `b`. The markup comes from that child, not from the argument.
  expect(elementInsertOp(at('m'), 1, '<p>x</p>').insertedOuterHTML).toBe(at('b').outerHTML);
  // No child stands at 9, so the given markup is kept.
  expect(elementInsertOp(at('m'), 9, '<p>x</p>').insertedOuterHTML).toBe('<p>x</p>');
});

test('beside words the shell also gets what the parent holds', () => {
  at('a').innerHTML = 'o<img data-lumivex-ele-id="i">ne';
  // Index 0 counts elements and can't say that the image stands between "o" and "ne"; the second
  // operation carries the whole inside for that.
  pushElementInsert(at('a'), 0, at('i').outerHTML);
  expect(posted.operation).toMatchObject([{ type: 'elementInsert' }, { newInnerHTML: at('a').innerHTML }]);
});

test('older entries name their element by a selector', () => {
  // The old side alone decides the kind of entry: without the marker there it becomes a
  // replacement, and the marker in the new side stays as plain markup.
  pushUndo({ elementSelector: '#gone', previousHTML: '<p>old</p>', newHTML: '<PARENT_INNER>new' });
  pushUndo({ elementSelector: 'main', previousHTML: '<PARENT_INNER>old', newHTML: '<PARENT_INNER>new' });
  // With no element to read, the new side is taken from the entry, its marker removed, and the
  // path is empty.
  pushUndo({ elementSelector: '#gone', previousHTML: '<PARENT_INNER>old', newHTML: '<PARENT_INNER>new' });
  expect(undoManager.undoStack).toMatchObject([
    { type: 'elementReplace', previousOuterHTML: '<p>old</p>', newOuterHTML: '<PARENT_INNER>new' },
    { type: 'elementReorder', elementId: 'm', previousInnerHTML: 'old', newInnerHTML: at('m').innerHTML },
    { type: 'elementReorder', domPath: [], previousInnerHTML: 'old', newInnerHTML: 'new' },
  ]);
  // `toMatchObject` passes over additional keys, so the missing id needs a check of its own.
  expect(undoManager.undoStack[0]).not.toHaveProperty('elementId');
});

test('a reorder of the body reports the children that differ', () => {
  document.body.innerHTML = '<p data-lumivex-ele-id="a">one</p><p data-lumivex-ele-id="b">two</p>';
  const before = document.body.innerHTML;
  sendReorderContentChanged(document.body, before);
  expect(posted['content-changed']![0]).not.toHaveProperty('elements');
  at('b').title = 'x';
  sendReorderContentChanged(document.body, before);
  expect(posted['content-changed']![1]).toMatchObject({ elements: [{ elementId: 'b' }] });
});

describe('edit events', () => {
  test('come when an element has been quiet, and hold no words', () => {
    vi.useFakeTimers();
    const change = (text: string) => {
      if (text) at('a').textContent = text;
      else at('a').remove();
      sendContentChanged('p');
    };
    sendContentChanged('p');
    vi.advanceTimersByTime(800);
    change('secret words');
    vi.advanceTimersByTime(500);
    // This starts the wait of 800 ms again: 500 ms had passed, and still nothing comes after 799
    // more. The one event spans both changes, from the 3 characters of "one" to the 17 of "more
    // secret words".
    change('more secret words');
    vi.advanceTimersByTime(799);
    expect(posted['element-edit-event']).toBeUndefined();
    vi.advanceTimersByTime(1);
    expect(posted['element-edit-event']).toMatchObject([
      { eleId: 'a', source: 'MANUAL', editKind: 'TEXT', beforeLen: 3, afterLen: 17 },
    ]);
    expect(JSON.stringify(posted['element-edit-event'])).not.toContain('secret');
    at('a').title = 'x';
    sendContentChanged('p');
    vi.advanceTimersByTime(700);
    // The element goes 700 ms into the wait with no further report. The event tells how things
    // stand when the wait ends, so a changed title becomes a deletion.
    at('a').remove();
    vi.advanceTimersByTime(100);
    expect(posted['element-edit-event']![1]).toMatchObject({ eleId: 'a', editKind: 'DELETE' });
    expect(posted['element-edit-event']![1]).not.toHaveProperty('afterSig');
    vi.useRealTimers();
  });

  test('tell an element from what is identified inside it', () => {
    const before = flySignature(at('m'));
    at('a').textContent = 'changed';
    // The words of `a` don't count for `m`, as `a` has an id of its own; text directly in `m`
    // does.
    expect(flySignature(at('m'))).toBe(before);
    at('m').append('x');
    expect(flySignature(at('m'))).not.toBe(before);
  });
});
