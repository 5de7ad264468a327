import { editQuery } from '../../core/address/address-bar.ts';
import { openOverlay } from '../../core/overlays/open-overlays.ts';
import { addAILogEntry } from '../ai-runs/activity-log.ts';

/** Its panel opens, also after a reload. */
export function openWorkflow(runId: string): void {
  editQuery((params) => {
    params.set('workflow', runId);
    return true;
  });
  openOverlay('workflow', runId);
}

/** The address no longer names a run. */
export function leaveWorkflow(): void {
  editQuery((params) => {
    const isNamed = params.has('workflow');
    params.delete('workflow');
    return isNamed;
  });
}

/** A workflow's run has ended. */
export function onWorkflowTerminal(status: string, outcome?: string): void {
  leaveWorkflow();
  if (status === 'DONE' && outcome) addAILogEntry({ type: 'result', source: 'workflow', content: outcome });
}
