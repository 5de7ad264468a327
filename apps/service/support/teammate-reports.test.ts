// What people report reaches its makers with what belongs to it, and nothing else.
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { BugReport } from '#shared/service/support.ts';
import { lineOf, place, playOnService } from '../teammate/test-road.ts';

// Sends reports over the teammate's route, first as Ada and then as somebody who isn't signed in,
// and compares the answers with the files that the service has written. The second half depends on
// the first: Ada's one kept report already counts towards her ten in the hour.
playOnService();

const PICTURE = `data:image/png;base64,${Buffer.from('\x89PNG\r\n\x1a\n…', 'latin1').toString('base64')}`;

test('a report is kept with its picture; programs, wrong pictures and too many are not', async () => {
  const { fetch } = await lineOf('ada');
  const send = async (report: object) => {
    const headers = { 'Content-Type': 'application/json' };
    const body = JSON.stringify({ surface: 'browser', kind: 'problem', facts: {}, ...report });
    const answer = await fetch('/teammate/reports', { method: 'POST', headers, body });
    return [answer.status, await answer.json()];
  };
  // Of these facts, the last two must be gone from what is kept: one for its name, one for its
  // length.
  const facts = { os: 'Linux', errorTags: ['api'], '../x': 'no', long: 'x'.repeat(900) };
  expect(
    await send({ text: 'It hangs', from: 'empty', email: 'else@where.test', facts, screenshot: PICTURE }),
  ).toEqual([200, { replyTo: 'ada@lumivex.test' }]);
  // The answer is a 200 as for any report. That it wasn't kept shows only below, where the list
  // for Ada has a single entry.
  expect(await send({ text: 'buy', website: 'http://shop.test' })).toMatchObject([200, {}]);
  expect(await send({ screenshot: 'data:text/html;base64,AAAA' })).toMatchObject([
    400,
    { error: 'InvalidScreenshot' },
  ]);

  const folder = join(place().folder, 'service', 'support');
  const all: BugReport[] = JSON.parse(readFileSync(join(folder, 'bug-reports.json'), 'utf8'));
  const kept = all.filter(({ replyTo }) => replyTo === 'ada@lumivex.test');
  expect(kept).toMatchObject([
    {
      product: 'tiravel',
      description: 'It hangs',
      metadata: {
        surface: 'browser',
        emailVerified: true,
        from: 'empty',
        facts: { os: 'Linux', errorTags: ['api'] },
      },
    },
  ]);
  expect(kept[0]!.metadata!.facts).not.toHaveProperty(['../x']);
  // The folder holds one picture, under the name that the report gives.
  expect(readdirSync(join(folder, 'report-pictures'))).toEqual([kept[0]!.screenshot]);
  expect(existsSync(join(folder, 'x'))).toBe(false);

  const byNobody = { method: 'POST', headers: { 'Content-Type': 'application/json' } };
  const nobodys = () => {
    const body = JSON.stringify({ surface: 'browser', text: 'x', email: 'ada@lumivex.test' });
    // The plain fetch, not the one above that is signed in as Ada. Her address is only typed here,
    // so it counts as unconfirmed.
    return globalThis.fetch(`${place().origin}/api/v1/teammate/reports`, { ...byNobody, body });
  };
  for (let count = 0; count < 10; count++) expect((await nobodys()).status).toBe(200);
  expect((await nobodys()).status).toBe(429);
  expect((await send({ text: 'hers' }))[0]).toBe(200);
  // Two of hers are kept by now, and these eight make ten. The ten typed in her name took none of
  // her places.
  for (let count = 2; count < 10; count++) await send({ text: String(count) });
  expect(await send({ text: 'once more' })).toMatchObject([429, { error: 'RateLimited' }]);
});
