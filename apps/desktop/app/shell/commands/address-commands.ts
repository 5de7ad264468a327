// Small things that other screens ask of the address.
import { isHtmlName } from '#shared/files/drive-path.ts';
import { editQuery } from '../../core/address/address-bar.ts';
import { classifyWorkspaceView } from '../../core/address/workspace-view.ts';
import { openOverlay } from '../../core/overlays/open-overlays.ts';
import { addAILogEntry } from '../ai-runs/activity-log.ts';

/** The address shows a place to look around in, and not a page. */
export function onBrowseView(): boolean {
  try {
    return (
      classifyWorkspaceView(location.pathname, location.search) !== null ||
      !isHtmlName(decodeURIComponent(location.pathname))
    );
  } catch {
    return false;
  }
}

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
