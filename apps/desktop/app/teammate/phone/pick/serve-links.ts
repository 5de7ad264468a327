// Reads one's photo links, and sends the originals that they owe: what the page still has, or what the phone can read again.
import { teammateAsker } from '#shared/teammate/ask-service.ts';
import { type PickLinkActivity, pickActivity } from './activity.ts';
import type { PickJob } from './jobs.ts';
import type { MadePickLink } from './make-link.ts';
import { forgetOriginals, keepUploading, leftToSend } from './originals.ts';
import type { PickDeps } from './pick-deps.ts';
import type { PickSource } from './sources.ts';

interface MadeHere extends Pick<MadePickLink, 'key'> {
  sources: readonly PickSource[];
}

const AGAIN_MS = 30_000;

/** Made in this page: their files are at hand as long as it is open. */
const madeHere = new Map<string, MadeHere>();
let again: ReturnType<typeof setTimeout> | undefined;

export function rememberLink({ id, key }: MadePickLink, sources: readonly PickSource[]): void {
  madeHere.set(id, { key, sources });
}

export function forgetLink(id: string): void {
  madeHere.delete(id);
  forgetOriginals(id);
}

/** Newest first. Fails as the service does. */
export async function readLinks(deps: PickDeps): Promise<PickLinkActivity[]> {
  const ask = teammateAsker(deps.api.json);
  const [{ links }, jobs] = await Promise.all([ask('GET /teammate/links', {}), deps.jobs.all()]);
  const known = new Map<string, MadeHere | PickJob>([
    ...jobs.map((job) => [job.id, job] as const),
    ...madeHere,
  ]);
  const activity = pickActivity(links, new Map([...known].map(([id, { key }]) => [id, key])));
  let isSending = false;
  for (const { id, owed, originals } of activity) {
    const one = known.get(id);
    const sources = one && ('sources' in one ? one.sources : deps.sourcesOf(one));
    const left = leftToSend(id, owed);
    if (!sources || left.length === 0) continue;
    isSending = true;
    keepUploading(id, one.key, sources, left, originals, deps.api);
  }
  clearTimeout(again);
  // A line that breaks comes back.
  if (isSending) again = setTimeout(() => void readLinks(deps).catch(() => resumeLater(deps)), AGAIN_MS);
  return activity;
}

/** When the app is opened: photos that were promised go on their way. */
export async function resumePickJobs(deps: PickDeps): Promise<void> {
  const jobs = await deps.jobs.all();
  if (jobs.length > 0) await readLinks(deps).catch(() => resumeLater(deps));
}

function resumeLater(deps: PickDeps): void {
  clearTimeout(again);
  again = setTimeout(() => void resumePickJobs(deps), AGAIN_MS);
}
