/*
 * Runs the booking dashboard and the dataset picker in a browser, against a replaced fetch that
 * plays the service. A test sets state to what reads should answer, or leaves it at 404, renders a
 * component, works its fields by test id and then looks at the writes gathered in sent. State goes
 * both ways: tests change it midway to play a change made elsewhere or a failing service, and the
 * replaced fetch changes it when capacities are written. Saving takes several asynchronous steps,
 * so results are waited for, not read at once.
 */
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { BookingState } from '#shared/service/booking.ts';
import { DAY_NAMES_SHORT } from '#shared/service/booking-hours.ts';
import { currentNotices } from '../../core/kit/notices/notices.ts';
import { BookingDashboard, type BookingDashboardProps } from './booking-dashboard.tsx';
import { BookingDatasetPicker } from './booking-dataset-picker.tsx';

/**
 * What every GET answers: a booking goes out as JSON with status 200, a number as that status with
 * an empty object.
 */
let state: BookingState | number;
/**
 * The writes in order of arrival. Reads are left out, and a refused write is in here too.
 */
let sent: [route: string, told: Record<string, unknown>][];
let refuses: boolean;
let root: Root;
let place: HTMLElement;

beforeEach(() => {
  // With 404 the booking counts as not set up yet, which is how a test begins unless it says
  // otherwise.
  [state, sent, refuses] = [404, [], false];
  // The address is cut down to what follows the workspace, so renaming the dataset "own" is
  // recorded as "PATCH booking-datasets/own".
  vi.stubGlobal('fetch', async (address: string, { method, body }: RequestInit) => {
    const route = `${method} ${address.replace(/.*\/workspaces\/w\//, '')}`;
    if (method === 'GET') return answer(state);
    // A Response reads whatever kind of body the request was given, so this doesn't depend on how
    // the client packs it.
    const told = JSON.parse(await new Response(body).text());
    // Recorded before the refusal below, so that tests can count the attempts that fail.
    sent.push([route, told]);
    if (refuses) return Response.json({ message: 'Not today' }, { status: 409 });
    // Capacities are the one change that is kept here. After any other write, state is still what
    // the test has put there.
    if (told.arguments?.overrides) keepCapacity(told.arguments);
    // A write gets through even while reads answer 404: the first change to a booking that isn't
    // there yet must be able to succeed.
    return answer(typeof state === 'number' ? {} : state);
  });
  place = document.body.appendChild(document.createElement('div'));
  root = createRoot(place);
});
afterEach(() => {
  root.unmount();
  place.remove();
  // Also takes away the second fetch that some tests put over the first one.
  vi.unstubAllGlobals();
});

/** The machine may be busy. */
const until = <Found,>(look: () => Found) => vi.waitFor(look);
const answer = (told: BookingState | number) =>
  typeof told === 'number' ? new Response('{}', { status: told }) : Response.json(told);

/**
 * The place in the list is taken as the day, with Sunday as 0, so the overrides have to cover the
 * whole week in that order. A day with 0 keeps its rule from 09:00 to 11:00, with no places in it.
 */
function keepCapacity({ overrides }: { overrides: { value: number }[] }): void {
  const weeklyRules = overrides.map(({ value }, dayOfWeek) => ({
    dayOfWeek,
    start: '09:00',
    end: '11:00',
    capacity: value,
  }));
  state = { ...(state as BookingState), weeklyRules };
}

/**
 * What a test passes wins over the usual props; datasetId null opens the workspace's own booking
 * in place of dataset "d".
 */
const open = (props: Partial<BookingDashboardProps> = {}) => {
  const usual = {
    workspaceId: 'w',
    workspaceSlug: 'harbour',
    workspaceRole: 'EDITOR',
    datasetId: 'd',
  } as const;
  root.render(<BookingDashboard {...usual} initialUiGroup={null} onClose={() => {}} {...props} />);
};
const find = (id: string) => document.querySelector<HTMLInputElement>(`[data-testid="${id}"]`);
const shown = (id: string) => until(() => expect(find(id)).toBeTruthy()).then(() => find(id)!);
/**
 * Drops the routes and keeps each tool's name and arguments. A write that calls no tool, such as a
 * rename, would come out as two undefined values.
 */
const tools = () => sent.map(([, { name, arguments: told }]) => [name, told] as const);
/**
 * Types and leaves the field, since leaving is what commits most fields. The focus comes first
 * because blur does nothing on a field that isn't focused.
 */
async function type(id: string, text: string): Promise<void> {
  const field = await shown(id);
  field.focus();
  // React watches the value set on the element itself. Set that way, the text would already count
  // as known and the input event would be ignored; the prototype's setter goes round that.
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!.set!.call(field, text);
  field.dispatchEvent(new Event('input', { bubbles: true }));
  field.blur();
}

