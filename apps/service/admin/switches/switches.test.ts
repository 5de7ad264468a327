// The switches of the whole service and the prompts that links name, as staff change them and others find them.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { AiCallFigures } from '#shared/service/admin/generation.ts';
import type { AugmentationRow, PromptLinkRow, ResultCache } from '#shared/service/admin/switches.ts';
import { MAX_PROMPT_CHARS } from '#shared/service/prompt-links.ts';
import { type Service, startService } from '../../service.ts';
import { asksOf } from '../test-asks.ts';

let folder: string;
let service: Service;
/**
 * Given as a function, since a test starts the service anew and later asks must reach the new one.
 */
const { signIn, ask } = asksOf(() => service);
let ada: string;

/**
 * The same folder at each start, so a second one finds what the first has kept.
 */
const start = () => startService({ port: 0, folder, built: folder, desktopPort: 0 });

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-switches-'));
  service = await start();
  ada = await signIn('ada');
});
afterAll(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

const turn = (flag: string, enabled: unknown) =>
  ask(ada, `POST /sys-admin/platform-flags/${flag}`, { enabled });
const linkOf = async (slug: string): Promise<PromptLinkRow> =>
  (await ask(ada, 'GET /sys-admin/prompt-links')).said.items.find((link: PromptLinkRow) => link.slug === slug);
const follow = async (slug: string, locale = '') =>
  (await ask('', `GET /prompt-links/${slug}?locale=${locale}`)).said.prompt;

test('what is switched off is off for visitors, also after a new start', async () => {
  const feed = async () => (await ask('', 'GET /feed')).said;
  expect((await feed()).items.length).toBeGreaterThan(0);
  // The feed keeps this switch and the flags' own file the next, so the new start tries both.
  expect((await turn('site-gallery', false)).said).toEqual({ enabled: false });
  expect((await turn('page-validation', false)).said).toEqual({ enabled: false });
  // Refused before anything is turned, so the false from above still stands after the new start.
  expect((await turn('page-validation', 'yes')).status).toBe(400);
  await service.close();
  service = await start();
  ada = await signIn('ada');
  expect(await feed()).toEqual({ items: [], galleryDisabled: true });
  const flags = (await ask(ada, 'GET /sys-admin/platform-flags')).said;
  // The second was never turned by anybody and shows its first state.
  expect([flags['page-validation'], flags['content-gen-auto-media']]).toEqual([
    { enabled: false },
    { enabled: true },
  ]);
  await turn('site-gallery', true);
  expect((await feed()).items.length).toBeGreaterThan(0);
});

test('in the experiment with the waiting game everybody has one side, and keeps it', async () => {
  // This is the one switch that is off at first.
  await turn('gen-wait-game-experiment', true);
  const side = async (cookie: string) => (await ask(cookie, 'GET /platform-flags/client')).said;
  const first = await side(ada);
  // Which side it is depends on chanceOf, so either is right; only a change between two asks is
  // not.
  expect(first).toMatchObject({
    genWaitGameExperiment: true,
    genWaitGameVariant: expect.stringMatching(/^(game|control)$/),
  });
  expect((await side(ada)).genWaitGameVariant).toBe(first.genWaitGameVariant);
});

test('one call’s kept answers are wiped without the others', async () => {
  const sizes = async () =>
    ((await ask(ada, 'GET /sys-admin/platform-flags/ai-result-cache')).said as ResultCache).sizes;
  const wipe = (body: object) => ask(ada, 'POST /sys-admin/platform-flags/ai-result-cache/wipe', body);
  // Sizes come in the order of BUDGETS: page.plan first, then page.title.
  const [plans, titles] = await sizes();
  expect(plans!.entries).toBeGreaterThan(0);
  expect((await wipe({ callId: 'page.plan' })).said.wiped).toEqual([
    { callId: 'page.plan', deleted: plans!.entries },
  ]);
  // Null is a value that fits no call; only a missing callId, as in the last line, stands for all.
  expect((await wipe({ callId: null })).status).toBe(400);
  const left = await sizes();
  // Not exactly 0: successful calls later than the wipe count again, and time goes on while the
  // test runs.
  expect(left[0]!.entries).toBeLessThan(5);
  expect(left[1]!.entries).toBeGreaterThanOrEqual(titles!.entries);
  expect((await wipe({})).said.wiped).toHaveLength(left.length);
});

test('each call whose prompt may be added to counts once, with the addition or without', async () => {
  const days = async (count: number) => {
    const { rows } = (await ask(ada, `GET /sys-admin/prompt-augmentation?days=${count}`)).said;
    return (rows as AugmentationRow[]).filter(({ callId }) => callId === 'page.plan');
  };
  const { groups } = (await ask(ada, 'GET /sys-admin/ai-calls?days=7')).said as AiCallFigures;
  const plans = groups
    .filter(({ callId }) => callId === 'page.plan')
    .reduce((sum, { calls }) => sum + calls, 0);
  // A call is in one of the two, never both, so their sum over the rows must match the count of
  // the other route.
  const counted = (await days(7)).flatMap(({ augmented, plain }) => [augmented.calls, plain.calls]);
  // Some begin between the two questions.
  expect(Math.abs(counted.reduce((sum, calls) => sum + calls, 0) - plans)).toBeLessThan(5);
  // Sixty days reach back over at least three versions of the addition.
  expect(new Set((await days(60)).map(({ version }) => version)).size).toBeGreaterThan(2);
});

test('a link’s prompt comes in the language of whoever follows it, or else in English', async () => {
  expect(await follow('fair', 'de-AT')).toMatch(/^Eine Seite/);
  // Every plain object inherits something of this name, which must not be taken for a text.
  expect(await follow('fair', 'constructor')).toMatch(/^A page/);
  // Somebody who has never chosen one in the app.
  const headers = { 'Accept-Language': 'de-CH,de;q=0.9,en;q=0.8' };
  // No locale is in the address, so the header decides.
  const answer = await fetch(`${service.origin}/api/v1/prompt-links/fair`, { headers });
  expect((await answer.json()).prompt).toMatch(/^Eine Seite/);
  // The sample begins at 214, and the three asks above make 217; an earlier test that follows this
  // link would break the sum.
  expect((await linkOf('fair')).uses).toBe(217);
});

test('translating fills what is missing, and writes over what is stale only when asked', async () => {
  const { id, missingLocales, localesStale } = await linkOf('fair');
  // French and Spanish say what revision 1 said, and the link is at 2; German is at 2 as well.
  expect(localesStale).toBe(2);
  const translate = async (overwrite: boolean) =>
    (await ask(ada, `POST /sys-admin/prompt-links/${id}/translate`, { overwrite })).said;
  expect(await translate(false)).toEqual({ filled: missingLocales, failed: [] });
  // Those just filled carry the present revision, so only the two stale ones are made again.
  expect((await translate(true)).filled.sort()).toEqual(['es', 'fr']);
  const { texts, ...rest } = await linkOf('fair');
  expect(rest).toMatchObject({ missingLocales: [], localesStale: 0 });
  // German was not stale, so even overwriting leaves it alone.
  expect(texts.de).toMatchObject({ isByHand: true, text: expect.stringMatching(/^Eine Seite/) });

  const write = (locale: string, text: string) =>
    ask(ada, `PUT /sys-admin/prompt-links/${id}`, { locale, text });
  expect((await write('en', 'x'.repeat(MAX_PROMPT_CHARS + 1))).status).toBe(400);
  expect((await write('en', ' ')).status).toBe(400);
  // The mark of a translation makes it too long for the composer.
  const { said } = await write('en', 'x'.repeat(MAX_PROMPT_CHARS));
  // The new English text raises the revision, which leaves every language but English behind.
  expect(said.localesStale).toBe(Object.keys(texts).length - 1);
  // What doesn't fit is reported as failed and replaces nothing, so the older German text is still
  // given.
  expect((await translate(true)).filled).toEqual([]);
  expect(await follow('fair', 'de')).toMatch(/^Eine Seite/);
});

test('a text that a colleague has written meanwhile is not replaced unseen', async () => {
  const { id, texts } = await linkOf('class-trip');
  const save = async (text: string, was: string) =>
    (await ask(ada, `PUT /sys-admin/prompt-links/${id}`, { locale: 'en', text, was })).status;
  expect(await save('A trip to the hills', texts.en!.text)).toBe(200);
  // Still names the first text as the one seen, though the hills are there by now.
  expect(await save('A trip by train', texts.en!.text)).toBe(409);
  expect(await save('A trip by train', 'A trip to the hills')).toBe(200);
});

test('a new link can be followed, and takes no other’s name', async () => {
  const add = (slug: string) => ask(ada, 'POST /sys-admin/prompt-links', { slug, text: ' A menu ' });
  expect((await add('Menu 1')).status).toBe(400);
  expect((await add('menu')).said).toMatchObject({ slug: 'menu', texts: { en: { text: 'A menu' } } });
  expect((await add('menu')).status).toBe(409);
  // There is no French text, so the English one is given, trimmed when it was added.
  expect(await follow('menu', 'fr')).toBe('A menu');
});
