// What staff do with design kits, and what they are told when it fails.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { TemplateKit } from '#shared/service/admin/template-kits.ts';
import { NoticeHost } from '../../core/kit/notices/notice-host.tsx';
import { SysAdminTemplates } from './list.tsx';

/**
 * The density is 'airy' and `facets` is empty unless a test passes some. A facet that differs from
 * the kit's own value is what makes a card show a disagreement.
 */
const kit = (slug: string, facets: TemplateKit['facets'] = {}): TemplateKit => ({
  slug,
  displayName: slug,
  version: '1',
  faces: ['doc'],
  enabled: true,
  register: 'bold',
  audience: 'adult',
  density: 'airy',
  artDirection: 'poster',
  facets,
  secondary: { spine: 'blue' },
});

/**
 * Only requests other than GET are noted, as method, path and body, so reloading the list doesn't
 * disturb what a test expects here.
 */
let asked: string[];
/**
 * Keyed by method and the path after 'template-kits'. The values are functions because the body of
 * a Response can be read only once and a list is asked for repeatedly.
 */
let answers: Record<string, () => Response | Promise<Response>>;

beforeEach(() => {
  asked = [];
  // '/pending' and '/versions' have no entry and so get the 503 below. The page keeps quiet about
  // those two, so it opens without an error and without the waiting panel.
  answers = {
    'GET ?limit=24': () => Response.json({ kits: [kit('Sea'), kit('Sun', { density: 'dense' })], total: 2 }),
    'GET /facets': () => Response.json({ axes: { density: [{ value: 'airy', count: 2 }], register: [] } }),
    'GET /translation': () => Response.json([{ language: 'ja', done: 0, total: 2, isRunning: false }]),
  };
  // The answer is looked up when the request comes, so a test can exchange entries while the page
  // is open.
  vi.stubGlobal('fetch', async (address: string, { method = 'GET', body = '' }: RequestInit = {}) => {
    const name = `${method} ${address.replace(/^.*\/template-kits/, '')}`;
    if (method !== 'GET') asked.push(`${name} ${body}`);
    return answers[name]?.() ?? new Response('Not now', { status: 503 });
  });
});
// The page is unmounted while the stub still stands, so that nothing mounted is left to reach the
// real network.
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

/**
 * The page doesn't render the confirmation itself, so the host for notices has to stand beside it.
 */
const open = () =>
  render(
    <>
      <SysAdminTemplates />
      <NoticeHost />
    </>,
  );
/**
 * Exact names tell the confirmation's 'Stop offering' from a card's 'Stop offering: Sea'.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
const shown = (text: string) => expect.element(page.getByText(text, { exact: true }).first()).toBeVisible();

test('a kit’s scripts run in a frame of their own, and what it turned out to be is told', async () => {
  const { container } = await open();
  await shown('Describer disagreed with the brief');
  // Sun was passed a density of 'dense' against its own 'airy'; Sea has no facets and shows
  // nothing.
  expect(container.querySelectorAll('.sat-drift')).toHaveLength(1);
  expect(container.querySelector('.sat-drift dd')!.textContent).toBe('airy → dense');
  const frames = [...container.querySelectorAll('iframe')].map((frame) => frame.getAttribute('sandbox'));
  expect(new Set(frames)).toEqual(new Set(['allow-scripts']));
});

// Cancelling has to leave `asked` empty. The confirmed request has no entry and gets the 503,
// after which the message and the list stand side by side.
test('taking a kit back asks first; what the service says against it stands there', async () => {
  await open();
  await press('Stop offering: Sea');
  await press('Cancel');
  expect(asked).toEqual([]);
  await press('Stop offering: Sea');
  await press('Stop offering');
  await shown('503 Not now');
  await expect.element(page.getByRole('button', { name: 'Compare Sea' })).toBeVisible();
});

// Sea's answer is held back until the end. The busy mark is compared by path, so it stops a second
// press for Sea but not the one for Sun.
test('a second kit is taken back while the first is still being sent', async () => {
  const { promise, resolve } = Promise.withResolvers<Response>();
  answers['POST /Sea/disable'] = () => promise;
  answers['POST /Sun/disable'] = () => Response.json({});
  await open();
  for (const name of ['Sea', 'Sun']) {
    await press(`Stop offering: ${name}`);
    await press('Stop offering');
  }
  await expect.poll(() => asked).toEqual(['POST /Sea/disable {}', 'POST /Sun/disable {}']);
  resolve(Response.json({}));
});

// The first press asks for airy kits and is kept waiting; the second takes the filter off. The
// stub doesn't heed the abort signal, so the empty answer does arrive late and must not clear the
// list.
test('a list that can’t be read keeps the last one; a newer filter’s answer counts', async () => {
  await open();
  await shown('Sea');
  const slow = Promise.withResolvers<Response>();
  answers['GET ?density=airy&limit=24'] = () => slow.promise;
  await press('airy 2');
  await press('airy 2');
  slow.resolve(Response.json({ kits: [], total: 0 }));
  await shown('Sea');
  // From here every request fails. The chip can still be pressed because the facet counts stay
  // too, and comparing works on the kits that were kept.
  answers = {};
  await press('airy 2');
  await shown('503 Not now');
  await press('Compare Sun');
  await shown('bold · adult · blue');
});

test('the search says what is wrong with an answer, and runs on the prompt while there is no text', async () => {
  answers['POST /search'] = () => Response.json({ searchText: 'x' });
  await open();
  await page.getByRole('textbox', { name: 'Prompt' }).fill('A fair');
  await page.getByRole('textbox', { name: 'Search text' }).fill('  ');
  await press('Search');
  await shown('Malformed response: no results array');
  // The blank search text and the empty answers are absent. The body is compared as a string, so
  // the order of its keys counts.
  expect(asked).toEqual(['POST /search {"limit":12,"prompt":"A fair","intake":{"page":"presentation"}}']);
  // The same answer that was malformed for a search is enough here, where only the text is wanted.
  await press('Write the search text');
  const text = page.getByRole('textbox', { name: 'Search text' });
  await expect.element(text).toHaveValue('x');
  // What is typed while an answer is on its way stays.
  const slow = Promise.withResolvers<Response>();
  answers['POST /search'] = () => slow.promise;
  await press('Search');
  await text.fill('A fair by the sea');
  slow.resolve(Response.json({ results: [], searchText: 'x' }));
  await shown('No design fits.');
  await expect.element(text).toHaveValue('A fair by the sea');
});

// A reason is shown as a failure only when the start isn't confirmed. The second answer has a
// reason too, but with `started` true, so no alert may remain.
test('a translation that doesn’t start says why', async () => {
  answers['POST /translation/start'] = () => Response.json({ started: false, reason: 'Nobody is there' });
  await open();
  await press('Translate into Japanese');
  await shown('Nobody is there');
  answers['POST /translation/start'] = () => Response.json({ started: true, reason: 'Be patient' });
  await press('Translate all');
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});
