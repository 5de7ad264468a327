import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { keepTicket } from './class-ticket.ts';
import { dataClient } from './data-client.ts';
import { wordsFor } from './form-words.ts';
import { pageAnswers } from './page-answers.ts';
import { app, boot } from './reactive-app.ts';

const KEY = 'lk_0123456789';
let sent: { url: string; data: Record<string, unknown> }[];
let status: number;

beforeEach(() => {
  sent = [];
  status = 200;
  vi.stubGlobal('fetch', async (url: string, { body }: { body: string }) => {
    sent.push({ url, data: JSON.parse(body).data });
    return Response.json({}, { status });
  });
});
afterEach(() => vi.unstubAllGlobals());

function form(alias: string, key = KEY): string {
  return `<form><input aria-label="Mail" data-lx-model="${alias}.mail" required>
    <input type="checkbox" aria-label="A" value="a" data-lx-model="${alias}.topics" required>
    <input type="checkbox" aria-label="B" value="b" data-lx-model="${alias}.topics" required>
    <button type="button" data-lx-save="${alias}" data-lx-write-target="${key}">Send</button>
    <div hidden data-lx-show="_status.${alias}Saved">Thanks</div></form>`;
}

const $ = <El extends HTMLElement>(selector: string) => document.querySelector<El>(selector)!;

test('a form that came after the start is sent once, with all its answers, and shows its thanks', async () => {
  boot();
  document.body.innerHTML = form('one');
  const before = document.body.innerHTML;
  await userEvent.click($('button'));
  expect(sent).toEqual([]);
  await userEvent.type($('input'), 'ada@example.org');
  await userEvent.click($('[aria-label=B]'));
  $('button').click();
  $('button').click();
  await vi.waitFor(() => expect(getComputedStyle($('[data-lx-show]')).display).toBe('block'));
  expect(sent).toHaveLength(1);
  expect(sent[0]).toMatchObject({
    url: `/api/v1/ds/${KEY}`,
    data: { responses: { mail: 'ada@example.org', topics: ['b'] } },
  });
  expect(document.body.innerHTML).toBe(before);
});

test('an answer that could not be stored stays, says so, and is the same one when it is sent again', async () => {
  boot();
  document.body.innerHTML = form('two');
  await userEvent.type($('input'), 'x');
  await userEvent.click($('[aria-label=A]'));
  status = 500;
  await userEvent.click($('button'));
  await vi.waitFor(() => expect($('[role=status]').textContent).toContain('try again'));
  expect($<HTMLInputElement>('input').value).toBe('x');
  // Nobody is asked to try again where no more answers are taken.
  status = 410;
  await userEvent.click($('button'));
  await vi.waitFor(() => expect($('[role=status]').textContent).toContain('no more answers'));
  status = 200;
  await userEvent.click($('button'));
  await vi.waitFor(() => expect(document.querySelector('[role=status]')).toBeNull());
  expect(sent.slice(1).map(({ data }) => data)).toEqual([sent[0]!.data, sent[0]!.data]);
  // What was sent can't be sent a second time by another press.
  await userEvent.click($('button'));
  expect($<HTMLInputElement>('input').value).toBe('');
  await userEvent.type($('input'), 'y');
  await userEvent.click($('[aria-label=A]'));
  await userEvent.click($('button'));
  await vi.waitFor(() => expect(sent).toHaveLength(4));
  expect(sent[3]!.data.entryId).not.toBe(sent[0]!.data.entryId);
});

test('who comes by key sees the button, and is asked for one of several boxes, not for the first', async () => {
  boot();
  document.body.innerHTML = form('keys');
  const [button, first] = [$('button'), $<HTMLInputElement>('[aria-label=A]')];
  button.style.outline = 'none';
  const thisBox = first.validationMessage;
  await userEvent.type($('input'), 'x');
  await userEvent.keyboard('{Tab}{Tab}{Tab}');
  expect([document.activeElement, getComputedStyle(button).outlineStyle]).toEqual([button, 'auto']);
  await userEvent.keyboard('{Enter}');
  expect([document.activeElement, first.validationMessage === thisBox]).toEqual([first, false]);
  await userEvent.click($('[aria-label=B]'));
  button.click();
  await vi.waitFor(() => expect(sent).toHaveLength(1));
});

test('a form without a key says that it isn’t connected', async () => {
  boot();
  document.body.innerHTML = form('three', 'pending');
  await userEvent.type($('input'), 'x');
  await userEvent.click($('[aria-label=A]'));
  await userEvent.click($('button'));
  await vi.waitFor(() => expect($('[role=status]').textContent).toContain('not connected'));
  expect(sent).toEqual([]);
  await expect(app.save('three', {})).rejects.toThrow();
});

