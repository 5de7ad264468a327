/*
 * Runs the placeholders and their cards in a real browser, with mocks in the host's place. One
 * instance serves all the tests, since it offers no way to end it. The body is emptied before each
 * test, yet what the instance knows of earlier ids lives on until its next layout, and a job left
 * running may be stopped two seconds later, in the middle of another test. So checks on stopping
 * name the id. A card is there at once after `open` or `create`; after a mere insertion it has to
 * be polled for.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { PENDING_ID_ATTR, PENDING_JOB_ATTR } from '#shared/page/making/pending-block.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { initPendingBlocks } from './pending-blocks.ts';
import { blockWithPendingId, createPendingElement, describedAs } from './placeholder.ts';
import { pendingRequest } from './request.ts';

/**
 * `suggest` offers words only while nothing is typed; otherwise it answers with an empty rest.
 * `readOnly` has to be false, or no scan would draw a card.
 */
const host = {
  readOnly: () => false,
  start: vi.fn(),
  follow: vi.fn(),
  stop: vi.fn(),
  removed: vi.fn(),
  writeOn: vi.fn(),
  ensureRuntime: vi.fn(),
  suggest: vi.fn(async (_block: Element, typed: string, onRest: (rest: string) => void) =>
    onRest(typed ? '' : 'The tides of June'),
  ),
};
/** A frame has them once. */
const blocks = initPendingBlocks(host);

// Cards hang on the body too, so this takes them away together with their placeholders.
beforeEach(() => {
  document.body.innerHTML = '';
});
// Only the recorded calls are cleared. The implementation of `suggest` stays, so it still answers
// in the next test.
afterEach(() => vi.clearAllMocks());

const card = () => document.querySelector<HTMLElement>('.lxk-pend')!;
/**
 * `appendChild` returns the node it was given, so this is true, as `create` expects of a `place`
 * that has put the element in.
 */
const put = (el: HTMLElement) => document.body.appendChild(el) === el;
/**
 * Only inserts. The card comes when the insertion is noticed, or at once if the test calls `open`.
 */
const add = (description = '', kind = 'chart') => {
  const el = createPendingElement(document, { kind, description });
  document.body.append(el);
  return el;
};

test('what is asked for knows its surroundings', () => {
  // The h5 stands nearer than the h1, but the search above the block takes h1 to h4 only, so Tides
  // is the heading. The classes of `main` don't count either: only the two neighbours and the
  // parent are asked, and here that parent is the section.
  document.body.innerHTML = `<main class="calm editing-x"><h1>Tides</h1><h5>x</h5><div>${'<p>before </p>'.repeat(300)}</div>
    <section><p class="lead">just before</p></section></main>`;
  const block = createPendingElement(document, { kind: 'chart', description: 'Heights', dataset: 'June' });
  document.querySelector('section')!.append(block);
  block.insertAdjacentHTML('afterend', '<p>after</p><style>no{}</style>');
  const request = pendingRequest(block, 'doc');
  expect(request.pendingId).toMatch(/^lxp_[\w-]{6,48}$/);
  expect(request).toMatchObject({ kind: 'chart', description: 'Heights', dataset: 'June', surface: 'doc' });
  expect(request.context).toMatchObject({
    before: 'just before',
    after: 'after',
    heading: 'Tides',
    classes: ['lead'],
  });
  const next = createPendingElement(document, { kind: 'quiz', description: '' });
  document.querySelector('div')!.append(next);
  // The 300 paragraphs hold more than 1500 characters. Gathering stops once the texts alone reach
  // 1500; the line breaks between them come on top, so the joined text is longer and is cut to
  // exactly its last 1500.
  expect(pendingRequest(next, 'doc').context.before).toHaveLength(1500);
});