/**
 * Open on Monday and Tuesday for two hours, which fits two appointments of 60 minutes, each with
 * room for two.
 */
const SET_UP: BookingState = {
  profile: { id: 'p', category: 'other', city: 'Oslo', onboardingComplete: true },
  services: [{ name: 'Trip', durationMinutes: 60, serviceMode: 'STANDARD' }],
  weeklyRules: [1, 2].map((dayOfWeek) => ({ dayOfWeek, start: '09:00', end: '11:00', capacity: 2 })),
  dataset: { name: 'Trips' },
};

test('the kind of business sets up everything else, in this order', async () => {
  open();
  (await shown('group-home-services')).click();
  // Five writes for one press. They are taken apart by position below, so their order is tested
  // along with their content.
  await until(() => expect(sent).toHaveLength(5));
  const [identity, services, hours, capacity, fee] = tools();
  expect(identity).toEqual([
    'setBusinessIdentity',
    {
      category: 'home-services',
      uiGroup: 'home-services',
      timezone: Intl.DateTimeFormat().resolvedOptions().timeZone,
    },
  ]);
  expect(services).toEqual([
    'setServices',
    { services: [{ name: 'Visit', durationMinutes: 120, serviceMode: 'STANDARD' }] },
  ]);
  // All seven days get the group's hours, although nothing was open before.
  const weekly = DAY_NAMES_SHORT.map((day) => ({ day, start: '08:00', end: '17:00' }));
  expect([hours, capacity, fee]).toEqual([
    ['setHours', { weekly }],
    ['setCapacity', { default: 1 }],
    ['setDepositPolicy', { enabled: true, amountCents: 5000 }],
  ]);
});

test('a kind of business that was set up halfway can be pressed again; afterwards that changes nothing', async () => {
  const profile = { ...SET_UP.profile, onboardingComplete: false };
  state = { ...SET_UP, profile };
  // The fetch from beforeEach, held on to before it is replaced so that the new one can pass
  // requests on to it.
  const usual = fetch;
  vi.stubGlobal('fetch', (...asked: Parameters<typeof fetch>) => {
    // Worked out anew at each request: only a write that comes when exactly one has been recorded
    // is refused. The first press therefore stops at two writes, and the second sends all five
    // again, which makes seven.
    refuses = sent.length === 1;
    if (asked[1]?.method !== 'GET')
      state = { ...SET_UP, profile: { ...profile, metadata: { uiGroup: 'home-services' } } };
    // State has been changed by now, so the answer to this very write already names the group.
    return usual(...asked);
  });
  open();
  // A press is dropped while something is being saved, so each one waits until the tile is free
  // again.
  const press = async (calls: number) => {
    await until(() => expect(find('group-home-services')!.ariaDisabled).toBe('false'));
    find('group-home-services')!.click();
    await until(() => expect(sent).toHaveLength(calls));
  };
  await shown('group-home-services');
  await press(2);
  await press(7);
  // Seven is already true before this press. That it sent nothing shows below, where the capacity
  // has to be the eighth write.
  await press(7);
  await type('day-capacity-1', '3');
  await until(() => expect(sent).toHaveLength(8));
});

test('a day that somebody else has closed stays closed when another one is changed', async () => {
  state = { ...SET_UP, profile: { ...SET_UP.profile, onboardingComplete: false } };
  open();
  await shown('day-capacity-1');
  // Tuesday is closed behind the dashboard's back, after it has read the booking and before Monday
  // is changed.
  state = { ...state, weeklyRules: SET_UP.weeklyRules!.filter(({ dayOfWeek }) => dayOfWeek !== 2) };
  await type('day-capacity-1', '3');
  await until(() => expect(sent).toHaveLength(1));
  const { overrides } = tools()[0]![1] as unknown as { overrides: { day: string; value: number }[] };
  // Overrides made from what was on the screen would still give Tuesday its 2. With Monday alone
  // above 0, they must come from a fresh read.
  expect(overrides.filter(({ value }) => value > 0)).toEqual([{ day: DAY_NAMES_SHORT[1], value: 3 }]);
});

test('another kind of business takes the place of one’s own hours only when the person says so', async () => {
  // The hours of SET_UP, 09:00 to 11:00, are not the usual 09:00 to 18:00 of this group, so they
  // count as the person's own.
  const profile = { ...SET_UP.profile, onboardingComplete: false, metadata: { uiGroup: 'beauty' } };
  state = { ...SET_UP, profile };
  open();
  // Null turns the question down and an empty text agrees to it. The wait at the end keeps the
  // next round from answering the same question twice.
  const answerNext = async (text: string | null) => {
    (await shown('group-home-services')).click();
    await until(() => expect(currentNotices().questions).toHaveLength(1));
    currentNotices().questions[0]!.answer(text);
    await until(() => expect(currentNotices().questions).toHaveLength(0));
  };
  await answerNext(null);
  expect(sent).toEqual([]);
  await answerNext('');
  await until(() => expect(sent).toHaveLength(5));
});

