// Affiliates and what staff do about them, asked over the service as its people.
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DuckDBInstance } from '@duckdb/node-api';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type {
  AffiliateApplicationRequest,
  AffiliateMe,
  AffiliatePartnerRow,
  AffiliateTotals,
  RetroCandidate,
} from '#shared/service/partners/affiliates.ts';
import type { ListPage } from '#shared/service/partners/staff-lists.ts';
import type { Money } from '#shared/service/partners/sums.ts';
import { type Service, startService } from '../../service.ts';
import { cookieOf } from '../../test-cookies.ts';

/**
 * One service and one folder serve all the tests, which therefore see what earlier ones have
 * changed and depend on their order.
 */
let folder: string;
let service: Service;
const mails: string[] = [];
/**
 * By the person's id. Whoever isn't in it, such as "nobody", is asked for without a session.
 */
const cookies: Record<string, string> = {};

beforeAll(async () => {
  // A fresh folder has no affiliates yet, so the service begins with the samples, on whose names
  // and sums the tests rely.
  folder = mkdtempSync(join(tmpdir(), 'lx-affiliates-'));
  const sendMail = (to: string, text: string) => mails.push(`${to}: ${text}`);
  service = await startService({ port: 0, folder, built: folder, desktopPort: 0, sendMail });
  for (const person of ['ada', 'ben', 'chiara', 'dana', 'emil']) {
    cookies[person] = await cookieOf(service.origin, person);
  }
});
// The service is closed before its folder goes, since it keeps its records there.
afterAll(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * `route` is written like the keys of the route tables, "GET /affiliate/me". Without a body none
 * is sent, as `fetch` refuses a GET that has one.
 */
const ask = (person: string, route: string, body?: object): Promise<Response> => {
  const [method, path] = route.split(' ');
  const headers = { cookie: cookies[person] ?? '', 'Content-Type': 'application/json' };
  return fetch(`${service.origin}/api/v1${path}`, { method, headers, body: body && JSON.stringify(body) });
};
const read = async <Value>(person: string, route: string, body?: object) =>
  (await (await ask(person, route, body)).json()) as Value;
const meOf = (person: string) => read<AffiliateMe>(person, 'GET /affiliate/me');
const STAFF = '/sys-admin/affiliates';
const decide = async (application: string, action: string, reason = '') =>
  (await ask('ada', `POST ${STAFF}/applications/${application}/${action}`, { reason })).status;

/**
 * Complete as it stands for an individual, who needs neither a license nor an organisation's name.
 * The tests spread their changes over it.
 */
const APPLICATION: AffiliateApplicationRequest = {
  type: 'INDIVIDUAL',
  country: 'CZ',
  contactEmail: 'dana@lumivex.test',
  address: 'Lipová 8, Brno',
  taxId: '850101/1234',
  agreedToTerms: true,
  declarationAgreed: true,
  signatureName: 'Dana Novak',
};

test('an application goes back and forth, and what isn’t sent anew stays', async () => {
  // A field set to undefined in `more` vanishes in the JSON, which is how a test leaves something
  // out.
  const apply = async (more: object) =>
    (await ask('dana', 'POST /affiliate/apply', { ...APPLICATION, ...more })).status;
  const start = Buffer.from('%PDF-1.7').toString('base64');
  const upload = { fileName: 'b.pdf', contentType: '', dataBase64: start };
  // A license belongs to whoever uploaded it: the same file is uploaded by two people, and the
  // other one's key is refused below.
  const others = await read<{ key: string }>('emil', 'POST /affiliate/upload-license', upload);
  const own = await read<{ key: string }>('dana', 'POST /affiliate/upload-license', upload);
  // None of these may leave an application behind, or the first good one after them would get 409.
  // The last is refused because she has no application yet, so no id can be hers.
  const refused: [object, number][] = [
    [{ contactEmail: 'dana' }, 400],
    [{ country: '' }, 400],
    [{ type: 'ORGANIZATION', orgName: 'Choir' }, 400],
    [{ businessLicenseKey: others.key }, 400],
    [{ declarationAgreed: false }, 400],
    [{ applicationId: 'affiliate-application-ben' }, 404],
  ];
  // The case stands on both sides of the comparison so that a failure shows which one it was.
  for (const [more, status] of refused) expect([more, await apply(more)]).toEqual([more, status]);
  const asOrganization = { type: 'ORGANIZATION', orgName: 'Choir', programKind: 'DISTRIBUTOR' };
  expect(await apply({ ...asOrganization, businessLicenseKey: own.key })).toBe(204);
  expect(await apply({})).toBe(409);

  const { application } = await meOf('dana');
  expect(application).toMatchObject({ status: 'PENDING', hasLicense: true, taxIdEnd: '234' });
  // Searched for in the whole text of the answer, so that they are found under whatever name they
  // might slip out.
  expect(JSON.stringify(application)).not.toMatch(new RegExp(`${APPLICATION.taxId}|${own.key}`));
  const { id } = application!;
  // The calls run in order. The first is refused for want of a reason and leaves the application
  // pending, so the second still finds it so.
  expect([await decide(id, 'request-changes'), await decide(id, 'request-changes', 'Which choir?')]).toEqual([
    400, 204,
  ]);
  expect(mails.at(-1)).toMatch(/^dana@lumivex.test: There is an answer/);
  // The mail says only that there is an answer; the reason, "Which choir?", is to be read on the
  // page.
  expect(mails.join()).not.toContain('choir');

  // Asks for the other programme, without tax id and license: the programme stays that of the
  // first application, and so do the two that are left out.
  const again = { ...asOrganization, applicationId: id, orgName: 'Brno Choir', programKind: 'AFFILIATE' };
  expect(await apply({ ...again, taxId: undefined })).toBe(204);
  expect((await meOf('dana')).application).toMatchObject({
    status: 'PENDING',
    reason: null,
    orgName: 'Brno Choir',
    programKind: 'DISTRIBUTOR',
    hasLicense: true,
    taxIdEnd: '234',
  });
  // Approving works once; the second time the application is decided already.
  expect([await decide(id, 'approve'), await decide(id, 'approve')]).toEqual([204, 409]);
  const { partner } = await meOf('dana');
  expect(partner).toMatchObject({ status: 'APPROVED', responsiblePerson: 'Dana Novak', taxIdEnd: '234' });
  // From the first word of "Brno Choir", then two random bytes as four hex digits.
  expect(partner!.referralCode).toMatch(/^BRNO-[\dA-F]{4}$/);
});

test('sign-ups are attributed afterwards to whoever brought them, and to nobody else', async () => {
  const code = (await meOf('chiara')).partner!.referralCode;
  const find = async (windowMinutes: number, ...inviteCodes: string[]) => {
    // The code is sent in small letters, and an invite code below too, to show that case doesn't
    // matter.
    const body = { referralCode: code.toLowerCase(), inviteCodes, windowMinutes };
    const { candidates } = await read<{ candidates: RetroCandidate[] }>(
      'ada',
      `POST ${STAFF}/retro/candidates`,
      body,
    );
    return candidates.map(({ name, minutesAfterClick: minutes }) => `${name} ${minutes}`);
  };
  // Of the clicks 4, 38 and 95 minutes before signing up, an hour takes in two and ten minutes
  // only the first. An invite code finds people whatever the window, with null for the minutes as
  // they never clicked.
  expect(await find(60)).toEqual(['Giulia Ferri 4', 'Tomás Prieto 38']);
  expect(await find(10, 'spring-01')).toEqual(['Giulia Ferri 4', 'Marta Bianchi null']);

  const before = (await meOf('chiara')).figures!;
  const attribute = (userIds: string[]) =>
    read('ada', `POST ${STAFF}/retro/attribute`, { referralCode: code, inviteCodes: ['SPRING-01'], userIds });
  // Two of the five have a trace that leads to this partner: one a click, one the code
  // "SPRING-01". The others have another invite code or no trace, and the last is the partner's
  // own id.
  const chosen = ['sign-up-giulia', 'sign-up-marta', 'sign-up-jonas', 'sign-up-petra', 'chiara'];
  expect(await attribute(chosen)).toEqual({ attributed: 2, total: 5, referralCode: code });
  // Those who have a partner by now aren't attributed a second time.
  expect(await attribute(chosen)).toMatchObject({ attributed: 0 });
  const after = (await meOf('chiara')).figures!;
  // Both new sign-ups count, but only the one with the click is paying.
  expect([after.signUps - before.signUps, after.paying - before.paying]).toEqual([2, 1]);
  const nobodys = { referralCode: 'NOBODY', inviteCodes: [], userIds: chosen };
  expect((await ask('ada', `POST ${STAFF}/retro/attribute`, nobodys)).status).toBe(404);
});

test('each sum is that of the kept payouts, for the partner and for staff', async () => {
  // A database adds up the kept file by itself, so the service's sums are checked against a
  // reckoning that shares no code with them.
  const database = await (await DuckDBInstance.create()).connect();
  const sum = async (which: string) => {
    const kept = `read_json('${join(folder, 'partners/payouts.json')}')`;
    // The cast gives cents as plain numbers, which can be compared with those in the service's
    // answers.
    const rows = await database.runAndReadAll(
      `SELECT currency, sum(amountCents)::INT AS cents FROM ${kept} WHERE ${which} GROUP BY currency ORDER BY currency`,
    );
    return rows.getRowObjectsJson();
  };
  // Brought into the order of the query, by currency. What is owed needs no sorting, as it is in
  // USD alone: 8,905 + 3,020 = 11,925 cents.
  const sorted = (sums: Money[]) => sums.toSorted((a, b) => a.currency.localeCompare(b.currency));
  const { figures } = await meOf('chiara');
  expect(figures!.paidOut).toHaveLength(2);
  expect(sorted(figures!.earned)).toEqual(await sum("status <> 'CLAWED_BACK'"));
  expect(sorted(figures!.paidOut)).toEqual(await sum("status IN ('PAID', 'COMPLETED')"));
  const totals = await read<AffiliateTotals>('ada', `GET ${STAFF}/totals`);
  expect(totals.owed).toEqual(await sum("status IN ('PENDING', 'COMPUTED')"));
  // The partner approved in the first test has brought nobody and so isn't eligible, which leaves
  // one row.
  const { items } = await read<ListPage<AffiliatePartnerRow>>('ada', `GET ${STAFF}/partners?status=ELIGIBLE`);
  expect(items).toMatchObject([{ id: 'chiara', earned: figures!.earned, paidOut: figures!.paidOut }]);
});

test('whoever is suspended changes nothing until they are reinstated', async () => {
  // `orgName` is needed although the profile says "INDIVIDUAL": the route goes by the kept type,
  // which is an organisation here.
  const profile = { ...APPLICATION, orgName: 'Fiori', responsiblePerson: 'Chiara' };
  const save = async (person: string) => (await ask(person, 'PATCH /affiliate/me', profile)).status;
  const act = async (action: string) => (await ask('ada', `POST ${STAFF}/partners/chiara/${action}`)).status;
  expect([await save('emil'), await save('chiara')]).toEqual([404, 204]);
  // Whoever is out already can't be suspended again, and can't save their profile either.
  expect([await act('suspend'), await act('suspend'), await save('chiara')]).toEqual([204, 409, 409]);
  // Somebody suspended can still be revoked, but not the other way round.
  expect([await act('revoke'), await act('suspend')]).toEqual([204, 409]);
  // The application's status follows that of the partner.
  expect((await meOf('chiara')).application?.status).toBe('REVOKED');
  // Reinstating works after a revocation as well. Every plain object inherits "constructor", so
  // this asks whether only the three actions of `afterAction` itself are taken.
  expect([await act('reinstate'), await act('constructor'), await save('chiara')]).toEqual([204, 404, 204]);
});

test('only admins see what staff see, and nobody somebody else’s license', async () => {
  // The license comes last, because its answer is picked with `at(-1)` below.
  const routes = [
    ...['totals', 'applications', 'applications/affiliate-application-ben', 'partners', 'payouts'],
    'applications/affiliate-application-ben/license',
  ].map((path) => `GET ${STAFF}/${path}`);
  const acts = ['applications/affiliate-application-ben/approve', 'partners/chiara/revoke', 'retro/candidates'];
  for (const route of [...routes, ...acts.map((path) => `POST ${STAFF}/${path}`)]) {
    const people = ['ben', 'chiara', 'emil', 'nobody'];
    const answers = await Promise.all(people.map((person) => ask(person, route)));
    // Signed-in people who aren't admins get 404, as if there were no such route, even for their
    // own application; without a session it is 401.
    expect([route, ...answers.map(({ status }) => status)]).toEqual([route, 404, 404, 404, 401]);
  }
  // Only what reads is asked as an admin; the actions would change the records. Personal data
  // mustn't stay in a cache, hence "no-store".
  const answers = await Promise.all(routes.map((route) => ask('ada', route)));
  expect(answers.map(({ status, headers }) => `${status} ${headers.get('cache-control')}`)).toEqual(
    routes.map(() => '200 no-store'),
  );
  const license = await answers.at(-1)!.bytes();
  expect(license).toEqual(
    new Uint8Array(readFileSync(join(import.meta.dirname, 'sample/licence-harbour-films.pdf'))),
  );
});

test('each version of the terms is one page to print, for everybody', async () => {
  const { versions } = await read<{ versions: { version: number }[] }>(
    'nobody',
    'GET /affiliate/terms/versions?programKind=AFFILIATE',
  );
  // The newest version comes first.
  expect(versions.map(({ version }) => version)).toEqual([3, 2, 1]);
  const terms = await ask('nobody', 'GET /affiliate/terms/3/pdf?programKind=AFFILIATE');
  expect(terms.headers.get('content-type')).toBe('application/pdf');
  // In latin1 each byte becomes one character, so the PDF can be searched as text. The count in
  // its page tree is the number of pages.
  expect(Buffer.from(await terms.bytes()).toString('latin1')).toMatch(/\/Type \/Pages\s+\/Count 1\b/);
  expect((await ask('nobody', 'GET /affiliate/terms/9/pdf?programKind=AFFILIATE')).status).toBe(404);
});
