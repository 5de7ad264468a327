// Asks the service which form of a workspace has answers to look at.
import type { DatasetSummary, HubDatasets } from '#shared/responses/dataset-summary.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { apiFetch } from '../../../core/service/api-client.ts';
import { statusOf } from '../../../core/service/network-error.ts';
import { rehydrateInterned } from '../../../drive/model/interned-list.ts';
import { type AnswersTarget, pickAnswersTarget } from './answers-target.ts';

const log = createLogger('whats-new');

/** Null where there are none, and when nobody can say. */
export async function findAnswers(workspaceId: string | undefined): Promise<AnswersTarget | null> {
  if (!workspaceId) return null;
  try {
    const route = `/datasets/hub?workspaceId=${encodeURIComponent(workspaceId)}`;
    const { datasets, dict, active } = await apiFetch<HubDatasets>('GET', route, undefined, { silent: true });
    return pickAnswersTarget(rehydrateInterned<DatasetSummary>(datasets, dict), active);
  } catch (failure) {
    log.warn('[whats-new] answers lookup failed', statusOf(failure));
    return null;
  }
}
