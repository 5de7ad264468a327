// What the service builds for the person, or has built lately.
import type { GenRun } from '#shared/service/generation.ts';
import { fetchRoute } from '../../core/service/ask.ts';

/** All of them, or the one with the id. A refusal answers its status; without an answer it fails. */
export async function readRuns(id?: string): Promise<GenRun[] | number> {
  const answer = await fetchRoute('GET /ai/gen/runs', {}, { cache: 'no-store', ...(id && { query: { id } }) });
  if (!answer.ok) return answer.status;
  const { runs } = await answer.json();
  return Array.isArray(runs) ? runs : [];
}

/** How one run stands, for whoever follows it. Fails where the service doesn't list it. */
export async function readRun(id: string): Promise<GenRun> {
  const runs = await readRuns(id);
  const run = typeof runs === 'number' ? undefined : runs[0];
  if (!run) throw new Error('the run is gone');
  return run;
}
