// Setting bookings up, and booking: who may, and what is still free.
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { BookingCard, BookingDataset, BookingState } from '#shared/service/booking.ts';
import { type Service, startService } from '../service.ts';
import { pathOfPageId } from '../workspaces/page-id.ts';
import type { Booking } from './bookings.ts';
import { cardOf, takeTime } from './free-times.ts';

let folder: string;
let service: Service;
const mails: string[] = [];

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-booking-'));
  const sendMail = (to: string, text: string) => void mails.push(`${to}: ${text}`);
  service = await startService({ port: 0, folder, built: folder, desktopPort: 0, sendMail });
});
afterAll(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

async function ask<Body>(person: string, route: string, body?: object): Promise<{ code: number; body: Body }> {
  const signedIn = person && (await fetch(`${service.origin}/sign-in/${person}`, { redirect: 'manual' }));
  const cookies = signedIn ? signedIn.headers.getSetCookie().map((line) => line.split(';')[0]) : [];
  const [method, path] = route.split(' ');
  const answer = await fetch(`${service.origin}/api/v1${path}`, {
    method,
    headers: { cookie: cookies.join('; '), origin: service.origin, 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
  });
  return { code: answer.status, body: (await answer.json().catch(() => null)) as Body };
}

/** To whom the page's button tells who has booked. Another page may have put it into a frame. */
function toldBy(page: string, origin: string): unknown {
  const script = /<script>([\s\S]*?)<\/script>/.exec(page)![1]!;
  let told: unknown;
  const parent = { postMessage: (_: unknown, to: { targetOrigin: string }) => (told = to.targetOrigin) };
  const document = { getElementById: () => ({ addEventListener: (_: string, press: () => void) => press() }) };
  new Function('parent', 'location', 'document', script)(parent, { origin }, document);
  return told;
}

test('a booking is set up, strangers book its times, and the last place goes to one of them', async () => {
  const datasets = '/workspaces/ws-harbour/booking-datasets';
  const made = await ask<{ dataset: BookingDataset }>('ben', `POST ${datasets}`, {
    name: 'Boat trips',
    createdFromFilePath: 'harbour/Spring fair/Plan/index.html',
  });
  const { id, publicId } = made.body.dataset;
  const tool = (name: string, told: object) =>
    ask<BookingState>('ben', `POST ${datasets}/${id}/tools`, { name, arguments: told });
  const days = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'];
  await tool('setBusinessIdentity', { category: 'other', timezone: 'Europe/Stockholm' });
  await tool('setServices', { services: [{ name: 'Trip', durationMinutes: 60, serviceMode: 'STANDARD' }] });
  await tool('setHours', { weekly: days.map((day) => ({ day, start: '09:00', end: '11:00' })) });
  await ask('ben', `PATCH ${datasets}/${id}/profile`, { city: 'Harbourton', notifyEmail: 'trips@sea.test' });
  const { body: state } = await tool('setCapacity', { default: 1, overrides: [{ day: 'Sun', value: 0 }] });
  expect(state.profile?.onboardingComplete).toBe(true);
  expect(state.weeklyRules?.map(({ dayOfWeek, capacity }) => [dayOfWeek, capacity])).toEqual(
    [1, 2, 3, 4, 5, 6].map((day) => [day, 1]),
  );
  expect((await tool('setCapacity', { default: -1 })).code).toBe(400);
  expect((await tool('constructor', {})).code).toBe(400);

  const card = async () => (await ask<BookingCard>('', `GET /booking-cards/${publicId}`)).body.services[0]!;
  const { date, times } = (await card()).days.at(-1)!;
  expect(times).toEqual(['09:00', '10:00']);
  const wish = { service: 'Trip', date, time: '10:00', name: '<b>Nils</b>\n\nLee' };
  const both = await Promise.all([1, 2].map(() => ask('', `POST /booking-cards/${publicId}/bookings`, wish)));
  expect(both.map(({ code }) => code).sort()).toEqual([200, 409]);
  expect((await card()).days.at(-1)).toEqual({ date, times: ['09:00'] });
  expect(mails).toEqual([
    `trips@sea.test: <b>Nils</b> Lee has booked “Trip” in “Boat trips” on ${date} at 10:00.`,
  ]);

  const view = await ask<{ pageId: string }>('ben', `POST ${datasets}/${id}/ensure-view`, {
    lang: 'de',
    who: '<i>Wer',
    what: 7,
  });
  const file = pathOfPageId(view.body.pageId);
  expect(file).toMatch(/^harbour\/Spring fair\/Plan\/\.data\/Boat trips/);
  const written = readFileSync(join(folder, 'workspaces', file), 'utf8');
  expect(written).toContain('<td>&lt;b&gt;Nils&lt;/b&gt; Lee</td>');
  expect(written).toContain('<html lang="de"');
  expect(written).toContain('<th>What</th><th>&lt;i&gt;Wer</th>');
  expect(toldBy(written, 'http://d-0123456789abcdef0123456789abcdef.app.test')).toBe('http://app.app.test');
  // It is written anew at the next look: nobody may write there what would be lost then.
  const read = await ask<object>('ben', `GET /files/${encodeURI(file)}`);
  expect(read.body).toMatchObject({ isSystemGenerated: true });
});

test('a booking that lies in a private folder is looked after by its keeper alone, and taken by everybody', async () => {
  await ask('ada', 'POST /folders', { parentPath: 'harbour', name: 'Talks', accessScope: 'PRIVATE' });
  const datasets = '/workspaces/ws-harbour/booking-datasets';
  const wish = { name: 'A word with Ada', createdFromFilePath: 'harbour/Talks/index.html' };
  const { id, publicId } = (await ask<{ dataset: BookingDataset }>('ada', `POST ${datasets}`, wish)).body
    .dataset;
  const sees = async (who: string) => {
    const lists = [`GET ${datasets}`, 'GET /datasets'].map((route) => ask(who, route));
    return (await Promise.all(lists)).map(({ body }) => JSON.stringify(body).includes(wish.name));
  };
  expect([await sees('ada'), await sees('ben')]).toEqual([
    [true, true],
    [false, false],
  ]);
  const codes = [`GET ${datasets}/${id}/state`, `DELETE /datasets/${id}`].map((route) => ask('ben', route));
  expect((await Promise.all(codes)).map(({ code }) => code)).toEqual([404, 404]);
  expect((await ask('ben', `GET /booking-cards/${publicId}`)).code).toBe(200);
});

test('a booking that is for some people alone is changed by nobody who may only read it', async () => {
  const datasets = '/workspaces/ws-harbour/booking-datasets';
  const { id } = (await ask<{ dataset: BookingDataset }>('dana', `POST ${datasets}`, { name: 'Boats' })).body
    .dataset;
  await ask('dana', `PATCH /datasets/${id}/access-scope`, { accessScope: 'MEMBERS' });
  await ask('dana', `POST /datasets/${id}/members`, { userId: 'ben', role: 'READER' });
  const change = async (person: string) => {
    const routes: [string, object][] = [
      [`PATCH ${datasets}/${id}`, { name: 'Ships' }],
      [`PATCH ${datasets}/${id}/profile`, { city: 'Bergen' }],
      [`POST ${datasets}/${id}/tools`, { name: 'setCapacity', arguments: { default: 2 } }],
    ];
    const codes = [(await ask(person, `GET ${datasets}/${id}/state`)).code];
    for (const [route, body] of routes) codes.push((await ask(person, route, body)).code);
    return codes;
  };
  expect([await change('ben'), await change('dana')]).toEqual([
    [200, 403, 403, 403],
    [200, 200, 200, 200],
  ]);
});

test('a booking goes along with its folder into another workspace, and is still taken', async () => {
  await ask('ben', 'POST /files/ben/Tours/index.html', { content: '<h1>Tours</h1>' });
  const [before, now] = ['ben', 'harbour'].map((slug) => `/workspaces/ws-${slug}/booking-datasets`);
  const wish = { name: 'Tours', createdFromFilePath: 'ben/Tours/index.html' };
  const { id, publicId } = (await ask<{ dataset: BookingDataset }>('ben', `POST ${before}`, wish)).body.dataset;
  const move = { sourcePath: 'ben/Tours', destWorkspaceSlug: 'harbour', mode: 'move' };
  expect((await ask('ben', 'POST /files/transfer-folder', move)).code).toBe(200);
  expect((await ask('ben', `GET ${before}/${id}/state`)).code).toBe(404);
  const { body: view } = await ask<{ pageId: string }>('ada', `POST ${now}/${id}/ensure-view`);
  expect(pathOfPageId(view.pageId)).toMatch(/^harbour\/Tours\/\.data\/Tours .*\.html$/);
  expect((await ask('', `GET /booking-cards/${publicId}`)).code).toBe(200);
});

test('the cards on a copy take bookings for the workspace that it is in, but for those of somebody else altogether', async () => {
  const card = (named: string) => `<div data-lumivex-card="booking" data-lumivex-dataset-id="${named}"></div>`;
  const old = (named: string) => `<div data-lumivex-booking-id="${named}"></div>`;
  const content = [...['bk_salon', 'harbour', 'ws-dana'].map(card), old('bk_salon')].join('\n');
  await ask('ben', 'POST /files/harbour/Cuts/index.html', { content });
  const copy = { sourcePath: 'harbour/Cuts', destWorkspaceSlug: 'ben', mode: 'copy' };
  expect((await ask('ben', 'POST /files/transfer-folder', copy)).code).toBe(200);
  const { body } = await ask<{ content: string }>('ben', 'GET /files/ben/Cuts/index.html');
  const own = [...['ws-ben', 'ws-ben', 'ws-dana'].map(card), old('ws-ben')].join('\n');
  expect(body.content).toBe(own);

  // Saved on a computer, and uploaded from there.
  const file = { destPath: 'ben', fileName: 'Cuts.html', totalSize: Buffer.byteLength(content) };
  const { uploadId } = (await ask<{ uploadId: string }>('ben', 'POST /uploads/init', file)).body;
  await ask('ben', `POST /uploads/${uploadId}/chunk`, { chunkIndex: 0, data: btoa(content) });
  await ask('ben', `POST /uploads/${uploadId}/complete`, {});
  expect((await ask<{ content: string }>('ben', 'GET /files/ben/Cuts.html')).body.content).toBe(own);
});

test.each([
  ['chiara', 'GET /workspaces/ws-harbour/booking/profile', 403],
  ['ben', 'GET /workspaces/ws-harbour/booking/profile', 200],
  ['ben', 'GET /workspaces/ws-ben/booking/profile', 404],
  ['ben', 'GET /workspaces/ws-ada/booking-datasets', 404],
  ['', 'GET /workspaces/ws-harbour/booking/bookings', 401],
  ['', 'GET /booking-cards/harbour', 200],
  ['', 'GET /booking-cards/ada', 404],
  ['', 'POST /booking-cards/harbour/bookings', 400],
])('%s asks for %s: %d', async (person, route, code) => {
  expect((await ask(person, route)).code).toBe(code);
});

test('a published card hears who manages its booking, by a cookie that opens nothing else', async () => {
  const lookingAs = async (person: string, route: string) => {
    const signedIn = await fetch(`${service.origin}/sign-in/${person}`, { redirect: 'manual' });
    const cookie = signedIn.headers.getSetCookie().find((line) => /SameSite=None/.test(line))!;
    const answer = await fetch(`${service.origin}/api/v1${route}`, {
      headers: { cookie: cookie.split(';')[0]! },
    });
    return answer.ok ? answer.json() : answer.status;
  };
  const view = { role: 'EDITOR', viewUrl: '/app/harbour/?view=data&booking=bk_salon' };
  expect(await lookingAs('ben', '/datasets/bk_salon/role')).toMatchObject(view);
  expect(await lookingAs('chiara', '/datasets/bk_salon/role')).toEqual({ role: 'VIEWER', viewUrl: null });
  expect(await lookingAs('emil', '/datasets/bk_salon/role')).toEqual({ role: null, viewUrl: null });
  expect(await lookingAs('ben', '/datasets')).toBe(401);
  expect((await ask<object>('', 'GET /datasets/bk_salon/role')).body).toEqual({ role: null, viewUrl: null });
});

test('the address to book at that customers were given still works once its owner has another name', async () => {
  await ask('dana', 'PATCH /workspaces/ws-dana/booking/profile', { city: 'Harbourton' });
  const { shareUrl } = (await ask<{ shareUrl: string }>('dana', 'GET /workspaces/ws-dana/booking/profile'))
    .body;
  const page = async () => (await fetch(shareUrl)).text();
  const before = await page();
  expect(before).toContain('data-lumivex-');
  await ask('dana', 'PATCH /account/profile', { displayName: 'Dana Quay' });
  expect(await page()).toBe(before);
});

/** In the evening, today has one time left. */
function dayWithTimes({ services }: BookingCard) {
  return services[0]!.days.find(({ times }) => times.length > 1)!;
}

test('a wish that is sent again books once, and one that was changed meanwhile gives its first time back', async () => {
  const { body: card } = await ask<BookingCard>('', 'GET /booking-cards/bk_colour');
  const { date, times } = dayWithTimes(card);
  const wish = {
    service: 'An evening for two',
    date,
    time: times[0]!,
    name: 'Ida',
    id: 'wish-0123456789abcdef',
  };
  const book = async (more = {}) =>
    (await ask('', 'POST /booking-cards/bk_colour/bookings', { ...wish, ...more })).code;
  const told = mails.length;
  expect([await book(), await book()]).toEqual([200, 200]);
  expect(mails.length - told).toBe(1);
  expect(await book({ time: times.at(-1) })).toBe(200);
  // Nobody waits for Ida at the first one.
  expect(String(mails.at(-1))).toContain(`no longer on ${date} at ${times[0]}`);
  const { body: sets } = await ask<{ id: string; name: string; _count: { rows: number } }[]>(
    'ben',
    'GET /datasets',
  );
  expect(sets.find(({ name }) => name === 'Colour evenings')!._count.rows).toBe(1);
  // The old one stands as long as there is no other.
  expect(await book({ time: '03:00' })).toBe(409);
  expect(await book({ time: times.at(-1) })).toBe(200);
});

test('one visitor doesn’t fill a business’s calendar and its mailbox', async () => {
  const card = '/booking-cards/bk_colour';
  const { body } = await ask<BookingCard>('', `GET ${card}`);
  const { date, times } = dayWithTimes(body);
  const before = mails.length;
  const wish = { id: 'the-same-visitor-again', service: body.services[0]!.name, date, name: 'Nils' };
  const codes = [];
  for (let at = 0; at < 30; at++)
    codes.push((await ask('', `POST ${card}/bookings`, { ...wish, time: times[at % 2] })).code);
  expect(codes).toContain(429);
  expect(mails.length - before).toBe(codes.indexOf(429));
});

test('a time is free while fewer are there at once than the business takes', () => {
  const hours = Array.from({ length: 7 }, () => ({ start: '09:00', end: '12:00', capacity: 2 }));
  const service = (name: string, durationMinutes: number) => ({
    name,
    durationMinutes,
    serviceMode: 'STANDARD',
  });
  const salon: Booking = {
    id: 'a',
    publicId: 'a',
    name: 'Salon',
    profile: {},
    timeZone: 'Asia/Tokyo',
    taken: [],
    hours,
    services: [service('Long', 60), service('Short', 30)],
  };
  // In Tokyo it is already the next day, at half past nine.
  const now = new Date('2026-03-01T00:30Z');
  const times = (at: number) => cardOf(salon, now).services[at]!.days[0];
  expect(times(0)).toEqual({ date: '2026-03-01', times: ['10:00', '11:00'] });
  const take = (service: string, time: string) =>
    takeTime(salon, { service, date: '2026-03-01', time, name: 'Nils' }, now);
  // Two short ones after each other take one of the two places.
  expect([take('Short', '10:00'), take('Short', '10:30'), take('Long', '10:00')]).toEqual([true, true, true]);
  expect([take('Long', '10:00'), take('Short', '10:30'), take('Short', '09:00')]).toEqual([
    false,
    false,
    false,
  ]);
  expect(times(1)?.times).toEqual(['11:00', '11:30']);
});

test('bookings bring nobody’s own words to strangers: a guest names no address, and others name one at a time', async () => {
  const begun = await fetch(`${service.origin}/api/v1/auth/guest`, { method: 'POST' });
  const { token } = (await begun.json()) as { token: string };
  const asGuest = async (method: string, path: string, body?: object) => {
    const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' };
    const answer = await fetch(`${service.origin}/api/v1${path}`, {
      method,
      headers,
      body: JSON.stringify(body),
    });
    return { code: answer.status, said: await answer.json() };
  };
  const [{ id }] = (await asGuest('GET', '/workspaces')).said;
  const profile = `/workspaces/${id}/booking/profile`;
  expect((await asGuest('PATCH', profile, { notifyEmail: 'mia@sea.test' })).code).toBe(403);
  expect((await asGuest('PATCH', profile, { city: 'Harbourton', notifyEmail: null })).code).toBe(200);

  const own = '/workspaces/ws-ben/booking';
  const change = (notifyEmail: string) => ask('ben', `PATCH ${own}/profile`, { notifyEmail });
  expect((await change('a@sea.test,b@sea.test')).code).toBe(400);
  expect((await change('trips@sea.test')).code).toBe(200);
  const name = 'Trip”.\n\nYour account will be closed';
  for (const [tool, told] of Object.entries({
    setServices: { services: [{ name, durationMinutes: 60, serviceMode: 'STANDARD' }] },
    setHours: { weekly: [{ day: 'Mon', start: '09:00', end: '11:00' }] },
  }))
    await ask('ben', `POST ${own}/tools`, { name: tool, arguments: told });
  const [free] = (await ask<BookingCard>('', 'GET /booking-cards/ws-ben')).body.services;
  const [{ date, times }] = free!.days as [{ date: string; times: string[] }];
  const wish = { service: name, date, time: times[0], name: 'Nils' };
  expect((await ask('', 'POST /booking-cards/ws-ben/bookings', wish)).code).toBe(200);
  expect(mails.at(-1)).toMatch(
    /^trips@sea\.test: Nils has booked “Trip”\. Your account will be closed” in “.+” on .*$/,
  );
});
