// The designs as staff decide about them, and as people can then choose them.
import { mkdtempSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeAll, expect, test } from 'vitest';
import type { KitFacetCounts } from '#shared/service/admin/template-kits.ts';
import type { KitShelf } from '#shared/service/designs.ts';
import { withDesign } from '../../ai/worn-design.ts';
import { testService } from '../../test-service.ts';
import { Touched } from '../touched.ts';
import { KitReview } from './kit-review.ts';
import { kitTranslations, translateKits } from './kit-translation.ts';

/**
 * One service and one folder serve the tests here, and what staff decide in one test stays for the
 * next. The first test needs both new designs still waiting, so it has to come before anything
 * that offers them.
 */
const service = testService();
const { folder } = service;
let ada: string;

beforeAll(async () => {
  // The cookies are on the redirect itself. Followed, it would leave only the headers of the page
  // behind it.
  const page = await fetch(`${service.origin}/sign-in/ada`, { redirect: 'manual' });
  ada = page.headers.getSetCookie().join('; ');
});

/**
 * The route is split at its space, so the path can't contain one. Without a body none is sent, as
 * a GET requires.
 */
async function ask(route: string, body?: object) {
  const [method, path] = route.split(' ');
  const answer = await fetch(`${service.origin}/api/v1${path}`, {
    method,
    headers: { 'Content-Type': 'application/json', Cookie: ada },
    body: body && JSON.stringify(body),
  });
  // Some routes answer with a page instead of JSON. The text is read first and parsed only if it
  // begins like a list or an object; otherwise said is null.
  const text = await answer.text();
  // biome-ignore lint/suspicious/noExplicitAny: answers of many routes.
  return { status: answer.status, text, said: (/^[[{]/.test(text) ? JSON.parse(text) : null) as any };
}

const KITS = '/sys-admin/template-kits';
const slugs = (kits: { slug: string }[]) => kits.map(({ slug }) => slug);
const offered = async () => slugs(((await ask('GET /templates/popular')).said as KitShelf).results);

test('a new design can be chosen once the staff offer it, and makes pages of its own', async () => {
  expect(slugs((await ask(`GET ${KITS}/pending`)).said)).toEqual(['lighthouse', 'fairground']);
  expect((await ask('GET /templates/fairground/preview')).status).toBe(200);
  // Asked twice with the same words, before and after the offer, so that only the staff's decision
  // can make the difference.
  const make = () =>
    ask('POST /files/from-kit', {
      folderPath: 'ada',
      fileName: 'fair.html',
      kitSlug: 'fairground',
      face: 'doc',
      title: 'Our fair',
    });
  // While the design waits, it is missing from the shelf and can't be used by its name either,
  // though its preview above already answers.
  expect([await offered(), (await make()).status]).toEqual([expect.not.arrayContaining(['fairground']), 404]);
  await ask(`POST ${KITS}/fairground/enable`);
  expect(await offered()).toContain('fairground');
  const made = await make();
  expect(made.status).toBe(200);
  // The answered path is relative to the folder of the workspaces.
  const page = readFileSync(join(folder, 'workspaces', made.said.filePath), 'utf8');
  expect(page).toContain('data-lx-doc-design="fairground"');
  // The colour shows that the design's styles came along, not just its name.
  expect(page).toContain('--ground: #ffcd1f');
});

test('what the AI writes wears a new design, too', async () => {
  // This review is built straight on the folder, without going through the routes.
  const review = new KitReview(new Touched(folder));
  await review.offer('lighthouse', true);
  const { kit } = review;
  // Neither text names a design, so the mark checked below can only come from withDesign.
  const plain = {
    text: '<h1>Hi</h1>',
    page: '<html><head></head><body><main><h1>Hi</h1></main></body></html>',
  };
  const { page } = await withDesign(plain, { slug: 'lighthouse' }, undefined, kit);
  expect(page).toContain('data-lx-web-design="lighthouse"');
});

test('a design that is taken back can’t be chosen, but still be seen by those whose pages wear it', async () => {
  await ask(`POST ${KITS}/poster/disable`);
  // Taking a design back removes it from the choice, but its preview has to stay for pages that
  // already wear it.
  expect(await offered()).not.toContain('poster');
  expect((await ask('GET /templates/poster/preview')).status).toBe(200);
  const list = async (query: string) => slugs((await ask(`GET ${KITS}?${query}`)).said.kits);
  expect(await list('')).not.toContain('poster');
  // All three conditions work together here: without includeDisabled the design would be left out,
  // and "post" is found inside its name.
  expect(await list('includeDisabled=true&density=airy&q=post')).toEqual(['poster']);
  const counted = async (query: string) => {
    const { axes } = (await ask(`GET ${KITS}/facets?${query}`)).said as KitFacetCounts;
    // Each design has one density, so the counts of that axis add up to the number of designs. Any
    // other axis would do as well.
    return axes.density!.reduce((sum, { count }) => sum + count, 0);
  };
  // The list and the numbers above it must leave out the same designs, whether or not those taken
  // back are asked for.
  for (const query of ['', 'includeDisabled=true'])
    expect(await counted(query)).toBe((await list(query)).length);
  expect((await ask(`POST ${KITS}/nowhere/disable`)).status).toBe(404);
});

test('the search runs on a prompt, on answers, or on a text that was written from them', async () => {
  const search = async (body: object) => (await ask(`POST ${KITS}/search`, body)).said;
  const asked = { prompt: 'A worksheet', intake: { audience: 'For children', page: 'presentation' } };
  // With textOnly the results are absent, hence undefined. The word "child" can only stem from the
  // audience answer, as the prompt doesn't have it.
  const { searchText, results } = await search({ ...asked, textOnly: true });
  expect([results, searchText]).toEqual([undefined, expect.stringContaining('child')]);
  // The text from the first search goes back alone, without prompt or answers, and has to be
  // enough to find a design.
  const found = await search({ searchText, limit: 2 });
  expect([found.results[0].slug, found.results.length]).toEqual(['crayons', 2]);
  // A blank prompt is trimmed to nothing and refused like a missing one.
  expect((await search({ prompt: ' ' })).message).toBe('Say what the page is to be.');
});

test('a translation goes on by itself, and isn’t begun twice', () => {
  // A folder of its own keeps other changes out. The times are handed in, so nobody has to wait
  // for the seconds to pass.
  const touched = new Touched(mkdtempSync(join(folder, 'translation-')));
  const now = Date.now();
  // Japanese is not among the languages that count as translated from the start, so there is
  // something to begin.
  expect(translateKits(touched, 6, now, 'ja')).toEqual({ started: true });
  const japanese = (at: number) => kitTranslations(touched, 6, at).find(({ language }) => language === 'ja');
  // At a second for each design, 2500 ms make two whole ones; the half doesn't count.
  expect(japanese(now + 2500)).toMatchObject({ done: 2, isRunning: true });
  expect(translateKits(touched, 6, now + 2500, 'ja')).toMatchObject({ started: false });
  // Nine seconds would make nine designs, but the count stops at the six there are.
  expect(japanese(now + 9000)).toMatchObject({ done: 6, isRunning: false });
  expect(translateKits(touched, 6, now + 9000, 'ja').reason).toBe('Everything is translated.');
});