test('an empty one asks, takes what is offered, and starts', async () => {
  expect(blocks.create({ kind: 'chart', description: '' }, put)).toBe(true);
  const field = card().querySelector('textarea')!;
  // Without a description `open` starts nothing and puts the caret into the card's field.
  expect(document.activeElement).toBe(field);
  await expect.poll(() => card().textContent).toContain('The tides of June');
  await userEvent.keyboard('{Enter}');
  const block = document.querySelector<HTMLElement>(`[${PENDING_ID_ATTR}]`)!;
  expect(describedAs(block)).toBe('The tides of June');
  expect(host.start).toHaveBeenCalledWith(block);
  expect(card().dataset.state).toBe('running');
  // The slot is that of the placeholder itself, the first authored child, and is handed over once
  // the job has been started.
  expect(host.writeOn).toHaveBeenCalledWith(document.body, 0);
});

test('more than can be read is not cut: the person hears of it, and shortens it', async () => {
  blocks.create({ kind: 'table', description: '' }, put);
  // Its placeholder goes once Vyr offers something.
  const field = page.getByRole('textbox');
  // Nine characters 300 times make 2700, which the card refuses with an alert. The same card stays
  // usable, so the shorter text below leads to the one and only start.
  await userEvent.fill(field, 'Boat 12, '.repeat(300));
  await userEvent.keyboard('{Enter}');
  expect(card().querySelector('[role=alert]')!.textContent).toBe('That is too much for one go. Ask for less.');
  expect(host.start).not.toHaveBeenCalled();
  await userEvent.fill(field, 'Boat 12');
  await userEvent.keyboard('{Enter}');
  expect(host.start).toHaveBeenCalledOnce();
});

test('words that are half-typed go with the page', async () => {
  blocks.create({ kind: 'chart', description: '' }, put);
  const block = document.querySelector<HTMLElement>(`[${PENDING_ID_ATTR}]`)!;
  await userEvent.keyboard('Heights of');
  await expect.poll(() => describedAs(block)).toBe('Heights of');
  await userEvent.keyboard(' June');
  // Leaving the field stores the words at once, so the next line reads them without polling. They
  // go into the caption and start nothing.
  card().querySelector('textarea')!.blur();
  expect(describedAs(block)).toBe('Heights of June');
  expect([host.start.mock.calls, card().dataset.state]).toEqual([[], 'ask']);
});

test('a film that has come behind its placeholder takes that away', async () => {
  const block = add('Tides', 'video');
  block.setAttribute(PENDING_JOB_ATTR, 'motion:one');
  // Gives the scan a turn with the job set but no film there. A film's job alone must not take the
  // placeholder away; the film has to be its very next sibling.
  await new Promise((resolve) => setTimeout(resolve));
  expect(block.isConnected).toBe(true);
  block.insertAdjacentHTML('afterend', '<figure class="lx-motion-embed"></figure>');
  await expect.poll(() => block.isConnected).toBe(false);
});

test('a job is followed until its element has landed', async () => {
  const block = add('Heights');
  const id = block.getAttribute(PENDING_ID_ATTR)!;
  blocks.open(block);
  const preview = 'data:image/png;base64,iVBORw0KGgo=';
  // A preview that is no image data gives the card no picture, though the rest of the state is
  // taken over.
  blocks.setState(id, { status: 'running', label: 'drawing', jobId: 'j1', preview: 'javascript:x' });
  expect(card().querySelector('img')).toBeNull();
  const label = card().querySelector('.lxk-pend-label');
  blocks.setState(id, { status: 'running', label: 'checking', jobId: 'j1', preview });
  // The same node, not just the same words: from running to running the card is changed in place
  // and not drawn anew.
  expect(card().querySelector('.lxk-pend-label')).toBe(label);
  expect(label!.textContent).toBe('Checking it');
  expect(card().querySelectorAll('img')).toHaveLength(1);
  expect(block.getAttribute(PENDING_JOB_ATTR)).toBe('j1');
  blocks.setState(id, { status: 'done', jobId: 'j1' });
  expect(block.hasAttribute(PENDING_JOB_ATTR)).toBe(false);
  const landed = document.createElement('figure');
  // The landed element carries on the placeholder's element id. By that, and by its lacking the
  // placeholder's attribute, `landed` finds it.
  landed.setAttribute(ELEMENT_ID_ATTR, getOrAssignElementId(block));
  // A script set through `innerHTML` doesn't run by itself, so the value read below shows that
  // `landed` brought it to life.
  landed.innerHTML = '<script>window.__landed = 1</script>';
  // Somebody writes above it meanwhile.
  block.before(document.createElement('p'));
  block.replaceWith(landed);
  blocks.landed(id, {});
  expect((window as { __landed?: number }).__landed).toBe(1);
  // The index is counted at landing. The paragraph put in above is 0, so the element is 1,
  // although its placeholder began at 0.
  expect(host.writeOn).toHaveBeenCalledWith(document.body, 1);
  await expect.poll(card).toBeNull();
  expect(host.stop).not.toHaveBeenCalledWith(id);
});

