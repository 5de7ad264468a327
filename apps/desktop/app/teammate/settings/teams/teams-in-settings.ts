// The steps about the person's teams, and the people in them.
import type { Steps } from '../stack/steps.ts';
import { ConfirmBlockStep } from './block-line.tsx';
import { makeOwnerStep } from './make-owner.tsx';
import { inviteStep, peopleStep, personStep, teamsStep } from './team-steps.tsx';

/** By name, or by the kind that stands before an id. */
export const teamSteps: Steps = {
  teams: teamsStep,
  people: peopleStep,
  invite: inviteStep,
  person: personStep,
  'make-owner': makeOwnerStep,
  'confirm-block': ConfirmBlockStep,
};
