// Writing down what was observed and decided, and moving an experiment on.
import { type ReactNode, useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { Experiment, ExperimentStatus, Overview } from '#shared/service/growth/kelvora.ts';
import '../../../core/kit/look.css';
import type { BeliefMove } from '../model/belief-moves.ts';
import { Argument } from './argument.tsx';
import { DecisionSheet } from './decision-sheet.tsx';
import { ExperimentDrawer } from './experiment-drawer.tsx';
import { HistoryView } from './history-view.tsx';
import { RecordObservationDrawer, type RecordObservationDrawerProps } from './record-observation-drawer.tsx';
import { ReviewView } from './review-view.tsx';

/** What the service was asked, and how it answers. */
let asked: [address: string, body: unknown][];
/**
 * May return a promise, so that a test can hold a request open for as long as it needs.
 */
let answer: () => Response | Promise<Response>;

beforeEach(() => {
  asked = [];
  answer = () => Response.json({});
  // A request is noted before it is answered, so refused and unfinished ones count as well. The
  // common start of the address is cut off, which leaves "acme/evidence", and a request without a
  // body is noted with null.
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit) => {
    const sent = body && (await new Response(body).json());
    asked.push([address.replace('/api/v1/kelvora/companies/', ''), sent ?? null]);
    return answer();
  });
});
// The cleanup is returned so that the runner waits for it before the next test renders.
afterEach(() => {
  vi.unstubAllGlobals();
  return cleanup();
});

const button = (name: string | RegExp) => page.getByRole('button', { name });
const field = (name: string) => page.getByRole('textbox', { name });
const alert = () => page.getByRole('alert').query()?.textContent;

const onSaved = vi.fn();

/**
 * Holds the open state as a page would, so that closing really closes the drawer and the button
 * can open it again. The given props come last and replace the defaults, such as the belief.
 */
function Recording(props: Partial<RecordObservationDrawerProps>): ReactNode {
  const [isOpen, setOpen] = useState(true);
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        Open
      </button>
      <RecordObservationDrawer
        open={isOpen}
        company="acme"
        belief={null}
        onClose={() => setOpen(false)}
        onSaved={onSaved}
        {...props}
      />
    </>
  );
}

/**
 * Fills just the three required fields; kind and strength stay at OTHER and WEAK. The spaces
 * around the title matter: the request must carry "Two paid", while a kept draft must still read "
 * Two paid ".
 */
async function fill(): Promise<void> {
  await field('Title').fill(' Two paid ');
  await field('Source').fill('Lyon');
  await page.getByRole('combobox', { name: 'Direction' }).selectOptions('Supports');
}

test('what is missing is named, marked and waits for the keyboard; nothing is sent', async () => {
  await render(<Recording />);
  await field('Title').fill('Two paid');
  // The label of the button itself lists what is missing, so finding it by this name is already a
  // check.
  await button('Needs source, direction').click();
  expect(alert()).toBe('Still needed: source, direction.');
  expect(document.activeElement).toBe(field('Source').element());
  // The marks are read in the order of the page. The title is filled in and must not be among
  // them.
  expect([...document.querySelectorAll('[aria-invalid]')].map((one) => one.getAttribute('name'))).toEqual([
    'source',
    'direction',
  ]);
  expect(asked).toEqual([]);
});

test('an observation is sent once, and its drawer closes empty', async () => {
  // Does nothing until the request is made; then it becomes the function that answers it. Until it
  // is called, the save stays under way.
  let finish = (_: Response) => {};
  answer = () => new Promise((resolve) => (finish = resolve));
  await render(<Recording />);
  await fill();
  // The line between the two is blank and must be dropped, and the others are trimmed, which
  // leaves two limits.
  await field('Limits').fill(' small town \n\nfriends');
  await userEvent.click(button('Record it'));
  // The first request is still open here, so this Enter would send the observation again if
  // submitting did not check for that.
  await userEvent.type(field('Title'), '{Enter}');
  finish(Response.json({}));
  await expect.poll(() => page.getByRole('dialog').query()).toBeNull();
  const body = { title: 'Two paid', description: '', source: 'Lyon', type: 'OTHER', direction: 'SUPPORTS' };
  const rest = { strength: 'WEAK', limitations: ['small town', 'friends'] };
  // Compares the whole list, so a second request would fail it. There is no assumptionId in the
  // body, as the belief is null.
  expect(asked).toEqual([['acme/evidence', { ...body, ...rest }]]);
  expect(onSaved).toHaveBeenCalledExactlyOnceWith('Two paid');
  await button('Open').click();
  await expect.element(field('Title')).toHaveValue('');
});

