// Ambassadors and what staff do about them.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { AmbassadorMe } from '#shared/service/partners/ambassadors.ts';
import { People, profileOf } from '../../accounts/people.ts';
import { Outbox } from '../../outbox/outbox.ts';
import type { Call, Routes } from '../../serving/area.ts';
import { partnerMail } from '../partner-mail.ts';
import { AmbassadorRecords } from './ambassador-records.ts';
import { ambassadorRoutes } from './ambassador-routes.ts';
import { ambassadorSamples } from './ambassador-samples.ts';
import { ambassadorStaffRoutes } from './staff-routes.ts';

let folder: string;
let people: People;
let records: AmbassadorRecords;
let routes: Routes;

// Each test gets its own folder and fresh samples, so no decision reaches the next test. The marks
// are set before the routes are built, as they would otherwise not match the sample ambassadors.
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'lx-ambassadors-'));
  people = new People(join(folder, 'people.json'));
  records = new AmbassadorRecords(folder, ambassadorSamples());
  records.markIn(people);
  // Mail goes to an outbox that does nothing with it.
  const mail = partnerMail({ people, outbox: new Outbox(() => {}) });
  // Both sides are in one table, so a test can apply as one person and decide as another.
  routes = { ...ambassadorRoutes(records), ...ambassadorStaffRoutes(records, people, mail) };
});
afterEach(() => rmSync(folder, { recursive: true }));

/**
 * Calls a route's handler directly, without a server. The call has just the four parts that these
 * routes use, hence the cast: a route that reads the request itself would find undefined.
 */
async function ask(person: string, route: string, params: Record<string, string> = {}, body: object = {}) {
  const call: Partial<Call> = {
    person: people.find('id', person),
    query: new URLSearchParams(),
    // A parameter that the test forgot reads as empty, which ends in a 404 and not in a crash.
    param: (name) => params[name] ?? '',
    json: async () => ({ ...body }),
  };
  return (await routes[route]!.answer(call as Call)) as Response;
}
/**
 * The answer goes through JSON, so fields that are undefined are gone from it.
 */
const meOf = async (person: string) => (await (await ask(person, 'GET /ambassador/me')).json()) as AmbassadorMe;
/**
 * The account is looked up each time, so this sees a mark that has changed since.
 */
const hasMark = (person: string) => profileOf(people.find('id', person)!).isAmbassador ?? false;

// The steps build on each other: apply too early, be sent back, fail twice, apply properly, be
// approved, then be suspended and reinstated.
test('an application is decided once, and the account carries the mark as long as they are in', async () => {
  const { application } = await meOf('emil');
  const decide = async (action: string, reason = '') => {
    const params = { application: application!.id, action };
    const route = 'POST /sys-admin/ambassadors/applications/:application/:action';
    return (await ask('ada', route, params, { reason })).status;
  };
  // The whole earlier answer is sent back, as a form would do. Its status and date have no effect,
  // since the route picks the fields it wants. The spaces around the plan show that it is trimmed.
  const sent = { ...application, applicationId: application!.id, plan: ' A smaller plan ' };
  const apply = async (more: object) =>
    (await ask('emil', 'POST /ambassador/apply', {}, { ...sent, ...more })).status;

  // The entries of the array run in order: the first attempt meets a pending application, and only
  // then is it sent back for changes.
  expect([await apply({}), await decide('request-changes', 'Smaller?')]).toEqual([409, 204]);
  expect((await meOf('emil')).application).toMatchObject({ status: 'CHANGES_REQUESTED', reason: 'Smaller?' });
  // Neither refusal may write anything, or the next attempt would meet a 409.
  expect([await apply({ plan: ' ' }), await apply({ agreedToTerms: false })]).toEqual([400, 400]);
  // Of the three, one is kept and trimmed. The second has nothing but spaces, and the third isn't
  // a possible name of a network. The unknown size band is dropped without a refusal.
  const socialHandles = { youtube: ' @emil ', x: '  ', 'no network': 'b' };
  expect(await apply({ socialHandles, audienceSizeBand: 'ALL' })).toBe(204);
  const again = (await meOf('emil')).application!;
  expect(again).toMatchObject({ status: 'PENDING', reason: null, plan: 'A smaller plan' });
  expect([again.socialHandles, again.audienceSizeBand]).toEqual([{ youtube: '@emil' }, undefined]);

  // The mark is read before and after: approving sets it, and declining afterwards is refused and
  // doesn't take it away.
  expect([hasMark('emil'), await decide('approve'), await decide('decline'), hasMark('emil')]).toEqual([
    ...[false, 204],
    ...[409, true],
  ]);
  const act = async (action: string) => {
    const route = 'POST /sys-admin/ambassadors/ambassadors/:ambassador/:action';
    return [(await ask('ada', route, { ambassador: 'emil', action })).status, hasMark('emil')];
  };
  expect(await act('suspend')).toEqual([204, false]);
  expect(await act('reinstate')).toEqual([204, true]);
  expect((await meOf('emil')).ambassador?.status).toBe('ACTIVE');
});

// The ambassador is there while the application still waits, as if the service had ended between
// the two writes. Approving again must finish the work without a second record.
test('whoever was half accepted when the service ended is accepted once', async () => {
  const { application } = await meOf('emil');
  records.ambassadors.add({ id: 'emil', status: 'ACTIVE', since: '2026-12-01T09:00:00.000Z', country: 'DE' });
  const params = { application: application!.id, action: 'approve' };
  await ask('ada', 'POST /sys-admin/ambassadors/applications/:application/:action', params);
  expect((await meOf('emil')).application!.status).toBe('APPROVED');
  expect(records.ambassadors.all.filter(({ id }) => id === 'emil')).toHaveLength(1);
});

test('what somebody has done is looked at once, by admins', async () => {
  const { activities } = await meOf('dana');
  // The samples stand oldest first, so this is their order turned round.
  expect(activities.map(({ status }) => status)).toEqual(['SUBMITTED', 'REJECTED', 'VERIFIED', 'VERIFIED']);
  const verify = async (person: string, action = 'verify') => {
    const params = { activity: activities[0]!.id, action };
    return (await ask(person, 'POST /sys-admin/ambassadors/activities/:activity/:action', params)).status;
  };
  // Those who may not do this get a 404, as if the route weren't there. An admin gets it too for
  // toString, a name that each object inherits and that mustn't pass for a verdict.
  expect([await verify('dana'), await verify('emil'), await verify('ada', 'toString')]).toEqual([
    404, 404, 404,
  ]);
  // The second verdict comes too late, and the next line shows that the first one stands.
  expect([await verify('ada'), await verify('ada', 'reject')]).toEqual([204, 409]);
  expect((await meOf('dana')).activities[0]!.status).toBe('VERIFIED');
  // Somebody without any records gets an empty list and no error.
  expect((await meOf('chiara')).activities).toEqual([]);
});
