// What is asked before something is switched, wiped or translated for everybody, and what is said afterwards.
import type { ReactNode } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { MAX_PROMPT_CHARS } from '#shared/service/prompt-links.ts';
import { NoticeHost } from '../../core/kit/notices/notice-host.tsx';
import { currentNotices, dismissToast } from '../../core/kit/notices/notices.ts';
import { CharCount } from './char-count.tsx';
import { SysAdminPlatformFlags } from './platform-flags.tsx';
import { SysAdminPromptLinks } from './prompt-links.tsx';
import { typedPrompts } from './typed-prompts.ts';

const ON = { enabled: true };
/**
 * The second call has neither counts nor a size, to show how a row copes without them.
 */
const CACHE = {
  callIds: ['page.plan', 'odd.call'],
  counts: { 'page.plan': { hit: 3, miss: 1 } },
  sizes: [{ callId: 'page.plan', entries: 1200, budget: 2000 }],
};
const english = { text: 'A fair', isStale: false, isByHand: true };
/**
 * The slash in the id makes the tests prove that it is encoded in addresses, as f%2F1. Nothing is
 * missing and four locales are stale, which the question before translating repeats.
 */
const LINK = { id: 'f/1', slug: 'fair', uses: 1, texts: { en: english }, missingLocales: [], localesStale: 4 };

/**
 * Every request other than a GET, in order, as method, short address and body. Tests compare the
 * whole list, so a request too many fails as well as one too few.
 */
let asked: string[];
/**
 * Functions rather than finished responses, because the body of a Response can be read only once
 * and a screen may read the same address again.
 */
let answers: Record<string, () => Response | Promise<Response>>;

beforeEach(() => {
  asked = [];
  answers = {
    'GET platform-flags': () => Response.json({ 'site-gallery': ON, 'page-validation': { enabled: false } }),
    'GET platform-flags/ai-result-cache': () => Response.json(CACHE),
    'GET prompt-links': () => Response.json({ items: [LINK] }),
  };
  // Replaces fetch for the whole page, so the real request helpers run and only the network is
  // played.
  vi.stubGlobal('fetch', async (address: string, { method = 'GET', body }: RequestInit = {}) => {
    // Cuts everything up to /sys-admin/, so a GET of /api/v1/sys-admin/prompt-links is looked up
    // as "GET prompt-links".
    const name = `${method} ${address.replace(/^.*\/sys-admin\//, '')}`;
    if (method !== 'GET') asked.push(`${name} ${body}`);
    // What a test hasn't prepared fails with 500. Some tests use this to play a service that
    // refuses.
    return answers[name]?.() ?? new Response('', { status: 500 });
  });
});
afterEach(() => {
  cleanup();
  // Toasts and typed prompts are kept outside the components, so unmounting doesn't remove them
  // and the next test would find them.
  for (const { id } of currentNotices().toasts) dismissToast(id);
  typedPrompts.set({});
  vi.unstubAllGlobals();
});

/**
 * The notice host is rendered along with the screen because questions and toasts appear there.
 */
const open = (screen: ReactNode) =>
  render(
    <>
      {screen}
      <NoticeHost />
    </>,
  );