test('what did not save stays, also while the drawer is closed or another belief has it', async () => {
  // Each save in this test is refused, so the draft must outlive all that follows.
  answer = () => new Response(null, { status: 400 });
  const pays = { id: 'b1', statement: 'Bakers pay' };
  const { rerender } = await render(<Recording belief={pays} />);
  await fill();
  await button('Record it').click();
  await expect.poll(alert).toBe('That did not save. Check the fields and try again.');
  expect(asked[0]![1]).toMatchObject({ assumptionId: 'b1' });
  // Closes the drawer without unmounting it; the text is then expected back with its spaces, as it
  // was typed.
  await userEvent.keyboard('{Escape}');
  await button('Open').click();
  await expect.element(field('Title')).toHaveValue(' Two paid ');
  // The other belief has a draft of its own, which is still empty.
  await rerender(<Recording belief={{ id: 'b2', statement: 'Bakers stay' }} />);
  await expect.element(field('Title')).toHaveValue('');
  // Back at the first belief, now with an experiment. The experiment is not part of the draft's
  // key, so the text is still there, and the criteria appear beside it.
  await rerender(<Recording belief={pays} experiment={EXPERIMENT} />);
  await expect.element(field('Title')).toHaveValue(' Two paid ');
  await expect.element(page.getByText(/They pay/)).toBeVisible();
});

/**
 * The third sentence under sup, "They pay.", is what the tests look for to see that the criteria
 * are shown whole.
 */
const EXPERIMENT: Experiment = {
  id: 'x1',
  title: 'Ten calls',
  status: 'RUNNING',
  createdAt: '2026-11-14T09:00:00Z',
  method: 'Call ten bakers.',
  criteria: { sup: 'Six say yes. They mean it. They pay.', wkn: 'Two do.', cant: 'All else.' },
};

/**
 * The same experiment is both the current one and the only one in the list, so a status given here
 * holds in both places.
 */
function overviewWith(status: ExperimentStatus): Overview {
  const experiment = { ...EXPERIMENT, status };
  const company = { id: 'acme', name: 'Acme' };
  const empty = {
    nextAction: null,
    snapshot: null,
    beliefs: [],
    evidence: [],
    decisions: [],
    investigation: null,
  };
  return { ...empty, company, experiment, experiments: [experiment] };
}

test('an experiment is moved to its next status, or left as it is', async () => {
  const told: string[] = [];
  const closed = vi.fn();
  const more = {
    open: true,
    tell: (message: string) => void told.push(message),
    onClose: closed,
    onMoved: vi.fn(),
  };
  // No experiment in the overview has this id, and the drawer is still expected to show x1, the
  // current one.
  const { rerender } = await render(
    <ExperimentDrawer {...more} overview={overviewWith('RUNNING')} id="gone" />,
  );
  await expect.element(page.getByText('EXPERIMENT · RUNNING')).toBeVisible();
  await button('In full').click();
  await expect.element(page.getByText('They pay.')).toBeVisible();
  await button('Close the experiment →').click();
  await expect.poll(() => told).toEqual(['Close the experiment — recorded']);
  expect(asked).toEqual([['acme/experiments/x1', { status: 'CLOSED' }]]);
  // From here on the service refuses, so the next press must end in the alert.
  answer = () => new Response(null, { status: 409 });
  await button('Close the experiment →').click();
  await expect.poll(alert).toBe('That did not save. Try again.');
  // Twice in all, after one move that was recorded and one that was refused.
  expect(more.onMoved).toHaveBeenCalledTimes(2);
  await button('Not yet').click();
  expect([told.at(-1), closed.mock.calls.length]).toEqual(['Left as it is', 1]);

  // The next step has just come where the last one was pressed.
  const sent = asked.length;
  // Rerendering through APPROVED and back to RUNNING makes the step a new one at the same place.
  // The click then goes straight to the element, without the waiting that a locator does first.
  await rerender(<ExperimentDrawer {...more} overview={overviewWith('APPROVED')} />);
  await rerender(<ExperimentDrawer {...more} overview={overviewWith('RUNNING')} />);
  (button('Close the experiment →').element() as HTMLElement).click();
  expect(asked).toHaveLength(sent);

  await rerender(<ExperimentDrawer {...more} overview={overviewWith('CLOSED')} />);
  await expect.element(page.getByText('This experiment is closed. The record stands.')).toBeVisible();
  expect(button(/→|Not yet/).query()).toBeNull();
  // Still open by its props, but with no experiment to show there must be no dialog.
  await rerender(
    <ExperimentDrawer {...more} overview={{ ...overviewWith('CLOSED'), experiment: null, experiments: [] }} />,
  );
  expect(page.getByRole('dialog').query()).toBeNull();
});