test('two days that are filled in quickly are both kept', async () => {
  state = { ...SET_UP, profile: { ...SET_UP.profile, onboardingComplete: false } };
  open();
  // 1200 is brought down to 999, -3 up to 0, and x is read as 0. Wednesday had no places to begin
  // with, so three fields make only two writes.
  await type('day-capacity-1', '1200');
  await type('day-capacity-2', '-3');
  await type('day-capacity-3', 'x');
  await until(() => expect(sent).toHaveLength(2));
  await until(() =>
    expect([1, 2, 3].map((day) => find(`day-capacity-${day}`)!.value)).toEqual(['999', '0', '0']),
  );
  // The second write carries Monday's 999 along with Tuesday's 0. Had it been made from the
  // booking as first read, Monday would be back at 2.
  expect((tools()[1]![1] as { overrides: { value: number }[] }).overrides.map(({ value }) => value)).toEqual([
    ...[0, 999, 0, 0, 0, 0, 0],
  ]);
});

test('a fee without an amount is 50 dollars; a switch that the service refuses goes back', async () => {
  open();
  (await shown('fee-switch')).click();
  // There is no booking yet, so an identity with the category "other" goes out before the fee.
  // Only the first argument of each call is compared here.
  await until(() =>
    expect(tools().map(([name, told]) => [name, Object.values(told as object)[0]])).toEqual([
      ['setBusinessIdentity', 'other'],
      ['setDepositPolicy', true],
    ]),
  );
  expect(tools()[1]![1]).toEqual({ enabled: true, amountCents: 5000 });
  // A switch that is pressed while another is saved stays as it is.
  await until(() => expect(find('group-home-services')!.ariaDisabled).toBe('false'));
  refuses = true;
  const backfill = find('backfill-switch')!;
  const left: (string | null)[] = [];
  // The switch may go on and back between two looks of until, so each change is recorded with the
  // value it had before: "false" when it goes on, "true" when it returns.
  new MutationObserver((changes) => left.push(...changes.map(({ oldValue }) => oldValue))).observe(backfill, {
    attributeFilter: ['aria-checked'],
    attributeOldValue: true,
  });
  backfill.click();
  await until(() => expect(left).toEqual(['false', 'true']));
  expect(backfill.ariaChecked).toBe('false');
});

test('an amount that is typed while the fee is still being switched on is the one that is asked for', async () => {
  const usual = fetch;
  let goOn = () => {};
  // Holds back every write until goOn is called. The function given to a Promise runs at once, so
  // goOn is the real one before anything can call it.
  const waits = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  vi.stubGlobal('fetch', async (...asked: Parameters<typeof fetch>) => {
    if (asked[1]?.method !== 'GET') await waits;
    return usual(...asked);
  });
  open();
  (await shown('fee-switch')).click();
  // The amount field is already there although the switch hasn't been saved: the fee shows as on
  // before the service has answered.
  await type('fee-amount', '80');
  // The held request will be answered with 50 dollars. The 80 typed in the meantime must outlast
  // that answer, both in the last write and in the field.
  state = { ...SET_UP, profile: { ...SET_UP.profile, depositEnabled: true, depositAmountCents: 5000 } };
  goOn();
  await until(() => expect(tools().at(-1)).toEqual(['setDepositPolicy', { enabled: true, amountCents: 8000 }]));
  expect(find('fee-amount')!.value).toBe('80');
});

test('a slot of the week says how many can come, and its day can take fewer', async () => {
  state = SET_UP;
  open();
  expect((await shown('grid-cell-1-0')).textContent).toBe('2');
  // Sunday has no rule at all and shows the same dash as a day whose capacity is 0.
  expect(find('grid-cell-0-0')!.textContent).toBe('—');
  find('grid-cell-2-1')!.click();
  await type('grid-day-capacity', '0');
  // Tuesday still has its hours in the new state, so the dash comes from the capacity alone.
  await until(() => expect(find('grid-cell-2-1')!.textContent).toBe('—'));
  expect(find('grid-cell-1-0')!.textContent).toBe('2');
});

test('one day of the week moves to the evening, once both of its times are there', async () => {
  state = { ...SET_UP, weeklyRules: [...SET_UP.weeklyRules!, { ...SET_UP.weeklyRules![0]!, dayOfWeek: 4 }] };
  open();
  (await shown('grid-cell-4-0')).click();
  await type('grid-day-from', '17:00');
  // For a moment the day runs from 17:00 to 11:00. That is said on the screen and not sent; the
  // single call expected below proves it.
  await until(() => expect(find('booking-dashboard')!.textContent).toContain('has to end after it begins'));
  await type('grid-day-until', '20:30');
  // The call names every open day, also the two that didn't change.
  await until(() =>
    expect(tools()).toEqual([
      [
        'setHours',
        {
          weekly: [
            { day: 'Mon', start: '09:00', end: '11:00' },
            { day: 'Tue', start: '09:00', end: '11:00' },
            { day: 'Thu', start: '17:00', end: '20:30' },
          ],
        },
      ],
    ]),
  );
});

