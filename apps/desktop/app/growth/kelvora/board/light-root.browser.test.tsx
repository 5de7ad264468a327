// The main screen over a service that is only played: its keys, its companies, and answers that come late or not at all.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { Belief, BeliefInDetail, Decision, Overview } from '#shared/service/growth/kelvora.ts';
import '../../../core/kit/look.css';
import { LightRoot } from './light-root.tsx';

/**
 * Runs the whole screen in a browser against a table of played answers, and looks at what a person
 * would see. Each request is noted in `asked` and answered from `answers`, both set afresh before
 * each test. A test changes entries to make a record fail, or keeps a promise open and settles it
 * later, so that an answer arrives after the person has moved on.
 */
const asked: string[] = [];
/**
 * Keyed by method and route, as in "GET /companies/a". The entry is looked up when the request
 * comes, so a test can replace it halfway.
 */
let answers: Record<string, () => unknown>;
const address = location.href;

beforeEach(async () => {
  await page.viewport(1300, 800);
  history.replaceState(null, '', '/internal/kelvora/board?company=a');
  asked.length = 0;
  answers = {
    'GET /companies': () => ({ companies: ['a', 'b'].map((id) => ({ id, name: `${id}.test` })) }),
    'GET /companies/a': () => overview('a', 5),
    'GET /companies/b': () => overview('b', 1),
  };
  vi.stubGlobal('fetch', async (route: string, { method }: RequestInit) => {
    const name = `${method} ${route.replace('/api/v1/kelvora', '')}`;
    asked.push(name);
    // A route that isn't in the table is answered as the details of a belief. A ready Response
    // passes as it is, which is how a test plays a failure; anything else is sent as JSON.
    const answer = await (answers[name] ?? (() => detailOf(name)))();
    return answer instanceof Response ? answer : Response.json(answer);
  });
});
afterEach(() => {
  // The screen is taken down while fetch is still the played one, so nothing it does on leaving
  // reaches the real one.
  cleanup();
  vi.unstubAllGlobals();
  history.replaceState(null, '', address);
});

/**
 * A higher number means an earlier day: a0 is from 9 January and a4 from the 5th. The day has a
 * single digit, so i has to stay below 9.
 */
const belief = (company: string, i: number): Belief => ({
  id: `${company}${i}`,
  companyId: company,
  statement: `Belief ${company}${i}`,
  createdAt: `2026-01-0${9 - i}`,
  category: 'VALUE',
  importance: 'MINOR',
  signal: 'WEAK',
  supportingCount: 0,
  weakeningCount: 0,
  neutralCount: 0,
  mixedCount: 0,
});
/**
 * The one decision matters: a company without any is led through the first steps when the address
 * names no view.
 */
const overview = (id: string, beliefs: number): Overview => ({
  company: { id, name: `${id}.test` },
  nextAction: { kind: 'next_investigation', offSystem: false, actor: 'Kelvora' },
  snapshot: null,
  beliefs: Array.from({ length: beliefs }, (_, i) => belief(id, i)),
  evidence: [],
  experiments: [],
  decisions: [{ id: `d${id}`, text: 'Go', createdAt: '' } satisfies Decision],
  investigation: null,
  experiment: null,
});
/** The third belief can't be read; the first one's move is confirmed. */
const detailOf = (name: string): BeliefInDetail | Response => {
  // The last part of the route is the belief's id: "GET /companies/a/assumptions/a2" gives a2.
  const id = name.split('/').at(-1)!;
  if (id === 'a2') return new Response(null, { status: 404 });
  const update = {
    id: `move-${id}`,
    confidenceBefore: 20,
    statusBefore: 'WEAK',
    aiSuggestedConfidence: 40,
    aiSuggestedStatus: 'STRONG',
    aiRationale: 'They paid',
    ...(id === 'a0' && { confirmedAt: '2026-02-01' }),
  } as const;
  return { id, statement: `Belief ${id}`, signalRationale: `Why ${id}`, beliefUpdates: [update] };
};

/**
 * Nine characters hold just "Belief a0", without the rest of the card. It is undefined when
 * nothing is picked.
 */
const picked = () => document.querySelector('.kl-light-sel')?.textContent?.slice(0, 9);
const isThere = (selector: string) => document.querySelector(selector) !== null;
const open = async (view = 'board') => {
  await render(<LightRoot path={`/internal/kelvora/${view}`} />);
  // Waits until the record has been read; keys pressed before that would find no cards.
  await expect.poll(() => document.querySelectorAll('.kl-light-loop small')[0]?.textContent).toBe('5 beliefs');
};

// With nothing picked, ArrowUp begins at the last card, and the next ArrowDown goes round to the
// first.
test('the arrows go round the cards, except in a menu, and Escape closes one thing at a time', async () => {
  await open();
  const steps: (string | undefined)[] = [];
  for (const key of ['ArrowUp', 'ArrowDown', 'ArrowDown']) {
    await userEvent.keyboard(`{${key}}`);
    steps.push(picked());
  }
  expect(steps).toEqual(['Belief a4', 'Belief a0', 'Belief a1']);
  await page.getByRole('button', { name: 'View', exact: true }).click();
  // Inside the open menu the arrow leaves the pick on a1, and Escape closes the menu.
  await userEvent.keyboard('{ArrowDown}{Escape}');
  expect([picked(), isThere('.kl-light-pop')]).toEqual(['Belief a1', false]);

  await page.getByRole('button', { name: 'Record an observation' }).click();
  await expect.poll(() => document.activeElement?.tagName).toBe('INPUT');
  await userEvent.keyboard('{Control>}k{/Control}');
  await userEvent.keyboard('a3');
  await expect.element(page.getByRole('option', { name: /^Belief a3/ })).toBeVisible();
  // The palette lies over the drawer here, so this Escape takes the palette alone.
  await userEvent.keyboard('{Escape}');
  expect([isThere('.kl-light-palette'), isThere('.kl-light-drawer[data-open]')]).toEqual([false, true]);
  // Opened again, the palette has forgotten the "a3" typed before. The same key then closes it,
  // and a last Escape reaches the drawer.
  await userEvent.keyboard('{Control>}k{/Control}');
  await expect.element(page.getByRole('combobox', { name: 'Search the record' })).toHaveValue('');
  await userEvent.keyboard('{Control>}k{/Control}');
  await expect.poll(() => isThere('.kl-light-palette')).toBe(false);
  await userEvent.keyboard('{Escape}');
  expect(isThere('.kl-light-drawer[data-open]')).toBe(false);
});