test('a move that was confirmed leaves the list of open ones only once nobody points at it', async () => {
  // One id serves as the move, its belief and the name of its article. Without a date the move
  // counts as open.
  const move = (id: string, confirmedAt?: string): BeliefMove => ({
    id,
    assumptionId: id,
    statement: `Belief ${id}`,
    statusBefore: 'UNKNOWN',
    suggestedStatus: 'WEAK',
    confidenceBefore: 20,
    suggestedConfidence: 60,
    rationale: 'They paid.',
    unknowns: [],
    alternatives: [],
    confirmedAt,
  });
  const shown = (moves: BeliefMove[]) => (
    <ReviewView company="acme" moves={moves} filter="open" onFilter={() => {}} onConfirmed={() => {}} />
  );
  const { rerender } = await render(shown([move('a'), move('b')]));
  const second = page.getByRole('article', { name: 'Belief b' });
  // The place of the second move before the first is confirmed. It is compared again below.
  const top = second.element().getBoundingClientRect().top;
  await button('Confirm the move').first().click();
  await rerender(shown([move('a', '2026-12-01T00:00:00Z'), move('b')]));
  await expect.element(page.getByText(/^Confirmed \S/)).toBeVisible();
  // The filter no longer lets the first move through, yet it must still take up its room. If it
  // went at once, the second would jump up under the pointer, and the next press could confirm the
  // wrong one.
  expect(Math.abs(second.element().getBoundingClientRect().top - top)).toBeLessThan(60);
  // Takes the pointer off the list, after which only the second move may be left.
  await page
    .getByRole('group')
    .first()
    .hover({ position: { x: 5, y: 5 } });
  await expect.poll(() => page.getByRole('article').elements().length).toBe(1);
});

test('a decision is kept until it is on record', async () => {
  answer = () => new Response(null, { status: 400 });
  const [done, onRefused] = [vi.fn(), vi.fn()];
  const sheet = (company: string) => (
    <DecisionSheet open company={company} onClose={done} onSaved={onSaved} onRefused={onRefused} />
  );
  const { rerender } = await render(sheet('acme'));
  const text = field('What are you doing differently?');
  await text.fill('We charge weekly.');
  await button('Record the decision').click();
  await expect.poll(alert).toBe('That did not save. Try again.');
  expect(onRefused).toHaveBeenCalledTimes(1);
  // The other company has no text yet, and must not show the refusal of the first one either.
  await rerender(sheet('other'));
  await expect.element(text).toHaveValue('');
  expect(alert()).toBeUndefined();
  // Nothing is typed again from here on, so the text in the last request can come only from the
  // kept draft.
  await rerender(sheet('acme'));
  answer = () => Response.json({});
  await button('Record the decision').click();
  await expect.poll(() => done.mock.calls.length).toBe(1);
  expect(asked.at(-1)).toEqual(['acme/decisions', { text: 'We charge weekly.' }]);
  await expect.element(text).toHaveValue('');
});

test('the history of another company is never shown for this one', async () => {
  answer = () =>
    Response.json({
      events: [{ id: '1', type: 'COMPANY_NAMED', summary: 'Acme is on record', createdAt: '' }],
    });
  const { rerender } = await render(<HistoryView company="acme" revision={1} />);
  await expect.element(page.getByText('Acme is on record')).toBeVisible();
  answer = () => new Response(null, { status: 404 });
  // Same company, new revision, failed request: the alert and the rows read before must be there
  // together.
  await rerender(<HistoryView company="acme" revision={2} />);
  await expect.poll(alert).toContain('The history could not be read.');
  await expect.element(page.getByText('Acme is on record')).toBeVisible();
  // Checked without waiting, since not even the first render for the other company may show the
  // old rows.
  await rerender(<HistoryView company="other" revision={2} />);
  expect(page.getByText('Acme is on record').query()).toBeNull();
});

test('an argument is short at first, and behind it a word that the service stresses is stressed', async () => {
  await render(<Argument text={'## Reasoning\nThey did NOT pay.\n\n## Overall\nWait.'} />);
  // At first only the part under Overall is shown, though it comes last in the text.
  expect(document.body.textContent).toMatch(/^\s*Wait\.The whole argument/);
  await button('The whole argument').click();
  await expect.element(page.getByText('They did not pay.')).toBeVisible();
  // The capitals of NOT become a stressed word in small letters.
  expect(document.querySelector('em')?.textContent).toBe('not');
});
