/*
 * Draws a booking card into a page and uses it as a visitor would, with the service replaced by a
 * stubbed `fetch`. The stub reads `card` and `refuse` at each request and puts accepted wishes
 * into `booked`, so a test can change what the service says between two presses. `drawn` must come
 * first, because it loads the script and waits for the form in the shadow root that the small
 * helpers then work on. What follows a request is waited for, while complaints about a missing
 * time or name can be checked at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BOOKING_WORDS } from '#shared/page/reader-words.ts';
import type { BookingCard, BookingWish } from '#shared/service/booking.ts';

const DAYS = [
  { date: '2026-03-13', times: ['09:00', '10:00'] },
  { date: '2026-03-14', times: ['11:00'] },
];
/**
 * The second service has no price and only the later day. Its name is markup, which has to arrive
 * as text.
 */
const salon = (days = DAYS): BookingCard => ({
  name: 'Salt & Scissors',
  timeZone: 'Asia/Tokyo',
  depositCents: 500,
  services: [
    { name: 'Haircut', durationMinutes: 45, priceCents: 4500, days },
    { name: '<img src=x onerror=alert(1)>', durationMinutes: 90, days: DAYS.slice(1) },
  ],
});

let card: BookingCard;
let booked: BookingWish[];
let refuse: string | null;

// Every test starts with a new card, no bookings and a service that accepts.
beforeEach(() => {
  [card, booked, refuse] = [salon(), [], null];
  vi.stubGlobal('fetch', async (path: string, init?: RequestInit) => {
    if (path === '/static/reader-words/de.json') return Response.json(GERMAN);
    // The id "bk 1" matches only in its encoded form, so a path built without encoding gets the
    // 404.
    if (!path.startsWith('/api/v1/booking-cards/bk%201')) return new Response('{}', { status: 404 });
    if (!init?.method) return Response.json(card);
    // A refusal answers before the wish is recorded, so `booked` holds only what the service took.
    if (refuse) return Response.json({ message: refuse }, { status: 409 });
    booked.push(JSON.parse(String(init.body)));
    return Response.json({ booked: true });
  });
});
afterEach(() => {
  vi.unstubAllGlobals();
  document.body.replaceChildren();
});

/**
 * Each word becomes its own key in brackets, so a test can tell which word was chosen without
 * knowing a translation. It is read only when a request comes in, so it may stand below
 * `beforeEach`.
 */
const GERMAN = {
  ...Object.fromEntries(Object.keys(BOOKING_WORDS).map((word) => [word, `[${word}]`])),
  bookingDone: 'Bis bald, {name}!',
};

/**
 * The import runs the script only once for all tests here. Blocks written into the page afterwards
 * are found by the script's mutation observer.
 */
async function drawn(lang = 'en'): Promise<ShadowRoot> {
  await import('./start-booking.ts');
  document.body.innerHTML = `<div lang="${lang}" data-lumivex-card="booking" data-lumivex-dataset-id="bk 1"></div>`;
  const block = document.body.firstElementChild!;
  await vi.waitFor(() => expect(block.shadowRoot?.querySelector('form')).toBeTruthy());
  // `outerHTML` leaves out the shadow root: what is drawn must not get into the page's own markup.
  expect(block.outerHTML).not.toContain('Salt');
  return block.shadowRoot!;
}

const press = (root: ShadowRoot, value: string) =>
  root.querySelector<HTMLInputElement>(`input[value="${CSS.escape(value)}"]`)!.click();
/**
 * Setting `value` from a script fires no event, and the form takes the name from `input` events.
 */
const write = (root: ShadowRoot, name: string) => {
  const field = root.querySelector<HTMLInputElement>('.who input')!;
  field.value = name;
  field.dispatchEvent(new Event('input'));
};
const send = (root: ShadowRoot) => root.querySelector<HTMLButtonElement>('.book')!.click();
const problem = (root: ShadowRoot) => root.querySelector('.problem')?.textContent;

test('a visitor chooses a service, a day and a free time, and books it by name', async () => {
  const root = await drawn();
  // The service name that looks like an image tag must not have become an element.
  expect(root.querySelector('img')).toBeNull();
  send(root);
  expect(problem(root)).toBe('Choose a time first.');
  // The first day is chosen from the start, and 11:00 exists only on the second, so the day has to
  // be pressed before the time.
  press(root, '2026-03-14');
  press(root, '11:00');
  send(root);
  expect(problem(root)).toContain('your name');
  write(root, ' Nils ');
  send(root);
  await vi.waitFor(() => expect(root.querySelector('.done')?.textContent).toContain('See you soon, Nils'));
  // In the business's time, and with whom to talk about it.
  expect(root.querySelector('.done')?.textContent).toMatch(
    /Salt & Scissors · Haircut.*Times are those of Tokyo.*please tell us/,
  );
  // The id is random, so it is left out of the comparison. The blanks around the name are gone.
  expect(booked).toMatchObject([{ service: 'Haircut', date: '2026-03-14', time: '11:00', name: 'Nils' }]);
});

