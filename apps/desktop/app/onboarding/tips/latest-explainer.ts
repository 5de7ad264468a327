// The explainer that a person has made last: hints about films speak of it.
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { statusOf } from '../../core/service/network-error.ts';

const log = createLogger('motion-available');

/** The path of its file. Null without one, and when nobody can say. */
export async function latestExplainerIn(workspace: string | null | undefined): Promise<string | null> {
  if (!workspace) return null;
  try {
    const query = { mine: 1, workspace } as const;
    const answer = await ask('GET /motion/explainers', {}, { query, silent: true, noRetry: true });
    const paths = Array.isArray(answer?.explainers) ? answer.explainers.map(({ filePath }) => filePath) : [];
    return paths.find((path) => typeof path === 'string' && path !== '') ?? null;
  } catch (failure) {
    log.warn('[motion-available] your-videos read failed — none assumed', statusOf(failure));
    return null;
  }
}