test('what is still told of a job that was stopped changes nothing', async () => {
  const block = add('Heights');
  const id = block.getAttribute(PENDING_ID_ATTR)!;
  blocks.open(block);
  const running = { status: 'running', label: 'drawing', jobId: 'j5' } as const;
  blocks.setState(id, running);
  card().querySelector<HTMLElement>('.lxk-pend-doors button')!.click();
  expect(host.stop).toHaveBeenCalledWith(id);
  // A late report carries a job id, and `setState` drops such a one while the card asks. A new
  // start carries none yet, so it still gets through.
  blocks.setState(id, running);
  expect([card().dataset.state, block.hasAttribute(PENDING_JOB_ATTR)]).toEqual(['ask', false]);
});

test('what another window has put in is not stopped, and comes to life when this one hears of it', async () => {
  const block = add('Heights');
  const id = block.getAttribute(PENDING_ID_ATTR)!;
  blocks.open(block);
  blocks.setState(id, { status: 'running', label: 'drawing', jobId: 'j3' });
  const landed = document.createElement('figure');
  landed.setAttribute(ELEMENT_ID_ATTR, getOrAssignElementId(block));
  landed.innerHTML = '<script>window.__landed = 3</script>';
  block.replaceWith(landed);
  await expect.poll(card).toBeNull();
  // Longer than the 2000 ms after which a running job without its placeholder is stopped. When
  // that time is up the element is found by its id, so the job isn't stopped and its state is kept
  // for the call below.
  await new Promise((resolve) => setTimeout(resolve, 2200));
  blocks.landed(id, {});
  expect((window as { __landed?: number }).__landed).toBe(3);
  expect(host.stop).not.toHaveBeenCalledWith(id);
});

test('one that comes with the page goes on, and a copy of it asks', async () => {
  const block = add('Heights');
  block.setAttribute(PENDING_JOB_ATTR, 'j2');
  // The clone has the same pending id and the same job. The scan goes in document order, so the
  // first keeps both, while the second gets a new id and loses the job.
  const copy = block.cloneNode(true) as HTMLElement;
  block.after(copy);
  await expect.poll(() => document.querySelectorAll('.lxk-pend').length).toBe(2);
  expect(host.follow.mock.calls).toEqual([[block.getAttribute(PENDING_ID_ATTR), 'j2']]);
  expect(copy.getAttribute(PENDING_ID_ATTR)).not.toBe(block.getAttribute(PENDING_ID_ATTR));
  expect([...document.querySelectorAll<HTMLElement>('.lxk-pend')].map((el) => el.dataset.state)).toEqual([
    'running',
    'ask',
  ]);
  expect(host.start).not.toHaveBeenCalled();
});

