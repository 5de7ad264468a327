// The switches of the whole service, its kept AI answers, and the requests that links name.
import { FLAG_NAMES } from '#shared/service/admin/switches.ts';
import { MAX_PROMPT_CHARS, PROMPT_SLUG } from '#shared/service/prompt-links.ts';
import type { Routes, World } from '../../serving/area.ts';
import { refusal } from '../../serving/refusal.ts';
import { callsBetween } from '../generation/all-runs.ts';
import { sinceIn } from '../generation/generation-routes.ts';
import { staff } from '../staff-route.ts';
import { flagsOf } from './platform-flags.ts';
import { augmentationRows } from './prompt-augmentation.ts';
import { isAppLocale, promptLinksOf } from './prompt-links.ts';
import { resultCacheAt, wipeResults } from './result-cache.ts';

const NO_LINK = 'There is no such link.';

/**
 * All of these are for admins; support staff get the 404 of staff(). The links and wipeResults
 * answer null for what they can't do, and ?? turns that into a refusal.
 */
export function switchStaffRoutes(world: World): Routes {
  const flags = flagsOf(world);
  const links = promptLinksOf(world);

  return {
    'GET /sys-admin/platform-flags': staff('admin', () => flags.states),
    'POST /sys-admin/platform-flags/:flag': staff('admin', async ({ param, json }) => {
      // Found in the list, the name is a FlagName; anything else never reaches the kept flags.
      const flag = FLAG_NAMES.find((name) => name === param('flag'));
      const { enabled } = await json();
      if (!flag) return refusal(404, 'There is no such switch.');
      if (typeof enabled !== 'boolean') return refusal(400, 'A switch is on or off.');
      flags.turn(flag, enabled);
      return flags.states[flag];
    }),
    'GET /sys-admin/platform-flags/ai-result-cache': staff('admin', () => resultCacheAt(world, Date.now())),
    'POST /sys-admin/platform-flags/ai-result-cache/wipe': staff('admin', async ({ json }) => {
      const { callId } = await json();
      // Without callId everything kept is wiped. Any other value must be one of the calls with a
      // budget, so null gets 400, not a wipe of all.
      return wipeResults(world, Date.now(), callId) ?? refusal(400, 'No answers are kept of such calls.');
    }),
    'GET /sys-admin/prompt-augmentation': staff('admin', ({ query }) => {
      const now = Date.now();
      return { rows: augmentationRows(callsBetween(world, sinceIn(query, now), now)) };
    }),
    'GET /sys-admin/prompt-links': staff('admin', () => ({ items: links.rows })),
    'POST /sys-admin/prompt-links': staff('admin', async ({ json }) => {
      const { slug, text } = await json();
      if (typeof slug !== 'string' || !PROMPT_SLUG.test(slug))
        return refusal(400, 'A link’s name has small letters, digits and hyphens, at most 64.');
      const prompt = promptIn(text);
      // Null and the empty text are both refused: a link begins with its English text.
      if (!prompt) return refusal(400, noPrompt(prompt));
      return links.add(slug, prompt) ?? refusal(409, 'Another link has this name.');
    }),
    'PUT /sys-admin/prompt-links/:link': staff('admin', async ({ param, json }) => {
      const { locale, text, was } = await json();
      if (!isAppLocale(locale)) return refusal(400, 'The app doesn’t speak this language.');
      const prompt = promptIn(text);
      // Empty is allowed for the other languages, where write() takes the language away. English
      // must stay, as follow() falls back on it.
      if (prompt === null || (prompt === '' && locale === 'en')) return refusal(400, noPrompt(prompt));
      const link = links.rows.find(({ id }) => id === param('link'));
      // A language not yet written counts as empty, so two people who both began from nothing are
      // noticed, too.
      const now = link?.texts[locale]?.text ?? '';
      // Two people write at the same time: nobody's words are replaced unseen.
      if (link && typeof was === 'string' && was !== now && prompt !== now)
        return refusal(
          409,
          'Not saved: a colleague has written another text meanwhile. Save again to replace it.',
        );
      return links.write(param('link'), locale, prompt) ?? refusal(404, NO_LINK);
    }),
    'POST /sys-admin/prompt-links/:link/translate': staff('admin', async ({ param, json }) => {
      const { overwrite } = await json();
      // Only true itself allows it, since stale texts written by hand are replaced as well.
      return links.translate(param('link'), overwrite === true) ?? refusal(404, NO_LINK);
    }),
  };
}

/** Null for what is no text, or too long a one. */
function promptIn(given: unknown): string | null {
  // Trimmed before it is measured, so blanks alone become the empty text, which callers can tell
  // apart from null.
  const text = typeof given === 'string' ? given.trim() : null;
  return text !== null && text.length <= MAX_PROMPT_CHARS ? text : null;
}

const noPrompt = (prompt: string | null): string =>
  prompt === '' ? 'Write the English text.' : `A prompt has at most ${MAX_PROMPT_CHARS} characters.`;
