// What this area has in the person's settings.
import type { Steps } from '../stack/steps.ts';
import type { SettingsRows } from '../you/row-table.ts';

export const deviceRows: SettingsRows = {};

/** By name, or by the kind that stands before an id. */
export const deviceSteps: Steps = {};