test('appointments of different lengths get one only when the person says so', async () => {
  const services = [45, 120].map((durationMinutes) => ({
    ...SET_UP.services![0]!,
    name: `${durationMinutes}`,
    durationMinutes,
  }));
  state = { ...SET_UP, services };
  open();
  (await shown('grid-cell-1-0')).click();
  const select = find('grid-slot-duration')!;
  const choose = (minutes: string) => userEvent.selectOptions(select, minutes);
  const answerNext = async (text: string | null) => {
    await until(() => expect(currentNotices().questions).toHaveLength(1));
    currentNotices().questions[0]!.answer(text);
  };
  // Turned down, so this choice may send nothing; the single write expected further down would
  // otherwise be the second.
  await choose('60');
  await answerNext(null);
  await choose('30');
  await answerNext('');
  await until(() => expect(sent).toHaveLength(1));
  // Both appointments get the new length, the one of 45 minutes as well as the one of 120.
  expect(tools()[0]![1]).toMatchObject({ services: [{ durationMinutes: 30 }, { durationMinutes: 30 }] });
});

test.each([500, 429])(
  'while the services can’t be read (%i), no change takes the place of all of them',
  async (status) => {
    state = SET_UP;
    // The workspace's own booking is read in four requests. A failed answer for its services must
    // not pass for an empty list, from which the change would then be made.
    open({ datasetId: null });
    await shown('grid-cell-1-0');
    state = status;
    // Toasts of earlier tests may still be there, so only one with a new id counts.
    const earlier = currentNotices().toasts.map(({ id }) => id);
    await userEvent.selectOptions(find('grid-slot-duration')!, '30');
    await until(() => expect(currentNotices().toasts.some(({ id }) => !earlier.includes(id))).toBe(true));
    expect(sent).toEqual([]);
  },
);

test('the name that visitors see is kept, also when it is typed before anything else', async () => {
  open({ datasetId: null });
  await type('booking-name', 'Holm Physiotherapy');
  // There is no dataset to rename yet, so the name waits on the screen.
  expect(sent).toEqual([]);
  state = { ...SET_UP, dataset: { id: 'own', name: 'Emil’s pages' } };
  // Any first change will do: once the booking has a dataset with an id, the waiting name is sent
  // to it and wins over the name that the dataset came with.
  (await shown('fee-switch')).click();
  await until(() =>
    expect(sent).toContainEqual(['PATCH booking-datasets/own', { name: 'Holm Physiotherapy' }]),
  );
  expect(find('booking-name')!.value).toBe('Holm Physiotherapy');
  await type('booking-name', 'Holm');
  await until(() => expect(sent.at(-1)).toEqual(['PATCH booking-datasets/own', { name: 'Holm' }]));
});

// The same finished booking shows no access to a viewer and "done" to an editor. Without a name,
// it shows only a hint at what is lacking.
test.each([
  ['a reader', { workspaceRole: 'VIEWER' as const }, SET_UP, 'booking-no-access'],
  ['an unnamed booking', { datasetId: null }, { ...SET_UP, dataset: undefined }, 'booking-dashboard-done-hint'],
  ['one that is ready', {}, SET_UP, 'booking-dashboard-done'],
])('%s', async (_who, props, told, id) => {
  state = told;
  open(props);
  await shown(id);
});

test('what the service refuses is said, and the booking can be tried again', async () => {
  state = 500;
  open({ datasetId: null });
  await until(() => expect(document.querySelector('[role="alert"]')?.textContent).toContain('500'));
  state = 404;
  refuses = true;
  const made = vi.fn();
  const about = { workspaceId: 'w', defaultFolderId: 'f', createdFromFilePath: null, createdFromPageId: null };
  // Takes the dashboard's place in the same root.
  root.render(<BookingDatasetPicker {...about} onPickExisting={made} onCreated={made} onClose={() => {}} />);
  (await shown('booking-picker-create')).click();
  await until(() => expect(document.body.textContent).toContain('Not today'));
  // The body has been through JSON, where a null stays. So the missing file path is left out
  // altogether, while the missing page is sent as null.
  expect(sent[0]).toEqual([
    'POST booking-datasets',
    { name: 'Appointments', folderId: 'f', createdFromPageId: null },
  ]);
  expect(made).not.toHaveBeenCalled();
});