test('on a published page, what has no key, or none that is known there, is kept with the page', async () => {
  boot();
  const keep = vi.fn(async () => {});
  Object.assign(window, { LXPageAnswers: { keep } });
  status = 404;
  for (const key of ['pending', KEY]) {
    document.body.innerHTML = form('seven', key);
    await userEvent.type($('input'), 'x');
    await userEvent.click($('[aria-label=A]'));
    await userEvent.click($('button'));
    await vi.waitFor(() => expect(getComputedStyle($('[data-lx-show]')).display).toBe('block'));
  }
  Object.assign(window, { LXPageAnswers: undefined });
  expect(keep.mock.calls).toMatchObject([1, 2].map(() => [{ responses: { mail: 'x', topics: ['a'] } }]));
  expect(sent).toHaveLength(1);
});

test('of two forms of one name, the one that was filled in is sent, without its password, and pressed twice only once', async () => {
  boot();
  const one = `<form><input data-lx-model="eight.mail"><input type="password" data-lx-model="eight.word">
    <select data-lx-model="eight.level"><option>Beginner</option></select>
    <button type="button" data-lx-save="eight" data-lx-write-target="${KEY}">Send</button></form>`;
  document.body.innerHTML = one + one;
  const below = document.querySelectorAll('form')[1]!;
  for (const input of below.querySelectorAll('input')) input.value = 'x';
  // However long the presses take here, they come right after each other.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now());
  onTestFinished(() => clock.mockRestore());
  await userEvent.dblClick(below.querySelector('button')!);
  await userEvent.click(below.querySelector('button')!);
  expect(sent.map(({ data }) => data.responses)).toEqual([{ mail: 'x', level: 'Beginner' }]);
  expect(document.querySelector('[role=status]')).toBeNull();
});

test('what two forms of one source send at once is stored for both', async () => {
  boot({ lxDataSources: { four: { writeKey: KEY } } });
  boot({ lxDataSources: { five: { writeKey: KEY } } });
  await Promise.all([app.save('four', { a: 1 }), app.save('four', { a: 2 }), app.save('five', { a: 3 })]);
  expect(sent.map(({ data }) => data.a)).toEqual([1, 2, 3]);
});

test.each([
  ['de-AT', 'Gesendet. Danke!'],
  ['zh-Hant-HK', '已送出。謝謝！'],
  ['nn', 'Sendt. Takk!'],
  ['tlh', 'Sent. Thank you!'],
])('a form in the language %s says “%s”', (lang, words) => {
  document.body.innerHTML = `<section lang="${lang}"><form><button></button></form></section>`;
  expect(wordsFor($('button')).sent).toBe(words);
});

test('the address of a student’s page can be sent on, and their answers are still theirs', async () => {
  const { href } = location;
  onTestFinished(() => {
    history.replaceState(null, '', href);
    sessionStorage.clear();
  });
  const from: string[] = [];
  vi.stubGlobal('fetch', async (url: string, request: RequestInit) => {
    from.push(new Request(url, request).referrer);
    return Response.json({});
  });
  const sendBoth = () => Promise.all([dataClient.write(KEY, {}), pageAnswers.keep({})]);
  const open = (query: string) => {
    history.replaceState({ own: 1 }, '', `${location.pathname}?${query}#part`);
    keepTicket();
  };
  open('ticket=window-seat');
  expect(location.search).toBe('?ticket=window-seat');
  await sendBoth();
  expect(from.splice(0)).toEqual(['about:client', 'about:client']);
  const ticket = 'Tom-Falk_0123456789abcde';
  open(`a=1&ticket=${ticket}`);
  expect([location.search, location.hash, history.state]).toEqual(['?a=1', '#part', { own: 1 }]);
  await sendBoth();
  const sentFrom = from.map((address) => new URL(address).searchParams.get('ticket'));
  expect(sentFrom).toEqual([ticket, ticket]);

  const referrer = vi.spyOn(document, 'referrer', 'get');
  const opening = vi.spyOn(performance, 'getEntriesByType');
  onTestFinished(() => void vi.restoreAllMocks());
  const answersAfter = async (type: string, from: string) => {
    referrer.mockReturnValue(from);
    opening.mockReturnValue([{ type }] as never);
    open('a=1');
    await pageAnswers.keep({});
    return fromNow().pop();
  };
  const fromNow = () => from.splice(0).map((address) => URL.parse(address)?.searchParams.get('ticket') ?? null);
  fromNow();
  expect(await answersAfter('reload', '')).toBe(ticket);
  expect(await answersAfter('navigate', location.href)).toBe(ticket);
  // The next student types the address.
  expect(await answersAfter('navigate', '')).toBeNull();
});