test('four of five beliefs show their moves, and those that wait come first', async () => {
  await open('review');
  await expect.poll(() => document.querySelectorAll('article')).toHaveLength(4);
  const names = [...document.querySelectorAll('article')].map((one) => one.ariaLabel);
  // a2 is missing because it can't be read, and a0 comes last because its move is confirmed.
  expect(names).toEqual(['Belief a1', 'Belief a3', 'Belief a4', 'Belief a0']);
  // The arrows belong to the board view, so here they pick nothing.
  await userEvent.keyboard('{ArrowDown}');
  expect(picked()).toBeUndefined();
});

test('another company takes the place of the first one; its record may fail, and late answers change nothing', async () => {
  let end = (_: Response) => {};
  // The answer stays open until the test calls `end`, which becomes the promise's own resolve once
  // the request is made.
  answers['POST /companies/a/investigation'] = () => new Promise<Response>((resolve) => (end = resolve));
  answers['GET /companies/b'] = () => new Response(null, { status: 404 });
  await open();
  await userEvent.keyboard('{ArrowDown}');
  const pick = async (name: string) => {
    await page.getByRole('button', { name: /^[ab]\.test/ }).click();
    await page.getByRole('menuitemradio', { name }).click();
  };
  // Picking the company that is already shown must not rebuild its board, so the pick stays.
  await pick('a.test');
  expect(picked()).toBe('Belief a0');
  await page.getByRole('button', { name: 'Choose the next question' }).click();
  await pick('b.test');
  await expect.element(page.getByText('The record of this company could not be read.')).toBeVisible();
  expect(location.search).toBe('?company=b');
  const counts = [...document.querySelectorAll('.kl-light-loop small')].map((one) => one.textContent);
  // Without a record there are dashes for counts, no next step and no pick left over from the
  // first company.
  expect([counts.join(), isThere('[data-next]'), picked()]).toEqual(['—,—,—,—,—', false, undefined]);
  const before = asked.length;
  // The reasoning for a ends while b is shown. After a short wait there must be neither a further
  // request nor a message about it.
  end(new Response(null, { status: 204 }));
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect([asked.length, isThere('.kl-light-toast[data-shown]')]).toEqual([before, false]);
  await pick('a.test');
  await expect.element(page.getByRole('button', { name: 'Choose the next question' })).toBeVisible();
});

test('what was saved for the company before leaves the record of this one alone', async () => {
  let end = (_: Response) => {};
  answers['POST /companies/a/evidence'] = () => new Promise<Response>((resolve) => (end = resolve));
  let show = () => {};
  // Each request for b puts its own resolve into `show`, so calling it answers the latest one, and
  // an earlier one stays open.
  answers['GET /companies/b'] = () => new Promise((resolve) => (show = () => resolve(overview('b', 1))));
  await open();
  await userEvent.keyboard('{ArrowDown}');
  await page.getByRole('button', { name: 'Record an observation' }).click();
  await page.getByRole('textbox', { name: /^Title/ }).fill('They paid');
  await page.getByRole('textbox', { name: /^Source/ }).fill('Bank');
  await page.getByRole('combobox', { name: /^Direction/ }).selectOptions('SUPPORTS');
  await page.getByRole('button', { name: 'Record it' }).click();
  // The drawer is closed while the save is still under way.
  await userEvent.keyboard('{Escape}');
  await page.getByRole('button', { name: /^a\.test/ }).click();
  await page.getByRole('menuitemradio', { name: 'b.test' }).click();
  await expect.poll(() => asked.at(-1)).toBe('GET /companies/b');
  end(new Response(null, { status: 204 }));
  // The finished save makes the screen read the record again, and it asks for b, which is now
  // shown, and not for a, where the observation was saved.
  await expect.poll(() => asked.filter((one) => one === 'GET /companies/b')).toHaveLength(2);
  show();
  await expect.poll(() => document.querySelector('.kl-light-loop small')?.textContent).toBe('1 belief');
});

test('a move that can’t be read can be asked for again', async () => {
  const waiting = { kind: 'confirm_beliefs', offSystem: false, actor: 'You' } as const;
  // No decision and no view in the address: the first steps stand in place of the board, and the
  // unread belief has to be reported there, too.
  answers['GET /companies/a'] = () => ({ ...overview('a', 1), decisions: [], nextAction: waiting });
  answers['GET /companies/a/assumptions/a0'] = () => new Response(null, { status: 404 });
  await render(<LightRoot path="/internal/kelvora" />);
  await expect.element(page.getByText(/^1 belief could not be read/)).toBeVisible();
  // The details of a1 are used on purpose: detailOf marks the move of a0 as confirmed, and then
  // there would be nothing to confirm.
  answers['GET /companies/a/assumptions/a0'] = () => detailOf('a1');
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.element(page.getByRole('button', { name: 'Confirm the move' })).toBeVisible();
});