test('whoever books at the foot of a long form sees that it worked', async () => {
  const root = await drawn();
  const foot = document.createElement('div');
  foot.style.height = '300vh';
  document.body.append(foot);
  press(root, '10:00');
  write(root, 'Nils');
  // Puts the button at the top of the window, with the rest of the form above it. The tall element
  // below makes room to scroll that far.
  window.scrollTo(0, root.querySelector('.book')!.getBoundingClientRect().top);
  send(root);
  await vi.waitFor(() => expect(root.querySelector('.done')).not.toBeNull());
  expect(root.querySelector('.done')!.getBoundingClientRect().top).toBeGreaterThanOrEqual(0);
});

test('who hears nothing of a booking presses again, and it is the same one; the next one is another', async () => {
  const root = await drawn();
  const answer = globalThis.fetch;
  vi.stubGlobal('fetch', async (path: string, init?: RequestInit) => {
    const answered = await answer(path, init);
    // The wish has reached the service by now and only the answer is lost. A second wish makes the
    // length 2, so the next try gets through.
    if (init?.method && booked.length === 1) throw new TypeError('Failed to fetch');
    return answered;
  });
  const choose = (time: string) => {
    press(root, time);
    write(root, 'Nils');
  };
  choose('10:00');
  send(root);
  await vi.waitFor(() => expect(problem(root)).toContain('Try again'));
  send(root);
  await vi.waitFor(() => expect(root.querySelector('.done')).not.toBeNull());
  root.querySelector<HTMLElement>('.again')!.click();
  await vi.waitFor(() => expect(root.querySelector('form')).not.toBeNull());
  choose('09:00');
  send(root);
  await vi.waitFor(() => expect(booked).toHaveLength(3));
  // The first two are the lost try and its repetition, id included. The third was made after a
  // success and needs its own id.
  expect(booked[1]).toEqual(booked[0]);
  expect(booked[2]!.id).not.toBe(booked[1]!.id);
});

test('when somebody was quicker, the free times are read again, and the name stays', async () => {
  const root = await drawn();
  press(root, '10:00');
  write(root, 'Nils');
  refuse = 'This time has just been taken';
  // The service now offers only 09:00, while the form still shows the 10:00 that was chosen.
  card = salon([{ date: '2026-03-13', times: ['09:00'] }]);
  send(root);
  await vi.waitFor(() => expect(problem(root)).toContain('just been taken'));
  expect([...root.querySelectorAll('.hours input')].map((input) => (input as HTMLInputElement).value)).toEqual([
    '09:00',
  ]);
  expect(root.querySelector<HTMLInputElement>('.who input')!.value).toBe('Nils');
  expect(root.activeElement).toBe(root.querySelector('.hours input'));
  // `refuse` is still set, but nothing is sent: 10:00 is no longer offered, so the choice was
  // dropped when the form was drawn again.
  send(root);
  expect(problem(root)).toBe('Choose a time first.');
});

test('on a German page everything is German: words, days, prices, and why a time can’t be had', async () => {
  const root = await drawn('de-CH');
  expect(root.querySelector('form')!.textContent).toMatch(/45 Min\..*45\s\$.*Fr.*13\. März/s);
  expect(root.querySelector('form')!.textContent).not.toMatch(/Your|Book\b|Times are/);
  press(root, '10:00');
  write(root, 'Nils');
  refuse = 'This time has just been taken';
  send(root);
  await vi.waitFor(() => expect(problem(root)).toBe('[bookingTaken]'));
  refuse = null;
  // The card still offers 10:00 after the refusal, so time and name are kept and a second press is
  // enough.
  send(root);
  await vi.waitFor(() => expect(root.querySelector('.done')?.textContent).toContain('Bis bald, Nils!'));
  expect(root.querySelector('.done')?.textContent).toContain('Freitag, 13. März');
});

test('the cards are drawn anew when the editor says that a booking has changed', async () => {
  const root = await drawn();
  card = { ...salon(), name: 'Another name' };
  // No attribute of the block has changed, so the observer has nothing to react to and the redraw
  // has to be asked for.
  window.__lumivexBookingRehydrate!();
  await vi.waitFor(() => expect(root.querySelector('h2')?.textContent).toBe('Another name'));
});

test.each([
  ['EDITOR', '/app/harbour/?view=data', true],
  [null, null, false],
  ['EDITOR', 'https://evil.test/', false],
])(
  'on a published site, whoever is %s there and sees it at %s is led to the bookings: %s',
  async (role, viewUrl, isLed) => {
    const told = JSON.stringify({ type: 'lumivex:role-probe', ds: 'bk 1', role, viewUrl });
    const page = new Blob([`<script>parent.postMessage(${told}, '*')</script>`], { type: 'text/html' });
    // A blob address carries the origin of the page that made it, so the message passes the origin
    // check in `bookingsLink`.
    card = { ...salon(), roleProbe: URL.createObjectURL(page) };
    const root = await drawn();
    // The frame is removed as soon as its message is accepted, well before the 15 seconds after
    // which it would go anyway.
    await vi.waitFor(() => expect(document.querySelector('iframe')).toBeNull());
    const link = root.querySelector<HTMLAnchorElement>('.manage a');
    expect(link?.href).toBe(isLed ? `${location.origin}/app/harbour/?view=data` : undefined);
  },
);
