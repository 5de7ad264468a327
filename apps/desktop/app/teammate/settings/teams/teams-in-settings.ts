// The steps about the person's teams, and the people in them.
import type { Steps } from '../stack/steps.ts';

/** By name, or by the kind that stands before an id. */
export const teamSteps: Steps = {};
