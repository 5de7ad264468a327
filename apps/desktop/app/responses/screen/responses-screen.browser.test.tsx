// The responses screen over a service that answers like the real one: what is asked, and what a person sees and can do.
import axe from 'axe-core';
import { useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { GENERIC_ENTRY_CONTRACT } from '#shared/page/capture/entry-contracts.ts';
import type { ResponseColumn } from '#shared/responses/columns.ts';
import { endMovement } from '../../../../../scripts/end-movement.ts';
import '../../core/kit/look.css';
import { SUBMISSION_NEW_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { I18nProvider } from '../../core/words/provider.tsx';
import { PublishAnalytics } from './publish-analytics.tsx';
import type { ResponsesScope } from './scope.ts';

/**
 * Taken as markup, this would set `wasRun` on the window, which a test can look for.
 */
const HOSTILE = '<img src=x onerror="window.wasRun = true">';
/**
 * All columns share the order 0, so the tests rely on the order in which the schema lists them.
 */
const column = (name: string, renderType: ResponseColumn['renderType'] = 'text'): ResponseColumn => ({
  name,
  label: name,
  type: 'string',
  renderType,
  order: 0,
  hidden: false,
});
const answer = (id: string, data: object) => ({ id, data, submittedAt: new Date(2026, 1, 1).toISOString() });

/**
 * These three are set afresh before each test. The stub reads `rows` and `failing` at each
 * request, so a test can change what the service says while the screen is open.
 */
let asked: URL[];
let rows: ReturnType<typeof answer>[];
/**
 * The part of the path after `/responses` that is to fail. The list of answers is the empty text,
 * so that can't mean that nothing fails; the word `nothing` matches no route.
 */
let failing: string;

beforeEach(async () => {
  await page.viewport(1200, 800);
  asked = [];
  failing = 'nothing';
  rows = [
    answer('a', { wish: HOSTILE, link: 'javascript:alert(1)', age: 9 }),
    answer('b', { wish: '=1+1', link: 'https://quay.example', age: 10 }),
  ];
  // Answers by route, and works out the counts from `rows` each time, so that the forms, the list
  // and the analytics agree.
  vi.stubGlobal('fetch', async (address: string) => {
    const url = new URL(address, location.origin);
    // `/pages/p/responses/forms` gives `/forms`, and `/pages/p/responses` gives an empty text, the
    // key of the list. `??` lets that empty text stand, where `||` would put the whole path in its
    // place.
    const rest = url.pathname.split('/responses')[1] ?? url.pathname;
    // Noted before the failure is decided, so failed requests are among those asked as well.
    asked.push(url);
    if (rest === failing) return new Response('{}', { status: 500 });
    const total = rows.length;
    const form = { formId: 'f', name: 'Wishes', count: total, schemaContract: GENERIC_ENTRY_CONTRACT };
    const wishes = {
      ...column('wish'),
      answered: total,
      distribution: [{ value: '=1+1', count: 2, percent: 100 }],
    };
    const answers: Record<string, unknown> = {
      '': { submissions: rows, total },
      '/forms': { pageName: 'Fair', forms: [form] },
      '/schema': { fields: [column('wish'), column('link', 'url'), column('age', 'number')] },
      '/analytics': { submissions: { total, today: 0, thisWeek: total, daily: [] }, fields: [wishes] },
      '/scope-info': {
        breadcrumb: ['Studio', 'Fair'],
        nodes: [
          { type: 'workspace', id: 'w' },
          { type: 'page', id: 'p' },
        ],
      },
    };
    // Routes that no test cares about get an empty list.
    return Response.json(answers[rest] ?? []);
  });
});
// The screen is unmounted first, so that nothing still mounted calls the real `fetch`.
afterEach(async () => {
  await cleanup();
  vi.unstubAllGlobals();
});

/**
 * One mock for all tests, and nothing here resets its calls. The Escape test counts them from
 * zero, so a test before it that closes the screen would break it.
 */
const HOST = { onClose: vi.fn() };

/**
 * Holds the scope as the application would, and the key mounts the screen anew when a crumb leads
 * elsewhere.
 */
function Screen() {
  const [scope, setScope] = useState<ResponsesScope>({ type: 'page', id: 'p' });
  return <PublishAnalytics key={scope.id} scope={scope} host={HOST} onFollow={setScope} />;
}

function show() {
  return render(
    <I18nProvider>
      <Screen />
    </I18nProvider>,
  );
}

/**
 * Waits for the table, so a test that starts with this can query the rows at once.
 */
async function open(): Promise<void> {
  await show();
  await expect.element(page.getByTestId('responses-table')).toBeVisible();
}

/** The newest request for a page of answers. */
const lastList = (): URLSearchParams =>
  asked.findLast(
    ({ pathname, search }) =>
      pathname.endsWith('/responses') && !search.includes('limit=1&') && !search.endsWith('limit=1'),
  )!.searchParams;

test('answers are texts, whatever they say, and everybody can read the screen', async () => {
  await open();
  await expect.element(page.getByText(HOSTILE)).toBeVisible();
  // The one match is the https link. The image stays text, and so does the `javascript:` address.
  expect(document.querySelectorAll('td img, td a')).toHaveLength(1);
  expect('wasRun' in window).toBe(false);
  endMovement();
  const { violations } = await axe.run('.resp-screen');
  // Turned into short texts, so that a failure names the rule and the element.
  expect(violations.map(({ id, nodes }) => `${id} ${nodes[0]?.html}`)).toEqual([]);
});

test('somebody who has proved who they are is marked, also without a name', async () => {
  // The cast is needed because `answer` makes rows without the fields for identity.
  rows[1] = { ...rows[1]!, identityVerified: true, identityMethod: 'EMAIL_OTP' } as never;
  await open();
  const marks = () =>
    [...document.querySelectorAll('tbody tr')].map((row) => row.querySelectorAll('.at-tag').length);
  expect(marks()).toEqual([0, 1]);
});

test('on a phone, nobody is called anonymous in a form that asks for the name itself', async () => {
  await page.viewport(390, 800);
  rows = [answer('a', { wish: 'Nora' })];
  const screen = await render(<Screen />, { wrapper: I18nProvider });
  // On a narrow screen the answer is found as a definition and not in a table cell.
  await expect.element(screen.getByRole('definition').getByText('Nora')).toBeVisible();
  expect(document.body.textContent).not.toContain('Anonymous');
});

test('the keyboard sorts, moves a column and filters; each asks for all answers anew', async () => {
  await open();
  const age = document.querySelector<HTMLElement>('th[data-column="age"]')!;
  age.focus();
  await userEvent.keyboard('{Enter}');
  // Polled, because the request follows some time after the key.
  await expect.poll(() => lastList().get('sortBy')).toBe('age');
  expect(document.querySelector('th[data-column="age"]')!.getAttribute('aria-sort')).toBe('ascending');
  await userEvent.keyboard('{Alt>}{ArrowLeft}{/Alt}');
  const names = () =>
    [...document.querySelectorAll<HTMLElement>('th[data-column]')].map((one) => one.dataset.column);
  // The columns began as wish, link, age; one step to the left puts age before link.
  await expect.poll(names).toEqual(['wish', 'age', 'link', '__submitted']);

  document.querySelector<HTMLElement>('th[data-column="age"] button')!.focus();
  await userEvent.keyboard('{Enter}');
  // The button in the header has already chosen the field, so only the operator and the value are
  // typed.
  await userEvent.keyboard('at least{Enter}10{Enter}');
  await expect.element(page.getByTestId('filter-chip')).toHaveTextContent('age is at least 10');
  // Until a request carries a filter, the empty object gives undefined conditions and the poll
  // goes on. The value stays the text that was typed, though the column holds numbers.
  await expect
    .poll(() => JSON.parse(lastList().get('filter') ?? '{}').conditions)
    .toEqual([{ field: 'age', op: 'gte', value: '10' }]);
});

test('Escape closes what was opened last', async () => {
  await open();
  await page.getByTestId('filter-input').click();
  await expect.element(page.getByRole('listbox')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument();
  await page.getByTestId('responses-export').click();
  await expect.element(page.getByTestId('menu-export-csv')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByTestId('menu-export-csv')).not.toBeInTheDocument();
  // The first two presses closed the list and the menu and must not have reached the frame. Only
  // the third, with nothing left open above it, closes the screen.
  expect(HOST.onClose).not.toHaveBeenCalled();
  await userEvent.keyboard('{Escape}');
  expect(HOST.onClose).toHaveBeenCalledOnce();
});

test('new answers wait until the person asks for them, and are marked then', async () => {
  await open();
  // The service now has three answers while the table was read with two.
  rows = [answer('c', { wish: 'A lamp' }), ...rows];
  await expect.poll(() => asked.some(({ search }) => search.includes('limit=1'))).toBe(true);
  sendWindowEvent(SUBMISSION_NEW_EVENT, {});
  const pill = () => document.querySelector('[data-testid="responses-arrivals"]')?.textContent;
  await expect.poll(pill).toContain('1 new response');
  // The pill tells of the new answer, but the rows stay as they were until it is pressed.
  expect(document.querySelectorAll('tbody tr')).toHaveLength(2);
  await page.getByTestId('responses-arrivals').click();
  await expect.poll(() => document.querySelector('tr[data-fresh]')?.textContent).toContain('A lamp');
  // Without the element the text is undefined, so this waits for the pill to go.
  await expect.poll(pill).toBeUndefined();
});

test('the first answers are shown as soon as they come', async () => {
  const first = rows;
  // The form is still there with a count of 0, which makes the screen wait rather than say that
  // there are no forms.
  rows = [];
  await show();
  await expect.element(page.getByText('No answers yet')).toBeVisible();
  rows = first;
  // No pill is pressed here: the arrival alone has to bring the table.
  sendWindowEvent(SUBMISSION_NEW_EVENT, {});
  await expect.element(page.getByTestId('responses-table')).toBeVisible();
});

test.each(['/forms', '/schema'])('that %s can’t be read is said, and can be tried again', async (route) => {
  failing = route;
  await show();
  await expect.element(page.getByRole('alert')).toBeVisible();
  // The service recovers before the button is pressed, so the retry is what brings the table.
  failing = 'nothing';
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.element(page.getByTestId('responses-table')).toBeVisible();
  // The table may be visible before the message has gone, hence the poll.
  await expect.poll(() => page.getByRole('alert').elements()).toEqual([]);
});

test('a name in the way down leads to the answers there; a list that fails is no empty one', async () => {
  await open();
  // Only the list itself fails now; forms, schema and analytics still answer, so the screen opens
  // and the message has to come from the table.
  failing = '';
  await page.getByTestId('responses-crumb-link').click();
  // The crumb changes the scope, and the screen writes it to the address in an effect, after
  // rendering.
  await expect.poll(() => new URL(location.href).searchParams.get('scope')).toBe('workspace:w');
  await expect.element(page.getByText('The answers can’t be shown right now')).toBeVisible();
  failing = 'nothing';
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.element(page.getByTestId('responses-table')).toBeVisible();
});
