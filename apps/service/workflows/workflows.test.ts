/*
 * Plays the sample workflow through HTTP and its socket as two people, and then tries a table of
 * requests on the detection of bookings. The first test starts a service of its own, which hides
 * the shared one by name, so its run begins from nothing and its logout touches no other test. The
 * rows of the table share the service from `testService`, since detection leaves nothing behind in
 * the runs. Much of the first test waits by polling, because a run also goes on by itself between
 * requests.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { io } from 'socket.io-client';
import { expect, onTestFinished, test } from 'vitest';
import { type RunEvent, type RunRead, WORKFLOWS_NAMESPACE } from '#shared/service/workflows.ts';
import { startService } from '../service.ts';
import { cookieOf } from '../test-cookies.ts';
import { testService } from '../test-service.ts';

const service = testService();

test('the sample workflow is answered step by step, and told on its socket only to its owner', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-workflows-'));
  const service = await startService({ port: 0, folder, built: folder, desktopPort: 0 });
  onTestFinished(async () => {
    await service.close();
    rmSync(folder, { recursive: true, force: true });
  });
  const ask = async (token: string, method: string, path: string, body?: object) =>
    (
      await fetch(`${service.origin}/api/v1${path}`, {
        method,
        headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
        body: body && JSON.stringify(body),
      })
    ).json();
  // Signs a person in and follows Ada's run, whoever it is. Ben asks for the same room as Ada, so
  // his empty list of events at the end shows that the service did not let him in.
  const enter = async (person: string) => {
    const login = { email: `${person}@lumivex.test`, password: 'x' };
    const { token } = await ask('', 'POST', '/auth/login', login);
    const events: RunEvent[] = [];
    const socket = io(service.origin + WORKFLOWS_NAMESPACE, { auth: { token }, forceNew: true });
    onTestFinished(() => void socket.disconnect());
    socket.on('workflow:event', (event: RunEvent) => events.push(event));
    socket.on('connect', () => socket.emit('workflow:join', { runId: 'stalls-ada' }));
    await expect.poll(() => socket.connected).toBe(true);
    return { token, events, socket };
  };
  const [ada, ben] = [await enter('ada'), await enter('ben')];
  expect(await ask(ben.token, 'GET', '/workflows/runs')).toEqual([]);
  expect(await ask(ada.token, 'GET', '/workflows/runs?status=PENDING,RUNNING,PAUSED')).toMatchObject([
    { id: 'stalls-ada' },
  ]);
  const read = (): Promise<RunRead> => ask(ada.token, 'GET', '/workflows/runs/stalls-ada');
  // The order of the keys is the order of the questions, as the loop below goes through them with
  // `Object.entries`.
  const answers = { name: 'Stalls', days: 'yes', terms: { price: '30' }, look: 'done' };
  const respond = (stepId: string, response: unknown) =>
    ask(ada.token, 'POST', '/workflows/runs/stalls-ada/respond', { stepId, response });
  // This gives name, days, terms, look, check with "fix", and then terms and look again, which is
  // what `slice(2)` leaves.
  for (const [step, response] of [
    ...Object.entries(answers),
    ['check', 'fix'],
    ...Object.entries(answers).slice(2),
  ]) {
    // The first step has no question and takes its time, so an answer to 'name' sent at once would
    // be refused.
    await expect.poll(async () => (await read()).run.currentStepId).toBe(step);
    expect(await respond(String(step), response)).toEqual({ ok: true });
  }
  // The run stands at 'check' by now, so this answer comes too late and brings a message instead
  // of `ok`.
  expect(await respond('look', 'done')).toMatchObject({ message: expect.any(String) });
  // Anything but "fix" leads on to the last step.
  await respond('check', 'continue');
  await expect.poll(async () => (await read()).run).toMatchObject({ status: 'DONE', outcome: /“Stalls”/ });
  await expect.poll(() => ada.events.at(-1)?.kind).toBe('RUN_COMPLETED');
  expect(ben.events).toEqual([]);
  await fetch(`${service.origin}/api/v1/auth/logout`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${ada.token}` },
  });
  // Ending Ada's session has to cut her open socket as well, and leave Ben's alone.
  await expect.poll(() => [ada.socket.connected, ben.socket.connected]).toEqual([false, true]);
});

// The hard rows have words of both kinds. "A booking page with email reminders" mentions email but
// does not begin with it, so it is still about bookings.
test.each([
  ['Let clients book a time with me', true],
  ['Take bookings for my salon', true],
  ['A booking page for boat trips', true],
  ['I want to accept appointments online', true],
  ['A page where parents can book a slot at the school fair', true],
  ['Make my studio bookable', true],
  ['An appointment calendar for my practice', true],
  ['A site that takes table reservations', true],
  ['So that people book lessons from me', true],
  ['Write a letter to my dentist to cancel my appointment', false],
  ['A poster for the book fair', false],
  ['Write to my patients that they should book a check-up', false],
  ['An email that asks guests to book early', false],
  ['A booking page with email reminders', true],
  ['Summarise my reservations about the plan', false],
  ['A thank-you card for guests who booked early', false],
  ['A report about last year’s bookings', false],
  ['My favourite cookbook, as a slideshow', false],
])('“%s” opens the set-up of bookings: %s', async (prompt, isBooking) => {
  const cookie = await cookieOf(service.origin, 'ada');
  const answer = await fetch(`${service.origin}/api/v1/workflows/intent-detect`, {
    method: 'POST',
    headers: { cookie, origin: service.origin, 'Content-Type': 'application/json' },
    body: JSON.stringify({ prompt }),
  });
  const { vertical } = (await answer.json()) as { vertical: string };
  expect(vertical).toBe(isBooking ? 'booking' : 'other');
});
