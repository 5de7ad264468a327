// Lets the auto-loop start an analysis in the tab that is open, as a person would.
import { createStore } from '../../core/store.ts';

/** Settles with the id of the run; rejects when none was started. */
export type StartAnalysis = (prompt: string) => Promise<string>;

/** Null while the tab isn't open. */
export const analysisStarter = createStore<StartAnalysis | null>(null);