test('one that a colleague has just asked for is followed, though it was seen before', async () => {
  const block = add('Heights');
  // A card that merely asks after a scan leaves no entry in the states. That is why the job that
  // turns up next under the same id still counts as begun and is followed.
  await expect.poll(() => card()?.dataset.state).toBe('ask');
  const asked = block.cloneNode(true) as HTMLElement;
  asked.setAttribute(PENDING_JOB_ATTR, 'j4');
  block.replaceWith(asked);
  await expect.poll(() => card().dataset.state).toBe('running');
  const id = block.getAttribute(PENDING_ID_ATTR)!;
  expect(host.follow.mock.calls).toEqual([[id, 'j4']]);
  // Other states that aren't running take the job off the placeholder; this one leaves it, as
  // whoever makes the element finds the place by it.
  blocks.setState(id, { status: 'elsewhere', jobId: 'j4' });
  expect(asked.getAttribute(PENDING_JOB_ATTR)).toBe('j4');
});

test('a film that somebody else has asked for isn’t offered once more while it can still come', async () => {
  const block = add('The tides', 'video');
  await expect.poll(() => card()?.dataset.state).toBe('ask');
  const id = block.getAttribute(PENDING_ID_ATTR)!;
  const doors = () => [...card().querySelectorAll('.lxk-pend-doors button')].map((one) => one.textContent);
  blocks.setState(id, { status: 'elsewhere', jobId: 'motion:m1' });
  expect(doors()).not.toContain('Try again');
  // Only `Date` jumps ahead, by an hour; timers and frames run on as usual. The state is set once
  // more so that the card is drawn under the later time.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 });
  blocks.setState(id, { status: 'elsewhere', jobId: 'motion:m1' });
  vi.useRealTimers();
  expect(doors()).toContain('Try again');
});

test('the text below makes room, and a hidden one hides its card', async () => {
  const block = add('Heights');
  document.body.insertAdjacentHTML('beforeend', '<p id="below">below</p>');
  await expect.poll(() => card()?.offsetHeight).toBeGreaterThan(60);
  const below = document.getElementById('below')!;
  await expect
    .poll(() => below.getBoundingClientRect().top - card().getBoundingClientRect().bottom)
    .toBeGreaterThanOrEqual(0);
  // No child comes or goes here: the observed size changes, and that brings about the layout. The
  // placeholder is still in the page, so its card is hidden and not removed.
  block.style.display = 'none';
  await expect.poll(() => card().hidden).toBe(true);
  block.style.display = '';
  await expect.poll(() => card().hidden).toBe(false);
});

test('on a slide it takes its box along, unless something else is in that', () => {
  const box = (inner: string) => `<div data-lumivex-box>${inner}</div>`;
  document.body.innerHTML = `<section data-lumivex-slide>${box('')}${box('<p>one</p>')}</section>`;
  // The list is static, so the first box may vanish during the loop. Its card goes at once as
  // well, so `card()` finds the new one in the second round.
  for (const each of document.querySelectorAll('[data-lumivex-box]')) {
    const block = createPendingElement(document, { kind: 'quiz', description: '' });
    each.append(block);
    blocks.open(block);
    card().querySelector<HTMLElement>('[aria-label="Remove"]')!.click();
  }
  expect([...document.querySelectorAll('[data-lumivex-box]')].map((each) => each.innerHTML)).toEqual([
    '<p>one</p>',
  ]);
});

test('taking it away gives the caret back, and a line to sign needs no card', () => {
  blocks.open(add('', 'quiz'));
  card().querySelector<HTMLElement>('[aria-label="Remove"]')!.click();
  expect(document.querySelector(`[${PENDING_ID_ATTR}]`)).toBeNull();
  expect(host.removed).toHaveBeenCalledWith(document.body, 0, { returnCaret: true });
  expect(createPendingElement(document, { kind: 'signature', description: 'Witness' }).outerHTML).toContain(
    'Witness',
  );
  // The quote and bracket would end the attribute selector early and make `querySelector` throw,
  // were the id not escaped.
  expect(blockWithPendingId('x"]')).toBeNull();
});