/**
 * The name has to match exactly, since "Wipe" is also the start of "Wipe all" and of each row's
 * button.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
const theSwitch = (name: string) => page.getByRole('switch', { name });

test('the gallery goes off only after a question; what goes on isn’t asked about', async () => {
  answers['POST platform-flags/site-gallery'] = () => Response.json({ enabled: false });
  answers['POST platform-flags/page-validation'] = () => Response.json(ON);
  await open(<SysAdminPlatformFlags />);
  await theSwitch('Site gallery').click();
  await expect.element(page.getByText('Hide the site gallery?')).toBeVisible();
  await press('Cancel');
  await theSwitch('Page validation').click();
  await expect.element(theSwitch('Page validation')).toBeChecked();
  // Cancelling has sent nothing, and the only request is the one for switching on, which went out
  // without a question.
  expect(asked).toEqual(['POST platform-flags/page-validation {"enabled":true}']);
  await expect.element(theSwitch('Site gallery')).toBeChecked();
  await theSwitch('Site gallery').click();
  await press('Hide it');
  await expect.element(theSwitch('Site gallery')).not.toBeChecked();
});

// No answer is prepared for the POST, so the change fails with 500.
test('a switch that can’t be changed shows how the service has it', async () => {
  await open(<SysAdminPlatformFlags />);
  await expect.element(theSwitch('Page validation')).not.toBeChecked();
  // Set after the first reading, so the gallery can turn off only if the list is read again after
  // the failure.
  answers['GET platform-flags'] = () => Response.json({ 'site-gallery': { enabled: false } });
  await theSwitch('Page validation').click();
  await expect.element(page.getByText('Could not change the flag. It is unchanged.')).toBeVisible();
  await expect.element(theSwitch('Site gallery')).not.toBeChecked();
});

test('what a colleague has switched is seen on coming back, and no late reading turns a switch back', async () => {
  await open(<SysAdminPlatformFlags />);
  await expect.element(theSwitch('Site gallery')).toBeChecked();
  const off = { enabled: false };
  answers['GET platform-flags'] = () => Response.json({ 'site-gallery': off, 'page-validation': off });
  // Coming back to the window is played by its focus event, which makes the screen read the flags
  // again.
  window.dispatchEvent(new Event('focus'));
  await expect.element(theSwitch('Site gallery')).not.toBeChecked();
  // It has turned right before the press, which was to turn it off.
  (theSwitch('Site gallery').element() as HTMLElement).click();
  // Switching on needs no question, so a press taken as "turn on" would have added a POST here.
  expect(asked).toEqual([]);

  // A reading that is held back until the test lets go. It starts before the press and arrives
  // after the change was saved, so what it says of page validation is out of date.
  const late = Promise.withResolvers<Response>();
  answers['GET platform-flags'] = () => late.promise;
  answers['POST platform-flags/page-validation'] = () => Response.json(ON);
  window.dispatchEvent(new Event('focus'));
  await theSwitch('Page validation').click();
  await expect.element(theSwitch('Page validation')).toBeChecked();
  late.resolve(Response.json({ 'site-gallery': ON, 'page-validation': off }));
  // Waiting for the gallery shows that the late answer has been taken in. Only then does the next
  // check prove that page validation wasn't turned back by it.
  await expect.element(theSwitch('Site gallery')).toBeChecked();
  await expect.element(theSwitch('Page validation')).toBeChecked();
});

test('the cache is wiped for one call or for all, and says how many answers that were', async () => {
  await open(<SysAdminPlatformFlags />);
  await expect
    .element(page.getByRole('row', { name: /Plans of pages 3 · 75% 1 1,200 \/ 2,000/ }))
    .toBeVisible();
  // A call without label, counts or size shows its id, zeros and dashes, and there is nothing to
  // wipe.
  await expect.element(page.getByRole('row', { name: /odd.call 0 · — 0 —/ })).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Wipe odd.call' })).toBeDisabled();

  const wipe = 'POST platform-flags/ai-result-cache/wipe';
  // The entry without a number counts as 0, so the sum is 1 and the notice uses the singular.
  answers[wipe] = () => Response.json({ wiped: [{ deleted: 1 }, {}] });
  await press('Wipe Plans of pages');
  await expect.element(page.getByText(/kept for “Plans of pages” is dropped/)).toBeVisible();
  await press('Wipe');
  await expect.element(page.getByText('Wiped 1 kept answer.')).toBeVisible();
  // The second wipe fails, to see that the words about the first one are gone by then.
  answers[wipe] = () => new Response('', { status: 500 });
  await press('Wipe all');
  await press('Wipe');
  await expect.element(page.getByText('Could not wipe the cache. Nothing was changed.')).toBeVisible();
  expect(page.getByText(/^Wiped/).elements()).toEqual([]);
  // One call sends its id; all of them send an empty object.
  expect(asked).toEqual([`${wipe} {"callId":"page.plan"}`, `${wipe} {}`]);
});

test('a link is translated where there is something to do, and what failed can be tried again', async () => {
  answers['POST prompt-links/f%2F1/translate'] = () =>
    Response.json({ filled: ['de', 'fr', 'es'], failed: ['it'] });
  await open(<SysAdminPromptLinks />);
  // No locale is missing, so this press only brings a message. The list at the end confirms that
  // no request was made for it.
  await press('Translate missing');
  await expect.element(page.getByText('Every locale is already written and current.').first()).toBeVisible();
  await press('Translate missing and stale');
  const question = /^Machine-translate 0 missing and re-do 4 stale locale\(s\) for "fair"\?/;
  await expect.element(page.getByText(question)).toBeVisible();
  await press('Translate');
  // The numbers are the lengths of the two lists in the answer: de, fr and es written, it failed.
  const said = '3 locale(s) written, 1 failed — press again to retry those.';
  await expect.element(page.getByText(said).first()).toBeVisible();
  expect(asked).toEqual(['POST prompt-links/f%2F1/translate {"overwrite":true}']);
});

test('what was typed in one language waits there while another one is looked at', async () => {
  await open(<SysAdminPromptLinks />);
  // The form for a new link has a field of the same name further down, so the first one is the
  // card's.
  await page.getByRole('textbox', { name: 'Prompt in English' }).first().fill('A fair by the harbour');
  await press('de, German, missing');
  await expect.element(page.getByRole('textbox', { name: 'Prompt in German' })).toHaveValue('');
  await press('en, English, written');
  const box = page.getByRole('textbox', { name: 'Prompt in English' }).first();
  await expect.element(box).toHaveValue('A fair by the harbour');
  // One character over the limit is enough to block saving.
  await box.fill('x'.repeat(MAX_PROMPT_CHARS + 1));
  await expect.element(page.getByRole('button', { name: 'Save', exact: true })).toBeDisabled();
});

test('what a colleague has saved meanwhile is shown before it is replaced, and nothing typed is lost', async () => {
  // The service refuses with 409, as when the text has changed since staff began with it.
  answers['PUT prompt-links/f%2F1'] = () => Response.json({ message: 'Not saved' }, { status: 409 });
  await open(<SysAdminPromptLinks />);
  const box = page.getByRole('textbox', { name: 'Prompt in English' }).first();
  await box.fill('A fair by the harbour');
  const theirs = { ...LINK, texts: { en: { ...english, text: 'A market' } } };
  // Changed only after the card has been drawn, so the colleague's text can come only from a
  // reading after the refused save.
  answers['GET prompt-links'] = () => Response.json({ items: [theirs] });
  await press('Save');
  await expect.element(page.getByText('A colleague has written this meanwhile: “A market”')).toBeVisible();
  await expect.element(box).toHaveValue('A fair by the harbour');
  // Once the save is accepted, the list answers with the saved text, and the notice about the
  // colleague has to go.
  answers['PUT prompt-links/f%2F1'] = () => {
    answers['GET prompt-links'] = () =>
      Response.json({ items: [{ ...LINK, texts: { en: { ...english, text: 'A fair by the harbour' } } }] });
    return Response.json({});
  };
  await press('Save');
  await expect.element(page.getByText('A colleague has written')).not.toBeInTheDocument();
  // Strips method and address to get at the body. The first save names the text that staff began
  // with; the second names the colleague's, which they have seen by then.
  expect(asked.map((one) => JSON.parse(one.replace(/^\S+ \S+ /, '')).was)).toEqual(['A fair', 'A market']);
});

// Both sides of each border: exactly nine tenths of the limit is still muted, one more warns, the
// limit itself only warns, and one beyond it blocks.
test.each([
  [MAX_PROMPT_CHARS * 0.9, 'muted', /characters$/],
  [MAX_PROMPT_CHARS * 0.9 + 1, 'warn', /characters$/],
  [MAX_PROMPT_CHARS, 'warn', /characters$/],
  [MAX_PROMPT_CHARS + 1, 'danger', /characters — 1 too many\. Saving is blocked/],
])('a prompt of %i characters is %s', async (length, tone, words) => {
  const { container } = await render(<CharCount text={'x'.repeat(length)} />);
  const line = container.querySelector<HTMLElement>('.sas-count')!;
  // Tone and words are compared together, so a failure shows both.
  expect([line.dataset.tone, words.test(line.textContent)]).toEqual([tone, true]);
});
