// How often video explainers are watched, how far, and where.
import type { ReactNode } from 'react';
import type { ExplainerStats } from '#shared/service/admin/analytics/explainers.ts';
import { Card } from '../sheet/figures.tsx';
import { labelFor } from '../sheet/labels.ts';
import { MiniBars } from '../sheet/mini-bars.tsx';
import { StepFunnel } from '../sheet/step-funnel.tsx';
import { playFunnel } from './explainer-figures.ts';

/**
 * The keys are the codes for surfaces in the answer, so they have to change together with these.
 */
const SURFACE_LABEL = { app: 'In the program', site: 'On its own page', page: 'In another page' };

/**
 * The plays are spread into the props, so the props as a whole are the object that playFunnel
 * takes.
 */
export function Plays(plays: ExplainerStats['plays']): ReactNode {
  // Counts plays that were begun, however far they got, so a place with many short looks ranks
  // like one with many full plays.
  const rows = plays.surfaces.map(({ surface, begun }) => ({
    key: surface,
    label: labelFor(SURFACE_LABEL, surface),
    n: begun,
  }));
  return (
    <>
      <Card title="How far they are watched" subtitle="Of those started in this range." index={0}>
        <StepFunnel steps={playFunnel(plays)} unit="plays" empty="None was played in this range." />
      </Card>
      <Card title="Where they are watched" index={1}>
        <MiniBars rows={rows} />
      </Card>
    </>
  );
}
