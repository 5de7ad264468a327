// What each step of the stack shows. Every area has its own steps in a file of its own.
import { accountSteps } from '../account/account-in-settings.ts';
import { deviceSteps } from '../devices/devices-in-settings.ts';
import { labsSteps } from '../labs/labs-in-settings.tsx';
import { photoPeopleSteps } from '../photo-people/photo-people-in-settings.tsx';
import { teamSteps } from '../teams/teams-in-settings.ts';
import { youStep } from '../you/you-sheet.tsx';
import type { BuildStep, StepContext, StepRecord } from './step-context.ts';
import { readStep } from './step-names.ts';

export type Steps = Readonly<Record<string, BuildStep>>;

const STEPS: Steps = {
  ...accountSteps,
  ...deviceSteps,
  ...labsSteps,
  ...photoPeopleSteps,
  ...teamSteps,
  settings: youStep,
};

/** Null for one that can't be shown here. */
export function stepOf(name: string, ctx: StepContext): StepRecord | null {
  const { kind, id } = readStep(name);
  const build = STEPS[name] ?? STEPS[kind];
  return build?.(ctx, id ?? '') ?? null;
}
