// What the figures about video explainers say.
import type { ExplainerCost, ExplainerStats } from '#shared/service/admin/analytics/explainers.ts';
import { fmtInt, fmtUsd, plural } from '../sheet/numbers.ts';
import type { FunnelStep } from '../sheet/step-funnel.tsx';

/** Nobody gets further than those before: some open what somebody else has started. */
export function explainerFunnel({ funnel }: ExplainerStats): FunnelStep[] {
  // Capped one after the other: with 12 started, 8 finished and 11 opened, the steps are 12, 8 and
  // 8. The opened ones are held against the capped number, not the raw one, or the last step could
  // rise again.
  const finished = Math.min(funnel.finished, funnel.started);
  return [
    { key: 'started', label: 'Started an explainer', value: funnel.started },
    { key: 'finished', label: 'Got one made', value: finished },
    { key: 'opened', label: 'Opened it', value: Math.min(funnel.opened, finished) },
  ];
}

/**
 * One thing people do with a finished explainer. These are not steps: one outcome says nothing
 * about the next, so each carries its own base.
 */
export interface Outcome {
  key: string;
  label: string;
  /** Null where nobody knows it. */
  value: number | null;
  /** Its base. */
  of: number;
  /** The service may not record it yet. */
  pending?: true;
}

/**
 * The base is the raw number of finished ones. Only the insertions prefer that of the sample; the
 * fallback is for a missing number, so a sample of 0 stays 0.
 */
export function explainerOutcomes({ funnel }: ExplainerStats): Outcome[] {
  const { finished, edited, published, exported, inserted, sample } = funnel;
  return [
    { key: 'edited', label: 'Edited a narration line', value: edited, of: finished },
    { key: 'published', label: 'Published it (public or private link)', value: published, of: finished },
    { key: 'exported', label: 'Exported an MP4', value: exported, of: finished, pending: true },
    {
      key: 'inserted',
      label: 'Inserted it into a page',
      value: inserted,
      of: sample.finished ?? finished,
      pending: true,
    },
  ];
}

export function explainerLede({ window, headline, unitCost }: ExplainerStats): string {
  const { explainers, makers, finished, costUsd, revoiceUsd } = headline;
  const span = `in the last ${window.days} days`;
  // Leaves before the sentence about people, which would otherwise speak of zero explainers.
  if (!explainers) return `Nobody counted here started a video explainer ${span}.`;
  const started = `${plural(makers, 'person', 'people')} started ${plural(explainers, 'video explainer', 'video explainers')} ${span} (${fmtInt(finished)} finished).`;
  const { mean } = unitCost.all;
  // Without a mean the whole sentence about money goes, the total included.
  if (mean === null) return started;
  // The total has the re-voicing in it, the mean is taken as it comes: 4 and 0.5 make $4.50.
  return `${started} Each finished one cost ${fmtUsd(mean)} on average; ${fmtUsd(costUsd + revoiceUsd)} in all.`;
}

/**
 * This order is also that of the columns in the tables of costs.
 */
export const EXPLAINER_SORTS = ['finished', 'each', 'cost'] as const;
export type ExplainerSort = (typeof EXPLAINER_SORTS)[number];

export interface UnitCostRow extends ExplainerCost {
  /** What one of them has cost, on average. */
  eachUsd: number;
}

/** From high to low. */
export function unitCostRows(costs: readonly ExplainerCost[], sort: ExplainerSort): UnitCostRow[] {
  // Ties go to the row with more finished, then to the key, so the order doesn't depend on how the
  // rows came in. The sort works on the array that map has made and leaves the given one alone.
  const figureOf = FIGURES[sort];
  return costs
    .map((row) => ({ ...row, eachUsd: row.costUsd / row.finished }))
    .sort((a, b) => figureOf(b) - figureOf(a) || b.finished - a.finished || a.key.localeCompare(b.key));
}

/**
 * Stands below its user, which is fine as it is read only when unitCostRows is called, after the
 * module has loaded.
 */
const FIGURES: Record<ExplainerSort, (row: UnitCostRow) => number> = {
  finished: ({ finished }) => finished,
  each: ({ eachUsd }) => eachUsd,
  cost: ({ costUsd }) => costUsd,
};

/**
 * Passes the counts on as they are, without the cap that explainerFunnel has.
 */
export function playFunnel({ begun, half, ended }: ExplainerStats['plays']): FunnelStep[] {
  return [
    { key: 'begun', label: 'Began to play', value: begun },
    { key: 'half', label: 'Got halfway', value: half },
    { key: 'ended', label: 'Played to the end', value: ended },
  ];
}
